/*
 * Turns skeleton descriptions into shared, read-only figures and plays their movements on trees of
 * nodes. Loading reads a description into a Figure and caches it by its name, so a figure must be
 * loaded before one can be created from it. Creating builds a joint and a sprite for each bone,
 * kept in the same order as the figure's bones, so that one index serves bones, parts and key
 * lists alike. Each update advances the elapsed time, and posing then works out every bone afresh
 * from that time alone, without building on the pose before. The listener is called last, when the
 * new pose already stands.
 */
#include "engine/ui/Skeleton.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/draw/Sprite.h"
#include "engine/services/Files.h"
#include "engine/ui/JsonReader.h"
#include "engine/ui/Pictures.h"

// docs/layouts.md says how the description is written.

namespace engine {
namespace {

// Every movement has a place for every bone, and every key a whole pose: a small file could ask for any memory.
constexpr int kDeepest = 40;  // bones on bones
constexpr size_t kMostBones = 500;
// Together with the bones this bounds the key lists: 200 movements of 500 bones make 100,000 of
// them, empty ones included.
constexpr size_t kMostMovements = 200;
constexpr size_t kMostKeys = 50'000;  // of all movements
// Each key holds its own copy of the picture's name, even one taken over from the key before:
// 50,000 keys of 200 characters come to 10 million.
constexpr size_t kLongestName = 200;  // of a bone or picture

// The order must match the list of words in readEasing, which casts the index of the chosen word
// to this type.
enum class Easing { Linear, In, Out, InOut, Jump };

// How a bone stands at one moment.
struct Pose {
  Vec2 position;
  Vec2 scale{1, 1};
  float rotation = 0;
  float opacity = 255;
  bool visible = true;
  std::string picture;
};

struct Key {
  float at = 0;
  Easing easing = Easing::Linear;  // on the way to this key
  Pose pose;
};

struct Bone {
  std::string name;
  // An index into the figure's bones; -1 hangs the bone on the middle of the figure.
  int parent = -1;
  int depth = 0;
  Vec2 anchor;
  int z = 0;
  Pose rest;
};

struct Movement {
  std::string name;
  float seconds = 0;
  bool loops = false;
  // As many lists as the figure has bones. An empty one leaves its bone in the rest pose.
  std::vector<std::vector<Key>> keys;  // by bone
};

struct Figure {
  std::string name;
  std::string file;  // its full path
  Size size;
  std::vector<Bone> bones;  // parents first
  std::vector<Movement> movements;
  size_t keyCount = 0;
};

// Shared ownership lets skeletons keep their figure after the cache is cleared or the name is
// given to another one.
std::unordered_map<std::string, std::shared_ptr<const Figure>>& cache() {
  static std::unordered_map<std::string, std::shared_ptr<const Figure>> figures;
  return figures;
}

// --- from the file

int findBone(const Figure& figure, const std::string& name) {
  const auto found = std::ranges::find(figure.bones, name, &Bone::name);
  return found == figure.bones.end() ? -1 : static_cast<int>(found - figure.bones.begin());
}

// What isn't said stays as it was.
Pose readPose(JsonReader& json, const Pose& before) {
  Pose pose;
  pose.position = json.pair("position", before.position);
  pose.scale = json.pair("scale", before.scale);
  pose.rotation = json.number("rotation", before.rotation);
  pose.opacity = json.number("opacity", before.opacity, 0, 255);
  pose.visible = json.flag("visible", before.visible);
  pose.picture = json.text("picture", before.picture);
  if (pose.picture.size() > kLongestName) json.fail("the name of its picture is too long");
  return pose;
}

Easing readEasing(JsonReader& json, Easing fallback) {
  return static_cast<Easing>(
      json.choice("easing", {"linear", "in", "out", "inOut", "jump"}, static_cast<int>(fallback)));
}

void readBone(JsonReader& json, Figure& figure) {
  Bone bone;
  bone.name = json.text("name");
  if (bone.name.empty() || findBone(figure, bone.name) >= 0) return json.fail("a bone needs a name of its own");
  if (bone.name.size() > kLongestName) return json.fail("its name is too long");
  if (json.has("parent")) {
    // Only bones already read are searched, so a parent's index is lower than its child's. That
    // rules out circles and lets create find the parent's joint ready made.
    bone.parent = findBone(figure, json.text("parent"));
    if (bone.parent < 0) return json.fail(bone.name + ": its parent must stand above it");
    // A bone without a parent has depth 0, so a chain may hold 41 bones, with depths 0 to 40.
    bone.depth = figure.bones[static_cast<size_t>(bone.parent)].depth + 1;
    if (bone.depth > kDeepest) return json.fail("nested too deeply");
  }
  bone.anchor = json.pair("anchor", {0.5f, 0.5f});
  bone.z = json.integer("z", 0);
  bone.rest = readPose(json, {});
  figure.bones.push_back(std::move(bone));
}

std::vector<Key> readKeys(const JsonReader::Json& list, JsonReader& parent, const Bone& bone, Easing easing) {
  std::vector<Key> keys;
  if (!list.is_array()) parent.fail(bone.name + " must be a list of keys");
  for (size_t i = 0; i < list.size() && parent.ok(); ++i) {
    JsonReader json(list[i], parent, bone.name + " key " + std::to_string(i + 1));
    Key key;
    key.at = json.number("at", 0, 0);
    key.easing = readEasing(json, easing);
    // The first key fills its gaps from the rest pose, later ones from the key before, so each key
    // is a whole pose and playing needn't look further back.
    key.pose = readPose(json, keys.empty() ? bone.rest : keys.back().pose);
    // Equal times are allowed: two keys at the same moment change the pose at once, and the later
    // one in the list wins.
    if (!keys.empty() && key.at < keys.back().at) json.fail("keys must follow each other in time");
    keys.push_back(std::move(key));
  }
  return keys;
}

void readMovement(JsonReader& json, Figure& figure) {
  Movement movement;
  movement.name = json.text("name");
  movement.loops = json.flag("loop", false);
  movement.keys.resize(figure.bones.size());
  const Easing easing = readEasing(json, Easing::Linear);
  float last = 0;
  for (const auto& [name, list] : json.object("bones").items()) {
    const int bone = findBone(figure, name);
    if (bone < 0) return json.fail("there is no bone " + name.substr(0, 60));
    // Counted before the list is read, so that one too long is refused before its poses take up
    // memory.
    figure.keyCount += list.size();
    if (figure.keyCount > kMostKeys) return json.fail("there are too many keys");
    std::vector<Key>& keys = movement.keys[static_cast<size_t>(bone)];
    keys = readKeys(list, json, figure.bones[static_cast<size_t>(bone)], easing);
    if (!keys.empty()) last = std::max(last, keys.back().at);
  }
  // Without a length of its own the movement ends at its latest key: bones ending at 0.8 and 1.5
  // give 1.5. With no keys it lasts 0 seconds.
  movement.seconds = json.number("seconds", last, 0);
  figure.movements.push_back(std::move(movement));
}

std::shared_ptr<const Figure> readFigure(const std::string& file) {
  const std::optional<JsonReader::Json> json = JsonReader::readFile(file, "skeleton");
  if (!json) return nullptr;
  auto figure = std::make_shared<Figure>();
  JsonReader reader(*json, "skeleton", file);
  figure->name = reader.text("name");
  figure->file = files::fullPath(file);
  figure->size = reader.size("size", {});
  if (figure->name.empty()) reader.fail("it has no name");
  if (reader.list("bones").size() > kMostBones) reader.fail("it has too many bones");
  if (reader.list("movements").size() > kMostMovements) reader.fail("it has too many movements");
  for (const JsonReader::Json& each : reader.list("bones")) {
    if (!reader.ok()) break;
    JsonReader bone(each, reader, "bone " + std::to_string(figure->bones.size() + 1));
    readBone(bone, *figure);
  }
  // Movements come after all bones, because they look bones up by name and make one key list for
  // each.
  for (const JsonReader::Json& each : reader.list("movements")) {
    if (!reader.ok()) break;
    JsonReader movement(each, reader, "movement " + std::to_string(figure->movements.size() + 1));
    readMovement(movement, *figure);
  }
  if (reader.logFailure()) return nullptr;
  return figure;
}

// --- between two keys

float ease(Easing easing, float t) {
  // For a t of 0.25, In gives 0.0625, Out 0.4375 and InOut 0.15625. Jump stays at 0, which holds
  // the earlier pose until the next key has come.
  switch (easing) {
    case Easing::Linear:
      break;
    case Easing::In:
      return t * t;
    case Easing::Out:
      return t * (2 - t);
    case Easing::InOut:
      return t * t * (3 - 2 * t);
    case Easing::Jump:
      return 0;
  }
  return t;
}

// The last key that has come, and how far it is to the next one.
std::pair<size_t, float> placeAt(const std::vector<Key>& keys, float seconds) {
  // Finds the first key later than the given time, so the divisor below is above zero even where
  // keys share a time. With keys at 0, 1, 1 and 2, second 1 gives index 2 and share 0.
  const auto next = std::ranges::upper_bound(keys, seconds, {}, &Key::at);
  // Before its first key a bone already stands in that key's pose.
  if (next == keys.begin()) return {0, 0};
  const auto index = static_cast<size_t>(next - keys.begin()) - 1;
  if (next == keys.end()) return {index, 0};
  return {index, ease(next->easing, (seconds - keys[index].at) / (next->at - keys[index].at))};
}

// Visibility can't be mixed and is that of the key that has come. Rotation is mixed as a plain
// number: halfway from 350 to 10 is 180, not 0.
void apply(const Pose& from, const Pose& to, float share, Node& joint, Sprite& sprite) {
  const auto mix = [share](float a, float b) { return a + (b - a) * share; };
  joint.setPosition(mix(from.position.x, to.position.x), mix(from.position.y, to.position.y));
  joint.setScale(mix(from.scale.x, to.scale.x), mix(from.scale.y, to.scale.y));
  joint.setRotation(mix(from.rotation, to.rotation));
  sprite.setVisible(from.visible);
  sprite.setOpacity(static_cast<uint8_t>(std::lround(mix(from.opacity, to.opacity))));
}

}  // namespace

struct Skeleton::State {
  struct Part {
    Node* joint = nullptr;
    Sprite* sprite = nullptr;
    std::string picture;
  };

