/*
 * Drives the screen on which a role gets its job and name. A tap on a job button passes through
 * roleSelect() to selectRole(), which redraws the buttons and the middle picture, and then a name
 * that suits the job is requested. Nothing waits for the server: update() collects the answers
 * each frame and hands them to processRsp(), which fills the name box or, once the role exists,
 * asks for its data and leaves the scene. The child tags tie it together, because buttons, name
 * box and middle picture are all found again by tag.
 */
#include "module/newrole/QNRoleCreate.h"

#include "Hub.h"
#include "QNPbController.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Controls.h"
#include "engine/ui/EditBox.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNGradualFont.h"
#include "module/model/QNRoleModel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

// Cast to ESexType in the name request, so both numbers have to agree with the protocol.
constexpr int kMale = 1;
constexpr int kFemale = 2;

}  // namespace

Scene* QNRoleCreate::scene() {
  Scene* scene = Scene::create();
  // If the layer can't be made, the caller still gets a scene, only an empty one.
  if (QNRoleCreate* layer = makeInit<QNRoleCreate>()) scene->addChild(layer);
  return scene;
}

bool QNRoleCreate::init() {
  if (!Layer::init()) return false;
  QNLayout::newSceneAutoScale(this);
  if (Sprite* background = Sprite::create("gameUI/login/CreateRoleBg.jpg")) {
    addChild(background);
    QNLayout::setMidByAnchorPoint(background);
    QNLayout::autoScaleWindowsAsMaxScale(background, this, false);
  }
  for (const QN_JOBTYPE job : {QNJOB_SINGLE, QNJOB_GROUP, QNJOB_DEFEND, QNJOB_CONTROL}) roleBtnAdd(job);
  // Not roleSelect(), because that would also request a name, and randomNameReq() reads the name
  // box, which isn't there yet. For the same reason the first request below comes after
  // addNameBox().
  selectRole(QNJOB_SINGLE);
  addButton("back", {100, 25}, &QNRoleCreate::backCallback);
  addButton("enter", {1015, 25}, &QNRoleCreate::enterGameCallback);
  addNameBox();
  setKeysEnabled(true);
  randomNameReq();
  scheduleUpdate();
  return true;
}

void QNRoleCreate::roleBtnAdd(QN_JOBTYPE job) {
  static constexpr float kPlaces[] = {20, 233, 839, 1053};
  QNRoleSelectButton* button = QNRoleSelectButton::create(job, {this, &QNRoleCreate::roleSelect});
  if (!button) return;
  button->setAnchor({0, 0});
  // Jobs count from 1 and places from 0: QNJOB_DEFEND is 3 and stands at kPlaces[2], x 839.
  button->setPosition(kPlaces[job - 1], 122);
  // The job is also the child's tag, by which selectRole() finds the button.
  addChild(button, 10, job);
}

void QNRoleCreate::addButton(const char* text, Vec2 position, void (QNRoleCreate::*onTap)()) {
  Label* title = Label::create(say(text), QNLabelTTF::kPlainFont, 32);
  PushButton* button =
      PushButton::create(title, NineSlice::create("panelkit/public/luseanniu.png"), Callback<Node*>(this, onTap));
  button->setPreferredSize({170, 70});
  button->setAnchor({0, 0});
  button->setPosition(position);
  addChild(button);
}

void QNRoleCreate::addNameBox() {
  EditBox* box = EditBox::create({180, 45}, NineSlice::create("gameUI/login/nicename_box.png"));
  box->setPlaceholder(say("nickName"));
  box->setMaxLength(kLongestName);
  box->setAnchor({0, 0});
  box->setPosition(570, 20);
  addChild(box, 0, kNameBox);

  PushButton* dice = PushButton::create(nullptr, NineSlice::create("gameUI/login/roll.png"),
                                        Callback<Node*>(this, &QNRoleCreate::randomNameCallback));
  dice->setPreferredSize({86, 86});
  dice->setPosition(795, 45);
  addChild(dice);
}

EditBox* QNRoleCreate::getNameBox() const { return getChild<EditBox>(kNameBox); }

// --- the job

void QNRoleCreate::roleSelect(Node* item) {
  selectRole(static_cast<QN_JOBTYPE>(item->getTag()));
  randomNameReq();
}

void QNRoleCreate::selectRole(QN_JOBTYPE job) {
  job_ = job;
  // Visits all four buttons, so the one chosen before goes dim in the same pass. A button that
  // couldn't be created is passed over.
  for (int each = QNJOB_SINGLE; each <= QNJOB_CONTROL; ++each) {
    if (auto* button = getChild<QNRoleSelectButton>(each)) button->changeSelectStatus(each == job);
  }
  createMidPic(job);
}

