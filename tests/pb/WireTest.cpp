/*
 * Checks the wire format of the game's generated message classes. Some tests compare them with
 * bytes written out by hand, both ways. Others let `Schemas` build and fill a frame from the
 * run-time descriptors, serialize it, and parse those bytes with the game's class; bytes are the
 * link, as the two kinds of message share no type. The later tests drop required fields, add
 * unknown ones or damage the frame before parsing, to see what is refused and what is still read.
 */
#include <google/protobuf/stubs/logging.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <random>

#include "pb/Schemas.h"
#include "pb/msg.pb.h"

using namespace Quen::Msg;
using google::protobuf::FieldDescriptor;
using google::protobuf::MessageLite;

namespace {

std::string hex(const std::string& bytes) {
  std::string text;
  // Unsigned, because a negative char would be widened and printed as FFFFFFFF in place of FF.
  for (const unsigned char byte : bytes) {
    // Room for a space, two digits and the closing zero. The space is left out for the first byte:
    // 0A 06.
    char digits[4];
    std::snprintf(digits, sizeof digits, text.empty() ? "%02X" : " %02X", byte);
    text += digits;
  }
  return text;
}

// A message set up with the game's own accessors, and the bytes that the servers expect for it.
struct Example {
  // Held by the base class, so that messages of different types fit in one array.
  std::shared_ptr<MessageLite> message;
  std::string bytes;
};

// `Message` is named by the caller and `Setup` deduced. The setup sees the concrete type with its
// accessors before the message is stored as a MessageLite.
template <class Message, class Setup>
Example example(const std::string& bytes, Setup setup) {
  const auto message = std::make_shared<Message>();
  setup(*message);
  return {message, bytes};
}

// A template because the heads of client and server messages are different classes. `uin` is left
// to the caller, since server heads are written without it.
template <class Head>
void setHead(Head* head, int msgId) {
  head->set_msgid(msgId);
  head->set_msgact(msgId);
}

TEST(Wire, BytesAsTheServersExpectThem) {
  const Example examples[] = {
      example<CltMsg>("0A 06 08 02 10 00 18 02",
                      [](CltMsg& m) {
                        setHead(m.mutable_msghead(), CS_MSG_SERVER_TIME);
                        // Set explicitly, as a zero is written (10 00) once the field is present.
                        m.mutable_msghead()->set_uin(0);
                      }),
      example<CltMsg>("0A 08 08 F5 1C 10 00 18 F5 1C",
                      [](CltMsg& m) {
                        setHead(m.mutable_msghead(), CS_MSG_SVR_LIST_RQST);
                        m.mutable_msghead()->set_uin(0);
                      }),
      example<CltMsg>("0A 08 08 CA 01 10 05 18 CA 01 12 03 D8 0C 01",
                      [](CltMsg& m) {
                        // Here 0A 08 opens a head of 8 bytes. CA 01 is 0x4A + 1 * 128 = 202, the
                        // message id. In the body, D8 0C is 0x58 + 12 * 128 = 1624 = 203 * 8 + 0:
                        // field 203 as a varint, followed by its value 1.
                        setHead(m.mutable_msghead(), CS_MSG_BATTLE_CHG_SCENE);
                        m.mutable_msghead()->set_uin(5);
                        m.mutable_msgbody()->set_battlechgscene(1);
                      }),
      example<CltMsg>("12 00", [](CltMsg& m) { m.mutable_msgbody(); }),
      example<SvrMsg>("0A 05 08 01 10 96 0A 12 04 0A 02 08 03",
                      [](SvrMsg& m) {
                        m.mutable_msghead()->set_msgid(CS_MSG_COMM_SVR_MSG);
                        // 96 0A on the wire: 0x16 + 10 * 128 = 1302. Id and act differ here, so
                        // swapping them would show.
                        m.mutable_msghead()->set_msgact(1302);
                        m.mutable_msgbody()->mutable_commmsg()->set_result(3);
                      }),
      // Present though zero or empty.
      example<SvrMsgBody>("10 00", [](SvrMsgBody& m) { m.set_servertime(0); }),
      example<CltMsgBody>("A2 AF 01 00", [](CltMsgBody& m) { m.mutable_activecard(); }),
      // Ascending numbers, whatever was set first.
      example<CltMsgBody>("EA A5 02 00 8A AC 02 00",
                          [](CltMsgBody& m) {
                            m.mutable_fchecklogin();
                            m.mutable_firstpayinforqst();
                          }),
      example<CltMsgBody>("BA 51 02 08 07 C2 51 02 08 07",
                          [](CltMsgBody& m) {
                            m.mutable_deletemail()->set_id(7);
                            m.mutable_takemailitems()->set_id(7);
                          }),
      example<BoutTarget>("08 01 10 01 22 04 08 02 10 01 30 04",
                          [](BoutTarget& m) {
                            // Set first and yet written last, as 30 04: its number, 6, is the
                            // highest.
                            m.set_status(4);
                            m.set_uid(1);
                            m.set_ishit(1);
                            m.add_states()->set_stateid(2);
                            m.mutable_states(0)->set_type(1);
                          }),
      // Large and negative numbers.
      example<CltMsgBody>("E0 0C FF FF FF FF FF FF FF FF FF 01", [](CltMsgBody& m) { m.set_targetroleid(UINT64_MAX); }),
      example<TakeOffEquipRqst>("08 01 10 03 18 FF FF FF FF 0F",
                                [](TakeOffEquipRqst& m) {
                                  m.set_masterid(1);
                                  m.set_equiptype(EQUIP_TYPE_WEAPON);
                                  // The largest 32-bit number takes five bytes, while the 64-bit
                                  // one above takes ten.
                                  m.set_dstcellindex(UINT32_MAX);
                                }),
      example<OneAttr>("08 01 10 FB FF FF FF FF FF FF FF FF 01",
                       [](OneAttr& m) {
                         m.set_attrtype(ROLE_ATTR_STR);
                         // A negative number is extended to 64 bits before it is written, so even
                         // -5 takes ten bytes, from FB to 01.
                         m.set_attrvalue(-5);
                       }),
      // Numbers left out of a message.
      example<RoleCreateRqst>("12 02 61 62 18 01 20 02",
                              [](RoleCreateRqst& m) {
                                // The first tag, 12, is field 2 with a length, so the name's
                                // number is 2, not 1.
                                m.set_rolename("ab");
                                m.set_sex(1);
                                m.set_job(2);
                              }),
      example<InitPosition>("10 65 18 01 20 02",
                            [](InitPosition& m) {
                              m.set_sceneid(101);
                              m.set_posx(1);
                              m.set_posy(2);
                            }),
      example<TrainRqst>("08 09 18 03",
                         [](TrainRqst& m) {
                           m.set_roleid(9);
                           m.set_type(3);
                         }),
      // Lists of numbers are not packed.
      example<UpgradeGemRqst>("08 01 10 01 18 00 20 04 20 05 20 06",
                              [](UpgradeGemRqst& m) {
                                m.set_masterid(1);
                                m.set_equiptype(EQUIP_TYPE_NECKLACE);
                                m.set_holeindex(0);
                                // Each element repeats the tag: 20 04 20 05 20 06. A packed list
                                // would be 22 03 04 05 06.
                                for (const uint32_t cell : {4, 5, 6}) m.add_cellindex(cell);
                              }),
  };
  for (const Example& each : examples) {
    SCOPED_TRACE(each.message->GetTypeName() + " " + each.bytes);
    // The partial calls don't insist on required fields, so an example may consist of nothing but
    // an empty body.
    const std::string bytes = each.message->SerializePartialAsString();
    EXPECT_EQ(hex(bytes), each.bytes);
    // New() gives an empty message of the same concrete type. Reading into it and writing again
    // shows that parsing loses nothing.
    const std::unique_ptr<MessageLite> received(each.message->New());
    EXPECT_TRUE(received->ParsePartialFromString(bytes));
    EXPECT_EQ(hex(received->SerializePartialAsString()), each.bytes);
  }
}

TEST(Wire, PackedListsAreUnderstoodToo) {
  UpgradeGemRqst request;
  // The length is passed because the text contains a zero byte, at which a plain literal would
  // end. 22 is field 4 with a length, 03 the length, and 04 05 06 are the elements.
  ASSERT_TRUE(request.ParseFromString(std::string("\x08\x01\x10\x01\x18\x00\x22\x03\x04\x05\x06", 11)));
  ASSERT_EQ(request.cellindex_size(), 3);
  EXPECT_EQ(request.cellindex(2), 6u);
}

TEST(Wire, AbsentFieldsReadAsTheirDefaults) {
  const SvrMsgBody body;
  EXPECT_FALSE(body.has_commmsg());
  // Reading an absent message gives its default instance and doesn't make it present.
  EXPECT_EQ(body.commmsg().result(), 0);
  EXPECT_EQ(body.commmsg().reason(), "");
  // The first value of an enum, which is 1 except for guild posts.
  EXPECT_EQ(AttrInfo().type(), 1);
  EXPECT_EQ(MailHead().mstate(), 1);
  EXPECT_EQ(RetRoomInfo().roomstate(), ROOM_STATE_OPEN);
  EXPECT_EQ(GuildMemEntry().position(), GUILD_POSITION_NONE);
}

// What the servers may leave out, and what they may not.
TEST(Wire, RequiredFields) {
  RoleQryRsp role;
  Schemas schemas;
  const auto full = schemas.make("RoleQryRsp");
  Schemas::fill(*full);
  // The filled message comes from the schemas, so it reaches the game's class as bytes. Starting
  // complete, it shows by each cleared field whether that one is required.
  ASSERT_TRUE(role.ParseFromString(full->SerializeAsString()));
  role.clear_gold();
  role.clear_honoridlist();
  EXPECT_TRUE(role.IsInitialized());
  role.clear_wash();
  EXPECT_FALSE(role.IsInitialized());

  MRWLoginRsp login;
  login.set_result(0);
  EXPECT_TRUE(login.IsInitialized());
  CallPetRsp call;
  call.set_mresult(1);
  EXPECT_TRUE(call.IsInitialized());
  // An absent optional message asks for nothing, but once present it must be complete itself.
  call.mutable_m_pet()->set_mid(1);
  EXPECT_FALSE(call.IsInitialized());
  EXPECT_TRUE(WashRsp().IsInitialized());
  EXPECT_TRUE(RoleInfoInBeautySend().IsInitialized());
  EXPECT_FALSE(PlayerLoginRsp().IsInitialized());
}

// Each payload of a server message in turn, each required field at any depth: without it, or with a value that its
// enum doesn't have, the whole frame is refused.
TEST(Wire, IncompleteFramesAreRefusedWhole) {
  const google::protobuf::LogSilencer quiet;  // it reports every refusal
  Schemas schemas;
  // The descriptor belongs to the pool in `schemas`, so it outlives the message made here just to
  // ask for it.
  const auto* body = schemas.make("SvrMsgBody")->GetDescriptor();
  int refused = 0;
  for (int i = 0; i < body->field_count(); ++i) {
    const auto frame = schemas.envelope("SvrMsg", 1, {body->field(i)->number()});
    SvrMsg received;
    // The whole frame has to be accepted first, or the refusals below would prove nothing.
    ASSERT_TRUE(received.ParseFromString(frame->SerializeAsString())) << body->field(i)->name();

    Schemas::forEachRequired(*frame, [&](Schemas::Message& message, const FieldDescriptor* field) {
      // `message` is a live part of `frame`, at whatever depth, so spoiling it changes what the
      // frame serializes to. This copy is for putting it back.
      const std::unique_ptr<Schemas::Message> whole(message.New());
      whole->CopyFrom(message);
      message.GetReflection()->ClearField(&message, field);
      // Written with the partial call, as the frame lacks a required field on purpose.
      EXPECT_FALSE(received.ParseFromString(frame->SerializePartialAsString())) << field->full_name();
      if (field->enum_type()) {
        // A number that the enum doesn't have is treated as an unknown field, so the required one
        // counts as missing.
        message.GetReflection()->SetEnumValue(&message, field, 99);
        EXPECT_FALSE(received.ParseFromString(frame->SerializePartialAsString())) << field->full_name() << " = 99";
      }
      // Needed before the callback returns: forEachRequired goes on into this field and its
      // neighbours.
      message.CopyFrom(*whole);
      ++refused;
    });
  }
  // Counts the fields tried, so that an empty walk can't pass.
  EXPECT_GT(refused, 1000);
}

TEST(Wire, UnknownFieldsAreSkipped) {
  SvrMsg sent;
  setHead(sent.mutable_msghead(), CS_MSG_SERVER_TIME);
  sent.mutable_msgbody()->set_servertime(1'700'000'000);
  // Field 9999 of the body, once as a number and once as a text, beside the known one.
  std::string body = sent.msgbody().SerializeAsString();
  // F8 F0 04 is 120 + 112 * 128 + 4 * 16384 = 79992 = 9999 * 8 + 0, a varint; FA F0 04 is two
  // more, a field with a length, here the 2 bytes of "hi".
  body += std::string("\xF8\xF0\x04\x07", 4) + std::string("\xFA\xF0\x04\x02hi", 6);
  const std::string head = sent.msghead().SerializeAsString();
  // Put together by hand with one length byte for each part, which holds for sizes below 128. The
  // body has 16 bytes: 6 for the time and 10 for the unknown fields.
  const std::string frame =
      '\x0A' + std::string(1, static_cast<char>(head.size())) + head + '\x12' + static_cast<char>(body.size()) + body;

  SvrMsg received;
  ASSERT_TRUE(received.ParseFromString(frame));
  EXPECT_EQ(received.msghead().msgid(), CS_MSG_SERVER_TIME);
  EXPECT_EQ(received.msgbody().servertime(), 1'700'000'000u);
}

// Cut, spoilt and random frames: refused or read, and what was read can be handled like any other message.
TEST(Wire, DamagedFramesNeverCrash) {
  const google::protobuf::LogSilencer quiet;
  Schemas schemas;
  const auto* body = schemas.make("SvrMsgBody")->GetDescriptor();
  // The fixed seed gives the same bytes on each run, so a failure can be repeated.
  std::mt19937 random(20231117);
  SvrMsg received;
  // Refusal is a fine outcome. A frame that was accepted must survive copying, and its own
  // serialized form must be accepted again.
  const auto receive = [&received](const std::string& bytes) {
    if (!received.ParseFromString(bytes)) return;
    const SvrMsg copy = received;
    EXPECT_TRUE(received.ParseFromString(copy.SerializeAsString()));
  };

  for (int i = 0; i < body->field_count(); ++i) {
    const std::string whole = schemas.envelope("SvrMsg", 1, {body->field(i)->number()})->SerializeAsString();
    for (int round = 0; round < 200; ++round) {
      // The remainder is below the size, so at least one byte is cut off, and perhaps all of them.
      receive(whole.substr(0, random() % whole.size()));
      std::string spoilt = whole;
      // Overwrites one to four places, which may coincide; the length stays the same.
      for (unsigned n = random() % 4 + 1; n > 0; --n) spoilt[random() % spoilt.size()] = static_cast<char>(random());
      receive(spoilt);
    }
  }
  // Up to 63 bytes of noise, without any valid frame behind them.
  for (int round = 0; round < 50'000; ++round) {
    std::string noise(random() % 64, '\0');
    for (char& byte : noise) byte = static_cast<char>(random());
    receive(noise);
  }
}

}  // namespace
