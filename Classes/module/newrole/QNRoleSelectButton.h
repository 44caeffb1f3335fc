#pragma once

#include <string>

#include "engine/draw/Sprite.h"

// What a role can be.
enum QN_JOBTYPE { QNJOB_SINGLE = 1, QNJOB_GROUP = 2, QNJOB_DEFEND = 3, QNJOB_CONTROL = 4 };

// A job to choose when a role is created: its figure in a frame, with its name above. The chosen one shines.
class QNRoleSelectButton : public engine::Sprite {
 public:
  static constexpr int kFigureTag = 100;
  static constexpr int kNameTag = 102;

  // A tap calls with an item whose tag is the job.
  static QNRoleSelectButton* create(QN_JOBTYPE job, engine::Callback<engine::Node*> onTap);
  bool init(QN_JOBTYPE job, engine::Callback<engine::Node*> onTap);
  void changeSelectStatus(bool selected);
  bool isSelected() const { return selected_; }

  // Texts of the player's language; empty for no job, like the picture.
  static std::string getProfessionNameByType(int job);
  static std::string getProfessionDescribeByType(int job);
  static engine::Sprite* getSpriteByType(int job);

 private:
  bool selected_ = false;
};
