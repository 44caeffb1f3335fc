/*
 * Shows tabs of up to eight shortcuts and opens the feature behind the one that is tapped. The
 * current tab and the position pick a row of the table, and the row supplies the icon, the texts,
 * the level that is needed and a command. The command, not the position, then selects the function
 * in kOpeners, so the data can arrange the shortcuts freely within their tab. Since rows depend on
 * currentTab_, setModuleType sets it before it draws them.
 */
#include "module/Gallery/QNGallery.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "hud/Prompts.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNParts.h"
#include "module/model/QNPbDictListController.h"
#include "module/role/data/OwnRole.h"
#include "module/team/QNRoomMgr.h"

using namespace engine;

namespace {

using Hud = QNMenuController;
using hud::call;

constexpr int kLayout = 8888;
constexpr int kPositions = 8;                                               // on a tab, counted from 1
// Position 3 has its texts in the widgets 13 and 23 and its background in 1229. With at most 8
// positions the ranges don't meet.
enum Widgets { kFirstTexts = 10, kSecondTexts = 20, kBackgrounds = 1226 };  // a widget's tag is this plus its position

// The one shortcut whose feature doesn't exist yet.
constexpr int kUnopenedTab = 3;
constexpr int kUnopenedShortcut = 12014;

// Opens a feature only while the HUD has its button.
template <int button, auto open>
void whileOpen(Hud& hud) {
  // The status is read at the tap, not when the gallery is built. If the button isn't open, the
  // tap only removes the gallery.
  if (hudButtons().getButtonStatus(button) == BUTTON_OPEN) (hud.*open)();
}

void enterIngotRealm(Hud& hud) {
  // The same check as in whileOpen, which can't be used here because it calls methods without
  // arguments.
  if (hudButtons().getButtonStatus(buttonTags::kIngotRealm) != BUTTON_OPEN) return;
  hud.openInviteFriendMessageBox(Quen::Msg::ROOM_TYPE_YUANBAO_MIJIN, 0, "", QNRoomMgr::kCreate);
}

// By tab, then by the column "btnTag" of the shortcut's row.
constexpr void (*kOpeners[4][kPositions])(Hud&) = {
    {whileOpen<buttonTags::kTeamCopy, &Hud::reqMutiCopyInfo>, whileOpen<buttonTags::kWorldBoss, &Hud::enterWolrdBoss>,
     call<&Hud::enterHighInstance>, call<&Hud::enterSkyBattle>},
    {call<&Hud::openSkillUpgrade>, call<&Hud::openEquipSystem, 1>, call<&Hud::openEquipSystem, 3>,
     call<&Hud::openEquipSystem, 0>, call<&Hud::enterGemInsert>, call<&Hud::enterPetOptimize>,
     call<&Hud::openRoleBoard>, call<&Hud::openRoleBoard>},
    {call<&Hud::enterAchievement>, call<&Hud::openFarm>, call<&Hud::enterZhaoCaiFu>, call<&Hud::enterGemIdentify>,
     call<&Hud::enterRandomAward>, call<&Hud::enterMythShop>, call<&Hud::openBeautyGirlPet>, call<&Hud::enterAuction>},
    {call<&Hud::enterPVP>, enterIngotRealm, call<&Hud::enterGirl>},
};

}  // namespace

QNGallery::QNGallery() = default;
QNGallery::~QNGallery() = default;

bool QNGallery::init() {
  frames::load("gameUI/mainUI.plist");
  if (!load("json/MysteryBox.json", Fit::Window, kLayout)) return false;
  // The table may be null: findRow checks for it, and the gallery then opens without shortcuts.
  table_ = QNPbDictListController::createWithPdbAndHash("xml/baibaoxiang_config.pbd");
  setButtons({{kFirstTab, kLastTab, &QNGallery::setModuleType},
              {kClose, &QNGallery::close},
              {kFirstShortcut, kLastShortcut, &QNGallery::tapShortcut}});
  for (int tab = kFirstTab; tab <= kLastTab; ++tab) {
    if (QNMenu* menu = getMenu(tab)) menu->setTouchEffectEnable(false);  // its sparks would hide the caption
  }
  setModuleType(kFirstTab);
  return setModal(80, kClose);
}

