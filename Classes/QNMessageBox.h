#pragma once

#include <string>

#include "engine/draw/NineSlice.h"
#include "engine/scene/Layer.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/UnderFinger.h"
#include "module/common/text/Colors.h"

class QNUIEdit;

enum QN_MESSAGEBOX_TYPE { QNBOX_NO_BUTTONS = 0, QNBOX_OK = 1, QNBOX_YES_NO = 2 };
enum QN_MESSAGEBOX_TOUCHTYPE {
  QNBOX_MODAL = 0,
  QNBOX_GIRL_GUIDE = 1,     // a touch outside is a tap on the layout's button and closes
  QNBOX_LOW_BUTTONS = 2,    // modal, with its own buttons at priority 97
  QNBOX_CLOSE_OUTSIDE = 3,  // a touch outside is a tap on "close"; ends the guide's step
};

// The game's modal box: it says or asks something, calls back and closes. While it is shown nothing behind it can be
// touched. Whoever opened it is watched, not owned: when that is gone, the buttons only close.
//   QNMessageBox* box = QNMessageBox::create(title, text);
//   box->setYesNoCallback({this, &QNShop::buy}, {});
//   box->showOn(this);
class QNMessageBox : public engine::Layer {
 public:
  enum Tags {
    kLayout = 100,
    kPlate = 101,
    kTitle = 102,
    kIcon = 103,
    kText = 105,
    kTipsSprite = 111,
    kFirstItem = 112,
    kSecondItem = 113,
    kGuide = 141,
    kOk = 201,
    kYes = 202,
    kNo = 203,
    kClose = 204,
  };

  // --- the kinds of box; null when something they need is missing
  static QNMessageBox* create(const std::string& title, const std::string& content, bool unused = false);
  static QNMessageBox* create(const std::string& title);  // no text, no close button
  // A step of the guide: the caller's plate and OK picture, on a dimmed screen when asked.
  static QNMessageBox* create(engine::Sprite* plate, engine::Sprite* okPicture, const std::string& title,
                              const std::string& content, bool closeButton, bool dimmed,
                              QN_MESSAGEBOX_TOUCHTYPE touchType);
  static QNMessageBox* createGirlGuide(const std::string& title, const std::string& text,
                                       engine::Callback<engine::Node*> onTap);
  static QNMessageBox* create(engine::Callback<> onStart);  // the welcome at the first login

  // --- what happens
  void setOkCallback(engine::Callback<> onOk);
  void setYesNoCallback(engine::Callback<> onYes, engine::Callback<> onNo);
  void setCloseCallBack(engine::Callback<> onClose) { onClose_ = std::move(onClose); }
  void setType(QN_MESSAGEBOX_TYPE type, engine::Sprite* okPicture = nullptr);
  void setViewTime(float seconds);                     // closes by itself
  void setNormalClose(bool on) { normalClose_ = on; }  // goes without shrinking
  // For a question that nobody has asked for: while another box lies above it, and for a moment after, its buttons
  // take no tap. They stand on the same spot.
  void restUnderOthers() { scheduleUpdate(); }

  // --- looks
  void setOkButtonText(const std::string& text);
  void setYesNoButtonText(const std::string& yes, const std::string& no);  // "" keeps what is there
  void setButtonTextSize(int size);
  void setButtonTextColor(engine::Color3 color);
  void setContentFontSize(float size);
  void setContent(const std::string& text);
  void setOkPosition(engine::Vec2 position);
  void setIconAndDescribe(engine::Sprite* icon, const std::string& text, engine::Color3 color);
  void createItmeIcon(engine::Sprite* first, engine::Sprite* second);
  void createTipsSprite(engine::Sprite* sprite);
  void setLayout(const std::string& name);  // places its parts by a layout table
  QNMenu* getOkQNItem() const;
  void addGuideOnYes(uint32_t guideId);

  // --- place and end
  void showOn(engine::Node* parent, int tag = engine::kNoTag);  // on top, centred, popping in
  void setPositionInWinMid();
  using engine::Layer::setPosition;
  void setPosition(engine::Vec2 position) override;  // of the anchor point
  void dismiss();                                    // gone at once

  void update(float seconds) override;
  void registerWithTouchDispatcher() override;
  bool offersTouch(const engine::Node& /*button*/, const engine::Touch&) const override { return buttons_.isMeant(); }
  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  bool initStandard(const std::string& title, const std::string& content);
  bool initGuideStep(engine::Sprite* plate, engine::Sprite* okPicture, const std::string& title,
                     const std::string& content, bool closeButton, bool dimmed);
  bool initGirlGuide(const std::string& title, const std::string& text, engine::Callback<engine::Node*> onTap);
  bool initWelcome(engine::Callback<> onStart);

  bool addPlate();
  void addTitle(const std::string& title);
  void addText(const std::string& text);
  void putText(const std::string& text, float room, engine::Vec2 middle);
  void fitText();
  void addCloseButton(int priority);
  void dim();
  QNMenu* addButton(const char* textKey, int tag, float offset, void (QNMessageBox::*onTap)(engine::Node*));
  void addOkFromPicture(engine::Sprite* picture);
  engine::Vec2 calcButtonPosition(const QNMenu* button) const;
  QNMenuItem* getItem(int tag) const;

  void okTapped(engine::Node* item);
  void yesTapped(engine::Node* item);
  void noTapped(engine::Node* item);
  void closeTapped();
  void answer(engine::Node* item, const engine::Callback<>& callback);  // calls back, then closes
  bool canBeClosed() const;
  void destroyMessageBox();

  QN_MESSAGEBOX_TYPE type_ = QNBOX_NO_BUTTONS;
  QN_MESSAGEBOX_TOUCHTYPE touchType_ = QNBOX_MODAL;
  engine::Color3 buttonTextColor_ = colors::kIvory;
  float textSize_ = 24;  // of texts that have room
  engine::Callback<> onOk_, onYes_, onNo_, onClose_;
  UnderFinger buttons_;
  bool normalClose_ = false;
  bool closing_ = false;
};
