// Text files with one entry a line; "#" starts a comment.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Calls the work with each line that holds more than a comment, and its number.
void eachLine(std::string_view text, const std::function<void(const std::string& line, int number)>& work);

/// A file whose lines begin with a name pattern, in which one "*" stands for any characters.
class PatternTable {
 public:
  /// The lines of all files in the folder, if one is named, come ahead of the file's.
  explicit PatternTable(std::string_view file, std::string_view folder = {});
  /// What follows the first pattern that the name fits; empty when it fits none.
  const std::string& find(std::string_view name) const;

 private:
  void read(std::string_view file);

  struct Entry {
    std::string head, tail;  // of the names that fit
    bool any;                // of characters between them
    std::string value;
  };
  std::vector<Entry> entries_;
};
