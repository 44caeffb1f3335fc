// Every request that a tap sends, and the taps that send it.

#include <algorithm>

#include "QNMessageBox.h"
#include "module/BangPai/QNBangPaiLayer.h"
#include "module/BangPai/girlPet/QNBeautifulGirlPet.h"
#include "module/BangPai/girlPet/QNGirlPetSelect.h"
#include "module/BangPai/joining/QNBangPaiChuangjian.h"
#include "module/BangPai/joining/QNBangPaiGuideLayer.h"
#include "module/BangPai/members/QNBangPaiEnlist.h"
#include "module/BangPai/members/QNBangPaiMemberLayer.h"
#include "module/BangPai/tree/QNBangPaiTree.h"
#include "module/Farm/QNTree.h"
#include "module/FirstPay/QNNewFirstPay.h"
#include "module/Items/bag/QNBagController.h"
#include "module/Items/bag/QNBagSmelt.h"
#include "module/Items/bag/QNGemNewUpgrade.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/Items/shops/auction/QNAuctionLayer.h"
#include "module/Items/shops/auction/QNAuctionTips.h"
#include "module/Items/shops/depot/QNDepotController.h"
#include "module/Items/shops/depot/QNNPCShopController.h"
#include "module/Items/shops/mall/MarketListBoard.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/Items/shops/mystery/QNMysticalStore.h"
#include "module/Items/shops/mystery/QNMysticalTips.h"
#include "module/Items/tips/QNChooseNum.h"
#include "module/Items/tips/QNPropsTips.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/OfflineMop/QNOfflineMopLayer.h"
#include "module/battle/arena/QNNewPvp.h"
#include "module/battle/copies/QNCopyInfo.h"
#include "module/battle/copies/QNCopyItem.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/battle/escort/QNEscortAndRob.h"
#include "module/battle/escort/QNEscortGirl.h"
#include "module/battle/escort/QNGirlInfo.h"
#include "module/battle/lineup/DragItem.h"
#include "module/battle/lineup/LineUpLayer.h"
#include "module/battle/tower/QNSkyBattleField.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/chat/mail/QNMailContent.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/dialogs/QNItemInfo.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/friend/QNFriendTips.h"
#include "module/friend/QNNewFriend.h"
#include "module/gameHelper/QNGameHelper.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/jishen/QNJiShen.h"
#include "module/magicWeapon/QNMagicWeapon.h"
#include "module/magicWeapon/QNWeaponRefine.h"
#include "module/mission/QNNPCMissionController.h"
#include "module/mission/QNTaskTalk.h"
#include "module/occult/QNOccultSciences.h"
#include "module/openServerSale/QNActivation.h"
#include "module/qishengtan/QNqishengtan.h"
#include "module/role/board/QNNewEquipUp.h"
#include "module/role/board/QNNewRoleBoard.h"
#include "module/role/board/QNNewXiuLian.h"
#include "module/role/head/QNRoleHead.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/pets/QNXianyuanlu.h"
#include "module/role/vip/QNVipViewLayer.h"
#include "module/team/QNRoom.h"
#include "module/team/QNRoomMember.h"
#include "module/team/copy/QNMutiCopy.h"
#include "module/team/copy/TeamCopies.h"
#include "module/team/guildBattle/QNGuildPK.h"
#include "practice/server/Formation.h"
#include "practice/server/handlers/Gifts.h"
#include "practice/server/handlers/Tasks.h"
#include "practice/server/handlers/WorldBoss.h"
#include "rough/Errands.h"

using namespace buttonTags;
using namespace engine;
using namespace Quen::Msg;
using practice::World;

namespace {

// Takes the first steps by value and appends to that copy, so a shared lead-up such as `copy` or
// `inRoom` stays as it was and can begin several rows.
Errands::Steps then(Errands::Steps first, const Errands::Steps& more) {
  first.insert(first.end(), more.begin(), more.end());
  return first;
}

// Gives a reference into the world, so what is set through it changes the guild itself. The guild
// must exist, for the result of the search is dereferenced at once.
practice::Guild& ownGuild(World& world) { return *practice::findGuild(world, "听雨楼"); }

// Appoints the playing role the way the practice server does it. That needs a Reply to write to,
// but here no client has asked, so the reply is dropped.
void joinGuild(World& world, EGuildPosition position) {
  practice::Reply nobody;
  practice::appoint(world, nobody, ownGuild(world), world.roles.playing, position);
}

// This and asMember have the shape of a Preparation, so a row can name them directly and other
// preparations can call them first.
void asChief(World& world) { joinGuild(world, GUILD_POSITION_CHIEF); }
void asMember(World& world) { joinGuild(world, GUILD_POSITION_MEMBER); }

}  // namespace

// Pairs of item id and count. The rows depend on particular ones: Use and Sell look for 2001,
// Smelt for 2101 and MergeGems for 3111, so an entry taken out here makes a row elsewhere fail to
// find its item. withDepot builds on it too and takes whatever lands in the first bag cell.
void Errands::withGoods(World& world) {
  fillBag(world, {{10121, 1}, {2001, 7}, {2101, 400}, {3111, 9}, {4221, 1}, {5112, 5}, {5121, 9}, {622001, 8}});
}

// Joins the tables in the order of the list, building them anew on each call. A row gives a name,
// the request it must send, the steps that lead up to it and the steps that send it, then flags
// and a change to the practice world where it needs them. If opening a panel is itself what sends
// the request, the lead-up is empty and the opening stands among the sending steps, as in Aptitude
// or FriendList.
Errands::Table Errands::all() {
  Table errands;
  for (const Table& part : {ofTheRole(), inShops(), ofGrowth(), inContests(), inCompany(), inRooms(), forGifts()}) {
    errands.insert(errands.end(), part.begin(), part.end());
  }
  return errands;
}

