#include "module/login/taiwan/QNTaiwanSdkController.h"

#include <utility>

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "engine/services/Java.h"
#include "engine/services/Settings.h"
#include "module/jni/QNJni.h"
#include "module/login/QNServerInfo.h"
#include "module/login/cipher/AES.h"
#include "module/login/taiwan/QNPasswordDialogs.h"
#include "module/model/QNSocketController.h"

using namespace engine;
using namespace Quen::Msg;
using QNAccountPlatform::parseJson;

namespace {

constexpr const char* kNoReply = "伺服器響應失敗,請聯繫客服!";
constexpr const char* kNeverLoggedIn = "您還未使用該帳號登錄過遊戲,請登錄遊戲后再進行此操作...";
constexpr const char* kToken = "token";  // among the secrets, like the password
constexpr float kNoAnswer = 8;           // seconds
constexpr size_t kLongestRecord = 1024;
constexpr int kBoxZ = 800;
constexpr int kDialogZ = 900;

}  // namespace

bool QNTaiwanSdkController::init() {
  if (!initScreen()) return false;
  initItems();
  setKeysEnabled(true);
  scheduleUpdate();
  return true;
}

void QNTaiwanSdkController::purchase() {
  std::string ip;
  std::string port;
  QNSocketController::setIpAndPortFormDataConfig(ip, port);
  const std::string buyer = std::to_string(hub().getRoleId()) + "_" + ip + "_" + port;
  if (java::callVoid("com/sdk/taiwan/TaiwanSdkController", "purchase", "(Ljava/lang/String;Ljava/lang/String;)V",
                     {hub().platformUserId, buyer})) {
    return;
  }
  QNModel::writeToLogFile("jni error: not find purchase() function in android code!");
}

// --- what the player asks for

void QNTaiwanSdkController::menuLoginCallback() {
  changePending_ = fastRegisterPending_ = false;
  onHttpRequestLogin();
}

void QNTaiwanSdkController::menuRegisterCallback() {
  changePending_ = fastRegisterPending_ = false;
  onHttpRequestRegister();
}

void QNTaiwanSdkController::onHttpRequestFastRegister() { send(QNAccountPlatform::makeAccount()); }

// A change needs a fresh token, so it begins with a login by the old password.
void QNTaiwanSdkController::updatePellPwd() {
  if (secrets::get(kToken).empty()) return showText(kNeverLoggedIn);
  const std::string account = textOf(kAccountBox);
  if (account.empty()) return showText("請輸入帳號密碼再進行该操作!!");
  const QNModifyPassword::OnDone change(this, [this, account](const std::string& old, const std::string& wanted) {
    account_ = account;
    password_ = old;
    newPassword_ = wanted;
    changePending_ = true;
    loginGameCallback();
  });
  showDialog(QNModifyPassword::create(account, change), kChangeDialog, kDialogZ);
}

// The player has no other way to learn the password that the platform made up.
void QNTaiwanSdkController::fastRegTips(const std::string& account, const std::string& password) {
  QNMessageBox* box =
      QNMessageBox::create(say("login_fastlogin"), say("login_you_account") + account + "\n" + say("login_you_pw") +
                                                       password + "\n" + say("login_please_change_pw_tips"));
  if (!box) return;
  box->setYesNoCallback({this, &QNTaiwanSdkController::changePasswordCallback},
                        {this, &QNTaiwanSdkController::loginGameCallback});
  box->setYesNoButtonText(say("login_please_change_pw"), say("enter"));
  showDialog(box, kNoTag, kBoxZ);
}

void QNTaiwanSdkController::changePasswordCallback() {
  const QNPasswordQry::OnDone change(this, [this](const std::string& wanted) {
    newPassword_ = wanted;
    onHttpRequestChangePassword();
  });
  showDialog(QNPasswordQry::create(account_, change), kNewPasswordDialog, kDialogZ);
}

// With what is remembered, not with what is typed.
void QNTaiwanSdkController::loginGameCallback() {
  fillBox(kAccountBox, account_);
  fillBox(kPasswordBox, password_);
  onHttpRequestLogin();
}

