// Where a frame is put together. Each look is drawn once, pixel for pixel as it is shown, and kept as a
// picture; from then on SDL's renderer only copies it, which is quick with or without a graphics processor.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <unordered_map>

#include "platform/screen/canvas.h"
#include "platform/screen/lookkey.h"

struct SDL_Renderer;
struct SDL_Surface;
struct SDL_Texture;

/// What is done to a look when it is placed.
struct Shade {
  Color tint;
  double opacity = 1;
  bool gray = false, flashes = false, hostile = false;
};

class Stage {
 public:
  using Draw = std::function<void(Canvas&)>;

  /// Makes the stage of a window, and takes its renderer over.
  explicit Stage(SDL_Renderer* renderer);
  /// Makes a stage in memory, which needs no display.
  explicit Stage(Size pixels);
  ~Stage();

  /// How many bytes the kept pictures may take. Beyond them, those go that were not shown for the longest
  /// time.
  size_t room = 256 << 20;
  size_t keptBytes() const { return keptBytes_; }
  /// Counts the pictures drawn so far.
  int drawnCount() const { return drawnCount_; }
  Size size() const;

  void beginFrame(Color ground);
  void endFrame();
  /// Gives what is on the stage now. The stage of a window knows it only before the frame's end.
  Bitmap picture() const;

  /// Places a look, which is about as large as the box from 0, 0. `draw` is called unless the look is kept.
  /// In a frame that has drawn its share, another look of the same kin may be shown for a moment.
  void show(LookKey look, Size box, const Transform& toPixels, const Shade& shade, const Draw& draw,
            std::optional<LookKey> kin = {});
  /// Draws a look that will be shown in this size. False when the room is nearly full.
  bool prepare(LookKey look, Size box, const Transform& toPixels, const Draw& draw);
  void fill(Size box, const Transform& toPixels, const Shade& shade);

  /// Limits the drawing to a part of the stage, in pixels.
  void setClip(Rect pixels);
  Rect clip() const { return clip_; }
  /// Runs `work` without showing anything. Gives the boxes, in pixels, that make up what it would have
  /// covered with more than that opacity; inverted: all the rest.
  std::vector<Rect> coveredBy(const std::function<void()>& work, double opacity, bool inverted);

 private:
  struct Free {
    void operator()(SDL_Renderer* renderer) const;
    void operator()(SDL_Surface* surface) const;
    void operator()(SDL_Texture* texture) const;
  };
  /// Large pictures are drawn in pieces, each when it first comes into sight.
  struct Tile {
    std::unique_ptr<SDL_Texture, Free> texture;  // null when nothing is on it
    Rect place;
    bool opaque = false;
    std::vector<std::pair<int, int>> rows;  // where on each something begins and ends
  };
  struct Picture {
    Transform toPixels;  // as it was drawn: the look's 0, 0 is pixel 0, 0
    Rect bounds;
    std::unordered_map<int64_t, Tile> tiles;
    uint64_t look = 0, key = 0;
    int64_t made = 0, shown = 0;  // frames
    double part = 1;              // of its size, in which it was drawn
    size_t bytes = 0;
  };

  Picture& pictureOf(LookKey look, std::optional<LookKey> kin, uint64_t key, Size box,
                     const Transform& toPixels, const Draw& draw);
  Picture& addPicture(LookKey look, uint64_t key, Transform toPixels, const Draw& draw, bool isAnimated);
  Picture* standInFor(LookKey look, const Transform& toPixels);
  Picture* reducedOf(LookKey look, const Transform& toPixels);
  const Tile& tileOf(Picture& picture, int column, int row, const Shade& shade, const Draw& draw);
  void place(const Tile& tile, const Transform& toScreen, const Shade& shade);
  void blendInMemory(const Tile& tile, const Transform& toScreen, const Shade& shade);
  void makeRoom();

  Canvas canvas_;  // on which each picture is drawn
  std::unique_ptr<SDL_Surface, Free> memory_;
  std::unique_ptr<SDL_Renderer, Free> renderer_;
  std::unordered_map<uint64_t, Picture> pictures_;  // by look, size and angle
  std::unordered_map<uint64_t, uint64_t> latest_;   // of each look, and of each kin
  /// The pictures not drawn in this frame and in the one before, and for how many frames they have waited.
  std::unordered_map<uint64_t, int> putOff_, putOffBefore_;
  double drawnPixels_ = 0;         // in this frame
  SDL_Surface* screen_ = nullptr;  // where the frame lies when there is no graphics processor
  Canvas* stencil_ = nullptr;
  Rect clip_;
  int64_t frame_ = 0;
  size_t keptBytes_ = 0;
  int drawnCount_ = 0;
};
