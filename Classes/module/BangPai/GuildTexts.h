#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "pb/guild.pb.h"

// What the guild's panels tell of moments, rewards and events. "Now" is the server's time.
namespace guildTexts {

using Items = google::protobuf::RepeatedPtrField<Quen::Msg::Item>;

int64_t daysSince(int64_t moment);  // by the calendar: 1 from midnight on
std::string age(int64_t moment);    // "3 days ago" by the calendar and the clock's face

std::string rewards(const Items& items);  // plain, for a box

// With the marks of rich text; a line for each part of each event, no more than so many.
std::vector<std::string> eventLines(const Quen::Msg::SelfGuildInfo& guild, size_t most);

}  // namespace guildTexts
