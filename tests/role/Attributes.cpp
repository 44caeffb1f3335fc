/*
 * Feeds the role manager with server messages and checks what the game can then read, which events
 * it posts and which requests it sends. Most tests push a made-up record or a change straight in
 * with receive, while a few let the practice server answer real requests and settle until all is
 * exchanged. The player's own role, pets and looked-at players are all read by id through the same
 * getters, but only some values belong to the asked one; the rest are the player's. Events and
 * sent messages are collected, and reading a collection empties it, so the order of reads matters.
 */
#include "Hub.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/power/QNBattlePower.h"
#include "module/role/vip/QNVipData.h"
#include "practice/server/Player.h"
#include "practice/server/Units.h"
#include "support/ManagerTest.h"

using namespace Quen::Msg;

// The attributes of the player's role, its pets and other players.
class Attributes : public ManagerTest {
 protected:
  // Every attribute is read as text. What is unknown, be it the role or the attribute, reads as
  // empty text and not as "0".
  std::string get(EROLEATTRIBUTE attribute, uint64_t role = kRole) const {
    return roles().getRoleAtributeById(role, attribute);
  }

  // A record in which every number is another one: its field number, and more by `offset`.
  static RoleQryRsp makeRole(uint64_t id, int offset = 0) {
    // With a different number in each place, a getter that reads the wrong field shows at once.
    // Sex, job, level, VIP level and titles ignore the offset: job and level, for one, are used to
    // look things up in tables and must stay in their range.
    RoleQryRsp role;
    role.set_roleid(id);
    role.set_rolename("素衣");
    role.set_sex(2);
    role.set_job(3);
    role.set_avatarid(5);
    role.set_hp(6 + offset);
    role.set_hpmax(7 + offset);
    role.set_exp(8 + offset);
    role.set_level(9);
    role.set_createtime(10);
    role.set_dex(11 + offset);
    role.set_patk(12 + offset);
    role.set_pdef(13 + offset);
    role.set_matk(14 + offset);
    role.set_mdef(15 + offset);
    role.set_hit(16 + offset);
    role.set_dod(17 + offset);
    role.set_cri(18 + offset);
    role.set_tou(19 + offset);
    role.set_blk(21 + offset);
    role.set_pnt(22 + offset);
    role.set_dsr(23 + offset);
    role.set_mdsr(24 + offset);
    role.set_str(25 + offset);
    role.set_sta(26 + offset);
    role.set_spi(27 + offset);
    role.set_crg(28 + offset);
    role.set_gold(101 + offset);
    role.set_copper(102 + offset);
    role.set_tili(103 + offset);
    role.set_yueli(104 + offset);
    role.set_maxcopyid(105 + offset);
    role.set_curtowerfloor(106 + offset);
    role.set_maxtowerfloor(107 + offset);
    role.set_gettilitimer(108 + offset);
    role.set_power(109 + offset);
    role.set_wash(110 + offset);
    role.set_viplevel(3);
    role.set_guildposition(112 + offset);
    role.add_honoridlist(7);
    role.add_honoridlist(9);
    role.set_recharge(114 + offset);
    role.set_melt(115 + offset);
    role.set_potential(116 + offset);
    return role;
  }

  void receiveRole(const RoleQryRsp& role) {
    receive(CS_MSG_QRY_ROLE, [&](SvrMsgBody& body) { *body.mutable_roleqry() = role; });
  }
  // All the changes travel in one message for one unit, as numbers only. Titles need a list of
  // values and cannot be sent with this.
  void receiveChange(uint64_t unit, std::initializer_list<std::pair<ERoleAttrType, uint32_t>> changes) {
    receive(CS_MSG_UNIT_ATTR_UPDATE, [&](SvrMsgBody& body) {
      UnitAttrUpdateNotify& update = *body.mutable_unitattrupdate();
      update.set_unitid(unit);
      for (const auto& [type, value] : changes) {
        AttrInfo& info = *update.add_newattr();
        info.set_type(type);
        info.set_value(value);
      }
    });
  }
};

