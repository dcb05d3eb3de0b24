#include "platform/screen/painter.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <unordered_map>

#include "platform/device/clock.h"
#include "platform/screen/glyphs.h"
#include "platform/screen/lettering.h"
#include "platform/screen/posing.h"
#include "platform/screen/sketch.h"
#include "platform/ui/armature.h"
#include "platform/ui/armaturedata.h"
#include "platform/ui/containers.h"
#include "platform/ui/images.h"
#include "platform/ui/shaders.h"
#include "platform/ui/widgets.h"

namespace {
Rect inset(Rect box, double by) { return {box.x + by, box.y + by, box.w - 2 * by, box.h - 2 * by}; }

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
    auto* image = dynamic_cast<const HXUIImage*>(child.get());
    const bool isText =
        (label && !label->getText().empty()) || (image && baseName(image->getFile()).starts_with("text_"));
    return child->getVisible() && (isText || hasText(*child));
  });
}

/// An element on its way to the stage.
struct Shown {
  Stage& stage;
  const HXUIElement& element;
  Transform toPixels;
  Size size;
  Shade shade;

  template <class Widget>
  const Widget& as() const {
    return static_cast<const Widget&>(element);
  }
  Rect box() const { return {0, 0, size.w, size.h}; }
  /// The key holds all that the drawing depends on, but for the element's class and size.
  template <class Draw>
  void show(LookKey key, const Draw& draw) {
    stage.show(key.with(element.classInfo().name, size), size, toPixels, shade, std::cref(draw));
  }
};

template <class... Part>
LookKey key(const Part&... parts) {
  return LookKey().with(parts...);
}

bool isSketchedAs(std::string_view file, std::string_view look) {
  const PictureSketch* sketch = pictureSketch(file);
  return sketch && sketch->look == look;
}

// ---- texts

void label(Shown& shown) {
  const auto& label = shown.as<HXUILabel>();
  if (label.getText().empty()) return;
  auto* stroke = dynamic_cast<const HXUIStrokeTTF*>(&label);
  const Paint paint(std::exchange(shown.shade.tint, {}), stroke ? stroke->getStrokeColor() : Palette::black);
  const double fontSize = label.getFontSize(), outline = stroke ? stroke->getStrokeWidth() / 2 : 0;
  const double width = label.getMaxWidth(), anchor = std::clamp(label.getAnchorPoint().x, 0.0, 1.0);
  shown.show(
      key(label.getText(), fontSize, width, anchor, outline, paint.top, paint.bottom), [&](Canvas& canvas) {
        const auto lines = breakLines(label.getText(), fontSize, width, width);
        const double height = shown.size.h / static_cast<double>(lines.size()),
                     align = lines.size() > 1 ? 0 : anchor;
        Rect row{0, shown.size.h, shown.size.w, height};
        for (std::string_view line : lines) {
          row.y -= height;
          if (dynamic_cast<const HXUIShadowTTF*>(&label))
            drawLine(canvas, line, {row.x + 1.5, row.y - 1.5, row.w, row.h}, align, fontSize, Palette::black);
          drawLine(canvas, line, row, align, fontSize, paint, outline);
        }
      });
}

/// Glyph by glyph, so that a dozen pictures serve all numbers.
void digits(Shown& shown) {
  const auto& label = shown.as<HXUILabelAtlasFont>();
  const std::string& file = label.getCharMapFileName();
  const Bitmap* font = pictureFile(file);
  const Size cell = shown.size = label.getCellSize();
  const Color tint = font ? Color() : std::exchange(shown.shade.tint, {});
  for (char c : label.getText()) {
    const int glyph = static_cast<unsigned char>(c) - label.getStartChar();
    shown.show(key(file, font != nullptr, c, glyph, tint), [&](Canvas& canvas) {
      if (!font) {
        const bool isSmall = isSketchedAs(file, "small_digits");
        const Color color =
            tinted(lighter(namedColor(baseName(file), {255, 216, 115}), isSmall ? 0.55 : 0.25), tint);
        const double height = cell.h * (isSmall ? 0.62 : 0.85);
        return drawLine(canvas, {&c, 1}, shown.box(), 0.5, std::min(height, cell.w * 1.5),
                        Paint(color, {70, 44, 20}), std::max(1.5, cell.h * 0.06));
      }
      const int glyphs = '9' - label.getStartChar() + 1;
      if (glyph < 0 || glyph >= glyphs) return;
      const double width = static_cast<double>(font->width) / glyphs;
      canvas.bitmap(*font, {glyph * width, 0, width, double(font->height)}, shown.box());
    });
    shown.toPixels = shown.toPixels.after({1, 0, 0, 1, cell.w, 0});
  }
}

