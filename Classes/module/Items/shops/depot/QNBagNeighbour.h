#pragma once

#include "module/common/panel/QNPanel.h"

// A window that stands beside the bag, which has made room for it: the depot, an NPC's shop. It has the golden frame
// with a close button, and when it closes the bag returns to the middle.
class QNBagNeighbour : public QNPanel {
 public:
  void close() override;

 protected:
  void addFrame();
};
