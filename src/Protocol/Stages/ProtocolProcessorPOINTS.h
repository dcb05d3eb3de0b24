// Messages of the server about chapters and stages, and the chest that a stage gives once for three stars.
#pragma once

#include "core/callback.h"

namespace ProtocolProcessorPOINTS {
void parse_POINTS_GetChapterListOk(const Table& reply);
void parse_POINTS_GetPointsListOk(const Table& reply);
/// What all details of stages tell alike.
void parse_POINTS_GetPointsInfoOk(Table& reply);
void parse_POINTS_SendPointsInfoOk(Table& message);
/// The map of a town, which is then entered.
void parse_POINTS_GetChapterInfoOk(const Table& reply);
/// Testers run faster.
void parse_POINTS_SendRunChart(const Table& message);

/// Shows what is in the chest of a stage and lets the player claim it. When the stage's record says
/// that he has, claimed({nSectionId, nPointsId}) is called.
void getRewardInfo(const Callback& claimed, const Value& sectionId, const Value& pointId);
}  // namespace ProtocolProcessorPOINTS
