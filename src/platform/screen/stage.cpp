/*
 * Draws looks into textures and copies these to the screen in later frames, which saves drawing
 * them again. show turns a look, its shading and its fitted size and angle into a key; pictureOf
 * finds, replaces or adds the picture under it, tileOf draws the tiles in sight, and place puts
 * them on the screen, through SDL or, where the frame lies in memory, through blendInMemory.
 * beginFrame must come before a frame's placing, for it resets the clip, the count of drawn pixels
 * and the waiting lists by which pictureOf decides. endFrame presents first and then lets makeRoom
 * drop old pictures by the total in keptBytes_. coveredBy diverts show and fill to a canvas of its
 * own, past the kept pictures.
 */
#include "platform/screen/stage.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "core/error.h"
#include "platform/screen/overlay.h"

namespace {
constexpr int tileSide = 1024;
constexpr double largeSide = 160;  // pixels: anything smaller is drawn anew sooner than stretched or turned
// whole clamps both edges of a box to this, so a width is at most 2e8 and still fits an int.
constexpr double farthest = 1e8;   // pixels that an int still counts
constexpr size_t bytesOfAnEntry = 512;
constexpr double pixelsOfAFrame = 20'000;  // drawing so many takes about a millisecond
constexpr int framesUntilRest = 2, framesOfKin = 8;

// Mirrored transforms count as upright too; callers that mind look at the signs of a and d
// themselves.
bool isUpright(const Transform& t) { return std::abs(t.b) + std::abs(t.c) < 1e-9; }

// Adds up the two parts of each mapped edge instead of taking its true length, so a turned box
// counts as somewhat larger than it is.
bool isLarge(Size box, const Transform& t) {
  return std::max((std::abs(t.a) + std::abs(t.b)) * box.w, (std::abs(t.c) + std::abs(t.d)) * box.h) >
         largeSide;
}

/// Sizes and angles that differ by less than a pixel, or three when turned, share a picture.
LookKey fitted(LookKey look, Size box, const Transform& t) {
  // The step goes into the key as well, which keeps upright and turned pictures apart even where
  // their counts agree.
  const double step = isUpright(t) ? 1 : 3;
  auto steps = [&](double pixels) {
    // Rounds away from zero and keeps the sign, so a mirrored size differs from a plain one: 40.2
    // gives 41 and -40.2 gives -41. The 1e-6 keeps a tiny excess, as in 40.0000001, from becoming
    // 41.
    return std::copysign(std::ceil(std::abs(pixels) / step - 1e-6), pixels);
  };
  return look.with(step, steps(t.a * box.w), steps(t.b * box.w), steps(t.c * box.h), steps(t.d * box.h));
}

// Rounds the two edges, not the width, so that boxes which touch still touch afterwards. From x
// 0.4 with width 10.3 the edges become 0 and 11, and a neighbour that starts at 10.7 starts at 11.
SDL_Rect whole(Rect box) {
  auto near = [](double value) {
    return static_cast<int>(std::floor(std::clamp(value, -farthest, farthest) + 0.5));
  };
  const int x = near(box.x), y = near(box.y);
  return {x, y, near(box.x + box.w) - x, near(box.y + box.h) - y};
}

// Cuts off the fraction: an opacity of 0.5 comes as 127.5 and becomes 127.
Uint8 channel(double value) { return static_cast<Uint8>(std::clamp(value, 0.0, 255.0)); }

/// The pixels that a software renderer works on; null for any other, or when they are not 0xAARRGGBB.
SDL_Surface* windowPixels(SDL_Renderer* renderer) {
  SDL_RendererInfo info;
  if (SDL_GetRendererInfo(renderer, &info) != 0 || !(info.flags & SDL_RENDERER_SOFTWARE)) return nullptr;
  SDL_Surface* surface = SDL_GetWindowSurface(SDL_RenderGetWindow(renderer));
  return surface && surface->format->BytesPerPixel == 4 && surface->format->Rmask == 0xff0000 ? surface
                                                                                              : nullptr;
}

/// The first column of a row on which something was drawn, and the end of the last.
std::pair<int, int> drawnColumns(std::span<const uint32_t> row) {
  auto isDrawn = [](uint32_t pixel) { return pixel >> 24 != 0; };
  const auto first = std::find_if(row.begin(), row.end(), isDrawn);
  if (first == row.end()) return {0, 0};
  // The reverse search stops at the last drawn pixel, and its distance from rend is one past that
  // index. Opacities 0, 0, 9, 0, 7, 0 give {2, 5}; the gap in between is included.
  return {first - row.begin(), row.rend() - std::find_if(row.rbegin(), row.rend(), isDrawn)};
}

/// The smallest box around all that was drawn.
SDL_Rect usedPart(const Bitmap& bitmap) {
  // These starting values lie at the opposite edges, so a bitmap without any drawn pixel ends with
  // a width of zero or less. tileOf tests for just that.
  int left = bitmap.width, right = 0, top = bitmap.height, bottom = 0;
  for (int y = 0; y < bitmap.height; ++y) {
    const auto [first, end] =
        drawnColumns(std::span(bitmap.pixels).subspan(size_t(y) * bitmap.width, bitmap.width));
    if (first == end) continue;
    left = std::min(left, first);
    right = std::max(right, end);
    top = std::min(top, y);
    bottom = y + 1;
  }
  return {left, top, right - left, bottom - top};
}

/// What a colour was multiplied by, the other way round and in 65536ths, for each opacity.
constexpr auto gains = [] {
  // Entry 0 stays 0, which avoids a division by zero; finished returns before it would need it.
  std::array<uint32_t, 256> gains{};
  for (uint32_t alpha = 1; alpha < 256; ++alpha) gains[alpha] = (255 << 16) / alpha;
  return gains;
}();

/// A canvas holds colours multiplied by their opacity; the renderer wants them plain.
uint32_t finished(uint32_t pixel, const Shade& shade) {
  // Divides out the opacity first and then applies gray, hostile and flashes in this order, each
  // on the result of the one before. The opacity itself is never changed, so bounds and rows
  // measured by it stay true.
  const uint32_t alpha = pixel >> 24;
  if (alpha == 0 || (alpha == 255 && !shade.gray && !shade.flashes && !shade.hostile)) return pixel;
  const uint32_t gain = gains[alpha];
  // At opacity 128 the gain is 130560, and a stored 64 becomes 127. The largest product, 255 times
  // the gain for opacity 1, still fits 32 bits. The limit of 255 catches a colour stored larger
  // than its opacity.
  auto plain = [&](int shift) { return std::min(255u, (pixel >> shift & 0xff) * gain >> 16); };
  uint32_t r = plain(16), g = plain(8), b = plain(0);
  // The weights add up to 256, so white stays 255 after the shift.
  if (shade.gray) r = g = b = (r * 77 + g * 151 + b * 28) >> 8;
  if (shade.hostile) {  // black and white stay; all between them keeps only its brightness
    // The 1 in the maximum prevents a division by zero for black. Pure red and pure green both
    // become 255, 0, 63, while a gray of 100 becomes 138, 39, 63. As r ends no smaller than g, the
    // unsigned r - g cannot wrap.
    const uint32_t most = std::max({r, g, b, 1u}), least = std::min({r, g, b});
    r = most + most * (255 - most) / 400;
    g = least * least / most * least / most * least / 255;
    b = g + (r - g) / 4;
  }
  // Shadows and glows, which are seen through, stay as they are.
  if (shade.flashes && alpha > 128)
    for (uint32_t* part : {&r, &g, &b}) *part += (255 - *part) * 3 / 4;
  return alpha << 24 | r << 16 | g << 8 | b;
}
}  // namespace

