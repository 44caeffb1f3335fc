#pragma once

#include <cstdint>

#include "engine/ui/TableView.h"

// A row of the mail list or of a mail's attachments: a plate that changes its colour while the row is the chosen one.
class MailRow : public engine::TableCell {
 public:
  // A row with nothing on it but its two plates: the plain one has `plateTag`, the chosen one the tag after it.
  static MailRow* takeFrom(engine::TableView* table, engine::Size size, int plateTag);
  void setHighlighted(bool on) override;

  uint64_t mailId = 0;  // in the mail list

 private:
  int plateTag_ = 0;
};
