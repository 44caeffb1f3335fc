#pragma once

#include <string>

#include "engine/scene/Node.h"

namespace engine {

// A map of tiles in the open TMX form: orthogonal, of fixed size, several layers, each a child in the order of the
// file; tile data as text or base64, also compressed with zlib or gzip; tilesets of one picture each, in the map or in
// a file of their own. Draws only the tiles that can be seen.
class TileMap : public Node {
 public:
  static TileMap* create(const std::string& file);  // null and one log line when missing or damaged
  Node* getLayer(const std::string& name) const;
  void setSmooth(bool smooth);

 private:
  bool read(const std::string& file);
};

}  // namespace engine
