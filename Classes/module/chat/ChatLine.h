#pragma once

#include <string>

// A line as the player types it. A private one begins with a prefix, as in "对小莲说:你好": the text "talkwith", a
// name, the text "saySymobol" and a colon.
struct ChatLine {
  // `whisperedTo`: whom the player has chosen last. That name is known, whatever signs it holds.
  static ChatLine read(const std::string& typed, const std::string& whisperedTo);
  static std::string prefixFor(const std::string& name);

  std::string prefix;   // up to and with the colon; "" unless the line is private
  std::string target;   // the name in it
  std::string content;  // "" when there is nothing to send
};
