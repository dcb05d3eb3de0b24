/*
 * Keeps the sizes of pictures and labels in step with what they show. Pictures pass the size of
 * their file to setOriginSize, which applies it until somebody sets a size of his own. Labels
 * ignore that path: their setters only mark the size as stale, and getContentSize measures when it
 * is next asked. Several setters in a row therefore cost one measurement.
 */
#include "platform/widgets.h"

#include <algorithm>
#include <cmath>

#include "core/utf8.h"
#include "platform/containers.h"
#include "platform/images.h"

SCP_METHODS(HXUIPicture)
SCP_METHODS(HXUIImage)
SCP_METHODS(HXUI9Image)
SCP_METHODS(HXParticleSystemQuad)
SCP_METHODS(HXUIColorLayer)
SCP_METHODS(HXUIButton)
SCP_METHODS(HXUICheckBox)
SCP_METHODS(HXUILabel)
SCP_METHODS(HXUILabelTTF)
SCP_METHODS(HXUIStrokeTTF)
SCP_METHODS(HXUIShadowTTF)
SCP_METHODS(HXUILabelAtlasFont)
SCP_METHODS(HXUIProgress)
SCP_METHODS(HXUIFreeTextBox, onRunTapped)

namespace {
Size sizeOfPicture(std::string_view path) { return path.empty() ? Size() : shownImageSize(path); }
}  // namespace

void HXUIPicture::setUseOriginSize(bool own) {
  useOriginSize_ = own;
  // Calls the base class directly, because the override below would clear the flag again.
  if (own) HXUIElement::setContentSize(originSize_);
}

void HXUIPicture::setContentSize(Size size) {
  useOriginSize_ = false;
  HXUIElement::setContentSize(size);
}

void HXUIPicture::setOriginSize(Size size) {
  // Stored even while another size is in force, so that setUseOriginSize(true) can return to it.
  originSize_ = size;
  if (useOriginSize_) HXUIElement::setContentSize(size);
}

// ---- images

Ref<HXUIImage> HXUIImage::createSprite(std::string_view path) {
  // This must be asked here, since setFile accepts a missing file and shows the placeholder.
  if (!imageSize(path)) return nullptr;
  auto image = create();
  image->setFile(path);
  return image;
}

void HXUIImage::setFile(std::string_view path) {
  if (file_ == path) return;
  file_ = path;
  setOriginSize(sizeOfPicture(path));
}

Ref<HXUI9Image> HXUI9Image::create(std::string_view path, Size size, Point origin) {
  auto image = create();
  image->setFile(path);
  // This also unties the size from the file, so a later setFile leaves it alone.
  image->setContentSize(size);
  image->setAnchorPointScpTo(0, 0);
  image->setPosition(origin);
  return image;
}

Ref<HXUIColorLayer> HXUIColorLayer::create(Color color, Size size, double opacity) {
  auto layer = create();
  layer->setColor(color);
  layer->setContentSize(size);
  layer->setOpacity(opacity);
  return layer;
}

// ---- buttons

void HXUIButton::setPictures(std::string_view normal, std::string_view pressed) {
  normalFile_ = normal;
  pressedFile_ = pressed;
  setOriginSize(sizeOfPicture(normal));
}

void HXUICheckBox::setPictures(std::string_view normal, std::string_view checked) {
  normalFile_ = normal;
  checkedFile_ = checked;
  setOriginSize(sizeOfPicture(normal));
}

void HXUICheckBox::tap() {
  if (auto* group = HXUICheckBoxGroup::of(*this))
    group->choose(*this);
  else
    setIndex(index_ ? 0 : 1);
  // The handler runs last, so that it finds the new index.
  HXUIPicture::tap();
}

// ---- labels

void HXUILabel::setText(std::string_view text) {
  if (maxLength_ > 0) {
    size_t end = 0;
    // Steps by whole characters, so that none is split: with a limit of 2, "aéb" is cut after byte
    // 3, behind the "é".
    for (int i = 0; i < maxLength_ && end < text.size(); ++i) end += characterSize(text.substr(end));
    text = text.substr(0, end);
  }
  text_ = text;
  measureAgain();
}

void HXUILabel::setFontSize(double size) {
  fontSize_ = size;
  measureAgain();
}

void HXUILabel::setMaxWidth(double width) {
  maxWidth_ = width;
  measureAgain();
}

void HXUILabel::setMaxLength(int characters) {
  maxLength_ = characters;
  // Hands over a copy, because setText takes a view and writes to text_ itself. Characters cut
  // once are lost; a larger limit doesn't bring them back.
  setText(std::string(text_));
}

Size HXUILabel::getContentSize() const {
  // A negative width means stale. An empty text may measure 0 and still counts as measured.
  if (measured_.w < 0) measured_ = measure();
  return measured_;
}

Ref<HXUILabelTTF> HXUILabelTTF::create(std::string_view text, double size, Color color, int maxLength) {
  auto label = create();
  label->setMaxLength(maxLength);
  label->setText(text);
  label->setFontSize(size);
  label->setColor(color);
  return label;
}

Ref<HXUIStrokeTTF> HXUIStrokeTTF::create(std::string_view text, double size, Color color, double stroke,
                                         Color strokeColor) {
  auto label = create();
  label->setText(text);
  label->setFontSize(size);
  label->setColor(color);
  label->setStrokeWidth(stroke);
  label->setStrokeColor(strokeColor);
  return label;
}

void HXUILabelAtlasFont::setWidth(double width) {
  cell_.w = width;
  measureAgain();
}

void HXUILabelAtlasFont::setHeight(double height) {
  cell_.h = height;
  measureAgain();
}

Size HXUILabelAtlasFont::measure() const {
  // Counts bytes, which are cells as long as the text is digits and signs: "+125" with cells 36
  // wide gives 144.
  return {cell_.w * static_cast<double>(getText().size()), cell_.h};
}

// ---- progress

void HXUIProgress::setBgPicture(std::string_view path) {
  // An empty path leaves the bar open for a later picture.
  if (!file_.empty()) return;
  file_ = path;
  setOriginSize(sizeOfPicture(path));
}

void HXUIProgress::setPercentage(double percentage) {
  // NaN needs its own case, because clamp would hand it through unchanged.
  percentage_ = std::isnan(percentage) ? 0 : std::clamp(percentage, 0.0, 100.0);
}
