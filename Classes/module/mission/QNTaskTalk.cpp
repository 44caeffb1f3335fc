/*
 * Plays a conversation line by line. `initDate` reads all lines from the table and shows the
 * first, each finished tap advances `current_`, and the tap after the last line, like the skip
 * button, removes the layer. All ways out meet in `onExit`, which reports the end once and, in the
 * town, lets the task board walk again. While a message box lies above among the siblings, taps
 * neither advance the talk nor reach the skip button. Lines should be loaded before the layer
 * enters the scene, because it leaves again if it has none.
 */
#include "module/mission/QNTaskTalk.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "engine/scene/Director.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/mission/QNMissionBoard.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNRoleModel.h"
#include "module/model/TableRow.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

constexpr int kPriority = -150;
constexpr int kTownZ = 20000;
constexpr int kSkipZ = 9999;
constexpr uint32_t kPlayer = 1;
constexpr uint32_t kMostLines = 200;
constexpr float kSkipInset = 127;

std::string portraitOfRole() {
  const auto own = [](EROLEATTRIBUTE attribute) { return static_cast<int>(ownRole::number(attribute)); };
  const QNPTController* roles = hub().getRoleDict();
  const auto level = static_cast<int>(QNRoleModel::getKnownLevel(ownRole::number(ROLE_LEVEL)));
  const std::string key = QNRolePropertyMgr::getRoleCfgId(level, own(ROLE_JOB), own(ROLE_SEX));
  // The id comes as text but the dictionary is keyed by number. Without a dictionary or a row the
  // path is empty, and `showLine` then hides the portrait.
  const QNTextReader* row = roles ? roles->objectForKey(QNTextReader::toUInt(key)) : nullptr;
  return row ? "gameUI/roleIcon/" + row->getString("role_Icon") : "";
}

// Takes two lookups: the kind's row names an object in `objIdByType`, and the mission model has
// the icon for that.
std::string portraitOfNpc(uint32_t kindOfObject) {
  const QNDictionary* kind = hub().getStageObjListDict(std::to_string(kindOfObject));
  return kind && hub().missionModel ? tasks().getNpcIcon(kind->getUInt("objIdByType")) : "";
}

}  // namespace

void QNTaskTalk::showInTown(uint32_t talkId) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  QNTaskTalk* talk = create();
  // Stops the board's walking before the talk is on screen. `onExit` undoes this when the parent
  // is the main scene, so the two calls must stay paired.
  QNMissionBoard::StaticSetStopNext(true);
  talk->initDate(talkId);
  talk->setPositionX(QNLayout::getNewScenePosition().x);
  QNLayout::setScaleByRate(talk);
  scene->addChild(talk, kTownZ, panelTags::kStory);
}

// Creating a talk already closes an open NPC dialogue in the main scene, even before the talk
// itself is added anywhere.
bool QNTaskTalk::init() {
  QNMainScene* scene = QNMainScene::get();
  if (scene && scene->getChildByTag(panelTags::kNpcDialog)) {
    QNModel::writeToLogFile("remove missionControllerScene when tasktalk visible");
    scene->removeChildByTag(panelTags::kNpcDialog);
  }

  const Size size = QNLayout::getDefalutSize();
  setContentSize(size);
  setAnchor({0, 0});
  QNParts::picture(this, "gameUI/npcTalk/talkDown.png", {});
  QNParts::put(this, Sprite::create(), {.tag = kRolePortrait});
  QNParts::put(this, Sprite::create(), {.tag = kNpcPortrait});
  QNParts::label(this, "", {.size = 26, .box = {540, 130}, .align = HAlign::Left, .alignVertical = VAlign::Top},
                 {{size.width / 2, 80}, QNParts::kMiddle, 0, kText});
  QNParts::put(this, QNCommonObject::createLoop("talkhand", "gameUI/npcTalk", 8), {{1000, 40}, QNParts::kMiddle});
  addSkipButton();
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return true;
}

void QNTaskTalk::addSkipButton() {
  QNMenuItem* skip = QNMenuItem::create("gameUI/npcTalk/skipNor.png", "", "", {this, &QNTaskTalk::leave});
  if (!skip) return;
  const Size size = getContentSize();
  const Size button = skip->getContentSize();
  skip->setTag(kSkipItem);
  skip->setAnchor(QNParts::kMiddle);
  // Holds only until a line is shown; `showLine` moves the button.
  skip->setPosition(size.width - button.width / 2 - 20, size.height - button.height / 2 - 20);
  QNMenu* menu = QNMenu::createWithItem(skip);
  menu->setTouchPriority(kPriority - 1);
  menu->setPosition(0, 0);
  addChild(menu, kSkipZ, kSkipMenu);
}

