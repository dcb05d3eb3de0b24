// Save files and the table text that they and some messages carry.
#pragma once

#include <string>
#include <vector>

#include "core/value.h"

namespace Util {
std::string serialize(const Value& value);
/// Nil for anything but one well-formed value.
Value unserialize(std::string_view text);
void writeTableToFile(std::string_view type, const Value& value, std::string_view name, std::string_view folder,
                      std::string_view crypt);
Value readFileToTable(std::string_view type, std::string_view name, std::string_view folder, std::string_view crypt);
void writeStringToFile(std::string_view text, std::string_view name, std::string_view folder = {});
void writeStringToFileEx(const std::vector<std::string>& lines, std::string_view name = "error.txt");
}  // namespace Util

namespace GlobalFunc {
/// Queued, one write a second; the value is stored as it stands when its turn comes.
void writeFile(const Value& value, std::string_view type, const std::vector<std::string>& names = {},
               const std::vector<std::string>& paths = {});
/// Nil when neither the file nor a copy in the package can be read.
Value readFile(std::string_view type, const std::vector<std::string>& names = {},
               const std::vector<std::string>& paths = {});
bool delFile(std::string_view type, const std::vector<std::string>& names = {},
             const std::vector<std::string>& paths = {});
}  // namespace GlobalFunc