// --- requests to the platform

void QNTaiwanSdkController::onHttpRequestLogin() {
  account_ = textOf(kAccountBox);
  password_ = textOf(kPasswordBox);
  if (account_.empty()) return fail(say("pleaseInputUserName"));
  if (password_.empty()) return fail(say("pleaseEnterPassword"));
  if (!connect()) return fail(say("connectFailed"));
  send(QNAccountPlatform::login(account_, password_));
}

void QNTaiwanSdkController::onHttpRequestRegister() {
  account_ = textOf(kNewAccountBox);
  password_ = textOf(kNewPasswordBox);
  if (account_.empty()) return fail(say("pleaseInputUserName"));
  if (!connect()) return fail(say("connectFailed"));
  if (password_.empty() || textOf(kRepeatBox).empty()) return fail(say("pleaseEnterPassword"));
  if (password_ != textOf(kRepeatBox)) {
    for (const int box : {kPasswordBox, kNewPasswordBox, kRepeatBox}) fillBox(box, "");
    return fail(say("passwordNotEqual"));
  }
  send(QNAccountPlatform::join(account_, password_));
}

// The stored token may be another account's.
void QNTaiwanSdkController::onHttpRequestChangePassword() {
  if (token_.empty()) return fail(kNeverLoggedIn);
  if (newPassword_.empty()) return fail("密碼不對！");
  send(QNAccountPlatform::changePassword(token_, newPassword_));
}

// A reply that comes after the player was told of a failure is dropped: the boxes may hold another account by then.
void QNTaiwanSdkController::send(QNAccountPlatform::Request request) {
  if (!request) return fail(kNoReply);
  serverAnswered();  // the timer of an earlier login must not give this request up
  setBusy(true);
  awaited_ = ++requestsSent_;
  http::send(std::move(*request), {this, [this, number = awaited_](const http::Response& response) {
                                     if (number == awaited_) onHttpRequestCompleted(response);
                                   }});
}

void QNTaiwanSdkController::fail(const std::string& text) {
  awaited_ = 0;
  serverAnswered();
  setBusy(false);
  showText(text);
}

// --- its replies

void QNTaiwanSdkController::onHttpRequestCompleted(const http::Response& response) {
  awaited_ = 0;
  const std::string& reply = response.body;
  if (!response.ok || parseJson(reply, "ReturnMsgNo") != "1") {
    const std::string why = parseJson(reply, "ReturnMsg");
    return fail(why.empty() ? kNoReply : why);
  }
  if (response.tag == QNAccountPlatform::kLogin) return takeLogin(reply);
  if (response.tag == QNAccountPlatform::kGetInfo) return takeAccountInfo(reply);
  if (response.tag == QNAccountPlatform::kRegister) return takeRegistration(reply);
  if (response.tag == QNAccountPlatform::kFastRegister) return takeMadeAccount(reply);
  takePasswordChange();
}

bool QNTaiwanSdkController::takeToken(const std::string& reply) {
  token_ = parseJson(reply, "otp");
  if (!token_.empty()) store();
  return !token_.empty();
}

void QNTaiwanSdkController::store() const {
  settings::setText("loginId", account_);
  settings::flush();
  secrets::set("loginPW", password_);
  secrets::set(kToken, token_);
}

void QNTaiwanSdkController::takeLogin(const std::string& reply) {
  if (!takeToken(reply)) return fail(kNoReply);
  if (std::exchange(changePending_, false)) return onHttpRequestChangePassword();
  send(QNAccountPlatform::getInfo(token_));
  if (awaited_ != 0) serverNoRsp(kNoAnswer);
}

void QNTaiwanSdkController::takeAccountInfo(const std::string& reply) {
  const std::string userId = parseJson(reply, "userId");
  if (userId.empty()) {
    QNModel::writeToLogFile("account platform: the account has no user id");
    return fail(kNoReply);
  }
  hub().platformUserId = userId;
  loginGame();
}

