// Folders below the writable directory.
#pragma once

#include <string_view>

namespace Util {
/// Makes every missing level of a path like "a/b". False when one can't be made.
bool createFolder(std::string_view folder);
/// Removes a folder with everything in it, in the writable and in the external directory.
void removeDirectory(std::string_view folder);
}  // namespace Util
