#pragma once

#include <string>
#include <vector>

#include "engine/scene/Layer.h"

class QNMenuItem;

enum QN_SETVERTYPE { SERVER_FREE = 0, SERVER_RECOMMENDED = 1, SERVER_FULL = 2 };

// A row of the configured server list: a button for each of its one or two servers, with the name and how full it is.
class QNServerItem : public engine::Layer {
 public:
  static constexpr engine::Size kSize{800, 75};
  static constexpr int kNameTag = 114;    // on a button
  static constexpr int kStatusTag = 123;  // on the name

  struct Server {
    std::string name;
    int index = 0;  // in the list
    int status = SERVER_FREE;
  };

  // A tap tells the server's index.
  static QNServerItem* create(const std::vector<Server>& servers, engine::Callback<int> onTap, int priority);
  void updateIcon(const std::vector<Server>& servers);

  // Name and status, together in the middle of the button, in place of those before.
  static void showOnButton(QNMenuItem* button, const Server& server);
  static const char* getStrByType(int status);
  static engine::Color3 getColorByType(int status);
};
