/*
 * Tests how long reference-counted objects live, what weak pointers see of them and how callbacks
 * compare and hold their targets. Counted keeps the number of living instances in a static, which
 * SetUp sets to zero and TearDown expects at zero again, so an object that outlives its test fails
 * it.
 */
#include <thread>
#include <vector>

#include "engine/base/Callback.h"
#include "support/EngineTest.h"

using namespace engine;

namespace {

class Counted : public Ref {
 public:
  static inline int alive = 0;
  Counted() { ++alive; }
  ~Counted() override { --alive; }
  void hear() { ++heard; }
  void hearNumber(int number) { heard += number; }
  int heard = 0;
};

struct Plain {
  virtual ~Plain() = default;
  int value = 7;
};

// With Plain in front, the Counted part doesn't start where the object does, so going from one
// pointer type to the other has to shift the address.
class SecondBase : public Plain, public Counted {};

class BaseObjects : public EngineTest {
 protected:
  void SetUp() override { Counted::alive = 0; }
  void TearDown() override {
    EngineTest::TearDown();
    EXPECT_EQ(Counted::alive, 0);
  }
};

}  // namespace

TEST_F(BaseObjects, LiveAsLongAsSomebodyOwnsThem) {
  auto* object = make<SecondBase>();
  const Weak<Counted> weak(object);
  Ptr<Counted> owner(object);
  step();
  EXPECT_EQ(weak.get(), object);
  {
    // Taken before the owner lets go: from the reset on, this alone keeps the object alive, to the
    // end of the block.
    const Ptr<Counted> locked = weak.lock();
    owner.reset();
    EXPECT_TRUE(weak);
  }
  EXPECT_FALSE(weak);
  EXPECT_FALSE(weak.lock());
}

TEST_F(BaseObjects, MayBeOwnedAndWatchedWhileTheyEnd) {
  struct Talkative : Counted {
    explicit Talkative(Weak<Counted>& late) : late_(late) {}
    ~Talkative() override {
      // An owner that comes and goes during the destructor must not start the destruction again,
      // and a weak pointer made now is empty from the start.
      const Ptr<Counted> held(this);
      late_ = Weak<Counted>(this);
      EXPECT_FALSE(late_);
    }
    Weak<Counted>& late_;
  };
  Weak<Counted> late;
  Ptr<Talkative>::adopt(new Talkative(late)).reset();
  EXPECT_EQ(Counted::alive, 0);
  EXPECT_FALSE(late.lock());
}

TEST_F(BaseObjects, WatchedFromThreadsAreEitherWholeOrGone) {
  for (int round = 0; round < 200; ++round) {
    Ptr<Counted> object = Ptr<Counted>::adopt(new Counted);
    const Weak<Counted> weak(object);
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i) {
      threads.emplace_back([weak] {
        for (int look = 0; look < 50; ++look) {
          const Ptr<Counted> held = weak.lock();
          EXPECT_TRUE(!held || held->getRefCount() > 0);
        }
      });
    }
    object.reset();
    for (std::thread& thread : threads) thread.join();
    // The last owner may have been a thread's held pointer, so only after the joins is the object
    // surely gone.
    EXPECT_FALSE(weak);
  }
}

TEST_F(BaseObjects, CallbacksAreEqualByTargetAndFunction) {
  Ptr<Counted> a = make<Counted>();
  Ptr<Counted> b = make<Counted>();
  using Call = Callback<int>;
  EXPECT_EQ(Call(a.get(), &Counted::hear), Call(a.get(), &Counted::hear));
  EXPECT_FALSE(Call(a.get(), &Counted::hear) == Call(a.get(), &Counted::hearNumber));
  EXPECT_FALSE(Call(a.get(), &Counted::hear) == Call(b.get(), &Counted::hear));
  const Call closure([](int) {});
  const Call copy = closure;
  EXPECT_EQ(closure, copy);
  // Closures are equal only as copies of one another; the same text written twice makes two.
  EXPECT_FALSE(closure == Call([](int) {}));
  EXPECT_EQ(Call(), Call(nullptr));
}

TEST_F(BaseObjects, CallbacksHoldTheirTargetAndForgetItWhenItIsGone) {
  Ptr<Counted> target = Ptr<Counted>::adopt(new Counted);
  Callback<> call;
  int calls = 0;
  call = Callback<>(target.get(), [&, raw = target.get()] {
    ++calls;
    target.reset();
    call = {};  // neither the target nor the running closure may go yet
    EXPECT_EQ(raw->heard, 0);
    ++calls;
  });
  const Callback<> copy = call;
  call();
  EXPECT_EQ(calls, 2);
  EXPECT_FALSE(copy);
  // With its target gone the copy is empty too, and calling an empty callback does nothing.
  copy();
  EXPECT_EQ(calls, 2);
}