void Stage::Free::operator()(SDL_Renderer* renderer) const { SDL_DestroyRenderer(renderer); }
void Stage::Free::operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
void Stage::Free::operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }

Stage::Stage(SDL_Renderer* renderer) : renderer_(renderer) {}

Stage::Stage(Size pixels)
    : memory_(SDL_CreateRGBSurfaceWithFormat(0, int(pixels.w), int(pixels.h), 32, SDL_PIXELFORMAT_RGB888)),
      renderer_(SDL_CreateSoftwareRenderer(memory_.get())) {
  // Also catches a failed surface, since SDL makes no software renderer without one.
  check(renderer_ != nullptr, "there is no memory for a picture of the screen");
  // Set before the first frame, so that pictures prepared earlier already get textures that can be
  // locked.
  screen_ = memory_.get();
}

// Members go in the reverse order of their declaration: first the textures in pictures_, then the
// renderer that made them, then the surface it draws on. Declaring them in another order would
// break this.
Stage::~Stage() = default;

Size Stage::size() const {
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer_.get(), &width, &height);
  return {double(width), double(height)};
}

// ---- frames

void Stage::beginFrame(Color ground) {
  ++frame_;
  drawnPixels_ = 0;
  // Asked for anew in each frame, because SDL replaces a window's surface when the window changes
  // its size.
  screen_ = memory_ ? memory_.get() : windowPixels(renderer_.get());
  // The counts of the last frame become the ones to read, and an empty list collects this frame's.
  // A picture that nobody asks for during one frame thus starts waiting from zero again.
  putOffBefore_ = std::exchange(putOff_, {});
  const Size all = size();
  setClip({0, 0, all.w, all.h});
  SDL_SetRenderDrawColor(renderer_.get(), channel(ground.r), channel(ground.g), channel(ground.b), 255);
  SDL_RenderClear(renderer_.get());
}

