// A new, empty folder that goes with its object.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#include "core/error.h"

struct ScratchFolder {
  ScratchFolder() { check(mkdtemp(path.data()), "no scratch folder can be made"); }
  ~ScratchFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
  ScratchFolder(const ScratchFolder&) = delete;
  ScratchFolder& operator=(const ScratchFolder&) = delete;

  std::string path = std::filesystem::temp_directory_path() / "game-XXXXXX";
};