// Bag, equipment, training, tasks and settings. The helpers build steps that look up their widgets
// when they run, since the panels don't exist yet while the table is made. What belongs to the
// lead-up and what to the sending steps is decided row by row: Train taps kTrain and confirms it
// to send its request, while SaveTraining has the same two taps in its lead-up, because there must
// be a result before it can be saved.
Errands::Table Errands::ofTheRole() {
  using Board = QNNewRoleBoard;
  // Slots as the board's grid tags them. The worn list of the practice world counts one higher:
  // the ring is at 1 on the board and at 2 in the list, the trousers at 4 and 5.
  static constexpr int kRing = 1, kTrousers = 4;
  // Leaves the role with a single task, already done, so that talking to the shopkeeper offers to
  // hand it in. assign() throws away whatever else had been taken.
  const Preparation withTaskDone = [](World& world) {
    practice::TaskBook& book = world.ofRole<practice::TaskBook>();
    book.storyDone = 1;
    book.taken.assign(1, {});
    book.taken[0].set_taskid(101100101);  // a guide follows it
    book.taken[0].set_status(TASK_STATUS_DONE);
  };
  // Leaves one accepted task as the whole list, so that GiveUpTask finds a single entry to give
  // up.
  const Preparation withBranch = [](World& world) {
    practice::TaskBook& book = world.ofRole<practice::TaskBook>();
    book.taken.assign(1, {});
    book.taken[0].set_taskid(102100301);
    book.taken[0].set_status(TASK_STATUS_ACCEPTED);
  };
  // Two gems and trousers strengthened to 6, for setting a gem and for taking it out. The count of
  // two matters: withGemSet reads from it whether a gem has been set yet.
  const Preparation withGem = [](World& world) {
    fillBag(world, {{3111, 2}});
    world.things().worn[kRole][kTrousers + 1].set_improvelevel(6);
  };
  // Puts a given ring at improve level 10 into the ring's place and the materials into the bag.
  // The Upgrade row needs the ring in this state, whereas Strengthen works on what the role wears
  // anyway.
  const Preparation withRingAtItsBest = [](World& world) {
    fillBag(world, {{2101, 5}, {300105, 2}});
    // A reference, so that the changes reach the ring in the world and not a copy.
    EquipDetail& ring = world.things().worn[kRole][kRing + 1];
    ring.set_confid(617002);
    ring.set_improvelevel(10);
  };

  // The tips appear after an item has been tapped, so the button is looked for when the step runs.
  // The number of the button is captured by value, because this call is long over by then.
  const auto tips = [](int button) {
    return on([button] { return QNPropsTips::getTipsOnMainScene()->getButton(button); });
  };
  // Opens the role's board from the head, goes to a tab and gives it half a second to settle
  // before the next tap.
  const auto page = [](int tab) { return Steps{hud(panelTags::kRoleHead), on<Board>(tab), pause(0.5)}; };
  // Static, so that the steps in the table can use it without capturing it; a reference to a local
  // would dangle once the table has been returned.
  static const auto worn = [](int slot) { return panel<Board>()->getChildByTag(Board::kGrid)->getChildByTag(slot); };
  // Opens the strengthening tab and chooses the item worn in the slot, since the tab works on one
  // chosen item. The Strengthen row skips the choice and takes what the tab shows at first.
  const auto strengthening = [=](int slot) {
    return then(page(Board::kStrengthenTab), {[=](Errands& player) { player.tapItem(worn(slot)); }});
  };
  // Opens the first socket and waits a second for what it brings up: the gems in the bag when a
  // gem is to be set, or a question when one is to be taken out.
  const Step socket = [](Errands& player) {
    player.tap(widgetOf(panel<QNNewEquipUp>(), QNNewEquipUp::kFirstSocket));
    player.wait(1);
  };
  // The bag is searched with the gem mask, so the gem is found by its place among the gems and not
  // among all goods.
  const Steps setGem = {socket, [](Errands& player) { player.doubleTap(player.inBag(3111, ITEM_MASK_GEM)); }};
  // Sets a gem only while both are still in the bag. If the lead-up is followed again after one
  // has been set, the count is no longer 2 and the socket is left alone, so TakeGemOut always
  // starts from a filled socket.
  const Step withGemSet = [=](Errands& player) {
    if (player.items().getItemNums(3111) == 2) player.follow(setGem);
  };
  // Walks instead of tapping and goes on when the mission panel is there, as the length of the
  // walk isn't known beforehand.
  const Steps toShopkeeper = {[](Errands& player) { player.model->runToStageObj(1000004); },
                              until([] { return panel<QNNPCMissionController>() != nullptr; })};
  // Taps through the talk until its panel closes. It stops after ten lines, so a talk that won't
  // end fails the test instead of hanging it, and it does nothing if there is no talk.
  const Step readTalk = [](Errands& player) {
    for (int line = 0; panel<QNTaskTalk>() && line < 10; ++line) player.tapButton(Vec2{640, 400});
  };

  // clang-format off
  return {
      {"Use", CS_MSG_USE_ITEM, {hud(kBag)}, {item(2001), tips(QNPropsTips::kUse)}, kChosenAnew, withGoods},
      {"Sell", CS_MSG_SELL_PACKAGE_ITEMS, {hud(kBag)},
       {item(2001), tips(QNPropsTips::kSale), on<QNChooseNum>(QNChooseNum::kCommit)}, kChosenAnew, withGoods},
      {"Smelt", CS_MSG_SMELT, {hud(kBag), on<QNBagController>(QNBagController::kSmeltTab), pause(0.5)},
       {item(2101, ITEM_MASK_CAN_DROP), on<QNBagSmelt>(QNBagSmelt::kSmelt), yes}, kChosenAnew, withGoods},
      {"SmeltingAward", CS_MSG_MELT_AWARDS, {hud(kBag)}, {on<QNBagController>(QNBagController::kSmeltTab), pause(3)},
       kOnce, [](World& world) { world.role().set_melt(100000); }},
      {"MergeGems", CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE, {hud(kBag), item(3111), tips(QNPropsTips::kUse), pause(0.5)},
       {on<QNGemNewUpgrade>(QNGemNewUpgrade::kUpgrade)}, kPaidOnce, withGoods},
      {"TakeOff", CS_MSG_TAKE_OFF_EQUIP, page(Board::kEquipmentTab),
       {[](Errands& player) { player.doubleTap(worn(kTrousers)); }}},
      {"Strengthen", CS_MSG_IMPROVE_EQUIP, page(Board::kStrengthenTab), {on<QNNewEquipUp>(QNNewEquipUp::kStrengthen)},
       kPaidOnce},
      {"Upgrade", CS_MSG_UPGRADE_EQUIP, strengthening(kRing), {on<QNNewEquipUp>(QNNewEquipUp::kUpgrade)}, kBareIsYes | kPaidOnce,
       withRingAtItsBest},
      {"Aptitude", CS_MSG_QRY_WASH, {}, page(Board::kCultivationTab), kOnce},
      {"Wash", CS_MSG_WASH, page(Board::kCultivationTab), {on<QNNewXiuLian>(QNNewXiuLian::kWash), yes}, kPaidOnce},
      {"Train", CS_MSG_TRAIN, page(Board::kCultivationTab), {on<QNNewXiuLian>(QNNewXiuLian::kTrain), yes}, kPaidOnce,
       [](World& world) { world.role().set_wash(20000); }},
      {"SaveTraining", CS_MSG_SAVE_TRAIN,
       then(page(Board::kCultivationTab), {on<QNNewXiuLian>(QNNewXiuLian::kTrain), yes}),
       {on<QNNewXiuLian>(QNNewXiuLian::kSave)}, kBareIsYes | kOnce, [](World& world) { world.role().set_wash(20000); }},
      {"SetGem", CS_MSG_LOAD_GEM, strengthening(kTrousers), setGem, kRestless, withGem},
      {"TakeGemOut", CS_MSG_UNLOAD_GEM, then(strengthening(kTrousers), {withGemSet}), {socket, yes}, kPaidOnce, withGem},
      {"BuyStamina", CS_MSG_BUY_TILI, {}, {on<Quen::QNRoleHead>(Quen::QNRoleHead::kBuyStamina), yes, yes},
       kBareIsYes | kPaidOnce,
       [](World& world) { world.role().set_tili(20); }},
      {"TakeTask", CS_MSG_TASK_ACCEPT,
       {pause(1), on([] { return town()->getChildByTag(panelTags::kDailyBoard); }),
        until([] { return panel<QNNPCMissionController>() != nullptr; })},
       {on<QNNPCMissionController>(QNNPCMissionController::kAction)}, kOnce | kUncovers},
      {"HandIn", CS_MSG_TASK_COMMIT, {pause(patience::kSeconds)},
       then(toShopkeeper, {on<QNNPCMissionController>(QNNPCMissionController::kAction), readTalk}), kRests,
       withTaskDone},
      {"GiveUpTask", CS_MSG_TASK_ABORT, {[](Errands&) { town()->enterMissionList(); }}, {saying("放弃")}, kPaidOnce | kFree,
       withBranch},
      {"Logout", CS_MSG_ROLE_LOGOUT, {hud(kCornerSetup)}, {on<QNSetup>(QNSetup::kAccountButton), yes},
       kBareIsYes | kEndsSession},
      {"DeleteRole", CS_MSG_ROLE_REMOVE, {hud(kCornerSetup)}, {on<QNSetup>(QNSetup::kDeleteButton), yes},
       kBareIsYes | kEndsSession},
  };
  // clang-format on
}

