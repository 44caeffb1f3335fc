/*
 * Builds small tables with awkward keys and cells, writes them to the test's folder and reads them
 * back through the three readers: dictionary tables, dictionaries from property lists, and typed
 * tables chosen by file name. The checks fix how text becomes a number or a truth value, what a
 * duplicate key does, and what a missing row, column or file answers. The readers differ on
 * purpose in places, above all with duplicates, so a rule seen in one test does not carry over to
 * the next. The last test opens files of the practice pack itself.
 */
#include "Pt/ActiveSkill.pb.h"
#include "Pt/AwardBase.pb.h"
#include "Pt/Monster.pb.h"
#include "Pt/QNPbDict.pb.h"
#include "TablesTest.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNPbDictListController.h"

using Reading = TablesTest;

namespace {

// Answers the new element, which the table still owns, so that the caller can hang a nested
// dictionary on it. An empty text leaves the field unset; a cell that is set but empty needs its
// own set_text("").
QNPbElement* add(QNPbDict* list, const std::string& key, const std::string& text = {}) {
  QNPbElement* element = list->add_elements();
  element->set_key(key);
  if (!text.empty()) element->set_text(text);
  return element;
}

// A row under a key of 150 characters has to be found like one under a short number.
const std::string kLongKey(150, 'k');

// Holds five entries: a version that is plain text, two rows that share the key 0, one at the
// largest 32-bit key and one with the long key. Only the first row 0 has the cells with odd
// numbers; the second has just the name twin.
std::string someTable() {
  QNPbDict table;
  add(&table, "version", "3");
  QNPbDict* row = add(&table, "0")->mutable_value();
  for (const auto& [key, text] :
       std::initializer_list<std::pair<const char*, const char*>>{{"minus", "-1"},
                                                                  {"large", "4294967295"},
                                                                  {"huge", "4294967297"},
                                                                  {"endless", "99999999999999999999"},
                                                                  {"tail", " +12abc"},
                                                                  {"word", "abc"},
                                                                  {"half", "2.5"},
                                                                  {"zero", "0"},
                                                                  {"no", "false"},
                                                                  {"False", "False"}}) {
    add(row, key, text);
  }
  add(row, "empty")->set_text("");
  add(row, "unset");
  add(add(&table, "4294967295")->mutable_value(), "name", "last");
  add(add(&table, kLongKey)->mutable_value(), "name", "long");
  add(add(&table, "0")->mutable_value(), "name", "twin");
  return table.SerializeAsString();
}

}  // namespace

TEST_F(Reading, CellsOfADictionaryTable) {
  makeModelAlone();
  const auto table = QNPbDictListController::createWithPdbAndHash(write("xml/some.pbd", someTable()));
  ASSERT_TRUE(table);
  // Both rows 0 and the version entry count, so index 4 is the last and index 5 already answers
  // null.
  EXPECT_EQ(table->count(), 5u);
  EXPECT_EQ(table->keyAtIndex(0), "version");
  EXPECT_EQ(table->getString("version"), "3");
  // The entry exists but holds text, so asking for it as a dictionary gives null.
  EXPECT_EQ(table->getDict("version"), nullptr);
  EXPECT_EQ(table->objectAtIndex(5), nullptr);
  const QNPbdRow* row = table->getDict(0u);  // of two the first
  ASSERT_TRUE(row);

  // Numbers are read wide and then cut to 32 bits: 4294967297 is 2^32 + 1 and leaves 1, 4294967295
  // leaves -1. The endless one stops at the largest value that fits, whose low bits are all ones,
  // so it is -1 as well. Blanks and a plus sign in front are skipped, and reading ends at the
  // first character that is no digit.
  const struct {
    const char* key;
    int32_t number;
    bool truth;
  } cells[] = {{"minus", -1, true},  {"large", -1, true}, {"huge", 1, true},  {"endless", -1, true},
               {"tail", 12, true},   {"word", 0, true},   {"half", 2, true},  {"zero", 0, false},
               {"no", 0, false},     {"False", 0, true},  {"empty", 0, true}, {"unset", 0, true},
               {"missing", 0, false}};
  for (const auto& cell : cells) {
    EXPECT_EQ(row->getInt(cell.key), cell.number) << cell.key;
    EXPECT_EQ(row->getUInt(cell.key), static_cast<uint32_t>(cell.number)) << cell.key;
    // A cell that exists is true unless its text is exactly 0 or false, so "False", "abc" and even
    // an empty cell are true. Only a missing cell is false without having such a text.
    EXPECT_EQ(row->getBool(cell.key), cell.truth) << cell.key;
  }
  EXPECT_EQ(row->getFloat("half"), 2.5f);
  // The default also replaces an empty text, not just a missing column.
  EXPECT_EQ(row->getCStrWithDefault("empty", "else"), "else");
  EXPECT_EQ(table->getChildCCStringValueForKey(4294967295u, "name"), "last");
  EXPECT_EQ(table->getChildDictValueForKey(kLongKey, "name"), "long");

  // A missing column only says so; a missing row also tells who asked.
  forgetLog();
  EXPECT_EQ(table->getChildUintValueForKey(0, "missing"), 0u);
  EXPECT_EQ(logged("ERROR: getPbdStringForKey key = missing NO Find "), 1u);
  EXPECT_EQ(logged("QN_BREAK_IF"), 0u);
  EXPECT_EQ(table->getChildUintValueForKey(1, "name"), 0u);
  EXPECT_EQ(logged("QN_BREAK_IF"), 1u);
}

