#pragma once

#include <cstdint>
#include <string>

// What the guild's panels ask of the server. `QNBangPaiData` takes the answers.
namespace guildRequests {

void ownGuild();  // the answer opens the guild's panel, or the list of guilds
void join(const std::string& guild);
void found(const std::string& guild, uint32_t girlPet);
void leave();
void setNotice(const std::string& notice);
void setConditions(uint32_t level, uint32_t vipLevel);

void members(const std::string& guild);
void invite(const std::string& name);
void kick(const std::string& name);
void promote(const std::string& name);
void demote(const std::string& name);
void handOver(const std::string& name);

void tree();
void water();
void treeReward();

void girlPet();
void interact(uint32_t type);
void buyGirlPet(uint32_t id);
void changeGirlPet(uint32_t id);

}  // namespace guildRequests
