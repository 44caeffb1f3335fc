#include "module/login/QNLoginController.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "News.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "QNSceneController.h"
#include "engine/base/Clock.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/services/Settings.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/common/dialogs/QNWaiting.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/jni/MorRowSdkManager.h"
#include "module/jni/QNJni.h"
#include "module/login/QNCenterSvrData.h"
#include "module/login/QNNewChooseServer.h"
#include "module/login/QNServerInfo.h"
#include "module/login/editions/QNChooseServer.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNSocketController.h"
#include "module/newrole/QNRoleCreate.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = -100;  // of the screen's buttons
constexpr int kWaitingZ = 10003;
constexpr float kNoServer = 5;   // seconds until a server that can't be reached is told of
constexpr float kNoAnswer = 20;  // the player also has to get through the channel's own login
constexpr float kNoPass = 10;
constexpr float kCloudWidth = 2079;
constexpr float kCloudTime = 60;
constexpr int kDrift = 1;  // the clouds' action
constexpr const char* kLastServer = "server_id";
constexpr const char* kAccount = "loginId";
constexpr const char* kPassword = "loginPW";  // among the secrets

// A height in the layer that is so far from the window's own edge.
float heightFrom(QNRelativeType edge, float distance, Node* layer) {
  return QNLayout::getWindowPosByRelativeDistance(QNFROM_LEFT, edge, {0, distance}, layer, true, false).y;
}

// Where the window begins in the layer; left of 0 when it is wider than the design.
float leftEdge(const Node* layer) { return -QNLayout::getNewScenePosition().x / layer->getScaleX(); }

bool hasLeftWindow(const Node* cloud) { return cloud->getPosition().x <= leftEdge(cloud->getParent()) - kCloudWidth; }

// The center server's number for a status of the configured list.
int toSvrStat(int status) { return status == SERVER_RECOMMENDED ? 1 : status == SERVER_FULL ? 3 : 2; }

// The channel has agreed, and the role is on its way into the game.
bool isRoleEntering() { return Quen::isPending(CS_MSG_QRY_ROLE) || Quen::isPending(CS_MSG_ROLE_LOGIN); }

}  // namespace

Scene* QNLoginController::scene() {
  Scene* scene = Scene::create();
  if (QNLoginController* layer = create()) scene->addChild(layer);
  return scene;
}

bool QNLoginController::init() {
  if (!Layer::init()) return false;
  QNLayout::newSceneAutoScale(this);
  QNModel* model = QNGlobal::createModel();

  frames::load("gameUI/login/loginUI.plist");
  addBackground();
  addServerBox();
  addButtons();
  setKeysEnabled(true);
  model->getAudioMgr()->playMusic("soundAndriod/music/qnMusic.mp3", true);
  playLayerAction();
  if (model->areFilesDamaged()) {
    tellDamage();
    return true;
  }
  scheduleUpdate();
  askCenterServer();
  return true;
}

void QNLoginController::onEnter() {
  Layer::onEnter();
  refreshVisable(false);
  updateText();
  notifications::observe(news::kServerList, Callback<Ref*>(this, &QNLoginController::showSeverInfo));
  notifications::observe(news::kServerPass, Callback<Ref*>(this, &QNLoginController::removeWating));
  notifications::observe(QNMenuItem::kNotification + std::to_string(CS_MSG_MRW_LOGIN_VERIFY),
                         Callback<Ref*>(this, &QNLoginController::enableDengLu));

  QNRoleModel& role = *hub().roleModel;
  if (role.centerLinkValid) return;
  role.centerLinkValid = true;
  askCenterServer();
}

void QNLoginController::onExit() {
  for (const std::string& name : {std::string(news::kServerList), std::string(news::kServerPass),
                                  QNMenuItem::kNotification + std::to_string(CS_MSG_MRW_LOGIN_VERIFY)}) {
    notifications::ignore(name, this);
  }
  Layer::onExit();
}

void QNLoginController::onBackKey() { hub().exitGameMenu(); }

// --- what one sees

