#pragma once

#include "Source.h"

// Text tables become the game's own formats.
namespace pack {

// "NAME.pbd.txt": rows of texts by key.
bool writeDictionary(const Path& source, const Path& target);

// "NAME.cfg.txt": typed rows. The message is the one of `schemas` (what protoc --descriptor_set_out wrote) that
// is called like the table: "equip_attr_config.cfg" is an EquipAttrConfigDict.
bool writeTypedTable(const Path& source, const Path& schemas, const Path& target);

// "NAME.xml.txt": "key = text" lines, with "[key]" for a dictionary inside, become a property list.
bool writePropertyList(const Path& source, const Path& target);

// "NAME.vmb.txt": which cells of a map can't be walked on, a row of letters for each row of cells.
bool writeWalkMap(const Path& source, const Path& target);

}  // namespace pack