// The own record has offset 0 and that of 77 has 1000, so each result shows whose value was read:
// strength gives 25 and 1025, but gold gives 101 for both, since it is kept once for the player
// and not per unit.
TEST_F(Attributes, EveryOneHasItsId) {
  receiveRole(makeRole(kRole));
  receiveRole(makeRole(77, 1000));
  const struct {
    EROLEATTRIBUTE id;
    const char* own;
    const char* other;
  } cases[] = {
      {ROLE_STR, "25", "1025"},
      {ROLE_STA, "26", "1026"},
      {ROLE_SPI, "27", "1027"},
      {ROLE_DEX, "11", "1011"},
      {ROLE_PATK, "12", "1012"},
      {ROLE_PDEF, "13", "1013"},
      {ROLE_MATK, "14", "1014"},
      {ROLE_MDEF, "15", "1015"},
      {ROLE_HP_MAX, "7", "1007"},
      {ROLE_HP, "6", "1006"},
      {ROLE_HIT, "16", "1016"},
      {ROLE_DOD, "17", "1017"},
      {ROLE_CRI, "18", "1018"},
      {ROLE_TOU, "19", "1019"},
      {ROLE_PNT, "22", "1022"},
      {ROLE_BLK, "21", "1021"},
      {ROLE_CRG, "28", "1028"},
      {ROLE_DSR, "23", "1023"},
      {ROLE_MDSR, "24", "1024"},
      {ROLE_LEVEL, "9", "9"},
      {ROLE_EXP, "8", "1008"},
      {ROLE_GOLD, "101", "101"},
      {ROLE_COPPER, "102", "102"},
      {ROLE_YUELI, "104", "104"},
      {ROLE_TILI, "103", "103"},
      {ROLE_GROWTH, "", ""},
      {ROLE_SEX, "2", "2"},
      {ROLE_JOB_NAME, "破军", "破军"},
      {ROLE_FORMATION_UNITS, "4", "4"},
      {ROLE_NAME, "素衣", ""},
      {ROLE_JOB, "3", "3"},
      {ROLE_CUR_TOWER_FLOOR, "106", "106"},
      {ROLE_MAX_TOWER_FLOOR, "107", "107"},
      {ROLE_VIP_LEVEL, "3", "3"},
      {ROLE_WASH, "110", "1110"},
      {ROLE_GUILD_POSITION, "112", "112"},
      {ROLE_POWER, "109", "1109"},
      {ROLE_RECHARGE, "114", "114"},
      {ROLE_MELT, "115", "115"},
      {ROLE_POTENTIAL, "116", "116"},
      {static_cast<EROLEATTRIBUTE>(3), "", ""},
      {static_cast<EROLEATTRIBUTE>(99), "", ""},
  };
  for (const auto& one : cases) {
    EXPECT_EQ(get(one.id), one.own) << one.id;
    EXPECT_EQ(get(one.id, 77), one.other) << one.id;
    // A role without a record gets nothing, not even the values that 77 shares with the player.
    EXPECT_EQ(get(one.id, 78), "") << one.id;
  }
  // The record of 77 came later and carries 1105 and 1108. It must not overwrite what belongs to
  // the player.
  EXPECT_EQ(roles().getMaxCopyId(), 105u);
  EXPECT_EQ(roles().getTiliTimer(), 108u);
  EXPECT_EQ(roles().getTitleIdArry(kRole), (std::vector<uint32_t>{7, 9}));
  // The record of 77 did bring titles, but they are kept for the player's role only.
  EXPECT_TRUE(roles().getTitleIdArry(77).empty());
  // The numeric getter turns the missing value into 0, so it cannot tell "none" from "unknown".
  EXPECT_EQ(roles().getU32RoleAtributeById(78, ROLE_GOLD), 0u);
}

