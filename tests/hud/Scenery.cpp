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
  EXPECT_EQ(places, (std::vector<engine::Vec2>{{825, 600}, {135, 540}}));
  EXPECT_FALSE(town()->getObjectByID(1000090)) << "nobody can walk to one";
}

}  // namespace
