/*
 * Turns the XML nodes of a layout into UI elements, in two stages. The constructor looks up a
 * node's kind and attributes in the two tables here and sorts its children into nested layouts and
 * actions. After that, build makes a fresh root and addTo a fresh element for each nested layout;
 * both set the attributes and then call fill, which goes down to the children, starts the actions
 * and tells the element that it is built. Unknown children, modules and part names go to
 * reportError, and the rest is still built.
 */
#include "platform/ui/layout.h"

#include <algorithm>

#include "core/registry.h"
#include "platform/ui/armature.h"
#include "platform/ui/containers.h"
#include "platform/ui/screeneffects.h"
#include "platform/ui/touch.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"

namespace {
// Wraps W::create() so that widgets of different classes fit one table, as functions that give a
// Ref<HXUIElement>.
template <class W>
constexpr Kind<HXUIElement> kind(std::string_view name) {
  return {name, [] { return Ref<HXUIElement>(W::create()); }};
}

// A new widget needs a line here: isElement and the constructor both search this table, and a
// child found neither here nor among the actions is reported and left out.
constexpr Kind<HXUIElement> kinds[] = {
    kind<HXUIContainer>("Container"),
    kind<HXUIWindow>("Window"),
    kind<HXUIFrame>("Frame"),
    kind<HXUIFrameElement>("FrameElement"),
    kind<HXUIPageContainer>("PageContainer"),
    kind<HXUITableContainer>("TableContainer"),
    kind<HXUIFreeListContainer>("FreeListContainer"),
    kind<HXUICheckBoxGroup>("CheckBoxGroup"),
    kind<HXUICheckBox>("CheckBox"),
    kind<HXUIButton>("Button"),
    kind<HXUIImage>("Image"),
    kind<HXUI9Image>("NineImage"),
    kind<HXUIColorLayer>("ColorLayer"),
    kind<HXUILabelTTF>("LabelTTF"),
    kind<HXUIStrokeTTF>("StrokeTTF"),
    kind<HXUIShadowTTF>("ShadowTTF"),
    kind<HXUILabelAtlasFont>("LabelAtlasFont"),
    kind<HXUIFreeTextBox>("FreeTextBox"),
    kind<HXUITextField>("TextField"),
    kind<HXUIProgress>("Progress"),
    kind<HXArmature>("Armature"),
    kind<HXParticleSystemQuad>("ParticleSystemQuad"),
    kind<HXUITouchLayer>("TouchLayer"),
    kind<HXUIShaderContainer>("ShaderContainer"),
};

// An attribute's setter takes the element and one value, so the kind of touch is fixed in a
// function of its own.
void setTapHandler(HXUIElement& element, std::string_view method) {
  element.setTouchHandler(HXUIElement::Touch::Tap, method);
}
void setBeginHandler(HXUIElement& element, std::string_view method) {
  element.setTouchHandler(HXUIElement::Touch::Begin, method);
}
void bindModule(HXUIElement& element, std::string_view name) {
  Ref<Bindable> module = Factory<Bindable>::create(name);
  if (module)
    element.setScpObjectIndex(module);
  else
    reportError("layout: no module \"" + std::string(name) + "\"");
}
// Attributes are set before fill runs, so this part becomes a child ahead of the node's own
// children.
void addLayout(HXUIElement& element, std::string_view name) {
  Ref<HXUIElement> part = HXUISystem::createElement(name);
  if (part)
    element.addChild(part);
  else
    reportError("layout: no layout \"" + std::string(name) + "\"");
}

/// Two files in one attribute, "normal.png,pressed.png".
template <class Widget>
void setPictures(Widget& widget, std::string_view files) {
  // Without a comma both cuts fall at the end, so the second name is empty and substr stays within
  // range. In "a.png,b.png" the comma is at 5 and the second name starts at 6.
  size_t comma = std::min(files.find(','), files.size());
  widget.setPictures(files.substr(0, comma), files.substr(std::min(comma + 1, files.size())));
}
void setCellSize(HXUILabelAtlasFont& label, Size cell) {
  label.setWidth(cell.w);
  label.setHeight(cell.h);
}
void play(HXArmature& armature, int index) { armature.play(index); }

// The setter is a template argument, so members of different classes and free functions can share
// one table. An overloaded one, like setColor, needs a cast there to pick the overload.
template <auto setter>
constexpr Attribute<HXUIElement> set(std::string_view name) {
  return attribute<HXUIElement, setter>(name);
}

/// Set in this order.
constexpr Attribute<HXUIElement> attributes[] = {
    set<&HXUIElement::setName>("name"),
    set<&HXUIElement::setTag>("tag"),
    set<&HXUIElement::setZOrder>("z"),
    set<&HXUIElement::setVisible>("visible"),
    set<&HXUIElement::setTouchEnable>("touchable"),
    set<&HXUIElement::setShowAll>("showAll"),
    set<&HXUIElement::setEdge>("edge"),
    set<&HXUIElement::setContentSize>("size"),
    set<&HXUIElement::setRelativeContentSize>("relSize"),
    set<&HXUIElement::setAbsPosition>("pos"),
    set<&HXUIElement::setRelativePositionScpTo>("rel"),
    set<&HXUIElement::setAnchorPointScpTo>("anchor"),
    set<&HXUIElement::setScale>("scale"),
    set<&HXUIElement::setScales>("scales"),
    set<&HXUIElement::setRotation>("rotation"),
    set<&HXUIElement::setOpacity>("opacity"),
    set<static_cast<void (HXUIElement::*)(Color)>(&HXUIElement::setColor)>("color"),
    set<&setTapHandler>("tap"),
    set<&setBeginHandler>("touchBegin"),
    set<&HXUIWindow::setOutsideHandler>("tapOutside"),
    set<&HXUIWindow::setPanel>("panel"),
    set<&bindModule>("module"),

    set<&HXUIImage::setFile>("file"),
    set<&HXUIImage::setGrayRender>("gray"),
    set<&setPictures<HXUIButton>>("files"),
    set<&setPictures<HXUICheckBox>>("files"),
    set<&HXUICheckBox::setIndex>("index"),
    set<&HXUIProgress::setBgPicture>("file"),
    set<&HXUIProgress::setPercentage>("percentage"),
    set<&HXArmature::setArmatureName>("armature"),
    set<&play>("play"),

    set<&HXUILabel::setFontSize>("fontSize"),
    set<&HXUILabel::setMaxWidth>("maxWidth"),
    set<&HXUILabel::setText>("text"),
    set<&HXUIStrokeTTF::setStrokeWidth>("stroke"),
    set<static_cast<void (HXUIStrokeTTF::*)(Color)>(&HXUIStrokeTTF::setStrokeColor)>("strokeColor"),
    set<&HXUILabelAtlasFont::setCharMapFileName>("file"),
    set<&HXUILabelAtlasFont::setStartChar>("startChar"),
    set<&setCellSize>("cell"),
    set<&HXUIFreeTextBox::setMaxWidth>("maxWidth"),
    set<&HXUIFreeTextBox::setOneLine>("oneLine"),
    set<&HXUIFreeTextBox::setShowText>("text"),
    set<&HXUITextField::setFontSize>("fontSize"),
    set<&HXUITextField::setMaxLength>("maxLength"),
    set<&HXUITextField::setHint>("hint"),
    set<&HXUITextField::setSecret>("secret"),

    set<&HXUIFrameElement::ShowFrameElement>("shown"),
    set<&HXUICheckBoxGroup::setCheckIndex>("index"),
    set<&HXUIScrollContainer::setSideways>("sideways"),
    set<&HXUIScrollContainer::setEnableMoveHorizontal>("moveHorizontal"),
    set<&HXUIScrollContainer::setEnableMoveVertical>("moveVertical"),
    set<&HXUIPageContainer::setDefaultCenterPage>("page"),
    set<&HXUIPageContainer::setPageChangeHandler>("pageChange"),
    set<&HXUITableContainer::setColumnCount>("columns"),
    set<&HXUITableContainer::setCellSize>("cell"),
    set<&HXUITableContainer::setTopHandler>("top"),
    set<&HXUITableContainer::setBottomHandler>("bottom"),
    set<&addLayout>("layout"),
};
}  // namespace

