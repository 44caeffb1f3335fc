/*
 * Feeds SDL events into the window and checks what arrives at layers, edit boxes and the
 * application. Most tests queue an event, let the window poll it and run a frame, then compare a
 * text in which a witness layer has noted each touch and back key in order. SDL counts y downwards
 * and the engine upwards, so expected places are mirrored in the height of the surface. Text input
 * follows the open edit box at the next poll, not at once, which makes the number of polls part of
 * what is tested. The last tests cover a lost context, resizing, short memory and the main loop.
 */
#include <SDL.h>

#include <chrono>
#include <iterator>

#include "engine/draw/Label.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/platform/Application.h"
#include "engine/ui/EditBox.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

// Writes down what reaches it.
struct Witness : Layer {
  // Without these two switches the layer would be passed over, and the text would stay empty.
  Witness() {
    setTouchEnabled(true);
    setKeysEnabled(true);
  }
  bool onTouchBegan(const Touch& touch) override { return add("down", touch); }
  void onTouchMoved(const Touch& touch) override { add("move", touch); }
  void onTouchEnded(const Touch& touch) override { add("up", touch); }
  void onTouchCancelled(const Touch& touch) override { add("cancel", touch); }
  void onBackKey() override { events += "back "; }

  // Notes one event as in "down0(50,80) ", with the place cut to whole numbers. The result is true
  // so that onTouchBegan claims the touch and its later events come here too.
  bool add(const std::string& what, const Touch& touch) {
    events += what + std::to_string(touch.id) + "(" + std::to_string(static_cast<int>(touch.location.x)) + "," +
              std::to_string(static_cast<int>(touch.location.y)) + ") ";
    return true;
  }
  std::string events;
};

class DrawWindow : public EngineTest {
 protected:
  // The surface opens first, since the scene that is made next takes its size from the window.
  DrawWindow() : surface_({200, 100}) {
    Scene* scene = runEmptyScene();
    witness_ = make<Witness>();
    scene->addChild(witness_);
  }

  void push(Uint32 type) {
    SDL_Event event{};
    event.type = type;
    push(event);
  }
  // Gives each event a poll and a frame of its own. Tests about events that arrive together fill
  // the queue themselves.
  void push(SDL_Event event) {
    SDL_PushEvent(&event);
    window::pollEvents();
    step();
  }
  // SDL_Event is a union in which motion and button lie at different layouts, so the type decides
  // which member may be filled. Places are in pixels.
  static SDL_Event mouse(Uint32 type, int x, int y) {
    SDL_Event event{};
    event.type = type;
    if (type == SDL_MOUSEMOTION) {
      event.motion.x = x;
      event.motion.y = y;
    } else {
      event.button.button = SDL_BUTTON_LEFT;
      event.button.x = x;
      event.button.y = y;
    }
    return event;
  }
  // Unlike those of the mouse, these places are fractions of the window: (0.5, 0.25) in 200 × 100
  // arrives as (100, 75).
  static SDL_Event finger(Uint32 type, SDL_FingerID id, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = id;
    event.tfinger.x = x;
    event.tfinger.y = y;
    return event;
  }
  static SDL_Event key(SDL_Keycode code, bool isHeld = false) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = code;
    event.key.repeat = isHeld;
    return event;
  }
  static SDL_Event text(const char* typed) {
    SDL_Event event{};
    event.type = SDL_TEXTINPUT;
    // Cuts a text that is too long for the event and always ends it with a zero.
    SDL_strlcpy(event.text.text, typed, sizeof(event.text.text));
    return event;
  }

  Surface surface_;
  Witness* witness_ = nullptr;
};

// Ends the game after so many frames.
struct ShortGame : Application {
  // With 0 frames onLaunch reports failure, which is how a test gets a game that doesn't start.
  explicit ShortGame(int frames) : framesLeft(frames) {}
  bool onLaunch() override {
    auto* scene = make<Counting>();
    scene->game = this;
    scene->scheduleUpdate();
    Director::get().runScene(scene);
    return framesLeft > 0;
  }
  void onBackground() override { events += "away "; }
  void onForeground() override { events += "back "; }

  // Adds up the time each update is told and ends the director from within the last one, so the
  // sum can be compared with a clock outside.
  struct Counting : Scene {
    void update(float passed) override {
      game->seconds += static_cast<double>(passed);
      if (--game->framesLeft <= 0) Director::get().end();
    }
    ShortGame* game = nullptr;
  };
  int framesLeft;
  double seconds = 0;
  std::string events;
};

}  // namespace

