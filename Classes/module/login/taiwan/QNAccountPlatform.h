#pragma once

#include <optional>
#include <string>

#include "engine/services/Http.h"

// The account platform of the Taiwan edition: its signed requests, and how its replies are read. It is at the setting
// "accountHost", and the setting "accountSecret" signs. Addresses and replies hold passwords and tokens: they are never
// logged.
namespace QNAccountPlatform {

// The tags of requests and their responses.
inline constexpr const char* kLogin = "TAG_HTTP_LOGIN";
inline constexpr const char* kRegister = "TAG_HTTP_REGISTER";
inline constexpr const char* kFastRegister = "TAG_HTTP_FAST_REGISTER";
inline constexpr const char* kChangePassword = "TAG_HTTP_CHANGE_PWD";
inline constexpr const char* kGetInfo = "TAG_HTTP_GET_INFO";

// Nothing without both settings, or with a host that isn't HTTPS.
using Request = std::optional<engine::http::Request>;
Request login(const std::string& account, const std::string& password);
Request join(const std::string& account, const std::string& password);
Request makeAccount();
Request changePassword(const std::string& token, const std::string& password);
Request getInfo(const std::string& token);

// A text or number of a reply; "" when it has no such member, or is broken.
std::string parseJson(const std::string& json, const std::string& key);

}  // namespace QNAccountPlatform
