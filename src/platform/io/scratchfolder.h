// A new, empty folder that goes with its object.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#include "core/error.h"

struct ScratchFolder {
  /// TMPDIR may name a folder that is gone, or can't be written to.
  ScratchFolder() {
    std::error_code unusable;
    const auto wanted = std::filesystem::temp_directory_path(unusable);
    check((!unusable && makeIn(std::filesystem::absolute(wanted))) || makeIn("/tmp"),
          "no scratch folder can be made");
  }
  ~ScratchFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  std::string path;

 private:
  bool makeIn(const std::filesystem::path& parent) {
    path = parent / "game-XXXXXX";
    return mkdtemp(path.data()) != nullptr;
  }
};