TEST_F(DrawWindow, DeliversMouseFingersAndKeys) {
  ASSERT_TRUE(surface_.isOpen());
  EXPECT_TRUE(SDL_GetHintBoolean(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, SDL_FALSE));  // else no back key arrives
  push(mouse(SDL_MOUSEMOTION, 5, 5));                                             // nothing is down
  push(mouse(SDL_MOUSEBUTTONDOWN, 50, 20));
  push(finger(SDL_FINGERDOWN, 77, 0.5f, 0.5f));
  push(mouse(SDL_MOUSEMOTION, 60, 20));
  push(mouse(SDL_MOUSEBUTTONUP, 60, 20));
  push(finger(SDL_FINGERUP, 77, 0.5f, 0.25f));
  push(key(SDLK_AC_BACK));
  push(key(SDLK_AC_BACK, true));
  push(key(SDLK_ESCAPE));
  // The mouse holds touch 0 while the finger is down, so SDL's finger 77 becomes touch 1. Places
  // are mirrored: mouse y 20 gives 80. Three key events make two "back", because the repeat of a
  // held key doesn't count.
  EXPECT_EQ(witness_->events, "down0(50,80) down1(100,50) move0(60,80) up0(60,80) up1(100,75) back back ");
}

TEST_F(DrawWindow, ATouchThatTheSystemTakesIsNoTap) {
  ASSERT_TRUE(surface_.isOpen());
  push(finger(SDL_FINGERDOWN, 1, 0.5f, 0.5f));
  SDL_Event taken = finger(SDL_FINGERUP, 1, 0.5f, 0.5f);
  // A negative pressure on the lifted finger marks a touch that the system has taken, and turns
  // the end into a cancel.
  taken.tfinger.pressure = -1;
  push(taken);
  // The same finger comes again with an ordinary end, to show that nothing of the cancelled touch
  // is left: it gets number 0 once more.
  push(finger(SDL_FINGERDOWN, 1, 0.5f, 0.5f));
  push(finger(SDL_FINGERUP, 1, 0.5f, 0.5f));
  EXPECT_EQ(witness_->events, "down0(100,50) cancel0(100,50) down0(100,50) up0(100,50) ");
}

TEST_F(DrawWindow, TypesIntoTheOpenEditBoxWhichTheBackKeyCloses) {
  ASSERT_TRUE(surface_.isOpen());
  EditBox* box = EditBox::create({100, 30});
  witness_->addChild(box);
  box->open();
  // open() alone doesn't start SDL's text input; the next poll does.
  window::pollEvents();
  EXPECT_TRUE(SDL_IsTextInputActive());
  push(text("汉字abc"));
  push(key(SDLK_BACKSPACE));
  // Held repeats count here, unlike those of the back key. Three deletions take exactly "abc"; the
  // two characters left take three bytes each, so deleting must go by characters.
  for (int i = 0; i < 2; ++i) push(key(SDLK_BACKSPACE, true));
  EXPECT_EQ(box->getText(), "汉字");
  push(key(SDLK_ESCAPE));
  EXPECT_FALSE(box->isOpen());
  // The key that closes the box is used up by that and must not reach the layer as well.
  EXPECT_EQ(witness_->events, "");
}

TEST_F(DrawWindow, ASwipeBackThatHasClosedAnEditBoxDoesNothingMore) {
  ASSERT_TRUE(surface_.isOpen());
  EditBox* box = EditBox::create({100, 30});
  witness_->addChild(box);
  const auto at = [this](Uint32 time, SDL_Event event) {
    event.common.timestamp = time;
    // SDL_PushEvent would overwrite the timestamp with the current time. Adding the event directly
    // keeps the one given here.
    SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0);
    window::pollEvents();
    step();
  };
  SDL_Event taken = finger(SDL_FINGERUP, 1, 0.99f, 0.5f);
  taken.tfinger.pressure = -1;
  // The finger comes down at 1000 and is taken at 1200; when it lifts, the back key comes, for some a second time.
  const struct {
    bool isEditing;
    float x;
    std::vector<Uint32> keys;
    std::string heard;
  } cases[] = {
      {true, 0.99f, {1500}, ""},  // the finger has closed the box
      {true, 0.99f, {1500, 1800}, "back "},
      {true, 0.99f, {9000}, ""},
      {true, 0.1f, {1500}, ""},  // the finger was on the box: the key closes it
      {true, 0.1f, {1500, 1800}, "back "},
      {true, 0.99f, {}, ""},  // back in again: the next one is a swipe of its own
      {false, 0.99f, {1500}, "back "},
  };
  for (const auto& [isEditing, x, keys, heard] : cases) {
    SCOPED_TRACE(testing::PrintToString(keys) + (isEditing ? " while editing, at " : " at ") + std::to_string(x));
    if (isEditing) box->open();
    window::pollEvents();
    at(1000, finger(SDL_FINGERDOWN, 1, x, 0.9f));
    at(1200, taken);
    // Forgets the touch itself, which the layer may have noted, so that just the keys are
    // compared.
    witness_->events.clear();
    for (const Uint32 time : keys) at(time, key(SDLK_AC_BACK));
    EXPECT_EQ(witness_->events, heard);
    EXPECT_FALSE(EditBox::getOpened());
  }
}

