#include "Protocol/Player/PlayerPictures.h"

#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Records/Record.h"
#include "SDK/ThridSwitch.h"
#include "core/error.h"
#include "platform/net/http.h"
#include "platform/ui/widgets.h"

namespace {
constexpr int ownAccount = 1, channelAccount = 2;  // nLoginType

bool isMan(const Value& sex) { return sex == GlobalDefine::RoleSex::MALE; }
Value ownSex() { return playerRecord("PlayerInfoBase").get("PlayerSex"); }

void showUsual(HXUIImage& image, const Value& sex) {
  image.setFile(isMan(sex) ? "common/other/bg_headicon_boy_110.png"
                           : "common/other/bg_headicon_girl_110.png");
}

/// The image may be gone by the time the picture is there.
void load(HXUIImage& image, std::string_view address, std::string_view file) {
  HttpTask::download(address, file, callback(&image, [&image, file = std::string(file)](bool failed) {
                       if (!failed) image.setFile(file);
                     }));
}

/// Shows the usual head until the account's own picture is there.
void loadOwn(HXUIImage& image) {
  showUsual(image, ownSex());
  const Ref<Table>& account = NetGlobalData.m_tThirdAuthorizeInfo;
  if (account) load(image, account->get("iconURL").textOr(""), ThridSwitch::userIcon);
}
}  // namespace

void PlayerProcess::setPlayerIcon(HXUIImage& image, const Table& head, bool self) {
  const int type = head["nLoginType"].integerOr(ownAccount);
  if (type == ownAccount) return showUsual(image, head["nPlayerSex"]);
  if (type != channelAccount) return;
  if (self) return loadOwn(image);
  load(image, head["sPlayerIco"].text(), std::to_string(head["nPlayerId"].integer()) + ".png");
}

void PlayerProcess::setPlayerIconOther(HXUIImage& image, const Table& head) {
  if (head["sPlayerIco"].text().empty()) return showUsual(image, head["nPlayerSex"]);
  load(image, head["sPlayerIco"].text(), std::to_string(head["nPlayerId"].integer()) + ".png");
}

void PlayerProcess::setPlayerIconSelf(HXUIImage& image) {
  const Ref<Table>& account = NetGlobalData.m_tThirdAuthorizeInfo;
  const bool isOwn =
      !account || account->get("thirdChannel").toNumber() == GlobalDefine::ThirdChannelType::JUX;
  if (isOwn)
    setArenaIconSelf(image);
  else
    loadOwn(image);
}

void PlayerProcess::setArenaIconSelf(HXUIImage& image) { showUsual(image, ownSex()); }

std::string PlayerProcess::getVipImg(int level, bool showLevel) {
  if (level == 0) return "icon/ico_vip_gray.png";
  return "icon/ico_vip" + std::to_string(showLevel ? level : 0) + ".png";
}

std::string PlayerProcess::getHalfBodyImg(std::optional<int> sex, Figure figure) {
  const bool man = isMan(sex ? Value(*sex) : ownSex());
  if (figure == Figure::Half) return man ? "npc/halfbody_boy001.png" : "npc/halfbody_girl001.png";
  return man ? "arena/fullbody_boy.png" : "arena/fullbody_girl.png";
}