// ---- pictures

/// The file's picture from its left edge, all or a part. False when the file is missing.
bool picture(Shown& shown, std::string_view file, double part = 1) {
  const Bitmap* bitmap = file.empty() ? nullptr : pictureFile(file);
  if (!bitmap) return false;
  shown.show(key("file", file, part), [&](Canvas& canvas) {
    canvas.bitmap(*bitmap, {0, 0, bitmap->width * part, double(bitmap->height)},
                  {0, 0, shown.size.w * part, shown.size.h});
  });
  return true;
}

void sketch(Shown& shown, std::string_view file) {
  shown.show(key(file), [&](Canvas& canvas) { drawSketch(canvas, file, shown.box()); });
}

void image(Shown& shown) {
  const auto& image = shown.as<HXUIImage>();
  shown.shade.gray = image.getGrayRender();
  if (!image.getFile().empty() && !picture(shown, image.getFile())) sketch(shown, image.getFile());
}

/// The corners keep their size, the rest is stretched between them.
void drawStretched(Canvas& canvas, const Bitmap& bitmap, Size box) {
  double w = bitmap.width, h = bitmap.height;
  double cornerW = std::min(w / 3, box.w / 2), cornerH = std::min(h / 3, box.h / 2);
  const double fromX[] = {0, w / 3, w - w / 3, w}, fromY[] = {0, h / 3, h - h / 3, h};
  const double toX[] = {0, cornerW, box.w - cornerW, box.w}, toY[] = {box.h, box.h - cornerH, cornerH, 0};
  for (int row = 0; row < 3; ++row)
    for (int col = 0; col < 3; ++col)
      canvas.bitmap(bitmap,
                    {fromX[col], fromY[row], fromX[col + 1] - fromX[col], fromY[row + 1] - fromY[row]},
                    {toX[col], toY[row + 1], toX[col + 1] - toX[col], toY[row] - toY[row + 1]});
}

void stretchedImage(Shown& shown) {
  const std::string& file = shown.as<HXUIImage>().getFile();
  const Bitmap* bitmap = file.empty() ? nullptr : pictureFile(file);
  shown.shade.gray = shown.as<HXUIImage>().getGrayRender();
  shown.show(key(file, bitmap != nullptr), [&](Canvas& canvas) {
    if (bitmap) return drawStretched(canvas, *bitmap, shown.size);
    if (pictureSketch(file)) return drawSketch(canvas, file, shown.box());
    drawPanel(canvas, shown.box());
  });
}

void colorLayer(Shown& shown) { shown.stage.fill(shown.size, shown.toPixels, shown.shade); }

void button(Shown& shown) {
  const std::string &file = shown.as<HXUIButton>().getPicture(), &name = shown.element.getName();
  shown.shade.gray = !shown.element.getTouchEnable();
  if (picture(shown, file)) return;
  const bool bare = !hasText(shown.element);
  shown.show(key(file, name, bare), [&](Canvas& canvas) {
    if (auto known = windowButton(name); bare && !known.empty())
      return drawSketch(canvas, known, shown.box());
    if (file.empty())
      drawButton(canvas, shown.box(), Palette::buttonTop);
    else
      drawSketch(canvas, file, shown.box());
    if (bare) drawCaption(canvas, buttonName(name), inset(shown.box(), 2), 20, Palette::white);
  });
}