TEST_F(Attributes, ANewRecordIsAnnounced) {
  hear({"QNMSG_COPPER", "QNMSG_GOLD", "QNMSG_BATTLEPOWER", "QNMSG_ATTR_UPDATE_ALL", "QNMSG_EXP", "QNMSG_SMILT",
        "QNMSG_POTENTIAL"});
  // A listener holds a flag that is raised by an update and lowered by asking for it, which is why
  // the second of two questions in a row gets false.
  QNListener listener;
  roles().addListener(&listener);
  receiveRole(makeRole(77));
  const std::vector<std::string> names = {"QNMSG_COPPER", "QNMSG_GOLD",  "QNMSG_BATTLEPOWER", "QNMSG_ATTR_UPDATE_ALL",
                                          "QNMSG_EXP",    "QNMSG_SMILT", "QNMSG_POTENTIAL"};
  EXPECT_EQ(getHeard(), names);
  EXPECT_TRUE(listener.isUpdate());
  EXPECT_FALSE(listener.isUpdate());

  // Three records in one message are announced one by one, 3 × 7 = 21 events. In this message
  // QNMSG_SMILT comes before QNMSG_EXP, the other way round than for a single record.
  receive(CS_MSG_ROLE_ALL_INFO, [](SvrMsgBody& body) {
    for (const uint64_t id : {kRole, uint64_t{78}, uint64_t{79}}) {
      *body.mutable_roleallinforsp()->add_roleallinfolist() = makeRole(id);
    }
  });
  const auto heard = getHeard();
  ASSERT_EQ(heard.size(), 21u);
  EXPECT_EQ(heard[4], "QNMSG_SMILT");
  EXPECT_EQ(heard[5], "QNMSG_EXP");
  EXPECT_EQ(get(ROLE_LEVEL, 79), "9");

  roles().removeListener(&listener);
  // Lowers the flag that the three records have raised. Otherwise the last check would fail even
  // though the listener was removed.
  listener.isUpdate();
  receiveRole(makeRole(77));
  EXPECT_FALSE(listener.isUpdate());
}

// The server's ids differ from the client's above 34.
TEST_F(Attributes, Changes) {
  // For each change of the server: the client's id that must show it, the event it posts for the
  // player's role, and whether a pet takes it as well.
  const struct {
    ERoleAttrType type;
    EROLEATTRIBUTE id;
    const char* posted;
    bool petsToo;
  } cases[] = {
      {ROLE_ATTR_HP_MAX, ROLE_HP_MAX, "", true},
      {ROLE_ATTR_LEVEL, ROLE_LEVEL, "QNMSG_LEVEL", true},
      {ROLE_ATTR_EXP, ROLE_EXP, "QNMSG_EXP", true},
      {ROLE_ATTR_GOLD, ROLE_GOLD, "QNMSG_GOLD", false},
      {ROLE_ATTR_COPPER, ROLE_COPPER, "QNMSG_COPPER", false},
      {ROLE_ATTR_YUELI, ROLE_YUELI, "", false},
      {ROLE_ATTR_TILI, ROLE_TILI, "QNMSG_TILI", false},
      {ROLE_ATTR_CUR_TOWER_FLOOR, ROLE_CUR_TOWER_FLOOR, "QNMSG_TOWERCHANGE", false},
      {ROLE_ATTR_MAX_TOWER_FLOOR, ROLE_MAX_TOWER_FLOOR, "", false},
      {ROLE_ATTR_POWER, ROLE_POWER, "QNMSG_BATTLEPOWER", true},
      {ROLE_ATTR_VIP_LEVEL, ROLE_VIP_LEVEL, "QNMSG_VIPLEVELCHANGE", false},
      {ROLE_ATTR_GUILD_POSITION, ROLE_GUILD_POSITION, "", false},
      {ROLE_ATTR_RECHARGE, ROLE_RECHARGE, "", false},
      {ROLE_ATTR_MELT, ROLE_MELT, "QNMSG_SMILT", false},
      {ROLE_ATTR_POTENTIAL, ROLE_POTENTIAL, "QNMSG_POTENTIAL", false},
  };
  receiveRole(makeRole(kRole));
  receiveRole(makeRole(77));
  hear({"QNMSG_LEVEL", "QNMSG_EXP", "QNMSG_GOLD", "QNMSG_COPPER", "QNMSG_TILI", "QNMSG_TOWERCHANGE",
        "QNMSG_BATTLEPOWER", "QNMSG_VIPLEVELCHANGE", "QNMSG_SMILT", "QNMSG_POTENTIAL", "QNMSG_ATTR_UPDATE_ALL"});
  // The event of a row is a plain string, empty for none. The comparison needs a list with one
  // name or with no name.
  const auto heardOf = [](const std::string& name) {
    return name.empty() ? std::vector<std::string>() : std::vector{name};
  };
  for (const auto& one : cases) {
    // 4,000,000,000 is above 2,147,483,647, the largest signed 32-bit number, so a value that
    // passes through an int on its way would come out negative.
    receiveChange(kRole, {{one.type, 4000000000u}});
    EXPECT_EQ(get(one.id), "4000000000") << one.type;
    EXPECT_EQ(getHeard(), heardOf(one.posted)) << one.type;

    // For a value kept once for the player, this is the 4,000,000,000 just received. A change sent
    // to the pet must leave it alone, as with gold, while a pet's own level does become 5.
    const std::string before = get(one.id, 77);
    receiveChange(77, {{one.type, 5}});
    EXPECT_EQ(get(one.id, 77), one.petsToo ? "5" : before) << one.type;
    // For a pet only the battle power is announced. Its level and experience change silently.
    EXPECT_EQ(getHeard(), heardOf(one.type == ROLE_ATTR_POWER ? one.posted : "")) << one.type;
  }

  receive(CS_MSG_UNIT_ATTR_UPDATE, [](SvrMsgBody& body) {
    body.mutable_unitattrupdate()->set_unitid(kRole);
    AttrInfo& info = *body.mutable_unitattrupdate()->add_newattr();
    info.set_type(ROLE_ATTR_HONOR_IDS);
    // Titles come in the list and not in the value, which is 0 here and must not be taken for a
    // title. The list replaces the old titles 7 and 9 and does not add to them.
    info.set_value(0);
    info.add_valuelist(12);
  });
  EXPECT_EQ(roles().getTitleIdArry(kRole), std::vector<uint32_t>{12});
  EXPECT_EQ(getHeard(), std::vector<std::string>{"QNMSG_ATTR_UPDATE_ALL"});
}

