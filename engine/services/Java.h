#pragma once

#include <optional>
#include <string>
#include <vector>

// The Java virtual machine as the game sees it: static methods by class, name and signature. Without a machine, or
// when class or method is missing, a call answers nothing and the pending exception is cleared. Any thread.
namespace engine::java {

void setVirtualMachine(void* javaVm);  // from JNI_OnLoad
bool isAvailable();

// A Java argument: a text, a number or a truth value.
struct Argument {
  enum class Kind { Text, Int, Bool, Float } kind;
  std::string text;
  int number = 0;
  float real = 0;
  Argument(std::string value) : kind(Kind::Text), text(std::move(value)) {}
  Argument(const char* value) : kind(Kind::Text), text(value) {}
  Argument(int value) : kind(Kind::Int), number(value) {}
  Argument(bool value) : kind(Kind::Bool), number(value) {}
  Argument(float value) : kind(Kind::Float), real(value) {}
};
using Arguments = std::vector<Argument>;

// `signature` as Java writes it: "(Ljava/lang/String;)V". Class with slashes.
bool callVoid(const std::string& className, const std::string& method, const std::string& signature,
              const Arguments& arguments = {});
std::optional<std::string> callText(const std::string& className, const std::string& method,
                                    const std::string& signature, const Arguments& arguments = {});  // null reads as ""
std::optional<int> callInt(const std::string& className, const std::string& method, const std::string& signature,
                           const Arguments& arguments = {});
std::optional<long long> callLong(const std::string& className, const std::string& method, const std::string& signature,
                                  const Arguments& arguments = {});
std::optional<bool> callBool(const std::string& className, const std::string& method, const std::string& signature,
                             const Arguments& arguments = {});
std::optional<float> callFloat(const std::string& className, const std::string& method, const std::string& signature,
                               const Arguments& arguments = {});
// Calls "()V" `method` of the object that the static "()Ljava/lang/Object;" `getter` answers; false for null too.
bool callVoidOnObject(const std::string& className, const std::string& getter, const std::string& method);

// A text that Java handed to an exported function; null reads as "".
std::string toText(void* jniEnv, void* javaString);
// The same for an array of texts; a null array is empty.
std::vector<std::string> toTexts(void* jniEnv, void* javaArray);

}  // namespace engine::java
