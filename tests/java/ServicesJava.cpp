/*
 * Starts a real Java machine in the test process and checks what the java:: helpers give back:
 * values, nullopt or false on failure, and texts that survive the crossing. SetUpTestSuite makes
 * one call with no machine, then loads the library, creates the machine, gives the thread its
 * class loader and lastly hands the machine to java::setVirtualMachine. The tests share env_,
 * which JNI ties to the thread that created the machine, so it must not be used from another
 * thread.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <jni.h>

#include <thread>

#include "engine/services/Java.h"

using namespace engine;

// Java keeps memory where the leak check can't follow, and frees some under its eyes.
extern "C" int __lsan_is_turned_off();
// The leak sanitizer looks this hook up by its C name, and a non-zero answer turns the leak check
// off for the whole program.
extern "C" int __lsan_is_turned_off() { return 1; }

namespace {

constexpr const char* kActivity = "com/bramblet/BrambletAndroid";
constexpr const char* kGetText = "()Ljava/lang/String;";
constexpr const char* kTextToText = "(Ljava/lang/String;)Ljava/lang/String;";

// A real Java machine inside the test. There can only be one in a program's life, so the tests share it. The app's
// classes are known to the thread's class loader alone, as on the phone.
class ServicesJava : public testing::Test {
 protected:
  // googletest may run this again when the tests are repeated. The machine from the first round is
  // then kept, as a second can't be created.
  static void SetUpTestSuite() {
    if (java::isAvailable()) return;
    ASSERT_EQ(java::callText(kActivity, "getVerCode", kGetText), std::nullopt) << "there is no machine yet";

    void* library = dlopen(QUEN_JVM_LIBRARY, RTLD_NOW | RTLD_GLOBAL);
    ASSERT_TRUE(library) << dlerror();
    const auto create = reinterpret_cast<jint (*)(JavaVM**, void**, void*)>(dlsym(library, "JNI_CreateJavaVM"));
    // -Xmx64m caps the Java heap, and -Xrs makes the machine use fewer of the signals of the
    // process.
    JavaVMOption options[] = {{const_cast<char*>("-Xmx64m"), nullptr}, {const_cast<char*>("-Xrs"), nullptr}};
    // JNI_FALSE makes creation fail on an option the machine doesn't know, instead of skipping it.
    JavaVMInitArgs arguments{JNI_VERSION_1_8, std::size(options), options, JNI_FALSE};
    JavaVM* machine = nullptr;
    void* found = nullptr;
    ASSERT_EQ(create(&machine, &found, &arguments), JNI_OK);
    env_ = static_cast<JNIEnv*>(found);
    useClassesIn(QUEN_SHELL_CLASSES);
    java::setVirtualMachine(machine);
  }

  // Thread.currentThread().setContextClassLoader(new URLClassLoader({new URL("file:" + folder)}))
  static void useClassesIn(const std::string& folder) {
    const jclass url = env_->FindClass("java/net/URL");
    // URLClassLoader takes an address that ends in a slash for a folder and others for a jar, so
    // the folder's name has to end in one.
    const jobject place = env_->NewObject(url, env_->GetMethodID(url, "<init>", "(Ljava/lang/String;)V"),
                                          env_->NewStringUTF(("file:" + folder).c_str()));
    const jclass loaderClass = env_->FindClass("java/net/URLClassLoader");
    const jobject loader = env_->NewObject(loaderClass, env_->GetMethodID(loaderClass, "<init>", "([Ljava/net/URL;)V"),
                                           env_->NewObjectArray(1, url, place));
    const jclass thread = env_->FindClass("java/lang/Thread");
    const jobject current =
        env_->CallStaticObjectMethod(thread, env_->GetStaticMethodID(thread, "currentThread", "()Ljava/lang/Thread;"));
    env_->CallVoidMethod(current, env_->GetMethodID(thread, "setContextClassLoader", "(Ljava/lang/ClassLoader;)V"),
                         loader);
    // A Java exception doesn't unwind C++ code: it stays pending until someone asks.
    ASSERT_FALSE(env_->ExceptionCheck());
  }

  static inline JNIEnv* env_ = nullptr;
};

TEST_F(ServicesJava, CallsStaticMethodsOfEveryKind) {
  EXPECT_EQ(java::callInt("java/lang/Integer", "parseInt", "(Ljava/lang/String;)I", {"-12"}), -12);
  // The number is beyond 32 bits, so a path through jint would change it.
  EXPECT_EQ(java::callLong("java/lang/Long", "parseLong", "(Ljava/lang/String;)J", {"123456789012"}), 123456789012);
  EXPECT_EQ(java::callFloat("java/lang/Math", "max", "(FF)F", {1.5f, 2.5f}), 2.5f);
  EXPECT_EQ(java::callBool("java/lang/Boolean", "logicalXor", "(ZZ)Z", {true, false}), true);
  EXPECT_TRUE(java::callVoid("java/lang/System", "gc", "()V"));
}

TEST_F(ServicesJava, TextsCrossWhole) {
  const std::string signature = "(Ljava/lang/String;Ljava/lang/String;)Ljava/lang/String;";
  // The length 3 keeps the zero byte inside the text. Zero and the emoji are what JNI's own
  // modified UTF-8 writes differently from plain UTF-8.
  const std::string text = std::string("a\0b", 3) + "é名😀";
  EXPECT_EQ(java::callText("java/lang/System", "setProperty", signature, {"quen.test", text}), "")
      << "null reads as \"\"";
  EXPECT_EQ(java::callText("java/lang/System", "getProperty", kTextToText, {"quen.test"}), text);
  // Each bad byte turns into one U+FFFD: two for the broken-off character E5 90, three for C0 80
  // FF.
  java::callText("java/lang/System", "setProperty", signature, {"quen.test", "cut \xE5\x90 and \xC0\x80\xFF"});
  EXPECT_EQ(java::callText("java/lang/System", "getProperty", kTextToText, {"quen.test"}),
            "cut \uFFFD\uFFFD and \uFFFD\uFFFD\uFFFD");
}

TEST_F(ServicesJava, WhatIsMissingAnswersNothing) {
  EXPECT_EQ(java::callText("no/such/Class", "a", kGetText), std::nullopt);
  EXPECT_EQ(java::callText(kActivity, "noSuchMethod", kGetText), std::nullopt);
  // The method exists, but JNI looks it up by name and signature together, and its result is a
  // String.
  EXPECT_EQ(java::callInt(kActivity, "getVerCode", "()I"), std::nullopt);
  EXPECT_EQ(java::callInt("java/lang/Integer", "parseInt", "(Ljava/lang/String;)I", {"x"}), std::nullopt) << "it threw";
  EXPECT_EQ(java::callInt("java/lang/Integer", "parseInt", "(Ljava/lang/String;)I"), std::nullopt) << "no argument";
  // A pending exception would spoil later JNI calls, so the failed calls above must have cleared
  // theirs.
  EXPECT_FALSE(env_->ExceptionCheck());
  EXPECT_EQ(java::callText(kActivity, "getVerCode", kGetText), "1") << "and the next call works";
}

TEST_F(ServicesJava, ReadsArraysOfTexts) {
  // Slot 1 is left null and has to come out as an empty text, keeping the others in place.
  const jobjectArray array = env_->NewObjectArray(3, env_->FindClass("java/lang/String"), nullptr);
  env_->SetObjectArrayElement(array, 0, env_->NewStringUTF("first"));
  env_->SetObjectArrayElement(array, 2, env_->NewStringUTF("名"));
  EXPECT_EQ(java::toTexts(env_, array), (std::vector<std::string>{"first", "", "名"}));
  EXPECT_TRUE(java::toTexts(env_, nullptr).empty());
}

TEST_F(ServicesJava, CallsAMethodOfTheObjectThatAClassHandsOut) {
  const std::string billing = "org/googlePlayBilling/QuenGoogleBilling";
  EXPECT_FALSE(java::callVoidOnObject("no/such/Class", "getJavaActivity", "checkIfUserOwnedSku"));
  EXPECT_FALSE(java::callVoidOnObject(billing, "noSuchGetter", "checkIfUserOwnedSku"));
  EXPECT_FALSE(java::callVoidOnObject(billing, "getJavaActivity", "noSuchMethod"));
  // Every Java object has notify, so it is found, but it throws when the caller doesn't hold the
  // object's monitor.
  EXPECT_FALSE(java::callVoidOnObject(billing, "getJavaActivity", "notify")) << "it threw";
  EXPECT_FALSE(env_->ExceptionCheck());
  EXPECT_TRUE(java::callVoidOnObject(billing, "getJavaActivity", "checkIfUserOwnedSku"));
}

TEST_F(ServicesJava, EveryThreadFindsTheAppsClasses) {
  for (int i = 0; i < 3; ++i) {
    // On a thread that began in C++, FindClass knows just the system loader's classes, so the
    // app's class must be found another way.
    std::thread([] {
      for (int call = 0; call < 2; ++call) EXPECT_EQ(java::callText(kActivity, "getVerCode", kGetText), "1");
    }).join();
  }
}

}  // namespace
