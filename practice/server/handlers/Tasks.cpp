#include "practice/server/handlers/Tasks.h"

#include <algorithm>
#include <vector>

#include "practice/server/Feature.h"
#include "practice/server/Player.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

struct Task {
  uint32_t id;
  uint32_t goal;  // steps until it is done; 0: only a walk to somebody
  uint32_t copper;
  uint32_t experience;
  size_t storyBefore = 0;  // main tasks that must be done first
};

// One after the other.
constexpr Task story[] = {
    {101600101, 0, 50, 40},   {101100101, 0, 100, 80},  {101100201, 1, 200, 160},
    {101100301, 1, 200, 220}, {101100401, 5, 300, 320}, {101100501, 3, 300, 420},
    {101100601, 1, 800, 900}, {101100801, 0, 500, 600}, {101101001, 1, 1200, 1500},
};
constexpr Task branches[] = {{102100301, 0, 150, 120, 3}};
// By turns, one at a time.
constexpr Task dailies[] = {{103100101, 1, 100, 100}, {103100201, 1, 100, 120}, {103100301, 3, 120, 150}};
constexpr size_t dailiesADay = 10;

constexpr int noSuchTask = 0x5001;
constexpr int notDone = 0x5002;

bool isBranch(uint32_t id) { return std::ranges::find(branches, id, &Task::id) != std::end(branches); }

const Task* getStoryTask(const TaskBook& book) {
  return book.storyDone < std::size(story) ? &story[book.storyDone] : nullptr;
}

const Task* getDailyTask(const TaskBook& book) {
  return book.dailyDone < dailiesADay ? &dailies[book.dailyDone % std::size(dailies)] : nullptr;
}

AcceptedTask* findTaken(TaskBook& book, uint32_t id) {
  const auto found = std::ranges::find(book.taken, id, &AcceptedTask::taskid);
  return found == book.taken.end() ? nullptr : &*found;
}

// What the role may take in the town; the daily task has a board of its own.
std::vector<const Task*> getOffered(TaskBook& book) {
  std::vector<const Task*> offered;
  if (const Task* next = getStoryTask(book)) offered.push_back(next);
  for (const Task& branch : branches) {
    if (book.storyDone >= branch.storyBefore && !book.branchesDone.contains(branch.id)) offered.push_back(&branch);
  }
  std::erase_if(offered, [&](const Task* task) { return findTaken(book, task->id); });
  return offered;
}

// The task itself, whether it is offered or taken.
const Task* findTask(const TaskBook& book, uint32_t id) {
  const Task* daily = getDailyTask(book);
  if (daily && daily->id == id) return daily;
  const Task* next = getStoryTask(book);
  if (next && next->id == id) return next;
  const auto* branch = std::ranges::find(branches, id, &Task::id);
  return branch == std::end(branches) ? nullptr : branch;
}

void tellLists(World& world, Reply& reply) {
  TaskBook& book = world.ofRole<TaskBook>();
  const Task* daily = getDailyTask(book);
  TaskStatusUpdateNotify news;
  AcceptedTaskListUpdateNotify& taken = *reply.add(CS_MSG_ACCEPTED_TASK_LIST_UPDATE).mutable_acceptedtasklistupdate();
  taken.set_roleid(world.roles.playing);
  for (const AcceptedTask& task : book.taken) {
    if (daily && task.taskid() == daily->id) continue;
    *taken.add_taskinfo() = task;
    if (!isBranch(task.taskid()) || task.status() != TASK_STATUS_DONE) continue;
    // The game leaves out branches that come as done in a new list; it hears of it afterwards.
    taken.mutable_taskinfo()->rbegin()->set_status(TASK_STATUS_ACCEPTED);
    *news.add_taskinfo() = task;
  }
  AcceptableTaskListUpdateNotify& offered =
      *reply.add(CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE).mutable_acceptabletasklistupdate();
  offered.set_roleid(world.roles.playing);
  for (const Task* task : getOffered(book)) offered.add_taskid(task->id);
  if (news.taskinfo().empty()) return;
  news.set_roleid(world.roles.playing);
  *reply.add(CS_MSG_TASK_STATUS_UPDATE).mutable_taskstatusupdate() = news;
}

void tellDaily(World& world, Reply& reply) {
  TaskBook& book = world.ofRole<TaskBook>();
  AllAcceptedDailyTaskQryRsp& answer = *reply.add(CS_MSG_DAILY_TASK_QRY).mutable_dailytaskqryrsp();
  answer.set_curcount(static_cast<uint32_t>(book.dailyDone));
  const Task* daily = getDailyTask(book);
  if (!daily) return;
  AcceptedTask& info = *answer.add_taskinfo();
  if (const AcceptedTask* taken = findTaken(book, daily->id)) {
    info = *taken;
  } else {
    info.set_taskid(daily->id);
    info.set_status(TASK_STATUS_ACCEPTABLE);
  }
}