TEST_F(Reading, DictionariesFromTablesAndPropertyLists) {
  makeModelAlone();
  write("xml/some.pbd", someTable());
  write("xml/list.xml",
        "<plist version=\"1.0\"><dict><key>a</key><string>1</string><key>7</key><dict><key>x</key><real>2.5</real>"
        "<key>on</key><true/></dict><key>l</key><array><string>p</string><dict><key>n</key><integer>-3</integer></dict>"
        "</array></dict></plist>");
  write("xml/broken.xml", "<plist><dict><key>a</key>");

  const auto table = QNDictionary::createWithContentsOfFile("xml/some.xml");  // its twin
  ASSERT_TRUE(table);
  EXPECT_EQ(table->keyAtIndex(0), "version");
  // The first entry is the version text, which is no dictionary, so its place answers null
  // although its key is there.
  EXPECT_EQ(table->objectAtIndex(0), nullptr);
  EXPECT_EQ(table->getDict("version"), nullptr);
  EXPECT_EQ(table->getChildUintValueForKey(0, "name"), 0u);  // the second row 0 took the place of the first
  EXPECT_EQ(table->getChildCCStringValueForKey(0, "name"), "twin");

  const auto list = QNDictionary::createWithContentsOfFile("xml/list.xml");
  ASSERT_TRUE(list);
  EXPECT_EQ(list->getInt("a"), 1);
  EXPECT_EQ(list->getChildFloatValueForKey(7, "x"), 2.5f);
  EXPECT_TRUE(list->getDict(7)->getBool("on"));
  // An array becomes a dictionary with its positions as keys: "0" is the string p, and 1 is the
  // nested dictionary with n.
  EXPECT_EQ(list->getDict("l")->getString("0"), "p");
  EXPECT_EQ(list->getDict("l")->getDict(1)->getInt("n"), -3);
  // The list has the three keys a, 7 and l, so index 3 is one past the end.
  EXPECT_EQ(list->keyAtIndex(3), "");

  // The elements are not closed. Such a file gives no dictionary at all, not one with the part
  // that could be read.
  EXPECT_FALSE(QNDictionary::createWithContentsOfFile("xml/broken.xml"));
  EXPECT_FALSE(QNDictionary::createWithContentsOfFile("xml/none.xml"));
  EXPECT_EQ(logged("ERROR!!! xml/none.xml and xml/none.pbd  File is Not Find"), 1u);
  // This name has no extension that could be exchanged for that of the twin, and it must still end
  // in a plain miss.
  EXPECT_FALSE(QNDictionary::createWithContentsOfFile("x"));
}

