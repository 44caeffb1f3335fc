#pragma once

#include <string>

#include "engine/draw/NineSlice.h"
#include "engine/scene/Layer.h"
#include "module/common/update/QNAssetsManager.h"

class QNProgressBar;
namespace engine {
class Scene;
}

// Between the logo and the login: lets the updater bring the game up to date, shows how far it is, and goes on to the
// login when there is nothing more to do.
class QNDownload : public engine::Layer, public QNAssetsManagerDelegateProtocol {
 public:
  enum Tags {
    kBar = 200,
    kBackground = 201,
    kStatus = 202,  // on the bar, like the next one
    kPercent = 203,
    kMessageBox = 204,
    kVersion = 205,
  };

  static engine::Scene* scene();
  static QNDownload* create() { return engine::makeInit<QNDownload>(); }
  bool init();
  void update(float seconds) override;  // shows the status

  // A box with a text and a button, for other screens too. Kind 2 has a second button, without a text. It goes into
  // the middle of the screen with the tag `kMessageBox`; null when a picture is missing.
  static engine::NineSlice* getMessageBox(const std::string& text, int kind, engine::Callback<engine::Node*> onButton,
                                          engine::Callback<engine::Node*> onSecondButton = {});

  void onError(QNAssetsManager::ErrorCode error) override;
  void onProgress(double downloaded, double total) override;
  void onSuccess() override;
  void onDowning(QNAssetsManager::DownType type) override;
  void onUncompress() override;
  void onBackUP() override;
  void onBackUPOver() override;
  void onInstall() override;

  void changeScene();  // to the login
  void exitGame();
  void continueUpdate();
  void installAgain();
  void removedMessageBox();
  void changePercnet(const std::string& text);

 private:
  void addPictures();
  void showBox(const std::string& text, int z, void (QNDownload::*onButton)());
  QNProgressBar* getBar() const;
  void autoProgress();
  void prepareUpdate();
  void beginUpdate();

  QNAssetsManager manager_;
  std::string status_;
  std::string brokenVersion_;  // could not be unpacked, and was tried again
};
