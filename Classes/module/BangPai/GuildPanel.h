#pragma once

#include <string>

#include "module/common/panel/QNPanel.h"

class QNMessageBox;

// What the guild's panels have in common: the player's position, and boxes that stand on the panel.
class GuildPanel : public QNPanel {
 protected:
  static bool isChief();
  static bool isOrdinaryMember();

  QNMessageBox* tell(const std::string& text);        // pops in
  QNMessageBox* tellAtOnce(const std::string& text);  // doesn't
  void closeAndReturn();                              // to the guild's main panel

  // For a panel without a layout file: a picture in the golden frame, whose size the panel takes. Null when it's
  // missing.
  engine::Sprite* addBackground(const std::string& file, int tag);
};
