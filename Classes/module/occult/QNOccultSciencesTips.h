#pragma once

#include "engine/scene/Layer.h"

class QNTextReader;

// Tells of one level of an occult science: what it adds and what the next one costs. A touch outside takes it away.
// Nothing in this edition opens it.
class QNOccultSciencesTips : public engine::Layer {
 public:
  static constexpr int kPriority = 50;

  // `row`: of "xml/teamskill.cfg".
  static QNOccultSciencesTips* create(const QNTextReader* row) { return engine::makeInit<QNOccultSciencesTips>(row); }
  bool init(const QNTextReader* row);
  bool onTouchBegan(const engine::Touch& touch) override;
};
