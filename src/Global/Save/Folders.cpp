/*
 * Makes and removes folders named relative to the writable directory; removal covers the external
 * directory too.
 */
#include "Global/Save/Folders.h"

#include "platform/io/files.h"

bool Util::createFolder(std::string_view folder) {
  // For "a/b" the passes handle "a", then "a/b"; an empty path succeeds without a pass.
  for (size_t end = 0; end < folder.size(); ++end) {
    end = std::min(folder.find('/', end), folder.size());
    std::string level = KEngine::getWritablePath() + std::string(folder.substr(0, end));
    if (!HXFileUtil::isDirectoryExist(level) && !HXFileUtil::makeDirectory(level)) return false;
  }
  return true;
}

void Util::removeDirectory(std::string_view folder) {
  // An empty name would leave the bare root to be removed.
  if (folder.empty()) return;
  for (const std::string& root : {KEngine::getExternalPath(), KEngine::getWritablePath()})
    if (!root.empty()) HXFileUtil::removeDirectory(root + std::string(folder));
}