void Stage::endFrame() {
  SDL_RenderPresent(renderer_.get());
  // Comes after all placing, so no Picture reference is in use when pictures are removed.
  if (keptBytes_ > room) makeRoom();
}

/// Frees a quarter at once, so that this is seldom needed. What is on the screen stays.
void Stage::makeRoom() {
  // Pictures shown in this frame are left out, so the kept bytes may stay above the room if one
  // frame needs that much.
  std::vector<std::pair<int64_t, uint64_t>> byAge;
  for (const auto& [key, picture] : pictures_)
    if (picture.shown < frame_) byAge.emplace_back(picture.shown, key);
  std::sort(byAge.begin(), byAge.end());
  for (const auto& [shown, key] : byAge) {
    // With a room of 256 MiB this goes on until 192 MiB or less are left.
    if (keptBytes_ <= room / 4 * 3) break;
    const auto gone = pictures_.extract(key);
    keptBytes_ -= gone.mapped().bytes;
    // The entry may already name a newer picture of the look, which must stay. An entry of a kin
    // can go on naming the removed key; standInFor then finds no picture and gives null.
    if (auto latest = latest_.find(gone.mapped().look); latest != latest_.end() && latest->second == key)
      latest_.erase(latest);
  }
}

Bitmap Stage::picture() const {
  const Size all = size();
  Bitmap bitmap{int(all.w), int(all.h), std::vector<uint32_t>(static_cast<size_t>(all.w * all.h))};
  SDL_RenderReadPixels(renderer_.get(), nullptr, SDL_PIXELFORMAT_ARGB8888, bitmap.pixels.data(),
                       bitmap.width * 4);
  return bitmap;
}

void Stage::setClip(Rect pixels) {
  // Keeps the rounded box, so that show, fill and blendInMemory cut at the same pixels as SDL
  // does. blendInMemory writes past the renderer and has to apply the clip itself.
  const SDL_Rect box = whole(pixels);
  clip_ = {double(box.x), double(box.y), double(box.w), double(box.h)};
  SDL_RenderSetClipRect(renderer_.get(), &box);
}

// ---- placing

