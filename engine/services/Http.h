#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/base/Callback.h"

namespace engine {

// Web requests off the main thread, with certificate checks; the answer comes back on the main thread.
namespace http {

struct Request {
  std::string url;
  std::string body;  // a POST when `post` is set
  bool post = false;
  std::map<std::string, std::string> headers;
  std::string tag;  // comes back with the answer
  int timeoutSeconds = 30;
};

struct Response {
  bool ok = false;  // answered, with a status of 200 to 299
  int status = 0;   // 0 when there was no answer
  std::string body;
  std::string error;
  std::string tag;
};

// A value for an address's query: every byte but letters, digits and "-._~" as "%XX".
std::string escape(std::string_view value);

// Redirects are followed to HTTPS only; an answer of many megabytes is a failure.
void send(Request request, Callback<const Response&> onResponse);
void setCertificateAuthority(const std::string& pemFile);  // "": the system's
std::string getCertificateAuthority();
void shutdown();  // cancels what runs and joins

}  // namespace http
}  // namespace engine