/// A bare container that closes a window or the like still has to be seen.
void container(Shown& shown) {
  const HXUIElement& element = shown.element;
  if (!element.hasTouchHandler(HXUIElement::Touch::Tap) || !element.getChildren().empty()) return;
  const std::string_view known = windowButton(element.getName());
  if (known.empty()) return;
  const auto [w, h] = shown.size;
  const double side = std::min({w, h, 56.0});
  shown.shade.gray = !element.getTouchEnable();
  shown.show(key(known), [&](Canvas& canvas) {
    drawSketch(canvas, known, {(w - side) / 2, (h - side) / 2, side, side});
  });
}

void drawCheckBox(Canvas& canvas, Rect box, bool checked, std::string_view caption) {
  const bool isTab = box.w > box.h * 1.5;
  const Color chosen = isTab ? darker(Palette::amber, 0.4) : Palette::amber;  // a tab's white text must show
  const Color top = checked ? chosen : Palette::panelTop;
  canvas.box(box, 6, Paint(top, darker(top, 0.25)));
  canvas.boxOutline(box, 6, 1.5, checked ? lighter(Palette::amber, 0.4) : Palette::panelEdge);
  if (isTab) return drawCaption(canvas, caption, box, 18, Palette::white);
  if (!checked) return;
  auto at = [&](double x, double y) { return Point{box.w * x, box.h * y}; };
  canvas.line(at(0.26, 0.5), at(0.44, 0.3), box.h * 0.12, Palette::night);
  canvas.line(at(0.44, 0.3), at(0.76, 0.7), box.h * 0.12, Palette::night);
}

void checkBox(Shown& shown) {
  const auto& check = shown.as<HXUICheckBox>();
  const std::string& file = check.getPicture();
  shown.shade.gray = !file.empty() && !check.getTouchEnable();
  if (picture(shown, file)) return;
  if (pictureSketch(file)) return sketch(shown, file);
  const std::string caption = hasText(check) ? "" : buttonName(check.getName());
  shown.show(key(caption, check.getIndex()),
             [&](Canvas& canvas) { drawCheckBox(canvas, shown.box(), check.getIndex(), caption); });
}

void progress(Shown& shown) {
  const auto& bar = shown.as<HXUIProgress>();
  if (shown.size.w <= 0) return;
  const double part = std::ceil(bar.getPercentage() / 100 * shown.size.w) / shown.size.w;
  if (picture(shown, bar.getBgPicture(), part)) return;
  const std::string& name = bar.getName();
  shown.show(key(name, bar.getBgPicture(), part), [&](Canvas& canvas) {
    Color color = containsAny(name, {"HP", "Hp", "hp", "Blood"})      ? Palette::red
                  : containsAny(name, {"Exp", "exp", "Load", "load"}) ? Palette::amber
                                                                      : Palette::green;
    color = namedColor(baseName(bar.getBgPicture()), color);
    const double radius = std::min(6.0, shown.size.h / 2);
    // Bars that lie over one another have no ground of their own.
    if (!isSketchedAs(bar.getBgPicture(), "fill"))
      canvas.box(shown.box(), radius, Paint(Palette::black, 0.55));
    Rect filled = inset(shown.box(), std::min(2.0, shown.size.h * 0.2));
    filled.w *= part;
    if (filled.w > 0) canvas.box(filled, radius - 1, Paint(lighter(color, 0.25), darker(color, 0.15)));
  });
}

