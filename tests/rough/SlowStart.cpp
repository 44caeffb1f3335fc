// On a slow line the town stands long before the role is known. The first answers trickle in, or come all in one
// frame, where those for the scene are handed out before those for the managers.

#include <algorithm>
#include <memory>
#include <set>

#include "PanelTags.h"
#include "practice/server/Feature.h"
#include "support/game/PlayTest.h"

using namespace Quen::Msg;
using practice::Reply;
using practice::World;

namespace {

class SlowStart : public PlayTest {
 protected:
  // `delay` tells for each request, in milliseconds, how long its answer takes.
  void expectTheUsualTown(const std::function<int(const World&)>& delay) {
    enterAdvanced();
    skip(10);
    const std::multiset<std::string> usual = hudTexts();
    ASSERT_GT(usual.size(), 5u);

    for (const auto& [id, handler] : practice::gameServer()) {
      if (id == CS_MSG_ROLE_LOGIN) continue;
      server.answer(id, [delay, answer = handler](const CltMsg& request, World& world, Reply& reply) {
        reply.after(delay(world), [=](World& then, Reply& late) { answer(request, then, late); });
      });
    }
    enterAgain();
    skip(10);
    EXPECT_EQ(hudTexts(), usual);
    EXPECT_EQ(log.getTroubles(), std::vector<std::string>());
  }

  static std::multiset<std::string> hudTexts() {
    std::multiset<std::string> texts;
    for (const engine::Ptr<engine::Node>& child : town()->getChildren()) {
      if (child->getZ() != QNMainScene::kHudZ && child->getTag() != panelTags::kTopMenu) continue;
      for (const std::string& text : textsOf(child.get())) texts.insert(text);
    }
    return texts;
  }
};

TEST_F(SlowStart, AnswersComeOneByOne) {
  expectTheUsualTown([turn = std::make_shared<int>(0)](const World&) { return ++*turn * 150; });
}

TEST_F(SlowStart, AnswersComeAllAtOnce) {
  expectTheUsualTown([first = std::make_shared<int64_t>(0)](const World& world) {
    if (*first == 0) *first = world.milliseconds;
    return static_cast<int>(std::max<int64_t>(0, *first + 3000 - world.milliseconds));
  });
}

}  // namespace
