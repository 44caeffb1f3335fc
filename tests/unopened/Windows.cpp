/*
 * Opens the windows for another role, for skills, for growing stronger and for a pet's favour, and
 * checks what they show, send and leave behind. A test prepares the practice world and the role
 * first, since some windows refuse to be created without their data. It then taps real buttons and
 * reads labels, notices and sent messages. Server news reaches an open window through receive() or
 * the managers, and the steps after it let the window catch up.
 */
#include "QNMessageBox.h"
#include "module/Items/grid/QNGridItemsController.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/QNFeelBoard.h"
#include "module/role/skills/RoleSkillLayerMgr.h"
#include "module/role/skills/SkillBar.h"
#include "module/role/skills/SkillTips.h"
#include "module/role/stronger/QNWantStrong.h"
#include "module/role/stronger/SpriteItem.h"
#include "module/role/window/QNRoleBoardInfo.h"
#include "module/role/window/QNRoleMenuItem.h"
#include "practice/server/handlers/Tasks.h"
#include "unopened/UnopenedTest.h"

using namespace engine;
using namespace Quen::Msg;
using Strings = std::vector<std::string>;

namespace {

class Unopened : public WithUnopened<PlayTest> {
 protected:
  // The menu must be visible, but it may be disabled; a test can thus tap a disabled button and
  // check that nothing comes of it.
  void tapMenu(const Node* parent, int tag) {
    const auto* menu = parent->getChild<QNMenu>(tag);
    ASSERT_TRUE(menu && menu->isVisible()) << tag;
    tapButton(menu->getQNMenuItem());
  }
  // Changes the attribute by a server message, so that an open window hears of it the usual way;
  // the step lets it redraw.
  void setAttribute(ERoleAttrType type, uint32_t value) {
    receive(CS_MSG_UNIT_ATTR_UPDATE, [&](SvrMsgBody& body) {
      body.mutable_unitattrupdate()->set_unitid(kRole);
      AttrInfo& info = *body.mutable_unitattrupdate()->add_newattr();
      info.set_type(type);
      info.set_value(value);
    });
    step();
  }
};

TEST_F(Unopened, TheRoleWindowAsksForAPetOnce) {
  enterAdvanced();
  EXPECT_FALSE(QNRoleBoardInfo::create(0)) << "nobody is looked at";
  lookAtTwin();
  // Held weakly, so that the check after closing can tell that the window was really destroyed.
  const Weak<QNRoleBoardInfo> window = open(QNRoleBoardInfo::create(0));
  ASSERT_TRUE(window);
  const auto shown = [&](int tag) {
    return window.get()->getChildByTag(tag) && window.get()->getChildByTag(tag)->isVisible();
  };
  // The items of whoever is looked at share one package, so this answers for the unit chosen last:
  // true for the twin, false for the pet that wears nothing.
  const auto wearsWeapon = [this] { return items().getItemDictByIndexAndType(2, PACKAGE_OTHER_PLAYER, 0) != nullptr; };
  const std::vector<QNRoleMenuItem*> units = findAll<QNRoleMenuItem>(window.get());
  ASSERT_EQ(units.size(), 4u);
  EXPECT_EQ(textsOf(units[0]).front(), "云中鹤");
  EXPECT_TRUE(wearsWeapon());
  skip(2);
  EXPECT_TRUE(shown(QNRoleBoardInfo::kStandingRole) && !shown(QNRoleBoardInfo::kAttackingRole));

  // Pet, role, then the same pet again. Just one query may go out, since the second look uses what
  // the first one brought.
  for (const int unit : {1, 0, 1}) tapButton(units[unit]);
  const auto asked = sent(CS_MSG_OTH_PET_EQUIPS_QRY);
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].othpetequipsqryrqst().petid(), roles().m_pOtherPlayers[1].id);
  EXPECT_FALSE(wearsWeapon());
  skip(3);
  EXPECT_TRUE(shown(QNRoleBoardInfo::kPet) && !shown(QNRoleBoardInfo::kStandingRole));

  tapButton(findFirst<MenuItem>(window.get()->getChildByTag(QNRoleBoardInfo::kFrame)));
  skip(0.4);
  EXPECT_FALSE(window);
  // Closing also forgets the players looked at and makes the own role current again, so later
  // windows don't show the twin.
  EXPECT_TRUE(roles().m_pOtherPlayers.empty());
  EXPECT_EQ(roles().getCurrentInstanceId(), kRole);
}

