/*
 * Builds the blocks of a sweep history: the gains of one sweep, a stack of such blocks under a
 * bar, and a clock for the time left. The labels are made without positions and the layout tables
 * find them by tag, so tags and tables must agree. After adding records a caller needs
 * QNMopRec::update(), since addBattleRec() neither places the new block nor changes the size.
 */
#include "module/battle/mop/QNMopRec.h"

#include <algorithm>

#include "Hub.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNFormat.h"

using namespace engine;

namespace {

constexpr int kBarTag = 1;
constexpr int kCountTag = 10;  // on the bar

}  // namespace

bool BattleRec::init(const QNOneRecord& record) {
  int tag = kFirstLine;
  for (const auto& [key, value] :
       {std::pair("EXP", record.exp), std::pair("MONEY", record.gold), std::pair("WardYueLi", record.yueli)}) {
    // The tags run 100, 101, 102, which leaves 103 for the awards.
    QNParts::label(this, say(key) + std::to_string(value), {}, {.tag = tag++});
  }
  if (!record.awards.empty()) {
    std::string text = say("Award") + " ";
    for (const CltBattleResult& award : record.awards) {
      text += QNFormat::text("%sX%d ", QNAward::getLook(award.type, award.id).name, award.count);
    }
    QNParts::label(this, text, {.box = {480, 70}, .align = HAlign::Left, .alignVertical = VAlign::Top},
                   {.tag = kAwards});
  }
  QNLayoutConfig::layoutByConfig("QNMopRec", this);

  // Measured after the layout, which gives the labels their places. QNMopRec::update() stacks by
  // this size.
  Size size;
  for (const Ptr<Node>& line : getChildren()) {
    size = {std::max(size.width, line->getBoundingBox().maxX()), std::max(size.height, line->getBoundingBox().maxY())};
  }
  setContentSize(size);
  return true;
}

bool QNMopRec::init() {
  frames::load("UI/Instance/InstanceUI.plist");
  Sprite* bar = QNParts::picture(this, "MopCountBar.png", {.tag = kBarTag});
  return bar && QNParts::label(bar, "", {}, {{5, bar->getContentSize().height / 2}, QNParts::kLeft, 0, kCountTag});
}

void QNMopRec::setMopCount(int count) {
  getChildByTag(kBarTag)->getChild<Label>(kCountTag)->setText(say("Mop_DI") + std::to_string(count) +
                                                              say("Mop_Battle"));
}

void QNMopRec::addBattleRec(const QNOneRecord& record) { addChild(BattleRec::create(record)); }

// The bar was added first, so it ends at the top.
void QNMopRec::update() {
  // From the last child to the first, each lies on the height reached so far. After a bar, a
  // record of 40 and one of 60, the second record is at 0, the first at 60, the bar at 100.
  Size size;
  for (auto child = getChildren().rbegin(); child != getChildren().rend(); ++child) {
    const Size own = (*child)->getContentSize();
    (*child)->setPosition((*child)->getTag() == kBarTag ? 1 : 0, size.height);
    size = {std::max(size.width, own.width), size.height + own.height};
  }
  setContentSize(size);
}

bool MopTime::init() {
  setContentSize({436, 144});
  // The five texts get the tags 100 to 104, so the clock falls on kTime and the number on
  // kSweepsLeft.
  int tag = kTime - 1;
  for (const std::string& text : {say("Mop_last_time"), std::string("00:00:00"), say("Mop_last_mop_times"),
                                  std::string("0"), say("PVP_CountRest")}) {
    QNParts::label(this, text, {}, {.tag = tag++});
  }
  QNLayoutConfig::layoutByConfig("QNMopTime", this);
  return true;
}

void MopTime::setRestCount(uint32_t count) { getChild<Label>(kSweepsLeft)->setText(std::to_string(count)); }

void MopTime::countDown() {
  // 3725 seconds are shown as 01:02:05.
  const int32_t left = std::max(0, instances().getMopRestSec());
  instances().countDown();
  getChild<Label>(kTime)->setText(QNFormat::text("%02d:%02d:%02d", left / 3600, left / 60 % 60, left % 60));
  // 0 is a multiple too, so the end of the last sweep also sets the flag.
  if (left % QNInstanceMgr::kSecondsOfSweep == 0) sweepDone_ = true;
  if (left == 0) stopCountDown();
}
