/*
 * Rows carry both of their backgrounds from the start, and a change of highlight only switches
 * which of the two is visible, finding them by tag. When the table asks for a row, the data source
 * takes a used one if it can, creates one otherwise, and sends both through `fillCell`. A tap goes
 * the other way: the delegate has the table highlight the row and then reports the choice.
 */
#include "module/common/lists/QNTableView.h"

#include "QNModel.h"
#include "engine/draw/NineSlice.h"

using namespace engine;

// --- the row

QNTableViewCell* QNTableViewCell::create(Size size, Node* normal, Node* selected) {
  return makeInit<QNTableViewCell>(size, normal, selected);
}

bool QNTableViewCell::init(Size size, Node* normal, Node* selected) {
  setContentSize(size);
  if (!addBackground(normal, "UI/common/cellNor.jpg", size, kNormalTag)) return false;
  if (!addBackground(selected, "UI/common/cellSel.jpg", size, kSelectedTag)) return false;
  setCellHighLight(false);
  return true;
}

Node* QNTableViewCell::createPlate(const std::string& file, Size size) {
  NineSlice* plate = NineSlice::create(file);
  if (plate) plate->setPreferredSize(size);
  return plate;
}

bool QNTableViewCell::addBackground(Node* given, const char* usual, Size size, int tag) {
  Node* background = given;
  if (!given) {
    NineSlice* picture = NineSlice::create(usual);
    if (QNModel::breakIf(!picture)) return false;
    const Size original = picture->getOriginalSize();
    // Leaves a border of 10 points at the sides and 5 above and below out of the stretching: a
    // picture of 60 × 30 has a stretching middle of 40 × 20.
    picture->setInsets({10, 5, original.width - 20, original.height - 10});
    picture->setPreferredSize(size);
    background = picture;
  }
  background->setAnchor({0, 0});
  background->setPosition(0, 0);
  addChild(background, kBackgroundZ, tag);
  return true;
}

void QNTableViewCell::setCellHighLight(bool on) {
  Node* normal = getChildByTag(kNormalTag);
  Node* selected = getChildByTag(kSelectedTag);
  if (QNModel::breakIf(!normal || !selected)) return;
  normal->setVisible(!on);
  selected->setVisible(on);
}

void QNTableViewCell::setHighlighted(bool on) {
  TableCell::setHighlighted(on);
  setCellHighLight(on);
}

void QNTableViewCell::setBgAnchorPointAndPostion(Vec2 anchor, Vec2 position) {
  for (const int tag : {kNormalTag, kSelectedTag}) {
    Node* background = getChildByTag(tag);
    if (QNModel::breakIf(!background)) return;
    background->setAnchor(anchor);
    background->setPosition(position);
  }
}

// --- the list

TableCell* QNTableViewDataSource::makeCell(TableView* table, int index) {
  // A used row of another class fails the cast and counts as none, so a new one is created.
  auto* cell = dynamic_cast<QNTableViewCell*>(table->takeReusableCell());
  if (!cell) cell = createCell(table, index);
  if (cell) fillCell(cell, index);
  return cell;
}

QNTableViewCell* QNTableViewDataSource::createCell(TableView* table, int index) {
  return QNTableViewCell::create(getCellSize(table, index));
}

void QNTableViewDelegate::onCellTouched(TableView* table, TableCell* cell) {
  // The mark is set before the report, so a handler that asks the table for its highlighted row is
  // told this one.
  const int index = cell->getIndex();
  table->highlight(index);
  onCellChosen(table, index);
}
