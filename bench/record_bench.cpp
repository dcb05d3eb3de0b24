// Records against a plain hash map that holds the same numbers.
#include <benchmark/benchmark.h>

#include <string>
#include <unordered_map>

#include "Records/Record.h"

namespace {

const char* const keys[] = {"PlayerLevel",    "PlayerGold",       "PlayerCombat",  "PlayerTickets",
                            "PlayerMobility", "PlayerCurrentExp", "PlayerNextExp", "PlayerVipLevel"};

std::unordered_map<std::string, double> numbers() {
  std::unordered_map<std::string, double> map;
  for (const char* key : keys) map[key] = 1;
  for (int i = 0; i < 12; ++i) map["Other" + std::to_string(i)] = i;
  return map;
}

Ref<Record> player() {
  auto root = Record::create("PlayerInfo");
  auto base = table({{"m_sPlayerName", "Ann"}, {"m_nPlayerId", 7}, {"m_bHasConsortia", true}});
  for (const char* key : keys) base->set("m_n" + std::string(key), 1);
  root->set("PlayerInfoBase", base);
  return root;
}

Ref<Table> bagItem(int id) {
  return table({{"m_nDataIndex", id},
                {"m_nItemIndexId", id},
                {"m_nItemId", id},
                {"m_sItemName", "Sword"},
                {"m_sItemIcon", "icon.png"},
                {"m_nItemType", 8},
                {"m_nItemSubType", 1},
                {"m_nItemQuality", 3},
                {"m_nItemRank", 2},
                {"m_nItemRankMax", 5},
                {"m_nItemCurLevel", 10},
                {"m_nItemMaxLevel", 50},
                {"m_nItemCombat", 900},
                {"m_nItemCount", 1},
                {"m_bIsUpQuality", true},
                {"m_nItemNeedLevel", 12},
                {"m_sItemBuffString", "{\"attack\":10}"},
                {"m_tItemBuff", table({{"m_tAttrbuteBuff", table()}})}});
}

Ref<Table> bagItems() {
  auto items = make<Table>();
  for (int id = 1; id <= 200; ++id) items->append(bagItem(id));
  return items;
}

void MapRead(benchmark::State& state) {
  auto map = numbers();
  for (size_t i = 0; auto _ : state) benchmark::DoNotOptimize(map.find(keys[i++ % 8])->second);
}
void RecordRead(benchmark::State& state) {
  auto root = player();
  Record* base = root->child("PlayerInfoBase");
  for (size_t i = 0; auto _ : state) benchmark::DoNotOptimize(base->get(keys[i++ % 8]).number());
}
void RecordReadByQuickPath(benchmark::State& state) {
  auto root = player();
  for (size_t i = 0; auto _ : state)
    benchmark::DoNotOptimize(getByQuick(root.get(), "PlayerInfoBase")->get(keys[i++ % 8]).number());
}
void MapWrite(benchmark::State& state) {
  auto map = numbers();
  for (size_t i = 0; auto _ : state) map[keys[i++ % 8]] = 5;
}
void RecordWriteWithStamps(benchmark::State& state) {
  auto root = player();
  Record* base = root->child("PlayerInfoBase");
  for (size_t i = 0; auto _ : state) base->set(keys[i++ % 8], 5);
}
void BagOfPlainItems(benchmark::State& state) {
  auto root = player();
  auto items = bagItems();
  for (auto _ : state) root->set("PlayerPack", table({{"m_tArmPacklist", items}}));
}
void BagOfRecords(benchmark::State& state) {
  auto root = player();
  auto items = bagItems();
  for (auto _ : state) root->set("PlayerPack", table({{"m_tPlayerPacklist", items}}));
}
void BagOfMaps(benchmark::State& state) {
  auto items = bagItems();
  for (auto _ : state) {
    std::vector<std::unordered_map<std::string, Value>> bag;
    for (const auto& [index, item] : *items) {
      auto& copy = bag.emplace_back();
      for (const auto& [field, value] : item.table()) copy.emplace(field.text(), value);
    }
    benchmark::DoNotOptimize(bag);
  }
}

BENCHMARK(MapRead);
BENCHMARK(RecordRead);
BENCHMARK(RecordReadByQuickPath);
BENCHMARK(MapWrite);
BENCHMARK(RecordWriteWithStamps);
BENCHMARK(BagOfMaps);
BENCHMARK(BagOfRecords);
BENCHMARK(BagOfPlainItems);

}  // namespace
