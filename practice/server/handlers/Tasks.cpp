/*
 * Keeps a role's tasks: what it may take, how far each one is and what it earns. The TaskBook
 * holds it all: storyDone and dailyDone are positions in the sorted lists of the table, and taken
 * holds the very messages the game is sent. Accepting puts a task into taken, deeds that come in
 * through notice move it on, and handing it in gives the awards and raises the position. The lists
 * are then told again, as what is offered follows from those positions.
 */
#include "practice/server/handlers/Tasks.h"

#include <algorithm>
#include <vector>

#include "practice/server/Awards.h"
#include "practice/server/Feature.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

using Task = TableRow;
using Tasks = std::vector<const Task*>;

// Compared with the column task_type, so the order of the names matters: kBranch is 2 and kDaily
// is 3.
enum Kind { kMain = 1, kBranch, kDaily };
// Compared with target_type. The values skip 5, so kReachLevel is 7 and kStrengthen is 8; a 5
// falls to the default branches below.
enum Goal { kTalk = 1, kPassCopy, kCollect, kBeat, kFight = 6, kReachLevel, kStrengthen };

constexpr size_t kDailiesADay = 10;
constexpr size_t kAwardItems = 4;
constexpr int kNoSuchTask = 0x5001;
constexpr int kNotDone = 0x5002;

// --- the table

const Task& taskOf(uint32_t id) { return table("task_attr_config.cfg")[id]; }

// The pointers lead to the table's own rows, and mayTake relies on that when it compares
// addresses. The sorting matters as well, because the counts in TaskBook serve as indexes into
// these lists.
Tasks allOf(Kind kind) {
  Tasks tasks;
  for (const Task& task : table("task_attr_config.cfg")) {
    if (task.number("task_type") == kind) tasks.push_back(&task);
  }
  std::ranges::sort(tasks, {}, [](const Task* task) { return task->number("order"); });
  return tasks;
}

bool is(Kind kind, uint32_t id) { return taskOf(id).number("task_type") == kind; }

Awards awardsOf(World& world, const Task& task) {
  Awards awards = {{Award::kCopper, 0, task.number("award_copper_coin")},
                   {Award::kExperience, 0, task.number("award_exp")}};
  for (size_t n = 1; n <= kAwardItems; ++n) {
    const Award item{task.number("type_award_item", n), task.number("id_award_item", n),
                     task.number("num_award_item", n)};
    // A count of 0 marks an unused column. Items for another job are left out, so one row can list
    // an item for each job and the role gets its own.
    if (item.count != 0 && !isForOtherJob(world, item)) awards.push_back(item);
  }
  return awards;
}

// --- what a role may take

AcceptedTask* findTaken(TaskBook& book, uint32_t id) {
  const auto found = std::ranges::find(book.taken, id, &AcceptedTask::taskid);
  // The pointer leads into book.taken and holds only until a task is added or dropped.
  return found == book.taken.end() ? nullptr : &*found;
}

void drop(TaskBook& book, uint32_t id) {
  std::erase_if(book.taken, [id](const AcceptedTask& task) { return task.taskid() == id; });
}

// By turns, one at a time.
const Task* getDailyTask(const TaskBook& book) {
  const Tasks dailies = allOf(kDaily);
  // With 4 daily tasks and 5 done today, 5 % 4 = 1 chooses the second. After the tenth there is
  // none until the next day. The table must hold at least one daily task for the remainder to
  // work.
  return book.dailyDone < kDailiesADay ? dailies[book.dailyDone % dailies.size()] : nullptr;
}

// In the town; the daily task has a board of its own.
Tasks getOffered(World& world) {
  TaskBook& book = world.ofRole<TaskBook>();
  const Tasks story = allOf(kMain);
  Tasks offered;
  // Only the next main task is ever offered, so the story can't be played out of order.
  if (book.storyDone < story.size()) offered.push_back(story[book.storyDone]);
  for (const Task* branch : allOf(kBranch)) {
    // This takes the orders of the main tasks to count up from 1: a branch that follows the one of
    // order 5 is due once storyDone is 5.
    const bool isDue = taskOf(branch->number("prev_task_id")).number("order") <= book.storyDone;
    if (isDue && !book.branchesDone.contains(branch->id)) offered.push_back(branch);
  }
  std::erase_if(offered, [&](const Task* task) {
    return findTaken(book, task->id) || task->number("lowest_role_level") > world.role().level();
  });
  return offered;
}

bool mayTake(World& world, const Task& task) {
  TaskBook& book = world.ofRole<TaskBook>();
  // The daily task is not among the offered ones and needs its own check. Once the day's tasks are
  // done the pointer is null, no task equals it, and a daily one is refused below.
  if (&task == getDailyTask(book)) return !findTaken(book, task.id);
  return std::ranges::count(getOffered(world), &task) > 0;
}

