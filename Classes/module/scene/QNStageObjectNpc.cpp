/*
 * Makes an animated figure with a hidden mark above its head, and keeps the ids of its tasks.
 * updateNpcMisStatus asks the task model about each of them and shows the picture for the most
 * pressing status. It identifies the figure to that model by uniqueId, so this and the task ids
 * have to be set before it is called.
 */
#include "module/scene/QNStageObjectNpc.h"

#include <algorithm>

#include "Hub.h"
#include "engine/draw/Sprite.h"
#include "module/mission/QNMissionModel.h"

using namespace engine;

QNStageObjectNpc* QNStageObjectNpc::create(const std::string& picture) {
  if (picture.empty()) return nullptr;
  QNModel::writeToLogFile("QNStageObjectNpc picId = %s", ("stageObject/" + picture).c_str());
  auto* npc = make<QNStageObjectNpc>();
  npc->type = STAGE_NPC;
  if (!npc->initFrames("stageObject/", picture)) {
    QNModel::writeToLogFile("QNStageObjectNpc::create LoagImageFailed! name=%s", picture.c_str());
    return nullptr;
  }
  // Starts without a picture; updateNpcMisStatus gives it a texture before showing it.
  npc->mark_ = Sprite::create();
  const Size size = npc->getContentSize();
  npc->mark_->setPosition(size.width / 2, size.height + 24);
  npc->mark_->setVisible(false);
  npc->addChild(npc->mark_, 9999);
  return npc;
}

void QNStageObjectNpc::addMIds(uint32_t missionId) {
  // A task already listed, or one beyond the limit, is dropped without a word.
  if (missions_.size() < kMostMissions && std::ranges::count(missions_, missionId) == 0) missions_.push_back(missionId);
}

void QNStageObjectNpc::putMainMissionsFirst() {
  // The order within both groups stays: 5, 8, 9 with 8 and 9 as main tasks becomes 8, 9, 5.
  std::ranges::stable_partition(missions_, [&](uint32_t mission) { return tasks().isMainMission(mission); });
}

void QNStageObjectNpc::clearStatuesSprite() { mark_->setVisible(false); }

// A task to be handed in comes before one to be taken, and that before one under way.
void QNStageObjectNpc::updateNpcMisStatus() {
  // Hidden first, so that each early return below leaves no outdated mark.
  clearStatuesSprite();
  if (!hub().missionModel) return;
  QN_MIS_STATUS best = MISSION_UNKNOWN;
  for (const uint32_t mission : missions_) {
    const QN_MIS_STATUS status = tasks().getMissionStatusById(mission);
    if (status == MISSION_UNKNOWN || best == MISSION_DONE) continue;
    const bool here = status == MISSION_ACCEPTABLE ? tasks().isAcceptAtThis(uniqueId, mission)
                                                   : tasks().isCommitAtThis(uniqueId, mission, status);
    // A task under way only fills an empty place: accepted, acceptable, accepted ends as
    // acceptable. A finished one replaces either, and the check above then skips the rest.
    if (here && (status != MISSION_ACCEPTED || best == MISSION_UNKNOWN)) best = status;
  }
  if (best == MISSION_UNKNOWN) return;

  const char* picture = best == MISSION_DONE         ? "gameUI/Mission/misTips_needCommit.png"
                        : best == MISSION_ACCEPTABLE ? "gameUI/Mission/misTips_needAccept.png"
                                                     : "gameUI/Mission/misTips_doing.png";
  Texture* texture = textures::get(picture);
  if (QNModel::breakIf(!texture)) return;
  mark_->setTexture(texture);
  mark_->setVisible(true);
}
