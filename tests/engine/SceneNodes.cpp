/*
 * Checks where nodes stand, in which order they are drawn and what can be seen of them. Positions
 * are worked out by hand and compared with the nodes' transforms, with y growing upwards. Drawn
 * nodes add their letter to a trace when drawn, so one frame gives the drawing order as a string.
 * A longer test compares the child list with a plain stable sort after many random changes.
 */
#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "engine/draw/Renderer.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

void expectNear(Vec2 a, Vec2 b) {
  EXPECT_NEAR(a.x, b.x, 0.01);
  EXPECT_NEAR(a.y, b.y, 0.01);
}

class Drawn : public Node {
 public:
  explicit Drawn(std::string& trace, char name) : trace_(trace), name_(name) {}
  void draw(Renderer&) override { trace_ += name_; }

 private:
  std::string& trace_;
  char name_;
};

class SceneNodes : public EngineTest {
 protected:
  Drawn* add(Node* parent, char name, int z, int tag = kNoTag) {
    auto* node = make<Drawn>(trace, name);
    parent->addChild(node, z, tag);
    return node;
  }
  // Empties the trace first, so the result holds the letters of exactly one frame.
  std::string draw() {
    trace.clear();
    step();
    return trace;
  }
  std::string trace;
};

}  // namespace

