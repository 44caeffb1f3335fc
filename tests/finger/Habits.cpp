/*
 * Turns a queue of server messages into another one, in which the same events are told
 * differently. A message is either dropped or goes through a fixed order: a refusal becomes the
 * answer itself, bag cells get back their items, default values go, and a list of changes becomes
 * a message for each. The first steps work on the game's own message classes, the later ones by
 * reflection on a second body read through the schemas, whose bytes are written back for each
 * message queued. The items last seen in the bag are kept between calls, so one object should see
 * the messages in their order.
 */
#include "finger/Habits.h"

#include <google/protobuf/text_format.h>

#include <algorithm>
#include <functional>
#include <set>
#include <string>
#include <utility>

using namespace Quen::Msg;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

// The game asks for these when it needs them, and takes a list that doesn't come at the login for empty.
bool needntBeSaid(const SvrMsg& message) {
  const int64_t request = message.msghead().msgact();
  const SvrMsgBody& body = message.msgbody();
  switch (message.msghead().msgid()) {
    // The role's data pass only as the answer to a query for them; sent along with another
    // request, they are dropped.
    case CS_MSG_QRY_ROLE:
      return request != CS_MSG_QRY_ROLE;
    case CS_MSG_PLAY_ROLE_ACTIVE_INFO_NOTIFY:
      return true;
    // Only an empty list that comes with the login is dropped. Later an empty list is news, as it
    // may replace one that had entries.
    case CS_MSG_ACCEPTED_TASK_LIST_UPDATE:
      return request == CS_MSG_ROLE_LOGIN && body.acceptedtasklistupdate().taskinfo().empty();
    case CS_MSG_ACCEPTABLE_TASK_LIST_UPDATE:
      return request == CS_MSG_ROLE_LOGIN && body.acceptabletasklistupdate().taskid().empty();
    default:
      return false;
  }
}

// The answers that can say themselves that the server has refused.
void refuseInTheAnswer(SvrMsg& message) {
  // Keyed by the request that was refused, which is also the id of its answer. Most answers have a
  // field for the code; the start of an offline mop shows the refusal by a battle id of -1 and
  // loses the code.
  static const std::map<int64_t, void (*)(SvrMsgBody&, int)> answers = {
      {CS_MSG_CALL_PET, [](SvrMsgBody& body, int code) { body.mutable_callpet()->set_mresult(code); }},
      {CS_MSG_DESTROY_PET, [](SvrMsgBody& body, int code) { body.mutable_destroypet()->set_mresult(code); }},
      {CS_MSG_START_OFFLINE_MOP, [](SvrMsgBody& body, int) { body.mutable_startofflinemoprsp()->set_battleid(-1); }},
      {CS_MSG_STOP_OFFLINE_MOP,
       [](SvrMsgBody& body, int code) { body.mutable_stopofflinemoprsp()->set_stopresult(code); }},
      {CS_MSG_CARD_ROLL_SELECT_AWARD,
       [](SvrMsgBody& body, int code) { body.mutable_cardrollselectawardrsp()->set_selectresult(code); }},
      {CS_MSG_ACTIVE_TREASURE_OPEN, [](SvrMsgBody& body, int code) { body.mutable_commmsg()->set_result(code); }},
      {CS_MSG_FIRST_PAY_GET, [](SvrMsgBody& body, int code) { body.mutable_firstpaygetrsp()->set_result(code); }},
  };
  const auto refuse = answers.find(message.msghead().msgact());
  if (message.msghead().msgid() != CS_MSG_COMM_SVR_MSG || refuse == answers.end()) return;
  // The code has to be read before the body is cleared, for it is in the part that goes.
  const int code = message.msgbody().commmsg().result();
  message.mutable_msghead()->set_msgid(static_cast<int>(refuse->first));
  message.clear_msgbody();
  refuse->second(*message.mutable_msgbody(), code);
}

// Compares the field as text with that of the type's prototype, which spares a case for each type
// of value. A number set to 0 whose default is 0 prints alike in both and so counts as default.
// The index -1 stands for a field that is not a list.
bool isDefault(const Message& message, const FieldDescriptor* field) {
  const Message& empty = *message.GetReflection()->GetMessageFactory()->GetPrototype(message.GetDescriptor());
  std::string text, usual;
  google::protobuf::TextFormat::PrintFieldValueToString(message, field, -1, &text);
  google::protobuf::TextFormat::PrintFieldValueToString(empty, field, -1, &usual);
  return text == usual;
}

