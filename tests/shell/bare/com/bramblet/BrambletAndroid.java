package com.bramblet;

/** A shell in which the library finds none of its methods. */
public final class BrambletAndroid {
  private BrambletAndroid() {}
}