void Stage::show(LookKey look, Size box, const Transform& toPixels, const Shade& shade, const Draw& draw,
                 std::optional<LookKey> kin) {
  // For coveredBy the look goes straight onto the stencil: nothing is kept, and shade and clip
  // play no part.
  if (stencil_) {
    stencil_->setTransform(toPixels);
    return draw(*stencil_);
  }
  const Transform& t = toPixels;
  const double area = t.a * t.d - t.b * t.c;
  // The transform is inverted further on, which needs an area other than zero. The test also turns
  // away infinite and undefined values.
  if (!std::isnormal(area) || !std::isfinite(t.tx + t.ty) || clip_.w <= 0 || clip_.h <= 0) return;

  // Something large is drawn upright and turned by the renderer.
  Transform drawn{t.a, t.b, t.c, t.d, 0, 0};
  // The offset is left out of what is drawn and rounded here, so a look that merely moves keeps
  // its key and is copied pixel for pixel.
  Transform toScreen{1, 0, 0, 1, std::floor(t.tx + 0.5), std::floor(t.ty + 0.5)};
  if (isUpright(t) && t.a < 0) {  // one picture serves both sides
    drawn.a = -t.a;
    toScreen.a = -1;
  } else if (!isUpright(t) && isLarge(box, t)) {
    // Splits the transform into a scale to draw with and a turn for the renderer, which is exact
    // while the axes stay at right angles. A quarter turn at double size, {0, 2, -2, 0}, has area
    // 4 and along 2: it is drawn with {2, 0, 0, 2} and turned by {0, 1, -1, 0}.
    const double along = std::hypot(t.a, t.b);
    drawn = {along, 0, 0, area / along, 0, 0};
    toScreen = {t.a / along, t.b / along, -t.b / along, t.a / along, t.tx, t.ty};
  }
  // These three are worked into the pixels by finished, so they belong to the key. Tint and
  // opacity are applied when placing, and one picture serves all their values.
  look = look.with(shade.gray, shade.flashes, shade.hostile);
  const uint64_t key = fitted(look, box, drawn).value;
  Picture& picture = pictureOf(look, kin, key, box, drawn, draw);
  if (picture.key != key || picture.part < 1)
    toScreen = toScreen.after(drawn.after(picture.toPixels.inverse()));

  // Brings the clip back into the picture's own pixels, so that tiles out of sight are not even
  // drawn.
  const Rect all = picture.bounds, seen = common(boundsOf(clip_, toScreen.inverse()), all);
  if (seen.w <= 0 || seen.h <= 0) return;
  // If columns 1500 to 2500 of the picture are in sight, this visits tile columns 1 and 2.
  for (int row = int(seen.y - all.y) / tileSide; row * tileSide < seen.y + seen.h - all.y; ++row)
    for (int column = int(seen.x - all.x) / tileSide; column * tileSide < seen.x + seen.w - all.x; ++column)
      place(tileOf(picture, column, row, shade, draw), toScreen, shade);
}

bool Stage::prepare(LookKey look, Size box, const Transform& toPixels, const Draw& draw) {
  // Stops at 160 of 256 MiB, below the mark down to which makeRoom clears.
  if (keptBytes_ > room / 8 * 5) return false;
  look = look.with(false, false, false);
  // Matches the key that show makes for an unshaded look if that draws with the same transform, so
  // not for mirrored or for large turned ones. The transform should have no offset: the key
  // ignores it, but the picture would keep it.
  const uint64_t key = fitted(look, box, toPixels).value;
  if (pictures_.contains(key) || reducedOf(look, toPixels)) return true;
  Picture& picture = addPicture(look, key, toPixels, draw, true);
  // Draws every tile now, in sight or not, so that showing the picture later needs no drawing. The
  // pixels count towards the current frame's share.
  for (int row = 0; row * tileSide < picture.bounds.h; ++row)
    for (int column = 0; column * tileSide < picture.bounds.w; ++column)
      tileOf(picture, column, row, {}, draw);
  return true;
}

void Stage::place(const Tile& tile, const Transform& t, const Shade& shade) {
  SDL_Texture* texture = tile.texture.get();
  if (!texture) return;
  const bool upright = isUpright(t) && t.a > 0 && t.d > 0;
  // An opaque tile that is neither faded nor turned hides what lies below, so it can be copied
  // without blending.
  const bool covers = tile.opaque && shade.opacity >= 1 && upright;
  // On a frame in memory SDL is left with just the plain copy of opaque tiles in their own size
  // and the default tint.
  if (screen_ && !(covers && t.a == 1 && t.d == 1 && shade.tint == Color()))
    return blendInMemory(tile, t, shade);
  const SDL_Color color{channel(shade.tint.r), channel(shade.tint.g), channel(shade.tint.b),
                        channel(shade.opacity * 255)};
  SDL_SetTextureBlendMode(texture, covers ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
  if (upright) {
    SDL_SetTextureColorMod(texture, color.r, color.g, color.b);
    SDL_SetTextureAlphaMod(texture, color.a);
    const SDL_Rect to = whole(boundsOf(tile.place, t));
    SDL_RenderCopy(renderer_.get(), texture, nullptr, &to);
    return;
  }
  // SDL_RenderGeometry ignores a texture's colour and opacity settings, so each corner carries
  // them. The two triangles share the diagonal from corner 0 to corner 2.
  auto corner = [&](float x, float y) {
    const Point at = t.apply({tile.place.x + x * tile.place.w, tile.place.y + y * tile.place.h});
    return SDL_Vertex{{float(at.x), float(at.y)}, color, {x, y}};
  };
  const SDL_Vertex corners[] = {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)};
  constexpr int triangles[] = {0, 1, 2, 0, 2, 3};
  SDL_RenderGeometry(renderer_.get(), texture, corners, 4, triangles, 6);
}

