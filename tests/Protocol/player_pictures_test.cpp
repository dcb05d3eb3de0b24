#include "Protocol/Player/PlayerPictures.h"

#include <gtest/gtest.h>

#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Records/Record.h"
#include "platform/net/http.h"
#include "platform/ui/director.h"
#include "platform/ui/widgets.h"

namespace {
using namespace PlayerProcess;

constexpr const char *boy = "common/other/bg_headicon_boy_110.png",
                     *girl = "common/other/bg_headicon_girl_110.png";

class PlayerPicturesTest : public testing::Test {
 protected:
  PlayerPicturesTest() {
    GlobalData.m_tPlayerInfo =
        Record::create("PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_nPlayerSex", 1}})}}));
    NetGlobalData.m_tThirdAuthorizeInfo = table({{"thirdChannel", 1001}, {"iconURL", "http://own"}});
    HttpTask::setScript(callback([this](std::string_view address) -> Value {
      asked = address;
      return address == "http://gone" ? nil : Value("picture");
    }));
  }
  std::string shown() const {
    for (int i = 0; i < 3; ++i) Director::frame(0.02);
    return image->getFile();
  }
  Ref<HXUIImage> image = HXUIImage::create();
  std::string asked;
};

TEST_F(PlayerPicturesTest, HeadsAreTheUsualOnesOrThoseOfTheChannel) {
  setPlayerIcon(*image, *table({{"nPlayerSex", 0}}));
  EXPECT_EQ(shown(), boy);
  setPlayerIcon(*image, *table({{"nPlayerSex", 1}}));
  EXPECT_EQ(shown(), girl);
  const auto friendsHead = table({{"nLoginType", 2}, {"sPlayerIco", "http://friend"}, {"nPlayerId", 7}});
  setPlayerIcon(*image, *friendsHead);
  EXPECT_EQ(shown(), "7.png");
  setPlayerIcon(*image, *friendsHead, true);
  EXPECT_EQ(shown(), "UserIcon.png");
  EXPECT_EQ(asked, "http://own");

  setPlayerIconOther(*image, *table({{"sPlayerIco", ""}, {"nPlayerSex", 0}}));
  EXPECT_EQ(shown(), boy);
  setPlayerIconOther(*image, *table({{"sPlayerIco", "http://gone"}, {"nPlayerId", 8}}));
  EXPECT_EQ(shown(), boy);
  setPlayerIconSelf(*image);
  EXPECT_EQ(shown(), girl);
  NetGlobalData.m_tThirdAuthorizeInfo->set("thirdChannel", 5);
  setPlayerIconSelf(*image);
  EXPECT_EQ(shown(), "UserIcon.png");
  NetGlobalData.m_tThirdAuthorizeInfo->set("iconURL", "http://gone");
  setPlayerIconSelf(*image);
  EXPECT_EQ(shown(), girl);
}

TEST_F(PlayerPicturesTest, BadgesAndFiguresHaveTheirFiles) {
  EXPECT_EQ(getVipImg(0, true), "icon/ico_vip_gray.png");
  EXPECT_EQ(getVipImg(3), "icon/ico_vip0.png");
  EXPECT_EQ(getVipImg(3, true), "icon/ico_vip3.png");
  EXPECT_EQ(getHalfBodyImg(), "npc/halfbody_girl001.png");
  EXPECT_EQ(getHalfBodyImg(0, Figure::Whole), "arena/fullbody_boy.png");
}
}  // namespace