TEST_F(Unopened, TheSkillPageMeansTheSkillItShows) {
  enterAdvanced();
  roles().setCurrentInstanceId(kRole);
  learnSkills();
  const RoleSkillLayerMgr* page = open(RoleSkillLayerMgr::create());
  // Fetched anew each time, because changing the tab or the unit can replace the row or leave
  // none.
  const auto row = [page] { return page->getChild<SkillBar>(RoleSkillLayerMgr::kRow); };
  EXPECT_TRUE(shows(page, "瞬影绝杀"));
  // One less than the 800 that the next level costs. The page must redraw its number without
  // adding a second row.
  setAttribute(ROLE_ATTR_YUELI, 799);
  EXPECT_EQ(findAll<SkillBar>(page).size(), 1u);
  EXPECT_EQ(page->getChild<Label>(RoleSkillLayerMgr::kYueli)->getText(), "799");
  EXPECT_TRUE(shows(row(), "阅历：800"));

  tapMenu(row(), SkillBar::kIconButton);
  for (const char* words : {"破空斩", "等级：1", "职业：极影", "一成防御"})
    EXPECT_TRUE(shows(findFirst<SkillTips>(page), words)) << words;
  tapButton(Vec2{20, 360});
  EXPECT_FALSE(findFirst<SkillTips>(page));

  forgetSent();
  tapMenu(row(), SkillBar::kUpgradeButton);
  EXPECT_EQ(notice(), text("tipsYueLiNotEnough"));
  answer(QNMessageBox::kOk);
  setAttribute(ROLE_ATTR_YUELI, 800);
  // The button is still visible while disabled, so the tap reaches it, yet the skill must not be
  // marked for upgrade. Enabled again, with exactly 800 in hand, it is marked.
  row()->setUpgradeEnable(false);
  tapMenu(row(), SkillBar::kUpgradeButton);
  EXPECT_NE(roles().skillToUpgrade, kSkill);
  row()->setUpgradeEnable(true);
  tapMenu(row(), SkillBar::kUpgradeButton);
  EXPECT_EQ(roles().skillToUpgrade, kSkill);
  // None of these taps may send anything: an upgrade is so far just noted in skillToUpgrade.
  EXPECT_EQ(sentIds(), std::vector<int>{});

  // The skill is at level 1, so a top level of 1 leaves nothing to upgrade and the button goes.
  row()->setTopLv(1);
  row()->update();
  EXPECT_FALSE(row()->getChildByTag(SkillBar::kUpgradeButton)->isVisible());

  auto* passive = page->getChildByTag(RoleSkillLayerMgr::kTabs)->getChild<MenuItem>(SKILL_PASSIVE);
  tapButton(passive);
  EXPECT_FALSE(row());
  // A pet becomes the current unit while the passive tab is open. The page must fall back to
  // active skills and lock that tab.
  roles().setCurrentInstanceId(pets().getPetId(0));
  roles().postNotification();
  step();
  EXPECT_EQ(roles().currentSkillType, SKILL_ACTIVE);
  EXPECT_FALSE(passive->isEnabled());
}

// Two pieces are worn, strengthened to 7 and 4, and the row shows 4: the weaker piece counts,
// neither the better one nor their sum.
TEST_F(Unopened, TheStrongerGuideShowsHowFarTheRoleIs) {
  enterAdvanced([](practice::World& world) {
    auto& worn = world.things().worn[world.roles.playing];
    worn.clear();
    for (const auto& [id, strengthened] : {std::pair(10131, 7), {10111, 4}}) {
      // What is worn is keyed by the type that the item table gives, so the two pieces need
      // different types to be worn together.
      EquipDetail& piece = worn[static_cast<int>(practice::rowOf(ITEM_TYPE_EQUIP, id).number("type"))];
      piece.set_confid(id);
      piece.set_instid(id);
      piece.set_improvelevel(strengthened);
      piece.set_compoundpoint(0);
    }
  });
  server.answer(CS_MSG_QRY_TRAIN, [](auto&, auto&, practice::Reply& reply) {
    TrainRsp& trained = *reply.add().mutable_train();
    for (const int attribute : {ROLE_STR, ROLE_SPI}) {
      trained.add_attrs()->set_attrtype(attribute);
      trained.mutable_attrs()->rbegin()->set_attrvalue(10 * attribute);
    }
  });
  const QNWantStrong* guide = open(QNWantStrong::create());
  Strings rows;
  for (const SpriteItem* row : findAll<SpriteItem>(guide))
    rows.push_back(row->getChild<Label>(SpriteItem::kTextTag)->getText());
  EXPECT_EQ(rows, (Strings{"装备强化到+30\n现在：4", "装备升到60级\n现在：1级", "镶嵌宝石数12\n现在：0",
                           "装备品质到5\n现在：1", "修炼到300点\n现在：50点"}));
  EXPECT_TRUE(shows(guide, "35730"));
}