// --- telling the game

void tellProgress(World& world, Reply& reply, const AcceptedTask& task) {
  TaskStatusUpdateNotify& news = *reply.add(CS_MSG_TASK_STATUS_UPDATE).mutable_taskstatusupdate();
  news.set_roleid(world.roles.playing);
  *news.add_taskinfo() = task;
}

void tellLists(World& world, Reply& reply) {
  std::vector<AcceptedTask> doneBranches;
  AcceptedTaskListUpdateNotify& taken = *reply.add(CS_MSG_ACCEPTED_TASK_LIST_UPDATE).mutable_acceptedtasklistupdate();
  taken.set_roleid(world.roles.playing);
  for (const AcceptedTask& task : world.ofRole<TaskBook>().taken) {
    if (is(kDaily, task.taskid())) continue;
    // told refers to the copy inside the message, so the changed status below doesn't touch the
    // book.
    AcceptedTask& told = *taken.add_taskinfo() = task;
    if (!is(kBranch, task.taskid()) || task.status() != TASK_STATUS_DONE) continue;
    // The game leaves out branches that come as done in a new list; it hears of it afterwards.
    told.set_status(TASK_STATUS_ACCEPTED);
    doneBranches.push_back(task);
  }
  AcceptableTaskListUpdateNotify& offered =
      *reply.add(CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE).mutable_acceptabletasklistupdate();
  offered.set_roleid(world.roles.playing);
  for (const Task* task : getOffered(world)) offered.add_taskid(task->id);
  // These go after both lists, so that the game already knows the branches as accepted when it
  // hears they are done.
  for (const AcceptedTask& task : doneBranches) tellProgress(world, reply, task);
}

void tellDaily(World& world, Reply& reply) {
  TaskBook& book = world.ofRole<TaskBook>();
  AllAcceptedDailyTaskQryRsp& answer = *reply.add(CS_MSG_DAILY_TASK_QRY).mutable_dailytaskqryrsp();
  answer.set_curcount(static_cast<uint32_t>(book.dailyDone));
  const Task* daily = getDailyTask(book);
  // With the day's tasks used up, the answer holds the count alone.
  if (!daily) return;
  AcceptedTask& info = *answer.add_taskinfo();
  if (const AcceptedTask* taken = findTaken(book, daily->id)) {
    info = *taken;
  } else {
    info.set_taskid(daily->id);
    info.set_status(TASK_STATUS_ACCEPTABLE);
  }
}

// --- goals

uint32_t getBestImprovement(World& world) {
  uint32_t best = 0;
  for (const auto& [wearer, slots] : world.things().worn) {
    for (const auto& [slot, equip] : slots) best = std::max(best, equip.improvelevel());
  }
  return best;
}

uint32_t neededFor(const Task& task) {
  switch (task.number("target_type")) {
    case kTalk:
      // Needing nothing, a talk is done from the moment it is accepted; handing it in is all that
      // is left.
      return 0;
    case kCollect:
    case kBeat:
      return task.number("target_param3");
    case kReachLevel:
    case kStrengthen:
      return task.number("target_param1");
    default:
      return 1;
  }
}

// What the role has towards the goal without doing any more.
uint32_t standingOf(World& world, const Task& task) {
  // Level and strengthening can be read off the role, so earlier effort counts. The other goals
  // start at 0 and grow only by deeds.
  const uint32_t goal = task.number("target_type");
  return goal == kReachLevel ? world.role().level() : goal == kStrengthen ? getBestImprovement(world) : 0;
}

bool countsFor(const Task& task, const Deed& deed) {
  switch (task.number("target_type")) {
    case kPassCopy:
      return deed.kind == Deed::kPassedCopy && deed.id == task.number("target_param1");
    case kBeat:
      return deed.kind == Deed::kBeatMonster && deed.id == task.number("target_param2");
    case kCollect:
    case kFight:
      // Collecting is counted by the monsters beaten, not by items in the bag, and the monster
      // stands in another column than for kBeat.
      return deed.kind == Deed::kBeatMonster && deed.id == task.number("target_param4");
    default:
      return false;
  }
}

void setProgress(AcceptedTask& taken, uint32_t progress) {
  const uint32_t needed = neededFor(taskOf(taken.taskid()));
  // Capped at what is needed: 7 beaten of 5 is stored as 5, and the task is done.
  taken.set_targetresult1(std::min(progress, needed));
  taken.set_status(progress >= needed ? TASK_STATUS_DONE : TASK_STATUS_ACCEPTED);
}

void moveOn(World& world, Reply& reply, AcceptedTask& taken, uint32_t progress) {
  // Progress never falls and the game hears only of changes. Taking off the best equipment, for
  // example, doesn't undo a strengthening goal.
  if (taken.status() == TASK_STATUS_DONE || progress <= taken.targetresult1()) return;
  setProgress(taken, progress);
  tellProgress(world, reply, taken);
}

