// The way into the library from Java: what the app's renderer (the Java class engine.Renderer) and SDL's activity call.

#include <jni.h>

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/platform/Application.h"
#include "engine/scene/Director.h"
#include "engine/services/Files.h"
#include "engine/services/Java.h"
#include "main/QNApplication.h"

using engine::Director;

namespace {

// Runs the game and comes back when it has ended. When the surface was only made anew, the running game keeps its
// state.
int runGame(std::optional<engine::Size> surface = {}) {
  if (engine::Application::get()) return 0;
  if (surface) Director::get().setWindowSize(*surface);
  const auto application = std::make_unique<QNApplication>();
  return application->run();
}

}  // namespace

extern "C" {

JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* machine, void* /*reserved*/) {
  engine::java::setVirtualMachine(machine);
  return JNI_VERSION_1_4;
}

// The surface exists.
JNIEXPORT void JNICALL Java_engine_Renderer_start(JNIEnv* /*env*/, jclass /*caller*/, jint width, jint height) {
  runGame(engine::Size{static_cast<float>(width), static_cast<float>(height)});
}

// On a phone SDL's activity has made the surface, and looks for this name. The game asks SDL how large it is.
JNIEXPORT int SDL_main(int /*count*/, char** /*arguments*/) { return runGame(); }

// The app goes to the background and comes back. Any thread.
JNIEXPORT void JNICALL Java_engine_Renderer_pause(JNIEnv* /*env*/, jclass /*caller*/) {
  Director::get().callOnMainThread(engine::window::goToBackground);
}
JNIEXPORT void JNICALL Java_engine_Renderer_resume(JNIEnv* /*env*/, jclass /*caller*/) {
  Director::get().callOnMainThread(engine::window::comeToForeground);
}

// Where the app's own resources are, the first folder first, and where the player's files go.
JNIEXPORT void JNICALL Java_engine_Renderer_setFolders(JNIEnv* env, jclass /*caller*/, jobjectArray resources,
                                                       jstring writable) {
  std::vector<std::string> paths;
  for (jsize i = 0; i < env->GetArrayLength(resources); ++i) {
    const jobject path = env->GetObjectArrayElement(resources, i);
    paths.push_back(engine::java::toText(env, path));
    env->DeleteLocalRef(path);
  }
  engine::files::setSearchPaths(std::move(paths));
  engine::files::setWritablePath(engine::java::toText(env, writable));
}

// --- for a desktop, where no phone hands out a surface

// Opens the game's window, or the same surface with nothing to see. False when there is no display.
JNIEXPORT jboolean JNICALL Java_engine_Renderer_open(JNIEnv* /*env*/, jclass /*caller*/, jint width, jint height,
                                                     jboolean offscreen) {
  engine::window::Options options;
  options.size = {static_cast<float>(width), static_cast<float>(height)};
  options.offscreen = offscreen == JNI_TRUE;
  options.title = "Quen";
  engine::window::setOptions(options);
  return engine::window::open() ? JNI_TRUE : JNI_FALSE;
}

JNIEXPORT jint JNICALL Java_engine_Renderer_getWidth(JNIEnv* /*env*/, jclass /*caller*/) {
  return static_cast<jint>(Director::get().getWindowSize().width);
}

JNIEXPORT jint JNICALL Java_engine_Renderer_getHeight(JNIEnv* /*env*/, jclass /*caller*/) {
  return static_cast<jint>(Director::get().getWindowSize().height);
}

// Ends the game after the frame that is running; with a file name, saves a picture of the last one first. Any thread.
JNIEXPORT void JNICALL Java_engine_Renderer_end(JNIEnv* env, jclass /*caller*/, jstring picture) {
  Director::get().callOnMainThread([file = engine::java::toText(env, picture)] {
    if (!file.empty() && !engine::window::saveScreenshot(file)) engine::logf("can't save %s", file.c_str());
    Director::get().end();
  });
}

}  // extern "C"
