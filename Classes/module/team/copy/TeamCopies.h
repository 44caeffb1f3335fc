#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

// A copy for several players and its bosses, as the tables have them. Copies are numbered from 1 on.
struct TeamCopy {
  static constexpr size_t kBosses = 4;
  static constexpr int kFirstScene = 200;  // a copy's scene is this plus its id
  static constexpr const char* kSheet = "gameUI/mutiCopy/mutiCopy.plist";
  struct Boss {
    uint32_t id = 0;
    uint32_t npcId = 0;  // on the copy's map
    uint32_t life = 0;   // 0 when the tables don't know it
    std::string name;
    std::string head;  // a frame
  };

  static std::optional<TeamCopy> find(uint32_t id);
  static uint32_t count();
  bool suits(uint32_t level) const { return lowest <= level && level <= highest; }
  std::string describeLevels() const;  // 20~34级
  std::array<Boss, kBosses> readBosses() const;

  std::string name;
  std::string icon;  // a frame of kSheet
  uint32_t lowest = 0;
  uint32_t highest = 0;
  uint32_t seconds = 0;
  std::array<uint32_t, kBosses> bossIds{};
};
