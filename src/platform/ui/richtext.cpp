/*
 * Reads a small markup language and lays its text, pictures and digits out in an HXUIFreeTextBox.
 * MarkupReader cuts the markup into runs, each with its content and style; setShowText turns the
 * runs into widgets and hands them to TextFlow, which collects them line by line. Positions are
 * set only in finish, as they count from the bottom and the height is known last. A run with a
 * hook gives its widget the hook's index in hooks_ as a tag, by which onRunTapped finds the method
 * to call.
 */
#include "platform/ui/richtext.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "platform/ui/textsize.h"
#include "platform/ui/widgets.h"

namespace {
// A tag over 1024 bytes counts as plain text. The last limit holds for runs and, separately, for
// the lines of broken text.
constexpr size_t longestMarkup = 32768, longestTag = 1024, mostPieces = 1000;

struct Tag {
  std::string_view name, attributes;
  bool closing = false, empty = false;
  size_t size = 0;  // in the markup
};

std::optional<TextRun::Kind> kindOf(std::string_view name) {
  if (name == "T") return TextRun::Kind::Text;
  if (name == "I") return TextRun::Kind::Image;
  if (name == "A") return TextRun::Kind::Number;
  if (name == "BR") return TextRun::Kind::Break;
  if (name == "BL") return TextRun::Kind::Gap;
  return std::nullopt;
}

/// The tag at the start of the markup, or none: then "<" is a character like any other.
std::optional<Tag> readTag(std::string_view markup) {
  markup = markup.substr(0, longestTag);
  size_t end = 1;
  for (bool quoted = false; end < markup.size() && (quoted || markup[end] != '>'); ++end) {
    if (markup[end] == '"') quoted = !quoted;
    // In "< b <BR/>" the first "<" is thus plain text, and the second is tried on its own.
    if (markup[end] == '<' && !quoted) return std::nullopt;
  }
  if (end >= markup.size()) return std::nullopt;
  Tag tag;
  tag.size = end + 1;
  std::string_view inside = markup.substr(1, end - 1);
  tag.closing = inside.starts_with('/');
  tag.empty = inside.ends_with('/');
  if (tag.closing) inside.remove_prefix(1);
  if (tag.empty && !inside.empty()) inside.remove_suffix(1);
  size_t name = std::min(inside.find(' '), inside.size());
  tag.name = inside.substr(0, name);
  tag.attributes = inside.substr(name);
  return kindOf(tag.name) ? std::optional(tag) : std::nullopt;
}

/// Gives "" when the attribute is absent.
std::string_view attribute(std::string_view attributes, std::string_view name) {
  while (true) {
    size_t open = attributes.find('"'), close = attributes.find('"', open + 1);
    if (open == std::string_view::npos || close == std::string_view::npos) return {};
    std::string_view key = attributes.substr(0, open);
    while (key.starts_with(' ')) key.remove_prefix(1);
    if (key.size() == name.size() + 1 && key.starts_with(name) && key.ends_with('='))
      return attributes.substr(open + 1, close - open - 1);
    // Looking for S in C="255,0,0" S="20", the first pair is dropped up to its closing quote, and
    // the next gives 20.
    attributes.remove_prefix(close + 1);
  }
}

std::optional<double> number(std::string_view text) {
  double value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // The whole text has to be a finite number: "", "12px" and "inf" give none.
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value)) return std::nullopt;
  return value;
}

// An absent or unreadable value gives the fallback, one out of range the nearer limit: a font size
// of 500 becomes 100.
double numberWithin(std::string_view text, double low, double high, double fallback) {
  return std::clamp(number(text).value_or(fallback), low, high);
}

Color readColor(std::string_view text) {
  int channels[3] = {255, 255, 255};
  for (int& channel : channels) {
    std::string_view part = text.substr(0, text.find(','));
    channel = static_cast<int>(numberWithin(part, 0, 255, 255));
    // For "10,20" the text is used up after two rounds, and the third channel falls back to 255.
    text.remove_prefix(std::min(part.size() + 1, text.size()));
  }
  return {channels[0], channels[1], channels[2]};
}

TextRun readRun(const Tag& tag) {
  auto value = [&](std::string_view name) { return attribute(tag.attributes, name); };
  TextRun run;
  run.kind = *kindOf(tag.name);
  run.color = readColor(value("C"));
  run.fontSize = numberWithin(value("S"), 1, 100, run.fontSize);
  run.scale = numberWithin(value("Z"), 0.01, 10, run.scale);
  run.mirrored = value("FX") == "1";
  run.atlas = value("IMG");
  run.cell = {numberWithin(value("W"), 1, 500, run.cell.w), numberWithin(value("H"), 1, 500, run.cell.h)};
  if (std::string_view first = value("CHAR"); !first.empty())
    run.startChar = static_cast<unsigned char>(first[0]);
  // Only names like "clickItem" become hooks; with another start, or a colon or dot, the run is
  // shown but doesn't answer taps.
  if (std::string_view hook = value("BF");
      hook.starts_with("click") && hook.find_first_of(":.") == hook.npos) {
    run.hook = hook;
    run.data = value("BD");
  }
  return run;
}

