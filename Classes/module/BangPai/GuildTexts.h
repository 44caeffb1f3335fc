#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "pb/guild.pb.h"

// What the guild's panels tell of moments, rewards and events. "Now" is the server's time.
namespace guildTexts {

using Items = google::protobuf::RepeatedPtrField<Quen::Msg::Item>;

// Both compare dates and times of day, not the time that has passed: at 0:00, 23:59 was one day ago.
int64_t daysSince(int64_t moment);
std::string age(int64_t moment);  // such as "3天前"

std::string rewards(const Items& items);  // plain, for a box

// A line of rich text for each part of each event, `most` lines at most.
std::vector<std::string> eventLines(const Quen::Msg::SelfGuildInfo& guild, size_t most);

}  // namespace guildTexts
