#include "UI/Growth/WndGene.h"

#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

OFFER_GROWTH(WndGene, onOpenWnd, updateWndStuff)

enum Status { Closed = 1, Open, Made };
constexpr int presentStar = 0;

Value ownedOf(const Value& materialId) {
  const Value& materials = playerRecord("PlayerGenes").get("MaterialList");
  return materials.isTable() && materials[materialId].isTable() ? materials[materialId]["m_nItemCount"] : nil;
}

/// Whether nothing but gold may be lacking.
bool canBeMade(const Value& gene) {
  return gene["m_nItemNeedLevel"].integerOr(0) <= ThePlayer::level() &&
         std::ranges::all_of(gene["m_tMaterialList"].table().items(), [](const Value& material) {
           return ownedOf(material["m_nItemIndexId"]).numberOr(0) >= material["m_nItemCountHope"].numberOr(0);
         });
}

Cost costOfGene(Table& reply) {
  Cost cost{reply["nGeneRealGold"].integer(), table(), reply["nGeneLevel"].integer()};
  GlobalFunc::dealItemBuffOtherInfo(reply);
  for (const Ref<Table> items = PlayerProcess::formatItemList(reply); const Value& item : items->items())
    cost.materials->append(asMaterial(item, ownedOf(item["m_nItemId"]), item["m_nItemCountHope"]));
  return cost;
}
}  // namespace

SCP_METHODS(WndGene)

void WndGene::onOpenWnd() {
  if (!isExist()) open();
}

void WndGene::onOpen() {
  regOne<&WndGene::parse_PLAYER_GetGeneListOk>(PLAYER_GetGeneListOk);
  regOne<&WndGene::parse_PLAYER_GetGeneInfoOk>(PLAYER_GetGeneInfoOk);
  regOne<&WndGene::parse_PLAYER_CompoundGeneOk>(PLAYER_CompoundGeneOk);
  regChanges({PLAYER_EvolveGeneOk});
  GrowthWindow::onOpen();
}

void WndGene::requestChoices() { send(PLAYER_GetGeneList, {{"nStar", presentStar}}); }

void WndGene::parse_PLAYER_GetGeneListOk(const Table& reply) {
  const Ref<Table> genes = PlayerProcess::formatGeneData(reply);
  playerRecord("PlayerInfo").set("PlayerGenes", genes);
  const Value& nodes = genes->get("m_tGenesPartList")[reply["nCurStar"]]["m_tGenesNodeList"];
  m_map = {.item = shownAs(reply["sGeneMapName"], "growth/ico_genes.png", reply["nCurStar"]),
           .stage = LangMgr::format("GROWTH_GENESTAR", reply["nCurStar"], reply["nMaxGeneStar"]),
           .description = LangMgr::format("GROWTH_GENECOMBAT", reply["nGeneTotalCombat"])};
  m_evolving = nil;
  std::vector<Choice> choices;
  for (const Value& id : reply["vnGeneId"].table().items()) {
    const Value &node = nodes[id], &status = node["m_nGeneStatus"];
    if (node["m_bIsEndGenes"].truthy() && status == Made && reply["sNextAnimationIndexCode"] != "")
      m_evolving = id;
    const std::string name = reply["sGeneMapName"].toText() + std::to_string(choices.size() + 1);
    const bool isNext = status == Open || id == m_evolving;
    const bool isReady = id == m_evolving || (status == Open && canBeMade(node));
    choices.push_back({id, shownAs(name, node["m_sItemIcon"], node["m_nItemQuality"]),
                       LangMgr::format("GROWTH_OPENSAT", node["m_nItemNeedLevel"]),
                       isReady          ? LangMgr::get("GROWTH_READY")
                       : status == Made ? LangMgr::get("GROWTH_MADE")
                                        : "",
                       isNext});
  }
  showChoices(std::move(choices));
}

void WndGene::offerChosen() { send(PLAYER_GetGeneInfo, {{"nGeneId", m_chosen}}); }

void WndGene::parse_PLAYER_GetGeneInfoOk(Table& reply) {
  const Value id = reply["nGeneId"], status = reply["nGeneStatus"];
  Offer offer{.now = m_map,
              .next = Card{.item = shownAs(reply["sGeneName"], reply["sGeneIcon"], reply["nGeneQuality"]),
                           .stage = status == Made ? LangMgr::get("GROWTH_MADE") : "",
                           .attributes = attributesIn(reply, "Gene"),
                           .description = reply["sGeneEffectDesc"].toText()}};
  if (id == m_evolving) offer.buttons = {{"GROWTH_EVOLVE", [this] { send(PLAYER_EvolveGene); }}};
  if (status == Closed) offer.obstacle = LangMgr::get("GROWTH_GENECLOSED");
  if (status != Made) {
    offer.cost = costOfGene(reply);
    offer.buttons = {{"GROWTH_MERGE", [this, id] { send(PLAYER_CompoundGene, {{"nGeneId", id}}); }}};
  }
  showOffer(std::move(offer));
}

/// The choice moves on to the next gene.
void WndGene::parse_PLAYER_CompoundGeneOk() {
  m_chosen = nil;
  onChanged();
}