constexpr std::pair<char, std::string_view> escapes[] = {{'<', "&lt;"}, {'&', "&amp;"}};

std::string unescaped(std::string text) {
  // Each step moves past the character just put in, so "&amp;lt;" becomes "&lt;" and not "<".
  for (size_t at = 0; (at = text.find('&', at)) != text.npos; ++at)
    for (const auto& [character, escape] : escapes)
      if (text.compare(at, escape.size(), escape) == 0) {
        text.replace(at, escape.size(), 1, character);
        break;
      }
  return text;
}

/// Goes through a markup tag by tag.
class MarkupReader {
 public:
  std::vector<TextRun> read(std::string_view markup) {
    while (!markup.empty() && runs_.size() < mostPieces) {
      std::optional<Tag> tag = markup[0] == '<' ? readTag(markup) : std::nullopt;
      // The search starts at 1, so a "<" that opens no tag is taken as text and the loop moves on.
      size_t size = tag ? tag->size : std::min(markup.find('<', 1), markup.size());
      if (tag)
        take(*tag);
      else
        content_ += markup.substr(0, size);
      markup.remove_prefix(size);
    }
    finishRun();
    // This empties the reader, and style_ stays set: each markup needs a new one.
    return std::move(runs_);
  }

 private:
  /// Any tag ends the run before it.
  void take(const Tag& tag) {
    finishRun();
    // The name isn't compared: tags don't nest, and text after any closing tag takes the style of
    // the last T.
    if (tag.closing) return;
    open_ = readRun(tag);
    if (open_->kind == TextRun::Kind::Text) {
      style_ = *open_;
      // Text after a T keeps its look but must not answer taps for it.
      style_.hook.clear();
    }
    if (tag.empty) finishRun();
  }

  void finishRun() {
    if (!open_ && content_.empty()) return;
    TextRun run = std::exchange(open_, std::nullopt).value_or(style_);
    // "<BR>20</BR>" is a break with 20 of space. In "<BR>hi</BR>" the text is no number, so it
    // stays and follows the break as a run of its own.
    if (run.kind == TextRun::Kind::Break || run.kind == TextRun::Kind::Gap) {
      addSpace(run);
      run = style_;  // of what stood in it besides its width
    }
    if (content_.empty()) return;
    // Only after the tags were cut out, or "&lt;" could open one.
    run.content = unescaped(std::exchange(content_, {}));
    runs_.push_back(std::move(run));
  }

  void addSpace(TextRun run) {
    std::optional<double> space = number(content_);
    if (space) content_.clear();
    run.space = std::clamp(space.value_or(0), -1000.0, 1000.0);
    run.fontSize = style_.fontSize;
    runs_.push_back(std::move(run));
  }

  std::vector<TextRun> runs_;
  TextRun style_;                // of text that stands in no T of its own
  std::optional<TextRun> open_;  // the tag whose content is being read
  std::string content_;
};
}  // namespace

std::vector<TextRun> parseMarkup(std::string_view markup) {
  return MarkupReader().read(markup.substr(0, longestMarkup));
}

std::string escapeMarkup(std::string_view text) {
  std::string markup;
  for (const char& character : text) {
    const auto escape = std::ranges::find(escapes, character, [](const auto& pair) { return pair.first; });
    markup += escape == std::end(escapes) ? std::string_view(&character, 1) : escape->second;
  }
  return markup;
}

namespace {
/// Places the pieces of a text line by line.
class TextFlow {
 public:
  TextFlow(HXUIElement& box, double maxWidth) : box_(box), maxWidth_(maxWidth) {}

  double room() const { return maxWidth_ - x_; }
  /// What can't be broken moves to the next line when it doesn't fit.
  void add(const Ref<HXUIElement>& piece, bool broken) {
    Size size = piece->getContentSize();
    size = {size.w * std::abs(piece->getScaleX()), size.h * piece->getScaleY()};
    // With x_ at 0 a piece wider than the line stays, as a new line wouldn't give it more room.
    if (!broken && maxWidth_ > 0 && x_ > 0 && x_ + size.w > maxWidth_) newLine(0);
    // x is where the anchor goes: at x_ 100, a width of 40 and an anchor of 0.5 give 120.
    pieces_.push_back({piece, x_ + size.w * piece->getAnchorPoint().x});
    x_ += size.w;
    width_ = std::max(width_, x_);
    lineHeight_ = std::max(lineHeight_, size.h);
  }
  void gap(double width) { x_ += width; }
  /// A line without anything is as high as the given one, except at the top.
  void newLine(double space, double emptyHeight = 0) {
    // With a font size of 20 and "a" 24 high, "a<BR/><BR/>b" puts the line of b at 24 + 20 = 44
    // from the top.
    if (lineHeight_ == 0 && top_ > 0) lineHeight_ = emptyHeight;
    endLine();
    top_ += std::max(0.0, space);
  }
  void finish() {
    endLine();
    box_.setContentSize({width_, top_});
    for (const Piece& piece : pieces_) {
      // In a box 44 high, a line whose middle is 12 from the top stands at y 32.
      piece.element->setPosition(piece.x, top_ - piece.middle);
      box_.addChild(piece.element);
    }
  }