void Stage::blendInMemory(const Tile& tile, const Transform& t, const Shade& shade) {
  const SDL_Rect all = whole(boundsOf(tile.place, t)), clip = whole(clip_);
  const SDL_Rect screen{0, 0, screen_->w, screen_->h};
  SDL_Rect seen, to;
  void* pixels = nullptr;
  int pitch = 0;
  // The second cut, by the surface itself, keeps the writes below inside its memory even if the
  // clip reaches beyond it.
  if (!SDL_IntersectRect(&all, &clip, &seen) || !SDL_IntersectRect(&seen, &screen, &to)) return;
  SDL_RenderFlush(renderer_.get());  // what lies below comes first
  if (SDL_LockTexture(tile.texture.get(), nullptr, &pixels, &pitch) != 0) return;
  const Overlay overlay({channel(shade.tint.r), channel(shade.tint.g), channel(shade.tint.b)},
                        channel(shade.opacity * 255));
  const Overlay::Picture picture{static_cast<uint32_t*>(pixels), int(tile.place.w), int(tile.place.h),
                                 pitch / 4};
  // Leads from a screen pixel back to the tile: first undo the placing, then count from the tile's
  // own corner.
  const Transform toTile = Transform{1, 0, 0, 1, -tile.place.x, -tile.place.y}.after(t.inverse());
  const bool isOnWholePixels = isUpright(t) && std::abs(t.a) == 1 && t.d == 1, isMirrored = t.a < 0;
  const int rightEdge = all.x + all.w;
  // Mirrored columns count from the right edge. For a tile on pixels 100 to 150 of which 100 to
  // 130 are seen, the first column is 150 - 130 = 20.
  const int firstSeen = isMirrored ? rightEdge - (to.x + to.w) : to.x - all.x;  // of the tile's columns
  for (int y = to.y; y < to.y + to.h; ++y) {
    uint32_t* below = static_cast<uint32_t*>(screen_->pixels) + y * screen_->pitch / 4;
    if (!isOnWholePixels) {
      // Samples at the middle of each pixel; toTile's a and b are the step within the tile for one
      // pixel to the right.
      overlay(picture, toTile.apply({to.x + 0.5, y + 0.5}), {toTile.a, toTile.b}, below + to.x, to.w);
      continue;
    }
    // In this branch the tile has its own height, so each screen row has exactly one entry in
    // rows. Its empty ends need no blending.
    const auto [firstDrawn, endDrawn] = tile.rows[y - all.y];
    const int first = std::max(firstSeen, firstDrawn), end = std::min(firstSeen + to.w, endDrawn);
    overlay(picture.pixels + (y - all.y) * picture.stride + first,
            below + (isMirrored ? rightEdge - end : all.x + first), end - first, isMirrored);
  }
  SDL_UnlockTexture(tile.texture.get());
}

void Stage::fill(Size box, const Transform& toPixels, const Shade& shade) {
  const Rect all{0, 0, box.w, box.h};
  // A turned box has slanted edges that SDL_RenderFillRect cannot draw, and a stencil needs it on
  // a canvas; both go the way of a look.
  if (stencil_ || !isUpright(toPixels))
    return show(LookKey().with("fill", box), box, toPixels, shade,
                [&](Canvas& canvas) { canvas.box(all, 0, Color()); });
  const SDL_Rect to = whole(common(boundsOf(all, toPixels), clip_));
  if (to.w <= 0 || to.h <= 0) return;
  SDL_SetRenderDrawBlendMode(renderer_.get(), shade.opacity < 1 ? SDL_BLENDMODE_BLEND : SDL_BLENDMODE_NONE);
  SDL_SetRenderDrawColor(renderer_.get(), channel(shade.tint.r), channel(shade.tint.g), channel(shade.tint.b),
                         channel(shade.opacity * 255));
  SDL_RenderFillRect(renderer_.get(), &to);
}

// ---- keeping

