#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"

// Answers of the server that panels show again without asking again: the mall's tabs under 100 to 103, the rank
// lists under 200 to 206. A number is its decimal text as key.
class SvrMsgModel : public engine::Ref {
 public:
  bool keyIsExist(const std::string& key) const;
  CCSvrMsg* objectForKey(const std::string& key) const;       // null when there is none
  void addObject(CCSvrMsg* message, const std::string& key);  // never replaces: remove the old one first
  void removeObjectForKey(const std::string& key);
  void removeAllObjects();  // those under 99 to 206

  bool keyIsExist(uint32_t key) const { return keyIsExist(std::to_string(key)); }
  CCSvrMsg* objectForKey(uint32_t key) const { return objectForKey(std::to_string(key)); }
  void addObject(CCSvrMsg* message, uint32_t key) { addObject(message, std::to_string(key)); }
  void removeObjectForKey(uint32_t key) { removeObjectForKey(std::to_string(key)); }

 private:
  std::unordered_map<std::string, engine::Ptr<CCSvrMsg>> messages_;
};