// A change cannot be applied to a unit without a record, so the record is requested and nothing is
// announced. Two changes in one message lead to one request.
TEST_F(Attributes, AnUnknownUnitIsAskedFor) {
  hear({"QNMSG_BATTLEPOWER"});
  receiveChange(77, {{ROLE_ATTR_POWER, 5}, {ROLE_ATTR_LEVEL, 5}});
  EXPECT_EQ(getSent(), std::vector<int>{CS_MSG_QRY_ROLE});
  EXPECT_TRUE(getHeard().empty());
}

// What the practice server makes of it: experience brings levels, and stamina costs gold.
TEST_F(Attributes, PlayAndGrow) {
  roles().ReqAllInfo();
  roles().ReqSkill();
  settle();
  EXPECT_EQ(get(ROLE_NAME), "阿明");
  EXPECT_EQ(get(ROLE_LEVEL), "1");
  // The second argument counts levels ahead: from level 1 to 2 it takes 100, from 2 to 3 it takes
  // 320.
  EXPECT_EQ(roles().getExpToUpgrade(kRole, 0), 100u);
  EXPECT_EQ(roles().getExpToUpgrade(kRole, 1), 320u);
  EXPECT_EQ(roles().getSkillCfgId(kRole, 1, SKILL_ACTIVE), 11001u);
  EXPECT_EQ(roles().getSkillCfgId(kRole, 1, SKILL_PASSIVE), 0u);

  // Makes the server answer a harmless request with 450 experience. 100 and 320 are used up by two
  // levels, so level 3 is reached with 450 - 420 = 30 left, and the level is announced twice.
  server.answer(CS_MSG_SYNC_TILI, [](const CltMsg&, practice::World& world, practice::Reply& reply) {
    practice::gain(world, reply, ROLE_ATTR_EXP, 450);
  });
  hear({"QNMSG_LEVEL"});
  roles().SyncTili();
  settle();
  EXPECT_EQ(get(ROLE_LEVEL), "3");
  EXPECT_EQ(get(ROLE_EXP), "30");
  EXPECT_EQ(getHeard().size(), 2u);

  // The two purchases take 15 together, from 100 to 85. The next would cost 15, which the gold
  // would cover, so it is not for want of gold that no further one is allowed.
  roles().reqBuyTiLI();
  roles().reqBuyTiLI();
  settle();
  EXPECT_EQ(get(ROLE_GOLD), "85");
  EXPECT_EQ(get(ROLE_TILI), "300");
  EXPECT_EQ(model->vipData->getBuyTiliCost(), 15u);
  EXPECT_FALSE(model->vipData->getCanBuyTili());

  roles().DailyRecTili();
  settle();
  EXPECT_EQ(getSent().back(), CS_MSG_TILI_TIMER);  // asked for after the answer
}