void QNTaskTalk::initDate(uint32_t talkId) {
  const QNTextReader* row = tableRow("xml/talk.pbd", talkId);
  if (QNModel::breakIf(!row)) return;
  lines_.clear();
  current_ = 0;
  // Columns are numbered from 1: a `talk_num` of 3 reads `talk_man_1` to `talk_man_3`. The cap
  // bounds the loop at 200 lines whatever the table says.
  for (uint32_t i = 1; i <= std::min(row->getUInt("talk_num"), kMostLines); ++i) {
    const std::string n = std::to_string(i);
    lines_.push_back(
        {row->getUInt("talk_man_" + n), row->getUInt("talk_place_" + n), row->getString("talk_dialog_" + n)});
  }
  if (!lines_.empty()) showLine(lines_.front());
}

void QNTaskTalk::showLine(const TalkDate& line) {
  getChild<Label>(kText)->setText(line.talkContent);
  const bool isPlayer = line.talkMan == kPlayer;
  const bool isLeft = line.rolePlace == 0;
  const float width = getContentSize().width;

  // Both portraits stay as children and one is shown at a time. A speaker without a picture gets
  // none, rather than keeping the texture of an earlier line.
  getChildByTag(isPlayer ? kNpcPortrait : kRolePortrait)->setVisible(false);
  auto* portrait = getChild<Sprite>(isPlayer ? kRolePortrait : kNpcPortrait);
  const std::string file = isPlayer ? portraitOfRole() : portraitOfNpc(line.talkMan);
  Texture* picture = file.empty() ? nullptr : textures::get(file);
  portrait->setVisible(picture != nullptr);
  if (picture) portrait->setTexture(picture);
  // The anchor changes with the side, so the picture's outer edge lies on the edge of the layer
  // however wide it is: anchor 0 at x 0, or anchor 1 at the full width.
  portrait->setAnchor({isLeft ? 0.0f : 1.0f, 0});
  portrait->setPosition(isLeft ? 0 : width, 0);

  // Puts the button on the side away from the speaker: 127 from the right edge when the portrait
  // is on the left, and at x 127 otherwise.
  if (const Node* menu = getChildByTag(kSkipMenu)) {
    menu->getChildByTag(kSkipItem)->setPosition(isLeft ? width - kSkipInset : kSkipInset, 150);
  }
}

// Such as the question whether to leave the game: it is answered first.
const Node* QNTaskTalk::findBoxAbove() const {
  for (const Ptr<Node>& child : getParent()->getChildren()) {
    if (child->getZ() > getZ() && dynamic_cast<const QNMessageBox*>(child.get())) return child.get();
  }
  return nullptr;
}

bool QNTaskTalk::offersTouch(const Node& /*child*/, const Touch& /*touch*/) const { return !findBoxAbove(); }

// A box that has been answered takes no touches while it shrinks, but still lies above.
bool QNTaskTalk::onTouchBegan(const Touch& /*touch*/) {
  // With a box still registered for touches this declines, leaving the touch to the box. With a
  // box that is no longer registered it accepts, so the touch doesn't fall through to what lies
  // below; `onTouchEnded` then ignores it.
  const Node* box = findBoxAbove();
  return !box || !Director::get().getTouchDispatcher().contains(box);
}

void QNTaskTalk::onTouchEnded(const Touch& /*touch*/) {
  if (findBoxAbove()) return;
  // Counts first and compares afterwards: with three lines, the third tap makes `current_` 3 and
  // ends the talk.
  if (++current_ >= lines_.size()) return leave();
  showLine(lines_[current_]);
}

void QNTaskTalk::onEnter() {
  Layer::onEnter();
  // Leaving is put off by the scheduler, so the layer isn't removed while it is still being
  // entered. `ended_` covers a talk that is added again after it has left once.
  if (lines_.empty() || ended_) scheduleOnce(&QNTaskTalk::leave, 0);
}

void QNTaskTalk::onExit() {
  Layer::onExit();
  // Leaving the scene a second time must not run the callback or start the walk again.
  if (std::exchange(ended_, true)) return;
  // Read before the callback runs, so that nothing the callback does to the scene can change the
  // answer.
  const bool isInTown = getParent() == QNMainScene::get();
  onEnd_();
  if (!isInTown) return;
  QNMissionBoard::StaticSetStopNext(false);
  QNMissionBoard::StaticAutoFindWay(QNMissionBoard::kAtOnce);
}
