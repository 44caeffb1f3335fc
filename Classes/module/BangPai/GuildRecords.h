#pragma once

#include <vector>

#include "module/model/MessageRecord.h"
#include "pb/guild.pb.h"

using QNBangPaiInfo = MessageRecord<Quen::Msg::GuildListEntry>;  // a guild that one may join
using QNSelfGuildInfo = MessageRecord<Quen::Msg::SelfGuildInfo>;
using QNMemberInfo = MessageRecord<Quen::Msg::GuildMemEntry>;
using QNGuildTreeInfo = MessageRecord<Quen::Msg::GuildTreeQryRsp>;

using QNGuilds = std::vector<engine::Ptr<QNBangPaiInfo>>;
using QNMembers = std::vector<engine::Ptr<QNMemberInfo>>;