TEST_F(Attributes, Training) {
  roles().ReqAllInfo();
  settle();
  // The training messages pushed below name no role. The manager has to know beforehand whose
  // values they are, or they would have nowhere to go.
  roles().setCurrentInstanceId(kRole);
  roles().m_trainRoleId = kRole;
  const auto train = [](std::initializer_list<std::pair<uint32_t, int32_t>> values) {
    return [values = std::vector(values)](SvrMsgBody& body) {
      body.mutable_train();
      for (const auto& [type, value] : values) {
        OneAttr& one = *body.mutable_train()->add_attrs();
        one.set_attrtype(type);
        one.set_attrvalue(value);
      }
    };
  };
  // The first message sets the present values, the second proposes new ones, and the getter for
  // the proposal gives the difference. Strength is type 1: the later of its two entries counts,
  // 130 - 100 = 30. Stamina is type 2: -7 - (-5) = -2.
  receive(CS_MSG_QRY_TRAIN, train({{1, 100}, {2, -5}, {5, 3}}));
  receive(CS_MSG_TRAIN, train({{1, 120}, {5, 9}, {2, -7}, {4, INT32_MIN}, {1, 130}}));
  EXPECT_EQ(roles().getTarinCurVlaue(ROLE_STR), "100");
  EXPECT_EQ(roles().getTarinCurVlaue(ROLE_DEX), "");
  EXPECT_EQ(roles().getTrainWillValue(ROLE_STR), "30");
  EXPECT_EQ(roles().getTrainWillValue(ROLE_STA), "-2");
  // The log of the last training keeps every entry in the order of the message, so the first one
  // of strength stands here with 120 - 100 = 20, not 30. Type 5 lies between the two in the
  // message but leaves no entry, which makes stamina the second.
  const auto& last = roles().getQNRoleById(kRole)->lastTraining;
  EXPECT_EQ(last[0].attribute, 1);
  EXPECT_EQ(last[0].change, 20);
  EXPECT_EQ(last[1].change, -2);
  roles().ReqAllInfo();
  settle();
  EXPECT_EQ(roles().getQNRoleById(kRole)->lastTraining[0].change, 20);  // a new record of the role keeps it

  // A reply without a body takes the proposal away, so the player cannot go on to save values of a
  // training that did not happen.
  receive(CS_MSG_TRAIN);  // it failed
  EXPECT_EQ(roles().getTrainWillValue(ROLE_STR), "");

  // The same with a server that remembers.
  server.change([](practice::World& world) { world.role().set_wash(20000); });
  // Empties the list of sent messages, so that the one checked below starts with the training.
  getSent();
  roles().reqTrainning(3);
  settle();
  EXPECT_EQ(roles().getTrainWillValue(ROLE_SPI), "1");
  // Saving makes the manager query the values again by itself. That is the third message in the
  // list below, and it turns the proposed 1 into the present value.
  roles().saveTrainning();
  settle();
  EXPECT_EQ(roles().getTrainWillValue(ROLE_SPI), "");
  EXPECT_EQ(roles().getTarinCurVlaue(ROLE_SPI), "1");
  EXPECT_EQ(getSent(), (std::vector<int>{CS_MSG_TRAIN, CS_MSG_SAVE_TRAIN, CS_MSG_QRY_TRAIN}));
  // The product is 4.62, and the fraction is cut off.
  EXPECT_EQ(roles().getTrainMaxValue(ROLE_STR), "4");  // 22 × 0.21
  EXPECT_EQ(roles().getTrainMaxValue(ROLE_DEX), "");

  // The present values belong to the chosen role. After the switch the 1 of the player's role must
  // not be shown for 77.
  roles().setCurrentInstanceId(77);  // somebody who was never trained
  roles().syncTrainAttr();
  settle();
  EXPECT_EQ(roles().getTarinCurVlaue(ROLE_SPI), "");
}