void QNLoginController::addBackground() {
  if (Sprite* background = Sprite::create("gameUI/login/loginBg.jpg")) {
    addChild(background, 0, kBackground);
    QNLayout::setMidByAnchorPoint(background);
    QNLayout::autoScaleWindowsAsMaxScale(background, this, false);
    addEffect("chiyoutexiao", background, {838, 246}, 10);
    addEffect("huangditexiao", background, {79, 384}, 10);
  }
  float x = leftEdge(this);
  for (const int tag : {kFirstCloud, kSecondCloud}) {
    Sprite* cloud = Sprite::create("gameUI/login/cloud.png");
    if (!cloud) break;
    constexpr float kScale = 3;
    const float height = cloud->getContentSize().height * kScale;
    cloud->setScale(kScale);
    cloud->setAnchor({0, 0});
    cloud->setPosition(x, heightFrom(QNFROM_TOP, height + 30, this));
    addChild(cloud, 0, tag);
    x += kCloudWidth;
  }
  addEffect("guangxiantexiao", this, {getContentSize().width / 2, getContentSize().height / 2}, 0);
  if (Sprite* logo = Sprite::create("gameUI/loading/logo.png")) {
    addChild(logo, 0, kLogo);
    QNLayout::setMidByAnchorPoint(logo, {0.5f, 0.8f});
  }
  if (NineSlice* bar = NineSlice::createWithFrame("loginBottom.png", {0, 0, 12, 40})) {
    const float window = Director::get().getWindowSize().width / getScale();
    bar->setPreferredSize({window, bar->getOriginalSize().height});
    bar->setPosition(leftEdge(this), heightFrom(QNFROM_BOTTOM, 0, this));
    addChild(bar, 0, kBottomBar);
  }
}

void QNLoginController::addEffect(const char* name, Node* parent, Vec2 position, int z) {
  QNCommonObject* effect = QNCommonObject::create(name, "gameUI/login");
  if (!effect) return;
  if (parent != this) effect->setAnchor({0, 0});
  effect->setFps(12);
  effect->setRepeat(true);
  effect->setScale(2);
  effect->setPosition(position);
  effect->playDefaultAni(false);
  parent->addChild(effect, z);
}

void QNLoginController::addServerBox() {
  if (Sprite* caption = Sprite::create("gameUI/login/changeSev.png")) {
    caption->setAnchor({0, 0});
    caption->setPosition(320, 431);
    addChild(caption, 5, kCaption);
  }
  QNMenu* box = QNMenu::createWithMenuItem("gameUI/login/editbox.png", "gameUI/login/editbox.png", "",
                                           {this, &QNLoginController::enterChooseServer});
  if (!box) return;
  box->setAnchor({0, 0});
  box->setPosition(494, 413);
  box->setTouchPriority(kPriority);
  box->setTouchEffectEnable(false);
  addChild(box, 1, kServerBox);

  QNMenuItem* item = box->getQNMenuItem();
  const Size size = item->getContentSize();
  Label* name = Label::create("", QNLabelTTF::kPlainFont, 22, {210, 47}, HAlign::Center, VAlign::Center);
  name->setAnchor({0, 0.5f});
  name->setPosition(0, size.height / 2);
  item->addChild(name, 1, kServerName);
  Sprite* status = Sprite::create();
  status->setAnchor({1, 0.5f});
  status->setPosition(size.width - 10, size.height / 2);
  item->addChild(status, 1, kServerStatus);
}

void QNLoginController::addButtons() {
  const Size design = QNLayout::getDefalutSize();
  constexpr const char* kClose = "panelkit/public/likai2.png";
  if (QNMenu* close = QNMenu::createWithMenuItem(kClose, kClose, "", {this, &QNLoginController::menuCloseCallback})) {
    close->setPosition(design.width - close->getContentSize().width / 2 - 10, getContentSize().height - 40);
    close->setTouchPriority(kPriority);
    addChild(close, 9999, kCloseButton);
  }
  if (QNMenu* login = QNMenu::createWithMenuItem("gameUI/login/loginButNor.png", "gameUI/login/loginButsel.png", "",
                                                 {this, &QNLoginController::menuLoginEnter})) {
    login->setAnchor({0.5f, 0});
    login->setPosition(design.width / 2, heightFrom(QNFROM_BOTTOM, 32.5f, this));
    login->setTouchPriority(kPriority);
    addChild(login, 1, kLoginButton);
  }
}

