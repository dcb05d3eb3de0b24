#include "platform/io/xml.h"

#include <pugixml.hpp>

namespace {
constexpr int maxDepth = 200;

bool copy(const pugi::xml_node& from, XmlNode& to, int depth) {
  if (depth > maxDepth) return false;
  to.name = from.name();
  for (const auto& attribute : from.attributes()) to.attributes.emplace(attribute.name(), attribute.value());
  for (const auto& child : from.children()) {
    if (child.type() == pugi::node_element) {
      if (!copy(child, to.children.emplace_back(), depth + 1)) return false;
    } else {
      to.text += child.value();
    }
  }
  return true;
}
}  // namespace

std::string_view XmlNode::get(std::string_view attribute, std::string_view fallback) const {
  auto found = attributes.find(attribute);
  return found == attributes.end() ? fallback : found->second;
}

const XmlNode* XmlNode::child(std::string_view name) const {
  for (const XmlNode& node : children)
    if (node.name == name) return &node;
  return nullptr;
}

std::unique_ptr<XmlNode> parseXml(std::string_view text) {
  pugi::xml_document document;
  constexpr unsigned options = pugi::parse_default | pugi::parse_ws_pcdata_single;
  if (!document.load_buffer(text.data(), text.size(), options, pugi::encoding_utf8)) return nullptr;
  pugi::xml_node root = document.document_element();
  if (!root || root.next_sibling()) return nullptr;
  auto result = std::make_unique<XmlNode>();
  return copy(root, *result, 1) ? std::move(result) : nullptr;
}