TEST_F(Attributes, LookingAtOthers) {
  server.change([](practice::World& world) {
    // Both carry the same name, and the search by name finds 77, the first. Only she gets a pet,
    // so the two entries below are herself and the pet.
    world.roles.others = {makeRole(77), makeRole(78)};
    practice::addPet(world.belongings[77], 131, 9);
  });
  roles().ReqAllInfo();
  roles().reqOtherPlayerInfo("素衣");
  settle();
  ASSERT_EQ(roles().m_pOtherPlayers.size(), 2u);  // with her pet
  EXPECT_EQ(get(ROLE_LEVEL, 77), "9");

  // A second one takes the first one's place.
  receive(CS_MSG_OTH_PLY_EQUIPS_QRY, [](SvrMsgBody& body) {
    OthPlyEquipsQryRsp& other = *body.mutable_othplyequipsqryrsp();
    *other.mutable_roleinfo() = makeRole(78);
    PetInfo& pet = *other.add_petsinfo();
    pet.set_mid(781);
    pet.set_mconfid(5);
    pet.set_mlevel(4);
    pet.set_mcomposedegree(0);
    pet.set_mstartlevel(0);
  });
  ASSERT_EQ(roles().m_pOtherPlayers.size(), 2u);
  // The player stands first and the pet behind, with the 5 from its mconfid.
  EXPECT_EQ(roles().m_pOtherPlayers[1].cfgId, 5u);
  EXPECT_FALSE(roles().getQNRoleById(77));

  // Its pet is shown only while it stands in the list.
  hear({"QNMSG_ROLEBOARDINFO"});
  // 781 is the pet that came with the second player, and 999 belongs to nobody on show. An answer
  // for it, perhaps late, must neither be stored nor announced, hence one event for two messages.
  for (const uint64_t id : {781, 999}) {
    receive(CS_MSG_OTH_PET_EQUIPS_QRY, [id](SvrMsgBody& body) {
      OthPetEquipsQryRsp& pet = *body.mutable_othpetequipsqryrsp();
      pet.set_petid(id);
      *pet.mutable_petinfo() = makeRole(id);
    });
  }
  EXPECT_EQ(getHeard().size(), 1u);
  EXPECT_TRUE(roles().getQNRoleById(781));

  // Looking at oneself costs nothing.
  roles().reqOtherPlayerInfo("阿明");
  settle();
  roles().clearOtherPlayerInfo();
  EXPECT_EQ(get(ROLE_NAME), "阿明");
  EXPECT_FALSE(roles().getQNRoleById(78));
}