// Mall, auction, mystery shop, NPC shop, depot and payment. The depot and the NPC shop have no
// button in the hud, so their rows put the panel on the town themselves. Most depot rows need an
// item in the first cell and get it from withDepot. BuyCells instead cuts the depot to four cells,
// 0 to 3, and taps cell 5, which then lies beyond what the role owns.
Errands::Table Errands::inShops() {
  // Fills the bag first and then copies its first cell, so cell 0 of the depot holds a real item
  // to fetch, move or discard. The other way round it would copy what lay there before.
  const Preparation withDepot = [](World& world) {
    withGoods(world);
    world.things().depot[0] = world.things().bag[0];
  };
  // Takes the function that creates the panel rather than a panel, so that a fresh one is made
  // each time the step runs and none is kept alive by the table. The tag is the one by which the
  // game knows the panel.
  const auto unlisted = [](auto create, int tag) -> Step {  // no button opens it
    return [=](Errands&) { QNParts::put(town(), create(), {.at = {20, 10}, .z = 10003, .tag = tag}); };
  };
  const Step depot = unlisted([] { return QNDepotController::create(); }, panelTags::kDepot);
  // Finds a cell of the grid in the depot or in the NPC shop, for both are reached as a
  // QNBagNeighbour. Static for the same reason as `worn`: the steps use it without a capture.
  static const auto inGrid = [](int index) {
    return findFirst<QNGridItemsController>(panel<QNBagNeighbour>())->getChildByTag(index);
  };
  const Step fetchFromDepot = [](Errands& player) {
    // An empty node with the tag of the bag is enough to pass for an open bag, and it spares the
    // row from opening the real one beside the depot.
    Node* bag = QNParts::add(town(), Node::create(), {.tag = panelTags::kBag});  // it only has to be open
    player.doubleTap(inGrid(0));
    // Taken away again, or the town would go on looking as if the bag were open and a second run
    // would add another node with the same tag.
    bag->removeFromParent();
  };
  // Carries the first item to a point. The target is a function because a cell's place on the
  // screen is known only once the panel is open: MoveInDepot asks for the middle of cell 2, while
  // Discard names a point outside the grid, where letting go asks how many to throw away.
  const auto carry = [](Vec2 (*to)()) -> Step {
    return [to](Errands& player) {
      player.press(middleOf(inGrid(0)));
      // The finger rests for 0.4 seconds before it moves, so that the item is picked up first. A
      // release right after the press would be a tap.
      player.skip(0.4);
      player.moveTo(to());
      player.release();
    };
  };

  // clang-format off
  return {
      {"MallList", CS_MSG_MALL_STORE_ITEM, {hud(kMarket)}, {on<QNMarketLayer>(QNMarketLayer::kFirstTab + 2)}},
      {"MallGoods", CS_MSG_MALL_BUY_ITEM, {hud(kMarket)},
       {onFirstButtonOf<MarketListItem>(), on<QNChooseNum>(QNChooseNum::kCommit)}, kBareIsYes | kChosenAnew},
      {"MallLimited", CS_MSG_MALL_BUY_LIMIT_ITEM, {hud(kMarket)}, {on<QNMarketLayer>(QNMarketLayer::kBuyLimited)},
       kBareIsYes | kPaidOnce},
      {"MallSpecial", CS_MSG_MALL_BUY_SPE_ITEM, {hud(kMarket)},
       {on<QNMarketLayer>(QNMarketLayer::kBuySpecial), on<QNChooseNum>(QNChooseNum::kCommit)}, kBareIsYes | kChosenAnew},
      {"AuctionList", CS_MSG_AUCTION_ITEM_LIST_QRY, {}, {hud(kAuction)}, kOnce},
      {"Bid", CS_MSG_INCREASE_BID_PRICE, {hud(kAuction)},
       {on<QNAuctionLayer>(QNAuctionLayer::kFirstBid + 1), on<QNAuctionTips>(QNAuctionTips::kCommit)}},
      {"MysteryList", CS_MSG_MYSTERY_ITEM_LIST_QRY, {hud(kMysteryShop)},
       {on<QNMysticalStore>(QNMysticalStore::kRefresh), yes}, kPaidOnce},
      {"MysteryGoods", CS_MSG_BUY_MYSTERY_ITEMS, {hud(kMysteryShop)},
       {on<QNMysticalStore>(QNMysticalStore::kFirstGoods), on<QNMysticalTips>(QNMysticalTips::kBuy), yes}},
      {"NpcGoods", CS_MSG_BUY_ITEMS_FROM_NPC_SHOP,
       {unlisted([] { return QNNPCShopController::create(); }, panelTags::kNpcShop)},
       {on([] { return findFirst<MenuItem>(inGrid(1)); }), on<QNChooseNum>(QNChooseNum::kCommit)}, kChosenAnew},
      {"Depot", CS_MSG_MOVE_ITEMS_BAG_DEPOT, {depot},
       {fetchFromDepot}, 0, withDepot},
      {"ArrangeDepot", CS_MSG_ARRANGE_PACKAGE, {depot}, {caption("arrange Depot")}, 0, withDepot},
      {"MoveInDepot", CS_MSG_DRAG_BETWEEN_CELLS, {depot}, {carry([] { return middleOf(inGrid(2)); })}, 0, withDepot},
      {"Discard", CS_MSG_DROP_ITEMS, {depot},
       {carry([] { return Vec2{1000, 400}; }), on<QNChooseNum>(QNChooseNum::kCommit)}, 0, withDepot},
      {"BuyCells", CS_MSG_ACTIVATE_CELLS, {depot}, {[](Errands& player) { player.tapItem(inGrid(5)); }, yes}, kPaidOnce,
       [](World& world) { world.things().depot.resize(4); }},
      {"Order", CS_MSG_CHARGE_APPLY_ORDER_ID, {hud(kRecharge)}, {inRow(0)}},
      {"FirstPayGift", CS_MSG_FIRST_PAY_GET, {hud(kFirstPay)}, {on<QNNewFirstPay>(QNNewFirstPay::kTake)}, kOnce},
  };
  // clang-format on
}