QNMenu* QNLoginController::getLoginMenu() const { return getChild<QNMenu>(kLoginButton); }

// Two clouds, one behind the other, drift to the left for ever.
void QNLoginController::playLayerAction() {
  Node* first = getChildByTag(kFirstCloud);
  Node* second = getChildByTag(kSecondCloud);
  if (!first || !second) return;
  if (first->getPosition().x > second->getPosition().x) std::swap(first, second);
  float end = leftEdge(this) - kCloudWidth;
  for (Node* cloud : {first, second}) {
    cloud->stopActionByTag(kDrift);
    cloud->runAction(actions::sequence({actions::moveTo(kCloudTime, {end, cloud->getPosition().y}),
                                        actions::callWithNode({this, &QNLoginController::cloudArrived})}),
                     kDrift);
    end += kCloudWidth;
  }
}

// A cloud that has left the window goes behind the other.
void QNLoginController::stopLayerAction() {
  for (const int tag : {kFirstCloud, kSecondCloud}) {
    Node* cloud = getChildByTag(tag);
    if (!cloud) continue;
    cloud->stopActionByTag(kDrift);
    if (hasLeftWindow(cloud)) cloud->setPositionX(leftEdge(this) + kCloudWidth);
  }
}

void QNLoginController::cloudArrived(Node* cloud) {
  if (!hasLeftWindow(cloud)) return;
  stopLayerAction();
  playLayerAction();
}

// Without its tables the game can't run, so the way on is out.
void QNLoginController::tellDamage() {
  const std::string& known = say("filesDamaged");  // may be what is damaged
  QNMessageBox* box = QNParts::tipsBox(this, known.empty() ? "游戏文件已损坏，请重新安装。" : known);
  if (box) box->setOkCallback([] { Director::get().end(); });
}

void QNLoginController::tip(const char* key) { hub().messageBox(say(key), this); }

// --- the center server

void QNLoginController::askCenterServer() {
  hub().socketController->disconnect();    // from the game server
  hub().getCenterSvrData()->clearReady();  // the pass of an earlier login
  showWaiting();
  if (connectCenterServer()) {
    hub().getCenterSvrData()->reqSvrList();
  } else {
    scheduleOnce(&QNLoginController::serverNoRspTimer, kNoServer);
  }
}

bool QNLoginController::connectCenterServer() {
  queue_ = Queue::kNone;  // that of another connection
  hasFailed_ = false;     // the next pass is another one
  wasIgnored_ = false;
  centerIsPeer_ = hub().socketController->connect(true);
  return centerIsPeer_;
}

bool QNLoginController::isAtCenterServer() const { return centerIsPeer_ && hub().socketController->isConnected(); }

// A place in the queue is dear, so the first failure keeps the pass. At the second, if the center server can be
// reached, the game server may have come back at another address, which only a new list tells.
bool QNLoginController::connectGameServer() {
  QNSocketController& socket = *hub().socketController;
  socket.disconnect();
  centerIsPeer_ = false;
  const bool mayHaveMoved = hasFailed_ && socket.connect(true);
  socket.disconnect();
  hasFailed_ = !socket.connect(false);
  if (!hasFailed_) return true;
  if (mayHaveMoved) hub().getCenterSvrData()->clearReady();
  tip("connectFailed");
  return false;
}

// However the wait ends, the player can go on after ten seconds.
void QNLoginController::showWaiting() {
  scheduleOnce(&QNLoginController::reqTimeout, kNoPass);
  if (getChildByTag(kWaiting)) return;
  if (QNWaiting* waiting = QNWaiting::create()) addChild(waiting, kWaitingZ, kWaiting);
}

void QNLoginController::removeWating() {
  unschedule(&QNLoginController::reqTimeout);
  removeChildByTag(kWaiting);
}

