/*
 * Checks who hears a posted notification, and in which order. Each listener appends its own letter
 * to a string it shares with the fixture, so one string shows both who was called and when. post()
 * empties that string before it posts, which keeps earlier posts out of the answer.
 */
#include "engine/base/Notifications.h"

#include <string>

#include "support/EngineTest.h"

using namespace engine;

namespace {

class Listener : public Ref {
 public:
  Listener(std::string& heard, char name) : heard_(heard), name_(name) {}
  void hear() { heard_ += name_; }

 private:
  std::string& heard_;
  char name_;
};

class BaseNotifications : public EngineTest {
 protected:
  Ptr<Listener> listen(char name, Ref* object = nullptr) {
    Ptr<Listener> listener = make<Listener>(heard, name);
    notifications::observe("news", Callback<Ref*>(listener.get(), &Listener::hear), object);
    return listener;
  }
  std::string post(Ref* object = nullptr) {
    heard.clear();
    notifications::post("news", object);
    return heard;
  }
  std::string heard;
};

}  // namespace

TEST_F(BaseNotifications, ReachObserversInOrderAndOnlyOnce) {
  const auto a = listen('a');
  const auto b = listen('b');
  auto c = listen('c');
  // The same target and method a second time: a still answers once, in its first place.
  notifications::observe("news", Callback<Ref*>(a.get(), &Listener::hear));
  notifications::post("new");
  EXPECT_EQ(post(), "abc");
  notifications::ignore("news", b.get());
  // b has left by ignore(); c leaves by ceasing to exist, without any call that takes it off.
  c.reset();
  step();
  EXPECT_EQ(post(), "a");
  notifications::ignoreAll(a.get());
  EXPECT_EQ(post(), "");
}

TEST_F(BaseNotifications, WithAnObjectOnlyThatOneCounts) {
  Ptr<Ref> mine = make<Listener>(heard, 'x');
  const Ptr<Ref> other = make<Listener>(heard, 'y');
  const auto picky = listen('p', mine.get());
  const auto any = listen('a');
  EXPECT_EQ(post(mine.get()), "pa");
  EXPECT_EQ(post(other.get()), "a");
  EXPECT_EQ(post(), "a");
  // Once it is gone, the same observer may ask for any.
  mine.reset();
  step();
  // p asks anew after a did, so it now comes second.
  notifications::observe("news", Callback<Ref*>(picky.get(), &Listener::hear));
  EXPECT_EQ(post(), "ap");
}

TEST_F(BaseNotifications, ObserversComeGoAndPostMeanwhile) {
  Ptr<Listener> late;
  Ptr<Listener> leaver = make<Listener>(heard, '-');
  int depth = 0;
  // The outer post calls this, which posts again. The inner post runs it a second time, "(()", and
  // then z. Back in the outer one come ")" and z once more: "(()z)z". l joins midway and hears
  // neither post, only the next.
  notifications::observe("news", Callback<Ref*>(leaver.get(), [&](Ref*) {
                           heard += '(';
                           if (++depth == 1) notifications::post("news");
                           notifications::ignoreAll(leaver.get());
                           leaver.reset();
                           if (!late) late = listen('l');
                           heard += ')';
                         }));
  const auto last = listen('z');
  EXPECT_EQ(post(), "(()z)z");
  EXPECT_EQ(post(), "zl");
}
