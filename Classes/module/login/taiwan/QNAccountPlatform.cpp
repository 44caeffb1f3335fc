#include "module/login/taiwan/QNAccountPlatform.h"

#include <nlohmann/json.hpp>
#include <utility>
#include <vector>

#include "QNModel.h"
#include "engine/base/Clock.h"
#include "module/jni/QNJni.h"
#include "module/login/cipher/QNSha256.h"
#include "module/login/editions/QNEditionScreen.h"

namespace QNAccountPlatform {

namespace {

using Parameter = std::pair<const char*, std::string>;

constexpr int kPatience = 15;  // seconds

Parameter userIp() { return {"userIp", "Pell"}; }
Parameter timestamp() { return {"timestamp", std::to_string(engine::clock::seconds())}; }

// The signature is over the values as they are, in their order.
Request sign(const char* tag, const char* path, std::vector<Parameter> parameters) {
  const std::string host = QNEditionScreen::getSetting("accountHost");
  const std::string secret = QNEditionScreen::getSetting("accountSecret");
  if (!host.starts_with("https://") || secret.empty()) {
    QNModel::writeToLogFile("account platform: it needs a host that begins with https:// and a secret");
    return std::nullopt;
  }
  parameters.insert(parameters.begin(), {"facId", "Devada"});
  std::string query;
  std::string values;
  for (const auto& [name, value] : parameters) {
    query += name + ("=" + engine::http::escape(value)) + "&";
    values += value;
  }
  engine::http::Request request;
  request.url =
      host + "/MemberCenterServiceForSDK/Account/" + path + "?" + query + "hash=" + QNSha256::sha_256(values + secret);
  request.tag = tag;
  request.timeoutSeconds = kPatience;
  return request;
}

Request signWithAccount(const char* tag, const char* path, const std::string& account, const std::string& password) {
  return sign(
      tag, path,
      {{"accountId", account}, {"accountPwd", password}, userIp(), timestamp(), {"extraData", QNJni::getImeiNumber()}});
}

}  // namespace

Request login(const std::string& account, const std::string& password) {
  return signWithAccount(kLogin, "LoginForFac", account, password);
}

Request join(const std::string& account, const std::string& password) {
  return signWithAccount(kRegister, "JoinForFac", account, password);
}

Request makeAccount() { return sign(kFastRegister, "GenAccountForFac", {timestamp()}); }

Request changePassword(const std::string& token, const std::string& password) {
  return sign(kChangePassword, "ChangePasswordForFac",
              {{"otp", token}, {"newPassword", password}, userIp(), timestamp()});
}

Request getInfo(const std::string& token) {
  return sign(kGetInfo, "GetAccountInfo", {{"otp", token}, userIp(), timestamp()});
}

std::string parseJson(const std::string& json, const std::string& key) {
  const auto reply = nlohmann::json::parse(json, nullptr, false);
  const auto member = reply.find(key);
  if (member == reply.end()) return "";
  if (member->is_string()) return member->get<std::string>();
  return member->is_number() ? member->dump() : "";
}

}  // namespace QNAccountPlatform
