/*
 * Drives the settings panel: volume sliders on one side, and on the other the buttons for changing
 * the account, deleting the role and leaving the game. held_ joins the touch handlers: it is set
 * when a touch begins in a slider's room, followed by slideTo() and emptied by letGo(), which is
 * also where the volume is saved through the hub. The logout and the deletion end in a request to
 * the server, while leaving the game goes straight to the hub.
 */
#include "module/gameHelper/settings/QNSetup.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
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
  // These are percents as letGo() saved them, so they fit the sliders without conversion.
  setPercent(kMusicSlider, static_cast<float>(hub().getMusicVolume()));
  setPercent(kSfxSlider, static_cast<float>(hub().getSfxVolume()));
  return true;
}

void QNSetup::onExit() {
  // This must come before the base class's exit: a slider that is still held gets its volume saved
  // while the panel's widgets are in place.
  letGo();
  QNPanel::onExit();
}

// --- sliders

bool QNSetup::onTouchBegan(const Touch& touch) {
  // A touch that the base panel refuses never reaches the sliders.
  if (!QNPanel::onTouchBegan(touch)) return false;
  for (const int tag : {kMusicSlider, kSfxSlider}) {
    auto* slider = dynamic_cast<SliderWidget*>(getWidget(tag));
    if (!slider) continue;
    const Rect box = slider->getContentBox();
    const Rect room{box.minX() - kFingerRoom, box.minY() - kFingerRoom, box.size.width + 2 * kFingerRoom,
                    box.size.height + 2 * kFingerRoom};
    if (!room.contains(slider->toNode(touch.location))) continue;
    held_ = slider;
    slideTo(touch.location);
    break;
  }
  // The touch is accepted even when it met no slider; as long as held_ is null, its moves and its
  // end do nothing.
  return true;
}

void QNSetup::onTouchMoved(const Touch& touch) { slideTo(touch.location); }
void QNSetup::onTouchEnded(const Touch& /*touch*/) { letGo(); }
void QNSetup::onTouchCancelled(const Touch& /*touch*/) { letGo(); }

// The new volume is heard at once, and saved when the finger lets go.
void QNSetup::slideTo(Vec2 windowPoint) {
  if (!held_) return;
  const Rect box = held_->getContentBox();
  const float part = (held_->toNode(windowPoint).x - box.minX()) / std::max(box.size.width, 1.0f);
  // Rounding to whole percents means that the later cast to unsigned loses nothing. A finger at
  // 0.304 of the width gives 30, and the audio manager gets 0.3; past the right end it stays at
  // 100.
  const float percent = std::round(std::clamp(part, 0.0f, 1.0f) * 100);
  held_->setPercent(percent);
  QNAudioManager& audio = *hub().getAudioMgr();
  if (held_->getTag() == kMusicSlider) return audio.setMusicVolume(percent / 100);
  audio.setSfxVolume(percent / 100);
}

void QNSetup::letGo() {
  // held_ is emptied before the save, so touch end and onExit() together save just once.
  const SliderWidget* slider = std::exchange(held_, nullptr);
  if (!slider) return;
  const auto volume = static_cast<unsigned>(slider->getPercent());
  if (slider->getTag() == kMusicSlider) return hub().saveMusicVolume(volume);
  hub().saveSfxVolume(volume);
}

// --- leaving. The main scene hears the server's answer and goes to the login.

void QNSetup::sweepFirst() {
  if (QNMainScene* town = QNMainScene::get()) town->offlineGuideCallBack();
  remove();
}

void QNSetup::switchAccount() {
  // Both models are tested before guides() and tasks() are used; if either is absent, the question
  // is left out and the logout is sent.
  const bool mayMopUp = hub().newGuideModel && hub().missionModel &&
                        guides().isTaskOpen(kOfflineGuide, tasks().getCurrentMainMissionID());
  if (!mayMopUp) return reqRoleLogout();
  QNMessageBox* box = QNParts::tipsBox(getParent(), say("offlineguidetips"), kBoxTag);
  if (!box) return reqRoleLogout();
  // Yes logs out at once. No hands over to the main scene's offline guide and removes this panel,
  // with no logout sent.
  box->setYesNoCallback({this, &QNSetup::reqRoleLogout}, {this, &QNSetup::sweepFirst});
}

void QNSetup::askToDelete() {
  // The deletion hangs on the box's yes alone; when no box can be made, nothing is sent.
  QNMessageBox* box = QNParts::questionBox(getParent(), say("isDeleteRole"), {this, &QNSetup::reqDeleteRole}, kBoxTag);
  if (!box) return;
  const Size size = box->getContentSize();
  // The warning stands in the middle of the box's width at two thirds of its height: at 200 and
  // 160 in a box of 400 x 240.
  QNParts::label(box, say("Role_Delete_Info"), {24, kWarning},
                 {{size.width / 2, size.height * 2 / 3}, QNParts::kMiddle, 100});
}

void QNSetup::leaveGame() {
  // The panel goes first; what follows uses the hub and no member of the panel.
  remove();
  hub().exitGameMenu();
}

void QNSetup::reqRoleLogout() { Quen::JustSendTheMsg(CS_MSG_ROLE_LOGOUT); }

void QNSetup::reqDeleteRole() {
  CltMsg request;
  request.mutable_msgbody()->mutable_roleremove()->set_roleid(hub().getRoleId());
  Quen::sendMsg(request, CS_MSG_ROLE_REMOVE);
}