TEST_F(SceneNodes, StandWhereTheirPlacingSays) {
  // The point is in the node's own coordinates, and inParent is where it has to come out.
  struct Case {
    const char* what;
    Vec2 anchor;
    bool byAnchor;
    float scale, rotation;
    Vec2 point, inParent;  // of a 100 x 40 box at (200, 100)
  };
  // Centred, the corner lies half a box from the position: (200 - 50, 100 - 20) = (150, 80). At
  // twice the size the far corner is (100, 40) from the middle, so (300, 140). A scale of -1 turns
  // both axes round: (200 - 100, 100 - 40) = (100, 60).
  const Case cases[] = {
      {"plain", {0, 0}, true, 1, 0, {0, 0}, {200, 100}},
      {"centred", {0.5f, 0.5f}, true, 1, 0, {0, 0}, {150, 80}},
      {"centred, larger: grows about its middle", {0.5f, 0.5f}, true, 2, 0, {100, 40}, {300, 140}},
      {"turned clockwise about its corner", {0, 0}, true, 1, 90, {100, 0}, {200, 0}},
      {"layer: by its corner", {0.5f, 0.5f}, false, 1, 0, {0, 0}, {200, 100}},
      {"layer, smaller: still about its middle", {0.5f, 0.5f}, false, 0.5f, 0, {0, 0}, {225, 110}},
      {"layer, turned", {0.5f, 0.5f}, false, 1, 180, {0, 0}, {300, 140}},
      {"mirrored", {0, 0}, true, -1, 0, {100, 40}, {100, 60}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    Node* node = Node::create();
    node->setContentSize({100, 40});
    node->setAnchor(c.anchor);
    // When false, the position is that of the unscaled box's corner, but scaling and turning still
    // go about the anchor. At half size the middle stays at (250, 120), and the corner moves to
    // (250 - 25, 120 - 10) = (225, 110).
    node->setPlacedByAnchor(c.byAnchor);
    node->setScale(c.scale);
    node->setRotation(c.rotation);
    node->setPosition(200, 100);
    expectNear(node->getTransform().apply(c.point), c.inParent);
  }
}

TEST_F(SceneNodes, ChildrenCountFromTheLowerLeftCornerThroughAllAncestors) {
  Scene* scene = runEmptyScene();
  Node* parent = Node::create();
  parent->setContentSize({200, 100});
  parent->setAnchor({0.5f, 0.5f});
  parent->setPosition(640, 360);
  parent->setScale(2);
  Node* child = Node::create();
  child->setPosition(10, 20);
  child->setContentSize({5, 5});
  parent->addChild(child);
  scene->addChild(parent);
  // The parent's corner is half its doubled size from the anchor, at (440, 260). The child's (10,
  // 20) doubles too, which gives (460, 300).
  expectNear(child->toWindow({}), {640 - 200 + 20, 360 - 100 + 40});
  expectNear(child->toNode({460, 300}), {});
  EXPECT_EQ(parent->getBoundingBox(), Rect(440, 260, 400, 200));
  EXPECT_EQ(scene->getContentSize(), (Size{1280, 720}));
}

TEST_F(SceneNodes, AreDrawnByZThenByComing) {
  Scene* scene = runEmptyScene();
  Node* parent = add(scene, 'P', 0);
  add(parent, 'b', 1, 5);
  Node* a = add(parent, 'a', 0, 5);
  add(parent, 'c', 1, 0);
  add(parent, 'n', -1);
  add(parent, 'm', -2);
  // Children with a negative z are drawn before their parent, the others after it.
  EXPECT_EQ(draw(), "mnPabc");
  // Both 'a' and 'b' have tag 5. 'b' came first, but 'a' has the lower z and is found first.
  EXPECT_EQ(parent->getChildByTag(5), a);
  // 'n' and 'm' were added without a tag, yet asking for kNoTag finds nobody. 0 is a tag like
  // others.
  EXPECT_EQ(parent->getChildByTag(kNoTag), nullptr);
  EXPECT_NE(parent->getChildByTag(0), nullptr);
  a->setZ(1);
  // With equal z the order of coming decides, not the time of setZ: 'a' lands between 'b' and 'c'.
  EXPECT_EQ(draw(), "mnPbac");
  a->setVisible(false);
  EXPECT_EQ(draw(), "mnPbc");
}

TEST_F(SceneNodes, KeepTheirOrderWhileManyChangeZ) {
  Node* parent = Node::create();
  std::vector<Node*> all;  // in the order of coming
  // A fixed seed, so a failing round comes back in the next run.
  std::mt19937 random(5);
  // From -10 to 29, few enough values for many children to share one.
  const auto anyZ = [&] { return static_cast<int>(random() % 40) - 10; };
  for (int round = 0; round < 200; ++round) {
    for (int i = 0; i < 3; ++i) {
      all.push_back(Node::create());
      parent->addChild(all.back(), anyZ());
    }
    for (int i = 0; i < round % 17; ++i) all[random() % all.size()]->setZ(anyZ());
    if (round % 5 == 0) {
      const size_t gone = random() % all.size();
      parent->removeChild(all[gone]);
      all.erase(all.begin() + static_cast<ptrdiff_t>(gone));
    }
    if (round % 3 == 0) continue;  // several changes before the next look
    std::vector<Node*> expected = all;
    // The stable sort keeps the order of coming among equals, which is the very rule the child
    // list has to follow.
    std::ranges::stable_sort(expected, {}, &Node::getZ);
    std::vector<Node*> actual;
    for (const Ptr<Node>& child : parent->getChildren()) actual.push_back(child.get());
    ASSERT_EQ(actual, expected) << "round " << round;
  }
}

TEST_F(SceneNodes, SurviveOddFamilies) {
  Node* a = Node::create();
  Node* b = Node::create();
  a->addChild(nullptr);
  a->addChild(b);
  b->addChild(a);  // would be a circle
  EXPECT_EQ(a->getParent(), nullptr);
  // Adding a child again to its own parent does not double it; it only takes the new z and tag.
  a->addChild(b, 3, 8);
  EXPECT_EQ(a->getChildren().size(), 1u);
  EXPECT_EQ(b->getZ(), 3);
  Node* c = Node::create();
  // A node has one parent at a time, so this takes it away from the first.
  c->addChild(b);
  EXPECT_EQ(b->getParent(), c);
  EXPECT_TRUE(a->getChildren().empty());
}

TEST_F(SceneNodes, CanBeSeenOnlyInsideEveryClipAbove) {
  Scene* scene = runEmptyScene();
  Node* outer = Node::create();
  outer->setScale(2);
  outer->setPosition(100, 100);
  outer->setClip(Rect(0, 0, 100, 100));  // (100, 100) to (300, 300) in the window
  Node* inner = Node::create();
  inner->setPosition(50, 50);
  // The outer scale doubles this one as well: it reaches from (200, 200) to (400, 400), and the
  // two clips share (200, 200) to (300, 300).
  inner->setClip(Rect(0, 0, 100, 100));  // from (200, 200)
  Node* leaf = Node::create();
  // Larger than both clips, so that its own size never decides.
  leaf->setContentSize({500, 500});
  scene->addChild(outer);
  outer->addChild(inner);
  inner->addChild(leaf);
  EXPECT_TRUE(leaf->canBeSeenAt({250, 250}));
  EXPECT_FALSE(leaf->canBeSeenAt({150, 150}));  // only in the outer one
  EXPECT_FALSE(leaf->canBeSeenAt({350, 350}));  // only in the inner one
  EXPECT_TRUE(leaf->isTouched({0, {250, 250}, {}, {}}));
  outer->setVisible(false);
  EXPECT_FALSE(leaf->canBeSeenAt({250, 250}));
  outer->setVisible(true);
  // A scale of 0 can't be undone to bring the touch into the node's coordinates; the answer must
  // still be no.
  inner->setScale(0);
  EXPECT_FALSE(leaf->isTouched({0, {250, 250}, {}, {}}));
}

TEST_F(SceneNodes, TellBeingPlacedFromWalking) {
  struct Figure : Node {
    using Node::setPosition;
    // setPositionX comes through here and is counted. slideTo must not, though it changes the
    // position just the same.
    void setPosition(Vec2 position) override {
      ++placed;
      Node::setPosition(position);
    }
    int placed = 0;
  };
  auto* figure = make<Figure>();
  figure->setPositionX(3);
  figure->slideTo({5, 6});
  EXPECT_EQ(figure->placed, 1);
  EXPECT_EQ(figure->getPosition(), (Vec2{5, 6}));
}
