#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/base/Ref.h"

// What a slot of the HUD's menus holds.
enum QN_MENU_TYPE : uint32_t {
  MENU_ROLE = 0,
  MENU_BAG = 1,
  MENU_PETS = 2,
  MENU_FORMATION = 3,
  MENU_STRENGTHEN = 4,
  MENU_GEMS = 5,
  MENU_GUILD = 6,
  MENU_FRIENDS = 7,
  MENU_ALTAR = 8,
  MENU_TREE = 9,
  MENU_ACHIEVEMENTS = 10,
  MENU_MALL = 11,
  MENU_ARENA = 16,
  MENU_TOWER = 17,
  MENU_GIRL = 18,
  MENU_DAILY = 19,
  MENU_OPEN_SERVER = 20,
  MENU_ONLINE_AWARD = 21,
  MENU_FIRST_MONEY = 22,
  MENU_WORLD_BOSS = 23,
  MENU_FORTUNE = 24,
  MENU_TEAM_COPY = 25,
  MENU_TREASURE = 26,
  MENU_GUILD_BATTLE = 27,
  MENU_CONTESTS = 28,  // this and the next three open a group of buttons
  MENU_CHALLENGES = 29,
  MENU_SOCIAL = 30,
  MENU_MARKETS = 31,
  MENU_MAGIC_WEAPON = 32,
  MENU_OCCULT = 33,
  MENU_LEVEL_GIFT = 34,
  MENU_FIRST_PAY = 35,
  MENU_EMPTY = 36,
};
enum QN_MENU_POS { MENU_TOP = 0, MENU_BOTTOM = 1, MENU_NOWHERE = 4, MENU_RIGHT = 5 };
enum QN_BUTTON_STATUS { BUTTON_OPEN = 0, BUTTON_LOCKED = 1, BUTTON_WITHOUT_STATUS = 2 };

// Which buttons the HUD shows, where, and with which numbers. The features of the game open one by one with the story:
// each belongs to a step of the guide, the step to a task, and it is open once the role has come to that task's order.
// A button is known by its tag, a feature by the step of its guide.
class QNMenuManager : public engine::Ref {
 public:
  using Slots = std::vector<uint32_t>;  // of QN_MENU_TYPE

  QNMenuManager();

  // --- the menus
  const Slots& getMenu(QN_MENU_POS position) const;
  uint32_t getMenuCount(QN_MENU_POS position) const;  // slots in use
  void setOpenMenuArray(uint32_t order);              // opens all that the story has reached
  void correctOpenMenus(uint32_t order);              // and closes what it hasn't
  void setTopMenuArray(uint32_t type, bool show);     // an icon that comes and goes
  bool checkIfIsFirstLogin();                         // true once: the menus wait for the first main task
  bool getIsFirstLogin() const { return isFirstLogin_; }

  // --- features
  static bool checkIfNeedOpenFunc(uint32_t order, uint32_t step);  // is open
  static QN_MENU_POS getMenuPosType(uint32_t step);
  static uint32_t getMenuIndexByGuidesStep(uint32_t step, uint32_t& type);  // its slot; sets its type where it has one
  static bool getMenuIsCompose(uint32_t step) { return getMenuTagByStep(step) != 0; }
  static uint32_t getMenuTagByStep(uint32_t step);  // of its button inside a group; 0 when it is in none

  // --- types
  static uint32_t getMenuIndexByMenuType(uint32_t type);             // its slot
  static std::string getMenuIconName(uint32_t type, uint32_t& tag);  // the frame; sets its button's tag if it has one

  // --- buttons
  uint32_t getButtonStatus(uint32_t tag) const;
  void setButtonStatus(uint32_t tag, uint32_t status);
  int32_t getOnMenuIconNum(uint32_t tag) const;  // the number on it; on a group's button that of its open features
  void setOnMenuIconNum(uint32_t tag, int32_t number);
  std::vector<uint32_t> getComposeMenu(uint32_t groupTag) const;  // what pops out of a group's button: all that is open
  void openComposeMenu(uint32_t groupTag) const;                  // shows that on the HUD

 private:
  void setStoryMenus(uint32_t order, bool closeRest);
  void closeStoryMenus();
  Slots& slotsOf(QN_MENU_POS position) { return const_cast<Slots&>(getMenu(position)); }

  Slots topMenu_, bottomMenu_, rightMenu_;
  std::map<uint32_t, uint32_t> buttonStatus_;  // of those that can be locked
  std::map<uint32_t, int32_t> menuIconNum_;    // of those that can have one
  bool isFirstLogin_ = true;
};