void notice(World& world, Reply& reply, const Deed& deed) {
  for (AcceptedTask& taken : world.ofRole<TaskBook>().taken) {
    const Task& task = taskOf(taken.taskid());
    // A deed that doesn't count gives a standing of 0 for the counted goals, which moveOn ignores.
    // For level and strengthening the standing is read afresh at each deed, whatever its kind.
    moveOn(world, reply, taken, countsFor(task, deed) ? taken.targetresult1() + deed.count : standingOf(world, task));
  }
  if (deed.kind != Deed::kReachedLevel) return;
  // The difference is the level before the rise. Going from 19 to 21 gives 21 - 2 = 19, so offered
  // tasks that ask for 20 or 21 are new and the lists are sent again.
  const auto hasWaited = [&](const Task* task) { return task->number("lowest_role_level") > deed.id - deed.count; };
  if (std::ranges::any_of(getOffered(world), hasWaited)) tellLists(world, reply);
}

// --- requests

void accept(const CltMsg& request, World& world, Reply& reply) {
  const Task& task = taskOf(request.msgbody().taskaccept().taskid());
  if (!mayTake(world, task)) return reply.refuse(kNoSuchTask);
  AcceptedTask& taken = world.ofRole<TaskBook>().taken.emplace_back();
  taken.set_taskid(task.id);
  // Called directly and not through moveOn, which would return at a progress of 0 and leave the
  // new task without a status.
  setProgress(taken, standingOf(world, task));
  *reply.add().mutable_taskaccept()->mutable_taskinfo() = taken;
  tellLists(world, reply);
}

// Handing in and giving up are answered alike.
void end(World& world, Reply& reply, uint32_t id) {
  drop(world.ofRole<TaskBook>(), id);
  TaskCommitRsp& answer = *reply.add().mutable_taskcommit();
  answer.set_taskid(id);
  answer.set_resultcode(0);
  tellLists(world, reply);
}

void handIn(const CltMsg& request, World& world, Reply& reply) {
  TaskBook& book = world.ofRole<TaskBook>();
  const uint32_t id = request.msgbody().taskcommit().taskid();
  const AcceptedTask* taken = findTaken(book, id);
  if (!taken || taken->status() != TASK_STATUS_DONE) return reply.refuse(kNotDone);
  // Nothing in the book has changed yet, so if the awards can't be given the task stays done and
  // can be handed in later.
  if (!give(world, reply, awardsOf(world, taskOf(id)))) return;
  if (is(kMain, id)) ++book.storyDone;
  if (is(kBranch, id)) book.branchesDone.insert(id);
  if (is(kDaily, id)) ++book.dailyDone;
  // The counts have to be raised before this, since it tells the lists that follow from them. It
  // also drops the task, after which taken must not be used.
  end(world, reply, id);
}

void giveUp(const CltMsg& request, World& world, Reply& reply) {
  const uint32_t id = request.msgbody().taskabort().taskid();
  // A main task can't be given up. A branch or daily task can, and may be taken again, as no count
  // has moved.
  if (is(kMain, id) || !findTaken(world.ofRole<TaskBook>(), id)) return reply.refuse(kNoSuchTask);
  end(world, reply, id);
}

void firstWalk(const CltMsg&, World&, Reply&) {}  // only a report

// With the whole story counted as done no main task is offered any more, and branches are held
// back only by level or by being taken or done.
void advance(World& world) { world.ofRole<TaskBook>().storyDone = allOf(kMain).size(); }

// A daily task that wasn't handed in is lost.
void beginDay(World& world, Reply&) {
  TaskBook& book = world.ofRole<TaskBook>();
  book.dailyDone = 0;
  std::erase_if(book.taken, [](const AcceptedTask& task) { return is(kDaily, task.taskid()); });
}

}  // namespace

extern const Feature tasks = {
    .answers =
        {
            {CS_MSG_TASK_ACCEPT, accept},
            {CS_MSG_TASK_COMMIT, handIn},
            {CS_MSG_TASK_ABORT, giveUp},
            {CS_MSG_DAILY_TASK_QRY, plainly<tellDaily>},
            {CS_MSG_FIND_FIRST_NPC, firstWalk},
        },
    .entered = tellLists,
    .noticed = notice,
    .newDay = beginDay,
    .advanced = advance,
};

}  // namespace practice::handlers

void practice::reachGoal(World& world, Reply& reply, uint32_t taskId) {
  AcceptedTask* taken = handlers::findTaken(world.ofRole<TaskBook>(), taskId);
  // Going through moveOn tells the game as for real progress, and leaves a task that is already
  // done as it is.
  if (taken) handlers::moveOn(world, reply, *taken, handlers::neededFor(handlers::taskOf(taskId)));
}
