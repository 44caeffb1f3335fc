import engine.Renderer;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import java.util.Timer;
import java.util.TimerTask;
import java.util.concurrent.CountDownLatch;
import java.util.concurrent.TimeUnit;

/** Stands in for the phone: loads the game's library, gives it a surface and lets it run. */
public final class Shell {
  private Shell() {}

  private static final String USAGE =
      "usage: Shell LIBRARY RESOURCES DATA [--servers PROGRAM] [--advanced] [--delay MILLISECONDS]"
          + " [--size WxH] [--offscreen] [--seconds N] [--picture FILE]";

  private static final CountDownLatch ended = new CountDownLatch(1);

  public static void main(String[] arguments) throws Exception {
    if (arguments.length < 3) fail(USAGE);
    Path resources = Path.of(arguments[1]).toAbsolutePath();
    Path data = Files.createDirectories(Path.of(arguments[2]).toAbsolutePath());
    int width = 1280;
    int height = 720;
    boolean offscreen = false;
    List<String> serverOptions = new ArrayList<>();
    double seconds = 0;
    String picture = null;
    String servers = null;
    for (int i = 3; i < arguments.length; i++) {
      if (arguments[i].equals("--offscreen")) {
        offscreen = true;
        continue;
      }
      if (arguments[i].equals("--advanced")) {
        serverOptions.add("--advanced");
        continue;
      }
      if (i + 1 == arguments.length) fail(USAGE);
      String value = arguments[i + 1];
      switch (arguments[i++]) {
        case "--size":
          if (!value.matches("[1-9][0-9]{1,3}x[1-9][0-9]{1,3}")) fail("--size wants a size like 1280x720");
          width = Integer.parseInt(value.substring(0, value.indexOf('x')));
          height = Integer.parseInt(value.substring(value.indexOf('x') + 1));
          break;
        case "--seconds":
          seconds = Double.parseDouble(value);
          break;
        case "--delay":
          serverOptions.addAll(List.of("--delay", value));
          break;
        case "--servers":
          servers = value;
          break;
        case "--picture":
          picture = Path.of(value).toAbsolutePath().toString();
          break;
        default:
          fail(USAGE);
      }
    }

    System.setProperty("quen.resources", resources.toString());
    System.setProperty("quen.data", data.toString());
    System.load(Path.of(arguments[0]).toAbsolutePath().toString());
    String[] folders = {resources.toString()};
    if (servers != null) folders = new String[] {PracticeServers.start(servers, serverOptions, resources), folders[0]};
    Renderer.setFolders(folders, data.toString());
    if (!Renderer.open(width, height, offscreen)) {
      if (offscreen) fail("shell: no surface to draw on");
      System.out.println("There is no display: the game runs off-screen for a few seconds.");
      offscreen = true;
      if (!Renderer.open(width, height, true)) fail("shell: no surface to draw on");
    }
    if (offscreen && seconds == 0) seconds = 3; // nobody is there to end it
    if (seconds > 0) endAfter(seconds, picture);

    if (picture != null) Files.deleteIfExists(Path.of(picture));
    Runtime.getRuntime().addShutdownHook(new Thread(Shell::endFromOutside, "end"));
    try {
      Renderer.start(Renderer.getWidth(), Renderer.getHeight());
    } finally {
      ended.countDown();
    }
    if (picture != null && !Files.exists(Path.of(picture))) fail("shell: there is no picture");
    System.out.println("The game has ended.");
  }

  private static void endAfter(double seconds, String picture) {
    TimerTask end =
        new TimerTask() {
          @Override
          public void run() {
            Renderer.end(picture);
          }
        };
    new Timer("end", true).schedule(end, Math.round(seconds * 1000));
  }

  /** Ctrl+C and the like: the library must not be taken down while the game runs on it. */
  private static void endFromOutside() {
    if (ended.getCount() == 0) return;
    Renderer.end(null);
    try {
      ended.await(10, TimeUnit.SECONDS);
    } catch (InterruptedException e) {
      Thread.currentThread().interrupt();
    }
  }

  private static void fail(String line) {
    System.err.println(line);
    System.exit(2);
  }
}
