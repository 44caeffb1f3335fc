#pragma once

#include <string>

#include "engine/scene/Node.h"

// A card that tells what the formation gives and what its next level costs, with a button that upgrades it. Whoever
// shows it writes the values; the table "QNLayoutFormation" places its parts. Nothing in this edition uses it.
class FormationInfo : public engine::Node {
 public:
  enum Tags {
    kLevel = 20,
    kFrontKind,
    kFrontValue,
    kMiddleValue,
    kBackKind,
    kBackValue,
    kCopper,
    kYueli,
    kItem,
    kButton = 30,
  };

  static FormationInfo* create() { return engine::makeInit<FormationInfo>(); }
  bool init();

  void setLevel(int level) { write(kLevel, std::to_string(level)); }
  void setCopper(int copper) { write(kCopper, std::to_string(copper)); }
  void setYueli(int yueli) { write(kYueli, std::to_string(yueli)); }
  void setItem(const std::string& text) { write(kItem, text); }
  void setFront(const std::string& kind, int value) { writeGain(kFrontKind, kind, value); }
  void setMiddle(int value) { write(kMiddleValue, "+" + std::to_string(value)); }
  void setBack(const std::string& kind, int value) { writeGain(kBackKind, kind, value); }

 private:
  void write(int tag, const std::string& text);
  void writeGain(int kindTag, const std::string& kind, int value);
  void upgrade();
};
