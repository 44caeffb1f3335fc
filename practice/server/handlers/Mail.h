#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "practice/server/Awards.h"

namespace practice {

struct Mail {
  Quen::Msg::MailHead head;
  std::string text;
  Awards attachments;
};

// One for each role.
struct Mailbox {
  std::vector<Mail> mails;
  uint64_t nextId = 1;
  bool welcomed = false;  // the first mails have been written
  int64_t lastMeal = 0;   // its hour since 1970
};

// To the role that plays; the game hears of it.
void sendMail(World& world, Reply& reply, const std::string& title, const std::string& text,
              const Awards& attachments = {});

}  // namespace practice