// While the role is on its way into the game the login button rests, and one has to see it. Another server may still be
// chosen.
void QNLoginController::showEntering() {
  const bool isShown = getChildByTag(kEntering) != nullptr;
  if (isShown == (isRoleEntering() && !getChildByTag(kChooser))) return;
  if (isShown) return removeChildByTag(kEntering);
  if (QNWaiting* waiting = QNWaiting::create()) addChild(waiting, kWaitingZ, kEntering);
}

// Whoever has been told a place keeps it, and may do something else meanwhile.
void QNLoginController::reqTimeout() {
  QNCenterSvrData& center = *hub().getCenterSvrData();
  if (center.isWaiting() && isAtCenterServer() && queue_ != Queue::kPlaced) {
    center.cancelQueue();
    queue_ = Queue::kNone;
  }
  removeWating();
  tip("centersevertimeout");
}

// However it ended, a pass is good for one try.
void QNLoginController::endLogin() {
  enableDengLu();
  hub().getCenterSvrData()->clearReady();
}

// The pass stays: the player may still be in the channel's own login, and a place in the queue is dear. But a game
// server that has left it unanswered twice may know it no longer.
void QNLoginController::serverNoRspTimer() {
  const bool isIgnored = isChecking_;
  removeWating();
  enableDengLu();
  if (isIgnored && std::exchange(wasIgnored_, true)) hub().getCenterSvrData()->clearReady();
  tip("noRsp");
}

void QNLoginController::showSeverInfo() {
  const SvrInfo* server = hub().getCenterSvrData()->getRcommendSevInfo();
  if (QNModel::breakIf(!server)) return;
  reloadServerInfo(server->message().svrname(), server->message().svrstat());
}

std::string QNLoginController::getStatusPicture(int status) {
  static constexpr const char* pictures[] = {"tuijian.png", "changtong.png", "baoman.png"};
  if (status < 1 || status > static_cast<int>(std::size(pictures))) return "";
  return std::string("panelkit/fuwuqi/") + pictures[status - 1];
}

void QNLoginController::reloadServerInfo(const std::string& name, int status) {
  const auto* box = getChild<QNMenu>(kServerBox);
  if (!box) return;
  box->getQNMenuItem()->getChild<Label>(kServerName)->setText(name);
  const std::string picture = getStatusPicture(status);
  Texture* texture = picture.empty() ? nullptr : textures::get(picture);
  if (texture) box->getQNMenuItem()->getChild<Sprite>(kServerStatus)->setTexture(texture);
}

void QNLoginController::enterChooseServer() {
  if (getChildByTag(kChooser)) return;
  QNNewChooseServer* chooser = QNNewChooseServer::create(pickedId_);
  if (!chooser) return;
  setLogoVisible(false);
  addChild(chooser, 65535, kChooser);
  QNLayout::setMidByAnchorPoint(chooser);
}

// What is shown is what the player enters: only the server that has let them in or told them a place already needs no
// new queue.
void QNLoginController::changeServer(const SvrDesc& server) {
  reloadServerInfo(server.svrname(), server.svrstat());
  pickedId_ = server.svrid();
  const QNCenterSvrData& center = *hub().getCenterSvrData();
  const bool hasPlace = queue_ == Queue::kPlaced && isAtCenterServer();
  const bool isEntering = hub().sdkLoginRunning || isRoleEntering();
  if (server.svrid() == center.getChosenId() && (center.isReady() || hasPlace || isEntering)) return;
  const SvrDesc chosen = server;  // the list may go with the connection
  hub().socketController->disconnect();
  endLogin();  // at the server that was shown before
  if (!connectCenterServer()) return tip("connectFailed");
  showWaiting();
  hub().getCenterSvrData()->reqEnterQueue(chosen.svrid());
  queue_ = Queue::kJoined;
}

void QNLoginController::closeChooseServer() {
  QNChooseServer::leaveServer();
  auto* chooser = dynamic_cast<QNChooseServer*>(getChildByTag(kChooser));
  if (!chooser) return;
  chooser->hideSelf();
  const int index = QNServerInfo::ShareServerInfo()->getServerIndex();
  reloadServerInfo(chooser->getNameFromServerList(index), toSvrStat(chooser->qryServerStatus(index)));
}

