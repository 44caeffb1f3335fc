/*
 * Builds the card of one day from its table row: a background, a title, two award frames with icon
 * and text, and a mark for a taken award. The size of the background sets the size of the card,
 * and everything else is placed from that. After init() only the two setters change the card; they
 * find its parts by tag, so they need an init() that succeeded.
 */
#include "module/gameHelper/loginAward/AwardSprite.h"

#include <cmath>

#include "Hub.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNPercent.h"
#include "module/model/TableRow.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr const char* kWaiting = "gameUI/loginAward/daySel.png";
constexpr const char* kReached = "gameUI/loginAward/dayNor.png";
constexpr Color3 kYellow{255, 240, 0};
constexpr Color3 kGrey{209, 209, 209};

}  // namespace

// Where one of a day's two awards is read from, and how it is shown.
struct AwardSprite::Slot {
  const char* columns;  // what their names begin with
  const char* frame;
  float frameY, textY;
  Color3 color;
  int frameTag, textTag;
};

bool AwardSprite::init(uint32_t dayKey) {
  const QNTextReader* day = tableRow("xml/dailyloading_config.pbd", dayKey);
  const Node* background = day ? QNParts::picture(this, kWaiting, {.tag = kBackground}) : nullptr;
  if (QNModel::breakIf(!background)) return false;
  setContentSize(background->getContentSize());
  const Vec2 middle = QNParts::middleOf(this);
  QNParts::label(this, day->getString("name"), {.size = 28, .box = {105, 33}},
                 {{middle.x, 393}, QNParts::kMiddle, 0, kTitle})
      ->setFont(QNLabelTTF::kArtFont);
  // The card fails without a known first award. The result for the second is ignored, so a day may
  // have just one; its frame is shown all the same, because addAward() places the frame before it
  // checks the type.
  if (!addAward(*day, {"award1_", "gameUI/common/itemFrame.png", 250, 228, kYellow, kFirstFrame, kFirstText}))
    return false;
  addAward(*day, {"award2_", "UI/common/itemFrame.png", 90, 62, colors::kCyan, kSecondFrame, kSecondText});
  QNParts::picture(this, "gameUI/loginAward/done.png", {middle + Vec2{0, 15}, QNParts::kMiddle, 1, kTakenMark});
  setIsDone(false);
  setIsAccept(false);
  return true;
}

bool AwardSprite::addAward(const QNTextReader& day, const Slot& slot) {
  // The prefix picks the award's columns: "award1_" leads to "award1_type", "award1_ID",
  // "award1_number" and, for some types, "award1_note".
  const std::string column = slot.columns;
  const float x = getContentSize().width / 2;
  Node* frame = QNParts::picture(this, slot.frame, {{x, slot.frameY}, QNParts::kFoot, 0, slot.frameTag});
  const int type = day.getInt(column + "type");
  if (type < ITEM_TYPE_EQUIP || type > ITEM_TYPE_YUELI) return false;

  const uint32_t id = day.getUInt(column + "ID");
  QNParts::put(frame, QNAward::createIcon(type, id), {QNParts::middleOf(frame), QNParts::kMiddle});
  // Types up to ITEM_TYPE_PROPS take their name from the item's look; the later ones take it from
  // the day's own row.
  const std::string name = type <= ITEM_TYPE_PROPS ? QNAward::getLook(type, id).name : day.getString(column + "note");
  QNParts::label(this, name + say("Operator_Multiple") + formatAmount(day.getDouble(column + "number")),
                 {.size = 20, .color = slot.color, .room = 2 * x - 10},
                 {{x, slot.textY}, QNParts::kMiddle, 0, slot.textTag});
  return true;
}

std::string AwardSprite::formatAmount(double amount) {
  constexpr double kMyriad = 10000;
  if (amount < kMyriad) return std::to_string(QNPercent::whole<int32_t>(amount));
  // One decimal is shown unless the amount is a whole multiple: 20000 gives "2", 25000 gives "2.5"
  // and 12340 gives "1.2", each followed by the unit's word.
  return QNFormat::text(std::fmod(amount, kMyriad) == 0 ? "%.0f%s" : "%.1f%s", amount / kMyriad, say("Miriade"));
}

void AwardSprite::setIsDone(bool isReached) {
  Texture* picture = textures::get(isReached ? kReached : kWaiting);
  // If the texture can't be had, the old picture stays, while the title still changes its colour.
  if (picture) getChild<Sprite>(kBackground)->setTexture(picture);
  getChildByTag(kTitle)->setColor(isReached ? kYellow : kGrey);
}

void AwardSprite::setIsAccept(bool isTaken) {
  if (Node* mark = getChildByTag(kTakenMark)) mark->setVisible(isTaken);
}
