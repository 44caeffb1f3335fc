// What stands in the town only to be looked at.
#include "MenusTest.h"
#include "engine/ui/Skeleton.h"

namespace {

using Scenery = MenusTest;

TEST_F(Scenery, DecorationsStandWhereTheScenesListPutsThem) {
  enter();
  std::vector<engine::Vec2> places;
  for (const engine::Skeleton* decoration : findAll<engine::Skeleton>(town()->getMainsceneLayer())) {
    places.push_back(decoration->getPosition());
  }
  // The order counts too, and one more skeleton in this layer would fail the comparison.
  EXPECT_EQ(places, (std::vector<engine::Vec2>{{825, 600}, {135, 540}}));
  EXPECT_FALSE(town()->getObjectByID(1000090)) << "nobody can walk to one";
}

TEST_F(Scenery, TheIntroEffectGoesSoonAfterTheFirstTouchOfTheGround) {
  enter();
  // A plain node is enough, as the effect is found by its tag.
  town()->addChild(engine::Node::create(), 0, QNMainScene::kIntroEffectTag);
  skip(2);
  tap(engine::Vec2{500, 250});
  // At 1.2 the node has shrunk below half but still exists; 0.5 later it is gone.
  skip(1.2);
  ASSERT_TRUE(child(QNMainScene::kIntroEffectTag));
  EXPECT_LT(child(QNMainScene::kIntroEffectTag)->getScale(), 0.5f);
  skip(0.5);
  EXPECT_FALSE(child(QNMainScene::kIntroEffectTag));
}

}  // namespace
