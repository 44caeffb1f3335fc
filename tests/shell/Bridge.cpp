// What the game learns from the app's Java side: from one that has everything, one that lacks it, one that answers
// null.
#include "module/jni/QNJni.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "module/payCharge/QNGoogleIabManager.h"
#include "support/JavaMachine.h"
#include "support/game/LogBook.h"

namespace {

// Calls the app's Java side through the native wrappers while the classes behind them are
// exchanged. `useShell` puts another class loader in place, and the same calls then meet a full, a
// bare or a silent shell. Test and Java side talk through system properties named `quen.*`. Those
// and the loader belong to the one machine of the process and outlive a test, so the fixture
// resets `quen.heard` at the start and brings the usual classes back at the end.
constexpr const char* kTextToText = "(Ljava/lang/String;)Ljava/lang/String;";

class Bridge : public testing::Test {
 protected:
  Bridge() {
    JavaMachine::start();
    JavaMachine::setProperty("quen.heard", "nothing");
  }
  ~Bridge() override { useShell(QUEN_SHELL_CLASSES); }

  // The app's classes come from this folder from now on. The practice shell's are those that the machine began with.
  static void useShell(const std::string& folder) {
    JavaVM* machine = nullptr;
    jsize count = 0;
    // Looked up in the running process, so the test need not be linked against the machine's
    // library.
    const auto find = reinterpret_cast<jint (*)(JavaVM**, jsize, jsize*)>(dlsym(RTLD_DEFAULT, "JNI_GetCreatedJavaVMs"));
    ASSERT_TRUE(find && find(&machine, 1, &count) == JNI_OK && count == 1);
    void* found = nullptr;
    // Succeeds only on a thread that is attached to the machine.
    ASSERT_EQ(machine->GetEnv(&found, JNI_VERSION_1_4), JNI_OK);
    JNIEnv* env = static_cast<JNIEnv*>(found);

    const jclass loaderClass = env->FindClass("java/net/URLClassLoader");
    jobject loader = nullptr;
    if (folder == QUEN_SHELL_CLASSES) {
      const jmethodID get = env->GetStaticMethodID(loaderClass, "getSystemClassLoader", "()Ljava/lang/ClassLoader;");
      loader = env->CallStaticObjectMethod(loaderClass, get);
    } else {
      const jclass url = env->FindClass("java/net/URL");
      // A URL class loader takes a place for a folder only if it ends with a slash; anything else
      // it opens as an archive. So `folder` has to end with one.
      const jobject place = env->NewObject(url, env->GetMethodID(url, "<init>", "(Ljava/lang/String;)V"),
                                           env->NewStringUTF(("file:" + folder).c_str()));
      const jmethodID create = env->GetMethodID(loaderClass, "<init>", "([Ljava/net/URL;Ljava/lang/ClassLoader;)V");
      // Without a parent the loader knows only its folder and the core classes. With the usual
      // parent, the practice shell would fill in for whatever the bare shell lacks.
      loader = env->NewObject(loaderClass, create, env->NewObjectArray(1, url, place), nullptr);
    }
    const jclass thread = env->FindClass("java/lang/Thread");
    const jobject current =
        env->CallStaticObjectMethod(thread, env->GetStaticMethodID(thread, "currentThread", "()Ljava/lang/Thread;"));
    // The loader is set for the current thread only, so the calls under test have to be made on
    // this one.
    env->CallVoidMethod(current, env->GetMethodID(thread, "setContextClassLoader", "(Ljava/lang/ClassLoader;)V"),
                        loader);
    ASSERT_FALSE(env->ExceptionCheck());
    engine::java::setVirtualMachine(machine);
  }

