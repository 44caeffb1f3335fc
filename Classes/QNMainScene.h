#pragma once

#include "QNMenuController.h"

// The town and field scene: the ground on which the player walks and, through its base, the parent of every feature
// panel. There is one at a time; the hub knows it.
class QNMainScene : public QNMenuController {
 public:
  // Children with these tags are feature panels.
  static constexpr int kFirstPanelTag = 20033;
  static constexpr int kLastPanelTag = 20094;
  // Panels from this tag on keep the grey layer.
  static constexpr int kFirstGreyPanelTag = 20035;

  static QNMainScene* create();
  static QNMainScene* get();  // the current one; null while there is none
  bool init() override;
  void update(float seconds) override;

  bool checkIfNormalScene() const;  // a town or field, no copy and no boss map

  bool greyLayerShown = false;  // set by whoever adds the grey layer

  // Later: map, player, walking and the messages of the server.

 private:
  void removeUnusedGreyLayer();
};
