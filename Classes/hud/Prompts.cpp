/*
 * Decides when the HUD suggests something to the player, and carries out what follows from a
 * "yes". Most suggestions test the role's state and then hand a box type and a controller method
 * to the guide, which runs that method later. A new level is checked against a table of such
 * pairs. Two longer flows follow. One goes through better equipment in the bag, where every answer
 * leads back to a new search; the other opens the role board and, half a second later, the gem's
 * socket, looking up the place afresh at both steps.
 */
#include "hud/Prompts.h"
#include "Hub.h"
#include "hud/Panels.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/board/QNNewEquipUp.h"
#include "module/role/board/QNNewRoleAndEquipController.h"
#include "module/role/board/QNNewRoleBoard.h"

#include <algorithm>
#include <vector>

#include "News.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/PickedItem.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/openServerSale/QNLevelGiftData.h"
#include "module/role/data/OwnRole.h"
#include "module/role/head/QNRoleHead.h"
#include "module/role/power/QNBattlePower.h"

namespace {

using Hud = QNMenuController;

// The types of the guide's boxes.
enum GuideBox : uint32_t {
  kPackageBox = 2,
  kImproveBox = 6,
  kTrainBox = 7,
  kFarmBox = 12,
  kGemBox = 13,
  kEliteBox = 16,
  kTowerBox = 21,
  kAchievementBox = 22,
};

constexpr uint32_t kRoleBoardReminder = 111;
constexpr uint32_t kLoginAwardLevel = 3;
constexpr uint32_t kFirstEliteLevel = 10;
// Must be exceeded: a power of exactly 25217 brings no box.
constexpr int64_t kPowerForTheTower = 25217;

// One row of the table: reaching any of the levels asks for the box, and the action is its "yes".
struct LevelPrompt {
  std::vector<uint32_t> levels;
  GuideBox box;
  hud::Action action;
};
// No level stands in two rows, so a new level brings at most one box from here. Keep the lists
// apart when adding levels, or two boxes are asked for at once.
const LevelPrompt levelPrompts[] = {
    {{2, 10, 20, 30}, kPackageBox, &Hud::openPlayerPackage},
    {{12, 17, 22, 27, 33, 37, 42, 47, 52, 57, 62, 67, 72, 77}, kImproveBox, &Hud::enterEquipsImprove},
    {{26, 32, 36, 41, 46, 51}, kTrainBox, &Hud::openTrain},
};

// Into an empty socket of its colour, or in place of a lesser one.
bool wouldImprove(const GridItemData& piece, const QNTextReader& gem) {
  // No item, so there are no sockets to look up.
  if (piece.cfgId == 0) return false;
  const std::array<uint32_t, 3> colors = items().getSocketColors(piece.cfgId);
  for (size_t socket = 0; socket < colors.size(); ++socket) {
    const uint32_t setId = piece.gemCfgIds[socket];
    // Colours and set gems share the socket's index. An empty socket of another colour falls
    // through with a null row and the loop goes on to the next.
    if (setId == 0 && colors[socket] == gem.getUInt("color")) return true;
    const QNPackageModel::Row set = setId ? items().getGemDictByCfgID(setId) : nullptr;
    // Being lower in one of the two is enough: a set gem of level 3 and quality 1 gives way to one
    // of level 2 and quality 2.
    if (set && (set->getUInt("level") < gem.getUInt("level") || set->getUInt("quality") < gem.getUInt("quality"))) {
      return true;
    }
  }
  return false;
}

}  // namespace

bool hud::askForGuideBox(QNMenuController& hud, uint32_t type, Action action, uint32_t itemId) {
  return QNNewGuideLayer::createMessageBoxByGuideType(static_cast<int>(type), itemId, {&hud, action}) != nullptr;
}

// Unlike the box, this reports nothing back, so the caller can't tell whether a guide came up.
void hud::remind(QNMenuController& hud, uint32_t reminder, Action action) {
  QNGuideLayer::createGuideByType(reminder, 0, &hud, {&hud, action});
}

