#include "platform/ui/uisystem.h"

#include <algorithm>
#include <map>
#include <memory>

#include "core/error.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/ui/layout.h"

namespace {
struct Loaded {
  explicit Loaded(const XmlNode& node) : layout(node), handlers(Layout::handlersIn(node)) {}
  Layout layout;
  std::vector<std::string> handlers;
};
using LayoutRef = std::shared_ptr<const Loaded>;

/// Where layouts stand that many windows and effects share.
constexpr std::string_view commonFile = "layouts/common.xml";

/// That one layout may get from styles, and from other layouts: both can double with each level.
constexpr size_t mostParts = 2000;

std::map<std::string, LayoutRef, std::less<>> loaded;
std::map<std::string, LayoutRef, std::less<>> found;  // answers to names asked for, also "none"
std::map<std::string, XmlNode, std::less<>> styles;
int platform = 3;

/// A layout named "*_die" stands for every name of that form that has none of its own.
LayoutRef matching(std::string_view name) {
  for (const auto& [pattern, layout] : loaded) {
    size_t star = pattern.find('*');
    if (star == std::string::npos || name.size() < pattern.size() - 1) continue;
    std::string_view head(pattern.data(), star), tail = std::string_view(pattern).substr(star + 1);
    if (name.starts_with(head) && name.ends_with(tail)) return layout;
  }
  return nullptr;
}

size_t nodesBelow(const XmlNode& node) {
  size_t count = node.children.size();
  for (const XmlNode& child : node.children) count += nodesBelow(child);
  return count;
}

/// Adds what the styles of the node and of its children say. Their children come first, what the node says
/// itself holds.
void applyStyles(XmlNode& node, size_t& added) {
  for (XmlNode& child : node.children) applyStyles(child, added);
  auto named = node.attributes.extract("style");
  if (!named) return;
  auto style = styles.find(named.mapped());
  if (style == styles.end()) return reportError("layout: no style \"" + named.mapped() + "\"");
  if (added <= mostParts) added += nodesBelow(style->second);
  if (added > mostParts) return;
  node.attributes.insert(style->second.attributes.begin(), style->second.attributes.end());
  node.children.insert(node.children.begin(), style->second.children.begin(), style->second.children.end());
}

void applyStyles(XmlNode& node) {
  size_t added = 0;
  applyStyles(node, added);
  if (added > mostParts)
    reportError("layout: the styles of \"" + std::string(node.get("name")) + "\" hold too much");
}

void addStyle(XmlNode& node) {
  applyStyles(node);
  auto name = node.attributes.extract("name");
  if (name)
    styles.insert_or_assign(name.mapped(), std::move(node));
  else
    reportError("layout: a style has no name");
}

/// Before any other file, since all use its styles.
void loadCommonFile() {
  static bool begun = false;
  if (!std::exchange(begun, true)) HXUISystem::loadUIFile(commonFile);
}

LayoutRef find(std::string_view name) {
  loadCommonFile();
  if (auto known = found.find(name); known != found.end()) return known->second;
  if (!loaded.contains(name)) HXUISystem::loadUIFile("layouts/" + std::string(name) + ".xml");
  auto exact = loaded.find(name);
  return found[std::string(name)] = exact != loaded.end() ? exact->second : matching(name);
}
}  // namespace

Ref<HXUIElement> HXUISystem::createElement(std::string_view name) {
  static std::vector<LayoutRef> building;
  LayoutRef layout = find(name);
  if (!layout) return nullptr;
  if (std::find(building.begin(), building.end(), layout) != building.end()) {
    reportError("layout \"" + std::string(name) + "\" holds itself");
    return nullptr;
  }
  static size_t parts = 0;
  parts = building.empty() ? 0 : parts + 1;
  if (parts > mostParts) return nullptr;
  building.push_back(layout);
  Ref<HXUIElement> root;
  guarded([&] { root = layout->layout.build(); });
  building.pop_back();
  if (root) root->setName(name);
  return root;
}

void HXUISystem::checkHandlers(std::string_view name, const Object& receiver) {
  const LayoutRef layout = find(name);
  if (!layout) return;
  for (const std::string& handler : layout->handlers)
    if (!receiver.findMethod(handler) && !NamedFunctions::find(handler))
      reportError(std::string(receiver.className()) + " lacks the handler " + handler);
}

bool HXUISystem::hasLayout(std::string_view name) { return find(name) != nullptr; }

bool HXUISystem::loadUIFile(std::string_view path) {
  std::optional<std::string> text = HXFileUtil::getFileContent(path);
  if (!text) return false;
  if (loadLayouts(*text)) return true;
  reportError(std::string(path) + " holds no layouts");
  return false;
}

bool HXUISystem::loadLayouts(std::string_view xml) {
  loadCommonFile();
  std::unique_ptr<XmlNode> file = parseXml(xml);
  if (!file || file->name != "Layouts") return false;
  found.clear();
  for (XmlNode& node : file->children) {
    if (node.name == "Style") {
      addStyle(node);
      continue;
    }
    applyStyles(node);
    if (Layout::isElement(node) && !node.get("name").empty())
      loaded.insert_or_assign(std::string(node.get("name")), std::make_shared<Loaded>(node));
    else
      reportError("layout: \"" + node.name + "\" is no element or has no name");
  }
  return true;
}

Ref<HXUIAction> HXUISystem::createUIActionFromXmlText(std::string_view description) {
  std::unique_ptr<XmlNode> node = parseXml(description);
  if (!node || !ActionDescription::isAction(*node)) return nullptr;
  return ActionDescription(*node).create();
}

int HXUISystem::getPlatformInfo() { return platform; }
void HXUISystem::setPlatformInfo(int id) { platform = id; }