void QNLoginController::setLogoVisible(bool visible) {
  for (const int tag : {kServerBox, kCaption, kCloseButton, kLogo, kLoginButton}) {
    if (Node* child = getChildByTag(tag)) child->setVisible(visible);
  }
}

// --- logging in

void QNLoginController::menuLoginEnter() {
  if (isRoleEntering()) return;  // beginning anew would throw that away
  QNCenterSvrData& center = *hub().getCenterSvrData();
  if (!center.isReady()) {
    if (!isAtCenterServer()) {
      hub().socketController->disconnect();
      if (!connectCenterServer()) return tip("connectFailed");
    }
    showWaiting();
    return center.reqSvrList();
  }
  if (!connectGameServer()) return;
  const auto server = static_cast<int>(center.getChosenId());
  awaitChannelLogin();
  MorRowSdkManager::SSOLogin(server);
  QNModel::writeToLogFile("QNLoginController::menuLoginEnter !! is logining");
  settings::setInt(kLastServer, server);
  settings::flush();
}

void QNLoginController::awaitChannelCheck() {
  if (isRoleEntering()) return;  // an earlier one has been passed
  awaitChannelLogin();
  isChecking_ = true;
}

void QNLoginController::awaitChannelLogin() {
  scheduleOnce(&QNLoginController::serverNoRspTimer, kNoAnswer);
  notEnableDengLu();
  hub().sdkLoginRunning = true;
}

void QNLoginController::enableDengLu() {
  unschedule(&QNLoginController::serverNoRspTimer);  // nobody waits for an answer any more
  if (const QNMenu* login = getLoginMenu()) login->getQNMenuItem()->setEnabled(true);
  playLayerAction();
  hub().sdkLoginRunning = false;
  isChecking_ = false;
}

void QNLoginController::notEnableDengLu() {
  if (const QNMenu* login = getLoginMenu()) login->getQNMenuItem()->setEnabled(false);
}

void QNLoginController::menuCloseCallback() {
  const Node* form = getChildByTag(kNewAccountBox);
  if (form && form->isVisible()) return refreshVisable(false);
  Director::get().end();
}

// --- answers

void QNLoginController::update(float /*seconds*/) {
  const auto messages = hub().pbController->recevieList({CS_MSG_PLAYER_REG, CS_MSG_PLAYER_LOGIN, CS_MSG_PLAYER_LOGOUT,
                                                         CS_MSG_MRW_LOGIN_VERIFY, CS_MSG_QRY_ROLE, CS_MSG_ROLE_LOGIN,
                                                         CS_MSG_SERVER_TIME, CS_MSG_SVR_LIST_RQST, CS_MSG_CENTER_WAIT,
                                                         CS_MSG_CENTER_STOP_WAIT, CS_MSG_WAIT_NO, CS_MSG_PASS_ID});
  for (const auto& message : messages) {
    if (hasEntered_) {
      hub().pbController->addMsgToGlobalRecvList(message);
      continue;
    }
    processRsp(*message);
    hub().timeHolder->processMsg(*message);
    if (message->getMsgId() == CS_MSG_SVR_LIST_RQST) {
      takeServerList(*message);
    } else {
      hub().getCenterSvrData()->processRsp(message.get());
    }
  }
  showEntering();
}

