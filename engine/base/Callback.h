#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>

#include "engine/base/Ref.h"

namespace engine {

// A call back to an object that may be gone by then. Made from a target and a member function, from a target
// and a closure that must not outlive it, or from a closure alone. A member function may leave out the arguments.
// The target is watched, not owned: when it is gone the call does nothing; while the call runs it is held.
// Two callbacks are equal when they name the same target and member function, or are copies of one closure.
template <class... Args>
class Callback {
 public:
  Callback() = default;
  Callback(std::nullptr_t) {}

  template <class T, class C, class R>
  requires std::derived_from<T, C> Callback(T* target, R (C::*function)(Args...)) {
    if (target) bind(target, function, [target, function](Args... args) { (target->*function)(args...); });
  }
  template <class T, class C, class R>
  requires(std::derived_from<T, C> && sizeof...(Args) > 0) Callback(T* target, R (C::*function)()) {
    if (target) bind(target, function, [target, function](Args...) { (target->*function)(); });
  }
  template <class T, class F>
  requires std::invocable<F, Args...> Callback(T* target, F closure) {
    if (target) bind(target, nullptr, std::move(closure));
  }
  template <class F>
  requires(std::invocable<F, Args...> && !std::same_as<std::remove_cvref_t<F>, Callback>) Callback(F closure)
      : function_(std::make_shared<Function>(std::move(closure))) {}

  void operator()(Args... args) const {
    if (!function_) return;
    const std::shared_ptr<Function> function = function_;  // survives being replaced by its own call
    if (!bound_) return (*function)(args...);
    if (const Ptr<const Ref> held = target_.lock()) (*function)(args...);
  }

  explicit operator bool() const { return function_ && (!bound_ || target_); }
  // The watched target; null for a free closure or when it is gone.
  const Ref* getTarget() const { return target_.get(); }
  bool isBoundTo(const Ref* target) const { return bound_ && identity_ == target; }

  friend bool operator==(const Callback& a, const Callback& b) {
    if (a.function_ == b.function_) return true;
    return a.member_ && b.member_ && a.identity_ == b.identity_ && a.key_ == b.key_;
  }

 private:
  using Function = std::function<void(Args...)>;
  using Key = std::array<unsigned char, 2 * sizeof(void*)>;

  template <class M>
  void bind(const Ref* target, M member, Function function) {
    bound_ = true;
    identity_ = target;
    target_ = Weak<const Ref>(target);
    function_ = std::make_shared<Function>(std::move(function));
    if constexpr (std::is_member_function_pointer_v<M>) {
      static_assert(sizeof(M) <= sizeof(Key));
      member_ = true;
      std::memcpy(key_.data(), &member, sizeof(M));
    }
  }

  std::shared_ptr<Function> function_;
  Weak<const Ref> target_;
  const void* identity_ = nullptr;
  Key key_{};
  bool bound_ = false;
  bool member_ = false;
};

}  // namespace engine
