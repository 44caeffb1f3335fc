#pragma once

#include "engine/ui/TableView.h"

// A row of the mail list or of a mail's attachments: a plate that changes its colour while the row is the chosen one.
class MailRow : public engine::TableCell {
 public:
  // A used row of that table or a new one, with nothing on it but its two plates. Theirs are this tag and the next.
  static MailRow* takeFrom(engine::TableView* table, engine::Size size, int plateTag);
  void setHighlighted(bool on) override;

 private:
  int plateTag_ = 0;
};