void QNTaiwanSdkController::takeRegistration(const std::string& reply) {
  if (!takeToken(reply)) return fail(kNoReply);
  setBusy(false);
  showForm(false);
  if (!std::exchange(fastRegisterPending_, false)) {
    showText("恭喜您注册成功,正在進入遊戲...");
    return loginGameCallback();
  }
  changePending_ = false;
  fillBox(kAccountBox, account_);
  fillBox(kPasswordBox, password_);
  fastRegTips(account_, password_);
}

// It exists only once it is registered.
void QNTaiwanSdkController::takeMadeAccount(const std::string& reply) {
  const std::string account = parseJson(reply, "accountId");
  const std::string password = parseJson(reply, "accountPwd");
  if (account.empty() || password.empty()) return fail(kNoReply);
  for (const int box : {kAccountBox, kNewAccountBox}) fillBox(box, account);
  for (const int box : {kPasswordBox, kNewPasswordBox, kRepeatBox}) fillBox(box, password);
  fastRegisterPending_ = true;
  onHttpRequestRegister();
}

void QNTaiwanSdkController::takePasswordChange() {
  password_ = std::exchange(newPassword_, {});
  store();
  removeChildByTag(kChangeDialog);
  removeChildByTag(kNewPasswordDialog);
  showText("恭喜您,密碼修改成功,正在進入遊戲...");
  loginGameCallback();
}

// --- the game server

// The server of before may never have answered the logout.
bool QNTaiwanSdkController::connect() {
  QNSocketController& socket = *hub().socketController;
  const int chosen = QNServerInfo::ShareServerInfo()->getServerIndex();
  if (std::exchange(connectedIndex_, chosen) != chosen) socket.disconnect();
  return socket.connectToConfigured();
}

void QNTaiwanSdkController::loginGame() {
  if (!connect()) return fail(say("connectFailed"));  // the server may have hung up while the platform was asked
  removeChildByTag(kWaiting);
  TaiWanLoginCheckInfo record;
  record.set_machineid(QNJni::QNGetOpenUdid());
  record.set_uidid(hub().platformUserId);
  record.set_username(account_);
  record.set_password(password_);
  record.set_uiloginstime(static_cast<uint32_t>(clock::seconds()));
  const std::string plain = record.SerializeAsString();

  CltMsg request;
  TaiWanLoginCheckRqst& check = *request.mutable_msgbody()->mutable_taiwanlogincheckrqst();
  const AES cipher(AES::BIT128, getSetting("QN_LOGIN_KEY"));
  if (plain.size() > kLongestRecord || cipher.Encode(plain, *check.mutable_logininfo()) != AES::kDone) {
    QNModel::writeToLogFile("login check: the record is too long, or the key is not of 16 bytes");
    return fail(say("loginSdkFaild"));
  }
  check.set_uilen(static_cast<uint32_t>(plain.size()));
  Quen::sendMsg(request, CS_MSG_TAIWAN_LOGIN_CHECK, Quen::kNobody);
}

void QNTaiwanSdkController::update(float /*seconds*/) {
  const auto messages = hub().pbController->recevieList({CS_MSG_TAIWAN_LOGIN_CHECK, CS_MSG_PLAYER_LOGOUT});
  for (const auto& message : messages) processRsp(*message);
}

// A refusal by the common message has its notice already. While the platform is asked, its reply ends the wait.
void QNTaiwanSdkController::processRsp(const CCSvrMsg& message) {
  if (awaited_ == 0) {
    serverAnswered();
    setBusy(false);
  }
  if (message.getMsgId() == CS_MSG_PLAYER_LOGOUT) hub().socketController->disconnect();
  if (message.getMsgId() != CS_MSG_TAIWAN_LOGIN_CHECK) return;
  if (!message.getBody().has_taiwanlogincheckrsp()) return tip("loginSdkFaild");
  const TaiWanLoginCheckRsp& result = message.getBody().taiwanlogincheckrsp();
  if (result.isok() != 0) return showText(hub().getTextByErrorCode(result.isok()));
  hub().setPlayerId(result.uin());
}

void QNTaiwanSdkController::serverNoRspTimer() { fail(say("noRsp")); }
