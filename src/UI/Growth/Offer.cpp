#include "UI/Growth/Offer.h"

#include "Global/Save/ServerRows.h"
#include "Global/Text/LangMgr.h"

Cost::Cost(int gold, Ref<Table> materials, int level)
    : gold(gold), materials(std::move(materials)), level(level) {}
Cost::~Cost() = default;

Ref<Table> shownAs(const Value& name, const Value& icon, const Value& quality) {
  return table({{"m_sItemName", name}, {"m_sItemIcon", icon}, {"m_nItemQuality", quality}});
}

Ref<Table> asMaterial(const Value& item, const Value& owned, const Value& needed) {
  const Ref<Table> material = shownAs(item["m_sItemName"], item["m_sItemIcon"], item["m_nItemQuality"]);
  material->set("m_nItemId", item["m_sItemName"]);  // tells it from the cost's other materials
  material->set("m_nItemCount", owned.integerOr(0));
  material->set("m_nItemCountHope", needed);
  return material;
}

Cost costIn(const Table& reply) {
  return {reply["nSpandGold"].integer(),
          ServerRows::fromLists(reply, {{"vnMitemId", "m_nItemId"},
                                        {"vsMitemName", "m_sItemName"},
                                        {"vsMitemIcon", "m_sItemIcon"},
                                        {"vnMitemQuality", "m_nItemQuality"},
                                        {"vnMitemCount", "m_nItemCount"},
                                        {"vnMitemNeedCount", "m_nItemCountHope"}})};
}

Ref<Table> attributesIn(const Table& reply, const std::string& prefix) {
  auto attributes = table();
  for (const std::string name : {"Attack", "Defense", "Hp", "Crit", "Accurate"})
    attributes->set("m_n" + name, reply["n" + prefix + name]);
  return attributes;
}

std::string stageText(const Value& level, const Value& stars) {
  return LangMgr::format(stars.isNil() ? "GROWTH_LEVEL" : "GROWTH_LEVELSTARS", level, stars);
}
