/*
 * Checks the helpers of QNModel that work without loaded tables: log lines and their filter, the
 * report of a broken condition, UTF-8 counting, number padding and folders. Most are static calls;
 * a hub is made where a test needs the log file or the root path. What was logged is read back
 * through the listener of the base class.
 */
#include <sys/stat.h>

#include "TablesTest.h"
#include "engine/base/Clock.h"

using Hub = TablesTest;

TEST_F(Hub, LogHasTheTimeAndAFilter) {
  engine::clock::setTimeZone(8 * 3600);
  makeModelAlone();
  QNModel::writeToLogFile("%s %d", "hello", 5);
  EXPECT_EQ(logged("-20:00:00: hello 5"), 1u);
  // The two searches bracket the limit: of 20000 characters at least 8000 arrive in one line, but
  // fewer than 8192.
  QNModel::writeToLogFile("%s", std::string(20000, 'x').c_str());
  EXPECT_EQ(logged(std::string(8000, 'x')), 1u);
  EXPECT_EQ(logged(std::string(8192, 'x')), 0u);

  // Rewriting the file is not enough, the filter read before has to be forgotten too.
  const auto filter = [this](const std::string& on) {
    write("xml/staticXml/logConfig.xml", "<plist><dict><key>filterOn</key><string>" + on +
                                             "</string><key>a</key><string>QNPbController</string><key>b</key>"
                                             "<string>Socket</string></dict></plist>");
    QNModel::forgetLogFilter();
  };
  filter("1");
  EXPECT_TRUE(QNModel::isEnableLogByFliter("QNPbController::send Msg Id: 3"));
  EXPECT_TRUE(QNModel::isEnableLogByFliter("a Socket"));
  // The 1 in this text equals the value of filterOn, which must not count as a filter word.
  EXPECT_FALSE(QNModel::isEnableLogByFliter("something else, 1"));
  EXPECT_FALSE(QNModel::isEnableLogByFliter(nullptr));
  filter("0");
  EXPECT_TRUE(QNModel::isEnableLogByFliter("something else"));
}

TEST_F(Hub, BreakNamesThePlace) {
  EXPECT_FALSE(QNModel::breakIf(false));
  EXPECT_EQ(logged("QN_BREAK_IF"), 0u);
  // The check below computes this line as its own minus one, so nothing may come between the two,
  // not even a comment.
  EXPECT_TRUE(QNModel::breakIf(true));
  EXPECT_EQ(logged("HubTest.cpp,__LINE__ =  " + std::to_string(__LINE__ - 1) + "!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!"), 1u);
}

TEST_F(Hub, Characters) {
  EXPECT_EQ(QNModel::utf8_strlen(""), 0);
  EXPECT_EQ(QNModel::utf8_strlen("a桃花坞"), 4);
  EXPECT_EQ(QNModel::utf8_strlen("坞\xE6\xA1"), 2);  // cut: still one
  // FE cannot occur in UTF-8, so counting stops after two characters. The literal is split because
  // c and d would be read as further hex digits.
  EXPECT_EQ(QNModel::utf8_strlen("ab\xFE"
                                 "cd"),
            2);

  // The length is in bytes, not characters. A line feed comes back as a carriage return, and a
  // byte that starts no character gives an empty word of length 0.
  const struct {
    const char* text;
    const char* word;
    int length;
  } words[] = {{"桃花", "桃", 3}, {"\nx", "\r", 1},           {"é!", "é", 2}, {"😀!", "😀", 4}, {"", "", 0},
               {"\xFF", "", 0},   {"\xE6\xA1", "\xE6\xA1", 2}};  // the last is cut
  for (const auto& one : words) {
    std::string word = "old";
    EXPECT_EQ(QNModel::utf8_getNextWord(one.text, word), one.length) << one.text;
    EXPECT_EQ(word, one.word);
  }
}

TEST_F(Hub, NumbersAndFolders) {
  EXPECT_EQ(QNModel::convertToString(7, 3), "007");
  EXPECT_EQ(QNModel::convertToString(1234, 2), "1234");
  EXPECT_EQ(QNModel::convertToString(uint64_t{18446744073709551615u}, 0), "18446744073709551615");

  makeModelAlone();
  std::string path = QNGlobal::appRootPath() + "made";
  EXPECT_TRUE(QNModel::createFolder(path));
  EXPECT_TRUE(QNModel::createFolder(path));  // is there
  EXPECT_FALSE(QNModel::createFolder(path + "/not/there"));
  struct stat info {};
  ASSERT_EQ(stat(path.c_str(), &info), 0);
  EXPECT_EQ(info.st_mode & 022, 0u);  // nobody else writes there
  QNModel::checkPathComplete(path);
  // A second slash would end the path in "made//" and fail the check.
  QNModel::checkPathComplete(path);
  EXPECT_TRUE(path.ends_with("made/"));
}
