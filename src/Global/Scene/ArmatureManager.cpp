/*
 * Keeps two lists of loaded animations, one for the running scene and one for the whole run, and
 * calls the HXDataFile bridge only for names that are not listed yet or that leave with the scene.
 * A name stands on one list at most, so a listed animation is not loaded again. Texture packs have
 * no such list: their parts are looked for on disk and passed to the bridge on each call.
 */
#include "Global/Scene/ArmatureManager.h"

#include <map>
#include <set>
#include <string>
#include <utility>

#include "Global/Debug/Switches.h"
#include "platform/device/bridges.h"
#include "platform/io/files.h"

namespace {

/// Texture lists by skeleton.
using Armatures = std::map<std::string, std::string, std::less<>>;
Armatures ofScene, ofRun;

std::set<std::string, std::less<>> missingParts;  // probed once in a run

/// Calls work(path without ending) for the parts of a pack that exist, and prints the title with each part
/// looked for.
template <class Work>
void forParts(std::string_view title, std::string_view folder, std::string_view name, Work work) {
  // The first missing part ends the walk: with name1 and name2 present, name3 is probed and name4
  // is not. The miss is remembered, so a part that appears later in the run stays unnoticed.
  for (int i = 1; i <= 5; ++i) {
    std::string part = std::string(folder) + "/" + std::string(name) + std::to_string(i);
    KEngine::print(std::string(title) + part + ".plist\n");
    if (missingParts.contains(part)) return;
    if (!HXFileUtil::isFileExist(part + ".plist")) {
      missingParts.insert(part);
      return;
    }
    work(part);
  }
}

}  // namespace

void ArmatureManager::loadSceneArmature(std::string_view xml, std::string_view plist) {
  if (GOLBLE_SWITCH::DEBUG_CLOSE_ARMATURE_MANAGER || isInSceneList(xml) || isInGlobalList(xml)) return;
  ofScene.emplace(xml, plist);
  Bridge::call("HXDataFile", "loadArmatureFile", xml, plist);
}

void ArmatureManager::loadGlobalArmature(std::string_view xml, std::string_view plist) {
  if (GOLBLE_SWITCH::DEBUG_CLOSE_ARMATURE_MANAGER || isInGlobalList(xml)) return;
  ofRun.emplace(xml, plist);
  // The scene's animation is loaded already and only changes lists. Left on the scene's list, it
  // would be unloaded by unloadSceneArmature.
  if (auto loaded = ofScene.find(xml); loaded != ofScene.end())
    ofScene.erase(loaded);
  else
    Bridge::call("HXDataFile", "loadArmatureFile", xml, plist);
}

void ArmatureManager::unloadSceneArmature() {
  // The exchange empties the list before the first bridge call, so these names count as not loaded
  // for the next scene.
  for (const auto& [xml, plist] : std::exchange(ofScene, {}))
    Bridge::call("HXDataFile", "unloadArmatureFile", xml, plist);
}

bool ArmatureManager::isInSceneList(std::string_view xml) { return ofScene.contains(xml); }
bool ArmatureManager::isInGlobalList(std::string_view xml) { return ofRun.contains(xml); }

void PListManager::loadTexturePackFile(std::string_view folder, std::string_view name) {
  forParts("PListManager:loadTexturePackDir sFilePath:", folder, name, [](const std::string& part) {
    Bridge::call("HXDataFile", "loadTexturePackFile", part + ".plist", part + ".png");
  });
}

void PListManager::unloadTexturePackFile(std::string_view folder, std::string_view name) {
  forParts("PListManager:unloadTexturePackDir:", folder, name, [](const std::string& part) {
    Bridge::call("HXDataFile", "unloadTexturePackFile", part + ".plist");
  });
}
