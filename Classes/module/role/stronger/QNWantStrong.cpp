/*
 * Assembles the guide from a JSON layout, five `SpriteItem` rows, two battle power figures and a
 * set of buttons that lead to other screens. The role's level is read once in `init` and picks the
 * goals, while progress is measured anew when a notification about training or items arrives.
 * Observers are registered in `onEnter` and dropped in `onExit`, so `refresh` is called by news
 * just while the panel is on stage. Taps on the ways pass through `menuCallback`, which chooses
 * the screen by the button's tag.
 */
#include "module/role/stronger/QNWantStrong.h"

#include <utility>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/model/QNTextReader.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/power/QNBattlePowerDisplay.h"
#include "module/role/stronger/SpriteItem.h"

using namespace engine;

namespace {

// The panels that it opens lie over it and are asked first.
constexpr int kPriority = 86;
// Differs from the panel's own priority so that its buttons and its background are told apart when
// a touch is handed out.
constexpr int kButtonPriority = 85;
// The position in this list sets both the place in the grid and the tag, `kFirstRow` plus the
// index, by which `refresh` finds the row again.
constexpr TYPE_ACTIVITY kRows[] = {ACTIVITY_IMPROVE, ACTIVITY_UPGRADE, ACTIVITY_GEM, ACTIVITY_COMPOUND, ACTIVITY_TRAIN};
constexpr int kColumns = 3;
constexpr const char* kNews[] = {news::kTrainingData, QNDragBetweenGrideController::kItemsChanged};

}  // namespace

bool QNWantStrong::init() {
  frames::load("gameUI/mainUI.plist");
  if (!load("json/wannaStrong.json")) return false;
  const uint32_t level = ownRole::number(ROLE_LEVEL);
  addRows(level);
  addPowers(level);
  addWays();
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  return QNFigureLayer::addTo(this, QNFIGURE_BIG, {this, &QNWantStrong::close}, kButtonPriority);
}

void QNWantStrong::addRows(uint32_t level) {
  for (int i = 0; i < std::ssize(kRows); ++i) {
    // Columns are 275 - 15 = 260 apart, so x runs 210, 470, 730. Indexes 0 to 2 lie at y 275, and
    // indexes 3 and 4 start again from the left at y 105.
    const Vec2 corner{210 + static_cast<float>(i % kColumns) * (SpriteItem::kSize.width - 15),
                      i < kColumns ? 275.0f : 105.0f};
    QNParts::put(this, SpriteItem::create(kRows[i], level, kButtonPriority),
                 {corner, QNParts::kCorner, 1, kFirstRow + i});
  }
}

void QNWantStrong::addPowers(uint32_t level) {
  QNParts::put(this, QNBattlePowerDisplay::create(0, 0, BATTLEPOWER_FORMATION), {{470, 468}, QNParts::kCorner, 1});
  const QNTextReader* row = SpriteItem::getDicByLevel(level);
  // For a level that the table lacks, the role's own power stands without a recommended one beside
  // it.
  if (!row) return;
  QNParts::put(this,
               QNGradualFont::create("fonts/fontBg.png", row->getString("battle_power"), QNLabelTTF::kPlainFont, 48, 1),
               {{860, 468}, QNParts::kMiddle, 1});
}

void QNWantStrong::addWays() {
  const Callback<Node*> onTap(this, &QNWantStrong::menuCallback);
  QNParts::button(this, {"UI/common/button1.png", "UI/common/button2.png", say("getMaterial"), 24, kButtonPriority},
                  onTap, {{592, 58}, QNParts::kMiddle, 1, kHelper});
  // The four buttons go downwards in the order of the list, at y 386, 305, 224 and 143.
  float y = 386;
  for (const auto& [tag, key] : {std::pair(kTower, "skyBattleTitle"),
                                 {kEliteCopies, "QNNormalMop"},
                                 {kStoryCopies, "plotCopy"},
                                 {kArena, "arena"}}) {
    QNParts::button(this, {"UI/wantStrong/buttonNor.png", "UI/wantStrong/buttonSel.png", say(key), 26, kButtonPriority},
                    onTap, {{112, y}, QNParts::kMiddle, 1, tag});
    y -= 81;
  }
}

// What has been trained is known only of whoever was asked about last.
void QNWantStrong::onEnter() {
  QNPanel::onEnter();
  for (const char* news : kNews) notifications::observe(news, {this, &QNWantStrong::refresh});
  // `syncTrainAttr` takes no id, so the player's role has to be made the current one first.
  roles().setCurrentInstanceId(hub().getRoleId());
  roles().syncTrainAttr();
}

void QNWantStrong::onExit() {
  for (const char* news : kNews) notifications::ignore(news, this);
  QNPanel::onExit();
}

void QNWantStrong::refresh() {
  // The training row reads the values of the current instance, so a refresh now would show the
  // pet's numbers as the role's.
  if (roles().getCurrentInstanceId() != hub().getRoleId()) return;  // a pet's board lies over it
  for (int i = 0; i < std::ssize(kRows); ++i) {
    // A row can be absent, since `SpriteItem::create` gives null for a level without goals.
    if (auto* row = getChild<SpriteItem>(kFirstRow + i)) row->refresh();
  }
}

void QNWantStrong::menuCallback(Node* item) {
  QNMainScene* scene = QNMainScene::get();
  // A tap that comes while the panel is closing, or without a main scene, does nothing.
  if (!scene || isClosing()) return;
  switch (item->getTag()) {
    case kHelper:
      return scene->enterGameHelper();
    case kTower:
      return scene->enterSkyBattle();
    case kEliteCopies:
      return scene->enterHighInstance();
    case kStoryCopies:
      return enterStoryCopies();
    // The arena's button ends up here, as its tag has no case of its own.
    default:
      return scene->enterPVP();
  }
}

// The chapter that the role has come to.
void QNWantStrong::enterStoryCopies() {
  // The digits above the last six are the chapter: a copy id of 12003004 gives 12. Chapters 10 to
  // 17 open their list, 18 and 19 say that they aren't open yet, and other numbers, including 0,
  // get the general hint. The scene isn't checked here because `menuCallback` has done so.
  const uint32_t chapter = QNInstanceMgr::getMaxCopyId() / 1'000'000;
  if (chapter >= 10 && chapter <= 17) return QNMainScene::get()->enterCopyList(chapter);
  notice::show(chapter == 18 || chapter == 19 ? "CopyNoOpen" : "StrongTip", this);
}