  std::shared_ptr<const Figure> figure;
  std::vector<Part> parts;  // by bone
  Callback<Event, const std::string&> listener;
  const Movement* movement = nullptr;  // of the figure
  float elapsed = 0;
  bool loops = false;
  bool playing = false;

  void show(size_t bone, const std::string& picture) {
    Part& part = parts[bone];
    if (part.picture == picture) return;
    // Noted even if the picture can't be shown, so a missing one is looked up and logged once and
    // not at every frame.
    part.picture = picture;
    if (picture.empty() || !showPicture(part.sprite, picture)) part.sprite->setFrame(nullptr);
  }
};

bool Skeleton::load(const std::string& picture, const std::string& sheet, const std::string& description) {
  if (!picture.empty() && !textures::get(picture)) return false;
  if (!sheet.empty() && !frames::load(sheet)) return false;
  const std::string file = files::fullPath(description);
  // The cache is keyed by the name inside the description, which isn't known before reading, so a
  // file already loaded is recognised by its full path.
  if (std::ranges::any_of(cache(), [&](const auto& entry) { return entry.second->file == file; })) return true;
  const std::shared_ptr<const Figure> figure = readFigure(description);
  if (!figure) return false;
  // A different file with the same figure name replaces the entry; skeletons made earlier keep the
  // old figure.
  cache()[figure->name] = figure;
  return true;
}

void Skeleton::clearCache() { cache().clear(); }

Skeleton* Skeleton::create(const std::string& name) {
  const auto found = cache().find(name);
  if (found == cache().end()) {
    logf("skeleton %s: nothing of that name is loaded", name.c_str());
    return nullptr;
  }
  auto* skeleton = new Skeleton;
  skeleton->autorelease();
  State& state = *skeleton->state_;
  state.figure = found->second;
  skeleton->setContentSize(state.figure->size);
  // Bones without a parent count their positions from the centre: in a figure of 200 by 100 their
  // origin is at (100, 50).
  Node* middle = Node::create();
  middle->setPosition(state.figure->size.width / 2, state.figure->size.height / 2);
  skeleton->addChild(middle);
  for (const Bone& bone : state.figure->bones) {
    // Child bones hang on the joint, not on the sprite. They follow its position, scale and
    // rotation, but hiding or fading the sprite leaves them as they are.
    State::Part part{Node::create(), Sprite::create(), {}};
    part.sprite->setAnchor(bone.anchor);
    part.joint->addChild(part.sprite);
    Node* parent = bone.parent < 0 ? middle : state.parts[static_cast<size_t>(bone.parent)].joint;
    parent->addChild(part.joint, bone.z);
    state.parts.push_back(std::move(part));
  }
  // No movement is set yet, so this puts every bone into its rest pose.
  skeleton->pose();
  return skeleton;
}

Skeleton::Skeleton() : state_(std::make_unique<State>()) { setAnchor({0.5f, 0.5f}); }

// Defined here because the unique_ptr needs the complete State to delete it.
Skeleton::~Skeleton() = default;

void Skeleton::play(int movement, Loop loop) {
  const std::vector<Movement>& movements = state_->figure->movements;
  if (movement < 0 || movement >= static_cast<int>(movements.size())) {
    logf("skeleton %s: there is no movement %d", state_->figure->name.c_str(), movement);
    return;
  }
  // The listener may let go of the skeleton; this keeps it alive until the call is over.
  const Ptr<Skeleton> self(this);
  // Points into the figure, which the state holds on to, so clearing the cache doesn't leave it
  // dangling.
  state_->movement = &movements[static_cast<size_t>(movement)];
  state_->loops = loop == Loop::Forever || (loop == Loop::AsDescribed && state_->movement->loops);
  // Playing the movement that already runs starts it over.
  state_->elapsed = 0;
  state_->playing = true;
  pose();
  state_->listener(Event::Start, state_->movement->name);
}

bool Skeleton::play(const std::string& movement, Loop loop) {
  const std::vector<Movement>& movements = state_->figure->movements;
  const auto found = std::ranges::find(movements, movement, &Movement::name);
  if (found == movements.end()) {
    logf("skeleton %s: there is no movement %s", state_->figure->name.c_str(), movement.c_str());
    return false;
  }
  play(static_cast<int>(found - movements.begin()), loop);
  return true;
}

// Sends no event and leaves the bones where they are. Playing again begins at the start.
void Skeleton::stop() { state_->playing = false; }

bool Skeleton::isPlaying() const { return state_->playing; }

// Tells what the description says, whatever Loop was given to play.
bool Skeleton::isMovementLooping(const std::string& movement) const {
  const std::vector<Movement>& movements = state_->figure->movements;
  const auto found = std::ranges::find(movements, movement, &Movement::name);
  return found != movements.end() && found->loops;
}

void Skeleton::setListener(Callback<Event, const std::string&> listener) { state_->listener = std::move(listener); }

// While a movement plays, each update sets the joint's position, scale and rotation anew, so
// changes made to those from outside don't last.
Node* Skeleton::getBone(const std::string& name) const {
  const int bone = findBone(*state_->figure, name);
  return bone < 0 ? nullptr : state_->parts[static_cast<size_t>(bone)].joint;
}

void Skeleton::onEnter() {
  Node::onEnter();
  scheduleUpdate();
}

void Skeleton::update(float seconds) {
  if (!state_->playing) return;
  const Ptr<Skeleton> self(this);
  const Movement& movement = *state_->movement;
  state_->elapsed += seconds;
  if (state_->elapsed < movement.seconds) return pose();
  if (state_->loops) {
    // Carries the overshoot into the next round: 1.05 seconds of a 1 second movement go on at
    // 0.05. A frame that spans several rounds still reports one. A length of 0 would make fmod
    // return NaN.
    state_->elapsed = movement.seconds > 0 ? std::fmod(state_->elapsed, movement.seconds) : 0;
    pose();
    state_->listener(Event::LoopComplete, movement.name);
    return;
  }
  state_->elapsed = movement.seconds;
  // Cleared before the listener is called, so that a movement it starts from there keeps playing.
  state_->playing = false;
  pose();
  state_->listener(Event::Complete, movement.name);
}

void Skeleton::pose() {
  for (size_t i = 0; i < state_->parts.size(); ++i) {
    const Pose& rest = state_->figure->bones[i].rest;
    Node& joint = *state_->parts[i].joint;
    Sprite& sprite = *state_->parts[i].sprite;
    // A bone the movement has no keys for goes back to rest, so nothing lingers from the movement
    // before.
    if (!state_->movement || state_->movement->keys[i].empty()) {
      state_->show(i, rest.picture);
      apply(rest, rest, 0, joint, sprite);
      continue;
    }
    const std::vector<Key>& keys = state_->movement->keys[i];
    const auto [index, share] = placeAt(keys, state_->elapsed);
    const Pose& from = keys[index].pose;
    state_->show(i, from.picture);
    // At the last key both poses are the same one, and the share is 0.
    apply(from, keys[std::min(index + 1, keys.size() - 1)].pose, share, joint, sprite);
  }
}

}  // namespace engine
