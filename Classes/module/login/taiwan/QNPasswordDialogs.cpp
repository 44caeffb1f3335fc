#include "module/login/taiwan/QNPasswordDialogs.h"

#include <utility>

#include "Hub.h"
#include "engine/draw/SpriteFrame.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNFigureLayer.h"

using namespace engine;
using QNParts::kMiddle;

namespace {

constexpr int kDialogPriority = -101;
constexpr int kBoxPriority = -102;
constexpr float kAccountRoom = 200;

}  // namespace

bool QNPasswordDialog::initWindow(const char* okPicture, Callback<Node*> onOk) {
  const Sprite* background = QNParts::picture(this, "UI/common/messageBoxBg.jpg", {.tag = kBackground});
  if (!background) return false;
  setContentSize(background->getContentSize());
  setTouchPriority(kDialogPriority);
  setTouchEnabled(true);
  QNParts::button(this, {.picture = okPicture, .caption = say("ok")}, std::move(onOk),
                  {{getContentSize().width / 2, 10}, QNParts::kFoot, 1, kOk});
  return QNFigureLayer::addTo(this, QNFIGURE_MESSAGE_BOX, {this, &QNPasswordDialog::remove}, QNMenu::kPriority);
}

EditBox* QNPasswordDialog::addBox(Node* parent, const char* picture, Size size, int longest, Vec2 middle, int tag) {
  EditBox* box = QNParts::editBox(parent, picture, size, longest, {middle, kMiddle, 1, tag});
  box->setPassword(true);
  box->setFontSize(22);
  box->setPlaceholder(say("login_please_enter_pass"));
  box->setTouchPriority(kBoxPriority);
  box->setEvents(this);
  return box;
}

void QNPasswordDialog::tip(const char* key) { notice::show(key, this); }

// --- changing a password

QNModifyPassword* QNModifyPassword::create(const std::string& account, OnDone onDone) {
  return makeInit<QNModifyPassword>(account, std::move(onDone));
}

bool QNModifyPassword::init(const std::string& account, OnDone onDone) {
  if (!initWindow("UI/common/button5.png", {this, &QNModifyPassword::yesCallback})) return false;
  onDone_ = std::move(onDone);
  const Size size = getContentSize();
  QNParts::label(getChildByTag(kBackground), say("login_please_change_pw"),
                 {.color = colors::kOldGold, .box = {200, 62}, .alignVertical = VAlign::Top},
                 {{size.width / 2, size.height - 10}, {0.5f, 1}});

  const QNParts::Font caption{.color = colors::kCream, .box = {150, 40}, .align = HAlign::Left};
  QNParts::label(this, say("login_you_account"), caption, {{180, 230}, kMiddle});
  QNParts::label(this, account, {.room = kAccountRoom}, {{330, 230}, kMiddle});
  const struct {
    const char* key;
    float y;
    int tag;
  } lines[] = {{"login_old_pw", 190, kOldBox}, {"login_new_pw", 150, kNewBox}, {"login_qry_pw", 110, kRepeatBox}};
  for (const auto& [key, y, tag] : lines) {
    QNParts::label(this, say(key), caption, {{180, y}, kMiddle});
    addBox(this, "UI/BangPai/nameEditbox.png", {200, 35}, 12, {330, y}, tag);
  }
  return true;
}

void QNModifyPassword::onEditEnded(EditBox* box) {
  if (box->getTag() != kRepeatBox) getChild<EditBox>(box->getTag() - 1)->open();
}

void QNModifyPassword::yesCallback() {
  const std::string old = getChild<EditBox>(kOldBox)->getText();
  const std::string wanted = getChild<EditBox>(kNewBox)->getText();
  const std::string repeated = getChild<EditBox>(kRepeatBox)->getText();
  if (old.empty() || wanted.empty() || repeated.empty()) return tip("pleaseEnterPassword");
  if (QNModel::utf8_strlen(wanted) < kShortest) {
    for (const int tag : {kNewBox, kRepeatBox}) getChild<EditBox>(tag)->setText("");
    return tip("login_pass_litter");
  }
  if (wanted != repeated) return tip("login_two_pass");
  onDone_(old, wanted);
}

// --- the first password of one's own

QNPasswordQry* QNPasswordQry::create(const std::string& account, OnDone onDone) {
  return makeInit<QNPasswordQry>(account, std::move(onDone));
}

bool QNPasswordQry::init(const std::string& account, OnDone onDone) {
  frames::load("json/common/messageBox.plist");
  if (!initWindow("panelkit/public/gonggonganniu.png", {this, &QNPasswordQry::qryCallBack})) return false;
  onDone_ = std::move(onDone);
  const Vec2 top{getContentSize().width / 2, getContentSize().height};
  QNParts::picture(this, "panelkit/public/biaoti.png", {top, kMiddle, 3});
  QNParts::add(this, Label::create(say("login_fastlogin"), QNLabelTTF::kArtFont, 48), {top, kMiddle, 3})
      ->setColor(colors::kCream);

  const Label* caption =
      QNParts::label(this, say("login_you_account"), {.color = colors::kCream}, {{140, 240}, kMiddle});
  QNParts::label(this, account, {.room = kAccountRoom}, {{caption->getBoundingBox().maxX() + 20, 240}, QNParts::kLeft});
  new_ = addLine("login_new_pw", 190, kNewLabel, kNewBox);
  repeat_ = addLine("login_qry_pw", 140, kRepeatLabel, kRepeatBox);
  return true;
}

EditBox* QNPasswordQry::addLine(const char* key, float y, int labelTag, int boxTag) {
  constexpr Size kCaption{130, 42};
  constexpr Size kBox{250, 42};
  Label* label =
      QNParts::label(this, say(key), {.color = colors::kCream, .box = kCaption}, {{140, y}, kMiddle, 0, labelTag});
  return addBox(label, "UI/login/editbox.png", kBox, 8, {kCaption.width + kBox.width / 2, kBox.height / 2}, boxTag);
}

void QNPasswordQry::onEditEnded(EditBox* box) {
  if (box == new_.get()) repeat_->open();
}

void QNPasswordQry::qryCallBack() {
  const std::string wanted = new_->getText();
  if (wanted.empty() || repeat_->getText().empty()) return tip("pleaseEnterPassword");
  const bool same = wanted == repeat_->getText();
  if (same && QNModel::utf8_strlen(wanted) >= kShortest) return onDone_(wanted);
  new_->setText("");
  repeat_->setText("");
  tip(same ? "login_pass_litter" : "login_two_pass");
}
