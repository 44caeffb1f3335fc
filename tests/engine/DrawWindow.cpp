#include <SDL.h>

#include <chrono>

#include "engine/platform/Application.h"
#include "engine/ui/EditBox.h"
#include "support/EngineTest.h"
#include "support/Pictures.h"

using namespace engine;

namespace {

// Writes down what reaches it.
struct Witness : Layer {
  Witness() {
    setTouchEnabled(true);
    setKeysEnabled(true);
  }
  bool onTouchBegan(const Touch& touch) override { return add("down", touch); }
  void onTouchMoved(const Touch& touch) override { add("move", touch); }
  void onTouchEnded(const Touch& touch) override { add("up", touch); }
  void onTouchCancelled(const Touch& touch) override { add("cancel", touch); }
  void onBackKey() override { events += "back "; }

  bool add(const std::string& what, const Touch& touch) {
    events += what + std::to_string(touch.id) + "(" + std::to_string(static_cast<int>(touch.location.x)) + "," +
              std::to_string(static_cast<int>(touch.location.y)) + ") ";
    return true;
  }
  std::string events;
};

class DrawWindow : public EngineTest {
 protected:
  DrawWindow() : surface_({200, 100}) {
    Scene* scene = runEmptyScene();
    witness_ = make<Witness>();
    scene->addChild(witness_);
  }

  void push(SDL_Event event) {
    SDL_PushEvent(&event);
    window::pollEvents();
    step();
  }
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
  static SDL_Event finger(Uint32 type, SDL_FingerID id, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = id;
    event.tfinger.x = x;
    event.tfinger.y = y;
    return event;
  }
  static SDL_Event key(SDL_Keycode code) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = code;
    return event;
  }

  Surface surface_;
  Witness* witness_ = nullptr;
};

// Ends the game after so many frames.
struct ShortGame : Application {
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
  push(mouse(SDL_MOUSEMOTION, 5, 5));  // nothing is down
  push(mouse(SDL_MOUSEBUTTONDOWN, 50, 20));
  push(finger(SDL_FINGERDOWN, 77, 0.5f, 0.5f));
  push(mouse(SDL_MOUSEMOTION, 60, 20));
  push(mouse(SDL_MOUSEBUTTONUP, 60, 20));
  push(finger(SDL_FINGERUP, 77, 0.5f, 0.25f));
  push(key(SDLK_AC_BACK));
  push(key(SDLK_ESCAPE));
  EXPECT_EQ(witness_->events, "down0(50,80) down1(100,50) move0(60,80) up0(60,80) up1(100,75) back back ");
}

TEST_F(DrawWindow, TypesIntoTheOpenEditBoxWhichTheBackKeyCloses) {
  ASSERT_TRUE(surface_.isOpen());
  EditBox* box = EditBox::create({100, 30});
  witness_->addChild(box);
  box->open();
  window::pollEvents();
  EXPECT_TRUE(SDL_IsTextInputActive());
  SDL_Event text{};
  text.type = SDL_TEXTINPUT;
  SDL_strlcpy(text.text.text, "汉字a", sizeof(text.text.text));
  push(text);
  push(key(SDLK_BACKSPACE));
  EXPECT_EQ(box->getText(), "汉字");
  push(key(SDLK_ESCAPE));
  EXPECT_FALSE(box->isOpen());
  EXPECT_EQ(witness_->events, "");
}

TEST_F(DrawWindow, LeavingTheAppCancelsTouchesAndClosingItEnds) {
  ASSERT_TRUE(surface_.isOpen());
  ShortGame game(1);
  push(mouse(SDL_MOUSEBUTTONDOWN, 50, 20));
  SDL_Event event{};
  event.type = SDL_APP_WILLENTERBACKGROUND;
  push(event);
  event.type = SDL_APP_DIDENTERFOREGROUND;
  push(event);
  EXPECT_EQ(game.events, "away back ");
  EXPECT_EQ(witness_->events, "down0(50,80) cancel0(50,80) ");
  event.type = SDL_QUIT;
  push(event);
  EXPECT_TRUE(Director::get().hasEnded());
}

TEST_F(DrawWindow, TheLoopTellsTheTimeThatPassed) {
  ShortGame game(30);
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(game.run(), 0);
  const double passed = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  EXPECT_GE(passed, 29.0 / 60);
  EXPECT_LE(game.seconds, passed);
  EXPECT_GE(game.seconds, 28.0 / 60);
  EXPECT_FALSE(window::isOpen());
  ShortGame broken(0);
  EXPECT_NE(broken.run(), 0);
}
