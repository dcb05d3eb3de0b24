// A file that a test starts from.
#pragma once

#include <gtest/gtest.h>

#include "platform/io/files.h"

/// Writes a file below the writable directory, which must succeed.
inline void putFile(std::string_view name, std::string_view content) {
  ASSERT_TRUE(HXFileUtil::writeBytesToFile(name, content)) << name;
}