 private:
  struct Piece {
    Ref<HXUIElement> element;
    double x;
    double middle = 0;  // from the top
  };
  // The height of a line is known only at its end, so its pieces, from placed_ on, get their
  // middle here.
  void endLine() {
    for (; placed_ < pieces_.size(); ++placed_) pieces_[placed_].middle = top_ + lineHeight_ / 2;
    top_ += lineHeight_;
    lineHeight_ = x_ = 0;
  }

  HXUIElement& box_;
  double maxWidth_, x_ = 0, top_ = 0, lineHeight_ = 0, width_ = 0;
  std::vector<Piece> pieces_;
  size_t placed_ = 0;
};

/// Its left end stays in place when it is drawn narrower than it was measured.
Ref<HXUIElement> textOf(const TextRun& run, std::string_view line) {
  auto text = HXUILabelTTF::create(line, run.fontSize, run.color);
  text->setAnchorPointScpTo(0, 0.5);
  return text;
}

Ref<HXUIElement> imageOf(const TextRun& run) {
  auto image = HXUIImage::create();
  image->setFile(run.content);
  return image;
}

Ref<HXUIElement> digitsOf(const TextRun& run) {
  auto digits = HXUILabelAtlasFont::create();
  digits->setCharMapFileName(run.atlas);
  digits->setStartChar(run.startChar);
  digits->setWidth(run.cell.w);
  digits->setHeight(run.cell.h);
  digits->setText(run.content);
  return digits;
}
}  // namespace

void HXUIFreeTextBox::setShowText(std::string_view markup) {
  markup_ = markup.substr(0, longestMarkup);
  removeAllChildrenWithCleanup();
  // Tags of the old children were indexes into this list, so both go together.
  hooks_.clear();
  TextFlow flow(*this, maxWidth_);
  size_t lines = 0;
  for (const TextRun& run : parseMarkup(markup_)) {
    if (oneLine_ && run.kind == TextRun::Kind::Text) {
      const std::string shown = shortenLine(run.content, run.fontSize, flow.room());
      if (!shown.empty()) flow.add(answering(textOf(run, shown), run), true);
      // Text that came back shortened has filled the line, and what follows is dropped.
      if (shown != run.content) break;
    } else if (run.kind == TextRun::Kind::Break) {
      if (oneLine_) break;
      flow.newLine(run.space, run.fontSize);
    } else if (run.kind == TextRun::Kind::Gap) {
      flow.gap(run.space);
    } else if (run.kind == TextRun::Kind::Text) {
      bool first = true;
      for (std::string_view line : breakLines(run.content, run.fontSize, maxWidth_, flow.room())) {
        // This leaves only the current run; lines keeps counting, so later text runs add nothing
        // either.
        if (++lines > mostPieces) break;
        // The first part goes on in the line where the last run ended.
        if (!std::exchange(first, false)) flow.newLine(0, run.fontSize);
        if (!line.empty()) flow.add(answering(textOf(run, line), run), true);
      }
    } else {
      Ref<HXUIElement> piece = run.kind == TextRun::Kind::Image ? imageOf(run) : digitsOf(run);
      piece->setScale(run.scale);
      if (run.mirrored) piece->setScaleX(-run.scale);
      flow.add(answering(piece, run), false);
    }
  }
  flow.finish();
}

/// Makes the piece call the run's hook.
Ref<HXUIElement> HXUIFreeTextBox::answering(Ref<HXUIElement> piece, const TextRun& run) {
  if (run.hook.empty()) return piece;
  // Taken before the push_back, so it is the index of this run's own hook.
  piece->setTag(static_cast<int>(hooks_.size()));
  piece->setTouchHandler(Touch::Tap, "onRunTapped", this);
  hooks_.push_back({run.hook, run.data});
  return piece;
}

/// Texts from outside name any hook: one that the view lacks does nothing.
void HXUIFreeTextBox::onRunTapped(HXUIElement& run) {
  const Hook& hook = hooks_.at(run.getTag());
  if (const Bindable* view = receiver(); !view || !view->findMethod(hook.method)) return;
  const Value args[] = {Value(hook.data)};
  callNamed({hook.method, nullptr}, args);
}
