// Finds the place of a mistake in a JSON file that somebody wrote by hand.
#pragma once

#include <optional>
#include <string>

/// Describes the first syntax error, or the first name that an object has twice: "line 3, column 14: ...".
std::optional<std::string> findJsonMistake(const std::string& text);
