// The player's way through the campaign: chapters with their stages, up to the one that he has reached. The
// server knows it, the records MapSectionData hold it, and the device keeps a copy of each chapter.
//   After the login the list of chapters comes. Where a copy is missing or behind, all stages that he has
//   reached come, too, and what there is to know of the current one. They are asked for anew when the map of
//   chapters opens, and each stage when its window opens. The server tells of the one that a victory opens.
#pragma once

#include <optional>

#include "Protocol/Stages/MapCache.h"
#include "Records/Record.h"

namespace MapProcess {
constexpr int POINT_TYPE_NORMAL = 1, POINT_TYPE_ELITE = 2;
constexpr int POINT_STAR_DEFEINE = 3;  // all stars of a stage

// These find a chapter and a stage. They give null when the player hasn't got there.
Record* getSection(const Value& sectionId);
Record* getPoint(const Value& sectionId, const Value& pointId);

// Requests.
void _requestGetSectionList();
void _requestGetAllPointsProcess();
/// Asks what there is to know of one stage, for its window and its record.
void requestGetPointsInfo(const Value& sectionId, const Value& pointId);

// These take what the replies bring. Packed bonus texts of items must have been made lists before.
void processGetChapterListOk(const Table& reply);
void processGetPointsListOk(const Table& reply);
/// Adds the stage that a victory has opened.
void setSectionData(const Table& message);
/// Takes up what a victory changes: the stage's stars, the stamina and the player's progress.
void setSectionDataPassPoint(const Table& reply, const Value& sectionId, const Value& pointId);

/// Catches up with the server after a lost connection: the player may have got further on another device.
void reconnectChkNewestPointData(const Table& role);

/// The friends who may help in a stage, kept while the map of chapters is open.
struct FriendHelp {
  Ref<Table> m_tFriendListData;
  std::optional<int> m_nFriendUseNum, m_nFriendMaxNum;
};
FriendHelp& friendHelp();
/// Forgets the friends who may help, so that they are asked for anew. A window that shows them goes on with
/// their numbers.
void release();
}  // namespace MapProcess
