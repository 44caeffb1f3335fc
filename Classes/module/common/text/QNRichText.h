#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "module/common/text/QNRichLine.h"

// Text with marks in it, as players write it in the chat and as mission texts, notices and boxes use it. Lines wrap at
// the area's width and hang from its top. The marks:
//   #FF8000 colour   #s30 size   #l underline (again: off)   #n new line   #g5 face number 5
//   #w shadow, #w3 farther away (again: off)   #k2FF0000 stroke of width 2 in that colour (again: off)
//   #{1:Bob}Bob#{}  a name to tap
// The text may come from anybody: sizes stay between 8 and 64; what is no valid character is left out, and so is the
// end of a record of many thousand bytes.
class QNRichText : public engine::Layer {
 public:
  static constexpr int kPriority = 99;
  static constexpr int kSmallest = 8;
  static constexpr int kLargest = 64;
  static constexpr int kHornChannel = 6;  // its records are neither placed nor dropped: the horn does that
  static constexpr const char* kFaces = "json/emotion/emotion1.plist";

  // Laid out once it has its area: `setDimensions`. Texts with marks are always in the plain font, whatever is named.
  static QNRichText* create(const std::string& text, const std::string& font, int fontSize);
  // What somebody said in the chat. No more is laid out than the area can show. Lines after the first are indented, so
  // that none looks like somebody else's, and the first keeps its foot in the area, however large some letters are.
  static QNRichText* createChatLine(const std::string& text, int fontSize, engine::Size area);
  QNRichText();

  // For names that are put among marks: none of it is read as one.
  static std::string withoutMarks(std::string name);

  void setDimensions(engine::Size size);  // lays out the text given to `create`
  void setDimensionsWithChatLayer(engine::Size size);
  engine::Size getDimensions() const { return area_; }
  void setLineOffset(float indent) { indent_ = indent; }             // of every line but a record's first
  void setAutoHeight(bool on) { autoHeight_ = on; }                  // as high as its lines
  void setStartColor(engine::Color3 color) { startColor_ = color; }  // of every record; white
  // Told after `addText`, once for every record whose first line had to go.
  void setDeleteRecordCallback(engine::Callback<> onDelete) { onDeleteRecord_ = std::move(onDelete); }

  void setString(const std::string& text);  // in place of everything
  void fitString(const std::string& text);  // the same; its letters get smaller until the area holds all of it
  // One more record at the end. `addText` drops the oldest lines when the area overflows.
  void addText(const std::string& text, int channel = 0);
  void initChatRecord(const std::string& text, int channel = 0);

  float getFontSize(int size, bool chinese) const;  // how wide a Latin or a Chinese letter of that size is
  void updateLinePosition();
  float getLastYPosition() const;
  void removeAllLines();
  void removeOneLines();                      // the oldest
  bool isCanAdd() const;                      // the lines are higher than the area
  bool checkIfNeedDeleteRecord() const;       // a record begins with the oldest line
  std::vector<QNLineInfo*> getLines() const;  // oldest first

  bool onTouchBegan(const engine::Touch& /*touch*/) override { return false; }

 private:
  static constexpr float kLineGap = 4;

  void analyseText(std::string_view text, bool dropsOldest);
  void readMark();
  void readShadow();
  void readStroke();
  void readClickId();
  void readColor();
  int readNumber(size_t most);
  int readEffectSize();
  void addCharacter(std::string_view character);
  void addFace(int number);
  void addUnit(QNUnitInfo unit);
  void place(QNUnitInfo unit);  // at the end of the last line
  void startLine(bool startsRecord);
  void dropOldestLines();
  void forgetRemovedLines();
  bool isInArea() const;
  float getLinesHeight() const;

  engine::Size area_;
  std::string text_;                            // given to `create`
  std::vector<engine::Ptr<QNLineInfo>> lines_;  // children, oldest first
  engine::Callback<> onDeleteRecord_;
  float indent_ = 0;
  bool autoHeight_ = false;
  bool staysInArea_ = false;
  engine::Color3 startColor_;

  // The record that is being laid out: what is left of it, and how its next character looks.
  std::string_view rest_;
  bool dropsOldest_ = false;
  bool isCut_ = false;  // the area has no room for more
  int droppedRecords_ = 0;
  float pen_ = 0;
  std::string font_;  // only measured in
  int fontSize_ = 24;
  engine::Color3 color_;
  bool underline_ = false;
  bool shadow_ = false;
  bool stroke_ = false;
  bool strokeNeedsColor_ = false;
  int effectSize_ = 1;
  engine::Color3 strokeColor_;
  std::shared_ptr<const std::string> clickId_;
};
