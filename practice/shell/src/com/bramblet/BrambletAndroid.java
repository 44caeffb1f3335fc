package com.bramblet;

import java.io.IOException;
import java.io.UncheckedIOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.util.List;
import java.util.stream.Collectors;
import java.util.stream.Stream;
import org.googlePlayBilling.QuenGoogleBilling;
import org.sdk.calder.CalderSdkActivity;

/**
 * The app's activity as the library knows it: facts of the device, and the channel's login and payment. Here a desktop
 * answers for the phone, and the channel agrees to everything.
 *
 * <p>System properties, "" as if unset: quen.data and quen.resources (folders), quen.network (the answer of isConnect),
 * quen.space (free megabytes), quen.login and quen.payment ("fail": the channel refuses, "wait": it never ends). With
 * quen.payment set to "store" a payment goes through the store's billing instead; quen.paid tells what was last asked
 * to be paid.
 */
public final class BrambletAndroid {
  private BrambletAndroid() {}

  private static final String MEMBER = "10001";

  // What the channel reports, from a thread of its own.
  private static native void morrowLogin(String member, String name, String channel, String token);

  private static native void morrowLoginFail();

  private static native void morrowPaySuccess(String order);

  private static native void morrowPayFail();

  private static String property(String name, String otherwise) {
    String value = System.getProperty(name, "");
    return value.isEmpty() ? otherwise : value;
  }

  private static Path data() {
    return Path.of(property("quen.data", System.getProperty("java.io.tmpdir")));
  }

  private static String folder(String name) {
    try {
      return Files.createDirectories(data().resolve(name)).toString();
    } catch (IOException e) {
      return null;
    }
  }

  private static String freeMegabytes() {
    return property("quen.space", Long.toString(data().toFile().getUsableSpace() / (1024 * 1024)));
  }

  public static String getSysPath() {
    return folder("system");
  }

  public static String getSDPath() {
    return folder("card");
  }

  public static String getSysAvailaleSize() {
    return freeMegabytes();
  }

  public static String getSDAvailaleSize() {
    return freeMegabytes();
  }

  public static String getVerCode() {
    return "1";
  }

  public static String getVerName() {
    return "1.0";
  }

  public static String getImeiNumber() {
    return "000000000000000";
  }

  /** "-1" without a network, else its kind; "1" is a wireless one. */
  public static String isConnect() {
    return property("quen.network", "1");
  }

  public static void keepScreenON() {}

  public static void keepScreenOFF() {}

  public static void update(String path) {
    System.err.println("shell: a phone would now install " + path);
    show("installer for " + path);
  }

  /** Copies everything that came with the app into the folder. */
  public static void copyALLAssets(String target) {
    String resources = property("quen.resources", null);
    if (resources == null) return;
    Path from = Path.of(resources);
    try (Stream<Path> found = Files.walk(from)) {
      List<Path> files = found.filter(Files::isRegularFile).collect(Collectors.toList());
      for (Path file : files) {
        Path copy = Path.of(target).resolve(from.relativize(file).toString());
        Files.createDirectories(copy.getParent());
        Files.copy(file, copy, StandardCopyOption.REPLACE_EXISTING);
      }
    } catch (IOException e) {
      throw new UncheckedIOException("the assets can't be copied", e);
    }
  }

  public static void login(int serverId) {
    report("login", () -> morrowLogin(MEMBER, "", "", "practice-" + serverId), BrambletAndroid::morrowLoginFail);
  }

  public static void morrowLogout() {
    System.setProperty("quen.shown", "morrow logout");
  }

  public static void payCharge(float price, String product, String order) {
    System.setProperty("quen.paid", price + " " + product + " " + order);
    if (property("quen.payment", "").equals("store")) {
      QuenGoogleBilling.buy(price, product, order);
    } else {
      report("payment", () -> morrowPaySuccess(order), BrambletAndroid::morrowPayFail);
    }
  }

  // --- the channels of other editions. What would only show something is noted in the property quen.shown.

  private static volatile String tavoSession = "";

  private static void show(String what) {
    System.setProperty("quen.shown", what);
  }

  /** The practice server knows no other sessions than these. */
  private static String session(String channel) {
    return ("fail".equals(System.getProperty("quen.login")) ? "expired-" : "practice-") + channel;
  }

  public static void showCalderLoginView() {
    new Thread(() -> new CalderSdkActivity().reqLogin(MEMBER, session("calder")), "channel login").start();
  }

  public static void showCalderFloatView() {
    show("calder float");
  }

  public static void loginCalderOut() {
    show("calder logout");
  }

  public static void setNetworkMethod() {
    show("network settings");
  }

  public static void showCharPage(String first, String second) {
    show("charge " + first + " " + second);
  }

  public static void showLoginView(String game) {
    show("login " + game);
    tavoSession = session("tavo");
  }

  public static void showUserSettingsPage() {
    show("user settings");
  }

  public static void showFloatView() {
    show("float");
  }

  public static void hideFloatView() {
    show("no float");
  }

  public static String getOpenID() {
    return tavoSession.isEmpty() ? "" : MEMBER;
  }

  public static String getSessionID() {
    return tavoSession;
  }

  public static String getGameID() {
    return "practice";
  }

  private static void report(String what, Runnable success, Runnable failure) {
    String way = property("quen." + what, "");
    if (!way.equals("wait")) new Thread(way.equals("fail") ? failure : success, "channel " + what).start();
  }
}