void tell(World& world, Reply& reply, uint32_t taskId) {
  tellLists(world, reply);
  if (std::ranges::find(dailies, taskId, &Task::id) != std::end(dailies)) tellDaily(world, reply);
}

// Later: copies and equipment move a task forward. Until the server knows them, time does.
void work(World& world, Reply& reply, uint32_t taskId) {
  reply.after(world.ofRole<TaskBook>().stepMilliseconds,
              [taskId, role = world.roles.playing](World& then, Reply& later) {
                TaskBook& book = then.ofRole<TaskBook>(role);
                AcceptedTask* taken = findTaken(book, taskId);
                const Task* task = findTask(book, taskId);
                if (then.roles.playing != role || !taken || !task || taken->status() != TASK_STATUS_ACCEPTED) return;
                taken->set_targetresult1(taken->targetresult1() + 1);
                if (taken->targetresult1() >= task->goal) taken->set_status(TASK_STATUS_DONE);
                TaskStatusUpdateNotify& news = *later.add(CS_MSG_TASK_STATUS_UPDATE).mutable_taskstatusupdate();
                news.set_roleid(role);
                *news.add_taskinfo() = *taken;
                work(then, later, taskId);
              });
}

void accept(const CltMsg& request, World& world, Reply& reply) {
  TaskBook& book = world.ofRole<TaskBook>();
  const uint32_t id = request.msgbody().taskaccept().taskid();
  const Task* task = findTask(book, id);
  if (!task || findTaken(book, id) || book.branchesDone.contains(id) || book.storyDone < task->storyBefore) {
    return reply.refuse(noSuchTask);
  }
  AcceptedTask taken;
  taken.set_taskid(id);
  taken.set_status(task->goal == 0 ? TASK_STATUS_DONE : TASK_STATUS_ACCEPTED);
  book.taken.push_back(taken);
  *reply.add().mutable_taskaccept()->mutable_taskinfo() = taken;
  tell(world, reply, id);
  work(world, reply, id);
}

void handIn(const CltMsg& request, World& world, Reply& reply) {
  TaskBook& book = world.ofRole<TaskBook>();
  const uint32_t id = request.msgbody().taskcommit().taskid();
  const Task* task = findTask(book, id);
  const AcceptedTask* taken = findTaken(book, id);
  if (!task || !taken || taken->status() != TASK_STATUS_DONE) return reply.refuse(notDone);
  std::erase_if(book.taken, [id](const AcceptedTask& old) { return old.taskid() == id; });
  if (task == getStoryTask(book)) {
    ++book.storyDone;
  } else if (task == getDailyTask(book)) {
    ++book.dailyDone;
  } else {
    book.branchesDone.insert(id);
  }
  TaskCommitRsp& answer = *reply.add().mutable_taskcommit();
  answer.set_taskid(id);
  answer.set_resultcode(0);
  gain(world, reply, ROLE_ATTR_COPPER, task->copper);
  gain(world, reply, ROLE_ATTR_EXP, task->experience);
  tell(world, reply, id);
}

// Answered like handing in.
void giveUp(const CltMsg& request, World& world, Reply& reply) {
  const uint32_t id = request.msgbody().taskabort().taskid();
  std::erase_if(world.ofRole<TaskBook>().taken, [id](const AcceptedTask& old) { return old.taskid() == id; });
  TaskCommitRsp& answer = *reply.add().mutable_taskcommit();
  answer.set_taskid(id);
  answer.set_resultcode(0);
  tell(world, reply, id);
}

void daily(const CltMsg&, World& world, Reply& reply) { tellDaily(world, reply); }

void firstWalk(const CltMsg&, World&, Reply&) {}  // only a report

void loginAward(const CltMsg&, World& world, Reply& reply) {
  PlayRoleLoginAwardInfoRsp& answer = *reply.add().mutable_playroleloginawardinforsp();
  answer.set_seriesdays(world.today().loginDays);
  answer.set_awardgetday(world.today().loginAwardsTaken);
}

void goOnWithTasks(World& world, Reply& reply) {
  tellLists(world, reply);
  for (const AcceptedTask& task : world.ofRole<TaskBook>().taken) work(world, reply, task.taskid());
}

void advance(World& world) { world.ofRole<TaskBook>().storyDone = std::size(story); }

}  // namespace

extern const Feature tasks = {
    .answers =
        {
            {CS_MSG_TASK_ACCEPT, accept},
            {CS_MSG_TASK_COMMIT, handIn},
            {CS_MSG_TASK_ABORT, giveUp},
            {CS_MSG_DAILY_TASK_QRY, daily},
            {CS_MSG_FIND_FIRST_NPC, firstWalk},
            {CS_MSG_LOGIN_AWARD_INFO, loginAward},
        },
    .entered = goOnWithTasks,
    .advanced = advance,
};

}  // namespace practice::handlers