TEST_F(Attributes, MessagesWithoutABodyDoNoHarm) {
  receiveRole(makeRole(kRole));
  // Each of these messages arrives with its id alone. The record must stay as it was, and no
  // request may be sent in reply.
  for (const int id :
       {CS_MSG_QRY_ROLE, CS_MSG_ROLE_ALL_INFO, CS_MSG_UNIT_ATTR_UPDATE, CS_MSG_TILI_TIMER, CS_MSG_OTH_PLY_EQUIPS_QRY,
        CS_MSG_OTH_PET_EQUIPS_QRY, CS_MSG_SKILL_LIST, CS_MSG_TRAIN, CS_MSG_QRY_TRAIN, CS_MSG_BUY_TILI}) {
    receive(id);
  }
  EXPECT_EQ(get(ROLE_GOLD), "101");
  EXPECT_TRUE(getSent().empty());

  RoleQryRsp impossible = makeRole(kRole);
  // One level above UINT32_MAX wraps around to 0, for which no experience is listed, so the answer
  // is 0. Job and sex are likewise outside every table, and the lookups must come back empty
  // instead of reading past an end.
  impossible.set_level(UINT32_MAX);
  impossible.set_job(-3);
  impossible.set_sex(INT32_MAX);
  receiveRole(impossible);
  EXPECT_EQ(roles().getExpToUpgrade(kRole, 1), 0u);
  EXPECT_EQ(get(ROLE_FORMATION_UNITS), "");
  EXPECT_EQ(get(ROLE_JOB_NAME), "");
  EXPECT_EQ(roles().getRoleHeadIcon(0, kRole, false), "");
  EXPECT_EQ(roles().getUniqueId(kRole), 0u);
}

TEST_F(Attributes, Requests) {
  QNRolePropertyMgr& mgr = roles();
  // The training requests take no role as an argument. They are made for the chosen one, so it has
  // to be set before they are asked.
  mgr.setCurrentInstanceId(77);
  // The bodies are compared byte by byte, so a request that fills another field or one field more
  // is noticed even where the practice server would not mind.
  const struct {
    std::function<void()> ask;
    int msgId;
    const char* body;
  } cases[] = {
      {[&] { mgr.ReqSync(300); }, CS_MSG_QRY_ROLE, "c2060308ac02"},
      {[&] { mgr.ReqAllInfo(); }, CS_MSG_ROLE_ALL_INFO, ""},
      {[&] { mgr.ReqSkill(); }, CS_MSG_SKILL_LIST, ""},
      {[&] { mgr.SyncTili(); }, CS_MSG_SYNC_TILI, ""},
      {[&] { mgr.DailyRecTili(); }, CS_MSG_DAILY_TILI, ""},
      {[&] { mgr.reqBuyTiLI(); }, CS_MSG_BUY_TILI, ""},
      {[&] { mgr.reqTiliTimer(); }, CS_MSG_TILI_TIMER, ""},
      {[&] { mgr.reqTrainning(3); }, CS_MSG_TRAIN, "ea2b04084d1803"},
      {[&] { mgr.saveTrainning(); }, CS_MSG_SAVE_TRAIN, "f22b02084d"},
      {[&] { mgr.cancelTriannig(); }, CS_MSG_CANCEL_TRAIN, ""},
      {[&] { mgr.syncTrainAttr(); }, CS_MSG_QRY_TRAIN, "8a2c02084d"},
      {[&] { mgr.reqOtherPlayerInfo("ab"); }, CS_MSG_OTH_PLY_EQUIPS_QRY, "f206040a026162"},
      {[&] { mgr.reqOtherPlayerPet(300, 5); }, CS_MSG_OTH_PET_EQUIPS_QRY, "fa060508ac021005"},
  };
  for (const auto& one : cases) {
    one.ask();
    EXPECT_EQ(getSentBody(one.msgId), one.body) << one.msgId;
  }
}

