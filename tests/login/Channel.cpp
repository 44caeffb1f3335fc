/*
 * Calls the entry points through which a sales channel's Java side reports logins and payments,
 * and checks what the game sends to the server as a result. Reports may come from another thread
 * and before the game exists; later ones become requests that carry the member, the token and the
 * machine.
 */
#include "LoginTest.h"
#include "module/jni/MorRowSdkManager.h"

using namespace engine;
using namespace Quen::Msg;

// Declared here so that the test can call it directly, just as Java would.
extern "C" JNIEXPORT void JNICALL Java_org_sdk_calder_CalderSdkActivity_reqLogin(JNIEnv*, jobject, jstring, jstring);

namespace {

class Channel : public LoginTest {};

TEST_F(Channel, MayReportFromAnyThreadBeforeThereIsAGame) {
  std::thread([] {
    Java_com_bramblet_BrambletAndroid_morrowLogin(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
    Java_com_bramblet_BrambletAndroid_morrowLoginFail(nullptr, nullptr);
    Java_com_bramblet_BrambletAndroid_morrowPaySuccess(nullptr, nullptr, nullptr);
    Java_com_bramblet_BrambletAndroid_morrowPayFail(nullptr, nullptr);
    Java_org_sdk_calder_CalderSdkActivity_reqLogin(nullptr, nullptr, nullptr, nullptr);
  }).join();
  startReady();
  // The early reports must not have been stored and sent later.
  for (const CltMsg& request : server.getRequests()) EXPECT_GE(request.msghead().msgid(), CS_MSG_SVR_LIST_RQST);
}

TEST_F(Channel, LoginGoesToTheServerWithThePass) {
  startReady();
  // Only plain digits that fit into 64 bits count as a number. Leading zeros are dropped, and a
  // letter, a sign or an empty text gives 0.
  const std::pair<const char*, uint64_t> members[] = {
      {"0012", 12}, {"18446744073709551615", UINT64_MAX}, {"x7", 0}, {"-7", 0}, {"", 0}};
  for (const auto& [text, number] : members) {
    MorRowSdkManager::loginToServer(text, "", "", "token");
    const auto request = server.waitFor(CS_MSG_MRW_LOGIN_VERIFY);
    ASSERT_TRUE(request);
    EXPECT_EQ(request->msghead().uin(), 0u);
    const MRWLoginRqst& login = request->msgbody().mrwloginrqst();
    EXPECT_EQ(login.mid(), number) << text;
    EXPECT_EQ(login.token(), "token");
    EXPECT_EQ(login.machineid(), "win32udid");
    EXPECT_EQ(login.centerkey(), 70001u);
  }
  Java_org_sdk_calder_CalderSdkActivity_reqLogin(nullptr, nullptr, nullptr, nullptr);
  // This report is carried out on the game's next frame.
  step();
  const auto other = server.waitFor(CS_MSG_CALDER_LOGIN_CHECK);
  ASSERT_TRUE(other);
  EXPECT_EQ(other->msgbody().calderlogincheckrqst().machineid(), "win32udid");
}

}  // namespace