/// Sparks that stream from the middle, as far as the element is large; in its colour, or one of its name.
void particles(Shown& shown) {
  constexpr int count = 14, steps = 20;
  constexpr int64_t pass = 800'000;
  // NOLINTNEXTLINE(bugprone-integer-division): whole steps
  const auto step = static_cast<double>(Clock::ticks() % pass * steps / pass);
  const Color tint = std::exchange(shown.shade.tint, {});
  const Color color = tint == Color() ? colorOf(shown.element.getName(), 0.45, 1) : tint;
  shown.toPixels = shown.toPixels.after({1, 0, 0, 1, shown.size.w / 2, shown.size.h / 2});
  if (shown.size.w <= 0 || shown.size.h <= 0) shown.size = {88, 88};
  shown.show(key(color, step), [&](Canvas& canvas) {
    const double largest = std::min(14.0, 3 + std::min(shown.size.w, shown.size.h) / 12);
    for (int i = 0; i < count; ++i) {
      const double age = std::fmod(step / steps + i / static_cast<double>(count), 1);
      const Point way = heading(i * 2.4) * (0.08 + 0.42 * age),
                  at{way.x * shown.size.w, way.y * shown.size.h};
      const double radius = largest * (1 - 0.55 * age);
      canvas.glow(at, radius, radius, Paint(color, 1 - age));
      canvas.ellipse(at, radius / 4, radius / 4, Paint(lighter(color, 0.7), 1 - age));
    }
  });
}

/// Drawn in the size of its description, then fitted into its box.
void armature(Shown& shown) {
  const auto& armature = shown.as<HXArmature>();
  if (!armature.getData()) return;
  const Size drawn = armature.getData()->size;
  shown.shade.hostile = armature.getShader() == Shaders::hostile;
  shown.shade.flashes = !shown.shade.hostile && !armature.getShader().empty();
  shown.stage.show(
      figureKey(armature), drawn,
      shown.toPixels.after({shown.size.w / drawn.w, 0, 0, shown.size.h / drawn.h, 0, 0}), shown.shade,
      [&armature](Canvas& canvas) { drawFigure(canvas, armature); },
      key(armature.getArmatureName(), armature.getPlayingIndex(), armature.getDisplays().size()));
}

/// A thin bar along a list's edge that shows which part of it is in view; none when all is. Pages have their
/// arrows instead.
void scrollMark(const Shown& shown) {
  constexpr double width = 5, shortest = 28;
  const auto& list = shown.as<HXUIScrollContainer>();
  if (!list.takesTouches() || dynamic_cast<const HXUIPageContainer*>(&list)) return;
  const HXUIElement& strip = *list.getMoveElement();
  const Rect content = boundsOf({0, 0, strip.getContentSize().w, strip.getContentSize().h}, strip.toParent());
  const bool sideways = list.isSideways();
  const double inView = sideways ? shown.size.w : shown.size.h, whole = sideways ? content.w : content.h;
  if (whole < inView + width) return;
  auto bar = [&](double from, double length, Color color, double opacity) {
    const Point corner = sideways ? Point{from, 0} : Point{shown.size.w - width, from};
    shown.stage.fill(sideways ? Size{length, width} : Size{width, length},
                     shown.toPixels.after({1, 0, 0, 1, corner.x, corner.y}),
                     {color, opacity * shown.shade.opacity});
  };
  const double length = std::min(inView, std::max(shortest, inView * inView / whole));
  const double hidden = -(sideways ? content.x : content.y);  // to the left, or below
  bar(0, inView, Palette::black, 0.4);
  bar((inView - length) * hidden / (whole - inView), length, Palette::amber, 0.85);
}

// ---- the tree

/// How the elements of a class are shown.
struct Manner {
  void (*look)(Shown&) = nullptr;
  enum { Nothing, AtItsBox, AtItsStencil } cuts = Nothing;
};