// --- a new level

void QNMenuController::receiveUpLevelNotification() {
  QNAudioManager::play("soundAndriod/music/qnRoleUpGrade.mp3");
  if (QNMainScene* scene = QNMainScene::get()) scene->playPlayerLevup();
  levelGifts().setAwardNumOnMainScene();
  const uint32_t level = ownRole::number(ROLE_LEVEL);
  checkIfNeedGuideToRecruitPet(level);
  // Levels 45, 55, 65 and so on; 35 itself is left out by the first test.
  if (level > 35 && level % 10 == 5) hud::remind(*this, kRoleBoardReminder, &Hud::roleBoard);
  if (level == kLoginAwardLevel) enterLoginAwardWhenIdle();  // a task that brings it may begin a lesson
  for (const LevelPrompt& prompt : levelPrompts) {
    if (std::ranges::count(prompt.levels, level)) hud::askForGuideBox(*this, prompt.box, prompt.action);
  }
}

// --- what else the game suggests

void QNMenuController::newEquipImprove() { hud::askForGuideBox(*this, kImproveBox, &Hud::enterEquipsImprove); }

// Below level 10 the change passes without a box.
void QNMenuController::changeMaxInstanceId() {
  if (ownRole::number(ROLE_LEVEL) >= kFirstEliteLevel) hud::askForGuideBox(*this, kEliteBox, &Hud::runEliteInstance);
}

void QNMenuController::checkIfNeedCreateTips(uint32_t gemId) {
  const QNPackageModel::Row gem = items().getGemDictByCfgID(gemId);
  // Dereferences the gem's row unchecked. That holds because the condition below tests the row
  // first and doesn't run the search when it is null. Cells without a piece are skipped.
  const auto improves = [&](const QNPackageModel::Cell& piece) { return piece && wouldImprove(*piece, *gem); };
  if (gem && std::ranges::any_of(items().getCurrentEquip(), improves)) {
    hud::askForGuideBox(*this, kGemBox, &Hud::enterGemInsert);
  }
}

void QNMenuController::skyBattleNewGuide() {
  // All must hold: the tower floor is 1, the stamina is used up, and the power is above the
  // threshold.
  if (ownRole::number(ROLE_CUR_TOWER_FLOOR) != 1 || ownRole::number(ROLE_TILI) != 0) return;
  if (QNBattlePower::getTotalBPowerByServer().total <= kPowerForTheTower) return;
  hud::askForGuideBox(*this, kTowerBox, &Hud::enterSkyBattle);
}

void QNMenuController::farmMessageBox() { hud::askForGuideBox(*this, kFarmBox, &Hud::openFarm); }

void QNMenuController::lookUpAchieve(uint32_t /*honorId*/) {
  hud::askForGuideBox(*this, kAchievementBox, &Hud::sendAchieveRsq);
}

void QNMenuController::guideBuyTili() {
  auto* head = getChild<Quen::QNRoleHead>(panelTags::kRoleHead);
  if (!QNModel::breakIf(!head)) head->addGuideBuyTili();
}

// --- better equipment in the bag

void QNMenuController::reqEquipPutOn() { items().putOnFirstEquip(); }

void QNMenuController::reqImproveEquips() {
  QNMessageBox* box = QNParts::tipsBox(this, say("QiangHuatips"));
  // Without a box nobody can answer, so it goes on as after a "no"; otherwise the search for
  // further pieces would stop here.
  if (!box) return noImproveEquipsCurrentPutUp();
  box->setYesNoCallback({this, &Hud::improveEquipsCurrentPutUp}, {this, &Hud::noImproveEquipsCurrentPutUp});
  // Closing the box counts as a "no", so each way out of it carries the search on.
  box->setCloseCallBack({this, &Hud::noImproveEquipsCurrentPutUp});
  box->setYesNoButtonText(say("confirm"), say("cancel"));
  const auto takeBack = [this, box](engine::Ref*) {  // the piece isn't on after all
    box->dismiss();
    noImproveEquipsCurrentPutUp();
  };
  // The refusal's name is made of the prefix and the message number, so it must be put together
  // just as the sender does it. It ends the question in place of the player.
  engine::notifications::observe(news::kRefused + std::to_string(Quen::Msg::CS_MSG_USE_ITEM), {box, takeBack});
}