  // `System` is a core class and so can be reached whatever shell is in use. A failed call gives
  // "?", which cannot be mistaken for the "nothing" set by the fixture.
  static std::string heard() {
    return engine::java::callText("java/lang/System", "getProperty", kTextToText, {"quen.heard"}).value_or("?");
  }
};

TEST_F(Bridge, FactsOfTheDevice) {
  // One question with the answers expected from the three shells. A missing method and a null can
  // differ: the free space is "500" for the first and "0" for the second.
  struct Case {
    const char* name;
    std::function<std::string()> ask;
    std::string present;
    std::string missing;
    std::string null;
  };
  const std::string data = testing::TempDir() + "quen-bridge";
  const Case cases[] = {
      {"getSysPath", QNJni::getSysPath, data + "/system", "", ""},
      {"getTCardPath", QNJni::getTCardPath, data + "/card", "", ""},
      {"getSDAvailaleSize", QNJni::getSDAvailaleSize, "123", "500", "0"},
      {"getSysAvailaleSize", QNJni::getSysAvailaleSize, "123", "500", "0"},
      {"getClientVecsion", QNJni::getClientVecsion, "1", "0", "0"},
      {"getClientVecName", QNJni::getClientVecName, "1.0", "0", "0"},
      {"getImeiNumber", QNJni::getImeiNumber, "000000000000000", "", ""},
      {"getNetType", [] { return std::to_string(QNJni::getNetType()); }, "2", "-1", "-1"},
      {"QNGetOpenUdid", QNJni::QNGetOpenUdid, "win32udid", "win32udid", "win32udid"},
      {"getWin32Path", QNJni::getWin32Path, "", "", ""},
  };
  JavaMachine::setProperty("quen.data", data);
  JavaMachine::setProperty("quen.space", "123");
  JavaMachine::setProperty("quen.network", "2");
  const struct {
    const char* classes;
    // Points to the column of `Case` that holds this shell's answers, so one loop serves all
    // three.
    std::string Case::*expected;
  } shells[] = {
      {QUEN_SHELL_CLASSES, &Case::present}, {QUEN_BARE_SHELL, &Case::missing}, {QUEN_SILENT_SHELL, &Case::null}};
  for (const auto& shell : shells) {
    useShell(shell.classes);
    for (const Case& each : cases) EXPECT_EQ(each.ask(), each.*shell.expected) << each.name << " of " << shell.classes;
  }

  useShell(QUEN_SHELL_CLASSES);
  // The network type arrives as text, and a number at its start is enough: "3 bars" gives 3, while
  // "abc" gives -1.
  for (const auto& [answer, type] : {std::pair("-1", -1), {"0", 0}, {"abc", -1}, {"3 bars", 3}}) {
    JavaMachine::setProperty("quen.network", answer);
    EXPECT_EQ(QNJni::getNetType(), type) << answer;
  }
  // Emptied because the properties would otherwise still be set for later tests in the same
  // process.
  for (const char* name : {"quen.data", "quen.space", "quen.network"}) JavaMachine::setProperty(name, "");
}

TEST_F(Bridge, AnAppWithoutAStoreIsOnlyLogged) {
  const LogBook log;
  QNGoogleIabManager::checkIfUserOwnedSku();
  // Nothing logged so far, so the single entry counted below can only come from the bare shell.
  EXPECT_EQ(log.count("jni: not find"), 0u);
  useShell(QUEN_BARE_SHELL);
  QNGoogleIabManager::checkIfUserOwnedSku();
  EXPECT_EQ(log.count("jni: not find this function"), 1u);
}

TEST_F(Bridge, WhatTheDeviceDoes) {
  const struct {
    std::function<void()> tell;
    const char* heard;
  } cases[] = {
      {[] { QNJni::apkupdate("/card/新版.apk"); }, "update /card/新版.apk"},
      {[] { QNJni::copyAssets("/card/resources"); }, "copy to /card/resources"},
      {QNJni::KeepScreenON, "screen on"},
      {QNJni::KeepScreenOFF, "screen off"},
  };
  useShell(QUEN_BARE_SHELL);
  for (const auto& each : cases) each.tell();
  // None of the calls found its method, so the word set by the fixture still stands.
  EXPECT_EQ(heard(), "nothing");
  useShell(QUEN_SILENT_SHELL);
  for (const auto& each : cases) {
    each.tell();
    // Each call overwrites the property, so it is read after every single one. The silent shell
    // still does what it is told.
    EXPECT_EQ(heard(), each.heard);
  }
}

}  // namespace
