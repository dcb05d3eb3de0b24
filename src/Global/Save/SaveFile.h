// Save files, and the table text that they and some messages carry.
#pragma once

#include <string>
#include <vector>

#include "core/value.h"

namespace Util {
/// Writes a value as table text, {["sName"]="x",[1]=2.5,}, with texts, numbers, booleans and tables.
/// Functions, objects and bytes are left out, and so is a table that stands in a second place. Empty for nil.
std::string serialize(const Value& value);
/// Reads a table text. Gives nil for anything but one well-formed value. Nothing in it is run.
Value unserialize(std::string_view text);

// Files below the writable directory. The type shows in logs only. Ways of storing (crypt):
//   noCrypt, simpleCrypt   table text, plain or enciphered
//   doubleCrypt            table text, enciphered and compressed; jsonDoubleCrypt: the same with JSON
//   mapCrypt               bytes as the server sent them; read as JSON
//   doLocalCrypt, doLocalMapCrypt   copies in the package: like doubleCrypt and mapCrypt, written as text
void writeTableToFile(std::string_view type, const Value& value, std::string_view name,
                      std::string_view folder, std::string_view crypt);
/// Reads a file. Gives nil when it is missing or damaged.
Value readFileToTable(std::string_view type, std::string_view name, std::string_view folder,
                      std::string_view crypt);
void writeStringToFile(std::string_view text, std::string_view name, std::string_view folder = {});
/// Writes lines, each after a line feed, in the external directory if there is one.
void writeStringToFileEx(const std::vector<std::string>& lines, std::string_view name = "error.txt");
}  // namespace Util

// Files of a type that Config describes; the names and paths fill its placeholders. A request whose type is
// unknown or whose names could lead elsewhere does nothing.
namespace GlobalFunc {
/// Saves a value. Writes are queued, one a second; the value is stored as it stands when its turn comes.
/// Sign-in, settings and bytes of mapCrypt are written at once. A write that fails is reported as a script
/// error.
void writeFile(const Value& value, std::string_view type, const std::vector<std::string>& names = {},
               const std::vector<std::string>& paths = {});
/// Writes at once all that is queued: after this the program may end.
void writeWaitingFiles();
/// Reads a file as it will be when all that is queued has been written. Nil when neither the file nor a copy
/// in the package can be read.
Value readFile(std::string_view type, const std::vector<std::string>& names = {},
               const std::vector<std::string>& paths = {});
/// Deletes a file. A write that still waits in the queue makes it anew.
bool delFile(std::string_view type, const std::vector<std::string>& names = {},
             const std::vector<std::string>& paths = {});
}  // namespace GlobalFunc
