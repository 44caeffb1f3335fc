/*
 * Draws one row of up to two server buttons and reports taps by server index. Both buttons are
 * made once; later updates only show or hide them, relabel them and change the tags their taps
 * report, which lets a table reuse the row.
 */
#include "module/login/editions/QNServerItem.h"

#include <algorithm>

#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"

using namespace engine;

namespace {

constexpr Vec2 kPlaces[] = {{110, 37}, {450, 37}};  // of the buttons, by their tag

}  // namespace

QNServerItem* QNServerItem::create(const std::vector<Server>& servers, Callback<int> onTap, int priority) {
  auto* row = makeInit<QNServerItem>();
  row->setContentSize(kSize);
  // The tag is read at the tap, not when the row is made, so a reused row reports the server it
  // shows now.
  const Callback<Node*> tell(row, [onTap](Node* button) { onTap(button->getTag()); });
  for (int column = 0; column < std::ssize(kPlaces); ++column) {
    QNParts::button(row, {.picture = "json/common/button14.png", .priority = priority}, tell,
                    {kPlaces[column], QNParts::kLeft, 0, column});
  }
  row->updateIcon(servers);
  return row;
}

void QNServerItem::updateIcon(const std::vector<Server>& servers) {
  for (int column = 0; column < std::ssize(kPlaces); ++column) {
    // The menu is found by its column; the button inside it carries the server index as its own
    // tag.
    auto* menu = getChild<QNMenu>(column);
    if (!menu) continue;
    menu->setVisible(column < std::ssize(servers));
    if (!menu->isVisible()) continue;
    menu->getQNMenuItem()->setTag(servers[column].index);
    showOnButton(menu->getQNMenuItem(), servers[column]);
  }
}

void QNServerItem::showOnButton(QNMenuItem* button, const Server& server) {
  constexpr float kMargin = 12;
  button->removeChildByTag(kNameTag);
  Label* name = QNParts::label(button, server.name, {}, {QNParts::middleOf(button), QNParts::kLeft, 1, kNameTag});
  const Size size = name->getContentSize();
  const Label* status = QNParts::label(name, getStrByType(server.status), {.color = getColorByType(server.status)},
                                       {{size.width, size.height / 2}, QNParts::kLeft, 0, kStatusTag});
  const float width = size.width + status->getContentSize().width;
  const float room = button->getContentSize().width - 2 * kMargin;
  // The status hangs on the name and shrinks with it. With a room of 200 and a joint width of 250
  // the scale is 0.8.
  name->setScale(width > room ? room / width : 1);
  // The text runs right from the button's middle, so moving it left by half its shown width
  // centers it: by 100 in that example.
  name->setPositionX(name->getPosition().x - std::min(width, room) / 2);
}

const char* QNServerItem::getStrByType(int status) {
  switch (status) {
    case SERVER_FREE:
      return "（畅通）";
    case SERVER_RECOMMENDED:
      return "（推荐）";
    case SERVER_FULL:
      return "（爆满）";
    default:
      return "";
  }
}

Color3 QNServerItem::getColorByType(int status) {
  if (status == SERVER_RECOMMENDED) return {0, 201, 254};
  return status == SERVER_FULL ? colors::kRed : colors::kGreen;
}
