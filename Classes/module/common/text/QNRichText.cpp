/*
 * Turns a marked text into a column of line layers. The text is eaten from the front of rest_:
 * marks change the look that the next characters take on, while characters and faces become units
 * that are wrapped and set at pen_ on the last line. Because that look and the rest of the text
 * live in members, one record is laid out at a time. Lines hang from the top, so they get their
 * places only after the whole record has been read.
 */
#include "module/common/text/QNRichText.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "Hub.h"
#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/draw/Label.h"
#include "engine/draw/SpriteFrame.h"
#include "module/common/text/QNLabelTTF.h"

using namespace engine;

namespace {

constexpr size_t kLongestRecord = 12'000;  // bytes; some screens full of text
constexpr char32_t kByteOrder = 0xFEFF;    // the unseen mark that some programs put before a text

// Any byte is taken as a hexadecimal digit; most of those that are none count as 0.
unsigned colorDigit(char byte) {
  // 'A' lies 17 above '0' and becomes 10, 'f' lies 54 above and becomes 15. The mask folds other
  // bytes into 0 to 63, so 'q' (65) counts as 1.
  const unsigned place = (static_cast<unsigned char>(byte) - '0') & 63u;
  if (place < 10) return place;
  if (place >= 'A' - '0' && place <= 'F' - '0') return place - ('A' - '0') + 10;
  if (place >= 'a' - '0' && place <= 'f' - '0') return place - ('a' - '0') + 10;
  return 0;
}

}  // namespace

QNRichText* QNRichText::create(const std::string& text, const std::string& font, int fontSize) {
  auto* richText = make<QNRichText>();
  richText->text_ = text;
  richText->font_ = font;
  richText->fontSize_ = std::clamp(fontSize, kSmallest, kLargest);
  return richText;
}

QNRichText* QNRichText::createChatLine(const std::string& text, int fontSize, Size area) {
  constexpr float kIndent = 70;  // below what follows the channel's name
  QNRichText* line = create(text, QNLabelTTF::kPlainFont, fontSize);
  // This and the indent must be set before the dimensions, which lay the text out at once.
  line->staysInArea_ = true;
  line->setLineOffset(kIndent);
  line->setDimensions(area);
  return line;
}

std::string QNRichText::withoutMarks(std::string name) {
  // The wide sign has no byte equal to '#', so searching on from the same place cannot find it
  // again.
  for (size_t at = 0; (at = name.find('#', at)) != std::string::npos;) name.replace(at, 1, "＃");
  return name;
}

QNRichText::QNRichText() {
  setTouchPriority(kPriority);
  frames::load(kFaces);
}

void QNRichText::setDimensions(Size size) {
  setDimensionsWithChatLayer(size);
  // A text given to setString is not kept here: a later call lays out the one from create again.
  if (!text_.empty()) setString(text_);
}

void QNRichText::setDimensionsWithChatLayer(Size size) {
  // The area limits the height; wrapping goes by the content width, which fitString narrows for a
  // while.
  area_ = size;
  setContentSize(size);
}

// --- records

void QNRichText::setString(const std::string& text) {
  removeAllLines();
  initChatRecord(text);
}

// A letter that begins inside the area may reach beyond it: where that matters, lines wrap a letter earlier.
void QNRichText::fitString(const std::string& text) {
  const int whole = fontSize_;
  setString(text);
  // The first narrower try keeps the size: 200 wide at 24 is followed by 176 at 24, then 177 at
  // 23. It ends at the smallest size, fitting or not. The size is set before each try, as a size
  // mark in the text changes it.
  for (int size = whole; size >= kSmallest && !isInArea(); --size) {
    fontSize_ = size;
    setContentSize({area_.width - static_cast<float>(size), area_.height});
    setString(text);
  }
  fontSize_ = whole;
  setContentSize(area_);
}

void QNRichText::initChatRecord(const std::string& text, int channel) {
  analyseText(text, false);
  if (channel != kHornChannel) updateLinePosition();
}

void QNRichText::addText(const std::string& text, int channel) {
  const bool isHorn = channel == kHornChannel;
  analyseText(text, !isHorn);
  if (!isHorn) updateLinePosition();
  // The counter is emptied before the first call, so a callback that adds text itself does not
  // report these records again.
  for (int dropped = std::exchange(droppedRecords_, 0); dropped > 0; --dropped) onDeleteRecord_();
}

