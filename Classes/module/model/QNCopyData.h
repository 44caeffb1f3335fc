#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Copies and who is met in them, as the tables say.
namespace Quen {

// Where a scene stands on its copy's map.
struct ScenePosData {
  uint32_t sceneId = 0;
  float x = 0;
  float y = 0;
};

struct ComCopyData {
  uint32_t id = 0;
  uint32_t preId = 0;  // the copy that comes before
  uint32_t taskId = 0;
  std::vector<ScenePosData> scenes;
  std::string bgImage;
  std::string text;
  uint32_t dropId = 0;
  int32_t textNum = 0;
  std::string itemImage;
  int32_t useTili = 0;  // stamina cost
  uint32_t posX = 0;    // in the copy list
  uint32_t posY = 0;
};

struct QNCopySceneData {
  uint32_t id = 0;
  std::string bgImage;
  std::string sceneImage;
  std::vector<uint32_t> monsterIds;
};

struct QNCopyListData {
  uint32_t id = 0;
  uint32_t preList = 0;
  uint32_t nextList = 0;
  std::string text;
  std::string bgImage;
  std::vector<uint32_t> copyIds;
};

struct QNMonsterData {
  uint32_t id = 0;
  std::string name;
  std::string level;
  std::string image;
  int32_t offY = 0;
};

}  // namespace Quen
