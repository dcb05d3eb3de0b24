// Messages of the server about chapters and stages, and the chest that a stage gives once for three stars.
#pragma once

#include "core/callback.h"

namespace ProtocolProcessorPOINTS {
void parse_POINTS_GetChapterListOk(const Table& reply);
void parse_POINTS_GetPointsListOk(const Table& reply);
/// Takes up what the details of any stage bring: the sweep tickets, and the bonus texts of items.
void parse_POINTS_GetPointsInfoOk(Table& reply);
void parse_POINTS_SendPointsInfoOk(Table& message);
/// Takes up whether the account is a tester's, who also runs faster.
void parse_POINTS_SendRunChart(const Table& message);

/// Shows what is in the chest of a stage and lets the player claim it. When the stage's record says
/// that he has, claimed({nSectionId, nPointsId}) is called.
void getRewardInfo(const Callback& claimed, const Value& sectionId, const Value& pointId);
}  // namespace ProtocolProcessorPOINTS
