#pragma once

#include <string>

#include "engine/ui/EditBox.h"
#include "module/login/editions/QNEditionScreen.h"
#include "module/login/taiwan/QNAccountPlatform.h"

class CCSvrMsg;

// The login screen of the Taiwan edition. The player logs in, registers or changes the password at the publisher's
// account platform; then the game server is told who that is, in an enciphered record. Whatever fails ends in a notice,
// with all buttons free. Account, password and token are kept once the platform has accepted them.
//
// QNTaiwanSdkForm.cpp has what one sees, QNTaiwanSdkController.cpp the talk with platform and server.
class QNTaiwanSdkController : public QNEditionScreen, public engine::EditEvents {
 public:
  enum Tags {
    kAccountBox = 100,
    kPasswordBox = 101,
    kNewAccountBox = 103,
    kNewPasswordBox = 104,
    kRepeatBox = 105,
    kToRegisterMenu = 107,
    kLoginMenu = 108,
    kRegisterMenu = 109,
    kServerCaption = 111,
    kChangeServerMenu = 112,
    kServerMenu = 113,
    kChooser = 115,
    kLoginItem = 116,
    kHint = 117,
    kFastRegisterMenu = 118,
    kFastRegisterItem = 119,
    kChangePasswordMenu = 120,
    kChangeDialog = 121,
    kNewPasswordDialog = 122,
    kWaiting = 123,
  };

  static engine::Scene* scene() { return sceneOf<QNTaiwanSdkController>(); }
  static QNTaiwanSdkController* create() { return engine::makeInit<QNTaiwanSdkController>(); }
  bool init();
  void update(float seconds) override;
  void menuCloseCallback() override;  // leaves the register form, or else the game
  void onEditEnded(engine::EditBox* box) override;

  static void purchase();  // opens the platform's store; needs no screen

 private:
  // --- what one sees
  void initItems();
  void addBoxes();
  void addButtons();
  void addChooser();
  void menuRegEnter() { showForm(true); }
  void showForm(bool registering);
  void enterChooseServer();
  void closeChooseServer();
  void showServer();
  void showDialog(engine::Node* dialog, int tag, int z);
  void setBusy(bool busy);  // the waiting sign; login and quick register rest
  std::string textOf(int box) const;
  void fillBox(int box, const std::string& text);

  // --- what the player asks for
  void menuLoginCallback();
  void menuRegisterCallback();
  void onHttpRequestFastRegister();
  void updatePellPwd();
  void fastRegTips(const std::string& account, const std::string& password);
  void changePasswordCallback();
  void loginGameCallback();

  // --- the platform
  void onHttpRequestLogin();
  void onHttpRequestRegister();
  void onHttpRequestChangePassword();
  void send(QNAccountPlatform::Request request);
  void onHttpRequestCompleted(const engine::http::Response& response);
  void takeLogin(const std::string& reply);
  void takeAccountInfo(const std::string& reply);
  void takeRegistration(const std::string& reply);
  void takeMadeAccount(const std::string& reply);
  void takePasswordChange();
  bool takeToken(const std::string& reply);
  void store() const;
  void fail(const std::string& text);

  // --- the game server
  bool connect();
  void loginGame();
  void processRsp(const CCSvrMsg& message);
  void serverNoRspTimer() override;

  std::string account_, password_;  // of the last request, or those that the player was shown
  std::string token_;               // that the platform gave for them
  std::string newPassword_;
  bool changePending_ = false;  // the login is for a change of the password
  bool fastRegisterPending_ = false;
  unsigned requestsSent_ = 0;
  unsigned awaited_ = 0;    // the number of the request whose reply counts; 0: none
  int connectedIndex_ = 0;  // of the server, in the configured list
};
