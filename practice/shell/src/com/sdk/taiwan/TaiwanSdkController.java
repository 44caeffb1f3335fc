package com.sdk.taiwan;

/** The Taiwan edition's store. Here it only notes in the property quen.shown for whom it was opened. */
public final class TaiwanSdkController {
  private TaiwanSdkController() {}

  public static void purchase(String userId, String roleAndServer) {
    System.setProperty("quen.shown", "store " + userId + " " + roleAndServer);
  }
}