// Pets, magic weapon, occult sciences, VIP and ranks. Refine and GoldRefine send the same request
// and differ in the button, so the message id alone doesn't tell a row. RankList uses `ranks` as
// its sending steps, since opening the list is what asks for it; the other rank rows use the same
// steps as their lead-up.
Errands::Table Errands::ofGrowth() {
  const Steps ranks = {[](Errands&) { town()->enterRankList(); }};
  const Steps vip = {[](Errands&) { town()->enterVip(); }};
  // Shared by both refinements. The button may refine at once or ask first, and tapping a caption
  // that isn't there would fail the step, so the popup is looked for before it is answered.
  const Step agree = [](Errands& player) {  // if the popup is there
    if (panel<QNWeaponRefine>()) player.tapCaption(player.text("ok"));
  };

  // clang-format off
  return {
      {"Recruit", CS_MSG_CALL_PET, {hud(kPets), onRow(1)}, {on<QNXianyuanlu>(QNXianyuanlu::kRecruit)}, kPaidOnce, withGoods},
      {"Feed", CS_MSG_ADD_PET_COMPOSE_DEGREE, {hud(kPets), on<QNXianyuanlu>(QNXianyuanlu::kOwnPage)},
       {onRow(0), caption("Pet_optimize")}, kRests | kPaidOnce, withGoods},
      {"Dismiss", CS_MSG_DESTROY_PET, {hud(kPets), on<QNXianyuanlu>(QNXianyuanlu::kFirstJobPage + 1)}, {caption("Pet_Bye"), yes},
       kUncovers | kPaidOnce},
      {"Refine", CS_MSG_WORSHIP_FAIRY_WEAPON, {hud(kMagicWeapon)},
       {on<QNMagicWeapon>(QNMagicWeapon::kCommonRefine), agree}, kPaidOnce, withGoods},
      {"GoldRefine", CS_MSG_WORSHIP_FAIRY_WEAPON, {hud(kMagicWeapon)},
       {on<QNMagicWeapon>(QNMagicWeapon::kGoldRefine), agree}, kPaidOnce},
      {"Science", CS_MSG_UP_TEAM_MYSTERY, {hud(kOccult)}, {on<QNOccultSciences>(QNOccultSciences::kFirstUpgrade)}, kPaidOnce},
      {"VipDaily", CS_MSG_VIP_EVERY_REWARD, vip, {on<QNVipViewLayer>(QNVipViewLayer::kDailyButton)}, kBareIsYes},
      {"VipOnce", CS_MSG_VIP_ONCE_REWARD, vip, {on<QNVipViewLayer>(QNVipViewLayer::kOnceButton)}, kBareIsYes},
      {"RankList", CS_MSG_QRY_RANK_INFO, {}, ranks, kOnce},
      {"RankWorship", CS_MSG_RANK_WORSHIP, ranks, {caption("worship")}, kPaidOnce},
      {"RankAward", CS_MSG_RANK_GEN_AWARD, ranks, {caption("commitMission")}, kBareIsYes},
  };
  // clang-format on
}