void QNRichText::analyseText(std::string_view text, bool dropsOldest) {
  if (text.size() > kLongestRecord) logf("rich text: %zu bytes are too many, the end is left out", text.size());
  forgetRemovedLines();
  // Only a view of the caller's text, which must stay unchanged until the loop below ends.
  rest_ = text.substr(0, kLongestRecord);
  dropsOldest_ = dropsOldest;
  isCut_ = false;
  color_ = startColor_;
  shadow_ = stroke_ = strokeNeedsColor_ = false;
  effectSize_ = 1;
  strokeColor_ = {};
  clickId_.reset();
  // Units go to the last line, so there has to be one before the first character is read.
  startLine(true);
  pen_ = 0;
  while (!rest_.empty() && !isCut_) {
    if (rest_.front() == '#') {
      rest_.remove_prefix(1);
      if (!rest_.empty()) readMark();
      continue;
    }
    size_t length = 0;
    const char32_t character = utf8::next(rest_, length);
    // A real line break is left out like other control characters; only the mark n starts a line.
    const bool shows = character >= ' ' && character != 0x7F && character != kByteOrder && character != utf8::kUnknown;
    if (shows) addCharacter(rest_.substr(0, length));
    rest_.remove_prefix(length);
  }
  lines_.back()->finish();
  // The drops in startLine happen while the new line is still empty; this one counts the last line
  // with its letters.
  if (dropsOldest_) dropOldestLines();
}

// --- marks

void QNRichText::readMark() {
  const char mark = rest_.front();
  // Any other character is already the first digit of a colour, so it must stay in the rest.
  if (std::string_view("gslnwk{").find(mark) == std::string_view::npos) return readColor();
  rest_.remove_prefix(1);
  switch (mark) {
    case 'g':
      // Two characters at most: "#g123" asks for face 12 and leaves "3" as text.
      return addFace(readNumber(2));
    case 's':
      // Without a number this reads 0, which becomes the smallest size.
      fontSize_ = std::clamp(readNumber(15), kSmallest, kLargest);
      return;
    case 'l':
      underline_ = !underline_;
      return;
    case 'n':
      return startLine(false);
    case 'w':
      return readShadow();
    case 'k':
      return readStroke();
    default:
      return readClickId();
  }
}

void QNRichText::readShadow() {
  shadow_ = !shadow_;
  // Shadow and stroke share one effect size, so the mark read last decides for both.
  effectSize_ = shadow_ ? readEffectSize() : 1;
}

void QNRichText::readStroke() {
  stroke_ = !stroke_;
  strokeNeedsColor_ = stroke_;
  if (stroke_) {
    effectSize_ = readEffectSize();
    readColor();
  } else {
    effectSize_ = 1;
    strokeColor_ = {};
  }
}

void QNRichText::readClickId() {
  // Without a closing brace the whole rest becomes the id. An empty id ends the name; otherwise
  // all units up to the next such mark share one string.
  const size_t length = std::min(rest_.find('}'), rest_.size());
  clickId_ = length > 0 ? std::make_shared<const std::string>(rest_.substr(0, length)) : nullptr;
  rest_.remove_prefix(std::min(length + 1, rest_.size()));
}

// Six digits, or what the record has left of them. Black (0) changes nothing; after a stroke's own colour was 0, the
// next one is the stroke's.
void QNRichText::readColor() {
  uint32_t value = 0;
  for (int i = 0; i < 6 && !rest_.empty(); ++i) {
    // A '#' among the six is eaten as a digit too and opens no mark.
    value = value * 16 + colorDigit(rest_.front());
    rest_.remove_prefix(1);
  }
  if (value == 0) return;
  const Color3 color{static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value)};
  (strokeNeedsColor_ ? strokeColor_ : color_) = color;
  strokeNeedsColor_ = false;
}

// Reads at most `most` characters, a minus sign included. A huge number is cut to a million, so nothing overflows.
int QNRichText::readNumber(size_t most) {
  constexpr int kEnough = 1'000'000;
  // The sign uses up one place: with two allowed, "-12" gives -1 and leaves the "2".
  const bool negative = !rest_.empty() && rest_.front() == '-';
  if (negative) {
    rest_.remove_prefix(1);
    --most;
  }
  int number = 0;
  for (; most > 0 && !rest_.empty() && rest_.front() >= '0' && rest_.front() <= '9'; --most) {
    number = std::min(number * 10 + (rest_.front() - '0'), kEnough);
    rest_.remove_prefix(1);
  }
  return negative ? -number : number;
}

int QNRichText::readEffectSize() {
  // A stroke colour that begins with a digit needs a width before it: in "#k00FF00" the first 0 is
  // taken as the width, and width 0 draws no stroke.
  const bool isDigit = !rest_.empty() && rest_.front() >= '0' && rest_.front() <= '9';
  return isDigit ? readNumber(1) : effectSize_;
}

// --- units

void QNRichText::addCharacter(std::string_view character) {
  QNUnitInfo unit;
  unit.text = character;
  unit.fontSize = fontSize_;
  unit.color = color_;
  unit.underline = underline_;
  const auto distance = static_cast<float>(effectSize_);
  if (shadow_) unit.shadow = Shadow{{distance, -distance}, 230, 1};
  if (stroke_ && effectSize_ > 0) unit.stroke = Stroke{strokeColor_, distance};
  addUnit(std::move(unit));
}

