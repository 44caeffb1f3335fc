/*
 * Carries the game from launch to teardown. onLaunch sets the frame interval, search paths and
 * certificates before it runs the logo scene, so the scene finds them in place. onBackground and
 * onForeground stop and start the animation and the music together.
 */
#include "main/QNApplication.h"

#include <string>
#include <vector>

#include "QNGlobal.h"
#include "QNModel.h"
#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "engine/services/Audio.h"
#include "engine/services/Files.h"
#include "engine/services/Http.h"
#include "module/login/QNServerInfo.h"
#include "module/viewer/QNLogoScene.h"

using engine::Director;

namespace {

constexpr double kFrameInterval = 1.0 / 60;
constexpr const char* kResources = "../../Resources";
constexpr const char* kAuthorities = "cacert.pem";  // for where libcurl doesn't find the machine's, as on a phone

}  // namespace

QNApplication::QNApplication() { QNServerInfo::ShareServerInfo(); }

QNApplication::~QNApplication() {
  // The model goes first, while the director's caches and the server info still exist.
  QNGlobal::deleteModel();
  Director::get().purgeCaches();
  QNServerInfo::purge();
}

bool QNApplication::onLaunch() {
  Director::get().setFrameInterval(kFrameInterval);
  std::vector<std::string> paths = engine::files::getSearchPaths();
  // Appended last, so the folders that were set before, such as those from Java, come first in the
  // search.
  paths.push_back(kResources);
  engine::files::setSearchPaths(std::move(paths));
  if (engine::files::exists(kAuthorities)) engine::http::setCertificateAuthority(engine::files::fullPath(kAuthorities));
  Director::get().runScene(QNLogoScene::scene());
  return true;
}

void QNApplication::onBackground() {
  // While the channel's own login is in front, the game goes on behind it.
  if (const QNModel* model = QNGlobal::model(); model && model->sdkLoginRunning) return;
  Director::get().stopAnimation();
  engine::log("application: in the background");
  engine::audio::pauseMusic();
}

// There is no test of sdkLoginRunning here: after a background that was skipped for the login,
// this starts animation and music that were not stopped.
void QNApplication::onForeground() {
  Director::get().startAnimation();
  engine::log("application: in front again");
  engine::audio::resumeMusic();
}