// Formation, copies, arena, tower, escort and world boss. Several lead-ups change something
// lasting on the server, such as a duel, a sweep or an escort. They first look whether it has
// happened already, so that they can be followed again in the same game and still end at the same
// panel.
Errands::Table Errands::inContests() {
  using LineUp = Quen::LineUpLayer;
  // The index counts the role's pets and the place counts the cells of the formation. dragPet(0,
  // 7) moves the first pet to cell 7, dragPet(1, 7) brings in the second one, and dragPet(0, -1)
  // lets the first go at a fixed point off the formation. PlacePet empties places 3 and 5 of the
  // world's formation beforehand.
  const auto dragPet = [](uint32_t index, int place) -> Step {  // to no place: off the formation
    return [=](Errands& player) {
      // The panel finds its pets by id, so the index is turned into an id first, at the moment of
      // the drag and not when the table is made.
      const Node* pet = panel<LineUp>()->getItem(player.model->getPetsMgr()->getPetId(index));
      player.drag(middleOf(pet), place < 0 ? Vec2{1130, 160} : middleOf(panel<LineUp>()->getCell(place)));
    };
  };
  // Opens a copy list directly, taps the first copy in it and waits half a second for its
  // description, which holds the buttons for fighting and sweeping.
  const Steps copy = {[](Errands&) { town()->enterCopyList(11); }, onFirstButtonOf<QNCopyItem>(), pause(0.5)};
  // Ends with an offline sweep under way. If one is running already its panel is opened; otherwise
  // the sweep is started from the copy and given a second to begin. Starting it blindly a second
  // time would not lead to the panel with the button that ends it.
  const Steps sweeping = {[=](Errands& player) {
    if (player.model->getOfflineMopData()->isSweeping()) return town()->enterOfflineMopLayer();
    player.follow(then(copy, {on<QNCopyInfo>(QNCopyInfo::kSweepOffline), pause(1)}));
  }};
  const Steps arena = {hud(kArena), pause(1)};
  // The awards of the arena need a duel behind them, but one is enough. The requests that the
  // server has received tell whether it has been fought, so a second pass through the lead-up
  // leaves at once.
  const Step winOnce = [](Errands& player) {
    const auto isDuel = [](const CltMsg& request) { return request.msghead().msgid() == CS_MSG_PVP_START; };
    if (std::ranges::any_of(player.server.getRequests(), isDuel)) return;
    // Picks the fifth rival, while the Challenge row takes the first.
    player.follow({on<QNNewPvp>(QNNewPvp::kFirstRival + 4)});
    EXPECT_TRUE(player.fightAndLeave());
    player.wait(1.5);
  };
  // For ArenaBox and ArenaStreak, which send the same request from two different buttons and both
  // need the duel.
  const Steps afterDuel = then(arena, {winOnce});
  // Goes from the escort panel to the road where others can be robbed. The Road row uses these
  // steps to send its request, Rob and GoldRob to get to their buttons.
  const Steps road = {hud(kEscort), on<QNEscortGirl>(QNEscortGirl::kRob)};
  // If the hud button has already brought up QNEscortAndRob, an escort is on its way and no other
  // is started; otherwise one is started and confirmed. The pause at the end holds in both cases.
  const Steps escorting = {hud(kEscort),
                           [](Errands& player) {
                             if (!panel<QNEscortAndRob>())
                               player.follow({on<QNEscortGirl>(QNEscortGirl::kEscort), yes});
                           },
                           pause(1)};
  // Waits until the boss is there and has left phase 0. The test for the boss must come first, as
  // its phase is read through the same pointer.
  const Steps boss = {pause(1.5), hud(kWorldBoss),
                      until([] { return QNWorldBoss::get() && QNWorldBoss::get()->getPhase() != 0; })};
  // Reads the phase without asking whether the boss is there, so it has to follow `boss`, as it
  // does in BossFight.
  const Step awaitFight = until([] { return QNWorldBoss::get()->getPhase() == WORLD_BOSS_STATE_FIGHT1; });
  // Brings the event to the pause after the fight without fighting, by changing it on the server.
  // BossBox can then walk straight to the box.
  const Step beatBoss = [](Errands& player) {
    player.server.change([](World& world) {
      practice::BossEvent& event = world.of<practice::BossEvent>();
      event.phase = WORLD_BOSS_STATE_WAIT2;
      // The pause ends 600 seconds from the server's present time, far beyond the few seconds that
      // the row takes, so the phase doesn't move on under it.
      event.pauseEnd = world.now() + 600;
    });
    // The change was made on the server; the client gets three seconds to hear of it before the
    // next step relies on it.
    player.wait(3);
  };
  // Walks to an object of the stage. No button is tapped here: reaching 9900021 is what asks for
  // the box, and reaching 9900001 is what starts the fight.
  const auto walkTo = [](uint32_t object) -> Step { return [object](Errands&) { town()->runToStageObj(object); }; };

  // clang-format off
  return {
      {"Formation", CS_MSG_FORMATION_UPGRADE, {hud(kLineUp)}, {on<LineUp>(LineUp::kUpgrade), yes}, kPaidOnce},
      {"MovePet", CS_MSG_DRAG_BETWEEN_POSITIONS, {hud(kLineUp)}, {dragPet(0, 7)}},
      {"PlacePet", CS_MSG_ADD_PARTNER_TO_FORMATION, {hud(kLineUp)}, {dragPet(1, 7)}, 0,
       [](World& world) { practice::formationOf(world).places[3] = practice::formationOf(world).places[5] = 0; }},
      {"BenchPet", CS_MSG_REMOVE_PARTNER_FROM_FORMATION, {hud(kLineUp)}, {dragPet(0, -1)}},
      {"EliteList", CS_MSG_CAN_MOP_BAT_LIST, {}, {hud(kEliteCopies)}, kOnce},
      {"EliteReset", CS_MSG_HIGH_COPY_RESET, {},
       {hud(kEliteCopies), pause(0.5), on<QNCopyListScene>(QNCopyListScene::kReset), yes}, kBareIsYes | kPaidOnce},
      {"CopyFight", CS_MSG_BATTLE_START, copy, {on<QNCopyInfo>(QNCopyInfo::kFight), pause(1)},
       kOnce | kBareIsYes | kWithBoxes},
      {"Sweep", CS_MSG_START_MOP, copy, {on<QNCopyInfo>(QNCopyInfo::kSweepOnce)}, kPaidOnce},
      {"OfflineSweep", CS_MSG_START_OFFLINE_MOP, copy, {on<QNCopyInfo>(QNCopyInfo::kSweepOffline)}, kOnce | kUncovers},
      {"StopOfflineSweep", CS_MSG_STOP_OFFLINE_MOP, sweeping, {on<QNOfflineMopLayer>(QNOfflineMopLayer::kEnd)}, kOnce},
      {"ArenaList", CS_MSG_PVP_INFO, {}, arena, kOnce},
      {"Challenge", CS_MSG_PVP_START, arena, {on<QNNewPvp>(QNNewPvp::kFirstRival)}, kBareIsYes | kPaidOnce},
      {"BuyChallenge", CS_MSG_PVP_COUNT, arena, {on<QNNewPvp>(QNNewPvp::kBuy), yes}, kPaidOnce},
      {"ArenaRankAward", CS_MSG_PVP_RANK_AWARD, arena, {on<QNNewPvp>(QNNewPvp::kRankAward)}, kBareIsYes},
      {"ArenaBox", CS_MSG_PVP_AWARD_LIST, afterDuel, {on<QNNewPvp>(QNNewPvp::kBox)}},
      {"ArenaStreak", CS_MSG_PVP_AWARD_LIST, afterDuel, {on<QNNewPvp>(QNNewPvp::kStreakAward)}},
      {"TowerRanks", CS_MSG_TOWER_RANK_QRY, {}, {hud(kTower)}, kOnce},
      {"TowerFight", CS_MSG_TOWER_BATTLE_START, {hud(kTower)}, {on<QNSkyBattleField>(QNSkyBattleField::kFight), pause(1)},
       kOnce | kBareIsYes},
      {"TowerAward", CS_MSG_TOWER_AWARD, {hud(kTower)}, {on<QNSkyBattleField>(QNSkyBattleField::kAward), yes},
       kBareIsYes | kPaidOnce},
      {"TowerReset", CS_MSG_TOWER_RESET, {hud(kTower)}, {on<QNSkyBattleField>(QNSkyBattleField::kReset), yes},
       kBareIsYes | kPaidOnce},
      {"BattleLineUp", CS_MSG_BATTLE_CHG_SCENE, {hud(kTower)}, {on<QNSkyBattleField>(QNSkyBattleField::kFight)}, kOnce},
      {"BattleRound", CS_MSG_UNIT_BATTLE_START, {hud(kTower)},
       {on<QNSkyBattleField>(QNSkyBattleField::kFight), pause(4)}, kOnce},
      {"LeaveBattle", CS_MSG_BATTLE_EXIT, {hud(kTower), on<QNSkyBattleField>(QNSkyBattleField::kFight), pause(1)},
       {on<QNBattleSceneController>(QNBattleSceneController::kLeave), yes}, kOnce | kBareIsYes},
      {"Escort", CS_MSG_BEAUTY_SEND_START, {hud(kEscort)}, {on<QNEscortGirl>(QNEscortGirl::kEscort), yes},
       kBareIsYes | kPaidOnce},
      {"Road", CS_MSG_ALL_BEAUTY_INFO, {}, road, kOnce},
      {"Rob", CS_MSG_BEAUTY_SEND_ROB, road, {on([] { return panel<QNGirlInfo>(); }), yes}, kPaidOnce},
      {"GoldRob", CS_MSG_BEAUTY_SEND_GOLD_ROB, road, {on<QNEscortAndRob>(QNEscortAndRob::kGoldRob), yes}, kPaidOnce},
      {"SpeedUp", CS_MSG_BEAUTY_SEND_GOLD_SPEED, escorting, {on<QNEscortAndRob>(QNEscortAndRob::kSpeedUp), yes},
       kBareIsYes | kPaidOnce},
      {"BossBox", CS_MSG_BOSS_REWARD_BOX_GET, then(boss, {beatBoss}), {walkTo(9900021)}, kRestless},
      {"BossFight", CS_MSG_BOSS_BATTLE_START, then(boss, {awaitFight}), {walkTo(9900001)}, kOnce | kBareIsYes | kWithBoxes},
      {"BossRanks", CS_MSG_BOSS_HARM_RANK_LIST, {}, then(boss, {pause(5)}), kOnce},
      {"BossBonus", CS_MSG_BOSS_ADD_ATTACK, boss,
       {on([] { return buttonOf(QNWorldBoss::get()->getChildByTag(QNWorldBoss::kGoldBonus), QNBufState::kButton); }), yes},
       kRestless | kPaidOnce},
  };
  // clang-format on
}

