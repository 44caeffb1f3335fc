#pragma once

#include <string>

// Where the game looks for the center server, as "xml/staticXml/serverList.xml" says it.
inline std::string serverList(int port, const std::string& ip = "127.0.0.1", const std::string& url = "") {
  return "<plist><dict><key>10100</key><dict><key>ip</key><string>" + ip + "</string><key>url</key><string>" + url +
         "</string><key>gamePort</key><string>" + std::to_string(port) + "</string></dict></dict></plist>";
}
