#include "engine/base/Ref.h"

#include <mutex>
#include <vector>

namespace engine {
namespace detail {

// Outlives its object for as long as somebody watches it. The object itself holds one of the counts.
struct WeakLink {
  std::mutex mutex;  // between the end of the object and a lock from another thread
  std::atomic<Ref*> object;
  std::atomic<int> watchers;
};

void addWeak(WeakLink* link) { link->watchers.fetch_add(1, std::memory_order_relaxed); }

void dropWeak(WeakLink* link) {
  if (link->watchers.fetch_sub(1, std::memory_order_acq_rel) == 1) delete link;
}

bool weakIsAlive(const WeakLink* link) { return link->object.load(std::memory_order_acquire) != nullptr; }

Ref* lockWeak(WeakLink* link) {
  const std::lock_guard guard(link->mutex);
  Ref* object = link->object.load(std::memory_order_relaxed);
  if (!object) return nullptr;
  int count = object->refs_.load(std::memory_order_relaxed);
  while (count > 0) {
    if (object->refs_.compare_exchange_weak(count, count + 1, std::memory_order_relaxed)) return object;
  }
  return nullptr;  // its last owner is just letting go
}

WeakLink* weakLinkOf(const Ref* ref) {
  WeakLink* link = ref->weak_.load(std::memory_order_acquire);
  if (!link) {
    // Whoever asks while the object is being destroyed gets a link that is dead from the start.
    Ref* object = ref->dying_ ? nullptr : const_cast<Ref*>(ref);
    auto* fresh = new WeakLink{{}, object, 1};
    if (ref->weak_.compare_exchange_strong(link, fresh, std::memory_order_acq_rel)) {
      link = fresh;
    } else {
      delete fresh;
    }
  }
  addWeak(link);
  return link;
}

}  // namespace detail

namespace {

// Held by an object while its destructor runs, so that code there may own it for a moment without ending it twice.
constexpr int kDyingCount = 1 << 30;

}  // namespace

Ref::~Ref() {
  detail::WeakLink* link = weak_.load(std::memory_order_acquire);
  if (!link) return;
  link->object.store(nullptr, std::memory_order_release);
  detail::dropWeak(link);
}

void Ref::retain() const { refs_.fetch_add(1, std::memory_order_relaxed); }

void Ref::release() const {
  if (refs_.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
  if (detail::WeakLink* link = weak_.load(std::memory_order_acquire)) {
    const std::lock_guard guard(link->mutex);
    link->object.store(nullptr, std::memory_order_release);
  }
  dying_ = true;
  refs_.store(kDyingCount, std::memory_order_relaxed);
  delete this;
}

struct ReleasePool::State {
  std::vector<const Ref*> objects;
  State* outer = nullptr;

  void drain() {
    // By index: letting go of one object may add others.
    for (size_t i = 0; i < objects.size(); ++i) objects[i]->release();
    objects.clear();
  }
};

namespace {

thread_local void* innermostPool = nullptr;

}  // namespace

// The thread's own pool, for what is made outside of any other. Made when first needed, emptied with the thread.
struct ReleasePool::ThreadPool {
  State* state = new State;
  ThreadPool() { innermostPool = state; }
  ~ThreadPool() {
    state->drain();
    if (innermostPool == state) innermostPool = nullptr;
    delete state;
  }
};

ReleasePool::State* ReleasePool::current() {
  if (!innermostPool) {
    static thread_local ThreadPool pool;
    // Past the end of the thread's pool, when the program closes: nobody empties this one any more.
    if (!innermostPool) innermostPool = new State;
  }
  return static_cast<State*>(innermostPool);
}

ReleasePool::ReleasePool() : state_(new State) {
  state_->outer = current();
  innermostPool = state_;
}

ReleasePool::~ReleasePool() {
  state_->drain();
  innermostPool = state_->outer;
  delete state_;
}

void ReleasePool::drain() { state_->drain(); }

void ReleasePool::drainCurrent() { current()->drain(); }

void Ref::autorelease() const { ReleasePool::current()->objects.push_back(this); }

}  // namespace engine
