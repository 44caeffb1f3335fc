#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/Layer.h"
#include "engine/ui/EditBox.h"
#include "module/common/buttons/QNMenu.h"

// Chooses a number with a plus and a minus button. The owner sets the limits and reads the number when it saves.
class QNCommonCount : public engine::Layer {
 public:
  enum Type { COUNT_ROW = 1, COUNT_COLUMN = 2 };
  enum Tags { kFrame = 90, kPlus = 100, kMinus = 101, kBox = 102, kMessage = 65535 };

  static QNCommonCount* create(int type, engine::Size boxSize = {});
  bool init(int type, engine::Size boxSize);

  void setMinValue(int number);  // also chooses it
  uint32_t getMaxLevel() const { return most_; }
  void setMaxLevel(uint32_t most) { most_ = most; }
  const std::string& getMessageContent() const { return message_; }
  void setMessageContent(const std::string& text) { message_ = text; }  // for who wants more than there is
  uint32_t getNumValue() const { return number_; }
  void setNumValue(uint32_t number);

 private:
  QNMenu* addButton(const char* picture, int tag, void (QNCommonCount::*onTap)());
  void addOne();
  void takeOne();

  engine::EditBox* box_ = nullptr;  // on the frame
  uint32_t least_ = 1;
  uint32_t most_ = 0;
  uint32_t number_ = 1;
  std::string message_;
};
