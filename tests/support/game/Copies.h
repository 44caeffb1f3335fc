/*
 * Takes a test to the list of copies, on foot or directly, and from there to a copy's dialog or
 * the formation. The lookups search what is on stage at each call, so the panel has to be open
 * before something on it is tapped or dragged.
 */
#pragma once

#include "module/battle/copies/QNCopyInfo.h"
#include "module/battle/copies/QNCopyItem.h"
#include "module/battle/copies/QNCopyListScene.h"
#include "module/battle/lineup/DragItem.h"
#include "module/battle/lineup/LineUpLayer.h"
#include "module/role/pets/PetsMgr.h"
#include "support/game/Fighting.h"
#include "support/game/Story.h"

// Lets a test go to the copies and arrange the formation as a player does.
template <class Base = PlayTest>
class WithCopies : public Fighting<WithStory<Base>> {
 protected:
  static constexpr uint32_t kGate = 1000005;  // to the first chapter

  static QNCopyListScene* list() { return PlayTest::panel<QNCopyListScene>(); }
  static QNCopyInfo* info() { return PlayTest::panel<QNCopyInfo>(); }
  static QNCopyItem* copy(uint32_t copyId) {
    // Null when the list holds no such copy.
    for (QNCopyItem* item : findAll<QNCopyItem>(list())) {
      if (item->getCopyId() == copyId) return item;
    }
    return nullptr;
  }
  void walkToCopies() {
    this->model->runToStageObj(kGate);
    // A failed assertion leaves only this helper; the test that called it goes on.
    ASSERT_TRUE(this->await([] { return list() != nullptr; }, 30));
  }
  void openCopies(uint32_t chapter) {  // without the walk
    this->town()->enterCopyList(chapter);
    this->step();
    ASSERT_TRUE(list());
  }
  void tapCopy(uint32_t copyId) {
    this->tapButton(copy(copyId));
    this->skip(0.8);  // it pops up, and its dialog pops in
  }

  static Quen::LineUpLayer* lineUp() { return PlayTest::panel<Quen::LineUpLayer>(); }
  uint64_t pet(uint32_t index) const { return this->model->getPetsMgr()->getPetId(index); }
  static engine::Vec2 cell(int32_t position) { return EngineTest::middleOf(lineUp()->getCell(position)); }
  // The unit is picked up at its middle. `cell` gives a target for `to`, and `pet` an id for
  // `unitId`; the unit must already have an item on the layer.
  void dragUnit(uint64_t unitId, engine::Vec2 to) {
    this->drag(EngineTest::middleOf(lineUp()->getItem(unitId)), to);
    this->run(0.1);
  }
};
