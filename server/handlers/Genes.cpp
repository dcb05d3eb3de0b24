// Genes. Each star has a map: a row of genes, one for each attribute, and at its end the one by which the
// role evolves to the next star. A role has evolved "nGeneStar" times and made so many "genes" since.
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/Growth.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr int plainGenes = std::size(Bonus::attributes), genesOfMap = plainGenes + 1;

const Table& maps() { return Growth::rules("genes").table(); }
int evolved(const Table& role) { return role["nGeneStar"].integerOr(0); }
int openStar(const Table& role) { return std::min(evolved(role) + 1, maps().length()); }

struct Gene {
  enum Status { Closed = 1, Open, Made };
  int star, place;  // both from 1

  int id() const { return star * 100 + place; }
  const Value& map() const { return maps()[star]; }
  bool evolves() const { return place == genesOfMap; }
  int level() const { return map()["level"].integer() + place - 1; }
  Price price() const { return Price(map()["cost"], evolves() ? 3 : 1); }
  int mainAttribute() const { return evolves() ? 0 : place; }
  std::string icon() const { return "gene/ico_gene" + std::to_string(place) + ".png"; }
  /// The last one gives its bonus with the evolution.
  Value bonus() const {
    if (evolves()) return map()["evolution"];
    const std::string_view attribute = Bonus::attributes[place - 1].key;
    return table({{attribute, map()["genes"][attribute]}});
  }
  Status status(const Table& role) const {
    const int ahead = (star - 1 - evolved(role)) * genesOfMap + place - role["genes"].integerOr(0);
    return ahead <= 0 ? Made : ahead == 1 && star == evolved(role) + 1 ? Open : Closed;
  }
};

Gene geneAsked(const Table& request) {
  const Gene gene{request["nGeneId"].integer() / 100, request["nGeneId"].integer() % 100};
  if (gene.map().isNil() || gene.place < 1 || gene.place > genesOfMap) refuse("没有这个基因");
  return gene;
}

int combatOf(const Table& role) {
  Bonus bonus;
  Growth::addGenes(role, bonus);
  return bonus.combat();
}

std::string nextLook(const Table& role) {
  const Value& map = maps()[evolved(role) + 1];
  return map.isNil() ? "" : Bonus().add(map["evolution"]).looks->get(1).textOr("");
}

/// The row runs in a zigzag: onwards in the directions 1 and 2 in turn, back in those opposite to them.
void addNeighbours(const Gene& gene, Table& row) {
  std::string directions, ids;
  auto add = [&](int direction, int id) {
    directions += (ids.empty() ? "" : "|") + std::to_string(direction);
    ids += (ids.empty() ? "" : "|") + std::to_string(id);
  };
  if (!gene.evolves()) add(1 + gene.place % 2, gene.id() + 1);
  if (gene.place > 1) add(4 + (gene.place - 1) % 2, gene.id() - 1);
  row.set("sGeneDirection", directions);
  row.set("sNextGeneId", ids);
}

Ref<Table> rowOf(const Table& role, const Gene& gene) {
  const Price price = gene.price();
  auto needs = table();
  for (const Value& item : price.items->items())
    needs->append(table({{"nGeneAdvancedId", item["id"]}, {"nGeneAdvancedNum", item["count"]}}));
  auto row = table({{"nGeneId", gene.id()},
                    {"sGeneIcon", gene.icon()},
                    {"nGeneQuality", gene.star},
                    {"nGeneLevel", gene.level()},
                    {"nGeneGold", price.gold},
                    {"nGeneRealGold", price.gold},
                    {"nGeneMainAttribute", gene.mainAttribute()},
                    {"nGeneStatus", gene.status(role)},
                    {"nGeneIsEvolve", gene.evolves() ? 1 : 0},
                    {"nGeneAdvancedCount", needs->length()},
                    {"needs", needs}});
  addNeighbours(gene, *row);
  return row;
}

Ref<Table> geneMap(Visitor& visitor, const Table& request) {
  const Table& role = *visitor.role;
  const Gene first{request["nStar"] == 0 ? openStar(role) : request["nStar"].integer(), 1};
  if (first.map().isNil()) refuse("没有这个基因");
  auto genes = table();
  for (int place = 1; place <= genesOfMap; ++place) genes->append(rowOf(role, {first.star, place}));
  return table({{"nMaxGeneStar", maps().length()},
                {"nPlayerGeneStar", openStar(role)},
                {"sNextAnimationIndexCode", nextLook(role)},
                {"nCurStar", first.star},
                {"sGeneMapName", first.map()["name"]},
                {"sGeneMapNameIcon", "gene/text_gene" + std::to_string(first.star) + ".png"},
                {"nStartGeneId", first.id()},
                {"sStartGeneCoordinate", "160_240"},
                {"nGeneTotalCombat", combatOf(role)},
                {"genes", genes},
                {"itemsMaterial", Bag::materials(role, first.price())}});
}

Ref<Table> geneInfo(Visitor& visitor, const Table& request) {
  const Gene gene = geneAsked(request);
  const Ref<Table> reply = rowOf(*visitor.role, gene);
  for (const char* ofMaps : {"nGeneIsEvolve", "nGeneAdvancedCount", "needs", "sGeneDirection", "sNextGeneId"})
    reply->remove(ofMaps);
  auto needed = table(), materials = Bag::materials(*visitor.role, gene.price());
  for (const Value& item : materials->items()) needed->append(item["needCount"]);
  reply->set("items", materials);
  reply->set("vnGeneAdvancedNum", needed);
  reply->set("nGeneStar", gene.star);
  reply->set("sGeneName", gene.map()["name"].toText() + std::to_string(gene.place));
  reply->set("sGeneEffectDesc", gene.bonus()["remark"]);
  Bonus().add(gene.bonus()).tell(*reply, "Gene");
  return reply;
}

Ref<Table> compound(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Gene gene = geneAsked(request);
  if (gene.status(role) != Gene::Open)
    refuse(gene.status(role) == Gene::Made ? "该基因已合成" : "该基因还未激活");
  Roles::checkLevel(role, gene.level());
  Bag::pay(role, gene.price());
  role.set("genes", gene.place);
  Roles::tell(visitor);
  return table(
      {{"nTotalCombat", combatOf(role)}, {"bIsTop", gene.evolves() && gene.star == maps().length()}});
}

Ref<Table> evolve(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  if (role["genes"] != genesOfMap) refuse("合成全部基因后才能进化");
  role.set("nGeneStar", evolved(role) + 1);
  role.remove("genes");
  Roles::tell(visitor);
  return table({{"bIsTop", evolved(role) == maps().length()}, {"sNextAnimationIndexCode", nextLook(role)}});
}

const Answers answers = {{PLAYER_GetGeneList, geneMap},
                         {PLAYER_GetGeneInfo, geneInfo},
                         {PLAYER_CompoundGene, compound},
                         {PLAYER_EvolveGene, evolve}};

}  // namespace

void Growth::addGenes(const Table& role, Bonus& bonus) {
  for (int star = 1; star <= maps().length(); ++star)
    for (int place = 1; place <= genesOfMap; ++place)
      if (const Gene gene{star, place};
          gene.evolves() ? star <= evolved(role) : gene.status(role) == Gene::Made)
        bonus.add(gene.bonus());
}

void Growth::setVeteranGenes(Table& role) {
  for (int star = 1; star <= maps().length(); ++star)
    if (Gene{star, genesOfMap}.level() < role["nPlayerLevel"].integer()) role.set("nGeneStar", star);
}