TEST_F(Attributes, NamesAndPictures) {
  // The three numbers are written one after the other: 50, 3 and 1 make 5031.
  EXPECT_EQ(QNRolePropertyMgr::getRoleCfgId(50, 3, 1), "5031");
  // The first number chooses the end of the name, the second its beginning: 2 gives "nv", 1 gives
  // "nan". A pair with either number out of range has no picture, as 5 and 3 show below.
  EXPECT_EQ(QNRolePropertyMgr::getHeadFrameName(2, 2), "nvQiTian.png");
  EXPECT_EQ(QNRolePropertyMgr::getHeadFrameName(4, 1), "nanHuangQuan.png");
  EXPECT_EQ(QNRolePropertyMgr::getHeadFrameName(5, 1), "");
  EXPECT_EQ(QNRolePropertyMgr::getHeadFrameName(1, 3), "");
  EXPECT_EQ(QNRolePropertyMgr::getRoleBanShenFrameName(1, 2), "gameUI/roleIcon/nvJiYing.png");
  EXPECT_EQ(QNRolePropertyMgr::getNameByJob(JOB_CONTROL), "黄泉");
  EXPECT_EQ(QNRolePropertyMgr::getSkillAtrribute(11001, SKILL_NAME), "影刺");
  EXPECT_EQ(QNRolePropertyMgr::getSkillAtrribute(1, SKILL_NAME), "");
  EXPECT_EQ(QNRolePropertyMgr::getLvBySkillId(10305), 5u);
  EXPECT_EQ(QNRolePropertyMgr::getIndexOfSkillId(12345), 2u);
  receiveRole(makeRole(kRole));  // has 104 of insight
  // The 104 pay for the step after 11001 but not for the one after 11002. A skill that does not
  // exist can never be upgraded.
  EXPECT_TRUE(roles().isSkillCanUpgrade(11001));
  EXPECT_FALSE(roles().isSkillCanUpgrade(11002));
  EXPECT_FALSE(roles().isSkillCanUpgrade(99999));
  EXPECT_EQ(roles().getNumByItemtype(ITEM_TYPE_GOLD), 101u);
  // A kind of item that is not counted as an attribute gives 0, not an error.
  EXPECT_EQ(roles().getNumByItemtype(ITEM_TYPE_7), 0u);
  EXPECT_EQ(roles().getUniqueId(kRole), 33001u);
}

// Job and level of the chosen role select the rows here, so a change to makeRole's 3 or 9 changes
// the expected texts. Where there is no entry, ids read as 0 and texts as empty.
TEST_F(Attributes, WhatFollowsFromJobAndLevel) {
  receiveRole(makeRole(kRole));  // job 3, level 9
  roles().setCurrentInstanceId(kRole);
  EXPECT_EQ(roles().getRoleType(), 0);
  EXPECT_EQ(roles().getSkillIdByIndex(0), 31001u);
  EXPECT_EQ(roles().getSkillIdByIndex(1), 0u);
  EXPECT_EQ(roles().getTrainTypeString(0), "静坐900");
  EXPECT_EQ(roles().getTrainTypeString(2), "炼体20");
  EXPECT_EQ(roles().getTrainTypeString(5), "");
  EXPECT_EQ(QNRolePropertyMgr::getDescriptionByJob(JOB_DEFEND), "身如磐石万夫莫开");
}

TEST_F(Attributes, APetStartsFromItsJobsFirstLevel) {
  EXPECT_EQ(QNRolePropertyMgr::getPetStartAttributeByCfgId(111, ROLE_GROWTH), "1.558");  // 1.9 × 0.82
  // 12 × 1.558 × 0.96 is 17.948, with 2 it is 19.948, and the fraction is cut: rounding to the
  // nearest would give 20.
  EXPECT_EQ(QNRolePropertyMgr::getPetStartAttributeByCfgId(111, ROLE_STR), "19");        // 12 × 1.558 × 0.96 + 2
  // Only some attributes have a starting value. Life is not among them, and the pet 9 is not known
  // at all.
  EXPECT_EQ(QNRolePropertyMgr::getPetStartAttributeByCfgId(111, ROLE_HP), "");
  EXPECT_EQ(QNRolePropertyMgr::getPetStartAttributeByCfgId(9, ROLE_STR), "");
}

// Life is 7, agility 11 and so on; each product is rounded by itself.
TEST_F(Attributes, WeighAsBattlePower) {
  receiveRole(makeRole(kRole));
  EXPECT_EQ(QNBattlePower::getRoleBattlePower(kRole), 241);
  // Starts from all zeros, since the attack is put into it as the only value and everything else
  // in it would count too.
  QN_ATTRIBUTE sword{};
  QNBattlePower::getAttfromAttValue(100, ROLE_PATK, sword);
  // What is worn is weighed apart and added to the role's own 241. The 100 of attack are worth
  // 182, more than their number, so each attribute has a weight.
  EXPECT_EQ(QNBattlePower::getTotalBattlePower(kRole, sword), 241 + 182);
}