TEST_F(DrawWindow, APastedLineIsThereBeforeItsReturnKey) {
  ASSERT_TRUE(surface_.isOpen());
  struct Reader : Layer, EditEvents {
    void onEditReturn(EditBox* box) override { lines += box->getText() + ";"; }
    std::string lines;
  };
  Reader* reader = make<Reader>();
  witness_->addChild(reader);
  EditBox* box = EditBox::create({100, 30});
  reader->addChild(box);
  box->setEvents(reader);
  box->open();
  // The return key stands before the texts that belong to the line, so it has to wait until these
  // are in the box. The line break within the last text must not end up in the box either.
  SDL_Event line[] = {key(SDLK_a), key(SDLK_RETURN), text("礼包a"), text("b\n")};
  // All four events are in the queue before the poll, since their order within one poll is what
  // matters.
  SDL_PeepEvents(line, std::size(line), SDL_ADDEVENT, 0, 0);
  window::pollEvents();
  EXPECT_EQ(reader->lines, "礼包ab;");
  box->open();
  window::pollEvents();
  // Nothing of the earlier return may be left over to close the box when it opens again.
  EXPECT_TRUE(box->isOpen());
}

TEST_F(DrawWindow, EachBoxHasATextInputOfItsOwn) {
  ASSERT_TRUE(surface_.isOpen());
  EditBox* boxes[] = {EditBox::create({100, 30}), EditBox::create({100, 30})};
  for (EditBox* box : boxes) witness_->addChild(box);
  boxes[1]->setPosition(100, 50);
  boxes[0]->open();
  window::pollEvents();
  EXPECT_TRUE(SDL_IsTextInputActive());
  boxes[1]->open();
  window::pollEvents();
  // Changing boxes takes two polls: the first ends the text input of the old box, the second
  // starts one for the new box. A single input running on would carry its state from one box to
  // the other.
  EXPECT_FALSE(SDL_IsTextInputActive());
  window::pollEvents();
  EXPECT_TRUE(SDL_IsTextInputActive());
  EXPECT_TRUE(boxes[1]->isOpen());

  // SDL isn't told when the keyboard goes by its own arrow. Once it is asked for again, this is on again, too.
  SDL_EventState(SDL_TEXTEDITING, SDL_DISABLE);
  // Starting text input makes SDL enable this kind of event again. Switched off by hand, it shows
  // whether a start was asked for: not when the finger goes down on the open box, but when it
  // lifts.
  push(finger(SDL_FINGERDOWN, 1, 0.5f, 0.5f));
  EXPECT_EQ(SDL_GetEventState(SDL_TEXTEDITING), SDL_DISABLE);
  push(finger(SDL_FINGERUP, 1, 0.5f, 0.5f));
  EXPECT_EQ(SDL_GetEventState(SDL_TEXTEDITING), SDL_ENABLE);
  EXPECT_TRUE(boxes[1]->isOpen());
}

TEST_F(DrawWindow, AKeyboardThatIsPutAwayClosesItsBox) {
  ASSERT_TRUE(surface_.isOpen());
  // As in a form, where the end of one box opens the next.
  struct Form : Layer, EditEvents {
    void onEditEnded(EditBox*) override { next->open(); }
    EditBox* next = nullptr;
  };
  Form* form = make<Form>();
  witness_->addChild(form);
  EditBox* first = EditBox::create({100, 30});
  form->next = EditBox::create({100, 30});
  for (EditBox* box : {first, form->next}) form->addChild(box);
  first->setEvents(form);

  first->open();
  window::pollEvents();
  SDL_StopTextInput();  // as SDL does it when the phone's back key puts the keyboard away
  window::pollEvents();
  EXPECT_FALSE(first->isOpen());
  // Closing the first box opens the next from its callback, within the same poll. The stop that
  // closed the first must not be taken as meant for the second.
  EXPECT_TRUE(form->next->isOpen());
  EXPECT_TRUE(SDL_IsTextInputActive());
  // Going to the background and back is no sign that the keyboard was put away.
  push(SDL_APP_WILLENTERBACKGROUND);
  push(SDL_APP_DIDENTERFOREGROUND);
  EXPECT_TRUE(form->next->isOpen());

  // Where the key comes through as well, it has done its work.
  SDL_StopTextInput();
  // The stopped input and the key stand for one press, so they close the box once, and the layer
  // hears no back key.
  push(key(SDLK_AC_BACK));
  EXPECT_FALSE(EditBox::getOpened());
  EXPECT_FALSE(SDL_IsTextInputActive());
  EXPECT_EQ(witness_->events, "");
}

