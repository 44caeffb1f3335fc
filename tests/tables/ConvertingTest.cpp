// Tables from one form into another.

#include "TablesTest.h"
#include "engine/services/Files.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNPbDictListController.h"

using Converting = TablesTest;

namespace {

// The text goes in unescaped, so it must not hold < or &.
std::string entry(const std::string& key, const std::string& text) {
  return "<key>" + key + "</key><string>" + text + "</string>";
}

// The version entry in front is plain text while the rows are dictionaries, so a reader of the
// list has to cope with both.
std::string listOf(const std::string& rows) {
  return "<plist><dict>" + entry("version", "2") + rows + "</dict></plist>";
}

}  // namespace

TEST_F(Converting, ATypedTableFromAPropertyListAnswersLikeItsFile) {
  makeModel();
  const auto file = QNPTController::create("xml/ActiveSkill.cfg");
  // The list is built from what the typed table itself answers as text, column by column, so the
  // comparison below shows whether a value changes on its way through XML.
  const char* const columns[] = {"name", "icon_id", "Occupation", "LearnYueli", "tips", "IsNormalAttack"};
  std::string rows;
  for (unsigned i = 0; i < file->count(); ++i) {
    rows += "<key>" + file->keyAtIndex(i) + "</key><dict>";
    for (const char* column : columns) rows += entry(column, file->objectAtIndex(i)->getString(column));
    rows += "</dict>";
  }
  // The added row is named x but is found under 7 below, because its key comes from SkillID. Its
  // Occupation of -1 wraps to 4294967295 when read as unsigned. The count grows by just 1, since
  // version is no row.
  write("xml/ActiveSkill.xml",
        listOf(rows + "<key>x</key><dict>" + entry("SkillID", "7") + entry("Occupation", "-1") + "</dict>"));

  const auto list = QNPTController::createWithDict("xml/ActiveSkill.xml");
  ASSERT_TRUE(list);
  ASSERT_EQ(list->count(), file->count() + 1);
  for (unsigned i = 0; i < file->count(); ++i) {
    const auto* row = list->objectForKey(file->keyAtIndex(i));
    ASSERT_TRUE(row);
    for (const char* column : columns) EXPECT_EQ(row->getString(column), file->objectAtIndex(i)->getString(column));
  }
  EXPECT_EQ(list->getChildUintValueForKey(7, "Occupation"), 4294967295u);
  EXPECT_FALSE(QNPTController::createWithDict("xml/Wash.xml"));
}

TEST_F(Converting, ADictionaryBecomesATableAndBothATextToRead) {
  makeModel();
  write("a.xml", listOf("<key>5</key><dict>" + entry("name", "剑") + "</dict>"));
  const auto dictionary = QNDictionary::createWithContentsOfFile("a.xml");
  // The exact white space counts here: the dictionary separates its parts with a carriage return
  // and two blanks, the table further down with line feeds.
  EXPECT_EQ(dictionary->toString(),
            "<dict>\r  <key>version</key>\r  <string>2</string>\r  <key>5</key>\r  "
            "<dict>\r  <key>name</key>\r  <string>剑</string>\r  </dict>\r  </dict>\r  ");
  const auto table = QNPbDictListController::createWithQNDict(*dictionary);
  EXPECT_EQ(QNCfgQryInterface::getCStringForKey(table->getDict(5), "name"), "剑");
  EXPECT_EQ(
      table->getPbDictString(),
      "<dict>\n<key>version</key><string>2</string><key>5</key><dict>\n<key>name</key><string>剑</string></dict>\n"
      "</dict>\n");

  const std::string path = write("b.pbd", "");
  EXPECT_TRUE(QNPbDictListController::writeToFile(path, "bytes"));
  EXPECT_EQ(engine::files::read("b.pbd"), "bytes");
  // The path is a plain file, so nothing can be opened below it: the write answers false and logs
  // one line.
  EXPECT_FALSE(QNPbDictListController::writeToFile(path + "/below", "bytes"));
  EXPECT_EQ(logged("writeToFile fopen error"), 1u);
}
