#pragma once

#include <string>

#include "engine/ui/EditBox.h"
#include "module/common/panel/QNPanel.h"

// A small window of the Taiwan edition's account screen that asks for passwords. When they are in order it tells them
// and stays open: whoever opened it removes it once the platform has agreed.
class QNPasswordDialog : public QNPanel, public engine::EditEvents {
 public:
  static constexpr int kBackground = 1000;
  static constexpr int kOk = 1001;

 protected:
  static constexpr int kShortest = 6;  // characters of a new password

  bool initWindow(const char* okPicture, engine::Callback<engine::Node*> onOk);  // false without a way out
  engine::EditBox* addBox(engine::Node* parent, const char* picture, engine::Size size, int longest,
                          engine::Vec2 middle, int tag);
  void tip(const char* key);
};

// Asks for the old password and twice for a new one.
class QNModifyPassword : public QNPasswordDialog {
 public:
  enum Tags { kRepeatBox = 1006, kNewBox = 1007, kOldBox = 1008 };
  using OnDone = engine::Callback<const std::string&, const std::string&>;  // the old one, the new one

  static QNModifyPassword* create(const std::string& account, OnDone onDone);
  bool init(const std::string& account, OnDone onDone);
  void onEditEnded(engine::EditBox* box) override;

 private:
  void yesCallback();

  OnDone onDone_;
};

// Asks twice for the password that takes the place of the one that the platform has made up.
class QNPasswordQry : public QNPasswordDialog {
 public:
  enum Tags { kNewBox = 200, kRepeatBox = 201, kNewLabel = 202, kRepeatLabel = 203 };  // a box stands on its label
  using OnDone = engine::Callback<const std::string&>;

  static QNPasswordQry* create(const std::string& account, OnDone onDone);
  bool init(const std::string& account, OnDone onDone);
  void onEditEnded(engine::EditBox* box) override;

 private:
  engine::EditBox* addLine(const char* key, float y, int labelTag, int boxTag);
  void qryCallBack();

  engine::Ptr<engine::EditBox> new_, repeat_;
  OnDone onDone_;
};
