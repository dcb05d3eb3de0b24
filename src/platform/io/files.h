// Files and data blocks. Relative names (also with a leading "/") are looked for in the writable directory,
// then in the package; writes go to the writable directory. Names that lead out of these are treated as
// missing.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

using Bytes = std::string;

namespace HXFileUtil {
bool isFileExist(std::string_view name);
std::optional<std::string> getFileContent(std::string_view name);
std::optional<std::string> getStringFromFile(std::string_view name, bool cipher);
[[nodiscard]] bool writeStringToFile(std::string_view name, std::string_view text, bool cipher);
/// Gives a file's bytes; none when it is missing.
Bytes getBytesFromFile(std::string_view name);
/// Replaces a file whole, or leaves it as it was.
[[nodiscard]] bool writeBytesToFile(std::string_view name, std::string_view bytes);
bool removeFile(std::string_view name);
// Folders are given by full paths below the writable or the external directory.
bool isDirectoryExist(std::string_view path);
bool makeDirectory(std::string_view path);
bool removeDirectory(std::string_view path);
/// Lists the files of a folder of the package, as "folder/name", in the order of their names.
std::vector<std::string> filesOf(std::string_view folder);
double getFreeSpace();
/// Gives the full path of the file that a name leads to; empty when there is none.
std::string fullPath(std::string_view name);

// Compressed data. What can't be read or written gives nothing.
Bytes deflateStringEx(std::string_view bytes);
Bytes inflateStringEx(std::string_view bytes);
std::optional<std::string> inflateString(std::string_view bytes);
/// Reads level data and tables of the server.
std::optional<std::string> inflateAndDeCryptString(std::string_view bytes);
/// Writes level data and tables as inflateAndDeCryptString reads them; the practice server does that.
Bytes enCryptAndDeflateString(std::string_view text);

/// Gives a value of the build configuration.
std::optional<std::string> getNodeValueFromXml(std::string_view key);
}  // namespace HXFileUtil

namespace KEngine {
/// Writes to the log, which is standard error.
void print(std::string_view text);
/// These give folders, with a "/" at the end; the external one may be empty.
std::string getWritablePath();
std::string getExternalPath();
std::string getPackagePath();
/// Set by the program and by tests before anything is read.
void setPaths(std::string_view writable, std::string_view package, std::string_view external = {});
/// The part of the package that the build makes; looked into last.
std::string getBuiltPath();
void setBuiltPath(std::string_view path);
void stopAnimation();
void startAnimation();
/// Whether the view draws; time goes on either way.
bool isAnimating();
}  // namespace KEngine
