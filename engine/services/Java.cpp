/*
 * Calls static Java methods through JNI and turns arguments and results into C++ values. The
 * public calls share one path: the template `call` compares the signature with the arguments,
 * opens a Scope for the thread, finds class and method, converts the arguments and leaves the JNI
 * call itself to a small lambda. setVirtualMachine has to come first, since it stores the machine
 * and the class loader that this path reads; until then calls answer nothing. toText and toTexts
 * stand apart and work with the JNIEnv that their caller passes in.
 */
#include "engine/services/Java.h"

#include <jni.h>

#include <atomic>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Utf8.h"

namespace engine::java {
namespace {

// JNI 1.4 is the version that brought AttachCurrentThreadAsDaemon, which Scope needs.
constexpr jint kVersion = JNI_VERSION_1_4;

std::atomic<JavaVM*> machine{nullptr};
// Finds the app's classes. A thread that the game made itself would only see the system's.
std::atomic<jobject> classLoader{nullptr};

// The desktop's header takes a void** here, the phone's a JNIEnv**.
template <class Env>
jint attach(JavaVM* vm, jint (JavaVM::*attachThread)(Env**, void*), void*& found) {
  // The type of the member pointer settles Env, so the same call compiles against both headers;
  // the result leaves as the void* that GetEnv fills too.
  Env* env = nullptr;
  const jint result = (vm->*attachThread)(&env, nullptr);
  found = env;
  return result;
}

// The calling thread's door to the machine, attached for as long as this lives if Java didn't know the thread yet.
// What Java hands out meanwhile is let go of at the end: the main thread may never return to Java.
class Scope {
 public:
  // Leaves `env` null when there is no machine, the attach fails or no frame can be had, so
  // whoever makes a Scope must test `env` before using it.
  Scope() {
    JavaVM* vm = machine.load();
    if (!vm) return;
    void* found = nullptr;
    // A thread that Java already knows is not attached again and `attached_` stays false. An inner
    // Scope therefore never detaches the thread under an outer one.
    if (vm->GetEnv(&found, kVersion) == JNI_EDETACHED) {
      // As a daemon the thread doesn't hold up the machine when that shuts down.
      if (attach(vm, &JavaVM::AttachCurrentThreadAsDaemon, found) != JNI_OK) return;
      attached_ = true;
    }
    env = static_cast<JNIEnv*>(found);
    // A failed push leaves an OutOfMemoryError pending and no frame. Clearing `env` through
    // leave() keeps the destructor from popping a frame that was never pushed.
    if (env && env->PushLocalFrame(16) != JNI_OK) {
      env->ExceptionClear();
      leave();
    }
  }
  // The frame goes before the thread is detached, because `env` is of no use afterwards. Local
  // references made inside are dead from here on; what must outlive the Scope has to be a C++
  // value or a global reference.
  ~Scope() {
    if (env) env->PopLocalFrame(nullptr);
    leave();
  }
  Scope(const Scope&) = delete;
  Scope& operator=(const Scope&) = delete;

  JNIEnv* env = nullptr;

