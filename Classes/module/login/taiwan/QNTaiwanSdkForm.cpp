#include "Hub.h"
#include "engine/services/Settings.h"
#include "module/common/dialogs/QNWaiting.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/login/QNServerInfo.h"
#include "module/login/editions/QNChooseServer.h"
#include "module/login/taiwan/QNTaiwanSdkController.h"

// What one sees of the Taiwan edition's login screen: two forms on one plate, and the list of servers over them.

using namespace engine;
using QNParts::kMiddle;

namespace {

constexpr float kMiddleX = 640;
constexpr int kLongestEntry = 12;
constexpr int kChooserZ = 700;
constexpr int kWaitingZ = 3000;

}  // namespace

void QNTaiwanSdkController::initItems() {
  addBackground();
  QNParts::picture(this, "gameUI/loading/logo.png", {{kMiddleX, 612}, kMiddle});
  QNParts::stretched(this, "panelkit/public/zhongdi4.png", {580, 470}, {{kMiddleX, 295}, kMiddle});
  QNParts::label(this, "可使用Pell平台帳號登錄", {.size = 20, .color = colors::kOldGold},
                 {{kMiddleX, 350}, kMiddle, 1, kHint});
  QNParts::label(this, say("login_server"), {.color = colors::kCream}, {{440, 290}, kMiddle, 1, kServerCaption});
  addBoxes();
  addButtons();
  addCloseButton("UI/common/");
  addChooser();
  fillBox(kAccountBox, settings::getText("loginId"));
  fillBox(kPasswordBox, secrets::get("loginPW"));
  showForm(false);
}

void QNTaiwanSdkController::addBoxes() {
  const struct {
    int tag;
    float y;
    const char* hint;
  } boxes[] = {
      {kAccountBox, 470, "login_please_enter_account"},
      {kPasswordBox, 404, "login_please_enter_pass"},
      {kNewAccountBox, 440, "login_please_enter_account"},
      {kNewPasswordBox, 360, "login_please_enter_pass"},
      {kRepeatBox, 280, "login_qry_pw"},
  };
  for (const auto& [tag, y, hint] : boxes) {
    EditBox* box =
        QNParts::editBox(this, "UI/login/editbox.png", {400, 54}, kLongestEntry, {{kMiddleX, y}, kMiddle, 1, tag});
    box->setPassword(tag != kAccountBox && tag != kNewAccountBox);
    box->setFontSize(26);
    box->setPlaceholder(say(hint));
    box->setTouchPriority(kPriority);
    box->setEvents(this);
  }
}

void QNTaiwanSdkController::addButtons() {
  using Self = QNTaiwanSdkController;
  const auto add = [this](int tag, const char* picture, const std::string& caption, Vec2 middle,
                          void (Self::*onTap)()) {
    return QNParts::button(this, {.picture = picture, .caption = caption, .priority = kPriority}, {this, onTap},
                           {middle, kMiddle, 1, tag});
  };
  constexpr const char* kPlain = "UI/common/button1.png";
  constexpr const char* kMain = "UI/login/loginButton.png";
  add(kServerMenu, "json/common/button14.png", "", {625, 290}, &Self::enterChooseServer);
  add(kChangeServerMenu, "panelkit/public/gonggonganniu_xiao.png", say("login_change_server"), {820, 290},
      &Self::enterChooseServer);
  add(kToRegisterMenu, kPlain, say("login_register"), {kMiddleX - 170, 212}, &Self::menuRegEnter);
  add(kChangePasswordMenu, kPlain, "修改密碼", {kMiddleX + 170, 212}, &Self::updatePellPwd);
  add(kRegisterMenu, kMain, say("login_register"), {kMiddleX, 160}, &Self::menuRegisterCallback);
  if (const QNMenu* fast =
          add(kFastRegisterMenu, kPlain, "快速註冊", {kMiddleX, 212}, &Self::onHttpRequestFastRegister)) {
    fast->getQNMenuItem()->setTag(kFastRegisterItem);
  }
  if (const QNMenu* login = add(kLoginMenu, kMain, say("login_login"), {kMiddleX, 124}, &Self::menuLoginCallback)) {
    login->getQNMenuItem()->setTag(kLoginItem);
  }
}

void QNTaiwanSdkController::showForm(bool registering) {
  const auto show = [this](std::initializer_list<int> tags, bool shown) {
    for (const int tag : tags) {
      if (Node* part = getChildByTag(tag)) part->setVisible(shown);
    }
  };
  show({kNewAccountBox, kNewPasswordBox, kRepeatBox, kRegisterMenu}, registering);
  show({kAccountBox, kPasswordBox, kToRegisterMenu, kLoginMenu, kServerCaption, kChangeServerMenu, kServerMenu, kHint,
        kFastRegisterMenu, kChangePasswordMenu},
       !registering);
  if (EditBox* open = EditBox::getOpened(); open && !open->isVisible()) open->close();
}

void QNTaiwanSdkController::menuCloseCallback() {
  if (getChildByTag(kNewAccountBox)->isVisible()) return showForm(false);
  QNEditionScreen::menuCloseCallback();
}

// On to the next line of the form.
void QNTaiwanSdkController::onEditEnded(EditBox* box) {
  auto* next = getChild<EditBox>(box->getTag() + 1);
  if (next && next->isVisible()) next->open();
}

std::string QNTaiwanSdkController::textOf(int box) const { return getChild<EditBox>(box)->getText(); }

void QNTaiwanSdkController::fillBox(int box, const std::string& text) { getChild<EditBox>(box)->setText(text); }

void QNTaiwanSdkController::showDialog(Node* dialog, int tag, int z) {
  if (!dialog) return;
  addChild(dialog, z, tag);
  QNLayout::setMidByAnchorPoint(dialog);
  const Size shaded = getContentSize() * 3;  // whatever the window's shape
  const Vec2 corner = QNParts::middleOf(dialog) - Vec2{shaded.width / 2, shaded.height / 2};
  QNParts::put(dialog, ColorLayer::create({0, 0, 0, 170}, shaded), {corner, QNParts::kCorner, -1});
}

void QNTaiwanSdkController::setBusy(bool busy) {
  for (const int tag : {kLoginMenu, kFastRegisterMenu}) {
    if (const auto* menu = getChild<QNMenu>(tag)) menu->getQNMenuItem()->setEnabled(!busy);
  }
  if (!busy) return removeChildByTag(kWaiting);
  if (getChildByTag(kWaiting)) return;
  if (QNWaiting* waiting = QNWaiting::create()) addChild(waiting, kWaitingZ, kWaiting);
}

// --- the server

void QNTaiwanSdkController::addChooser() {
  QNChooseServer* chooser = QNChooseServer::create();
  if (!chooser) return;
  chooser->setStartCallback({this, &QNTaiwanSdkController::closeChooseServer});
  chooser->hideSelf();
  showDialog(chooser, kChooser, kChooserZ);
  showServer();
}

void QNTaiwanSdkController::enterChooseServer() {
  if (Node* chooser = getChildByTag(kChooser)) chooser->setVisible(true);
}

void QNTaiwanSdkController::closeChooseServer() {
  QNChooseServer::leaveServer();
  showServer();
}

void QNTaiwanSdkController::showServer() {
  const auto* menu = getChild<QNMenu>(kServerMenu);
  const QNServerInfo& chosen = *QNServerInfo::ShareServerInfo();
  const int index = chosen.getServerIndex();
  if (!menu || index < 1) return;
  QNServerItem::showOnButton(menu->getQNMenuItem(), {chosen.getServerName(), index,
                                                     getChild<QNChooseServer>(kChooser)->qryServerStatus(index)});
}
