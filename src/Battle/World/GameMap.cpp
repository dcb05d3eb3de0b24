/*
 * Builds the picture of a scene from its file as a stack of layers, and shifts them when the view
 * moves. The scroll layers and the front lie directly in the container and can slide at their own
 * rates; everything else lies in the root, which moves exactly with the map. Layers within the
 * root also get mirrored copies at the map's sides, so the picture goes on when the camera shows a
 * little beyond them.
 */
#include "Battle/World/GameMap.h"

#include <cmath>
#include <span>

#include "Battle/World/Camera.h"
#include "Battle/World/DeveloperAids.h"
#include "Global/Debug/Switches.h"
#include "SDK/DeviceStart.h"
#include "platform/device/bridges.h"
#include "platform/ui/armature.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
Ref<HXUIElement> addLayerTo(HXUIElement& parent, int z = 0) {
  auto layer = HXUIContainer::create();
  parent.addChild(layer, z);
  return layer;
}

/// Null for what can't be shown. Among the sprites a picture stands on its lower edge.
Ref<HXUIElement> makeItem(const SceneItem& item, bool amongSprites) {
  if (item.type == TYPE_ANI) {
    Ref<HXArmature> animation = HXArmature::create(item.name);
    if (!animation) return nullptr;
    animation->useBasePoint();
    animation->play(0);
    return animation;
  }
  Ref<HXUIImage> image = amongSprites ? HXUIImage::createSprite(item.name) : HXUIImage::create();
  if (!amongSprites) image->setFile(item.name);
  if (amongSprites && image) image->setAnchorPointScpTo(0.5, 0);
  return image;
}

/// Gives the item as a mirror at a side of the map shows it, where its picture ends there or soon after.
std::optional<SceneItem> mirrored(SceneItem item, const HXUIElement& shown, double side) {
  // A picture 256 wide at x 100 reaches 28 beyond the side at 0, so a copy goes to x -100. One
  // that ends more than 1 short of the side gets none, nor does one that covers the whole margin
  // by itself.
  const double half = shown.getContentSize().w * std::abs(item.scale.x) / 2,
               beyond = half - std::abs(item.position.x - side);
  if (item.type != TYPE_IMAGE || beyond < -1 || beyond > GameMap::BESIDE_MAP) return {};
  item.position.x = 2 * side - item.position.x;
  item.scale.x = -item.scale.x;
  item.rotation = -item.rotation;
  return item;
}

/// What ends at the map's sides, if any are given, goes on beyond them.
void fill(HXUIElement& element, const SceneLayer& layer, bool amongSprites, std::span<const double> sides) {
  // If the batch can't be made, the items go straight into the layer, each with its own order.
  Ref<HXUIBatchNode> batch = layer.pack.empty() ? nullptr : HXUIBatchNode::create(layer.pack);
  if (batch) {
    batch->setReduction(false);
    element.addChild(batch);
  }
  auto add = [&](const SceneItem& item) {
    Ref<HXUIElement> shown = makeItem(item, amongSprites);
    if (!shown) return shown;
    shown->setPosition(item.position);
    shown->setScales(item.scale);
    shown->setRotation(item.rotation);
    batch ? batch->addChild(shown) : element.addChild(shown, item.order);
    return shown;
  };
  // Copies are added without being mirrored again, so each item gets at most one for each side.
  for (const SceneItem& item : layer.items)
    if (const Ref<HXUIElement> shown = add(item))
      for (double side : sides)
        if (const auto copy = mirrored(item, *shown, side)) add(*copy);
}

/// Devices that save memory on all other pictures still show the map in full colour.
void setTextureFormat(const char* format) {
  if (GlobalFunc::IsNeedSetRGBA4444()) Bridge::call("KEngine", "setDefaultTextureFormat", format);
}
}  // namespace

GameMap::GameMap(const SceneFile& file, HXUIElement& container)
    : WalkGrid(file), container_(&container), root_(addLayerTo(container)) {
  using enum SceneFile::Layer;
  const double sides[] = {0, file.size.w};
  auto build = [&](SceneFile::Layer index, HXUIElement& parent, int z = 0) {
    const std::optional<SceneLayer>& layer = file.layers[index];
    // The object layer is made even when the file has none, because getObjLayer() uses it without
    // a test.
    if (layer || index == OBJECTS) layers_[index] = addLayerTo(parent, z);
    if (!layer) return;
    if constexpr (!GOLBLE_SWITCH::DEBUG_HIDE_MAP)
      fill(*layers_[index], *layer, index == OBJECTS,
           &parent == root_.get() ? std::span(sides) : std::span<const double>());
    // Only a layer with a width of its own gets a rate; the others are left out of slides_.
    if (!layer->width) return;
    // Its right edge reaches the view's together with the map's.
    double way = file.size.w - Camera::DESIGN_WIDTH;
    // A layer 1920 wide on a map 2880 wide gets 960 / 1920 = 0.5. A map exactly as wide as the
    // view never scrolls sideways, so its rate is 0 instead of a division by zero.
    slides_.push_back({layers_[index].get(), way == 0 ? 0 : (*layer->width - Camera::DESIGN_WIDTH) / way});
  };
  root_->setTouchEnable(false);
  setTextureFormat("RGBA8888");
  build(SCROLL_1, container, -2);
  build(SCROLL_2, container, -1);
  build(FRONT, container, 3);
  for (SceneFile::Layer index : {TILES, ITEMS_1, ITEMS_2, OBJECTS}) build(index, *root_);
  // The format must be set back after the last map layer is built, or later pictures would take
  // the full colour too.
  setTextureFormat("RGBA4444");
  bullets_ = addLayerTo(*root_);
  if constexpr (GOLBLE_SWITCH::DEBUG_BLOCK_TILE)
    DeveloperAids::markWalkGrid(*this, GOLBLE_SWITCH::DEBUG_SHOW_BLOCK_TILE);
}

HXUIElement* GameMap::getLayer(int layer) const {
  return layer >= 0 && layer < std::ssize(layers_) ? layers_[layer].get() : nullptr;
}

void GameMap::showFrom(Point corner) {
  root_->setPosition(corner * -1);
  // Only the sideways move is scaled: the corner (500, 100) at rate 0.5 puts a layer at (-250,
  // -100).
  for (auto [layer, rate] : slides_) layer->setPosition(-corner.x * rate, -corner.y);
}