TEST_F(DrawWindow, ShowsTheSamePictureInANewContext) {
  ASSERT_TRUE(surface_.isOpen());
  Image drawn{2, 2, {}};
  // Every fourth byte is an opaque alpha; the others rise by 15 up to 210, so the four pixels all
  // differ.
  for (int i = 0; i < 16; ++i) drawn.pixels.push_back(static_cast<uint8_t>(i % 4 == 3 ? 255 : 15 * i));
  Sprite* sprite = Sprite::createWithTexture(Texture::create(drawn));
  Label* label = Label::create("汉字", "Arial", 30);
  sprite->setScale(20);
  sprite->setPosition({50, 50});
  label->setPosition({140, 50});
  witness_->addChild(sprite);
  witness_->addChild(label);
  step();
  step();  // a text is sharp in its second frame
  const Image before = takePicture();

  const SDL_GLContext lost = SDL_GL_GetCurrentContext();
  // The new context is current from here on, so the old one can be deleted. Textures made in the
  // old one are gone, and the event below is what tells the engine.
  ASSERT_TRUE(SDL_GL_CreateContext(SDL_GL_GetCurrentWindow()));
  SDL_GL_DeleteContext(lost);
  push(SDL_RENDER_DEVICE_RESET);
  EXPECT_EQ(takePicture().pixels, before.pixels);
  // Guards against two equal but empty pictures: the sprite spans 30 to 70, and these points lie
  // in opposite pixels of it.
  EXPECT_NE(pixelAt(before, 45, 45), pixelAt(before, 55, 55));
  window::close();
  EXPECT_FALSE(SDL_GL_GetCurrentContext());
}

TEST_F(DrawWindow, FollowsTheSurfaceToAnotherSize) {
  ASSERT_TRUE(surface_.isOpen());
  SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 100, 80);
  window::pollEvents();
  EXPECT_EQ(Director::get().getWindowSize(), (Size{100, 80}));
  EXPECT_EQ(Scene::create()->getContentSize(), (Size{100, 80}));
  push(finger(SDL_FINGERDOWN, 1, 0.5f, 0.25f));
  push(mouse(SDL_MOUSEBUTTONDOWN, 50, 20));
  // Finger and mouse mean the same point: a quarter of 80 is 20 from the top, so 60 from the
  // bottom. With the old height both would be off.
  EXPECT_EQ(witness_->events, "down0(50,60) down1(50,60) ");
}

TEST_F(DrawWindow, DropsWhatNothingShowsWhenMemoryIsShort) {
  const Image dot{1, 1, {9, 9, 9, 255}};
  // Of the two dots, just this one has an owner besides the cache. The sheet's texture is kept by
  // its frame, whose name has to survive.
  const Ptr<Texture> held = textures::add("held", dot);
  textures::add("forgotten", dot);
  frames::add("dot", SpriteFrame::create(textures::add("sheet", dot), {0, 0, 1, 1}));
  step();  // until then the release pool holds them
  push(SDL_APP_LOWMEMORY);
  EXPECT_FALSE(textures::find("forgotten"));
  EXPECT_EQ(textures::find("held"), held.get());
  EXPECT_TRUE(frames::find("dot"));
}

TEST_F(DrawWindow, LeavingTheAppCancelsTouchesAndClosingItEnds) {
  ASSERT_TRUE(surface_.isOpen());
  // The game isn't run here; that it exists is enough for it to be told of leaving and coming
  // back.
  ShortGame game(1);
  push(mouse(SDL_MOUSEBUTTONDOWN, 50, 20));
  push(SDL_APP_WILLENTERBACKGROUND);
  push(SDL_APP_DIDENTERFOREGROUND);
  EXPECT_EQ(game.events, "away back ");
  // The cancel comes with leaving, since the finger's end may not be reported while the app is
  // away.
  EXPECT_EQ(witness_->events, "down0(50,80) cancel0(50,80) ");
  push(SDL_QUIT);
  EXPECT_TRUE(Director::get().hasEnded());
}

TEST_F(DrawWindow, TheLoopTellsTheTimeThatPassed) {
  ShortGame game(30);
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(game.run(), 0);
  const double passed = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  // Thirty frames have 29 gaps between them, each a sixtieth of a second.
  EXPECT_GE(passed, 29.0 / 60);
  // The time told must not exceed the real time, and may fall short of the 29 gaps by one.
  EXPECT_LE(game.seconds, passed);
  EXPECT_GE(game.seconds, 28.0 / 60);
  EXPECT_FALSE(window::isOpen());
  ShortGame broken(0);
  // A launch that fails has to show in the result of run().
  EXPECT_NE(broken.run(), 0);
}
