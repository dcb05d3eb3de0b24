/*
 * Routes the server's messages about stages: chapters and stage lists go straight to MapProcess,
 * while messages with items have their bonus texts unpacked first. Sweep tickets and the tester's
 * flag are stored here.
 */
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"

#include "Global/Scene/Playing.h"
#include "Global/State/GlobalData.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/UiHelper.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "core/registry.h"

namespace Define = ProtocolDefine;
using namespace ProtocolProcessorPOINTS;

namespace {

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "POINTS", {{Define::POINTS_GetChapterListOk, callback<&parse_POINTS_GetChapterListOk>()},
                       {Define::POINTS_GetPointsListOk, callback<&parse_POINTS_GetPointsListOk>()},
                       {Define::POINTS_GetPointsInfoOk, callback<&parse_POINTS_GetPointsInfoOk>()},
                       {Define::POINTS_SendPointsInfoOk, callback<&parse_POINTS_SendPointsInfoOk>()},
                       {Define::POINTS_SendRunChart, callback<&parse_POINTS_SendRunChart>()}});)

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

// Other types of stages are ignored altogether. For normal ones the bonus texts must be unpacked
// first, as setSectionData expects lists.
void ProtocolProcessorPOINTS::parse_POINTS_SendPointsInfoOk(Table& message) {
  if (message["nPointsType"] != MapProcess::POINT_TYPE_NORMAL) return;
  GlobalFunc::dealItemBuffOtherInfo(message);
  MapProcess::setSectionData(message);
}

void ProtocolProcessorPOINTS::parse_POINTS_SendRunChart(const Table& message) {
  // The flag is kept even when no soldier is there to be sped up. A false one sets the scale back
  // to 1, so a running soldier slows down at once.
  GlobalData.m_bQuickGm = message["bIsOpen"].truthy();
  if (OwnSoldier* soldier = Playing::soldier())
    soldier->setSpeedScale(GlobalData.m_bQuickGm ? GlobalFunc::quickGmSpeed : 1);
}
