// Requests that the game's managers can send, though no screen leads to them. The practice world has none of it.
#include "practice/server/Feature.h"
#include "practice/server/Refusals.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

void refuse(const CltMsg&, World&, Reply& reply) { reply.refuse(kBadRequest); }

}  // namespace

extern const Feature notOffered = {
    .answers =
        {
            {CS_MSG_BATTLE_ROLL, refuse},
            {CS_MSG_PVP_AWARDS, refuse},
            {CS_MSG_COMPOUND_EQUIP, refuse},
            {CS_MSG_NORMAL_MOP, refuse},
            {CS_MSG_MOP_SYNC, refuse},
            {CS_MSG_MOP_END, refuse},
            {CS_MSG_HIGH_MOP, refuse},
            {CS_MSG_UPDATE_ROOM_STATE, refuse},
            {CS_MSG_GET_RECHARGE_AWARD, refuse},
            {CS_MSG_GET_RECHARGE_RANK_AWARD, refuse},
            {CS_MSG_BUY_FUND, refuse},
            {CS_MSG_GET_FUND, refuse},
        },
};

}  // namespace practice::handlers
