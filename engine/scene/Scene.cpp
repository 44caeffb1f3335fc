/*
 * Sizes a root node to the window, pivoting on its centre but placed by its corner.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/Director.h"

namespace engine {

Scene* Scene::create() { return make<Scene>(); }

Scene::Scene() {
  setContentSize(Director::get().getWindowSize());
  setAnchor({0.5f, 0.5f});
  setPlacedByAnchor(false);
}

}  // namespace engine
