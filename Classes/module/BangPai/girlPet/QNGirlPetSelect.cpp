/*
 * Pages through the girl pets, three cards at a time, and asks to change to the chosen one or to
 * buy her. A sideways swipe or a tapped point changes `page_`, other touches may set `chosen_`,
 * and each of these ends in `refresh`, which rebuilds the cards from the two. `confirm` turns the
 * choice into a request. After `init`, `current_` changes only in `tellOfChange`, when the panel
 * beneath passes on the answer.
 */
#include "module/BangPai/girlPet/QNGirlPetSelect.h"

#include <algorithm>

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "module/BangPai/GuildRequests.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/girlPet/GirlPets.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/lists/QNTurnPage.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNGradualFont.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;
using namespace QNParts;

namespace {

constexpr int kCards = 3;  // on a page
constexpr Vec2 kFirstCardPlace{52, 225};
constexpr Size kCardSize{265, 275};

// Rounds up: 6 girls make 2 pages, 7 make 3, and none make 0.
int countPages() { return static_cast<int>((girlPets::count() + kCards - 1) / kCards); }

std::string priceOf(const QNTextReader& girl) {
  const uint32_t coins = girl.getUInt("price_tb");
  const uint32_t ingots = girl.getUInt("price_yb");
  if (coins == 0 && ingots == 0) return say("bangpaimianfei");
  // Coins win if the row has both prices.
  return QNFormat::text("%s%d%s", say("bangpaixuyao"), coins ? coins : ingots,
                        say(coins ? "bangpaitongbi" : "pay_gold"));
}

}  // namespace

bool QNGirlPetSelect::init(uint32_t currentId) {
  current_ = currentId;
  frames::load(girlPets::kSheet);
  if (!addBackground("UI/BangPai/selectBG.jpg", kBackground)) return false;
  swipe_ = QNTurnPage::create({10, 139, 1020, 410}, {this, &QNGirlPetSelect::turnPageCallBack});
  add(this, swipe_, {.tag = kSwipe});
  addCards();
  addPoints();
  button(this, {.picture = "UI/common/button5.png", .caption = say("changeGirlPet")}, {this, &QNGirlPetSelect::confirm},
         {{439, 35}, kCorner, 1, kConfirm});
  refresh();
  setTouchPriority(QNMenu::kPriority);  // before the buttons of the panel beneath
  setTouchEnabled(true);
  return button(this, {"UI/common/commonClose.png"}, {this, &QNPanel::remove}, {{990, 570}, kMiddle, 1, kClose});
}

// Side by side, with the same margin on the right as on the left.
void QNGirlPetSelect::addCards() {
  // On a board 1069 wide the step is (1069 - 104 - 265) / 2 = 350. The cards begin at 52, 402 and
  // 752, and the last ends at 1017, 52 short of the edge.
  const float step = (getContentSize().width - 2 * kFirstCardPlace.x - kCardSize.width) / (kCards - 1);
  for (int i = 0; i < kCards; ++i) {
    const Vec2 place = kFirstCardPlace + Vec2{step * static_cast<float>(i), 0};
    picture(this, "UI/BangPai/role_board.png", {place, kCorner, 1, kFirstCard + i});
  }
}

void QNGirlPetSelect::addPoints() {
  for (int page = 0; page < countPages(); ++page) {
    // The tag carries the page number, which `pointTapped` gets back by taking `kFirstPoint` off.
    button(this, {"UI/BangPai/point_nor.png", "UI/BangPai/point_sel.png"}, {this, &QNGirlPetSelect::pointTapped},
           {{485 + 70 * static_cast<float>(page), 160}, kMiddle, 1, kFirstPoint + page});
  }
}

// --- showing

uint32_t QNGirlPetSelect::idOn(int card) const { return static_cast<uint32_t>(page_ * kCards + card + 1); }

void QNGirlPetSelect::refresh() {
  for (int i = 0; i < kCards; ++i) {
    Node* card = getChildByTag(kFirstCard + i);
    if (!card) continue;
    card->removeAllChildren();
    // The last page may run past the table: with 7 girls, page 2 gives the ids 7, 8 and 9, and
    // only the first card stays. `chooseAt` passes over hidden cards.
    card->setVisible(idOn(i) <= girlPets::count());
    if (card->isVisible()) fillCard(card, idOn(i));
  }
  for (int page = 0; page < countPages(); ++page) {
    const auto* point = getChild<QNMenu>(kFirstPoint + page);
    if (!point) continue;
    point->getQNMenuItem()->unselected();
    if (page == page_) point->getQNMenuItem()->selected();
  }
  if (const auto* menu = getChild<QNMenu>(kConfirm)) {
    // Follows the same split as `reqChangeGirlPet`: an owned girl is changed to, another is
    // bought. With nothing chosen it offers the change.
    menu->getQNMenuItem()->setString(say(chosen_ == 0 || guilds().ownsGirlPet(chosen_) ? "changeGirlPet" : "shop buy"));
  }
}