/// Its own, or that of its nearest base which has one.
Manner mannerOf(const ClassInfo& info) {
  static std::unordered_map<const ClassInfo*, Manner> manners{
      {&HXUIElement::staticClass(), {}},
      {&HXUIImage::staticClass(), {image}},
      {&HXUI9Image::staticClass(), {stretchedImage}},
      {&HXUIButton::staticClass(), {button}},
      {&HXUIContainer::staticClass(), {container}},
      {&HXUIScrollContainer::staticClass(), {nullptr, Manner::AtItsBox}},
      {&HXUIClippingNode::staticClass(), {nullptr, Manner::AtItsStencil}},
      {&HXUICheckBox::staticClass(), {checkBox}},
      {&HXUIProgress::staticClass(), {progress}},
      {&HXUIColorLayer::staticClass(), {colorLayer}},
      {&HXUILabel::staticClass(), {label}},
      {&HXUILabelAtlasFont::staticClass(), {digits}},
      {&HXParticleSystemQuad::staticClass(), {particles}},
      {&HXArmature::staticClass(), {armature}},
  };
  if (auto known = manners.find(&info); known != manners.end()) return known->second;
  return manners[&info] = mannerOf(*info.base);
}

/// A look may reach out of its box by as much as that is large.
bool mayBeSeen(const Shown& shown) {
  const double reach = std::max({shown.size.w, shown.size.h, 64.0});
  const Rect seen = common(boundsOf(inset(shown.box(), -reach), shown.toPixels), shown.stage.clip());
  return seen.w > 0 && seen.h > 0;
}

/// Children of negative order lie behind their parent's own picture.
void paintChildren(const Shown& parent, bool behind) {
  for (const auto& child : parent.element.getChildren())
    if ((child->getZOrder() < 0) == behind) paintElement(parent.stage, *child, parent.toPixels);
}

void paintChildrenWithin(const Shown& parent, Rect pixels, bool behind) {
  const Rect clip = parent.stage.clip();
  parent.stage.setClip(common(clip, pixels));
  paintChildren(parent, behind);
  parent.stage.setClip(clip);
}

void paintThroughStencil(const Shown& shown) {
  const auto& node = shown.as<HXUIClippingNode>();
  auto stencil = [&] {
    if (node.getStencil()) paintElement(shown.stage, *node.getStencil(), shown.toPixels);
  };
  for (Rect part : shown.stage.coveredBy(stencil, node.getAlphaThreshold(), node.isInverted()))
    for (bool behind : {true, false}) paintChildrenWithin(shown, part, behind);
}
}  // namespace

void paintElement(Stage& stage, const HXUIElement& element, const Transform& parentToPixels) {
  if (!element.getVisible()) return;
  const Shown shown{stage,
                    element,
                    parentToPixels.after(element.toParent()),
                    element.getContentSize(),
                    {element.getColor(), element.getOpacity() / 255}};
  const Manner manner = mannerOf(element.classInfo());
  if (manner.cuts == Manner::AtItsStencil) return paintThroughStencil(shown);
  paintChildren(shown, true);
  if (manner.look && shown.shade.opacity > 0 && mayBeSeen(shown)) {
    Shown own = shown;  // a look may change it
    manner.look(own);
  }
  if (manner.cuts != Manner::AtItsBox) return paintChildren(shown, false);
  paintChildrenWithin(shown, boundsOf(shown.box(), shown.toPixels), false);
  scrollMark(shown);
}

bool prepareArmature(Stage& stage, std::string_view name, double pixelsPerUnit) {
  constexpr double step = 1.0 / 24;  // as figures are shown
  const Ref<HXArmature> figure = HXArmature::create(name);
  if (!figure) return true;
  const ArmatureData& data = *figure->getData();
  // The common description of effects has many animations, of which each effect plays the first.
  const int count = data.kind == "effect" ? 1 : figure->getAnimationCount();
  for (int index = 0; index < count; ++index) {
    const ArmatureAnimation* animation = data.animation(index);
    if (!animation || !figure->play(index)) continue;
    for (double time = 0; time < animation->duration + step; time += step, figure->updateEx(step))
      if (!stage.prepare(figureKey(*figure), data.size, {pixelsPerUnit, 0, 0, -pixelsPerUnit, 0, 0},
                         [&](Canvas& canvas) { drawFigure(canvas, *figure); }))
        return false;
  }
  return true;
}
