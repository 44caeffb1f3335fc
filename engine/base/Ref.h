#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <functional>
#include <utility>

namespace engine {

class Ref;

namespace detail {
struct WeakLink;
void addWeak(WeakLink* link);
void dropWeak(WeakLink* link);
Ref* lockWeak(WeakLink* link);  // retained, or null
bool weakIsAlive(const WeakLink* link);
WeakLink* weakLinkOf(const Ref* ref);  // one weak count for the caller
}  // namespace detail

// Base of everything with a shared life. A new object has one owner, its creator; `autorelease` hands
// that ownership to the thread's release pool, which lets go at the end of the frame or job.
// Counts are atomic. Code owns objects through Ptr and watches them through Weak; it does not count by hand.
class Ref {
 public:
  Ref(const Ref&) = delete;
  Ref& operator=(const Ref&) = delete;

  void retain() const;
  void release() const;
  void autorelease() const;
  int getRefCount() const { return refs_.load(std::memory_order_relaxed); }

 protected:
  Ref() = default;
  virtual ~Ref();

 private:
  friend detail::WeakLink* detail::weakLinkOf(const Ref*);
  friend Ref* detail::lockWeak(detail::WeakLink*);

  mutable std::atomic<int> refs_{1};
  mutable std::atomic<detail::WeakLink*> weak_{nullptr};
  mutable bool dying_ = false;
};

// Collects autoreleased objects of one thread. The main loop and the worker open one per frame or job;
// tests and tools may open their own. Pools nest.
class ReleasePool {
 public:
  ReleasePool();
  ~ReleasePool();
  ReleasePool(const ReleasePool&) = delete;
  ReleasePool& operator=(const ReleasePool&) = delete;

  // Lets go of everything collected so far; what that adds is let go of too.
  void drain();
  // The same for the calling thread's innermost pool: the end of a frame or job.
  static void drainCurrent();

 private:
  friend class Ref;
  struct State;
  struct ThreadPool;
  static State* current();
  State* state_;
};

// Owning pointer: holds its object as long as it points to it.
template <class T>
class Ptr {
 public:
  Ptr() = default;
  Ptr(std::nullptr_t) {}
  Ptr(T* object) : object_(object) {
    if (object_) object_->retain();
  }
  Ptr(const Ptr& other) : Ptr(other.object_) {}
  Ptr(Ptr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U>
  requires std::convertible_to<U*, T*> Ptr(const Ptr<U>& other) : Ptr(static_cast<T*>(other.get())) {}
  ~Ptr() {
    if (object_) object_->release();
  }

  Ptr& operator=(Ptr other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  // Takes over the reference that the caller already has (a plain `new`).
  static Ptr adopt(T* object) {
    Ptr ptr;
    ptr.object_ = object;
    return ptr;
  }

  T* get() const { return object_; }
  T* operator->() const { return object_; }
  T& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  void reset() { *this = Ptr(); }

  friend bool operator==(const Ptr& a, const Ptr& b) { return a.object_ == b.object_; }
  friend bool operator==(const Ptr& a, const T* b) { return a.object_ == b; }

 private:
  T* object_ = nullptr;
};

// Weak pointer: knows whether its object still lives, without ever reading it. May be used from any thread.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  Weak(T* object) : object_(object), link_(object ? detail::weakLinkOf(object) : nullptr) {}
  Weak(const Ptr<T>& object) : Weak(object.get()) {}
  Weak(const Weak& other) : object_(other.object_), link_(other.link_) {
    if (link_) detail::addWeak(link_);
  }
  Weak(Weak&& other) noexcept
      : object_(std::exchange(other.object_, nullptr)), link_(std::exchange(other.link_, nullptr)) {}
  ~Weak() {
    if (link_) detail::dropWeak(link_);
  }

  Weak& operator=(Weak other) noexcept {
    std::swap(object_, other.object_);
    std::swap(link_, other.link_);
    return *this;
  }

  // The object, held for as long as the caller keeps the result; empty when it is gone.
  Ptr<T> lock() const {
    if (!link_ || !detail::lockWeak(link_)) return {};
    return Ptr<T>::adopt(object_);
  }
  // The object or null; for the main thread, where nothing else can end it meanwhile.
  T* get() const { return link_ && detail::weakIsAlive(link_) ? object_ : nullptr; }
  explicit operator bool() const { return get() != nullptr; }
  void reset() { *this = Weak(); }

 private:
  T* object_ = nullptr;
  detail::WeakLink* link_ = nullptr;
};

// Makes an object that the release pool owns.
template <class T, class... Args>
T* make(Args&&... args) {
  T* object = new T(std::forward<Args>(args)...);
  object->autorelease();
  return object;
}

// Makes an object and calls its `init` with the arguments; null when that answers false.
template <class T, class... Args>
T* makeInit(Args&&... args) {
  T* object = make<T>();
  return object->init(std::forward<Args>(args)...) ? object : nullptr;
}

}  // namespace engine
