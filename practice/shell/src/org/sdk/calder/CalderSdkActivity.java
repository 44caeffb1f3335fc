package org.sdk.calder;

/** The Calder channel's own login, in the edition that has it. */
public final class CalderSdkActivity {
  /** Tells the library who has logged in; from any thread. */
  public native void reqLogin(String uid, String session);
}
