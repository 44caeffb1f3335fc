package com.bramblet;

/** A shell that answers nothing, and notes in the property quen.heard what it was last told. */
public final class BrambletAndroid {
  private BrambletAndroid() {}

  private static void hear(String what) {
    System.setProperty("quen.heard", what);
  }

  public static String getSysPath() {
    return null;
  }

  public static String getSDPath() {
    return null;
  }

  public static String getSDAvailaleSize() {
    return null;
  }

  public static String getSysAvailaleSize() {
    return null;
  }

  public static String getVerCode() {
    return null;
  }

  public static String getVerName() {
    return null;
  }

  public static String isConnect() {
    return null;
  }

  public static String getImeiNumber() {
    return null;
  }

  public static void update(String path) {
    hear("update " + path);
  }

  public static void copyALLAssets(String path) {
    hear("copy to " + path);
  }

  public static void keepScreenON() {
    hear("screen on");
  }

  public static void keepScreenOFF() {
    hear("screen off");
  }
}
