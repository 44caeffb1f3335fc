package engine;

/** The native side of the game's surface. One thread, the main one, opens it and runs the game on it. */
public final class Renderer {
  private Renderer() {}

  /** Where the app's resources are, the first folder first, and where the player's files go. */
  public static native void setFolders(String[] resources, String writable);

  /** Opens the window, or an invisible surface; false when there is no display. */
  public static native boolean open(int width, int height, boolean offscreen);

  public static native int getWidth();

  public static native int getHeight();

  /** The surface is there: runs the game until it ends. */
  public static native void start(int width, int height);

  /** The app goes to the background, and comes back; from any thread. */
  public static native void pause();

  public static native void resume();

  /** Ends the game from any thread; with a file name, saves a picture of the last frame. */
  public static native void end(String picture);
}
