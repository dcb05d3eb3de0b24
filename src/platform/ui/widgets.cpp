#include "platform/ui/widgets.h"

#include <algorithm>
#include <cmath>

#include "core/utf8.h"
#include "platform/ui/containers.h"
#include "platform/ui/images.h"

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
SCP_METHODS(HXUITextField)
SCP_METHODS(HXUIProgress)
SCP_METHODS(HXUIFreeTextBox, onRunTapped)

namespace {
Size sizeOfPicture(std::string_view path) { return path.empty() ? Size() : shownImageSize(path); }

/// At most so many characters; 0: all.
std::string_view shortened(std::string_view text, int characters) {
  if (characters <= 0) return text;
  size_t end = 0;
  for (int i = 0; i < characters && end < text.size(); ++i) end += characterSize(text.substr(end));
  return text.substr(0, end);
}
}  // namespace

void HXUIPicture::setUseOriginSize(bool own) {
  useOriginSize_ = own;
  if (own) HXUIElement::setContentSize(originSize_);
}

void HXUIPicture::setContentSize(Size size) {
  useOriginSize_ = false;
  HXUIElement::setContentSize(size);
}

void HXUIPicture::setOriginSize(Size size) {
  originSize_ = size;
  if (useOriginSize_) HXUIElement::setContentSize(size);
}

// ---- images

Ref<HXUIImage> HXUIImage::createSprite(std::string_view path) {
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
  HXUIPicture::tap();
}

// ---- labels

void HXUILabel::setText(std::string_view text) {
  text_ = shortened(text, maxLength_);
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
  setText(std::string(text_));
}

Size HXUILabel::getContentSize() const {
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
  return {cell_.w * static_cast<double>(getText().size()), cell_.h};
}

// ---- text fields

namespace {
constexpr double fieldMargin = 12;
constexpr Color typedColor{235, 240, 250}, hintColor{126, 140, 166};
Weak<HXUITextField> typingField;
}  // namespace

HXUITextField::HXUITextField()
    : label_(HXUILabelTTF::create("", 22, typedColor)),
      caret_(HXUIColorLayer::create(typedColor, {2, 26}, 255)) {
  for (HXUIElement* part :
       {static_cast<HXUIElement*>(label_.get()), static_cast<HXUIElement*>(caret_.get())}) {
    part->setAnchorPointScpTo(0, 0.5);
    addChild(part);
  }
  caret_->setVisible(false);
}

HXUITextField* HXUITextField::active() { return typingField.get(); }

void HXUITextField::setActive(bool active) {
  HXUITextField* before = typingField.get();
  if (active == (before == this)) return;
  typingField = active ? this : nullptr;
  if (before) before->show();
  show();
}

void HXUITextField::tap() {
  setActive(true);
  HXUIElement::tap();
}

void HXUITextField::setText(std::string_view text) {
  text_ = shortened(text, maxLength_);
  show();
}

void HXUITextField::eraseCharacter() {
  size_t last = 0;
  for (size_t at = 0; at < text_.size(); at += characterSize(std::string_view(text_).substr(at))) last = at;
  setText(text_.substr(0, last));
}

void HXUITextField::setHint(std::string_view hint) {
  hint_ = hint;
  show();
}

void HXUITextField::setSecret(bool secret) {
  secret_ = secret;
  show();
}

void HXUITextField::setFontSize(double size) {
  label_->setFontSize(size);
  show();
}

void HXUITextField::setContentSize(Size size) {
  HXUIElement::setContentSize(size);
  show();
}

/// Of a text longer than the field its end shows, where the player types.
void HXUITextField::show() {
  const bool typing = active() == this, showsHint = text_.empty() && !typing;
  std::string shown = showsHint ? hint_ : text_;
  if (secret_ && !showsHint) {
    shown.clear();
    for (size_t at = 0; at < text_.size(); at += characterSize(std::string_view(text_).substr(at)))
      shown += "●";
  }
  const double middle = getContentSize().h / 2, room = getContentSize().w - 2 * fieldMargin;
  label_->setColor(showsHint ? hintColor : typedColor);
  label_->setText(shown);
  while (!shown.empty() && label_->getContentSize().w > room) {
    shown.erase(0, characterSize(shown));
    label_->setText(shown);
  }
  label_->setPosition(fieldMargin, middle);
  caret_->setVisible(typing);
  caret_->setPosition(fieldMargin + (shown.empty() ? 0 : label_->getContentSize().w + 2), middle);
}

// ---- progress

void HXUIProgress::setBgPicture(std::string_view path) {
  if (!file_.empty()) return;
  file_ = path;
  setOriginSize(sizeOfPicture(path));
}

void HXUIProgress::setPercentage(double percentage) {
  percentage_ = std::isnan(percentage) ? 0 : std::clamp(percentage, 0.0, 100.0);
}
