#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

// The picture of one copy on the map of the copy list: dark while it is closed, and marked when it is the one to go to.
class QNCopyItem : public engine::Layer {
 public:
  enum Tags { kShade = 100, kMenu = 101, kMarker = 102 };
  static constexpr int kPriority = 20;  // behind the list's dialogs

  static QNCopyItem* create(uint32_t copyId, uint32_t index) { return engine::makeInit<QNCopyItem>(copyId, index); }
  bool init(uint32_t copyId, uint32_t index);
  void showState();  // again when the server has told which elite copies are open

  uint32_t getCopyId() const { return copyId_; }
  bool isOpen() const;
  bool isPassed() const;  // it may be swept

 private:
  bool isElite() const;
  bool isCurrent() const;
  void menuCallBack();

  uint32_t copyId_ = 0;
  uint32_t before_ = 0;              // the copy that must be won first; 0: none
  engine::Node* picture_ = nullptr;  // in the menu
};
