/*
 * Builds the card of one day of the login awards from its table row: title, one or two awards and
 * the mark for a taken one. `init` fails without the row, the background or a valid first award,
 * while the second may be missing. Later `setIsDone` and `setIsAccept` only change the look,
 * finding the parts by their tags.
 */
#include "module/gameHelper/AwardSprite.h"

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

}  // namespace

bool AwardSprite::init(uint32_t dayKey) {
  const QNTextReader* day = tableRow("xml/dailyloading_config.pbd", dayKey);
  const Node* background = day ? QNParts::picture(this, kWaiting, {.tag = kBackground}) : nullptr;
  if (QNModel::breakIf(!background)) return false;
  // The size has to be set before anything is placed, since the title, the awards and the mark are
  // all centred by it.
  setContentSize(background->getContentSize());
  const Vec2 middle = QNParts::middleOf(this);
  QNParts::label(this, day->getString("name"), {.size = 28, .box = {105, 33}},
                 {{middle.x, 393}, QNParts::kMiddle, 0, kTitle})
      ->setFont(QNLabelTTF::kArtFont);
  if (!addAward(*day, true)) return false;
  // The answer is ignored, because a day may have just one award.
  addAward(*day, false);
  QNParts::picture(this, "gameUI/loginAward/done.png", {middle + Vec2{0, 15}, QNParts::kMiddle, 1, kTakenMark});
  setIsDone(false);
  setIsAccept(false);
  return true;
}

bool AwardSprite::addAward(const QNTextReader& day, bool isFirst) {
  const std::string column = isFirst ? "award1_" : "award2_";
  const float x = getContentSize().width / 2;
  Node* frame =
      QNParts::picture(this, isFirst ? "gameUI/common/itemFrame.png" : "UI/common/itemFrame.png",
                       {{x, isFirst ? 250.0f : 90.0f}, QNParts::kFoot, 0, isFirst ? kFirstFrame : kSecondFrame});
  const int type = day.getInt(column + "type");
  // A type outside the range means that there is no award. The frame is already in place then and
  // stays empty.
  if (type < ITEM_TYPE_EQUIP || type > ITEM_TYPE_YUELI) return false;

  const uint32_t id = day.getUInt(column + "ID");
  QNParts::put(frame, QNAward::createIcon(type, id), {QNParts::middleOf(frame), QNParts::kMiddle});
  // Up to `ITEM_TYPE_PROPS` the item's own name is used; for the later types the day's row
  // supplies the text.
  const std::string name = type <= ITEM_TYPE_PROPS ? QNAward::getLook(type, id).name : day.getString(column + "note");
  QNParts::label(this, name + say("Operator_Multiple") + formatAmount(day.getDouble(column + "number")),
                 {.size = 20, .color = isFirst ? kYellow : colors::kCyan, .room = 2 * x - 10},
                 {{x, isFirst ? 228.0f : 62.0f}, QNParts::kMiddle, 0, isFirst ? kFirstText : kSecondText});
  return true;
}

// From 10000 on the amount is given in units of 10000, with one decimal unless it divides evenly:
// 9999 stays as it is, 20000 becomes 2 and 15000 becomes 1.5 of the unit.
std::string AwardSprite::formatAmount(double amount) {
  constexpr double kMyriad = 10000;
  if (amount < kMyriad) return std::to_string(QNPercent::whole<int32_t>(amount));
  return QNFormat::text(std::fmod(amount, kMyriad) == 0 ? "%.0f%s" : "%.1f%s", amount / kMyriad, say("Miriade"));
}

void AwardSprite::setIsDone(bool isReached) {
  // If the picture can't be had, the old background stays and only the title changes colour.
  if (Texture* picture = textures::get(isReached ? kReached : kWaiting))
    getChild<Sprite>(kBackground)->setTexture(picture);
  getChildByTag(kTitle)->setColor(isReached ? kYellow : Color3{209, 209, 209});
}

void AwardSprite::setIsAccept(bool isTaken) {
  if (Node* mark = getChildByTag(kTakenMark)) mark->setVisible(isTaken);
}
