// The library's whole life as the app's Java side sees it: started by the renderer, left, come back to, ended.
#include <chrono>
#include <future>
#include <memory>
#include <thread>

#include "engine/base/Clock.h"
#include "engine/platform/Application.h"
#include "module/login/QNLoginController.h"
#include "support/GameTest.h"
#include "support/MidLoad.h"

using namespace engine;

extern "C" {
// The C linkage keeps these names unmangled, so the addresses taken in registerRenderer() meet the
// library's definitions at link time.
JNIEXPORT void JNICALL Java_engine_Renderer_start(JNIEnv*, jclass, jint, jint);
JNIEXPORT void JNICALL Java_engine_Renderer_pause(JNIEnv*, jclass);
JNIEXPORT void JNICALL Java_engine_Renderer_resume(JNIEnv*, jclass);
JNIEXPORT jboolean JNICALL Java_engine_Renderer_open(JNIEnv*, jclass, jint, jint, jboolean);
JNIEXPORT void JNICALL Java_engine_Renderer_end(JNIEnv*, jclass, jstring);
int SDL_main(int, char**);
}

namespace {

constexpr const char* kRenderer = "engine/Renderer";

// The game runs by itself on the test's thread; `player` plays from another and asks between two frames.
class Life : public GameTest {
 protected:
  // The natives are registered before a test body runs, because play() and tell() call them
  // through the Java class.
  Life() : GameTest({1280, 720}, false) {
    clock::reset();
    registerRenderer();
  }

  // start holds this thread until the game is over, so the player's thread has to be running
  // first. A player that neither ends the game nor has it ended otherwise leaves play() waiting in
  // start.
  void play(const std::function<void()>& player) {
    ASSERT_EQ(java::callBool(kRenderer, "open", "(IIZ)Z", {1280, 720, true}), true);
    std::thread thread(player);
    EXPECT_TRUE(java::callVoid(kRenderer, "start", "(II)V", {1280, 720}));
    thread.join();
    // Looked at only after the join, when neither thread uses the game any more.
    EXPECT_FALSE(Application::get());
    EXPECT_FALSE(QNGlobal::model());
    EXPECT_FALSE(window::isOpen());
  }

  static void tell(const char* method) { EXPECT_TRUE(java::callVoid(kRenderer, method, "()V")) << method; }
  static void end() { EXPECT_TRUE(java::callVoid(kRenderer, "end", "(Ljava/lang/String;)V", {""})); }