TEST_F(Reading, CellsOfATypedTable) {
  makeModelAlone();
  MonsterDict monsters;
  // The ids are unsorted, hold 20 twice and end with the largest 32-bit value, for the checks of
  // order, duplicates and range below.
  for (const uint32_t id : {20u, 7u, 20u, 4294967295u}) monsters.add_elements()->set_id(id);
  // The field is unsigned, and 4294967286 is 2^32 - 10. Read as text or float the column answers
  // -10, while getUInt gives the stored bits unchanged.
  monsters.mutable_elements(0)->set_monsteroffy(4294967286u);
  // The column is named INT; the generated setter has an underscore at the end because int is a
  // keyword of C++.
  monsters.mutable_elements(0)->set_int_(5);
  monsters.mutable_elements(0)->set_monstername("first");
  const auto table = QNPTController::create(write("xml/Monster.cfg", monsters.SerializeAsString()));
  ASSERT_TRUE(table);
  EXPECT_EQ(table->count(), 4u);
  EXPECT_EQ(table->keyAtIndex(1), "7");  // the order of the file
  EXPECT_EQ(table->keyAtIndex(4), "");
  const auto* row = table->objectForKey("20");
  ASSERT_TRUE(row);
  EXPECT_EQ(row, table->objectAtIndex(0));  // of two the first
  EXPECT_EQ(row->getString("monsterOffY"), "-10");
  EXPECT_EQ(row->getFloat("monsterOffY"), -10);
  EXPECT_EQ(row->getUInt("monsterOffY"), 4294967286u);
  EXPECT_EQ(row->getInt("INT"), 5);
  // An unset number reads as an empty text and not as "0".
  EXPECT_EQ(row->getString("Level"), "");
  EXPECT_EQ(row->getString("monsterImage"), "");
  // One letter short of monsterImage: a column name has to match whole, so the default is used.
  EXPECT_EQ(row->getCStrWithDefault("monsterImag", "none"), "none");
  EXPECT_TRUE(table->objectForKey("4294967295"));
  // A text key must look exactly as the number is printed: no leading zero, sign or blank, nothing
  // empty and nothing beyond 32 bits.
  for (const char* key : {"020", "+20", "20 ", "", "-1", "99999999999"}) EXPECT_FALSE(table->objectForKey(key)) << key;
  EXPECT_EQ(table->getChildDictValueForKey("020", "monsterName"), "first");  // here the key is a number
  EXPECT_EQ(table->getChildUintValueForKey(8, "Level"), 0u);
  // A missing row is reported with its id and the file's name without the folder.
  EXPECT_EQ(logged("ID = 8 not find in Monster.cfg"), 1u);

  ActiveSkillDict skills;
  skills.add_elements()->set_skillid(1);
  skills.mutable_elements(0)->set_skillpicidx(1.5f);
  skills.mutable_elements(0)->set_name("flame");
  const auto skillTable = QNPTController::create(write("xml/ActiveSkill.cfg", skills.SerializeAsString()));
  ASSERT_TRUE(skillTable);
  // Floats become text with six decimals, which matters to whoever compares or shows them.
  EXPECT_EQ(skillTable->objectForKey(1)->getString("skillPicIdX"), "1.500000");

  AwardBaseDict awards;  // the last of many columns
  awards.add_elements()->set_baseid(1);
  awards.mutable_elements(0)->set_prob40(40);
  awards.mutable_elements(0)->set_num(40);
  awards.mutable_elements(0)->set_id1(12345678);
  const auto awardTable = QNPTController::create(write("xml/AwardBase.cfg", awards.SerializeAsString()));
  ASSERT_TRUE(awardTable);
  EXPECT_EQ(awardTable->getChildUintValueForKey(1, "Prob40"), 40u);
  // The numbered columns end at 40, so ID41 is an unknown column and reads as 0.
  EXPECT_EQ(awardTable->getChildUintValueForKey(1, "ID41"), 0u);
}

// The name of a file says which table it is.
TEST_F(Reading, EveryTypedTableOfThePackOpens) {
  makeModel();
  // One known cell for each typed table. Numbers are compared as text too, so a single kind of
  // check serves all columns.
  const struct {
    const char* file;
    uint32_t id;
    const char* column;
    const char* text;
  } tables[] = {
      {"ActiveSkill", 11001, "name", "影刺"},
      {"AwardBase", 101, "ID1", "2101"},
      {"AwardList", 1001, "ID2", "101"},
      {"CommCopy", 1006001, "text", "山道"},
      {"CopyScene", 1011, "before_talk_id", "3"},
      {"equip_attr_config", 10131, "name", "粗铁影剑"},
      {"equip_improve_attr_config", 10013, "equip_type", "3"},
      {"gem_attr_config", 3011, "color", "1"},
      {"Monster", 10001, "monsterName", "山猪"},
      {"props_attr_config", 3111, "gemID", "3011"},
      {"role_attr_config", 111, "role_Icon", "nanJiYing.png"},
      {"task_attr_config", 101100101, "task_name", "初入仙途"},
      {"Wash", 1, "InitRatio1", "10000"},
      {"teamskill", 1002, "teamSkill_lev", "2"},
      {"heaventower", 10, "cost_quantity9", "81"},
  };
  for (const auto& one : tables) {
    const auto table = QNPTController::create(std::string("xml/") + one.file + ".cfg");
    ASSERT_TRUE(table) << one.file;
    EXPECT_EQ(table->getChildCCStringValueForKey(one.id, one.column), one.text) << one.file;
  }
  // A file that exists but whose name belongs to no typed table opens as a table without rows. A
  // known name without a file, as in the last check, gives null.
  const auto other = QNPTController::create("xml/Pets.pbd");
  ASSERT_TRUE(other);
  EXPECT_EQ(other->count(), 0u);
  EXPECT_FALSE(QNPTController::create("xml/none/Monster.cfg"));
}