// The chosen job, large, with what it is good at written downwards.
void QNRoleCreate::createMidPic(QN_JOBTYPE job) {
  Node* middle = getChildByTag(kMiddle);
  if (!middle) {
    middle = Sprite::create("gameUI/login/midBg.png");
    if (QNModel::breakIf(!middle)) return;
    addChild(middle, 0, kMiddle);
    QNLayout::setMidByAnchorPoint(middle);
  }
  // The backdrop stays from one choice to the next; only what lies on it is built anew, or the
  // figures and texts would pile up.
  middle->removeAllChildren();
  if (Sprite* figure = QNRoleSelectButton::getSpriteByType(job)) {
    middle->addChild(figure);
    QNLayout::setMidByAnchorPoint(figure);
  }
  if (QNGradualFont* name = QNGradualFont::createTitle(QNRoleSelectButton::getProfessionNameByType(job))) {
    name->setPosition(240, 685);
    middle->addChild(name);
  }
  Sprite* plate = Sprite::create("gameUI/login/stringBg.png");
  if (QNModel::breakIf(!plate)) return;
  plate->setAnchor({0, 0});
  plate->setPosition(370, 456);
  middle->addChild(plate);
  // A width of 30 at font size 22 leaves hardly more than one character to a line, which makes the
  // text run downwards.
  Label* text = Label::create(QNRoleSelectButton::getProfessionDescribeByType(job), QNLabelTTF::kPlainFont, 22, {30, 0},
                              HAlign::Center);
  plate->addChild(text);
  QNLayout::setMidByAnchorPoint(text);
  text->setPositionY(text->getPosition().y + 1);
}

// --- the name and the role

void QNRoleCreate::randomNameReq() {
  // Whatever stands in the box now may be overwritten by the answer, even a name typed by hand,
  // since the player asked for another.
  replaceableName_ = getNameBox()->getText();
  CltMsg request;
  const bool female = job_ == QNJOB_SINGLE || job_ == QNJOB_GROUP;
  request.mutable_msgbody()->mutable_rolenamegenerate()->set_sex(static_cast<ESexType>(female ? kFemale : kMale));
  Quen::sendMsg(request, CS_MSG_ROLE_NAME_GENERATE);
}

// On a slow line the player may have begun to type a name meanwhile.
void QNRoleCreate::propose(const std::string& name) {
  EditBox* box = getNameBox();
  const std::string shown = box->getText();
  // An empty box takes the proposal, and so does one whose text is unchanged since the request.
  // With "Ann" in the box at the request, the answer replaces "Ann", but not "Anna" typed in the
  // meantime. While the box is open for typing it is left alone in either case.
  if (box->isOpen() || (!shown.empty() && shown != replaceableName_)) return;
  box->setText(name);
  replaceableName_ = name;
}

void QNRoleCreate::enterGameCallback() {
  if (Quen::isPending(CS_MSG_ROLE_CREATE)) return;  // it would make a second role
  const std::string name = getNameBox()->getText();
  if (name.empty()) return hub().messageBox(say("pleaseInputeNickname"), this);
  createRole(job_, kMale, name);
  // Only going back connects anew, so the player has to know.
  if (!hub().pbController->isConnecting()) hub().messageBox(say("disconnected"), this);
}

void QNRoleCreate::createRole(int job, int sex, const std::string& name) {
  CltMsg request;
  RoleCreateRqst& role = *request.mutable_msgbody()->mutable_rolecreate();
  role.set_rolename(name);
  role.set_sex(sex);
  role.set_job(job);
  Quen::sendMsg(request, CS_MSG_ROLE_CREATE);
}

void QNRoleCreate::backCallback() {
  hub().roleModel->centerLinkValid = false;
  Director::get().popScene();
}

void QNRoleCreate::update(float /*seconds*/) {
  // Only these two kinds of message are collected; the answer to the role query sent below is not
  // handled here.
  for (const auto& message : hub().pbController->recevieList({CS_MSG_ROLE_CREATE, CS_MSG_ROLE_NAME_GENERATE})) {
    processRsp(*message);
  }
}

void QNRoleCreate::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  if (message.getMsgId() == CS_MSG_ROLE_NAME_GENERATE && body.rolenamegenerate().has_name()) {
    propose(body.rolenamegenerate().name());
  }
  // A name answer ends here, and so does a creation answer without a role in it, which leaves the
  // player on this screen to try again.
  if (message.getMsgId() != CS_MSG_ROLE_CREATE || !body.has_rolecreate()) return;
  const uint64_t id = body.rolecreate().roleid();
  hub().setRoleId(id);
  CltMsg request;
  request.mutable_msgbody()->mutable_roleqry()->set_roleid(id);
  Quen::sendMsg(request, CS_MSG_QRY_ROLE);
  Director::get().popScene();
}
