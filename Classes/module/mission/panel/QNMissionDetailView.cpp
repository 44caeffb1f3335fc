/*
 * Rebuilds the details of one task from scratch whenever another is chosen.
 * `updateMissionDetailView` clears the old children, remembers the task's id and the object to
 * walk to, and then adds the texts, the awards and the buttons that suit its status. The button
 * handlers run later and rely on those two remembered numbers, not on the task data. Texts and
 * awards come from the task's table row, while status and progress come from the task data, so a
 * change in progress shows only after another update.
 */
#include "module/mission/panel/QNMissionDetailView.h"

#include "Hub.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/text/QNRichText.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"

using namespace engine;

namespace {

constexpr Color3 kLight{216, 199, 169};
constexpr Color3 kDark{51, 31, 9};
constexpr const char* kButton = "UI/common/button1.png";

// Picks the sentence by the first case that fits, so the order matters. A task still to be taken
// points to its NPC whatever its target is. Collecting and beating are tested before
// `MISSION_DONE`, so those tasks keep their counter when finished, for example 5/5, while other
// copy tasks then name the NPC. Without an NPC name the text is empty.
std::string describeTarget(const QNMissionData& task) {
  const QNTextReader& row = *tasks().getMissionDictById(task.taskId);
  const std::string npc = tasks().getNpcNameOf(task);
  if (npc.empty()) return {};
  if (task.status == MISSION_ACCEPTABLE || task.targetType == TARGET_TALK || task.targetType == TARGET_FIGHT_NPC) {
    return QNFormat::text("#2f1f15%s#l#22cd00%s#ffbb00%s#22cd00%s#l", say("target"), say("about"), npc, say("talk"));
  }
  if (!task.leadsIntoCopy()) {
    return QNFormat::text("#2f1f15%s#l#22cd00%s#l", say("target"), tasks().getMisContentByID(task.taskId));
  }

  // For tasks that lead into a copy, the first parameter is the copy, the second the item or
  // monster, and the third the number needed. The third is printed as the table's text, so
  // progress 2 with "5" gives 2/5.
  const auto copy = tables().getComCopyDataById(row.getUInt("target_param1"));
  const std::string place = copy ? copy->text : "";
  const uint32_t what = row.getUInt("target_param2");
  if (task.targetType == TARGET_COLLECT) {
    return QNFormat::text("#2f1f15%s#l#22cd00%s#ffbb00%s#22cd00%s#ffbb00%s%d/%s#l", say("target"), say("goto"), place,
                          say("collect"), items().getItemNameById(Quen::Msg::ITEM_TYPE_PROPS, what), task.progress,
                          row.getString("target_param3"));
  }
  if (task.targetType == TARGET_BEAT) {
    const QNTextReader* monster = hub().getMonsterDictById(what);
    return QNFormat::text("#2f1f15%s#l#22cd00%s%s%s#ffbb00%s%d/%s#l", say("target"), say("goto"), place, say("beat"),
                          monster ? monster->getString("monsterName") : "", task.progress,
                          row.getString("target_param3"));
  }
  if (task.status == MISSION_DONE) {
    return QNFormat::text("#2f1f15%s#l#ffbb00%s#22cd00%s#l", say("about"), npc, say("talk"));
  }
  return QNFormat::text("#2f1f15%s#l#22cd00%s#ffbb00%s#l", say("target"), say("pass through"), place);
}

}  // namespace

QNMissionDetailView* QNMissionDetailView::create(Callback<> onWalk) {
  auto* view = make<QNMissionDetailView>();
  view->setContentSize({1193, 722});
  view->onWalk_ = std::move(onWalk);
  return view;
}

void QNMissionDetailView::clearAll() {
  removeAllChildren();
  setVisible(false);
  taskId_ = traceTarget_ = 0;
}

