#include "Protocol/Stages/ProtocolProcessorPOINTS.h"

#include "Global/Scene/Playing.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/UiHelper.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "core/error.h"
#include "core/registry.h"

namespace Define = ProtocolDefine;
using namespace ProtocolProcessorPOINTS;

namespace {

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "POINTS", {{Define::POINTS_GetChapterListOk, callback<&parse_POINTS_GetChapterListOk>()},
                       {Define::POINTS_GetPointsListOk, callback<&parse_POINTS_GetPointsListOk>()},
                       {Define::POINTS_GetPointsInfoOk, callback<&parse_POINTS_GetPointsInfoOk>()},
                       {Define::POINTS_SendPointsInfoOk, callback<&parse_POINTS_SendPointsInfoOk>()},
                       {Define::POINTS_GetChapterInfoOk, callback<&parse_POINTS_GetChapterInfoOk>()},
                       {Define::POINTS_SendRunChart, callback<&parse_POINTS_SendRunChart>()}});)

/// A town whose map has been asked for again and hasn't come yet.
struct AskedAgain {
  Value town;
};

/// The server thinks that this town's map is here, but it is lost. It sends one when no old map is named.
void askAgain(const Value& town) {
  Value& askedAgain = loginPart<AskedAgain>().town;
  check(std::exchange(askedAgain, nil) != town, "the server has no map of the town " + town.toText());
  askedAgain = town;
  ProtocolProcessorCommon::send_ProtocolProcessor(
      Define::POINTS_GetChapterInfo,
      table({{"nChapterId", town}, {"sUpdateTime", MapProcess::_getCurTime()}}));
}

}  // namespace

void ProtocolProcessorPOINTS::parse_POINTS_GetChapterListOk(const Table& reply) {
  MapProcess::processGetChapterListOk(reply);
}

void ProtocolProcessorPOINTS::parse_POINTS_GetPointsListOk(const Table& reply) {
  MapProcess::processGetPointsListOk(reply);
}

void ProtocolProcessorPOINTS::parse_POINTS_GetPointsInfoOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  playerRecord("PlayerInfo").setIn("PlayerInfoBaseExtend", "RaidsVolume", reply["nRaidsVolume"]);
}

void ProtocolProcessorPOINTS::parse_POINTS_SendPointsInfoOk(Table& message) {
  if (message["nPointsType"] != MapProcess::POINT_TYPE_NORMAL) return;
  GlobalFunc::dealItemBuffOtherInfo(message);
  MapProcess::setSectionData(message);
}

void ProtocolProcessorPOINTS::parse_POINTS_GetChapterInfoOk(const Table& reply) {
  const Value& town = reply["nChapterId"];
  const Value map = MapProcess::mapOfReply(reply, "vbyChapterData", "Section" + town.toText(), town,
                                           BattleMode::BT_MODE_NORMAL);
  if (map.isNil()) return askAgain(town);
  loginPart<AskedAgain>() = {};
  GlobalData.m_tSceneList[town.integer()] = true;
  GlobalFunc::takeTownMap(map);
}

void ProtocolProcessorPOINTS::parse_POINTS_SendRunChart(const Table& message) {
  GlobalData.m_bQuickGm = message["bIsOpen"].truthy();
  if (OwnSoldier* soldier = Playing::soldier())
    soldier->setSpeedScale(GlobalData.m_bQuickGm ? GlobalFunc::quickGmSpeed : 1);
}