Stage::Picture& Stage::pictureOf(LookKey look, std::optional<LookKey> kin, uint64_t key, Size box,
                                 const Transform& toPixels, const Draw& draw) {
  auto found = pictures_.find(key);
  if (Picture* reduced = found == pictures_.end() && kin ? reducedOf(look, toPixels) : nullptr)
    found = pictures_.find(reduced->key);
  if (found == pictures_.end()) {
    // While something large grows or shrinks, its last picture is stretched; it is drawn anew once it rests.
    // So it is with all things in a frame that has drawn its share.
    const bool isBusy = drawnPixels_ > pixelsOfAFrame, costs = isLarge(box, toPixels) || isBusy;
    const int waited = costs ? putOffBefore_[key] : framesUntilRest;
    Picture* standIn = waited < framesUntilRest ? standInFor(look, toPixels) : nullptr;
    if (!standIn && kin && isBusy && waited < framesOfKin) standIn = standInFor(*kin, toPixels);
    if (standIn) {
      putOff_[key] = waited + 1;
      standIn->shown = frame_;
      return *standIn;
    }
    addPicture(look, key, toPixels, draw, kin.has_value());
    found = pictures_.find(key);
  }
  found->second.shown = frame_;
  // Lets the picture shown last stand in for other looks of the same kin.
  if (kin) latest_[kin->value] = found->first;
  return found->second;
}

/// Each moment of an animated blast would take a frame's time: it is drawn in a part of its size, and
/// stretched. That takes longer in every frame, so what would hardly shrink is drawn whole.
Stage::Picture& Stage::addPicture(LookKey look, uint64_t key, Transform toPixels, const Draw& draw,
                                  bool isAnimated) {
  constexpr double hugeSide = 300, reducedSide = 260;
  // Runs draw on a canvas just to learn which area it touches. Since draw runs again for every
  // tile, and once more here after a reduction, it must give the same result each time.
  auto boundsAt = [&draw](const Transform& transform) {
    Canvas measure;
    measure.setTransform(transform);
    draw(measure);
    return measure.touched();
  };
  Rect bounds = boundsAt(toPixels);
  const double side = std::max(bounds.w, bounds.h),
               part = isAnimated && side > hugeSide ? reducedSide / side : 1;
  if (part < 1) {
    // A side of 650 pixels gives a part of 0.4 and is drawn about 260 wide; one of 290 stays
    // whole.
    toPixels = Transform{part, 0, 0, part, 0, 0}.after(toPixels);
    bounds = boundsAt(toPixels);
  }
  // The key must not be in use yet; both callers look first. The reference stays valid as the map
  // grows, since an unordered_map does not move its elements.
  Picture& picture =
      pictures_.emplace(key, Picture{toPixels, bounds, {}, look.value, key, frame_, frame_, part})
          .first->second;
  // Even a picture without any pixels is charged for its entry, so empty ones cannot pile up
  // uncounted.
  keptBytes_ += picture.bytes = bytesOfAnEntry;
  latest_[look.value] = key;
  return picture;
}

Stage::Picture* Stage::standInFor(LookKey look, const Transform& toPixels) {
  const auto latest = latest_.find(look.value);
  const auto found = latest == latest_.end() ? pictures_.end() : pictures_.find(latest->second);
  if (found == pictures_.end()) return nullptr;
  Picture& picture = found->second;
  // The kept transform is already reduced, so multiplying by part compares full sizes: drawn at
  // half size and wanted at its full one, the stretch is 2 and the product 1.
  auto isNear = [&picture](double stretch) {
    return stretch * picture.part > 0.4 && stretch * picture.part < 1.6;
  };
  const Transform &wanted = toPixels, &kept = picture.toPixels;
  // Compares just the lengths of the axes, so a picture at another angle may stand in.
  const bool fits = isNear(std::hypot(wanted.a, wanted.b) / std::hypot(kept.a, kept.b)) &&
                    isNear(std::hypot(wanted.c, wanted.d) / std::hypot(kept.c, kept.d));
  // A whole picture made in this very frame does not stand in, so a look that first appears in two
  // sizes at once is drawn in both.
  return fits && (picture.made < frame_ || picture.part < 1) ? &picture : nullptr;
}

/// What was drawn in a part of its size is as sharp in a similar one.
Stage::Picture* Stage::reducedOf(LookKey look, const Transform& toPixels) {
  // standInFor disregards angles, so both transforms are tested for being upright here.
  Picture* picture = isUpright(toPixels) ? standInFor(look, toPixels) : nullptr;
  return picture && picture->part < 1 && isUpright(picture->toPixels) ? picture : nullptr;
}