void QNGallery::setModuleType(int tab) {
  // currentTab_ is later an index into kOpeners, so a tag outside the tabs must not change it.
  if (tab < kFirstTab || tab > kLastTab) return;
  currentTab_ = tab - kFirstTab;
  for (int tag = kFirstTab; tag <= kLastTab; ++tag) setButtonChosen(tag, tag == tab);
  for (int position = 1; position <= kPositions; ++position) showShortcut(position);
}

const QNPbdRow* QNGallery::findRow(int position) const {
  // The key is a thousand for each tab, counted from 1, plus the position: the third shortcut on
  // the second tab is 2003.
  return table_ ? table_->getDict(static_cast<uint32_t>((currentTab_ + 1) * 1000 + position)) : nullptr;
}

void QNGallery::showShortcut(int position) {
  const QNPbdRow* row = findRow(position);
  // No row and no icon's name mean the same: the place is unused, and its button, background and
  // texts are hidden together.
  const std::string icon = row ? row->getString("iconName") : "";
  const int button = kFirstShortcut + position - 1;
  setShown(button, !icon.empty());
  setShown(kBackgrounds + position, !icon.empty());
  showText(kFirstTexts + position, row ? row->getString("firstLabelText") : "", !icon.empty());
  showText(kSecondTexts + position, row ? row->getString("secondLabelText") : "", !icon.empty());
  QNMenuItem* item = icon.empty() ? nullptr : getButton(button);
  // Past this line the icon has a name, so the row can't be null either.
  if (!item) return;
  for (Node* state : {item->getNormalImage(), item->getSelectedImage(), item->getDisabledImage()}) {
    // The states share one picture, so the dark tint below is what tells a disabled shortcut from
    // an open one.
    if (auto* picture = dynamic_cast<Sprite*>(state)) picture->setFrame(icon);
  }
  item->getDisabledImage()->setColor({80, 80, 80});
  // The level itself is enough: at level 30 an "openlevel" of 30 is enabled and 31 is not.
  item->setEnabled(ownRole::number(ROLE_LEVEL) >= row->getUInt("openlevel"));
}

void QNGallery::showText(int holderTag, const std::string& text, bool isShown) {
  Widget* holder = getWidget(holderTag);
  if (!holder) return;
  holder->setVisible(isShown);
  // The label has its holder's tag. The one from the former tab is removed first, or the texts
  // would pile up.
  holder->removeChildByTag(holderTag);
  QNParts::label(holder, text,
                 {.size = 24, .color = holder->getColor(), .box = holder->getContentSize(), .align = HAlign::Left},
                 {.tag = holderTag});
}

void QNGallery::tapShortcut(int tag) {
  const QNPbdRow* row = findRow(tag - kFirstShortcut + 1);
  const int command = row ? row->getInt("btnTag") : 0;
  if (currentTab_ == kUnopenedTab && command == kUnopenedShortcut) {
    QNMessageBox* box = QNParts::tipsBox(this, say("moduleNotOpen"));
    // The gallery stays under the box until the player confirms it.
    if (box) box->setOkCallback({this, &QNGallery::close});
    return;
  }
  const bool isKnown = command >= kFirstShortcut && command <= kLastShortcut;
  // The command comes from the table's data, so its range is checked before it serves as an index.
  // Places that a tab doesn't fill are null, as the last four of the first tab, and lead to a
  // plain close.
  const auto open = isKnown ? kOpeners[currentTab_][command - kFirstShortcut] : nullptr;
  QNMainScene* scene = QNMainScene::get();
  if (!open || !scene) return close();
  remove();  // without shrinking: the bag and the role's board wouldn't open beside another panel
  // Both the function and the scene are local copies, so nothing of the gallery is needed after
  // remove().
  open(*scene);
}
