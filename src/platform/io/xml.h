// XML text as a tree of plain nodes.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct XmlNode {
  std::string name;
  std::string text;
  std::map<std::string, std::string, std::less<>> attributes;
  std::vector<XmlNode> children;
  /// Gives an attribute, or the fallback when it is absent.
  std::string_view get(std::string_view attribute, std::string_view fallback = {}) const;
  const XmlNode* child(std::string_view name) const;
};

/// Reads an XML text. Gives null when it is not well-formed.
std::unique_ptr<XmlNode> parseXml(std::string_view text);