// Chat, mail, friends and the guild. The rows with no preparation meet a role without a guild,
// which is why the same hud button leads to the list of guilds in Join and Found but to the role's
// own guild in the rows prepared with asChief or asMember. Quit is done as a member, while the
// rows that manage the guild need the chief.
Errands::Table Errands::inCompany() {
  using Guild = QNBangPaiLayer;
  using Members = QNBangPaiMemberLayer;
  // Makes the role chief and sets the growth of the guild's tree to 100, for the row that takes
  // the tree's reward.
  const Preparation withGrownTree = [](World& world) {
    asChief(world);
    ownGuild(world).tree.growth = 100;
  };
  // Gives the guild girl pets 1 and 2. BuyGirlPet and ChangeGirlPet make exactly the same taps on
  // the second card; whether this pet is owned already decides which of the two requests goes out.
  const Preparation withTwoGirls = [](World& world) {
    asChief(world);
    ownGuild(world).girlPet.owned = {1, 2};
  };

  // Opens the tips of one friend by the row with that name and taps a button there. The name must
  // be among the friends of the practice world.
  const auto withFriend = [](int button) { return Steps{row<QNNewFriend>("洛青衫"), on<QNFriendTips>(button)}; };
  // The same tips, opened from the list of members. Here a question follows the button, so `yes`
  // ends the steps; without it the request would not be sent.
  const auto withMember = [](int button) { return Steps{row<Members>("洛青衫"), on<QNFriendTips>(button), yes}; };
  const Steps members = {hud(kGuild), on<Guild>(Guild::kMembers)};
  const Steps girlPet = {hud(kGuild), on<Guild>(Guild::kGirlPet)};
  const Steps girlPets = then(girlPet, {on<QNBeautifulGirlPet>(QNBeautifulGirlPet::kChange)});
  // Chooses the second card and then confirms. The card is found when the step runs, because the
  // panel opens with the last step of `girlPets`.
  const Steps chooseSecondGirl = {
      on([] { return panel<QNGirlPetSelect>()->getChildByTag(QNGirlPetSelect::kFirstCard + 1); }),
      on<QNGirlPetSelect>(QNGirlPetSelect::kConfirm)};

  // clang-format off
  return {
      {"Chat", CS_MSG_CHANNEL_CHAT, {hud(panelTags::kChatButton)},
       {write<QNNewChatLayer>("你好"), on<QNNewChatLayer>(QNNewChatLayer::kSend)}, kRestless},
      {"Whisper", CS_MSG_PRIVATE_CHAT, {hud(panelTags::kChatButton)},
       {write<QNNewChatLayer>("对慕容雪说:你好"), on<QNNewChatLayer>(QNNewChatLayer::kSend)}, kRestless},
      {"OpenMail", CS_MSG_OPEN_MAIL, {hud(kMail)}, {row<QNMailSystem>("见面礼")}},
      {"TakeMail", CS_MSG_TAKE_MAIL_ITEMS, {hud(kMail)},
       {row<QNMailSystem>("见面礼"), on<QNMailContent>(QNMailContent::kTake)}},
      {"FriendList", CS_MSG_FRIEND_LIST, {}, {hud(kFriends)}, kOnce},
      {"AddFriend", CS_MSG_FRIEND_ADD, {hud(kFriends)}, {write<QNNewFriend>("独孤寒"), on<QNNewFriend>(QNNewFriend::kAdd)},
       kRestless},
      {"DeleteFriend", CS_MSG_FRIEND_DELETE, {hud(kFriends)}, withFriend(QNFriendTips::kDelete), kUncovers},
      {"BlackList", CS_MSG_FRIEND_BLACK, {hud(kFriends)}, withFriend(QNFriendTips::kBlackList), kUncovers},
      {"LookUp", CS_MSG_OTH_PLY_EQUIPS_QRY, {hud(kFriends)}, withFriend(QNFriendTips::kLookUp), kOnce},
      {"GuildList", CS_MSG_SELF_GUILD_QRY, {}, {hud(kGuild)}},
      {"Join", CS_MSG_GUILD_JOIN, {hud(kGuild)}, {inRow(0)}, kBareIsYes},
      {"Found", CS_MSG_GUILD_CREATE, {hud(kGuild), on<QNBangPaiGuideLayer>(QNBangPaiGuideLayer::kFound)},
       {row<QNBangPaiChuangjian>("疏影"), write<QNBangPaiChuangjian>("青云门"),
        on<QNBangPaiChuangjian>(QNBangPaiChuangjian::kFound)}, kBareIsYes | kPaidOnce},
      {"Members", CS_MSG_GUILD_MEM_LIST_QRY, {hud(kGuild)}, {on<Guild>(Guild::kMembers)}, 0, asChief},
      {"Kick", CS_MSG_GUILD_MEM_KICK, members, withMember(QNFriendTips::kKick), kBareIsYes | kUncovers, asChief},
      {"Promote", CS_MSG_GUILD_MEM_PROMOTION, members, withMember(QNFriendTips::kPromote), kBareIsYes | kUncovers, asChief},
      {"Demote", CS_MSG_GUILD_MEM_DEMOTION, members, withMember(QNFriendTips::kDemote), kBareIsYes | kUncovers, asChief},
      {"HandOver", CS_MSG_GUILD_CHIEF_ABDICATE, members, withMember(QNFriendTips::kHandOver), kBareIsYes | kUncovers, asChief},
      {"Enlist", CS_MSG_GUILD_MEM_INVITE, members,
       {on<Members>(Members::kInvite), write<QNBangPaiEnlistSb>("一叶舟"), on<QNBangPaiEnlistSb>(QNBangPaiEnlistSb::kInvite)},
       kBareIsYes | kUncovers, asChief},
      {"Conditions", CS_MSG_GUILD_JOIN_COND_MODIFY, members,
       {on<Members>(Members::kConditions), on<QNBangPaiEnlistSet>(QNBangPaiEnlistSet::kSave)}, kBareIsYes | kUncovers,
       asChief},
      {"Notice", CS_MSG_GUILD_NOTICE_MODIFY, {hud(kGuild)}, {write<Guild>("开张大吉")}, kBareIsYes | kRestless, asChief},
      {"Quit", CS_MSG_GUILD_QUIT, {hud(kGuild)}, {on<Guild>(Guild::kLeave), yes}, kBareIsYes, asMember},
      {"GuildTree", CS_MSG_GUILD_TREE_QRY, {hud(kGuild)}, {on<Guild>(Guild::kTree)}, 0, asChief},
      {"Water", CS_MSG_GUILD_TREE_WATER, {hud(kGuild), on<Guild>(Guild::kTree)}, {caption("jiaoshui")},
       kSaysWait | kRests, asChief},
      {"TreeReward", CS_MSG_GUILD_TREE_REWARD_GET, {hud(kGuild), on<Guild>(Guild::kTree)},
       {on<QNBangPaiTree>(QNBangPaiTree::kReward)}, 0, withGrownTree},
      {"GirlPet", CS_MSG_GUILD_BEAUTY_QRY, {hud(kGuild)}, {on<Guild>(Guild::kGirlPet)}, kBareIsYes, asChief},
      {"Caress", CS_MSG_GUILD_BEAUTY_INTERACT, girlPet, {caption("aifu")}, kBareIsYes | kPaidOnce, asChief},
      {"BuyGirlPet", CS_MSG_GUILD_BEAUTY_BUY, girlPets, chooseSecondGirl, kBareIsYes | kPaidOnce, asChief},
      {"ChangeGirlPet", CS_MSG_GUILD_BEAUTY_CHANGE, girlPets, chooseSecondGirl, kBareIsYes, withTwoGirls},
  };
  // clang-format on
}