void QNMenuController::improveEquipsCurrentPutUp() {
  // Set before the gem page opens. The next search is put off by 0.3 seconds, while a "no" starts
  // it at once.
  items().setIsImprove(true);
  enterGemInsert();
  timeCheckHasEquipCanPutUP();
}

void QNMenuController::noImproveEquipsCurrentPutUp() { checkBagHaveEquipCanPut(); }

void QNMenuController::timeCheckHasEquipCanPutUP() { scheduleOnce(&Hud::checkBagHaveEquipCanPut, 0.3f); }

void QNMenuController::checkBagHaveEquipCanPut() {
  // The old findings must go first, or the new search would start with pieces from the last one.
  items().clearCanPutInfo();
  items().GuideEquipCanPut();
}

// --- the reminder of a gem that could be set

namespace {

using Panel = QNNewRoleAndEquipController;

// Filled in by the inventory's search, which takes the three fields as output arguments; they mean
// something only when that search succeeds.
struct GemPlace {
  int32_t unit, slot, socket;
};

// The reminder has left the gem's cell in the guide's public numbers. Where the gem fits is looked up again: the player
// may have set it by hand, and a tap on its socket would take it out.
std::optional<GemPlace> findPlaceOfGem() {
  constexpr int32_t kGemCell = 3;
  const PickedItem gem(static_cast<uint32_t>(guides().getPublicIntParam(kGemCell)), PACKAGE_BAG);
  GemPlace place{};
  // The cell may be empty by now; the id is tested first, so the search isn't run for item 0.
  const bool fits = gem.cfgId != 0 && items().GemCanInsert(gem.cfgId, place.unit, place.slot, place.socket);
  return fits ? std::optional(place) : std::nullopt;
}

}  // namespace

void QNMenuController::openRoleBoardForKeepGemInsert() {
  constexpr uint32_t kPointAtGem = 90221;
  const std::optional<GemPlace> place = findPlaceOfGem();
  // Without a place the step would have nothing to point at, so it is ended here and the board
  // stays closed.
  if (!place) return guides().setIsEnd(kPointAtGem);  // which the reminder has begun
  // An open board is reused. Opening it in the plain way would close it, since its rule in the
  // panel table is to toggle.
  Panel* panel = hud::bringUp<Panel>(*this, panelTags::kRoleBoard, uint64_t{0});
  // The open board may be that of another player, where the own gem has no place.
  if (!panel || panel->getBoard()->showsOtherPlayer()) return;
  panel->changeLayer(Panel::kStrengthen);
  // The buttons of the units follow one another: unit 2 is kRoleButton + 2.
  panel->getBoard()->updateLayerInfoByBtnTag(QNNewRoleBoard::kRoleButton + place->unit);
  scheduleOnce(&QNMenuController::openGemInsertForKeepGemInsert, 0.5f);
}

// In the half second before this runs the player may have closed the board, left the page or set
// the gem, so the panel, the page and the place are all fetched and tested again.
void QNMenuController::openGemInsertForKeepGemInsert() {
  const std::optional<GemPlace> place = findPlaceOfGem();
  QNNewEquipUp* page = Panel::get() ? Panel::get()->getStrengthenPage() : nullptr;
  if (!place || !page || !QNNewEquipUp::isExitByIndex(place->slot)) return;
  // The slot has to be chosen first, because the socket's callback is given no slot of its own.
  page->updateDataByIndex(place->slot);
  page->gemItemCallback(QNNewEquipUp::kFirstSocket + place->socket);
}
