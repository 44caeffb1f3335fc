import java.io.BufferedReader;
import java.io.IOException;
import java.io.InputStreamReader;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import java.util.regex.Matcher;
import java.util.regex.Pattern;

/**
 * The center and game server beside the game, on ports of their own. They hang on this program and end with it, however
 * it ends.
 */
final class PracticeServers {
  private PracticeServers() {}

  private static final String LIST = "xml/staticXml/serverList.xml";
  private static Process process; // kept, and with it the other end of its input

  /** Answers a folder with the server list that leads to them; it belongs in front of the resources. */
  static String start(String program, List<String> options, Path resources) throws IOException {
    List<String> command = new ArrayList<>(List.of(program, "--attached"));
    command.addAll(options);
    process = new ProcessBuilder(command).redirectError(ProcessBuilder.Redirect.INHERIT).start();
    BufferedReader output =
        new BufferedReader(new InputStreamReader(process.getInputStream(), StandardCharsets.UTF_8));
    String line = output.readLine();
    Matcher ports = Pattern.compile("center ([0-9]+) game [0-9]+").matcher(line == null ? "" : line);
    if (!ports.matches()) throw new IOException("the practice servers don't start");

    String port = "(?<before><key>gamePort</key>\\s*<string>)[0-9]+";
    String list = Files.readString(resources.resolve(LIST)).replaceAll(port, "${before}" + ports.group(1));
    Path folder = Files.createTempDirectory("quen-servers");
    Path file = folder.resolve(LIST);
    Files.createDirectories(file.getParent());
    Files.writeString(file, list);
    // The last one named goes first.
    for (Path each : List.of(folder, folder.resolve("xml"), file.getParent(), file)) each.toFile().deleteOnExit();
    return folder.toString();
  }
}