  // False also when the game has gone.
  static bool ask(const std::function<bool()>& question) {
    // Shared, because the question may still run after the wait below has given up. The local copy
    // also keeps the promise alive when the call is dropped unasked, so that this shows as a
    // timeout and not as a broken promise.
    auto answer = std::make_shared<std::promise<bool>>();
    std::future<bool> future = answer->get_future();
    Director::get().callOnMainThread([answer, question] { answer->set_value(question()); });
    return future.wait_for(std::chrono::seconds(20)) == std::future_status::ready && future.get();
  }
  // The deadline is looked at only after a failed question, and a question may itself take 20
  // seconds. With a game that has gone the answer can therefore take about 40 seconds.
  static bool waitUntil(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!ask(condition)) {
      if (std::chrono::steady_clock::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
  }

  static bool isAtLogin() { return screen<QNLoginController>() && audio::isMusicPlaying(); }
  // Not the exact opposite of isAwake(): when only the animation or only the music has stopped,
  // both are false.
  static bool isResting() { return !Director::get().isAnimating() && !audio::isMusicPlaying(); }
  static bool isAwake() { return Director::get().isAnimating() && audio::isMusicPlaying(); }

 private:
  static void registerRenderer() {
    JavaVM* machine = nullptr;
    jsize count = 0;
    // Looked up at run time among the libraries already loaded. The result is null when no Java
    // machine is there, which the check below tests before the call.
    const auto find = reinterpret_cast<jint (*)(JavaVM**, jsize, jsize*)>(dlsym(RTLD_DEFAULT, "JNI_GetCreatedJavaVMs"));
    ASSERT_TRUE(find && find(&machine, 1, &count) == JNI_OK && count == 1);
    void* env = nullptr;
    // Gives JNI_OK only on a thread that is attached to the machine, and the pointer is good for
    // this thread alone.
    ASSERT_EQ(machine->GetEnv(&env, JNI_VERSION_1_4), JNI_OK);
    const auto method = [](const char* name, const char* signature, auto* function) {
      return JNINativeMethod{const_cast<char*>(name), const_cast<char*>(signature), reinterpret_cast<void*>(function)};
    };
    const JNINativeMethod methods[] = {
        method("start", "(II)V", &Java_engine_Renderer_start),
        method("pause", "()V", &Java_engine_Renderer_pause),
        method("resume", "()V", &Java_engine_Renderer_resume),
        method("open", "(IIZ)Z", &Java_engine_Renderer_open),
        method("end", "(Ljava/lang/String;)V", &Java_engine_Renderer_end),
    };
    JNIEnv* java = static_cast<JNIEnv*>(env);
    ASSERT_EQ(java->RegisterNatives(java->FindClass(kRenderer), methods, std::size(methods)), JNI_OK);
  }
};

TEST_F(Life, RestsInTheBackground) {
  play([] {
    EXPECT_TRUE(waitUntil(isAtLogin));

    // The surface was made anew: the running game keeps its state.
    const Application* const application = Application::get();
    // Comes from the player's thread while the first start is still running. It has to return
    // without a second game, and the window stays 1280 wide although 640 is passed.
    EXPECT_TRUE(java::callVoid(kRenderer, "start", "(II)V", {640, 480}));
    EXPECT_EQ(Application::get(), application);
    EXPECT_TRUE(ask([] { return isAtLogin() && Director::get().getWindowSize().width == 1280; }));

    tell("pause");
    EXPECT_TRUE(ask(isResting));
    tell("resume");
    EXPECT_TRUE(ask(isAwake));

    // The channel's own login is in front, and the game goes on behind it.
    ask([] { return QNGlobal::model()->sdkLoginRunning = true; });
    // The same call that stopped animation and music above must leave both alone now that
    // sdkLoginRunning is set.
    tell("pause");
    EXPECT_TRUE(ask(isAwake));
    tell("resume");
    EXPECT_TRUE(ask(isAwake));
    end();
  });
}

// The player waits for nothing, so its end may even come before start has got going.
TEST_F(Life, EndsAtTheLogo) { play(end); }

// SDL's activity on a phone: a thread of its own for each start, the next one often in the same process.
TEST_F(Life, BeginsAndEndsWithThePhonesActivity) {
  // SDL_main gets no size from Java, so the window's options are set here. The size is checked
  // below.
  window::setOptions({{1600, 720}, true, "Quen"});
  for (int start = 0; start < 2; ++start) {
    std::thread activity([] { EXPECT_EQ(SDL_main(0, nullptr), 0); });
    // The second SDL_main must not come before the first game stands, or it would become the game
    // itself and block this thread.
    EXPECT_TRUE(waitUntil([] { return Director::get().getRunningScene() != nullptr; }));
    EXPECT_EQ(SDL_main(0, nullptr), 0);  // one game is enough
    EXPECT_TRUE(ask([] { return Application::get() && Director::get().getWindowSize() == Size{1600, 720}; }));
    end();
    activity.join();
    EXPECT_FALSE(Application::get());
    EXPECT_FALSE(window::isOpen());
  }
}

TEST_F(Life, EndsWhileTablesLoad) {
  // Queued before there is a game, to be run by its main thread. The player does nothing, so
  // play() returns only if the game ends without it.
  Director::get().callOnMainThread(MidLoad::begin);
  play([] {});
  // Without this the test would also pass if the load had never been reached.
  EXPECT_GT(MidLoad::steps, 0);
}

}  // namespace
