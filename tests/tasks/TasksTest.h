/*
 * Gives the task, guide and menu tests a common base: it builds the messages a server would send
 * about tasks, passes them to receive, and offers short access to the three managers. The
 * constructor clears the messages already waiting, so a test begins with no tasks but those it
 * tells itself. After a further login a test may have to clear them again.
 */
#pragma once

#include <initializer_list>

#include "module/common/hud/QNMenuManager.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "support/ManagerTest.h"

// The managers of tasks, guide and menus, with a short way to say what the server told of tasks.
class TasksTest : public ManagerTest {
 protected:
  // A test says itself what the server tells of tasks.
  TasksTest() { model->pbController->clearGlobalRecvList(); }

  // Status 1 is accepted and 2 is done. With the defaults, {{kBranch}} is a list of one accepted
  // task without progress.
  struct Task {
    uint32_t id;
    int status = 1;
    uint32_t progress = 0;
  };

  static void fill(google::protobuf::RepeatedPtrField<Quen::Msg::AcceptedTask>& list,
                   std::initializer_list<Task> tasks) {
    for (const Task& task : tasks) {
      Quen::Msg::AcceptedTask& info = *list.Add();
      info.set_taskid(task.id);
      info.set_status(static_cast<Quen::Msg::ETaskStatus>(task.status));
      info.set_targetresult1(task.progress);
    }
  }
  void receiveAccepted(std::initializer_list<Task> tasks) {
    receive(Quen::Msg::CS_MSG_ACCEPTED_TASK_LIST_UPDATE, [&](Quen::Msg::SvrMsgBody& body) {
      // Setting the role creates the body even when there are no tasks, so receiveAccepted({})
      // tells an empty list and not a message without a body.
      body.mutable_acceptedtasklistupdate()->set_roleid(kRole);
      fill(*body.mutable_acceptedtasklistupdate()->mutable_taskinfo(), tasks);
    });
  }
  void receiveAcceptable(std::initializer_list<uint32_t> ids) {
    receive(Quen::Msg::CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE, [&](Quen::Msg::SvrMsgBody& body) {
      body.mutable_acceptabletasklistupdate()->set_roleid(kRole);
      for (const uint32_t id : ids) body.mutable_acceptabletasklistupdate()->add_taskid(id);
    });
  }
  void receiveChanged(std::initializer_list<Task> tasks) {
    receive(Quen::Msg::CS_MSG_TASK_STATUS_UPDATE, [&](Quen::Msg::SvrMsgBody& body) {
      body.mutable_taskstatusupdate()->set_roleid(kRole);
      fill(*body.mutable_taskstatusupdate()->mutable_taskinfo(), tasks);
    });
  }
  void receiveDaily(uint32_t count, std::initializer_list<Task> tasks) {
    receive(Quen::Msg::CS_MSG_DAILY_TASK_QRY, [&](Quen::Msg::SvrMsgBody& body) {
      // The count is separate from the tasks listed: a test may give 3 along with two tasks.
      body.mutable_dailytaskqryrsp()->set_curcount(count);
      fill(*body.mutable_dailytaskqryrsp()->mutable_taskinfo(), tasks);
    });
  }
  void receiveHandedIn(uint32_t id, int msgId = Quen::Msg::CS_MSG_TASK_COMMIT) {
    receive(msgId, [id](Quen::Msg::SvrMsgBody& body) {
      body.mutable_taskcommit()->set_taskid(id);
      body.mutable_taskcommit()->set_resultcode(0);
    });
  }
  void receiveAccepting(uint32_t id) {
    receive(Quen::Msg::CS_MSG_TASK_ACCEPT, [id](Quen::Msg::SvrMsgBody& body) {
      body.mutable_taskaccept()->mutable_taskinfo()->set_taskid(id);
      body.mutable_taskaccept()->mutable_taskinfo()->set_status(Quen::Msg::TASK_STATUS_ACCEPTED);
    });
  }

  // The managers are looked up through the model at each call, so no reference is kept across a
  // login.
  QNMissionModel& tasks() { return *model->missionModel; }
  QNNewGuideModel& guide() { return *model->newGuideModel; }
  QNMenuManager& menus() { return *model->getMenuManager(); }

  // Tasks of the practice pack.
  static constexpr uint32_t kFirst = 101600101;
  // Ids beginning with 101 are main tasks, with 102 branches and with 103 daily ones. Their size
  // does not give the story's order: kFirst, 101600101, is larger than kSecond, 101100101, yet
  // comes before it.
  static constexpr uint32_t kSecond = 101100101;
  static constexpr uint32_t kPassCopy = 101100201;
  static constexpr uint32_t kStrengthen = 101100301;
  static constexpr uint32_t kBeatWolves = 101100401;
  static constexpr uint32_t kSweep = 101100701;  // its guide begins when it is accepted
  static constexpr uint32_t kTravel = 101100801;
  static constexpr uint32_t kLast = 101102801;
  static constexpr uint32_t kBranch = 102100301;
  static constexpr uint32_t kDaily = 103100101;
  static constexpr uint32_t kOtherDaily = 103100201;
};
