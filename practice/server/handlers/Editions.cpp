/*
 * Answers the login checks of three editions and hands out the account's player id when one
 * succeeds, 0 otherwise. Two of them merely look at the session's text; the Taiwan one deciphers a
 * record with the key in `Editions`, parses it and looks at its fields and age. `Editions` also
 * remembers the last Tavo result, because the game can ask for that again in a request of its own.
 */
#include "practice/server/handlers/Editions.h"

#include <openssl/evp.h>

#include <cstdlib>
#include <memory>

#include "practice/server/Feature.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr uint32_t kPlatformRefuses = 0x24001;
constexpr int64_t kOldestRecord = 300;  // seconds
constexpr size_t kBlock = 16;

bool isGood(const std::string& session) { return session.starts_with("practice-"); }

void calderCheck(const CltMsg& request, World& world, Reply& reply) {
  const bool good = isGood(request.msgbody().calderlogincheckrqst().sessionid());
  CalderLoginCheckNotify& result = *reply.add(CS_MSG_CALDER_LOGIN_CHECK_NOTIFY).mutable_calderloginchecknotify();
  result.set_isok(good);
  result.set_uin(good ? world.account.playerId : 0);
}

// Serves two ways: as the second half of `tavoCheck` and as the answer to a request that only asks
// for the result. It therefore reads the stored flag and not the request.
void tavoResult(const CltMsg&, World& world, Reply& reply) {
  const bool good = world.of<Editions>().tavoPassed;
  TavoLoginCheckNotify& result = *reply.add(CS_MSG_TAVO_LOGIN_CHECK_NOTIFY).mutable_tavologinchecknotify();
  result.set_isok(good);
  result.set_uin(good ? world.account.playerId : 0);
}

void tavoCheck(const CltMsg& request, World& world, Reply& reply) {
  // Must be stored first, as `tavoResult` reads it back.
  world.of<Editions>().tavoPassed = isGood(request.msgbody().tavologincheckrqst().sessionid());
  tavoResult(request, world, reply);
}

// Empty when key or blocks are broken.
std::string decipher(const std::string& blocks, const std::string& key) {
  // AES-128 takes a key of 16 bytes and whole blocks of 16: 32 bytes pass, 33 don't.
  if (key.size() != kBlock || blocks.size() % kBlock != 0) return "";
  const auto bytesOf = [](const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                EVP_CIPHER_CTX_free);
  std::string plain(blocks.size(), '\0');
  int written = 0;
  EVP_DecryptInit_ex(context.get(), EVP_aes_128_ecb(), nullptr, bytesOf(key), nullptr);
  // Without padding 32 bytes in give 32 bytes out, so `plain` has the right size and no final step
  // is needed. The filling at the end stays in the text; `taiwanCheck` cuts it off by `uilen`.
  EVP_CIPHER_CTX_set_padding(context.get(), 0);
  EVP_DecryptUpdate(context.get(), reinterpret_cast<unsigned char*>(plain.data()), &written, bytesOf(blocks),
                    static_cast<int>(blocks.size()));
  return plain;
}

void taiwanCheck(const CltMsg& request, World& world, Reply& reply) {
  const TaiWanLoginCheckRqst& check = request.msgbody().taiwanlogincheckrqst();
  Editions& state = world.of<Editions>();
  TaiWanLoginCheckInfo& record = state.record;
  const std::string plain = decipher(check.logininfo(), state.loginKey);
  // The order matters: the length is checked before the cut, and the fields are read after parsing
  // has filled `record`. A `uilen` beyond the plain text stops here and leaves the earlier record
  // in place. An empty text parses, but fails for want of a `uidid`. The age counts both ways, so
  // a record 301 seconds ahead of the server's clock is refused like one 301 seconds old.
  const bool good = check.uilen() <= plain.size() && record.ParsePartialFromString(plain.substr(0, check.uilen())) &&
                    record.IsInitialized() && !record.uidid().empty() && !record.username().empty() &&
                    std::abs(world.now() - record.uiloginstime()) <= kOldestRecord;
  TaiWanLoginCheckRsp& result = *reply.add().mutable_taiwanlogincheckrsp();
  result.set_isok(good ? 0 : kPlatformRefuses);
  result.set_uin(good ? world.account.playerId : 0);
}

}  // namespace

extern const Feature editions = {
    .answers =
        {
            {CS_MSG_CALDER_LOGIN_CHECK, calderCheck},
            {CS_MSG_TAVO_LOGIN_CHECK, tavoCheck},
            {CS_MSG_TAVO_LOGIN_CHECK_NOTIFY, tavoResult},
            {CS_MSG_TAIWAN_LOGIN_CHECK, taiwanCheck},
        },
};

}  // namespace practice::handlers
