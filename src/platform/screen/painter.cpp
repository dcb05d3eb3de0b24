#include "platform/screen/painter.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <unordered_map>

#include "platform/armature.h"
#include "platform/armaturedata.h"
#include "platform/clock.h"
#include "platform/containers.h"
#include "platform/images.h"
#include "platform/screen/colors.h"
#include "platform/screen/figures.h"
#include "platform/screen/glyphs.h"
#include "platform/screen/lettering.h"

namespace {
Rect boxOf(const HXUIElement& element) {
  Size size = element.getContentSize();
  return {0, 0, size.w, size.h};
}
Rect inset(Rect box, double by) { return {box.x + by, box.y + by, box.w - 2 * by, box.h - 2 * by}; }
double opacityOf(const HXUIElement& element) { return element.getOpacity() / 255; }

/// "btnChangeGun_WndArena" as "Change Gun"
std::string buttonName(std::string_view name) {
  name = name.substr(0, name.find('_'));
  name.remove_prefix(std::min(name.size(), name.find_first_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ")));
  std::string result;
  for (char c : name) {
    if (!result.empty() && std::isupper(static_cast<unsigned char>(c))) result += ' ';
    result += c;
  }
  return result;
}

/// The picture of the buttons that every window has; empty for any other element.
std::string_view windowButton(std::string_view name) {
  if (containsAny(name, {"CloseBtn", "btnClose"})) return "btn_close";
  if (containsAny(name, {"BackBtn", "btnBack"})) return "btn_back";
  if (containsAny(name, {"InfoBtn", "btnInfo"})) return "btn_info";
  return {};
}

bool hasText(const HXUIElement& element) {
  return std::any_of(element.getChildren().begin(), element.getChildren().end(), [](const auto& child) {
    auto* label = dynamic_cast<const HXUILabel*>(child.get());
    return child->getVisible() && ((label && !label->getText().empty()) || hasText(*child));
  });
}
}  // namespace

// ---- the tree

/// How the element's class is drawn, or the nearest base that has a look.
Painter::Look Painter::lookOf(const HXUIElement& element) {
  static const std::unordered_map<const ClassInfo*, Look> looks{
      {&HXUIImage::staticClass(), &Painter::image},
      {&HXUI9Image::staticClass(), &Painter::stretchedImage},
      {&HXUIButton::staticClass(), &Painter::button},
      {&HXUIContainer::staticClass(), &Painter::container},
      {&HXUICheckBox::staticClass(), &Painter::checkBox},
      {&HXUIProgress::staticClass(), &Painter::progress},
      {&HXUIColorLayer::staticClass(), &Painter::colorLayer},
      {&HXUILabel::staticClass(), &Painter::label},
      {&HXUILabelAtlasFont::staticClass(), &Painter::digits},
      {&HXParticleSystemQuad::staticClass(), &Painter::particles},
      {&HXArmature::staticClass(), &Painter::armature},
  };
  for (const ClassInfo* info = &element.classInfo(); info; info = info->base)
    if (auto look = looks.find(info); look != looks.end()) return look->second;
  return nullptr;
}

void Painter::draw(const HXUIElement& element, const Transform& parentToPixels) {
  if (!element.getVisible()) return;
  Transform toPixels = parentToPixels.after(element.toParent());
  if (dynamic_cast<const HXUIClippingNode*>(&element)) return drawClipped(element, toPixels);
  drawChildren(element, toPixels, true);
  canvas_.setTransform(toPixels);
  Look look = element.getOpacity() > 0 ? lookOf(element) : nullptr;
  if (look) (this->*look)(element);
  Rect clip = canvas_.clip();
  if (dynamic_cast<const HXUIScrollContainer*>(&element)) canvas_.setClip(canvas_.pixelsOf(boxOf(element)));
  drawChildren(element, toPixels, false);
  canvas_.setClip(clip);
}

/// Children of negative order lie behind their parent's own picture.
void Painter::drawChildren(const HXUIElement& element, const Transform& toPixels, bool behind) {
  for (const auto& child : element.getChildren())
    if ((child->getZOrder() < 0) == behind) draw(*child, toPixels);
}

void Painter::drawClipped(const HXUIElement& element, const Transform& toPixels) {
  const auto& node = static_cast<const HXUIClippingNode&>(element);
  Canvas before = canvas_, stencil(canvas_.picture().width, canvas_.picture().height);
  drawChildren(element, toPixels, true);
  drawChildren(element, toPixels, false);
  if (node.getStencil()) Painter(stencil).draw(*node.getStencil(), toPixels);
  canvas_.keepWhere(stencil, before, node.isInverted());
}

// ---- texts

void Painter::label(const HXUIElement& element) {
  const auto& label = static_cast<const HXUILabel&>(element);
  auto* stroke = dynamic_cast<const HXUIStrokeTTF*>(&element);
  bool shadow = dynamic_cast<const HXUIShadowTTF*>(&element);
  auto lines = breakLines(label.getText(), label.getFontSize(), label.getMaxWidth(), label.getMaxWidth());
  Rect box = boxOf(element);
  double height = box.h / static_cast<double>(lines.size()),
         align = lines.size() > 1 ? 0 : label.getAnchorPoint().x;
  align = std::clamp(align, 0.0, 1.0);
  for (size_t i = 0; i < lines.size(); ++i) {
    Rect row{0, box.h - static_cast<double>(i + 1) * height, box.w, height};
    Paint paint(label.getColor(), stroke ? stroke->getStrokeColor() : Palette::black, opacityOf(element));
    if (shadow)
      drawLine(canvas_, lines[i], {row.x + 1.5, row.y - 1.5, row.w, row.h}, align, label.getFontSize(),
               Palette::black);
    drawLine(canvas_, lines[i], row, align, label.getFontSize(), paint,
             stroke ? stroke->getStrokeWidth() / 2 : 0);
  }
}

void Painter::digits(const HXUIElement& element) {
  const auto& label = static_cast<const HXUILabelAtlasFont&>(element);
  Size cell = label.getCellSize();
  const Bitmap* font = pictureFile(label.getCharMapFileName());
  int perRow = font ? std::max(1, static_cast<int>(font->width / std::max(1.0, cell.w))) : 1;
  double x = 0;
  for (char c : label.getText()) {
    Rect box{x, 0, cell.w, cell.h};
    int glyph = static_cast<unsigned char>(c) - label.getStartChar();
    if (font && glyph >= 0)
      canvas_.bitmap(*font, {glyph % perRow * cell.w, glyph / perRow * cell.h, cell.w, cell.h}, box,
                     label.getColor(), opacityOf(element));
    else if (!font)
      drawLine(canvas_, {&c, 1}, box, 0.5, std::min(cell.h * 0.85, cell.w * 1.5),
               Paint(tinted({255, 226, 150}, label.getColor()), {70, 44, 20}, opacityOf(element)), 1.5);
    x += cell.w;
  }
}

// ---- pictures

SketchStyle Painter::styleOf(const HXUIElement& element) const {
  return {element.getColor(), opacityOf(element), !element.getTouchEnable()};
}

bool Painter::picture(const HXUIElement& element, std::string_view file, bool gray) {
  const Bitmap* bitmap = file.empty() ? nullptr : pictureFile(file);
  if (bitmap)
    canvas_.bitmap(*bitmap, {0, 0, double(bitmap->width), double(bitmap->height)}, boxOf(element),
                   element.getColor(), opacityOf(element), gray);
  return bitmap;
}

void Painter::image(const HXUIElement& element) {
  const auto& image = static_cast<const HXUIImage&>(element);
  bool gray = image.getGrayRender();
  if (!image.getFile().empty() && !picture(element, image.getFile(), gray))
    drawSketch(canvas_, image.getFile(), boxOf(element), {element.getColor(), opacityOf(element), gray});
}

/// The corners keep their size, the rest is stretched between them.
void Painter::stretchedImage(const HXUIElement& element) {
  const std::string& file = static_cast<const HXUIImage&>(element).getFile();
  const Bitmap* bitmap = file.empty() ? nullptr : pictureFile(file);
  Rect box = boxOf(element);
  if (!bitmap && pictureSketch(file)) return image(element);
  if (!bitmap) return drawPanel(canvas_, box, {element.getColor(), opacityOf(element), false});
  double w = bitmap->width, h = bitmap->height;
  double cornerW = std::min(w / 3, box.w / 2), cornerH = std::min(h / 3, box.h / 2);
  const double fromX[] = {0, w / 3, w - w / 3, w}, fromY[] = {0, h / 3, h - h / 3, h};
  const double toX[] = {0, cornerW, box.w - cornerW, box.w}, toY[] = {box.h, box.h - cornerH, cornerH, 0};
  for (int row = 0; row < 3; ++row)
    for (int col = 0; col < 3; ++col)
      canvas_.bitmap(*bitmap,
                     {fromX[col], fromY[row], fromX[col + 1] - fromX[col], fromY[row + 1] - fromY[row]},
                     {toX[col], toY[row + 1], toX[col + 1] - toX[col], toY[row] - toY[row + 1]},
                     element.getColor(), opacityOf(element));
}

void Painter::colorLayer(const HXUIElement& element) {
  canvas_.box(boxOf(element), 0, Paint(element.getColor(), opacityOf(element)));
}

void Painter::button(const HXUIElement& element) {
  const std::string& file = static_cast<const HXUIButton&>(element).getPicture();
  if (picture(element, file)) return;
  std::string_view known = windowButton(element.getName());
  if (!known.empty())
    drawSketch(canvas_, known, boxOf(element), styleOf(element));
  else if (!file.empty())
    drawSketch(canvas_, file, boxOf(element), styleOf(element));
  else
    drawButton(canvas_, boxOf(element), Palette::buttonTop, styleOf(element));
  if (known.empty() && !hasText(element))
    drawCaption(canvas_, buttonName(element.getName()), inset(boxOf(element), 2), 20,
                Paint(Palette::white, opacityOf(element)));
}

/// A bare container that closes a window or the like still has to be seen.
void Painter::container(const HXUIElement& element) {
  std::string_view known = windowButton(element.getName());
  if (known.empty() || !element.hasTouchHandler(HXUIElement::Touch::Tap) || !element.getChildren().empty())
    return;
  Size size = element.getContentSize();
  double side = std::min({size.w, size.h, 56.0});
  drawSketch(canvas_, known, {(size.w - side) / 2, (size.h - side) / 2, side, side}, styleOf(element));
}

void Painter::checkBox(const HXUIElement& element) {
  const auto& check = static_cast<const HXUICheckBox&>(element);
  if (picture(element, check.getPicture())) return;
  Rect box = boxOf(element);
  if (pictureSketch(check.getPicture()))
    return drawSketch(canvas_, check.getPicture(), box, styleOf(element));
  double opacity = opacityOf(element);
  bool isTab = box.w > box.h * 1.5;
  Color top = check.getIndex() ? Palette::amber : Palette::panelTop;
  canvas_.box(box, 6, Paint(top, darker(top, 0.25), opacity));
  canvas_.boxOutline(box, 6, 1.5, Paint(check.getIndex() ? lighter(top, 0.4) : Palette::panelEdge, opacity));
  if (isTab) {
    if (!hasText(element))
      drawCaption(canvas_, buttonName(element.getName()), box, 18, Paint(Palette::white, opacity));
  } else if (check.getIndex()) {
    auto at = [&](double x, double y) { return Point{box.w * x, box.h * y}; };
    canvas_.line(at(0.26, 0.5), at(0.44, 0.3), box.h * 0.12, Paint(Palette::night, opacity));
    canvas_.line(at(0.44, 0.3), at(0.76, 0.7), box.h * 0.12, Paint(Palette::night, opacity));
  }
}

void Painter::progress(const HXUIElement& element) {
  const auto& bar = static_cast<const HXUIProgress&>(element);
  Rect box = boxOf(element);
  double opacity = opacityOf(element), part = bar.getPercentage() / 100;
  if (const Bitmap* full = pictureFile(bar.getBgPicture())) {
    canvas_.bitmap(*full, {0, 0, full->width * part, double(full->height)}, {0, 0, box.w * part, box.h},
                   element.getColor(), opacity);
    return;
  }
  const std::string& name = element.getName();
  Color color = containsAny(name, {"HP", "Hp", "hp", "Blood"})      ? Palette::red
                : containsAny(name, {"Exp", "exp", "Load", "load"}) ? Palette::amber
                                                                    : Palette::green;
  color = tinted(namedColor(baseName(bar.getBgPicture()), color), element.getColor());
  double radius = std::min(6.0, box.h / 2);
  canvas_.box(box, radius, Paint(Palette::black, opacity * 0.55));
  Rect filled = inset(box, std::min(2.0, box.h * 0.2));
  filled.w *= part;
  if (filled.w > 0)
    canvas_.box(filled, radius - 1, Paint(lighter(color, 0.25), darker(color, 0.15), opacity));
}

void Painter::particles(const HXUIElement& element) {
  double time = static_cast<double>(Clock::ticks() % 1'000'000'000) / 1e6;
  Color color = tinted(colorOf(element.getName(), 0.45, 1), element.getColor());
  constexpr int count = 9;
  for (int i = 0; i < count; ++i) {
    double age = std::fmod(time * 0.8 + i / static_cast<double>(count), 1), angle = i * 2.4;
    Point at = Point{std::cos(angle), std::sin(angle)} * (10 + 34 * age);
    canvas_.glow(at, 9 - 5 * age, 9 - 5 * age, Paint(color, (1 - age) * opacityOf(element)));
  }
}

/// Drawn in the size of its files, then fitted into its box.
void Painter::armature(const HXUIElement& element) {
  const auto& armature = static_cast<const HXArmature&>(element);
  if (!armature.getData()) return;
  Size drawn = armature.getData()->size, size = element.getContentSize();
  canvas_.setTransform(canvas_.transform().after({size.w / drawn.w, 0, 0, size.h / drawn.h, 0, 0}));
  drawFigure(canvas_, armature);
}
