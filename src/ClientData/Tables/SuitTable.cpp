/*
 * Converts the server's rows of equipment suits into a table keyed by suit id and keeps it as a
 * record in GlobalData.m_tEquipSuitList. The table saved on the device is the converted one with
 * its update time beside it, so reading the copy back skips the conversion and only wraps the
 * table in a record again.
 */
#include "ClientData/Tables/SuitTable.h"

#include "Global/Save/SaveFile.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "core/error.h"

namespace {

// The lists effectId, neetCount and effectRemark run in parallel: effects {501, 502} with counts
// {2, 4} make buff 501 need 2 and buff 502 need 4. The last two lists may be absent, which leaves
// those members nil, while a missing effectId or part is an error.
Ref<Table> suitOf(const Table& row) {
  const Table &effects = row["effectId"].table(), &parts = row["part"].table();
  const Table *counts = row["neetCount"].tableOrNull(), *remarks = row["effectRemark"].tableOrNull();
  auto buffs = make<Table>(), partList = make<Table>();
  for (int i = 1; i <= effects.length(); ++i)
    buffs->append(table({{"m_nBuffId", effects[i]},
                         {"m_nNeedCount", counts ? counts->get(i) : nil},
                         {"m_sBuffDesc", remarks ? remarks->get(i) : nil}}));
  for (const Value& part : parts.items()) partList->append(table({{"m_nSuitPartId", part}}));
  return table({{"m_nSuitId", row["suitId"].number()},
                {"m_sSuitName", row["suitName"]},
                {"m_nStarLevel", row["starLevel"]},
                {"m_tSpecilBuff", buffs},
                {"m_tEquipSuitPartList", partList}});
}

}  // namespace

void PlayerProcess::updateSuitInfo(const Value& rows, const std::string& updateTime) {
  auto suits = make<Table>();
  for (const Value& row : ServerRows::check(rows).items()) {
    Ref<Table> suit = suitOf(row.table());
    // Of two rows with the same id the later one stays.
    suits->set(suit->get("m_nSuitId"), suit);
  }
  Ref<Table> all = table({{"m_sUpdateTime", updateTime}, {"m_tSuitData", suits}});
  // Shared state is first touched here, after the last row has been converted, so a row that
  // raises leaves the old suits in force.
  GlobalData.m_tEquipSuitList = Record::create("EquipSuitAll", all);
  GlobalFunc::writeFile(all, "EquipSuitListFile");
}

std::optional<std::string> PlayerProcess::_readEquipSuitListFile() {
  // Cleared first, so that no suits from before remain when there is no copy to take up.
  GlobalData.m_tEquipSuitList = nullptr;
  return ServerRows::readCopy("EquipSuitListFile", "m_sUpdateTime", [](const Ref<Table>& copy) {
    GlobalData.m_tEquipSuitList = Record::create("EquipSuitAll", copy);
  });
}
