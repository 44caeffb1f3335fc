#pragma once

#include <string>

#include "engine/scene/Layer.h"
#include "module/newrole/QNRoleSelectButton.h"

class CCSvrMsg;
namespace engine {
class EditBox;
class Scene;
}  // namespace engine

// Where a player without a role makes one: a job, a name. It lies over the login screen and goes when the role is
// there, which then logs it in.
class QNRoleCreate : public engine::Layer {
 public:
  static constexpr int kMiddle = 101;
  static constexpr int kNameBox = 103;
  static constexpr int kLongestName = 7;  // in characters

  static engine::Scene* scene();
  bool init();
  void update(float seconds) override;
  void onBackKey() override { backCallback(); }

  void selectRole(QN_JOBTYPE job);
  void roleSelect(engine::Node* item);
  void randomNameReq();
  void randomNameCallback() { randomNameReq(); }  // the dice
  void enterGameCallback();
  void createRole(int job, int sex, const std::string& name);
  void backCallback();

 private:
  void roleBtnAdd(QN_JOBTYPE job);
  void createMidPic(QN_JOBTYPE job);
  void addButton(const char* text, engine::Vec2 position, void (QNRoleCreate::*onTap)());
  void addNameBox();
  void processRsp(const CCSvrMsg& message);
  void propose(const std::string& name);
  engine::EditBox* getNameBox() const;

  QN_JOBTYPE job_ = QNJOB_SINGLE;
  std::string replaceableName_;  // any other was typed since a name was asked for
};
