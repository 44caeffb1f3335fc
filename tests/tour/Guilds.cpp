// Guilds: joining and founding, members, the tree and the girl pet.

#include "guilds/GuildPlay.h"
#include "module/BangPai/girlPet/QNBeautifulGirlPet.h"
#include "module/BangPai/girlPet/QNGirlPetSelect.h"
#include "module/BangPai/joining/QNBangPaiChuangjian.h"
#include "module/BangPai/joining/QNBangPaiGuideLayer.h"
#include "module/BangPai/members/QNBangPaiEnlist.h"
#include "tour/Chapter.h"

using namespace Quen::Msg;

namespace {

// Joins the guild helpers to the tour's pictures and window sizes; enterAs starts a test at a
// given position in the guild.
class GuildsTour : public GuildPlay<Chapter> {};

TEST_P(GuildsTour, FoundsOne) {
  enterAdvanced();
  tapHud(buttonTags::kGuild);
  picture("list");
  go(panel<QNBangPaiGuideLayer>(), QNBangPaiGuideLayer::kFound);
  // Kept for the steps below, so the panel has to stay open until the guild is founded.
  auto* founding = panel<QNBangPaiChuangjian>();
  // A row is chosen and a name typed before the founding button is tapped.
  tapRow(founding, "疏影");
  typeInto(founding, "青云门");
  picture("founding");
  go(founding, QNBangPaiChuangjian::kFound);
  picture("founded");
}

TEST_P(GuildsTour, LeadsItsMembers) {
  enterAs(GUILD_POSITION_CHIEF);
  go(guild(), QNBangPaiLayer::kMembers);
  picture("members");
  // What a row offers depends on both sides, so the pictures pair a chief with a vice chief, a
  // chief with a member, and a vice chief with a member.
  tapRow(members(), "慕容雪");
  picture("chiefOnVice");
  tapRow(members(), "洛青衫");
  picture("chiefOnMember");
  tapButton(members(), QNBangPaiMemberLayer::kConditions);
  picture("conditions");
  tapButton(panel<QNBangPaiEnlistSet>(), QNBangPaiEnlistSet::kClose);
  tapButton(members(), QNBangPaiMemberLayer::kInvite);
  // The name says of itself that it has seven characters, and it does; it shows how a long one
  // fits the box.
  typeInto(panel<QNBangPaiEnlistSb>(), "名字有七个字的");
  picture("invitation");

  // Enters afresh at the lower position, so the guild and its member list have to be opened again.
  enterAs(GUILD_POSITION_VICE_CHIEF);
  go(guild(), QNBangPaiLayer::kMembers);
  tapRow(members(), "唐小棠");
  picture("viceOnMember");
}

TEST_P(GuildsTour, CaresForTreeAndGirlPet) {
  enterAs(GUILD_POSITION_MEMBER);
  picture("guild");
  go(guild(), QNBangPaiLayer::kTree);
  tapCaption(text("jiaoshui"));
  answer(QNMessageBox::kOk);
  skip(0.4);
  picture("tree");
  // The tree has to be closed before the guild's next button is tapped.
  closeTree();

  go(guild(), QNBangPaiLayer::kGirlPet);
  tapCaption(text("aifu"));
  skip(0.5);
  picture("girlPet");
  tapCaption(text("changeGirlPet"));
  // The second card, so the choice isn't simply the first one offered.
  tapButton(panel<QNGirlPetSelect>()->getChildByTag(QNGirlPetSelect::kFirstCard + 1));
  picture("board");
  tapCaption(text("shop buy"));
  answer(QNMessageBox::kOk);
  skip(0.5);
  picture("bought");
}

CHAPTER(GuildsTour);

}  // namespace
