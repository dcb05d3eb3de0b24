// When the files of animations and texture packs are loaded and unloaded.
#pragma once

#include <string_view>

/// Animations of the running scene go with it; those of the whole run, like the player's own look, stay.
/// Names are "X.xml" and "X.plist".
namespace ArmatureManager {
void loadSceneArmature(std::string_view xml, std::string_view plist);
/// Loads an animation for the whole run. One that the scene has loaded stays from now on.
void loadGlobalArmature(std::string_view xml, std::string_view plist);
void unloadSceneArmature();
bool isInSceneList(std::string_view xml);
bool isInGlobalList(std::string_view xml);
}  // namespace ArmatureManager

/// Texture packs lie in up to five parts, "folder/name1.plist" to "folder/name5.plist", each with its
/// picture.
namespace PListManager {
void loadTexturePackFile(std::string_view folder, std::string_view name);
void unloadTexturePackFile(std::string_view folder, std::string_view name);
}  // namespace PListManager