void QNMissionDetailView::updateMissionDetailView(uint32_t taskId) {
  // Clearing comes before the lookup, so an id that isn't found leaves the view empty and hidden
  // instead of showing the previous task.
  clearAll();
  tasks().setCurrentInstanceId(0);
  const QNMissionData* task = tasks().getMissionDataByMissionId(taskId);
  if (!task) return;
  taskId_ = taskId;
  traceTarget_ = tasks().getTraceId(taskId);
  setVisible(true);
  QNParts::label(this, say("title") + task->name,
                 {.size = 24, .color = kLight, .box = {240, 38}, .alignVertical = VAlign::Top},
                 {.at = {785, 566}, .tag = kTitle});
  QNParts::label(this, "    " + tasks().getMissionWords(taskId),
                 {.size = 20, .color = kLight, .box = {480, 135}, .align = HAlign::Left, .alignVertical = VAlign::Top},
                 {.at = {660, 408}, .tag = kWords});
  QNParts::richText(this, "", 24, {330, 70}, {.at = {655, 328}, .tag = kTarget})->fitString(describeTarget(*task));
  showAwards();
  showButtons(*task);
}

void QNMissionDetailView::showAwards() {
  // Needs a table row for `taskId_`, which is dereferenced unchecked; call this only once the task
  // has been found.
  const QNTextReader& row = *tasks().getMissionDictById(taskId_);
  const QNParts::Font line{.size = 20, .color = kDark, .box = {200, 50}};
  QNParts::label(this, say("award"), {.size = 20, .color = kDark, .box = {150, 50}},
                 {{690, 272}, QNParts::kMiddle, 0, kAwardHeading});
  QNParts::label(this, say("coin") + row.getString("award_copper_coin"), line,
                 {{990, 200}, QNParts::kMiddle, 0, kCopper});
  QNParts::label(this, say("exp") + row.getString("award_exp"), line, {{795, 200}, QNParts::kMiddle, 0, kExperience});

  frames::load("items.plist");
  frames::load("Equip.plist");
  int index = 0;
  for (const QNMissionModel::AwardItem& item : tasks().getAwardItems(taskId_)) {
    // Frames stand 95 apart: the first three are centred at x 790, 885 and 980.
    const Vec2 place{790 + 95 * static_cast<float>(index), 272};
    // Frame tags count up from 12 and `kReceive` is 17, so five awards fit before the tags meet.
    // Icons may use 18 and above freely, being children of their frames.
    Node* frame = QNParts::picture(this, "UI/common/itemFrame.png", {place, QNParts::kMiddle, 0, kFirstFrame + index});
    if (!frame) return;
    frame->setScale(0.78f);
    Node* icon =
        QNParts::picture(frame, item.icon, {QNParts::middleOf(frame), QNParts::kMiddle, 0, kFirstIcon + index});
    ++index;
    // A single item gets no number. The index has already moved on, so skipping the label doesn't
    // disturb the next place.
    if (item.count <= 1) continue;
    QNParts::label(icon, std::to_string(item.count),
                   {.size = 20, .box = {64, 64}, .align = HAlign::Right, .alignVertical = VAlign::Bottom}, {.z = 1});
  }
}

void QNMissionDetailView::showButtons(const QNMissionData& task) {
  QNParts::button(this, {.picture = kButton, .caption = say("find way")}, {this, &QNMissionDetailView::findWay},
                  {{990, 409}, QNParts::kTopLeft, 0, kFindWay});
  // A task not yet taken can be neither given up nor handed in, so walking to it is all that is
  // offered.
  if (task.status == MISSION_ACCEPTABLE) return;
  // Main tasks get no button to give them up.
  if (!task.isMain()) {
    QNParts::button(this, {.picture = kButton, .caption = say("give up")}, {this, [this](Node*) { giveUp(); }},
                    {.at = {700, 55}, .tag = kGiveUp});
  }
  // Only a sign: awards are had from the NPC.
  Node* sign = QNParts::picture(this, kButton, {.at = {990, 55}, .tag = kReceive});
  if (!sign) return;
  sign->setColor(Color3{128, 128, 128});
  QNParts::label(sign, say("receive"), {.size = 32, .color = colors::kIvory},
                 {QNParts::middleOf(sign), QNParts::kMiddle})
      ->setFont(QNLabelTTF::kArtFont);
}

void QNMissionDetailView::findWay() {
  onWalk_();  // first, because arriving does nothing while a panel is open, and the role may stand there already
  hub().runToStageObj(traceTarget_);
}

void QNMissionDetailView::giveUp() const {
  // While an earlier request to abort is pending, further taps do nothing, so repeated tapping
  // doesn't send it again.
  if (!Quen::isPending(Quen::Msg::CS_MSG_TASK_ABORT)) tasks().abortMission(taskId_);
}
