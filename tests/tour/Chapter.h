#pragma once

// The tour: a walk through every screen, as a player would take it, with a picture of each; a file for each feature.
// The pictures go to the folder named by QUEN_TOUR (`./play --tour FOLDER [CHAPTER]`), or beside the test programs.
//
//   class MailTour : public Chapter {};
//   TEST_P(MailTour, ReadsAMail) { enterAdvanced(); …; picture("list"); }
//   CHAPTER(MailTour);

#include <string>

#include "support/game/PlayTest.h"

// Draws a frame and saves it as "Mail.list.phone.png". A screen that shows nothing but one colour is broken.
void tourPicture(const std::string& name);

// Fails the test for each line of the log or of the server that tells of something missing and wasn't expected.
void checkTroubles(const LogBook& log, practice::Script& server);

class Chapter : public PlayTest, public testing::WithParamInterface<engine::Size> {
 protected:
  Chapter() : PlayTest(GetParam()), surface_(GetParam()) {}
  void TearDown() override {
    checkTroubles(log, server);
    PlayTest::TearDown();
  }
  static void picture(const std::string& name) { tourPicture(name); }

 private:
  Surface surface_;
};

inline std::string shapeOf(engine::Size window) {
  return window.width / window.height < 1.5f ? "tablet" : window.width > 1280 ? "large" : "phone";
}

// Every chapter is walked at 16:9 and at 4:3.
#define CHAPTER(Suite)                                                                                   \
  INSTANTIATE_TEST_SUITE_P(On, Suite, testing::Values(engine::Size{1280, 720}, engine::Size{1280, 960}), \
                           [](const auto& window) { return shapeOf(window.param); })
