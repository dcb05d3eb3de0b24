// Reading a level file, and looking up a member by name: ours beside what others offer.
#include <benchmark/benchmark.h>
#include <rapidjson/document.h>

#include <string>
#include <unordered_map>

#include "core/random.h"
#include "core/value.h"
#include "platform/io/json.h"

namespace {
/// About 1 MB of map objects: the same names in each, numbers and short texts.
const std::string& levelFile() {
  static const std::string text = [] {
    Random::seed(1);
    auto objects = make<Table>();
    for (int i = 0; i < 7200; ++i) {
      objects->append(table({{"objectId", i},
                             {"templateId", Random::whole(1, 240)},
                             {"positionX", Random::whole(0, 96000) / 10.0},
                             {"positionY", Random::whole(0, 6400) / 10.0},
                             {"faceLeft", Random::whole(0, 1) == 1},
                             {"model", "ani_chara_mon" + std::to_string(Random::whole(1, 99))},
                             {"birthTime", Random::whole(0, 300)},
                             {"route", list({Random::whole(0, 900), Random::whole(0, 900)})}}));
    }
    return toJson(table({{"sceneWidth", 9600}, {"mapObjectLayer", objects}}));
  }();
  return text;
}

void parseToValue(benchmark::State& state) {
  const std::string& text = levelFile();
  for (auto _ : state) {
    Value value = parseJson(text);
    benchmark::DoNotOptimize(value);
  }
  state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * text.size()));
}
BENCHMARK(parseToValue);

void parseToRapidJsonDocument(benchmark::State& state) {
  const std::string& text = levelFile();
  for (auto _ : state) {
    rapidjson::Document document;
    document.Parse<rapidjson::kParseFullPrecisionFlag>(text.data(), text.size());
    benchmark::DoNotOptimize(document);
  }
  state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * text.size()));
}
BENCHMARK(parseToRapidJsonDocument);

std::vector<std::string> names(int64_t count) {
  std::vector<std::string> result;
  for (int64_t i = 0; i < count; ++i) result.push_back("m_nMember" + std::to_string(i * 37));
  return result;
}

void lookUpInTable(benchmark::State& state) {
  auto keys = names(state.range(0));
  Table members;
  for (const std::string& key : keys) members.set(key, 1);
  for (auto _ : state)
    for (const std::string& key : keys) benchmark::DoNotOptimize(members.get(key).numberOr(0));
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(lookUpInTable)->Arg(6)->Arg(40)->Arg(1000);

void lookUpInUnorderedMap(benchmark::State& state) {
  auto keys = names(state.range(0));
  std::unordered_map<std::string, double> members;
  for (const std::string& key : keys) members.emplace(key, 1);
  for (auto _ : state)
    for (const std::string& key : keys) benchmark::DoNotOptimize(members.find(key)->second);
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(lookUpInUnorderedMap)->Arg(6)->Arg(40)->Arg(1000);
}  // namespace
