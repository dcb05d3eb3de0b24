#include "UI/Stages/WndChapterForecast.h"

#include "Protocol/Stages/MapProcess.h"
#include "platform/ui/armature.h"

SCP_METHODS(WndChapterForecast)
SCP_METHODS(CellChapterForecast)

void WndChapterForecast::onOpen() {
  constexpr const char* names[] = {
      "luozhongzhen",      "luokedixiagongchang", "bannuoshi",       "bosaidunshi",
      "donglinshi",        "tiexiangbao",         "ziyougang",       "qianxianzhihuizhongxin",
      "shayingjunshijidi", "tianqintiankongzhan", "waitaikongjiekou"};
  if (m_nSectionId >= 1 && m_nSectionId <= std::ssize(names)) {
    const std::string number = (m_nSectionId < 10 ? "0" : "") + std::to_string(m_nSectionId);
    child<HXUIImage>("imgChapterMap").setFile("pve/ico_pve_" + number + ".png");
    child<HXUIImage>("imgChapterName")
        .setFile("pve/text_map_" + std::string(names[m_nSectionId - 1]) + ".png");
  }
  child<HXArmature>("arm").play(0);
  after(1, [this] { delayShow(); });
}

void WndChapterForecast::delayShow() {
  child<HXArmature>("arm").play(1);
  show("conMid");
  if (const Record* section = MapProcess::getSection(m_nSectionId))
    addRowsOneByOne("tabCon", section->get("SectionOpenFuncList").tableOrNull(),
                    newCell<CellChapterForecast>);
}

void CellChapterForecast::updateUICell() {
  setText("atlasIndex", record().get("OpenFunctionIndex"));
  child<HXUIImage>("img").setFile(record().get("OpenFunctionIcon").textOr(""));
  setText("shadow", record().get("OpenFunctionTitle"));
}
