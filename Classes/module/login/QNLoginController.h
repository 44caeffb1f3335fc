#pragma once

#include <string>
#include <vector>

#include "engine/scene/Layer.h"
#include "engine/ui/EditBox.h"
#include "pb/conn_center.pb.h"
#include "pb/role.pb.h"
#include "pb/tavologincheck.pb.h"

class CCSvrMsg;
class QNMenu;
namespace engine {
class Scene;
}

// The login screen. It asks the center server for the game servers, queues for one and, on the login button, goes to
// that game server with the channel's login. From there the answers lead on: to the creation of a role, or through the
// loading screen into the game. Whatever fails ends in a box and with the login button in reach.
class QNLoginController : public engine::Layer, public engine::EditEvents {
 public:
  enum Tags {
    kAccountBox = 100,  // these five belong to the account's form, which this edition doesn't show
    kPasswordBox = 101,
    kNewAccountBox = 103,
    kNewPasswordBox = 104,
    kRepeatBox = 105,
    kLoginButton = 108,
    kFirstCloud = 110,
    kSecondCloud = 111,
    kServerBox = 115,
    kChooser = 117,
    kBottomBar = 118,
    kBackground = 119,
    kCaption = 120,
    kLogo = 123,
    kCloseButton = 124,
    kWaiting = 125,
    kEntering = 126,
  };
  // On the server box's item.
  static constexpr int kServerName = 100;
  static constexpr int kServerStatus = 101;

  static engine::Scene* scene();
  static QNLoginController* create() { return engine::makeInit<QNLoginController>(); }
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;
  void onBackKey() override;

  // --- the server
  void showSeverInfo();  // the recommended one
  void reloadServerInfo(const std::string& name, int status);
  // The picture for a server's load; empty for one that has none.
  static std::string getStatusPicture(int status);
  void enterChooseServer();
  // The player has picked this one: queues for it, unless it has happened already.
  void changeServer(const Quen::Msg::SvrDesc& server);
  void setLogoVisible(bool visible);

  // --- logging in
  void menuLoginEnter();
  void awaitChannelCheck();  // the game server has been asked; the button rests until the answer, but not for ever
  void enableDengLu();
  void notEnableDengLu();
  void menuCloseCallback();
  // For a game server, also when that has hung up since.
  bool hasLeftCenterServer() const { return !centerIsPeer_; }

  // --- the account's form
  void menuRegAndLoginEnter();
  void menuRegEnter() { refreshVisable(true); }
  void refreshVisable(bool form);
  void onEditEnded(engine::EditBox* box) override;

  // --- for editions with a configured list of servers, or without the loading screen
  void closeChooseServer();  // a `QNChooseServer` at kChooser has been used
  void stopLayerAction();    // the clouds stand still
  void processLoginEnter();  // the role is in the game
  void runToMainScene();

 private:
  void addBackground();
  void addServerBox();
  void addButtons();
  void addEffect(const char* name, engine::Node* parent, engine::Vec2 position, int z);
  void playLayerAction();
  void cloudArrived(engine::Node* cloud);
  QNMenu* getLoginMenu() const;

  void tellDamage();
  void askCenterServer();
  bool connectCenterServer();
  bool isAtCenterServer() const;
  bool connectGameServer();
  void showWaiting();
  void removeWating();
  void showEntering();
  void awaitChannelLogin();
  void endLogin();
  void serverNoRspTimer();
  void reqTimeout();
  void tip(const char* key);

  void processRsp(const CCSvrMsg& message);
  void takeRefusal(int request);
  void takeServerList(CCSvrMsg& list);
  void takeChannelCheck(const Quen::Msg::MRWLoginRsp& answer);
  void takeAccountLogin(const Quen::Msg::PlayerLoginRsp& answer);
  void takeRole(const CCSvrMsg& message);
  void takeRoleLogin(const Quen::Msg::RoleLoginRsp& answer);
  void takeServerTime(uint64_t serverTime);
  void askForRole(uint64_t roleId);
  void createRole();
  void loginWithAccount();

  std::string textOf(int box) const;
  void clearPasswordBox();
  void updateText();

  static constexpr size_t kMostRoles = 3;
  std::vector<Quen::Msg::RoleQryRsp> roles_;  // of the account, as they came
  bool hasEntered_ = false;                   // one of them is in the game
  bool centerIsPeer_ = false;                 // whom this screen has connected to last
  bool hasFailed_ = false;                    // to reach the game server, with this pass
  bool isChecking_ = false;                   // the game server has the pass, and hasn't answered
  bool wasIgnored_ = false;                   // a check of this pass has never been answered
  // A place that is told after the player has left the queue no longer counts.
  enum class Queue { kNone, kJoined, kPlaced };
  Queue queue_ = Queue::kNone;  // at the center server
  uint32_t pickedId_ = 0;       // the server that the player has chosen
};
