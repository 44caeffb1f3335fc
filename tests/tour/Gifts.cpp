/*
 * Opens the screens that give things away or pass the time: login awards, the helper, the altar,
 * the farm and the gallery. The practice world is prepared on entry, so that something is there to
 * take or pick. Guide steps are set before the tap they concern, and leave() clears the panels
 * before the next screen is opened.
 */
#include "practice/server/handlers/Gifts.h"

#include "Chapter.h"
#include "engine/ui/EditBox.h"
#include "module/Farm/QNTree.h"
#include "module/Gallery/QNGallery.h"
#include "module/LunBo/QNLunBo.h"
#include "module/common/dialogs/QNItemInfo.h"
#include "module/gameHelper/QNGameHelper.h"
#include "module/gameHelper/loginAward/QNLoginAward.h"
#include "module/qishengtan/QNqishengtan.h"
#include "support/game/Story.h"

using namespace engine;

namespace {

class GiftsTour : public WithStory<Chapter> {
 protected:
  // Waits before the picture, so that a panel has finished opening; slower ones pass a longer
  // time.
  void look(const std::string& name, double after = 0.4) {
    skip(after);
    picture(name);
  }
  void leave() {
    town()->closeAllLayerOnMainScene();
    // One step lets the closing take effect before the next tap.
    step();
  }
};

TEST_P(GiftsTour, TakesTheDaysGifts) {
  // With two awards already taken, the login panel comes up on entry without a tap.
  enterAdvanced([](practice::World& world) { world.ofRole<practice::GiftBook>().loginAwardsTaken = 2; });
  look("login");
  leave();
  guides().setStepIsBegin(961);
  tapHud(buttonTags::kGameHelper);
  look("helper");
  tapButton(panel<QNGameHelper>(), QNGameHelper::kFirstBox);
  look("helper-box");
  leave();
  tapHud(buttonTags::kLevelGift);
  look("levels", 1);
  leave();
  tapHud(buttonTags::kOnlinePackage);
  look("online");
  leave();
  tapHud(buttonTags::kGiftCode);
  panel<EditBox>()->setText("TAOHUAWU88888888");
  look("code");
}

TEST_P(GiftsTour, Prays) {
  enterAdvanced();
  guides().setStepIsBegin(911);
  tapHud(buttonTags::kAltar);
  look("altar");
  tapButton(panel<QNqishengtan>(), QNqishengtan::kPray);
  look("altar-cards", 1);
  leave();
  guides().setStepIsBegin(292);
  tapHud(buttonTags::kWorship);
  look("worship");
}

TEST_P(GiftsTour, Farms) {
  enterAdvanced([](practice::World& world) {
    // The last values are now, 70 later and 90 later, so the plots differ in how far they are. The
    // second one carries 1 | 2 | 4, which is 7. With three plots listed, slot kFirstSlot + 3 has
    // none, and tapping it below brings up the seeds.
    world.ofRole<practice::Farm>() = {
        4, {{4, 1, world.now()}, {2, 1 | 2 | 4, world.now() + 70}, {3, 1, world.now() + 90}}};
  });
  tapHud(buttonTags::kFarm);
  QNTree* tree = panel<QNTree>();
  guides().setStepIsBegin(825);
  tapButton(tree, QNTree::kFirstSlot + 2);
  look("farm", 1);
  tapButton(tree, QNTree::kDew);
  look("farm-dew");
  // The item's panel is closed first, so that the next tap reaches the tree.
  tapButton(panel<QNItemInfo>(), QNItemInfo::kCloseButton);
  guides().setStepIsBegin(823);
  tapButton(tree, QNTree::kFirstSlot + 3);
  look("farm-seeds");
  tapButton(buttonSaying(panel<TableView>(), "种植"));
  skip(0.4);
  tapButton(tree, QNTree::kPickAll);
  look("farm-harvest");
}

TEST_P(GiftsTour, SeesWhatNoButtonLeadsTo) {
  enterAdvanced();
  QNLunBo* strip = QNLunBo::create();
  strip->setPosition(460, 130);
  // Put at the height of the HUD and left there: the gallery is opened and closed first, and the
  // strip is pictured last.
  town()->addChild(strip, QNMainScene::kHudZ);
  town()->openGallery(12003);
  look("gallery");
  // The gallery opened on 12003, so this visits the other three tabs; 12004 stays open for the
  // picture.
  for (const int tab : {12001, 12002, 12004}) tapButton(panel<QNGallery>(), tab);
  look("gallery-contests");
  leave();
  look("carousel");
}

CHAPTER(GiftsTour);

}  // namespace
