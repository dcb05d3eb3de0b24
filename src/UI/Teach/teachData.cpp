#include "UI/Teach/teachData.h"

#include <variant>

#include "Global/Save/ServerRows.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/json.h"

namespace {

using Member =
    std::variant<std::string TeachStep::*, double TeachStep::*, int TeachStep::*, bool TeachStep::*>;

const std::map<std::string_view, Member> columns = {
    {"m_sNextStep", &TeachStep::m_sNextStep},
    {"m_nPassSizeX", &TeachStep::m_nPassSizeX},
    {"m_nPassSizeY", &TeachStep::m_nPassSizeY},
    {"m_nPassPositionX", &TeachStep::m_nPassPositionX},
    {"m_nPassPositionY", &TeachStep::m_nPassPositionY},
    {"m_bCircle", &TeachStep::m_bCircle},
    {"m_sGetPosFunc", &TeachStep::m_sGetPosFunc},
    {"m_sBtnName", &TeachStep::m_sBtnName},
    {"m_sElement", &TeachStep::m_sElement},
    {"m_bGoesOnByTap", &TeachStep::m_bGoesOnByTap},
    {"m_sTextTip", &TeachStep::m_sTextTip},
    {"m_bArmature", &TeachStep::m_bArmature},
    {"m_nArmatureScaleX", &TeachStep::m_nArmatureScaleX},
    {"m_nArmatureScaleY", &TeachStep::m_nArmatureScaleY},
    {"m_nArmaturePositionX", &TeachStep::m_nArmaturePositionX},
    {"m_nArmaturePositionY", &TeachStep::m_nArmaturePositionY},
    {"m_bDark", &TeachStep::m_bDark},
    {"m_nType", &TeachStep::m_nType},
    {"m_sMusic", &TeachStep::m_sMusic},
    {"m_nMusicPlayCount", &TeachStep::m_nMusicPlayCount},
    {"m_sSkipFunc", &TeachStep::m_sSkipFunc},
    {"m_bWeak", &TeachStep::m_bWeak},
    {"m_bKeep", &TeachStep::m_bKeep},
};

void takeColumns(const Table& row, TeachStep& step) {
  for (const auto& [key, value] : row) {
    const std::string column = key.toText();
    auto known = columns.find(column);
    if (known != columns.end())
      std::visit([&](auto member) { ServerRows::take(row, column, step.*member); }, known->second);
    else if (column != "m_sStepDesc" && column != "look")
      reportError("teach.json: step " + step.m_sStep + " has an unknown column '" + column + "'");
  }
}

teachData::Steps readSteps() {
  teachData::Steps steps;
  const Value file = parseJson(HXFileUtil::getFileContent("teach.json").value_or(""));
  for (const auto& [name, row] : file.table()) {
    if (name == "looks") continue;
    TeachStep& step = steps[name.toText()];
    step.m_sStep = name.toText();
    if (!row["look"].isNil()) takeColumns(file["looks"][row["look"]].table(), step);
    takeColumns(row.table(), step);
  }
  return steps;
}

}  // namespace

const teachData::Steps& teachData::getTable() {
  static const Steps steps = readSteps();
  return steps;
}
