#include "platform/ui/images.h"

#include <gtest/gtest.h>

#include "platform/ui/screeneffects.h"
#include "tests/support/files.h"

namespace {
using namespace std::string_literals;
const std::string png = "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\1\x02\0\0\0\x14\x08\6\0\0\0"s;
/// An application segment of 4 bytes before the frame segment.
const std::string jpg = "\xff\xd8\xff\xe0\0\4ab\xff\xc2\0\x11\x08\0\x30\0\x40\3"s;
}  // namespace

TEST(Images, SizesStandInTheHeaders) {
  putFile("a.png", png);
  putFile("b.jpg", jpg);
  EXPECT_EQ(imageSize("a.png"), (Size{258, 20}));
  EXPECT_EQ(imageSize("b.jpg,a.png"), (Size{64, 48}));
}

TEST(Images, DamagedAndMissingOnesHaveThePlaceholdersSize) {
  putFile("cut.png", png.substr(0, 20));
  putFile("cut.jpg", jpg.substr(0, 14));
  putFile("empty.png", "");
  for (const char* name : {"cut.png", "cut.jpg", "empty.png", "none.png", "", "../../a.png"})
    EXPECT_EQ(imageSize(name), std::nullopt) << name;
  putFile("fail.png", png);
  setFailImage("fail.png");
  EXPECT_EQ(shownImageSize("none.png"), (Size{258, 20}));
}

TEST(Images, APictureThatIsNotDrawnYetHasItsFutureSizeAndGivesWayToAFile) {
  EXPECT_EQ(imageSize("battle/yingzi.png"), (Size{80, 30}));
  EXPECT_EQ(pictureSketch("common/text/button/text_btn_goumai.png")->words, "购买");
  putFile("yingzi.png", png);
  EXPECT_EQ(imageSize("yingzi.png"), (Size{258, 20}));
}

TEST(ImagePreLoader, CountsMissingPicturesAsLoadedAndEndsWithoutAny) {
  EXPECT_TRUE(ImagePreLoader::getIsAllImageLoadFinish().finished);
  EXPECT_EQ(ImagePreLoader::getIsAllImageLoadFinish().loaded, 1);
  ImagePreLoader::addAllImageFile("scene", std::vector<std::string>(120, "none.png"));
  ImagePreLoader::addAllImageFile("normal", {});
  double before = 0;
  int polls = 1;
  for (auto now = ImagePreLoader::getIsAllImageLoadFinish(); !now.finished; ++polls) {
    EXPECT_GT(now.loaded, before);
    before = now.loaded;
    now = ImagePreLoader::getIsAllImageLoadFinish();
  }
  EXPECT_GT(polls, 1);
  ImagePreLoader::addAllImageFile("normal", std::vector<std::string>(120, "none.png"));
  ImagePreLoader::releaseAll("normal");
  EXPECT_TRUE(ImagePreLoader::getIsAllImageLoadFinish().finished);
}

TEST(Effects, StayOffUnlessAScriptOffersTheSprite) {
  EXPECT_FALSE(CEffectSprite::create());
  Bridge::answer("CEffectSprite", "create", true);
  auto sprite = CEffectSprite::create();
  ASSERT_TRUE(sprite);
  sprite->tell("putRippleXY", 0.5, 0.6, 2.5, 0.4, 0.07, 0.008, 1);
  EXPECT_EQ(Bridge::lastCall("CEffectSprite", "putRippleXY")->args->length(), 7);
}