// Team copies and guild battles. The lead-ups build on each other: inRoom creates a room,
// inTeamCopy adds the start and waits for the copy to open. A row takes the longest one that stops
// just before its own request, so StartRoom follows inRoom and taps start itself, while TeamFight
// follows inTeamCopy.
Errands::Table Errands::inRooms() {
  const Step chooseCopy = [](Errands& player) { player.tapCopy(kCopy); };
  // Creates a room of one's own: `yes` to the question after choosing a copy means to create one,
  // and kNo means to join another's, as the JoinRoom row does.
  const Steps inRoom = {pause(1.5), hud(kTeamCopy), chooseCopy, yes};
  // The invitation comes from the server without a request, so the row begins with a message
  // received and not with a tap. It carries the type and number of the room and the copy, and the
  // `yes` that follows in the row is what sends the answer.
  const Step beInvited = [](Errands& player) {
    player.receive(CS_MSG_SEND_ROOM_FRID_INVITE, [](SvrMsgBody& body) {
      SendRoomFridInvite& invitation = *body.mutable_sendroomfridinvite();
      invitation.set_roomtype(ROOM_TYPE_MULTI_COPY);
      invitation.set_roomid(12);
      invitation.set_rolename("慕容雪");
      invitation.set_copyid(kCopy);
    });
  };
  // Looks for the button on the second card. The row waits six seconds in the room before it, for
  // the card must be taken by somebody who can be removed.
  const Step removeSecond =
      on([] { return buttonOf(room()->getChildByTag(QNRoom::kFirstCard + 1), QNRoomMember::kRemove); });
  const Step start = [](Errands& player) { player.startWhenReady(); };
  // Waits for display(), which is there once the team is inside the copy, instead of for a fixed
  // time.
  const Steps inTeamCopy = then(inRoom, {start, until([] { return display() != nullptr; })});
  // The boss's object id is made from the number of the copy: for copy 3 it would be (200 + 3) *
  // 100000 + 1 = 20300001. The object is tapped and the role walks to it.
  const Step walkToBoss = on([] { return town()->getObjectByID((200 + kCopy) * 100000 + 1); });
  // Lets the time of the copy run out by moving the client's idea of the server's time forward by
  // the whole limit, which takes two seconds instead of the full length.
  const Step runOutOfTime = [](Errands& player) {
    const auto seconds = TeamCopy::find(kCopy)->seconds;
    player.model->serverTimeDiff += seconds;
    player.wait(2);
    // Subtracts what was added rather than restoring an old value, so a correction made during the
    // wait is kept. Left out, the clock would stay ahead for everything that follows.
    player.model->serverTimeDiff -= seconds;
  };
  // Enters the guild battle and waits for its board. GuildFight and GuildLineUps wait ten seconds
  // more before they tap a flag; LeaveGuildBattle can go at once.
  const Steps atGuildBoard = {pause(1.5), hud(kGuildBattle), on<QNMessageBox>(QNMessageBox::kOk), start,
                              until([] { return board() != nullptr; })};

  // clang-format off
  return {
      {"TeamCopies", CS_MSG_GET_ALL_ROOM_NUM, {}, {hud(kTeamCopy)}, kBareIsYes},
      {"CreateRoom", CS_MSG_CREATE_ROOM, {hud(kTeamCopy)}, {chooseCopy, yes}},
      {"JoinRoom", CS_MSG_JOIN_ROOM, {hud(kTeamCopy)}, {chooseCopy, on<QNMessageBox>(QNMessageBox::kNo)}},
      {"AcceptInvitation", CS_MSG_ANSWER_ROOM_FRID_INVITE, {}, {beInvited, yes}},
      {"Ready", CS_MSG_UPDATE_MEMB_STATE, {hud(kTeamCopy), chooseCopy, on<QNMessageBox>(QNMessageBox::kNo)},
       {on<QNRoom>(QNRoom::kReady)}, kRestless | kRests},
      {"Invite", CS_MSG_INVITE_ROOM_FRID, inRoom, {on<QNRoom>(QNRoom::kInvite), caption("invite")}, kOnce},
      {"RemoveMember", CS_MSG_REMOVE_MEMB, then(inRoom, {pause(6)}), {removeSecond, yes}, kRestless},
      {"StartRoom", CS_MSG_BEGIN_ROOM_ACTION, inRoom, {start}, kRestless | kPaidOnce},
      {"LeaveRoom", CS_MSG_LEAVE_ROOM, inRoom, {on<QNRoom>(QNRoom::kLeave), yes}, kAsksAnew},
      {"TeamState", CS_MSG_QURY_MULTI_INFO, inRoom, {start, until([] { return display() != nullptr; })}, kOnce},
      {"TeamFight", CS_MSG_START_MULTI_BATTLE, inTeamCopy, {walkToBoss}, kOnce | kBareIsYes | kWithBoxes},
      {"TeamRound", CS_MSG_UNIT_BATTLE_START, inTeamCopy, {[](Errands& player) { player.attackBoss(1); }, pause(4)}, kOnce},
      {"TeamBonus", CS_MSG_BUY_MULTI_BUFF, inTeamCopy,
       {on([] { return buttonOf(display()->getChildByTag(QNMutiCopy::kGoldBuff), QNBufState::kButton); }), yes},
       kRestless | kBareIsYes | kPaidOnce},
      {"Settlement", CS_MSG_MULTI_PAYMENT, inTeamCopy, {runOutOfTime}, kOnce},
      {"LeaveTeamCopy", CS_MSG_LEAVE_MULTI_COPY, inTeamCopy, {on<QNMutiCopy>(QNMutiCopy::kLeave)},
       kAsksAnew | kBareIsYes},
      {"GuildFight", CS_MSG_START_GUILD_BATTLE, then(atGuildBoard, {pause(10)}),
       {[](Errands& player) { player.tapFlag(5); }}, kAsksAnew, asChief},
      {"GuildLineUps", CS_MSG_QRY_ALL_GUILD_MEMB, then(atGuildBoard, {pause(10)}),
       {[](Errands& player) { player.tapFlag(5); }, pause(1)}, kAsksAnew | kWithBoxes, asChief},
      {"LeaveGuildBattle", CS_MSG_LEAVE_GUILD_BATTLE, atGuildBoard, {on<QNGuildPK>(QNGuildPK::kLeave), yes}, kAsksAnew,
       asChief},
  };
  // clang-format on
}

