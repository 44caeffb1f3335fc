// Chat, mail and friends.

#include "social/Social.h"

#include "QNMessageBox.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/chat/mail/QNMailContent.h"
#include "module/chat/mail/QNMailSystem.h"
#include "module/friend/QNNewFriend.h"
#include "practice/server/handlers/Chat.h"
#include "support/Phone.h"
#include "tour/Chapter.h"

using namespace Quen::Msg;

namespace {

class SocialTour : public Social<Chapter> {};

TEST_P(SocialTour, Chats) {
  enterAdvanced([](practice::World& world) {
    // Greeting and first pause add up to 3.5 seconds, well within the 6.2 that run before the
    // picture of the strip.
    world.of<practice::Chatter>() = {.greetingMilliseconds = 2000, .pauseMilliseconds = 1500};
  });
  run(6.2);
  picture("strip");
  tapHud(panelTags::kChatButton);
  auto* chat = panel<QNNewChatLayer>();
  {
    // The phone lasts until the end of this block, so the text is typed and the keyboard pictured
    // while it exists, and the send button is tapped after it is gone.
    const Phone phone;
    tapButton(findFirst<engine::EditBox>(chat));
    type("初来乍到，请各位道友多多关照！有没有人知道千层塔第十层该怎么过？我已经在那里卡了三天了。");
    picture("keyboard");
    back();
  }
  tapButton(chat, QNNewChatLayer::kSend);
  skip(9);
  tapName(chat, "独孤寒");
  picture("name");
  tapMenu(popup(), QNFriendTips::kWhisper);
  typeInto(chat, "久仰大名");
  tapButton(chat, QNNewChatLayer::kSend);
  skip(2);
  tapButton(chat, QNNewChatLayer::kAllTab);
  picture("chat");
}

TEST_P(SocialTour, ReadsMail) {
  enterAdvanced();
  tapHud(buttonTags::kMail);
  picture("mailbox");
  tapRow(panel<QNMailSystem>(), "欢迎");
  picture("letter");
  tapRow(panel<QNMailSystem>(), "见面礼");
  picture("attachments");
  tapButton(panel<QNMailContent>(), QNMailContent::kTake);
  tapButton(panel<QNMailSystem>(), QNMailSystem::kClose);
  // The window may need a few frames to go, so its absence is awaited and not checked at once.
  EXPECT_TRUE(await([] { return !panel<QNMailSystem>(); }));
}

TEST_P(SocialTour, MakesFriends) {
  enterAdvanced();
  tapHud(buttonTags::kFriends);
  // This pointer serves all steps up to the tap on kClose; after that the panel may be gone and
  // must not be reached through it.
  auto* list = panel<QNNewFriend>();
  typeInto(list, "独孤寒");
  tapButton(list, QNNewFriend::kAdd);
  skip(1);
  picture("friends");
  tapRow(list, "洛青衫");
  picture("popup");
  tapButton(list, QNNewFriend::kBlackTab);
  tapRow(list, "酒中仙");
  skip(1);
  picture("blackList");
  tapButton(list, QNNewFriend::kClose);
  // No further tap brings up this box: it has to appear by itself once the friends window is
  // closed.
  ASSERT_TRUE(await([] { return box(); }));
  skip(0.4);
  picture("addBack");
  answer(QNMessageBox::kClose);

  town()->openFriend(QNFriendModel::kInviteFriends);
  skip(0.4);
  picture("invitation");
}

CHAPTER(SocialTour);

}  // namespace
