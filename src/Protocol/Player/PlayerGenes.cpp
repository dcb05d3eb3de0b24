/*
 * Rebuilds the server's gene message, a set of parallel arrays that count from 1, as nested
 * tables. Each gene becomes a node with its neighbours and materials, the nodes form one part, and
 * the part stands beside the player's own materials in the result. nodesOf does most of the work
 * and has to go through the genes in message order, because their materials are told apart by
 * counting alone.
 */
#include <algorithm>
#include <string>

#include "Global/Text/Text.h"
#include "Protocol/Player/PlayerProcess.h"

namespace {

// A missing text leaves its place empty, so positions still match between joined texts: three
// texts without the second give "a||c".
Value joined(const Table& texts, int count) {
  std::string all;
  for (int i = 1; i <= count; ++i) all += (i > 1 ? "|" : "") + texts[i].textOr("");
  return all;
}

/// "2|5" and "14|17": gene 14 is the neighbour in direction 2, gene 17 that in direction 5.
void addNeighbours(Table& node, const Value& directions, const Value& genes) {
  const auto direction = Util::Split(directions.textOr(""), "|"), gene = Util::Split(genes.textOr(""), "|");
  // The shorter list sets the number of pairs, and directions outside 1 to 6 are passed over.
  for (size_t k = 0; k < std::min(direction.size(), gene.size()); ++k)
    if (const int to = Value(direction[k]).toNumber().integerOr(0); to >= 1 && to <= 6)
      node.set("m_nNextNodeId" + std::to_string(to), Value(gene[k]).toNumber());
}

/// "x_y", of the node from which the others are placed.
void addPlace(Table& node, const Value& place) {
  const auto parts = Util::Split(place.textOr(""), "_");
  // Anything but two parts leaves the node without a position; "120_-40" gives 120 and -40.
  if (parts.size() != 2) return;
  node.set("m_nNodePosX", Value(parts[0]).toNumber());
  node.set("m_nNodePosY", Value(parts[1]).toNumber());
}

Ref<Table> nodeOf(const Table& message, int i) {
  return table({{"m_nItemIndexId", message["vnGeneId"][i]},
                {"m_sItemIcon", message["vsGeneIcon"][i]},
                {"m_nGeneStatus", message["vnGeneStatus"][i]},
                {"m_nSpandGold", message["vnGeneGold"][i]},
                {"m_nDiscountCost", message["vnGeneRealGold"][i]},
                {"m_nItemNeedLevel", message["vnGeneLevel"][i]},
                {"m_nItemQuality", message["vnGeneQuality"][i]},
                {"m_bIsEndGenes", message["vnGeneIsEvolve"][i] == 1},
                {"m_nItemSpecType", message["vnGeneMainAttribute"][i]}});
}

/// The materials of all nodes lie in one run, node after node.
Ref<Table> nodesOf(const Table& message) {
  const Table &ids = message["vnGeneAdvancedId"].table(), &amounts = message["vnGeneAdvancedNum"].table();
  auto nodes = make<Table>();
  // Runs on across all nodes: with counts 2 and 1 the first node takes materials 1 and 2, the
  // second takes 3.
  int next = 1;
  for (int i = 1; i <= message["vnGeneId"].table().length(); ++i) {
    Ref<Table> node = nodeOf(message, i);
    const Value& id = message["vnGeneId"][i];
    // Just the start node gets coordinates; the others are found through the directions of their
    // neighbours.
    if (id == message["nStartGeneId"]) addPlace(*node, message["sStartGeneCoordinate"]);
    addNeighbours(*node, message["vsGeneDirection"][i], message["vsNextGeneId"][i]);
    auto materials = make<Table>();
    // Cuts the count down to what is left of the run: with 3 ids and `next` at 3, a count of 2
    // becomes 1.
    const int count = std::min(message["vnGeneAdvancedCount"][i].integerOr(0), ids.length() - next + 1);
    for (const int end = next + count; next < end; ++next)
      materials->append(table({{"m_nItemIndexId", ids[next]}, {"m_nItemCountHope", amounts[next]}}));
    node->set("m_tMaterialList", materials);
    // The key is the gene id, not the place in the message, as m_nNextNodeId fields name genes by
    // id.
    nodes->set(id, node);
  }
  return nodes;
}

}  // namespace

Ref<Table> PlayerProcess::formatGeneData(const Table& message) {
  // This one length is used for all three joined texts, which keeps their places in step.
  const int skills = message["vsUnlockSkillName"].table().length();
  auto part = table({{"m_nGenesPartId", message["nCurStar"]},
                     {"m_nGenesPartBeginId", message["nStartGeneId"]},
                     {"m_sGenesPartName", message["sGeneMapNameIcon"]},
                     {"m_sUnlockSkillName", joined(message["vsWorldIcon"].table(), skills)},
                     {"m_sUnlockSkillIcon", joined(message["vsUnlockSkillIcon"].table(), skills)},
                     {"m_sUnlockSkillRemark", joined(message["vsUnlockSkillRemark"].table(), skills)},
                     {"m_tGenesNodeList", nodesOf(message)}});
  auto owned = make<Table>();
  for (int i = 1; i <= message["vnMaterialId"].table().length(); ++i) {
    const Value& id = message["vnMaterialId"][i];
    // Keyed by material id, so the amount owned can be looked up for an entry of a node's
    // m_tMaterialList.
    owned->set(id, table({{"m_nItemIndexId", id}, {"m_nItemCount", message["vnMaterialCount"][i]}}));
  }
  auto parts = make<Table>();
  // The list is keyed by star and holds the single part that this message describes.
  parts->set(message["nCurStar"], part);
  return table({{"m_nGeneTotalCombat", message["nGeneTotalCombat"]},
                {"m_tGenesPartList", parts},
                {"m_tMaterialList", owned}});
}
