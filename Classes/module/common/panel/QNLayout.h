#pragma once

#include <string>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/scene/Actions.h"

namespace engine {
class Node;
}

// How a panel appears.
enum QNPOPType { QNPOP_NONE = 0, QNPOP_WINDOW = 1, QNPOP_BOUNCE = 2 };
// The edge from which a distance is measured.
enum QNRelativeType { QNFROM_TOP = 0, QNFROM_BOTTOM = 1, QNFROM_LEFT = 2, QNFROM_RIGHT = 3 };
enum QNHorizontalType { QNHORIZONTAL_LEFT = 0, QNHORIZONTAL_MID = 1, QNHORIZONTAL_RIGHT = 2 };
enum QNVerticalType { QNVERTICAL_TOP = 0, QNVERTICAL_MID = 1, QNVERTICAL_BOTTOM = 2 };

// Fits screens and panels, drawn for 1280 × 720, into the window: scale, place, pop in and out, grey backgrounds,
// badges on menu icons, floating tips and the guide's pointer. It keeps nothing.
class QNLayout {
 public:
  static constexpr int kGreyLayerTag = 20098;  // on the main scene, behind the panels
  static constexpr int kGreyLayerZ = 10000;
  static constexpr int kGreyLayerPriority = 89;
  static constexpr int kGuideZ = 10000;
  static constexpr int kBadgeTag = 30204;  // plus the icon's button tag; alone: the number in the badge
  static constexpr int kIconEffectTag = 5887;
  static constexpr int kTopZ = 65535;                 // of boxes and tips that lie over everything on their parent
  static constexpr engine::Vec2 kMiddle{0.5f, 0.5f};  // of a node, as an anchor
  static constexpr engine::Vec2 kCentred{-20000, 0};  // for playNotifyTips

  // --- sizes and places
  static engine::Size getDefalutSize() { return {1280, 720}; }
  // The scale r, in both directions, at which the whole design area fits into the window.
  static engine::Size getScaleRate();
  static float getRate() { return getScaleRate().width; }
  static void setScaleByRate(engine::Node* node);
  static engine::Vec2 getNewScenePosition();  // the lower left corner of the fitted design area
  static void newSceneAutoScale(engine::Node* sceneLayer);
  static void childLayerAutoScale(engine::Node* panel);  // fits it and puts the grey layer behind it
  // Stretches a background over the whole window, each direction by itself or both by the larger scale.
  static void autoScaleWindows(engine::Node* layer, engine::Node* parent, bool shift);
  static void autoScaleWindowsAsMaxScale(engine::Node* layer, engine::Node* parent, bool shift);
  static engine::Vec2 GetTouchPointWithScale(engine::Vec2 point);
  static engine::Vec2 getWindowPosByRelativeDistance(QNRelativeType horizontal, QNRelativeType vertical,
                                                     engine::Size distance, engine::Node* node, bool newScene,
                                                     bool uniform);
  // Puts the middle of what one sees of the node on that fraction of its parent.
  static void setMidByAnchorPoint(engine::Node* node, engine::Vec2 anchor = kMiddle);
  static void setMidByAnchorPointWithParent(engine::Node* node, engine::Node* parent, engine::Vec2 anchor = kMiddle);
  // Stacks the nodes from the top of the rectangle, each in the middle of its width.
  static void setWithRectAndItems(const engine::Rect& rect, const std::vector<engine::Node*>& nodes);

  // --- coming and going. The point of the node at `anchor` stays where it is while the node grows or shrinks.
  // `child`: the node is a panel inside a panel that is fitted to the window.
  static void popUpWindow(engine::Node* node, bool child = false, float seconds = 0.3f, engine::Vec2 anchor = kMiddle);
  // Shrinks it and then calls back; the callback removes the node.
  static void closeWindow(engine::Node* node, engine::Callback<> onEnd, bool child = false, float seconds = 0.2f,
                          engine::Vec2 anchor = kMiddle);
  static void popUIWindow(engine::Node* node, bool child, float seconds, engine::Vec2 anchor = kMiddle);
  static void autoUIEffect(engine::Node* node, engine::Callback<> onEnd, float seconds, bool child = false);
  static void AddLayerSetMidAndPop(engine::Node* parent, engine::Node* layer, int tag, engine::Vec2 anchor, int z,
                                   QNPOPType pop);

  // Two actions that bring a node to a scale around a point of it; run them side by side. Empty when there are none.
  struct Zoom {
    engine::Ptr<engine::Action> scale;
    engine::Ptr<engine::Action> move;
    explicit operator bool() const { return scale && move; }
  };
  // Takes the scale at once; the actions hold it for the time.
  static Zoom popWindow(engine::Node* node, float scaleX, float scaleY, bool child, float seconds, engine::Vec2 anchor);
  // The actions go there.
  static Zoom pushWindow(engine::Node* node, float scaleX, float scaleY, bool child, float seconds,
                         engine::Vec2 anchor);

  // --- backgrounds
  static void addGreyLayer();  // to the main scene, when it has none; goes when no panel is left
  static void createBackGround(engine::Node* node, int tag, int z, uint8_t opacity);
  static void destroyBackGround(engine::Node* node, int tag);

  // --- menu icons
  // The number that the menu manager keeps for a button, red in its icon's corner; 0 hides it.
  static void AddNumForMenuIcon(engine::Node* icon, int buttonTag, engine::Vec2 position, bool scaled);
  static void delMenuNumForMenuIcon(engine::Node* icon, int buttonTag);
  // Light around an icon: −1 plays it once and then calls back, 0 hides it, others loop.
  static void AddMenuEffectForMenuIcon(engine::Node* icon, int count, engine::Callback<> onEnd = {});
  // How much there is to do in a feature, which the step of its guide names: the number on its button.
  static void setOnMenuIconNum(uint32_t step, int count);

  // --- tips and guide
  // A text that rises and fades; `kCentred` (any x below −10000) puts it in the middle of the node.
  static void playNotifyTips(const std::string& text, engine::Node* node, int tag, engine::Color3 color,
                             engine::Vec2 point = kCentred);
  // The new player's pointer on a button.
  static void createNewGuide(int step, engine::Node* parent, engine::Node* target, int layerTag, int markerTag,
                             bool animated);
  static void destroyNewGuide(int step, engine::Node* parent, int layerTag);

  // Switches every menu that is a direct child of the node.
  static void setChildQNMenuEnable(engine::Node* node, bool enabled);
};
