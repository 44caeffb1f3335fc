#pragma once

// What a panel mixes in to hear that data has changed: the manager marks it, and the panel looks once a frame.
class QNListener {
 public:
  virtual ~QNListener() = default;
  virtual bool isUpdate() {  // true once after a change
    const bool wasDirty = dirty_;
    dirty_ = false;
    return wasDirty;
  }
  virtual void needUpdate() { dirty_ = true; }

 private:
  bool dirty_ = false;
};
