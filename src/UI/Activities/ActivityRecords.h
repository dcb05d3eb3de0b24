// The activities as the player's record PlayerActivities holds them, and how replies become these records.
// Every list reply replaces them all, so whoever waits for something keeps ids.
#pragma once

#include "Records/Record.h"

namespace ActivityRecords {
/// `ReceiveStatus` of a month card or the meal.
enum ReceiveStatus { notOpened, notCollected, collected };
/// `ReceiveNum` of a row that must be shared before it is claimed. Other rows count their claims there.
enum ShareStatus { notMet = 1, toShare, toClaim, claimed };
/// `SubActivitiesType` of the rows of the shared fortune.
enum FortuneRow { vipTier, vipCount };

/// Gives all activities in the server's order.
Ref<Table> all();
/// These find an activity and one of its rows. They give null for what isn't there.
Record* find(int activityId);
Record* findRow(int activityId, int rowId);
/// Gives the rows of an activity: none until they have been asked for.
Ref<Table> rowsOf(const Record& activity);

void storeList(const Table& reply);
// These store the rows of an activity and set its red dot.
void storeShareVipList(Record& activity, Table& reply);
void storeContent(Record& activity, Table& reply);
void storeRechargeContent(Record& activity, Table& reply);

/// Takes the reply to a row's claim into the row.
void storeClaim(int type, Record& row, Table& reply);
/// Sets the red dots by what the activity's rows still offer.
void updateDots(int activityId);
}  // namespace ActivityRecords
