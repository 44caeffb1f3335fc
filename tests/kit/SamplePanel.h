/*
 * Holds a small panel for the tests together with the JSON layout it is built from. A test writes
 * kSampleLayout to panelkit/sample.json before it calls create, and init then loads that file and
 * ties tags to methods. Taps end up in taken, chosen and tapped, where the tests read them. Tags
 * join the two halves, so one that changes in the layout has to change in init and in the tests as
 * well.
 */
#pragma once

#include "module/common/panel/QNPanel.h"

// The panel that docs/panels.md describes: a gift that can be taken once.
class SamplePanel : public QNPanel {
 public:
  static SamplePanel* create(int days) { return engine::makeInit<SamplePanel>(days); }

  bool init(int days) {
    // Loading comes first, because the calls below reach their widgets by tag.
    if (!load("panelkit/sample.json")) return false;
    // A handler may take nothing, the tag or the tapped node. The entry with two tags is a range:
    // 12011 to 12013 all go to choose.
    setButtons({
        {12001, &SamplePanel::close},
        {12002, &SamplePanel::take},
        {13001, &SamplePanel::take},
        {12011, 12013, &SamplePanel::choose},
        {14001, &SamplePanel::tapPicture},
    });
    // 12001 is the close button from the layout. If this call fails, the panel isn't made.
    if (!setModal(80, 12001)) return false;
    // With 3 days the label reads "还剩 3 天" in place of the layout's question mark.
    setText(20001, QNFormat::text("还剩 %d 天", days));
    setNumber(20002, 1500);
    return true;
  }

  int taken = 0;
  int chosen = 0;
  // Kept for comparing with a menu item; it holds no reference to it.
  engine::Node* tapped = nullptr;

  using QNPanel::getMenu;
  using QNPanel::getWidget;
  using QNPanel::put;
  using QNPanel::setButtonEnabled;
  using QNPanel::setPercent;
  using QNPanel::setPicture;
  using QNPanel::setShown;
  using QNPanel::setText;

 private:
  void take() {
    ++taken;
    setText(11001, "已领取");
    // With 12002 disabled, a second tap on it leaves taken at 1.
    setButtonEnabled(12002, false);
  }
  // The three tabs share this method, so the tag is what tells them apart: the last one gives
  // 12013.
  void choose(int tag) { chosen = tag; }
  void tapPicture(engine::Node* item) { tapped = item; }
};

// The raw string lets the JSON keep its quotes, and inline gives the test files that include it
// one shared constant. The first picture has no tag, as no code needs to reach it.
inline constexpr const char* kSampleLayout = R"({
  "size": [600, 400],
  "children": [
    {"kind": "picture", "picture": "panelkit/public/dadi.png", "scale": [1.25, 1.1111]},
    {"kind": "picture", "tag": 10001, "picture": "panelkit/public/yuanbao.png", "position": [40, 320], "scale": [3.5, 1]},
    {"kind": "label", "tag": 11001, "text": "每日礼物", "fontSize": 44, "position": [300, 362], "anchor": [0.5, 0.5]},
    {"kind": "label", "tag": 11200, "text": "+1234", "fontSize": 32, "position": [480, 304], "anchor": [0.5, 0.5]},
    {"kind": "label", "tag": 20001, "text": "?", "fontSize": 24, "position": [40, 290]},
    {"kind": "label", "tag": 20002, "text": "?", "fontSize": 24, "position": [200, 290]},
    {"kind": "label", "tag": 21001, "text": "古风字体", "fontSize": 28, "position": [270, 288]},
    {"kind": "label", "tag": 30001, "text": "仙友送来#FFC040一份礼物#FFFFFF，里面有#l铜钱#l和丹药。", "fontSize": 22,
     "box": [300, 60], "position": [40, 215]},
    {"kind": "picture", "tag": 18, "picture": "panelkit/public/tubiaokuang_xiao.png", "position": [470, 190]},
    {"kind": "loadingBar", "tag": 19, "picture": "gameUI/loading/loadFinish.png", "position": [350, 226], "scale": [0.16, 1],
     "percent": 40},
    {"kind": "button", "tag": 12011, "picture": "panelkit/public/tab.png", "pressed": "panelkit/public/tab_xuan.png",
     "title": "一", "fontSize": 26, "position": [40, 140]},
    {"kind": "button", "tag": 12012, "picture": "panelkit/public/tab.png", "pressed": "panelkit/public/tab_xuan.png",
     "title": "二", "fontSize": 26, "position": [196, 140]},
    {"kind": "button", "tag": 12013, "picture": "panelkit/public/tab.png", "pressed": "panelkit/public/tab_xuan.png",
     "title": "三", "fontSize": 26, "position": [352, 140]},
    {"kind": "button", "tag": 12002, "picture": "panelkit/public/luseanniu.png", "title": "领取", "fontSize": 26,
     "titleColour": "#fff4d2", "position": [60, 40]},
    {"kind": "button", "tag": 13001, "picture": "panelkit/public/luseanniu.png", "title": "艺术", "fontSize": 26,
     "position": [210, 40]},
    {"kind": "button", "tag": 14001, "picture": "panelkit/public/juezhaodi.png", "title": "弹", "fontSize": 40,
     "position": [440, 22]},
    {"kind": "button", "tag": 12001, "picture": "panelkit/public/guanbi.png", "position": [538, 338]}
  ]
})";