void QNLoginController::processRsp(const CCSvrMsg& message) {
  // While the button rests only the end of the login stops the timer, not whatever the server says meanwhile.
  if (!hub().sdkLoginRunning) unschedule(&QNLoginController::serverNoRspTimer);
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_COMM_SVR_MSG:
      takeRefusal(static_cast<int>(message.message().msghead().msgact()));
      break;
    case CS_MSG_WAIT_NO:
      if (queue_ == Queue::kJoined) queue_ = Queue::kPlaced;
      break;
    case CS_MSG_PASS_ID:
      queue_ = Queue::kNone;
      break;
    case CS_MSG_MRW_LOGIN_VERIFY:
      endLogin();
      if (body.has_mrwloginrsp()) takeChannelCheck(body.mrwloginrsp());
      break;
    case CS_MSG_QRY_ROLE:
      takeRole(message);
      break;
    case CS_MSG_ROLE_LOGIN:
      if (body.has_rolelogin()) takeRoleLogin(body.rolelogin());
      break;
    case CS_MSG_PLAYER_LOGIN:
      if (body.has_playerlogin()) takeAccountLogin(body.playerlogin());
      break;
    case CS_MSG_PLAYER_REG:
      if (getChildByTag(kNewAccountBox)) loginWithAccount();
      break;
    case CS_MSG_PLAYER_LOGOUT:
      hub().socketController->disconnect();
      endLogin();
      break;
    default:
      break;
  }
}

// Its box is there already.
void QNLoginController::takeRefusal(int request) {
  if (!centerIsPeer_) return endLogin();
  if (request != CS_MSG_CENTER_WAIT) return;
  queue_ = Queue::kNone;
  removeWating();
}

// A list leads to the end of the recommended server's queue. That must not cost the player a place or a pass that they
// have by then, and at no time their own choice.
void QNLoginController::takeServerList(CCSvrMsg& list) {
  QNCenterSvrData& center = *hub().getCenterSvrData();
  if (queue_ == Queue::kPlaced || center.isReady()) return;
  center.processRsp(&list);
  queue_ = Queue::kJoined;
  // A slow server needs as long again to tell a place.
  if (getChildByTag(kWaiting) && !center.getServers().empty()) showWaiting();
  const SvrInfo* picked = center.getSevInfoById(pickedId_);
  if (picked && pickedId_ != center.getChosenId()) changeServer(picked->message());
}

void QNLoginController::takeServerTime(uint64_t serverTime) {
  hub().serverTimeDiff = static_cast<uint32_t>(serverTime) - int64_t{clock::seconds()};
}

// The roles of an earlier login may be another server's.
void QNLoginController::takeChannelCheck(const MRWLoginRsp& answer) {
  roles_.clear();
  if (answer.result() != 0) return tip("loginSdkFaild");
  if (answer.has_servertime()) takeServerTime(answer.servertime());
  if (!answer.has_playerid()) return tip("loginSdkFaild");
  hub().setPlayerId(answer.playerid());
  if (answer.roleid() != 0) return askForRole(answer.roleid());
  createRole();
}

void QNLoginController::takeAccountLogin(const PlayerLoginRsp& answer) {
  hub().setPlayerId(answer.uin());
  takeServerTime(answer.servertime());
  roles_.clear();
  if (answer.roleidlist().empty()) return createRole();
  int index = 0;
  for (const uint64_t id : answer.roleidlist()) {
    askForRole(id);
    QNModel::writeToLogFile("CS_MSG_PLAYER_LOGIN role index =%d,id =%llu............................................",
                            index++, static_cast<unsigned long long>(id));
  }
}

void QNLoginController::askForRole(uint64_t roleId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_roleqry()->set_roleid(roleId);
  Quen::sendMsg(request, CS_MSG_QRY_ROLE);
}

void QNLoginController::createRole() { Director::get().pushScene(QNRoleCreate::scene()); }

// The first role goes into the game.
void QNLoginController::takeRole(const CCSvrMsg& message) {
  if (message.getBody().has_roleqry() && roles_.size() < kMostRoles) roles_.push_back(message.getBody().roleqry());
  if (roles_.empty()) return createRole();
  hub().setRoleId(roles_.front().roleid());
  hub().roleModel->setRoleData(roles_.front());
  CltMsg request;
  request.mutable_msgbody()->mutable_rolelogin()->set_roleid(hub().getRoleId());
  Quen::sendMsg(request, CS_MSG_ROLE_LOGIN);
}

