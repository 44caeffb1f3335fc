#pragma once

#include "module/common/panel/QNPanel.h"

class QNPbDictListController;
class QNPbdRow;

// Shortcuts to the features: four tabs of up to eight, from "xml/baibaoxiang_config.pbd". One that needs a higher
// level is grey; any other opens its feature and closes the gallery.
class QNGallery : public QNPanel {
 public:
  enum Tags { kFirstTab = 12001, kLastTab = 12004, kClose, kFirstShortcut = 12011, kLastShortcut = 12018 };

  QNGallery();
  ~QNGallery() override;
  static QNGallery* create() { return engine::makeInit<QNGallery>(); }
  bool init();
  void setModuleType(int tab);  // by its button's tag

 private:
  const QNPbdRow* findRow(int position) const;
  void showShortcut(int position);
  void showText(int holderTag, const std::string& text, bool isShown);
  void tapShortcut(int tag);

  engine::Ptr<QNPbDictListController> table_;
  int currentTab_ = 0;  // from 0
};