void QNGirlPetSelect::fillCard(Node* card, uint32_t id) const {
  const QNTextReader& girl = girlPets::row(id);
  const Vec2 middle = middleOf(card);
  Sprite* figure = Sprite::create("UI/BangPai/" + girl.getString("res"));
  add(card, QNMaskSprite::create(figure, Sprite::create("UI/BangPai/girlMaster.png")),
      {{middle.x, middle.y - 13}, kMiddle, 0, kPicture});
  add(card, QNGradualFont::create(QNGradualFont::kFill, girl.getString("name"), QNLabelTTF::kArtFont, 50, 1),
      {{middle.x, 0}, kFoot, 1, kName});
  if (guilds().ownsGirlPet(id)) {
    picture(card, "UI/BangPai/wold.png", {middle, kMiddle, 2, kOwnedMark});
  } else {
    label(card, priceOf(girl), {20}, {{middle.x, -6}, {0.5f, 1}, 1, kPrice});
  }
  // One and a half times the middle is three quarters of the way across and up the card.
  if (id == chosen_) picture(card, "select.png", {middle * 1.5f, kMiddle, 3, kCheckMark});
}

void QNGirlPetSelect::tellOfChange(uint32_t id, bool bought) {
  // Set before anything else, so that confirming the same girl again brings a notice and no
  // request.
  current_ = id;
  refresh();
  QNMessageBox* box = tell(say(bought ? "buySucceed" : "changeGirlPetSucceed"));
  if (!box) return;
  box->setOkButtonText(say("ok"));
  // The board closes with the player's OK. If no box came up, it stays open.
  box->setOkCallback({this, &QNGirlPetSelect::closeChangeGirlPetBoard});
}

// --- touches

bool QNGirlPetSelect::onTouchBegan(const Touch& touch) {
  // The touch is accepted wherever it lands; `swiping_` only decides whether its moves are passed
  // on.
  swiping_ = swipe_->onTouchBegan(touch);
  return true;
}

void QNGirlPetSelect::onTouchMoved(const Touch& touch) {
  if (swiping_) swipe_->onTouchMoved(touch);
}

void QNGirlPetSelect::onTouchEnded(const Touch& touch) {
  // Read before `swipe_` handles the end, so that the test below judges the finished gesture
  // whatever that call does to the direction.
  const QNTurnPage::Direction direction = swipe_->getDirection();
  swipe_->onTouchEnded(touch);
  if (direction != QNTurnPage::Left && direction != QNTurnPage::Right) chooseAt(toNode(touch.location));
}

void QNGirlPetSelect::turnPageCallBack() {
  const int wanted = page_ + (swipe_->getDirection() == QNTurnPage::Left ? 1 : -1);
  // A swipe beyond either end stays on the page. The lower bound is applied last, so that with no
  // pages at all the result is 0 and not -1.
  page_ = std::max(std::min(wanted, countPages() - 1), 0);
  refresh();
}

void QNGirlPetSelect::pointTapped(Node* item) {
  page_ = item->getTag() - kFirstPoint;
  refresh();
}

void QNGirlPetSelect::chooseAt(Vec2 point) {
  for (int i = 0; i < kCards; ++i) {
    const Node* card = getChildByTag(kFirstCard + i);
    if (!card || !card->isVisible() || !Rect{card->getPosition(), kCardSize}.contains(point)) continue;
    // Keeps an id, not a card, so the choice survives turning the page and can be confirmed from
    // another one.
    chosen_ = idOn(i);
    return refresh();
  }
}

void QNGirlPetSelect::confirm() {
  if (chosen_ == 0) return notice::show("selectGirlPet", this);
  reqChangeGirlPet(chosen_);
}

void QNGirlPetSelect::reqChangeGirlPet(uint32_t id) {
  if (id == current_) return notice::show("hasBeenCurGirlPet", this);
  if (guilds().ownsGirlPet(id)) return guildRequests::changeGirlPet(id);
  // Only buying is held back while a request is pending, so that a double tap doesn't buy twice.
  if (!Quen::isPending(Quen::Msg::CS_MSG_GUILD_BEAUTY_BUY)) guildRequests::buyGirlPet(id);
}
