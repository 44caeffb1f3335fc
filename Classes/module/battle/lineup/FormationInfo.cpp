/*
 * Builds a card from captions, value labels and an upgrade button, which are found again by their
 * tags. init() makes the parts before the layout table is applied to them; later the setters fill
 * the labels through write(), which does nothing when a label is absent. The button checks the
 * price with the formation panel's own test, sends the request and takes the guide away.
 */
#include "module/battle/lineup/FormationInfo.h"

#include "Hub.h"
#include "module/battle/lineup/LineUpLayer.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"

using namespace engine;

namespace {

constexpr std::pair<int, const char*> kCaptions[] = {
    {1, "FormtionLevel"}, {2, "FormtionFront"}, {3, "FormtionMid"},    {4, "FormtionBack"}, {5, "HIMOP_APCOST"},
    {6, "HIMOP_APCOST"},  {7, "HIMOP_APCOST"},  {8, "FormtionAddAtt"}, {9, "WardCoin"},     {10, "WardYueLi"},
};
constexpr int kFirstDivider = 41;
constexpr int kLastDivider = 46;
constexpr uint32_t kUpgradeGuide = 115;
constexpr int kGuideTag = 1001;

}  // namespace

bool FormationInfo::init() {
  frames::load("gameUI/Formation/Formation.plist");
  const Sprite* card = QNParts::picture(this, "FormationInfo.png", {.z = -1});
  QNMenu* button = QNMenu::createWithMenuItem(Sprite::createWithFrame("BTN3.png"), nullptr, say("FormtionButt"),
                                              {this, &FormationInfo::upgrade});
  if (!card || !QNParts::put(this, button, {.tag = kButton})) return false;
  setContentSize(card->getContentSize());
  button->getQNMenuItem()->setFontName(QNLabelTTF::kArtFont);
  button->getQNMenuItem()->setFontSize(32);
  for (const auto& [tag, key] : kCaptions) QNParts::label(this, say(key), {}, {.tag = tag});
  // This rests on kLevel to kItem running without a gap, 20 to 28; a tag added between them gets a
  // gold label too.
  for (int tag = kLevel; tag <= kItem; ++tag) QNParts::label(this, "", {.color = colors::kGold}, {.tag = tag});
  for (int tag = kFirstDivider; tag <= kLastDivider; ++tag) QNParts::picture(this, "InfoBreakLine.png", {.tag = tag});
  QNLayoutConfig::layoutByConfig("QNLayoutFormation", this);

  if (guides().checkIfNeedGuideUpgradeLine()) {
    QNNewGuideLayer* guide = QNNewGuideLayer::create();
    guide->runGuideData(kUpgradeGuide, button);
    addChild(guide, QNLayout::kGuideZ, kGuideTag);
  }
  return true;
}

void FormationInfo::write(int tag, const std::string& text) {
  if (auto* label = getChild<Label>(tag)) label->setText(text);
}

// The value's tag has to follow the kind's directly in Tags: kFrontKind is 21, so a value of 12
// goes to 22 as "+12".
void FormationInfo::writeGain(int kindTag, const std::string& kind, int value) {
  write(kindTag, kind);
  write(kindTag + 1, "+" + std::to_string(value));
}

// When item or copper is short, nothing is sent and the guide stays.
void FormationInfo::upgrade() {
  if (!Quen::LineUpLayer::checkUpgradePrice(this)) return;
  lineUp().FormationUpgrade();
  removeChildByTag(kGuideTag);
}
