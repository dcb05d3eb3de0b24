#include <benchmark/benchmark.h>

#include "platform/ui/uisystem.h"

/// A window of 52 elements, as when a list cell or an effect is made in the middle of a battle.
static void buildWindow(benchmark::State& state) {
  std::string xml =
      "<Layouts><Window name=\"WndBench\" size=\"960,640\"><Container size=\"600,400\" rel=\"0.5,0.5\">";
  for (int i = 0; i < 25; ++i)
    xml +=
        "<LabelTTF name=\"txt\" text=\"text\" fontSize=\"20\" rel=\"0.5,0.1\"/>"
        "<Button name=\"btn\" size=\"80,40\" pos=\"10,20\" tap=\"onTap\"/>";
  HXUISystem::loadLayouts(xml + "</Container></Window></Layouts>");
  for (auto _ : state) benchmark::DoNotOptimize(HXUISystem::createElement("WndBench"));
}
BENCHMARK(buildWindow);