void QNRichText::addFace(int number) {
  constexpr int kLastFace = 27;
  constexpr int kStandIn = 3;
  QNUnitInfo unit;
  unit.face = frames::find(std::to_string(number > kLastFace ? kStandIn : number) + ".png");
  if (unit.face) addUnit(std::move(unit));
}

// A unit that begins inside the area stays on its line, even when it reaches beyond. A closing sign that doesn't takes
// the character before it along.
void QNRichText::addUnit(QNUnitInfo unit) {
  unit.clickId = clickId_;
  unit.measure();
  // At width 100, a letter 20 wide that begins at 98 stays and moves the pen to 121; the next one
  // wraps.
  if (pen_ > getContentSize().width) {
    std::vector<QNUnitInfo> word;
    // Taken before startLine, which finishes the old line and sets the pen back to the indent,
    // from where the word is placed anew.
    if (!text::mayBeginLine(unit.text)) word = lines_.back()->takeLastWord();
    startLine(false);
    for (QNUnitInfo& each : word) place(std::move(each));
  }
  place(std::move(unit));
}

void QNRichText::place(QNUnitInfo unit) {
  unit.x = pen_;
  pen_ += unit.size.width + QNLineInfo::kGap;
  lines_.back()->addToLine(std::move(unit));
}

// --- lines

void QNRichText::startLine(bool startsRecord) {
  if (!startsRecord) {
    lines_.back()->finish();
    pen_ = indent_;
    // Judged before the new line is added: once the finished lines are too high, the one begun
    // here is the last and gets only the unit that caused the wrap.
    isCut_ = staysInArea_ && isCanAdd();
  }
  QNLineInfo* line = QNLineInfo::create(startsRecord ? 0 : indent_, startsRecord);
  lines_.emplace_back(line);
  addChild(line);
  if (dropsOldest_ && !startsRecord) dropOldestLines();
}

// The newest line stays, however high it is.
void QNRichText::dropOldestLines() {
  while (lines_.size() > 1 && isCanAdd()) {
    // Asked before the removal, which changes the oldest line. A record counts as dropped with its
    // first line, even while later ones remain.
    if (checkIfNeedDeleteRecord()) ++droppedRecords_;
    removeOneLines();
  }
}

// Somebody else may have taken them off, as `removeAllChildren` does.
void QNRichText::forgetRemovedLines() {
  std::erase_if(lines_, [this](const Ptr<QNLineInfo>& line) { return line->getParent() != this; });
}

std::vector<QNLineInfo*> QNRichText::getLines() const {
  std::vector<QNLineInfo*> lines;
  for (const Ptr<QNLineInfo>& line : lines_) {
    if (line->getParent() == this) lines.push_back(line.get());
  }
  return lines;
}

float QNRichText::getLinesHeight() const {
  float height = 0;
  for (const QNLineInfo* line : getLines()) height += line->getContentSize().height + kLineGap;
  return height;
}

void QNRichText::updateLinePosition() {
  if (autoHeight_) setContentSize({area_.width, getLinesHeight()});
  const std::vector<QNLineInfo*> lines = getLines();
  float y = getContentSize().height;
  if (staysInArea_ && !lines.empty()) y = std::max(y, lines.front()->getContentSize().height);
  int index = 0;
  for (QNLineInfo* line : lines) {
    // With a height of 100, two lines of 30 come to stand at 66 and 32.
    y -= line->getContentSize().height + kLineGap;
    line->setPosition(0, y);
    line->setTag(index++);
  }
}

float QNRichText::getLastYPosition() const { return lines_.empty() ? 0 : lines_.back()->getPosition().y; }

void QNRichText::removeAllLines() {
  for (const Ptr<QNLineInfo>& line : std::exchange(lines_, {})) line->removeFromParent();
}

void QNRichText::removeOneLines() {
  forgetRemovedLines();
  if (lines_.empty()) return;
  lines_.front()->removeFromParent();
  lines_.erase(lines_.begin());
}

bool QNRichText::isCanAdd() const { return getLinesHeight() > area_.height; }

bool QNRichText::isInArea() const {
  const auto isInside = [this](const QNLineInfo* line) {
    return line->getContentSize().width <= area_.width + QNLineInfo::kGap;
  };
  return !isCanAdd() && std::ranges::all_of(getLines(), isInside);
}

bool QNRichText::checkIfNeedDeleteRecord() const { return !lines_.empty() && lines_.front()->startsRecord(); }

float QNRichText::getFontSize(int size, bool chinese) const {
  const std::string letter = chinese ? say("chineseChar") : "a";
  return Label::measure(letter, font_, static_cast<float>(size)).width;
}
