/*
 * Small makers and helpers for screens built in code: sprites, labels, animations, menu items,
 * touch tests and size ratios. None of the methods uses a member of UIAssist, so calls need no
 * order among themselves, except that frames can be found only once their sheet is loaded. Menu
 * items come together from three looks, normal, selected and disabled, where a missing look may be
 * derived from the normal one. Loading a texture is the one job that leaves the main thread, and
 * it reports back there.
 */
#include "module/common/panel/UIAssist.h"

#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "module/common/buttons/QNMenuItem.h"
#include "module/common/lists/GridItem.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/model/QNThreadPool.h"

using namespace engine;

namespace {

// Takes over the frame only: tint, scale and place of the first sprite don't follow. The sprite
// must not be null.
Sprite* copyOf(const Sprite* sprite, Color3 tint) {
  Sprite* copy = Sprite::createWithFrame(sprite->getFrame());
  copy->setColor(tint);
  return copy;
}

}  // namespace

// A loaded frame goes before a file of the same name.
Sprite* UIAssist::createSpriteByName(const std::string& name) const {
  if (SpriteFrame* frame = frames::find(name)) return Sprite::createWithFrame(frame);
  return Sprite::create(name);
}

Label* UIAssist::addCCLableTTF(const std::string& text, float size, const std::string& font, Node* parent,
                               Vec2 position, Color3 color) const {
  // Without a parent no label is made, as nothing would hold it.
  Label* label = parent ? Label::create(text, font, size) : nullptr;
  if (!label) return nullptr;
  // The position means the lower left corner of the text, not its middle.
  label->setAnchor({0, 0});
  label->setPosition(position);
  label->setColor(color);
  parent->addChild(label);
  return label;
}

// The first hit wins, so where nodes overlap, the one that should get the touch has to stand
// earlier in the list. Null entries are skipped but still counted, so the index fits the caller's
// list.
int UIAssist::getNodeTouchIndex(const Touch& touch, const std::vector<Node*>& nodes) const {
  for (size_t i = 0; i < nodes.size(); ++i) {
    if (nodes[i] && nodes[i]->isTouched(touch)) return static_cast<int>(i);
  }
  return -1;
}

// How many times as wide a is as b: 50 against 200 gives 0.25. A null node or a b without width
// gives 0 instead of a division by zero. Scales set on the nodes are not counted.
float UIAssist::getXFactor(const Node* a, const Node* b) const {
  const float width = a && b ? b->getContentSize().width : 0;
  return width > 0 ? a->getContentSize().width / width : 0;
}

float UIAssist::getYFactor(const Node* a, const Node* b) const {
  const float height = a && b ? b->getContentSize().height : 0;
  return height > 0 ? a->getContentSize().height / height : 0;
}

Node* UIAssist::NodeForTouch(const Touch& touch, const std::vector<Node*>& nodes) const {
  const int index = getNodeTouchIndex(touch, nodes);
  return index < 0 ? nullptr : nodes[static_cast<size_t>(index)];
}

// --- pictures and texts

Node* UIAssist::createBackground(const std::string& file) const {
  if (file.empty()) return ColorLayer::create({0, 0, 50, 100}, {720, 432});
  return Sprite::create(file);
}

Sprite* UIAssist::createSpriteByFrameName(const std::string& name) const {
  // Unlike createSpriteByName, this doesn't turn to a file when the frame is unknown.
  return frames::find(name) ? Sprite::createWithFrame(name) : nullptr;
}

// For a texture already there, onLoaded runs before this function returns; otherwise it runs later
// on the main thread. Callers must cope with both, and with a null texture when the image can't be
// loaded. File and callback are captured by value, since the job outlives the call.
void UIAssist::addCCTextrueAsyByFile(const std::string& file, Callback<Texture*> onLoaded) const {
  if (Texture* known = textures::find(file)) return onLoaded(known);
  g_threadPool.MyAddJob(std::make_shared<QNThreadRunning>(Callback<>([file, onLoaded] {
    // The image is loaded while this inner callback is being built, which still happens on the
    // worker thread. Only the search and the making of the texture wait for the main thread.
    Director::get().callOnMainThread([file, onLoaded, image = Image::load(file)] {
      Texture* texture = textures::find(file);  // somebody may have needed it meanwhile
      // Reads as (texture || !image) ? texture : add. A texture found by now is used and the fresh
      // image dropped; with neither, the answer is null.
      onLoaded(texture || !image ? texture : textures::add(file, image));
    });
  })));
}

