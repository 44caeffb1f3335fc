/*
 * Answers the app's account requests over HTTPS from maps kept in memory. A request for
 * "GetAccountInfo" first passes a gate of its own; then a request is split into its values, noted,
 * and given a prepared trick, a refusal or the result of operate. Joining and logging in hand out
 * tokens, and later operations find the account by its token. The server's handler and the tests'
 * own calls share the maps under one mutex, so holding it stops both.
 */
#pragma once

#include <openssl/sha.h>

#include <map>
#include <mutex>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "support/WebServer.h"

// The Taiwan edition's account platform on this machine, over HTTPS. It keeps accounts and tokens, and does nothing for
// a request whose signature is wrong.
class AccountPlatform {
 public:
  static constexpr const char* kSecret = "0123456789abcdefghijABCDEFGHIJ0123456789";
  static constexpr const char* kWrongPassword = "帳號或密碼錯誤";

  AccountPlatform() : server_(true, [this](const std::string& request) { return answer(request); }) {}

  std::string getAddress() const { return server_.url(""); }
  const std::string& getAuthorityFile() const { return server_.getAuthorityFile(); }

  void setPassword(const std::string& account, const std::string& password) {
    const std::lock_guard lock(mutex_);
    passwords_[account] = password;
  }
  std::string getPassword(const std::string& account) {
    const std::lock_guard lock(mutex_);
    // Asking for an unknown account gives "" and also adds it, so a later "JoinForFac" of that
    // name is refused.
    return passwords_[account];
  }
  // In place of its next answer to that operation: a body, or "" for never answering.
  void misbehave(const std::string& operation, const std::string& body) {
    const std::lock_guard lock(mutex_);
    tricks_[operation] = body;
  }
  // Nothing is answered while this is held.
  [[nodiscard]] std::unique_lock<std::mutex> holdBack() { return std::unique_lock(mutex_); }
  // "GetAccountInfo" isn't answered while this is held.
  [[nodiscard]] std::unique_lock<std::mutex> holdBackInfo() { return std::unique_lock(infoGate_); }
  // Since the last call: "OPERATION name=value …", in their order, without the time and the signature.
  std::vector<std::string> getRequests() {
    const std::lock_guard lock(mutex_);
    return std::exchange(requests_, {});
  }

 private:
  using Values = std::map<std::string, std::string>;

  static std::string unescape(const std::string& text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
      if (text[i] != '%') {
        plain += text[i] == '+' ? ' ' : text[i];
        continue;
      }
      // The two digits after the '%' are hexadecimal: "%26" gives '&'. Two characters are skipped
      // here and the third by the loop.
      plain += static_cast<char>(std::stoi(text.substr(i + 1, 2), nullptr, 16));
      i += 2;
    }
    return plain;
  }

  static std::string digestOf(const std::string& text) {
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(text.data()), text.size(), digest);
    std::ostringstream digits;
    // Writing the two halves of the byte keeps a leading zero: 10 gives "0a", while the whole byte
    // would give "a".
    for (const unsigned byte : digest) digits << std::hex << byte / 16 << byte % 16;
    return digits.str();
  }

  std::string answer(const std::string& request) {
    // Waits as long as a test holds the gate, then lets go of it at once. This comes before mutex_
    // is taken, so other requests and getRequests go on meanwhile.
    if (request.find("/GetAccountInfo?") != request.npos) holdBackInfo().unlock();
    const std::lock_guard lock(mutex_);
    const std::string start = "GET /MemberCenterServiceForSDK/Account/";
    const size_t mark = request.find('?');
    if (!request.starts_with(start) || mark == request.npos) return WebServer::reply("404 Not Found", "no");
    const std::string operation = request.substr(start.size(), mark - start.size());

    Values values;
    std::string signedText;
    std::string noted = operation;
    std::istringstream query(request.substr(mark + 1, request.find(' ', mark) - mark - 1));
    // Names and values are cut apart while still escaped, so a "%26" within a password doesn't end
    // it. The signature covers the plain values in the order they came, without their names,
    // followed by the secret. The loop ends at the hash, which can't be part of its own input.
    for (std::string name, value; std::getline(query, name, '=') && std::getline(query, value, '&');) {
      values[name] = unescape(value);
      if (name == "hash") break;
      signedText += values[name];
      noted += " " + name + (name == "timestamp" ? "" : "=" + values[name]);
    }
    // Noted before the tricks and the signature check, so tests also see the requests that are
    // then refused.
    requests_.push_back(noted);
    if (const auto trick = tricks_.extract(operation)) {
      return trick.mapped().empty() ? "" : WebServer::reply("200 OK", trick.mapped());
    }
    const bool isSigned = values["hash"] == digestOf(signedText + kSecret);
    return WebServer::reply("200 OK", isSigned ? operate(operation, values) : refusal("簽章錯誤"));
  }

  static std::string refusal(const std::string& why) { return R"({"ReturnMsgNo":-2,"ReturnMsg":")" + why + "\"}"; }
  static std::string success(const std::string& more = "") {
    return R"({"ReturnMsgNo": 1, "ReturnMsg": "")" + more + "}";
  }

  std::string giveToken(const std::string& account) {
    // Tokens aren't taken back, so the numbers go up: joining gives "otp-1" and the login after it
    // "otp-2".
    const std::string token = "otp-" + std::to_string(owners_.size() + 1);
    owners_[token] = account;
    return success(R"(, "otp": ")" + token + "\"");
  }

  std::string operate(const std::string& operation, Values& values) {
    const std::string& account = values["accountId"];
    if (operation == "GenAccountForFac") return success(R"(, "accountId": "guest7", "accountPwd": "made4you")");
    if (operation == "JoinForFac") {
      // An account that exists keeps its password, as try_emplace changes nothing then and reports
      // false.
      return passwords_.try_emplace(account, values["accountPwd"]).second ? giveToken(account) : refusal("帳號已存在");
    }
    if (operation == "LoginForFac") {
      // The account is looked for first because operator[] would add an unknown one with an empty
      // password.
      const bool known = passwords_.contains(account) && passwords_[account] == values["accountPwd"];
      return known ? giveToken(account) : refusal(kWrongPassword);
    }
    // From here on the token tells the account. With a known token, an operation other than
    // "GetAccountInfo" sets the new password.
    const auto owner = owners_.find(values["otp"]);
    if (owner == owners_.end()) return refusal("請重新登錄");
    if (operation == "GetAccountInfo") return success(R"(, "userId": 5000000001)");
    passwords_[owner->second] = values["newPassword"];
    return success();
  }

  std::mutex mutex_, infoGate_;
  Values passwords_;  // by account
  Values owners_;     // accounts by token
  Values tricks_;
  std::vector<std::string> requests_;
  // Its handler uses the members above, so it is declared last: built after them and destroyed
  // before them.
  WebServer server_;
};