void QNLoginController::takeRoleLogin(const RoleLoginRsp& answer) {
  if (answer.reason() != 0) {
    QNModel::writeToLogFile("the role may not enter, reason %d", static_cast<int>(answer.reason()));
    return;
  }
  const InitPosition& position = answer.position();
  hub().setStartPosition({static_cast<float>(position.posx()), static_cast<float>(position.posy())});
  if (position.sceneid() == 0) {
    QNModel::writeToLogFile("CS_MSG_ROLE_LOGIN id = %d ERROR!!!!!!!!!!!!!!!!!!!!!!!!!!!", 0);
    return;
  }
  hub().setNextSceneId(static_cast<int>(position.sceneid()));
  processLoginEnter();
  if (QNLoading* loading = QNLoading::create(QNLoading::kIntoGame)) loading->switchSceneWithLoading();
}

// What the server says from now on is for the next scene.
void QNLoginController::processLoginEnter() {
  hasEntered_ = true;
  unscheduleUpdate();
}

// The screen stands still while the tables are read.
void QNLoginController::runToMainScene() {
  processLoginEnter();
  hub().initResThreadLoading();
  hub().initSelectedRole();
  QNSceneController::CreateSceneById(hub().getNextSceneId());
}

// --- the account's form

std::string QNLoginController::textOf(int box) const {
  const auto* edit = getChild<EditBox>(box);
  return edit ? edit->getText() : "";
}

void QNLoginController::refreshVisable(bool form) {
  if (QNMenu* login = getLoginMenu()) login->setVisible(!form);
}

void QNLoginController::updateText() {
  auto* account = getChild<EditBox>(kAccountBox);
  auto* password = getChild<EditBox>(kPasswordBox);
  if (!account || !password) return;
  account->setText(settings::getText(kAccount));
  password->setText(secrets::get(kPassword));
}

void QNLoginController::clearPasswordBox() {
  for (const int tag : {kPasswordBox, kNewPasswordBox, kRepeatBox}) {
    if (auto* box = getChild<EditBox>(tag)) box->setText("");
  }
}

void QNLoginController::menuRegAndLoginEnter() {
  const bool hasForm = getChildByTag(kNewAccountBox) != nullptr;
  const std::string account = textOf(kNewAccountBox);
  const std::string password = textOf(kNewPasswordBox);
  if (hasForm && account.empty()) return tip("pleaseInputUserName");
  if (!hub().getCenterSvrData()->isReady()) {
    if (!isAtCenterServer()) askCenterServer();  // the last pass led nowhere
    return tip("It_is_verifing");
  }
  if (!connectGameServer()) return;
  scheduleOnce(&QNLoginController::serverNoRspTimer, kNoServer);
  if (hasForm) {
    settings::setText(kAccount, account);
    secrets::set(kPassword, password);
    settings::flush();
  }
  if (password.empty() || textOf(kRepeatBox).empty()) return tip("pleaseEnterPassword");
  if (password != textOf(kRepeatBox)) {
    clearPasswordBox();
    return tip("passwordNotEqual");
  }
  CltMsg request;
  PlayerRegRqst& registration = *request.mutable_msgbody()->mutable_playerreg();
  registration.set_username(account);
  registration.set_password(password);
  registration.set_sex(1);
  registration.set_mail("NULL");
  Quen::sendMsg(request, CS_MSG_PLAYER_REG, Quen::kNobody);
}

void QNLoginController::loginWithAccount() {
  CltMsg request;
  PlayerLoginCenterRqst& login = *request.mutable_msgbody()->mutable_playerlogincenter();
  login.set_username(textOf(kNewAccountBox));
  login.set_password(textOf(kNewPasswordBox));
  login.set_machineid(QNJni::QNGetOpenUdid());
  login.set_acceptid(hub().getCenterSvrData()->getPassId());
  Quen::sendMsg(request, CS_MSG_PLAYER_LOGIN, Quen::kNobody);
}

// On to the next line of the form.
void QNLoginController::onEditEnded(EditBox* box) {
  const int tag = box->getTag();
  if (tag != kAccountBox && tag != kNewAccountBox && tag != kNewPasswordBox) return;
  if (auto* next = getChild<EditBox>(tag + 1)) next->open();
}
