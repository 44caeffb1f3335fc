#pragma once

#include <string>

#include "module/common/panel/QNPanel.h"

class QNMessageBox;

// What the guild's panels have in common: the player's position, and boxes that stand on the panel.
class GuildPanel : public QNPanel {
 protected:
  static bool isChief();
  static bool isOrdinaryMember();

  QNMessageBox* tell(const std::string& text);
  QNMessageBox* tellAtOnce(const std::string& text);  // without popping in
  void closeAndReturn();                              // to the guild's main panel

  // For a panel without a layout file: adds a picture in the golden frame and takes its size. Null when it is missing.
  engine::Sprite* addBackground(const std::string& file, int tag);
};
