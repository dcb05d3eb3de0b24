#include "platform/io/patterntable.h"

#include <sstream>

#include "platform/io/files.h"

void eachLine(std::string_view text, const std::function<void(const std::string& line, int number)>& work) {
  std::istringstream in{std::string(text)};
  std::string line;
  for (int number = 1; std::getline(in, line); ++number) {
    line.erase(std::min(line.find('#'), line.size()));
    line.erase(line.find_last_not_of(" \t\r") + 1);
    if (!line.empty()) work(line, number);
  }
}

PatternTable::PatternTable(std::string_view file, std::string_view folder) {
  if (!folder.empty())
    for (const std::string& name : HXFileUtil::filesOf(folder)) read(name);
  read(file);
}

void PatternTable::read(std::string_view file) {
  eachLine(HXFileUtil::getFileContent(file).value_or(""), [&](const std::string& line, int) {
    std::istringstream in(line);
    std::string pattern, value;
    std::getline(in >> pattern >> std::ws, value);
    size_t star = pattern.find('*');
    bool any = star != std::string::npos;
    entries_.push_back({pattern.substr(0, star), any ? pattern.substr(star + 1) : "", any, value});
  });
}

const std::string& PatternTable::find(std::string_view name) const {
  static const std::string none;
  for (const Entry& entry : entries_) {
    bool fits = entry.any ? name.size() >= entry.head.size() + entry.tail.size() &&
                                name.starts_with(entry.head) && name.ends_with(entry.tail)
                          : name == entry.head;
    if (fits) return entry.value;
  }
  return none;
}
