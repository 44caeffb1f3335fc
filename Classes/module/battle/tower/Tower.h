#pragma once

#include <cstdint>

namespace engine {
class Node;
}
enum VIP_CD_BUY_TYPE : int32_t;

// What both screens of the tower ask of the server. A role fights its way up floor by floor; a reset takes it back to
// the foot, and the highest floor that it has won stays on record.
namespace tower {

uint32_t getCurTowerId();  // the floor to be fought next
uint32_t getMaxTowerId();
bool canReset();  // at the foot there is nothing to reset

void reqLadder();
void reqReset();
void reqAward();
void reqGetBattleResult(uint32_t floor);
void reqStartBattle(uint32_t floor, uint32_t copyId);

void askForReset(engine::Node* screen);  // says that the day allows no more, or asks for the price and sends it
void showVipLimit(engine::Node* screen, VIP_CD_BUY_TYPE type);

}  // namespace tower
