// Chat and mail.
#include "platform/screen/sketch.h"

namespace {
/// A thin line at the foot of its box, which keeps it clear of the text above.
SKETCH(divider) { s.canvas.box({s.box.x, s.box.y, s.box.w, 2}, 1, s.paint({150, 166, 194}, 0.3)); }

/// The bubble of a voice message, with a sound wave; the player's own is green.
SKETCH(voice) {
  constexpr double heights[] = {0.1, 0.22, 0.3, 0.16, 0.26, 0.08, 0.2}, step = 8, margin = 16;
  const bool isOwn = containsAny(s.name, {"_01_"});
  s.canvas.box(s.box, s.length(0.4), s.shaded(isOwn ? Color{104, 184, 112} : Color{96, 150, 214}));
  for (int bar = 0; margin + bar * step <= s.box.w - margin; ++bar) {
    const double x = (margin + bar * step) / s.box.w, height = heights[bar % std::size(heights)];
    s.canvas.line(s.at(x, 0.5 - height), s.at(x, 0.5 + height), 3, s.paint({240, 248, 255}));
  }
}

/// A closed envelope with its seal, or a pale one that has been opened.
SKETCH(envelope) {
  const bool isRead = s.name.ends_with("_read");
  const Color paper = isRead ? Color{150, 162, 186} : Color{244, 226, 180};
  const Color fold = isRead ? Color{96, 108, 134} : Color{178, 142, 84};
  if (isRead) s.canvas.polygon({s.at(0.05, 0.68), s.at(0.95, 0.68), s.at(0.5, 0.98)}, s.paint(fold));
  const Point corner = s.at(0.04, 0.1);
  s.canvas.box({corner.x, corner.y, s.box.w * 0.92, s.box.h * 0.62}, s.length(0.06), s.shaded(paper));
  for (double x : {0.08, 0.92}) s.canvas.line(s.at(x, 0.68), s.at(0.5, 0.36), 2, s.paint(fold));
  if (!isRead) s.canvas.ellipse(s.at(0.5, 0.37), s.length(0.1), s.length(0.1), s.shaded({204, 72, 64}));
}
}  // namespace
