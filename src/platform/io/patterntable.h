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
  /// Reads the file and, if a folder is named, all files in it, whose lines come first.
  explicit PatternTable(std::string_view file, std::string_view folder = {});
  /// Gives the text behind the first pattern that the name fits, or "" when it fits none.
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