const Stage::Tile& Stage::tileOf(Picture& picture, int column, int row, const Shade& shade,
                                 const Draw& draw) {
  // Row and column share one number, the row in the upper half. The entry is made before drawing,
  // and a tile that turns out empty keeps it, so it is not drawn again.
  auto [entry, isNew] = picture.tiles.try_emplace(int64_t{row} << 32 | column);
  Tile& tile = entry->second;
  if (!isNew) return tile;
  ++drawnCount_;
  const Rect all = picture.bounds;
  // Tiles at the right and lower edge are cut to the picture: a width of 2500 gives 1024, 1024 and
  // 452.
  const Rect part = common(all, {all.x + column * tileSide, all.y + row * tileSide, tileSide, tileSide});
  drawnPixels_ += part.w * part.h;
  canvas_.clear(int(part.w), int(part.h));
  // Shifts the picture so that this tile's corner falls on the canvas's 0, 0.
  canvas_.setTransform(Transform{1, 0, 0, 1, -part.x, -part.y}.after(picture.toPixels));
  draw(canvas_);
  Bitmap& bitmap = canvas_.picture();
  const SDL_Rect used = usedPart(bitmap);
  if (used.w <= 0) return tile;

  uint32_t* first = &bitmap.pixels[static_cast<size_t>(used.y) * bitmap.width + used.x];
  uint32_t inAll = ~0u;
  tile.rows.reserve(used.h);
  for (int y = 0; y < used.h; ++y) {
    const std::span row(first + y * bitmap.width, used.w);
    // Writes the finished pixel back and joins it to inAll by AND, whose top byte stays 255 only
    // if every pixel is fully opaque.
    for (uint32_t& pixel : row) inAll &= pixel = finished(pixel, shade);
    tile.rows.push_back(drawnColumns(row));
  }
  tile.opaque = inAll >> 24 == 255;
  tile.place = {part.x + used.x, part.y + used.y, double(used.w), double(used.h)};
  // blendInMemory locks the texture, which SDL allows for streaming ones only.
  tile.texture.reset(SDL_CreateTexture(renderer_.get(), SDL_PIXELFORMAT_ARGB8888,
                                       screen_ ? SDL_TEXTUREACCESS_STREAMING : SDL_TEXTUREACCESS_STATIC,
                                       used.w, used.h));
  // The row length is that of the whole bitmap, so SDL skips the empty margins and takes just the
  // used part.
  SDL_UpdateTexture(tile.texture.get(), nullptr, first, bitmap.width * 4);
  SDL_SetTextureScaleMode(tile.texture.get(), SDL_ScaleModeLinear);
  const size_t bytes = sizeof(uint32_t) * used.w * used.h;
  // Both totals grow by the same amount, so makeRoom can later subtract exactly what the picture
  // added.
  picture.bytes += bytes;
  keptBytes_ += bytes;
  return tile;
}

// ---- stencils

std::vector<Rect> Stage::coveredBy(const std::function<void()>& work, double opacity, bool inverted) {
  const Size all = size();
  Canvas canvas(int(all.w), int(all.h));
  // Remembers the outer stencil, so that a call made from within work leaves the outer one in
  // place afterwards.
  Canvas* outer = std::exchange(stencil_, &canvas);
  work();
  stencil_ = outer;

  const Bitmap& bitmap = canvas.picture();
  // An opacity of 1 would give 255, which no pixel exceeds; with 254, fully opaque pixels still
  // count. An opacity of 0.5 gives 127, so 128 is the first to count.
  const uint32_t least = std::min<uint32_t>(channel(opacity * 255), 254);
  std::vector<Rect> boxes;
  for (int y = 0; y < bitmap.height; ++y) {
    const uint32_t* row = &bitmap.pixels[static_cast<size_t>(y) * bitmap.width];
    auto counts = [&](uint32_t pixel) { return (pixel >> 24 > least) != inverted; };
    for (const uint32_t *end = row + bitmap.width, *from = row;
         (from = std::find_if(from, end, counts)) != end;) {
      const uint32_t* to = std::find_if_not(from, end, counts);
      const Rect run{double(from - row), double(y), double(to - from), 1};
      // A run continues a box that has the same columns and ends right at this row, so a block 10
      // wide and 3 high gives one box. The search starts at the newest boxes, where a match is
      // likeliest.
      auto above = std::find_if(boxes.rbegin(), boxes.rend(), [&](const Rect& box) {
        return box.x == run.x && box.w == run.w && box.y + box.h == run.y;
      });
      if (above == boxes.rend())
        boxes.push_back(run);
      else
        ++above->h;
      from = to;
    }
  }
  return boxes;
}
