// What the practice server gives when nobody can be told to come back later.
#include <gtest/gtest.h>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/handlers/Mail.h"

using namespace practice;

namespace {

// Fills a bag of two cells through `giveWhatFits` and checks that an award without room goes to
// the mailbox while the rest of the same call is still given.
TEST(Awards, WhatFindsNoRoomComesByMail) {
  constexpr uint32_t kSword = 10131, kPill = 2001, kIron = 2101;
  World world;
  world.roles.playing = addAdvancedRole(world);
  world.things().bag.clear();
  openCells(world.things().bag, 2);
  const std::vector<Mail>& mails = world.ofRole<Mailbox>().mails;
  const uint32_t copper = world.role().copper();

  Reply reply;
  giveWhatFits(world, reply, {{Award::kProps, kPill, 2}});
  EXPECT_TRUE(mails.empty());

  // Two pills already lie in cell 0 and the third joins them. The sword takes cell 1, so the iron
  // finds none, and copper needs none: three of four are given.
  const Awards given = giveWhatFits(
      world, reply,
      {{Award::kEquip, kSword, 1}, {Award::kProps, kIron, 3}, {Award::kCopper, 0, 50}, {Award::kProps, kPill, 1}});
  EXPECT_EQ(given.size(), 3u);
  EXPECT_EQ(world.role().copper(), copper + 50);
  EXPECT_EQ(world.things().bag[0].itemnum(), 3u);
  EXPECT_EQ(world.things().bag[1].item().equip().confid(), kSword);
  ASSERT_EQ(mails.size(), 1u);
  ASSERT_EQ(mails[0].attachments.size(), 1u);
  EXPECT_EQ(mails[0].attachments[0].id, kIron);
  EXPECT_EQ(mails[0].attachments[0].count, 3u);
}

}  // namespace
