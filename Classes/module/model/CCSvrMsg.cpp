#include "module/model/CCSvrMsg.h"

#include <sanitizer/asan_interface.h>

#include <mutex>
#include <new>
#include <vector>

namespace {

// Pieces of memory for messages, used again and again. They are filled on one thread and freed on another, at which
// the system's allocator is several times slower than the parsing itself.
class Blocks {
 public:
  static constexpr size_t kSize = 4096;  // room for an ordinary message
  static constexpr size_t kMostKept = 1024;

  static void* take(size_t size) {
    Blocks& all = get();
    if (size == kSize) {
      const std::lock_guard lock(all.mutex_);
      if (!all.free_.empty()) {
        void* block = all.free_.back();
        all.free_.pop_back();
        ASAN_UNPOISON_MEMORY_REGION(block, size);
        return block;
      }
    }
    return ::operator new(size);
  }

  static void giveBack(void* block, size_t size) {
    Blocks& all = get();
    if (size == kSize) {
      const std::lock_guard lock(all.mutex_);
      if (all.free_.size() < kMostKept) {
        ASAN_POISON_MEMORY_REGION(block, size);
        all.free_.push_back(block);
        return;
      }
    }
    ::operator delete(block);
  }

 private:
  static Blocks& get() {
    static Blocks& all = *new Blocks;  // outlives every message
    return all;
  }

  std::mutex mutex_;
  std::vector<void*> free_;
};

google::protobuf::ArenaOptions arenaOptions() {
  google::protobuf::ArenaOptions options;
  options.start_block_size = options.max_block_size = Blocks::kSize;
  options.block_alloc = Blocks::take;
  options.block_dealloc = Blocks::giveBack;
  return options;
}

}  // namespace

CCSvrMsg::CCSvrMsg()
    : arena_(arenaOptions()), message_(google::protobuf::Arena::CreateMessage<Quen::Msg::SvrMsg>(&arena_)) {}