// Works from the innermost messages outwards on fields that are set. Only optional single values
// are cleared: required ones must stay for the bytes to parse, lists of plain values are left
// alone, and a message that has become empty is still there. The types in `exact` keep their own
// values, but the messages inside them are thinned like others.
void omitDefaults(Message& message) {
  // Here a missing value means "as before", or nothing at all.
  static const std::set<std::string> exact = {"SvrMsgBody", "BossStateQryRsp", "RetRoomInfo", "OfflineMopInfoRsp"};
  const auto& access = *message.GetReflection();
  std::vector<const FieldDescriptor*> fields;
  access.ListFields(message, &fields);
  for (const FieldDescriptor* field : fields) {
    if (field->is_repeated()) {
      for (int i = 0; field->message_type() && i < access.FieldSize(message, field); ++i) {
        omitDefaults(*access.MutableRepeatedMessage(&message, field, i));
      }
    } else if (field->message_type()) {
      omitDefaults(*access.MutableMessage(&message, field));
    } else if (field->is_optional() && !exact.contains(message.GetDescriptor()->name()) && isDefault(message, field)) {
      access.ClearField(&message, field);
    }
  }
}

// News whose lists hold several changes that could as well come in a message each.
const FieldDescriptor* findChanges(const Message& body) {
  static const std::set<std::string> names = {"UnitAttrUpdate",   "CellsUpdate",       "SceneUpdate",
                                              "TaskStatusUpdate", "OfflineMopInfoRsp", "MailList"};
  std::vector<const FieldDescriptor*> fields;
  body.GetReflection()->ListFields(body, &fields);
  // The first match in the order of field numbers is taken, so a body with two such fields is
  // split by one of them only.
  const auto found = std::ranges::find_if(fields, [](const auto* field) { return names.contains(field->name()); });
  return found == fields.end() ? nullptr : *found;
}

// Calls `say` after each change of `news`, which has one entry of its lists at a time.
void tellOneByOne(Message& news, const std::function<void()>& say) {
  const auto& access = *news.GetReflection();
  // The copy keeps the full lists while `news` itself is emptied and refilled. Fields that are not
  // lists stay in `news` and are thus repeated in each message. With two entries in one list and
  // one in the next, `say` is called three times, in that order.
  const std::unique_ptr<Message> all(news.New());
  all->CopyFrom(news);
  std::vector<const FieldDescriptor*> lists;
  access.ListFields(*all, &lists);
  std::erase_if(lists, [](const FieldDescriptor* field) { return !field->is_repeated(); });
  // ListFields leaves out empty lists, so news without entries ends up here and is still told
  // once.
  if (lists.empty()) say();
  for (const FieldDescriptor* list : lists) {
    for (int i = 0; i < access.FieldSize(*all, list); ++i) {
      for (const FieldDescriptor* other : lists) access.ClearField(&news, other);
      access.AddMessage(&news, list)->CopyFrom(access.GetRepeatedMessage(*all, list, i));
      say();
    }
  }
}

}  // namespace

void Habits::retell(std::deque<SvrMsg>& messages) {
  // The queue is emptied first and filled again in the loop, so messages can vanish or multiply
  // without disturbing the iteration.
  for (SvrMsg& message : std::exchange(messages, {})) {
    if (needntBeSaid(message)) continue;
    refuseInTheAnswer(message);
    // Taken only after the refusal is dealt with, since that step replaces the body.
    SvrMsgBody& said = *message.mutable_msgbody();
    if (said.has_callpet()) said.mutable_callpet()->clear_m_pet();  // the list has it
    if (said.has_allcellsqry()) keepItems(*said.mutable_allcellsqry()->mutable_cell());
    if (said.has_cellsupdate()) keepItems(*said.mutable_cellsupdate()->mutable_updatedbagcell());

    const std::unique_ptr<Message> body = schemas_.read(said);
    omitDefaults(*body);
    // `said` lies inside `message`, so each copy pushed has the same head and the body as it is at
    // that moment.
    const auto say = [&] {
      said.ParseFromString(body->SerializeAsString());
      messages.push_back(message);
    };
    const FieldDescriptor* changes = findChanges(*body);
    changes ? tellOneByOne(*body->GetReflection()->MutableMessage(body.get(), changes), say) : say();
  }
}

// An emptied cell may still name what it held.
void Habits::keepItems(google::protobuf::RepeatedPtrField<PackageCell>& bag) {
  for (PackageCell& cell : bag) {
    // A cell not seen before gets an empty entry here, which has no item type and so adds nothing
    // below. If cell 3 held five pills and now comes with the number 0, the pill is written back
    // into it and the number stays 0: only the number tells that the cell is empty.
    ItemOverview& last = lastItems_[cell.cellindex()];
    if (cell.itemnum() > 0) {
      last = cell.item();
    } else if (last.has_itemtype()) {
      *cell.mutable_item() = last;
    }
  }
}
