#pragma once

#include <functional>
#include <ostream>
#include <set>
#include <string>
#include <vector>

#include "guilds/GuildPlay.h"
#include "support/game/Bag.h"
#include "support/game/Rooms.h"

// A player whose taps can be written down in a table, and who knows the way out of every screen.
class Errands : public WithRooms<WithItems<GuildPlay<>>> {
 public:
  using Step = std::function<void(Errands&)>;
  using Steps = std::vector<Step>;
  using Finder = std::function<const engine::Node*()>;

  enum Traits {
    kBareIsYes = 1,     // the answer has no body anyway, or none that is read
    kOnce = 2,          // the tap that asks also leads elsewhere: there is no second one in the same visit
    kAsksAnew = 4,      // the same, and from there the way out is the request itself
    kRestless = 8,      // its texts change also without an answer
    kWithBoxes = 16,    // and so do its boxes
    kEndsSession = 32,  // when it is answered
    kPaidOnce = 64,     // another tap before the answer would pay another price, buy something else or be refused
    kUncovers = 128,    // the tap that asks closes its window, so that another one meets what was below
    kSaysWait = 256,    // to another tap before the answer
    kRests = 512,       // its button does, for a while, also after a refusal or an answer that brings nothing
    kFree = 1024,       // costs nothing: after some seconds without an answer another tap goes out
    kChosenAnew = 2048  // each time, mostly with how many: who does it again wants it again
  };
  // Something that makes the player wait for the server.
  struct Errand {
    std::string name;
    int request;
    Steps open;  // from the town to where it is asked for
    Steps ask;
    int traits = 0;
    Preparation prepare = {};

    friend void PrintTo(const Errand& errand, std::ostream* out) { *out << errand.name; }
  };
  using Table = std::vector<Errand>;
  static Table all();  // ErrandTable.cpp

 protected:
  void forgetTheWorld();  // the server does, and the clock is put back: the next role meets what the first one did
  void follow(const Steps& steps);
  void wait(double seconds);                  // in the longest frames
  static Texts readPanels();                  // without clocks and boxes
  using Record = std::multiset<std::string>;  // of what the player sees, has or asks for
  static void expectTheSame(const Record& first, const Record& second);
  static bool isInTown();
  bool findBackToTown();  // by taps

 private:
  static Table ofTheRole();
  static Table inShops();
  static Table ofGrowth();
  static Table inContests();
  static Table inCompany();
  static Table inRooms();
  static Table forGifts();
  static void withGoods(practice::World& world);

  static const engine::Node* rowOfList(int index);
  static const engine::Node* buttonIn(const engine::Node* panel, int tag);  // of its layout or built in code
  static const engine::Node* findWayOut();

  static Step on(Finder find);
  template <class Panel>
  static Step on(int tag) {
    return on([tag] { return buttonIn(panel<Panel>(), tag); });
  }
  template <class Part>
  static Step onFirstButtonOf() {
    return on([] { return findFirst<engine::MenuItem>(panel<Part>()); });
  }
  template <class Panel>
  static Step row(const char* words) {
    return [words](Errands& player) { player.tapRow(panel<Panel>(), words); };
  }
  template <class Panel>
  static Step write(const char* words) {
    return [words](Errands& player) {
      ASSERT_TRUE(panel<Panel>());
      findFirst<engine::EditBox>(panel<Panel>())->setText("");
      player.typeInto(panel<Panel>(), words);
    };
  }
  static Step hud(int tag);
  static Step caption(const char* key);
  static Step saying(const char* words);
  static Step onRow(int index);                         // of the first list on the screen
  static Step inRow(int index);                         // its button
  static Step item(uint32_t cfgId, uint32_t mask = 0);  // in the open bag
  static Step pause(double seconds);
  static Step until(std::function<bool()> condition);
  static void yes(Errands& player);  // if it is asked
};
