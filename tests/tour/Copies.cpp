/*
 * Goes through the copies: the first one as the story leads to it, sweeping now and offline, the
 * elite list and the line-up. The tests open a chapter, tap a copy and act on its info panel, so
 * list, info and sweep panels follow each other in that order. The last test builds by hand the
 * widgets that no button reaches and feeds them sample values.
 */
#include "support/game/Copies.h"

#include "module/OfflineMop/QNOfflineMopLayer.h"
#include "module/battle/copies/QNCopyMop.h"
#include "module/battle/lineup/FormationInfo.h"
#include "module/battle/mop/QNMopRec.h"
#include "module/common/panel/QNParts.h"
#include "practice/server/Formation.h"
#include "tour/Chapter.h"

class CopiesTour : public WithCopies<Chapter> {};

TEST_P(CopiesTour, TheStoryLeadsIntoTheFirstCopy) {
  enterStory(2, {{101100201, Quen::Msg::TASK_STATUS_ACCEPTED}});
  walkToCopies();
  picture("firstChapter");
  tapCopy(1006001);
  picture("firstCopy");
  tapButton(info(), QNCopyInfo::kFight);
  ASSERT_TRUE(awaitField());
  picture("talk");
  // The battle runs until the guide's node appears on it, which shows that the first copy does
  // teach the big skill.
  ASSERT_TRUE(fightUntil([] { return battle()->getChildByTag(Battle::kGuide); }));
  run(1);
  picture("bigSkillGuide");
  EXPECT_TRUE(fightAndLeave());
}

TEST_P(CopiesTour, SweepsNowAndOffline) {
  enterAdvanced();
  openCopies(12);
  picture("secondChapter");
  tapButton(list(), QNCopyListScene::kBack);
  openCopies(11);
  tapCopy(11006005);
  picture("info");
  tapButton(info(), QNCopyInfo::kSweepFive);
  skip(0.4);
  picture("swept");
  // The result of the sweep is closed first, as the next tap goes to the info panel again.
  tapButton(panel<QNCopyMop>(), QNCopyMop::kClose);
  skip(0.3);
  tapButton(info(), QNCopyInfo::kSweepOffline);
  ASSERT_TRUE(await([] { return panel<QNOfflineMopLayer>(); }));
  // Long enough for the offline sweep to move on before its picture.
  skip(370);
  picture("offline");
}

TEST_P(CopiesTour, ShowsTheEliteCopies) {
  enterAdvanced();
  tapHud(buttonTags::kEliteCopies);
  picture("elite");
  tapCopy(101006002);
  picture("eliteInfo");
}

TEST_P(CopiesTour, ArrangesTheFormation) {
  // Starts with an empty formation, so the units in the picture are those dragged in below.
  enterAdvanced([](practice::World& world) { practice::formationOf(world).places = {}; });
  // Set before the line-up opens, so that its guide is there for the first picture.
  guides().setStepIsBegin(904);
  tapHud(buttonTags::kLineUp);
  run(1.2);
  picture("lineUpGuide");
  dragUnit(pet(0), cell(1));
  run(1);
  dragUnit(pet(1), cell(7));
  picture("lineUp");
}

TEST_P(CopiesTour, ShowsWhatNoButtonOpens) {
  enterAdvanced();
  // An opaque layer behind the widgets keeps the town out of the picture.
  engine::Node* table = engine::ColorLayer::create({30, 20, 14, 255});
  town()->addChild(table, QNLayout::kTopZ);
  FormationInfo* card = QNParts::add(table, FormationInfo::create(), {{60, 100}});
  QNMopRec* history = QNParts::add(table, QNMopRec::create(), {{620, 100}});
  MopTime* time = QNParts::add(table, MopTime::create(), {{620, 440}});
  ASSERT_TRUE(card && history && time);
  card->setLevel(2);
  card->setFront(LineUpMgr::getAddTypeText(0), 40);
  card->setMiddle(30);
  card->setBack(LineUpMgr::getAddTypeText(2), 36);
  card->setCopper(2000);
  card->setYueli(100);
  card->setItem(LineUpMgr::getItemTextByFormationLv(2));
  history->setMopCount(1);
  // The first record ends in a list of two entries and the second in an empty one, so both looks
  // are shown.
  history->addBattleRec({1, 10, 240, 600, {{2, 2101, 5}, {2, 2001, 1}}});
  history->addBattleRec({2, 10, 240, 600, {}});
  // Called once both records are in.
  history->update();
  // The model's countdown is set before the label starts on it. 361 is 6 * 60 + 1, and the label
  // has to show "00:06:00" below.
  model->getQNInstanceMgr()->initCountDown(361);
  time->setRestCount(3);
  time->startCountDown();
  run(2.1);
  picture("unused");
  EXPECT_TRUE(shows(time, "00:06:00"));
  EXPECT_TRUE(time->isSweepDone());
}

CHAPTER(CopiesTour);