void UIAssist::loadFrameCache(const std::vector<std::string>& sheets) const {
  for (const std::string& sheet : sheets) frames::load(sheet);
}

// Frames are numbered from 0: "walk" with a count of 3 means walk_0.png to walk_2.png. Without
// frame 0 there is no animation at all, while later gaps are left out and make it shorter.
std::optional<Animation> UIAssist::createAnimation(const std::string& prefix, int count, float secondsPerFrame) const {
  const auto frameOf = [&prefix](int number) { return frames::find(prefix + "_" + std::to_string(number) + ".png"); };
  if (!frameOf(0)) return std::nullopt;
  Animation animation{.secondsPerFrame = secondsPerFrame};
  for (int number = 0; number < count; ++number) {
    if (SpriteFrame* frame = frameOf(number)) animation.frames.emplace_back(frame);
  }
  return animation;
}

Label* UIAssist::addLableWithArray(const std::string& text, float size, const std::string& font,
                                   std::vector<Ptr<Node>>& labels, Color3 color) const {
  Label* label = Label::create(text, font, size);
  label->setAnchor({0, 0});
  label->setColor(color);
  // The label gets no parent here. The list's Ptr keeps it alive, so the returned pointer is good
  // only as long as somebody holds the label.
  labels.emplace_back(label);
  return label;
}

// --- menu items

MenuItem* UIAssist::createMenuItemByName(const std::string& normal, const std::string& selected,
                                         const std::string& disabled, OnTap onTap) const {
  Sprite* picture = Sprite::create(normal);
  if (!picture) return nullptr;
  // An empty name asks for a look made from the normal picture: shaded when selected, and tinted
  // to black when disabled. A name that is given is loaded as a file, with no such replacement.
  return createItemByNode(picture, selected.empty() ? copyOf(picture, QNMenuItem::kShaded) : Sprite::create(selected),
                          disabled.empty() ? copyOf(picture, {0, 0, 0}) : Sprite::create(disabled), std::move(onTap));
}

MenuItem* UIAssist::createItemByItemName(const std::string& text, OnTap onTap) const {
  MenuItem* item = Quen::GridLabel::itemWithLabel(Label::create(text, QNLabelTTF::kPlainFont, 24), std::move(onTap));
  item->setAnchor({0.5f, 0.5f});
  return item;
}

MenuItem* UIAssist::createItemByNode(Node* normal, Node* selected, Node* disabled, OnTap onTap) const {
  // Only the normal look is required here; the other two are passed on as they are.
  return normal ? MenuItemSprite::create(normal, selected, disabled, std::move(onTap)) : nullptr;
}

MenuItem* UIAssist::createItemWithTextAndNode(const std::string& text, Node* normal, Node* selected, Node* disabled,
                                              OnTap onTap) const {
  const auto captioned = [&text](Node* node) {
    // Each look gets a label of its own, because a node can have only one parent. A null node
    // stays null, so a missing normal look still ends in a null item.
    return CombineNodes::create(node, Label::create(text, QNLabelTTF::kPlainFont, 25));
  };
  return createItemByNode(captioned(normal), captioned(selected), captioned(disabled), std::move(onTap));
}

std::vector<MenuItem*> createMItemsArray(const std::vector<std::string>& frameNames, const UIAssist::OnTap& onTap) {
  std::vector<MenuItem*> items;
  for (const std::string& name : frameNames) {
    Sprite* normal = Sprite::createWithFrame(name);
    // Unknown frames are left out, so the result can be shorter than the list of names, and its
    // indexes need not match.
    if (!normal) continue;
    items.push_back(
        MenuItemSprite::create(normal, copyOf(normal, QNMenuItem::kShaded), copyOf(normal, normal->getColor()), onTap));
  }
  return items;
}

// Wraps the base in a node of the same size, with the base's corner on the wrapper's corner, so
// that the wrapper can be anchored in its middle. The overlay goes into the base and not beside
// it, and so moves and scales with it: on a base of 100 by 40 it stands at 50, 20. A null overlay
// gives the base alone in its wrapper.
CombineNodes* CombineNodes::create(Node* base, Node* overlay) {
  if (!base) return nullptr;
  auto* both = make<CombineNodes>();
  const Size size = base->getContentSize();
  both->setContentSize(size);
  both->setAnchor({0.5f, 0.5f});
  base->setAnchor({0, 0});
  base->setPosition(0, 0);
  both->addChild(base);
  if (!overlay) return both;
  overlay->setPosition(size.width / 2, size.height / 2);
  base->addChild(overlay);
  return both;
}
