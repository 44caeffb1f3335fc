/*
 * Runs a modal settings panel with two volume sliders and buttons that switch the account, delete
 * the role or leave the game. A touch that lands on or near a slider makes it the held one; each
 * move then sets its percent and the audio manager's volume, and the percent goes to the model
 * once the slider is let go. Leaving works through requests to the server, some of them asked for
 * in a message box first, or through the model's exit from the game.
 */
#include "module/gameHelper/QNSetup.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/draw/Label.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/QNNewGuideModel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = -127;
constexpr float kFingerRoom = 24;  // around a slider, in its own points
constexpr uint32_t kOfflineGuide = 321;
constexpr Color3 kWarning{255, 90, 70};

}  // namespace

bool QNSetup::init() {
  if (!load("panelkit/setup.json", Fit::Window, kLayoutTag, 1)) return false;
  setButtons({
      {kCloseButton, &QNSetup::close},
      {kAccountButton, &QNSetup::switchAccount},
      {kDeleteButton, &QNSetup::askToDelete},
      {kLeaveButton, &QNSetup::leaveGame},
  });
  if (!setModal(kPriority, kCloseButton)) return false;
  const QNModel& model = *QNGlobal::model();
  // The model keeps volumes as percents, the same scale on which letGo() saves them; the audio
  // manager gets them divided by 100.
  setPercent(kMusicSlider, static_cast<float>(model.getMusicVolume()));
  setPercent(kSfxSlider, static_cast<float>(model.getSfxVolume()));
  return true;
}

// The panel can go while a finger still holds a slider. Letting go first saves that volume and
// leaves nothing held.
void QNSetup::onExit() {
  letGo();
  QNPanel::onExit();
}

// --- sliders

bool QNSetup::onTouchBegan(const Touch& touch) {
  if (!QNPanel::onTouchBegan(touch)) return false;
  for (const int tag : {kMusicSlider, kSfxSlider}) {
    auto* slider = dynamic_cast<SliderWidget*>(getWidget(tag));
    if (!slider) continue;
    const Rect box = slider->getContentBox();
    // The room grows on all four sides: a box of 200 x 20 takes touches in 248 x 68. It is in the
    // slider's own points, so the touch is converted before the test.
    const Rect room{box.minX() - kFingerRoom, box.minY() - kFingerRoom, box.size.width + 2 * kFingerRoom,
                    box.size.height + 2 * kFingerRoom};
    if (!room.contains(slider->toNode(touch.location))) continue;
    held_ = slider;
    // A tap without any move sets the volume too. Where both rooms overlap, the music slider wins,
    // since it is tried first and the loop ends here.
    slideTo(touch.location);
    break;
  }
  return true;
}

void QNSetup::onTouchMoved(const Touch& touch) { slideTo(touch.location); }
void QNSetup::onTouchEnded(const Touch& /*touch*/) { letGo(); }
void QNSetup::onTouchCancelled(const Touch& /*touch*/) { letGo(); }

// Heard at once.
void QNSetup::slideTo(Vec2 windowPoint) {
  if (!held_) return;
  const Rect box = held_->getContentBox();
  // The width counts as at least 1, so an empty box can't divide by zero. With a box from x = 10
  // and 200 wide, a finger at 160 gives 150 / 200 = 0.75, so 75 percent; a finger left of the box
  // gives 0.
  const float part = (held_->toNode(windowPoint).x - box.minX()) / std::max(box.size.width, 1.0f);
  const float percent = std::round(std::clamp(part, 0.0f, 1.0f) * 100);
  held_->setPercent(percent);
  QNAudioManager& audio = *QNGlobal::model()->getAudioMgr();
  held_->getTag() == kMusicSlider ? audio.setMusicVolume(percent / 100) : audio.setSfxVolume(percent / 100);
}

void QNSetup::letGo() {
  // Emptying held_ first makes a second call harmless, such as onExit() after the touch has ended:
  // it finds null and saves nothing.
  const SliderWidget* slider = std::exchange(held_, nullptr);
  if (!slider) return;
  QNModel& model = *QNGlobal::model();
  const auto volume = static_cast<unsigned>(slider->getPercent());
  slider->getTag() == kMusicSlider ? model.saveMusicVolume(volume) : model.saveSfxVolume(volume);
}

// --- leaving. The main scene hears the server's answer and goes to the login.

void QNSetup::sweepFirst() {
  if (QNMainScene* town = QNMainScene::get()) town->offlineGuideCallBack();
  remove();
}

void QNSetup::switchAccount() {
  const QNModel& model = *QNGlobal::model();
  const bool mayMopUp = model.newGuideModel && model.missionModel &&
                        model.newGuideModel->isTaskOpen(kOfflineGuide, model.missionModel->getCurrentMainMissionID());
  // Without the offline guide's task there is nothing to ask, so the logout is sent at once; the
  // same happens when the box can't be made.
  if (!mayMopUp) return reqRoleLogout();
  QNMessageBox* box = QNMessageBox::create(model.getString("tips"), model.getString("offlineguidetips"));
  if (!box) return reqRoleLogout();
  box->setYesNoCallback({this, &QNSetup::reqRoleLogout}, {this, &QNSetup::sweepFirst});
  box->showOn(getParent(), kBoxTag);
}

void QNSetup::askToDelete() {
  const QNModel& model = *QNGlobal::model();
  QNMessageBox* box = QNMessageBox::create(model.getString("tips"), model.getString("isDeleteRole"));
  // Unlike in switchAccount(), a missing box ends the matter here: the role is deleted only after
  // a yes.
  if (QNModel::breakIf(!box)) return;
  box->setYesNoCallback({this, &QNSetup::reqDeleteRole}, {});
  Label* warning = Label::create(model.getString("Role_Delete_Info"), QNLabelTTF::kPlainFont, 24);
  warning->setColor(kWarning);
  warning->setPosition(box->getContentSize().width / 2, box->getContentSize().height * 2 / 3);
  box->addChild(warning, 100);
  box->showOn(getParent(), kBoxTag);
}

void QNSetup::leaveGame() {
  remove();
  QNGlobal::model()->exitGameMenu();
}

void QNSetup::reqRoleLogout() { Quen::JustSendTheMsg(CS_MSG_ROLE_LOGOUT); }

void QNSetup::reqDeleteRole() {
  CltMsg request;
  request.mutable_msgbody()->mutable_roleremove()->set_roleid(QNGlobal::model()->getRoleId());
  Quen::sendMsg(request, CS_MSG_ROLE_REMOVE);
}