// Awards, gift codes, the altar, worship and the farm. Many gifts can be taken only when they are
// due, so the preparations make them due in the world. Pray and PickCard split one act in two: the
// tap on kPray and its `yes` send the first request, while PickCard has kPray in its lead-up and
// waits 3.5 seconds before it picks the first card.
Errands::Table Errands::forGifts() {
  // Two fruits, the time of one being now and of the other 900 seconds ahead, so that Harvest has
  // something to pick while Treat finds one still growing in the second slot. Plant goes to the
  // third slot.
  const Preparation withFruits = [](World& world) {
    world.ofRole<practice::Farm>().fruits = {{4, 1, world.now()}, {3, 1, world.now() + 900}};
  };
  // Takes one off the count of login awards already taken, so that one is due again. The count
  // must be at least one before.
  const Preparation withAwardDue = [](World& world) { --world.ofRole<practice::GiftBook>().loginAwardsTaken; };
  // Lets time pass until the town shows the caption that the gift can be taken, with 90 as the
  // limit, so a gift that never comes ends in a failure and not in an endless wait.
  const Step awaitOnlineGift = [](Errands& player) { player.pass([] { return shows(town(), "可领取"); }, 90); };

  // clang-format off
  return {
      {"LoginAward", CS_MSG_LOGIN_AWARD_GET, {[](Errands&) { town()->enterLoginAward(); }},
       {on<QNLoginAward>(QNLoginAward::kTake)}, 0, withAwardDue},
      {"HelperBox", CS_MSG_ACTIVE_TREASURE_OPEN, {hud(kGameHelper)},
       {on<QNGameHelper>(QNGameHelper::kFirstBox), on<QNCommonAward>(QNCommonAward::kConfirmButton)}},
      {"LevelGift", CS_MSG_LEVEL_GIFT_GET, {hud(kLevelGift)}, {inRow(0)}},
      {"OnlineGift", CS_MSG_ONLINE_GIFT_AWARD, {awaitOnlineGift},
       {hud(kOnlinePackage), on<QNCommonAward>(QNCommonAward::kConfirmButton)}, kBareIsYes,
       [](World& world) { world.ofRole<practice::GiftBook>().onlineGift = 1; }},
      {"GiftCode", CS_MSG_ACTIVE_CARD, {hud(kGiftCode)},
       {write<QNActivation>("TAOHUAWU88888888"), on<QNActivation>(QNActivation::kRedeem)}, kBareIsYes},
      {"Pray", CS_MSG_CARD_ROLL_INFO, {hud(kAltar)}, {on<QNqishengtan>(QNqishengtan::kPray), yes}, kPaidOnce},
      {"PickCard", CS_MSG_CARD_ROLL_SELECT_AWARD, {hud(kAltar), on<QNqishengtan>(QNqishengtan::kPray), pause(3.5)},
       {on<QNqishengtan>(QNqishengtan::kFirstCard)}, kRests | kPaidOnce | kFree},
      {"Worship", CS_MSG_WORSHIP, {hud(kWorship)}, {on<QNJiShen>(QNJiShen::kForCopper), yes}, kPaidOnce},
      {"Plant", CS_MSG_CREATE_NEW_FRUIT, {hud(kFarm)}, {on<QNTree>(QNTree::kFirstSlot + 2), inRow(4), yes}, 0, withFruits},
      {"Treat", CS_MSG_WATER_FERT, {hud(kFarm), on<QNTree>(QNTree::kFirstSlot + 1)},
       {on<QNTree>(QNTree::kDew), on<QNItemInfo>(QNItemInfo::kUseButton)}, 0, withFruits},
      {"Harvest", CS_MSG_PICK_FRUIT, {hud(kFarm)}, {on<QNTree>(QNTree::kPickAll)}, 0, withFruits},
      {"GrowTree", CS_MSG_UPGRADE_TREE, {hud(kFarm)}, {on<QNTree>(QNTree::kUpgrade), yes}, kPaidOnce, withFruits},
  };
  // clang-format on
}