 private:
  void leave() {
    env = nullptr;
    if (std::exchange(attached_, false)) machine.load()->DetachCurrentThread();
  }
  bool attached_ = false;
};

// Java's own "UTF-8" writes some characters in a way that nobody else reads, so texts cross as UTF-16.
std::u16string toUtf16(const std::string& text) {
  std::u16string result;
  for (size_t i = 0; i < text.size();) {
    const char32_t code = utf8::next(text, i);
    if (code < 0x10000) {
      result += static_cast<char16_t>(code);
    } else {
      // A character above 0xFFFF becomes two units. 0xD7C0 is 0xD800 less 0x40, which takes off
      // the 0x10000 in the same step: 0x1F600 gives 0xD7C0 + 0x7D = 0xD83D and 0xDC00 + 0x200 =
      // 0xDE00.
      result += static_cast<char16_t>(0xD7C0 + (code >> 10));
      result += static_cast<char16_t>(0xDC00 + (code & 0x3FF));
    }
  }
  return result;
}

std::string toUtf8(const jchar* text, jsize length) {
  std::string result;
  for (jsize i = 0; i < length; ++i) {
    char32_t code = text[i];
    // A high half counts as a pair only with a low half right behind it; `i + 1 < length` keeps
    // the look ahead inside the text. Java strings may hold lone halves, and those become kUnknown
    // below.
    const bool pair =
        code >= 0xD800 && code < 0xDC00 && i + 1 < length && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000;
    if (pair) {
      // The way back: 0xD83D and 0xDE00 give 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. The ++i
      // consumes the second half.
      code = 0x10000 + ((code - 0xD800) << 10) + (text[++i] - 0xDC00);
    } else if (code >= 0xD800 && code < 0xE000) {
      code = utf8::kUnknown;
    }
    utf8::append(result, code);
  }
  return result;
}

std::string readText(JNIEnv* env, jstring text) {
  if (!text) return {};
  const jsize length = env->GetStringLength(text);
  std::u16string units(static_cast<size_t>(length), u'\0');
  auto* buffer = reinterpret_cast<jchar*>(units.data());
  // Copies the units into our own buffer, so nothing has to be released to Java afterwards.
  env->GetStringRegion(text, 0, length, buffer);
  return toUtf8(buffer, length);
}

jstring makeText(JNIEnv* env, const std::string& text) {
  const std::u16string units = toUtf16(text);
  return env->NewString(reinterpret_cast<const jchar*>(units.data()), static_cast<jsize>(units.size()));
}

// Takes the name with slashes. The result may be null with an exception pending, which the caller
// has to check before its next JNI call.
jclass findClass(JNIEnv* env, const std::string& name) {
  const jobject loader = classLoader.load();
  if (!loader) return env->FindClass(name.c_str());
  // loadClass wants dots where FindClass wants slashes: "app/Shop" becomes "app.Shop".
  std::string dotted = name;
  for (char& c : dotted) {
    if (c == '/') c = '.';
  }
  const jmethodID load =
      env->GetMethodID(env->GetObjectClass(loader), "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;");
  return static_cast<jclass>(env->CallObjectMethod(loader, load, makeText(env, dotted)));
}

// The signature that a call with these arguments has.
std::string signatureOf(const Arguments& arguments, const char* result) {
  // Builds, for a text and an int with the result "V", "(Ljava/lang/String;I)V".
  std::string signature = "(";
  for (const Argument& argument : arguments) {
    switch (argument.kind) {
      case Argument::Kind::Text:
        signature += "Ljava/lang/String;";
        break;
      case Argument::Kind::Int:
        signature += 'I';
        break;
      case Argument::Kind::Bool:
        signature += 'Z';
        break;
      case Argument::Kind::Float:
        signature += 'F';
        break;
    }
  }
  return signature + ')' + result;
}

std::vector<jvalue> toJava(JNIEnv* env, const Arguments& arguments) {
  // One entry more than needed, so data() points at a real element even without arguments.
  std::vector<jvalue> values(arguments.size() + 1);
  for (size_t i = 0; i < arguments.size(); ++i) {
    switch (arguments[i].kind) {
      case Argument::Kind::Text:
        values[i].l = makeText(env, arguments[i].text);
        break;
      case Argument::Kind::Int:
        values[i].i = arguments[i].number;
        break;
      case Argument::Kind::Bool:
        values[i].z = arguments[i].number != 0;
        break;
      case Argument::Kind::Float:
        values[i].f = arguments[i].real;
        break;
    }
  }
  return values;
}

// Looks the method up and lets `invoke` call it. Nothing when it isn't there or throws.
template <class Invoke>
auto call(const char* result, const std::string& className, const std::string& method, const std::string& signature,
          const Arguments& arguments, Invoke invoke)
    -> std::optional<decltype(invoke(nullptr, nullptr, nullptr, nullptr))> {
  // JNI doesn't check the jvalues against the method, so a wrong kind or count would be read as
  // garbage. This comparison stops it before Java is touched, and it also ties the result type to
  // the lambda's call.
  if (signature != signatureOf(arguments, result)) {
    logf("java: %s.%s called with arguments that don't fit %s", className.c_str(), method.c_str(), signature.c_str());
    return std::nullopt;
  }
  // Declared before everything that holds a Java reference and so destroyed last; `answer` must be
  // a plain C++ value because it outlives the frame.
  const Scope scope;
  JNIEnv* env = scope.env;
  // The texts among the arguments take a local reference each, and the 8 leave room for the class,
  // the loader's class and the like.
  if (!env || env->EnsureLocalCapacity(static_cast<jint>(arguments.size()) + 8) != JNI_OK) return std::nullopt;
  const jclass owner = findClass(env, className);
  // JNI forbids most calls while an exception is pending, hence the check before the lookup. A
  // missing method gives a null id and a pending exception, cleared below.
  const jmethodID id =
      owner && !env->ExceptionCheck() ? env->GetStaticMethodID(owner, method.c_str(), signature.c_str()) : nullptr;
  if (!id) {
    env->ExceptionClear();
    return std::nullopt;
  }
  const std::vector<jvalue> values = toJava(env, arguments);
  auto answer = invoke(env, owner, id, values.data());
  // After a throw the value in `answer` means nothing and is dropped. Clearing matters, as the
  // exception would otherwise surface in the thread's next Java code.
  if (env->ExceptionCheck()) {
    env->ExceptionClear();
    logf("java: %s.%s threw an exception", className.c_str(), method.c_str());
    return std::nullopt;
  }
  return answer;
}

}  // namespace

void setVirtualMachine(void* javaVm) {
  // Stored before the Scope is made, because Scope reads it.
  machine = static_cast<JavaVM*>(javaVm);
  const Scope scope;
  JNIEnv* env = scope.env;
  jobject loader = nullptr;
  if (env) {
    // The thread that loads the library belongs to the app, and so does its loader.
    const jclass thread = env->FindClass("java/lang/Thread");
    const jobject current =
        env->CallStaticObjectMethod(thread, env->GetStaticMethodID(thread, "currentThread", "()Ljava/lang/Thread;"));
    loader =
        env->CallObjectMethod(current, env->GetMethodID(thread, "getContextClassLoader", "()Ljava/lang/ClassLoader;"));
    env->ExceptionClear();
    // The local reference ends with the Scope's frame; a global one holds on every thread. If no
    // loader was found, null is stored and findClass falls back to FindClass.
    if (loader) loader = env->NewGlobalRef(loader);
  }
  const jobject old = classLoader.exchange(loader);
  if (env && old) env->DeleteGlobalRef(old);
}

bool isAvailable() { return machine.load() != nullptr; }

// A void method has no result, so the lambda's `true` stands for "was called"; a missing method or
// an exception leaves the optional empty and gives false.
bool callVoid(const std::string& className, const std::string& method, const std::string& signature,
              const Arguments& arguments) {
  return call("V", className, method, signature, arguments,
              [](JNIEnv* env, jclass owner, jmethodID id, const jvalue* values) {
                env->CallStaticVoidMethodA(owner, id, values);
                return true;
              })
      .has_value();
}

std::optional<std::string> callText(const std::string& className, const std::string& method,
                                    const std::string& signature, const Arguments& arguments) {
  return call("Ljava/lang/String;", className, method, signature, arguments,
              [](JNIEnv* env, jclass owner, jmethodID id, const jvalue* values) {
                const auto text = static_cast<jstring>(env->CallStaticObjectMethodA(owner, id, values));
                // With an exception pending the string must not be read. The empty text returned
                // here is thrown away, since `call` sees the same exception and answers nothing.
                return env->ExceptionCheck() ? std::string() : readText(env, text);
              });
}

std::optional<int> callInt(const std::string& className, const std::string& method, const std::string& signature,
                           const Arguments& arguments) {
  return call("I", className, method, signature, arguments,
              [](JNIEnv* env, jclass owner, jmethodID id, const jvalue* values) {
                return static_cast<int>(env->CallStaticIntMethodA(owner, id, values));
              });
}

std::optional<long long> callLong(const std::string& className, const std::string& method, const std::string& signature,
                                  const Arguments& arguments) {
  return call("J", className, method, signature, arguments,
              [](JNIEnv* env, jclass owner, jmethodID id, const jvalue* values) {
                return static_cast<long long>(env->CallStaticLongMethodA(owner, id, values));
              });
}

std::optional<bool> callBool(const std::string& className, const std::string& method, const std::string& signature,
                             const Arguments& arguments) {
  return call("Z", className, method, signature, arguments,
              [](JNIEnv* env, jclass owner, jmethodID id, const jvalue* values) {
                return env->CallStaticBooleanMethodA(owner, id, values) == JNI_TRUE;
              });
}

std::optional<float> callFloat(const std::string& className, const std::string& method, const std::string& signature,
                               const Arguments& arguments) {
  return call("F", className, method, signature, arguments,
              [](JNIEnv* env, jclass owner, jmethodID id, const jvalue* values) {
                return static_cast<float>(env->CallStaticFloatMethodA(owner, id, values));
              });
}

// The getter has to be declared with the return type Object itself: JNI matches the declared type,
// not a subclass.
bool callVoidOnObject(const std::string& className, const std::string& getter, const std::string& method) {
  return call("Ljava/lang/Object;", className, getter, "()Ljava/lang/Object;", {},
              [&method](JNIEnv* env, jclass owner, jmethodID id, const jvalue* values) {
                const jobject object = env->CallStaticObjectMethodA(owner, id, values);
                if (env->ExceptionCheck() || !object) return false;
                const jmethodID member = env->GetMethodID(env->GetObjectClass(object), method.c_str(), "()V");
                if (!member) {
                  env->ExceptionClear();
                  return false;
                }
                env->CallVoidMethod(object, member);
                // If the member threw, this `true` doesn't count: `call` finds the exception and
                // value_or turns the empty answer into false.
                return true;
              })
      .value_or(false);
}

std::string toText(void* jniEnv, void* javaString) {
  return readText(static_cast<JNIEnv*>(jniEnv), static_cast<jstring>(javaString));
}

std::vector<std::string> toTexts(void* jniEnv, void* javaArray) {
  auto* env = static_cast<JNIEnv*>(jniEnv);
  const auto array = static_cast<jobjectArray>(javaArray);
  std::vector<std::string> texts;
  const jsize count = array ? env->GetArrayLength(array) : 0;
  for (jsize i = 0; i < count; ++i) {
    const jobject entry = env->GetObjectArrayElement(array, i);
    env->ExceptionClear();
    // An entry that is null is kept as "", so positions match those in the Java array.
    texts.push_back(readText(env, static_cast<jstring>(entry)));
    env->DeleteLocalRef(entry);  // a phone has room for only some hundred
  }
  return texts;
}

}  // namespace engine::java