TEST_F(Unopened, TheStrongerGuideLeadsOn) {
  enterAdvanced();
  const auto expectOpens = [&](const Node* parent, int button, int panelTag) {
    tapMenu(parent, button);
    skip(0.5);
    EXPECT_TRUE(town()->getChildByTag(panelTag)) << button;
    // Removed at once, so that the next button can't pass because of a panel left by the one
    // before.
    town()->removeChildByTag(panelTag);
  };
  for (size_t row = 0; row < 5; ++row) {
    expectOpens(findAll<SpriteItem>(open(QNWantStrong::create())).at(row), SpriteItem::kButtonTag,
                panelTags::kRoleBoard);
  }
  const QNWantStrong* guide = open(QNWantStrong::create());
  expectOpens(guide, QNWantStrong::kHelper, panelTags::kGameHelper);
  expectOpens(guide, QNWantStrong::kTower, panelTags::kTower);
  expectOpens(guide, QNWantStrong::kArena, panelTags::kArena);

  // The highest copy reached decides which notice the same button gives, one for 9006001 and
  // another for 18006001.
  for (const auto& [copy, key] : {std::pair(9006001u, "StrongTip"), {18006001u, "CopyNoOpen"}}) {
    setAttribute(ROLE_ATTR_MAX_COPY_ID, copy);
    tapMenu(guide, QNWantStrong::kStoryCopies);
    EXPECT_EQ(notice(), text(key));
    answer(QNMessageBox::kOk);
  }
  tapMenu(guide, QNWantStrong::kEliteCopies);
  EXPECT_FALSE(town()->isOnStage()) << "the list of copies covers it";
}

TEST_F(Unopened, TheFavourBoardRecruitsWhenTheFavourIsFull) {
  constexpr uint32_t kPet = 112;  // wants 20, and two pills
  enterNew([](practice::World& world) {
    fillBag(world, {});
    world.ofRole<practice::TaskBook>().storyDone = 1;  // no welcome lies over it
  });
  EXPECT_FALSE(QNFeelBoard::create()) << "of nobody";
  pets().boardFeelingId = kPet;
  // With an empty bag, giving brings a notice, and the board closes itself once that is answered;
  // the weak pointer shows it.
  Weak<QNFeelBoard> empty = open(QNFeelBoard::create());
  tapMenu(empty.get(), QNFeelBoard::kGive);
  EXPECT_EQ(notice(), text("bagItemNotEnough"));
  answer(QNMessageBox::kOk);
  skip(0.4);
  EXPECT_FALSE(empty);

  bring({{2001, 2}});
  QNFeelBoard* board = open(QNFeelBoard::create());
  const auto shown = [board](int tag) { return board->getChildByTag(tag)->isVisible(); };
  forgetSent();
  tapMenu(board, QNFeelBoard::kGive);
  EXPECT_EQ(sentIds(), std::vector<int>{});
  // 5 of the 20 wanted fills a quarter of the bar. The pet list synced next must not be mistaken
  // for a recruited pet.
  pets().increaseFeeling(5);
  pets().syncPetList();
  run(0.1);
  EXPECT_TRUE(shows(board, "5 / 20"));
  EXPECT_EQ(board->getChild<ProgressBar>(QNFeelBoard::kFavourBar)->getPercent(), 25);
  EXPECT_FALSE(shown(QNFeelBoard::kRecruit) || shown(QNFeelBoard::kRecruitedMark)) << "a new list is no new pet";

  // 5 and 15 make the full 20, at which the button for giving makes way for the one that recruits.
  pets().increaseFeeling(15);
  step();
  EXPECT_FALSE(shown(QNFeelBoard::kGive));
  tapMenu(board, QNFeelBoard::kRecruit);
  run(0.1);
  ASSERT_EQ(sent(CS_MSG_CALL_PET).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_CALL_PET)[0].callpet().mfeelingid(), kPet);
  EXPECT_TRUE(shown(QNFeelBoard::kRecruitedMark) && !shown(QNFeelBoard::kRecruit));
  EXPECT_TRUE(shows(stage(), text("recruitSucced") + "灰耳兔"));
  answer(QNMessageBox::kOk);
  skip(0.5);
  EXPECT_TRUE(town()->getChildByTag(panelTags::kPets)) << "the formation of a new role has no room for it";
}

}  // namespace
