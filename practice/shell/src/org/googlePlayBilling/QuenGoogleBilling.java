package org.googlePlayBilling;

/**
 * The store's billing as the library knows it. This store sells whatever it is asked for: it tells the library its
 * price, and hands the purchase over when the library then asks what the player owns.
 *
 * <p>System property quen.store: "cancel" (the player backs out) or "refund" (the store gives the money back).
 */
public final class QuenGoogleBilling {
  private QuenGoogleBilling() {}

  private static final QuenGoogleBilling BILLING = new QuenGoogleBilling();

  private String ownedOrder; // paid and not yet handed over

  // What the store reports, from a thread of its own.
  private static native void sendSkuPriceInfo(String[] ids, String[] prices, String[] descriptions);

  private static native void sendSkuInfo(String purchase, String signature);

  private static native void cancelOrder();

  private static native void notifyDevelopersRefund();

  public static Object getJavaActivity() {
    return BILLING;
  }

  public static void buy(float price, String product, String order) {
    switch (System.getProperty("quen.store", "")) {
      case "cancel":
        report(QuenGoogleBilling::cancelOrder);
        break;
      case "refund":
        report(QuenGoogleBilling::notifyDevelopersRefund);
        break;
      default:
        BILLING.own(order);
        String[] ids = {order};
        report(() -> sendSkuPriceInfo(ids, new String[] {Float.toString(price)}, new String[] {product}));
    }
  }

  public synchronized void checkIfUserOwnedSku() {
    if (ownedOrder == null) return;
    String purchase = "{\"developerPayload\":\"" + ownedOrder + "\"}";
    ownedOrder = null;
    report(() -> sendSkuInfo(purchase, "practice-signature"));
  }

  private synchronized void own(String order) {
    ownedOrder = order;
  }

  private static void report(Runnable event) {
    new Thread(event, "store").start();
  }
}
