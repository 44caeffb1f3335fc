/*
 * Checks whether a picked item may be used, and then sends the request or shows a notice, a
 * question or the contents of a gift instead. useProps, putOn and confirmGemLoss look the item up
 * again with PickedItem::find, so one that has gone or is on its way ends the call without effect.
 * putOn hands its request to confirmGemLoss, which may run it much later, from the player's
 * answer. The callbacks therefore keep cell numbers and ids, not pointers to cells.
 */
#include "module/Items/inventory/ItemUse.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/occult/QNOccultSciencesData.h"
#include "module/role/pets/PetsMgr.h"
#include "module/viewer/QNMarketDialog.h"

namespace itemUse {

namespace {

constexpr uint32_t kLastTaskWithoutPets = 101100400;
constexpr size_t kMostPetsFromGrid = 6, kMostPetsFromBag = 4;

// Returns false so that a check can show its notice and fail in a single return.
bool refuse(const char* key) {
  notice::show(key);
  return false;
}

bool mayLearn(const GridItemData& book) {
  const int32_t level =
      hub().getOccultSciencesData()->getOccultLevByIndex(QNOccultSciencesData::getSlotOfBook(book.cfgId));
  return level == QNOccultSciencesData::kNotLearnt || refuse("HavethisOccult");
}

bool hatch(uint32_t cell, const QNTextReader& egg, From from) {
  const size_t mostPets = from == From::Grid ? kMostPetsFromGrid : kMostPetsFromBag;
  const uint32_t task = tasks().getCurrentMainMissionID();
  const uint32_t pet = egg.getUInt("pet_use");
  // Task 0 does not hold the player back here, only tasks from 1 up to and including the limit.
  if (task != 0 && task <= kLastTaskWithoutPets) return refuse("recruitLine");
  if (pets().getAllPetConfig().size() >= mostPets) return refuse("recruitNum");
  if (pets().hasRecruit(pet)) return refuse("haveRecruited");
  if (Quen::isPending(Quen::Msg::CS_MSG_SYNC_PET_LIST)) return false;  // the last one may still be hatching
  const std::string name = from == From::Grid ? egg.getString("name") : PetsMgr::getPetName(pet);
  pets().hatch(cell, pet, [pet, name] {
    // Fetched when the callback runs, since the scene may have changed or gone since the request.
    QNMainScene* scene = QNMainScene::get();
    if (scene) scene->openSeePetMessageBox(pet, name, {scene, &QNMenuController::seePetCallBack});
  });
  return true;
}

}  // namespace

bool useProps(const PickedItem& item, From from) {
  const GridItemData* props = item.find();
  const QNTextReader* row = item.getRow();
  if (!props || !row) return false;
  if (props->propsType == PROPS_GIFT) {
    openGift(*props);
    return false;
  }
  if (props->propsType == PROPS_OCCULT_BOOK && from == From::Bag && !mayLearn(*props)) return false;
  const auto cell = static_cast<uint32_t>(props->cellIndex);
  if (props->propsType == PROPS_PET_EGG) return hatch(cell, *row, from);
  items().useProps(cell, hub().getRoleId());
  return true;
}

void openGift(const GridItemData& gift) {
  // The cell is noted down only when the award has been shown, so a failed attempt leaves the
  // previous packageCell as it was.
  if (!QNPlayerAndOnlinePackage::showPlayerAward(gift.cfgId, AWARD_LEVEL_PACKAGE)) return;
  hub().getPlayerAndOnlineMgr()->packageCell = {static_cast<uint32_t>(gift.cellIndex), PACKAGE_BAG};
}

void putOn(const PickedItem& item, uint64_t masterId, engine::Callback<> onSent) {
  const GridItemData* piece = item.find();
  const QNTextReader* row = item.getRow();
  if (!piece || !row) return;
  // The job is compared before the question about gems, so nobody is asked about a piece that the
  // master cannot wear anyway.
  if (row->getUInt("occupation") != items().getJobOf(masterId)) return notice::show("cant put on");
  const auto cell = static_cast<uint32_t>(piece->cellIndex);
  confirmGemLoss(item, items().qryTypeHaveGemByIndex(*piece, masterId), [cell, masterId, onSent] {
    items().useProps(cell, masterId);
    onSent();
  });
}

void confirmGemLoss(const PickedItem& item, bool hasGem, engine::Callback<> action) {
  QNMainScene* scene = QNMainScene::get();
  const GridItemData* asked = item.find();
  if (!scene || !asked) return;
  if (!hasGem) return action();
  const auto onYes = [item, cell = asked->cellIndex, action] {
    const GridItemData* now = item.find();
    // The same item must also lie in the same cell as when the question came up, because the
    // action may carry that cell number, as the one from putOn does.
    if (now && now->cellIndex == cell) action();
  };
  scene->showQryDestoryEquips({scene, onYes}, {});
}

bool isFeatureOpen(uint32_t guide) { return guides().isTaskOpen(guide, tasks().getCurrentMainMissionID()); }

void offerCopper() { hub().marketDialog->offerCopper(hub().getMainScene(), true, false); }

}  // namespace itemUse