bool Layout::isElement(const XmlNode& node) {
  return Description<HXUIElement>::kindOf(node, kinds) != nullptr;
}

std::vector<std::string> Layout::handlersIn(const XmlNode& node) {
  std::vector<std::string> names;
  // These handlers belong to the module, not to the root's object, so the node is skipped with all
  // below it.
  if (!node.get("module").empty()) return names;
  // A new attribute that names a method has to be added here too, or it won't be listed.
  for (const char* attribute : {"tap", "touchBegin", "tapOutside", "pageChange", "top", "bottom", "finish"})
    if (!node.get(attribute).empty()) names.emplace_back(node.get(attribute));
  for (const XmlNode& child : node.children) std::ranges::move(handlersIn(child), std::back_inserter(names));
  return names;
}

// The node must have passed isElement, since the kind found is dereferenced at once. Nested
// elements come back here through children_, after the same check.
Layout::Layout(const XmlNode& node) : own_(node, *Description<HXUIElement>::kindOf(node, kinds), attributes) {
  for (const XmlNode& child : node.children) {
    if (isElement(child))
      children_.emplace_back(child);
    else if (ActionDescription::isAction(child))
      actions_.emplace_back(child);
    else
      reportError("layout: \"" + child.name + "\" is neither an element nor an action");
  }
}

Ref<HXUIElement> Layout::build() const {
  Ref<HXUIElement> root = own_.create();
  own_.set(*root);
  fill(*root);
  return root;
}

void Layout::addTo(HXUIElement& parent) const {
  Ref<HXUIElement> element = own_.create();
  auto* scroll = HXUIScrollContainer::scpTo(&parent);
  if (!scroll) parent.addChild(element);  // first, since places may be fractions of the parent
  own_.set(*element);
  fill(*element);
  // Only now does the container get the element, complete with attributes and children.
  if (scroll) scroll->addContent(element);
}

// Children are finished before their parent, so built runs from the leaves up to the root. Each
// action is created anew, because one layout may be built many times.
void Layout::fill(HXUIElement& element) const {
  for (const auto& child : children_) child.addTo(element);
  for (const auto& action : actions_) element.runUIAction(action.create());
  element.built();
}
