#pragma once

#include <string>

#include "engine/scene/Node.h"

namespace engine {

// A map of tiles in the open TMX form: orthogonal, several layers, each a child in the order of the file.
// Draws only the tiles that can be seen.
class TileMap : public Node {
 public:
  static TileMap* create(const std::string& file);  // null and one log line when missing or damaged
  Size getMapSize() const { return mapSize_; }      // in tiles
  Size getTileSize() const { return tileSize_; }
  Node* getLayer(const std::string& name) const;
  void setSmooth(bool smooth);

 private:
  Size mapSize_, tileSize_;
};

}  // namespace engine
