/*
 * Starts a Java virtual machine inside the test program and ties it to the engine. The start loads
 * the library, creates the machine, binds the native methods of two Java classes to functions of
 * this program, and only then hands the machine to the engine. Properties travel through the
 * engine's Java calls, so they need a finished start. The environment pointer kept from the start
 * is shared by all users of the class.
 */
#pragma once

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <jni.h>

#include <string>

#include "engine/services/Java.h"

extern "C" {
// Java keeps memory where the leak check can't follow, and frees some under its eyes.
[[gnu::used]] inline int __lsan_is_turned_off() { return 1; }

// Only declared here, so that registerReports can take their addresses; the program has to define
// them. Their second parameter is a jclass because the Java methods are static.
JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowLogin(JNIEnv*, jclass, jstring, jstring, jstring,
                                                                     jstring);
JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowLoginFail(JNIEnv*, jclass);
JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowPaySuccess(JNIEnv*, jclass, jstring);
JNIEXPORT void JNICALL Java_com_bramblet_BrambletAndroid_morrowPayFail(JNIEnv*, jclass);
JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuPriceInfo(JNIEnv*, jclass, jobjectArray,
                                                                                     jobjectArray, jobjectArray);
JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuInfo(JNIEnv*, jclass, jstring, jstring);
JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_cancelOrder(JNIEnv*, jclass);
JNIEXPORT void JNICALL Java_org_googlePlayBilling_QuenGoogleBilling_notifyDevelopersRefund(JNIEnv*, jclass);
}

// The app's Java side, running inside the test with the practice shell's classes. There can be one machine in a
// program's life, so the tests share it.
class JavaMachine {
 public:
  static void start() {
    if (engine::java::isAvailable()) return;
    // RTLD_NOW resolves the library's symbols at once, so an unresolved one shows up here and not
    // in the middle of a test. The handle is never closed, as the machine goes on running from
    // this library.
    void* library = dlopen(QUEN_JVM_LIBRARY, RTLD_NOW | RTLD_GLOBAL);
    ASSERT_TRUE(library) << dlerror();
    // Looked up by name, so the program needn't link against the machine's library. The cast must
    // match the real signature, which the compiler can't check.
    const auto create = reinterpret_cast<jint (*)(JavaVM**, void**, void*)>(dlsym(library, "JNI_CreateJavaVM"));
    // The option below points into this string, so it has to live until the machine is created.
    std::string classes = "-Djava.class.path=" QUEN_SHELL_CLASSES;
    // -Xmx64m limits the Java heap to 64 MB, and -Xrs makes the machine use fewer of the process's
    // signals.
    JavaVMOption options[] = {
        {const_cast<char*>("-Xmx64m"), nullptr}, {const_cast<char*>("-Xrs"), nullptr}, {classes.data(), nullptr}};
    // JNI_FALSE means that an option the machine doesn't know makes the creation fail instead of
    // being ignored.
    JavaVMInitArgs arguments{JNI_VERSION_1_8, std::size(options), options, JNI_FALSE};
    JavaVM* machine = nullptr;
    void* found = nullptr;
    // Creation also attaches the calling thread, and `found` receives the environment of that
    // thread.
    ASSERT_EQ(create(&machine, &found, &arguments), JNI_OK);
    env_ = static_cast<JNIEnv*>(found);
    registerReports(env_);
    engine::java::setVirtualMachine(machine);
  }

  // How the practice shell is told what to do: see BrambletAndroid.java.
  static void setProperty(const std::string& name, const std::string& value) {
    engine::java::callText("java/lang/System", "setProperty",
                           "(Ljava/lang/String;Ljava/lang/String;)Ljava/lang/String;", {name, value});
  }

  // When the call yields no text the result is "", which can't be told from a property that was
  // set to "".
  static std::string getProperty(const std::string& name) {
    return engine::java::callText("java/lang/System", "getProperty", "(Ljava/lang/String;)Ljava/lang/String;", {name})
        .value_or("");
  }

  // Of the thread that started it.
  static JNIEnv* env() { return env_; }

 private:
  // A JNIEnv belongs to one thread, so others must not use this one. Null until the machine is
  // created.
  static inline JNIEnv* env_ = nullptr;

  // The machine looks for exported functions in the libraries that it loaded itself; here they are in the program.
  static void registerReports(JNIEnv* env) {
    // The cast drops the function's type, so each signature string must be kept in step with its
    // declaration by hand. "(Ljava/lang/String;)V", for example, stands for one jstring after the
    // environment and the class, and no result.
    const auto method = [](const char* name, const char* signature, auto* function) {
      return JNINativeMethod{const_cast<char*>(name), const_cast<char*>(signature), reinterpret_cast<void*>(function)};
    };
    const JNINativeMethod methods[] = {
        method("morrowLogin", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V",
               &Java_com_bramblet_BrambletAndroid_morrowLogin),
        method("morrowLoginFail", "()V", &Java_com_bramblet_BrambletAndroid_morrowLoginFail),
        method("morrowPaySuccess", "(Ljava/lang/String;)V", &Java_com_bramblet_BrambletAndroid_morrowPaySuccess),
        method("morrowPayFail", "()V", &Java_com_bramblet_BrambletAndroid_morrowPayFail),
    };
    const jclass activity = env->FindClass("com/bramblet/BrambletAndroid");
    ASSERT_TRUE(activity) << "no shell classes in " QUEN_SHELL_CLASSES;
    // Registration fails if the class has no native method of exactly that name and signature.
    ASSERT_EQ(env->RegisterNatives(activity, methods, std::size(methods)), JNI_OK);

    // "[Ljava/lang/String;" is an array of strings and arrives as a jobjectArray.
    const JNINativeMethod storeMethods[] = {
        method("sendSkuPriceInfo", "([Ljava/lang/String;[Ljava/lang/String;[Ljava/lang/String;)V",
               &Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuPriceInfo),
        method("sendSkuInfo", "(Ljava/lang/String;Ljava/lang/String;)V",
               &Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuInfo),
        method("cancelOrder", "()V", &Java_org_googlePlayBilling_QuenGoogleBilling_cancelOrder),
        method("notifyDevelopersRefund", "()V", &Java_org_googlePlayBilling_QuenGoogleBilling_notifyDevelopersRefund),
    };
    const jclass billing = env->FindClass("org/googlePlayBilling/QuenGoogleBilling");
    ASSERT_TRUE(billing);
    ASSERT_EQ(env->RegisterNatives(billing, storeMethods, std::size(storeMethods)), JNI_OK);
  }
};
