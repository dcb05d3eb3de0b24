/*
 * Paints the running scene in software and shows the result in an SDL window through one streaming
 * texture. After open has succeeded, a main loop can alternate pollInput and draw. fitToWindow
 * holds the two sides together: it gives the texture and the Director's frame size the same
 * pixels, and draw paints at that frame size. A screenshot goes through paintScene as well, but
 * ends in a PNG and needs no window.
 */
#include "platform/view.h"

#include <SDL.h>

#include <algorithm>

#include "core/error.h"
#include "platform/director.h"
#include "platform/files.h"
#include "platform/text.h"
#include "platform/view/canvas.h"
#include "platform/view/colors.h"
#include "platform/view/glyphs.h"
#include "platform/view/painter.h"

namespace {
SDL_Window* window = nullptr;
SDL_Renderer* renderer = nullptr;
SDL_Texture* shown = nullptr;

/// From design units to the pixels of a screen that the scene fills.
Transform toScreen(Size screen) {
  Size design = Director::windowSize();
  // The larger ratio wins, so no part of the screen stays bare and the overhang is cut equally on
  // both sides. A 1000x500 design on a 1000x1000 screen gets fill 2: x runs from -500 to 1500, and
  // y is flipped, from 1000 at the bottom to 0.
  double fill = std::max(screen.w / design.w, screen.h / design.h);
  return {fill, 0, 0, -fill, (screen.w - design.w * fill) / 2, (screen.h + design.h * fill) / 2};
}

Canvas paintScene(Size screen) {
  Canvas canvas(static_cast<int>(screen.w), static_cast<int>(screen.h));
  canvas.setTransform({});
  canvas.box({0, 0, screen.w, screen.h}, 0, Palette::night);
  if (HXUIElement* scene = Director::runningScene()) Painter(canvas).draw(*scene, toScreen(screen));
  return canvas;
}

void fitToWindow() {
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer, &width, &height);
  // Without an area there is no texture to create, so the former one and its frame size stay.
  if (width <= 0 || height <= 0) return;
  if (shown) SDL_DestroyTexture(shown);
  shown = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STREAMING, width, height);
  Director::setFrameSize({double(width), double(height)});
}
}  // namespace

void View::useFont() {
  if (isFontInstalled()) setTextMeasurer(measureWithFont);
}

bool View::open(const std::string& title) {
  if (SDL_Init(SDL_INIT_VIDEO) != 0) return false;
  Size size = Director::windowSize();
  window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.w),
                            int(size.h), SDL_WINDOW_RESIZABLE);
  renderer = window ? SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC) : nullptr;
  if (!renderer) return false;
  fitToWindow();
  useFont();
  return true;
}

void View::draw() {
  if (!shown || !KEngine::isAnimating()) return;
  Canvas canvas = paintScene(Director::frameSize());
  const Bitmap& picture = canvas.picture();
  // SDL takes the row length in bytes and reads as many rows as the texture has, so picture and
  // texture must be equally large.
  SDL_UpdateTexture(shown, nullptr, picture.pixels.data(), picture.width * int(sizeof(uint32_t)));
  SDL_RenderCopy(renderer, shown, nullptr, nullptr);
  SDL_RenderPresent(renderer);
}

bool View::pollInput() {
  for (SDL_Event event; SDL_PollEvent(&event);) {
    if (event.type == SDL_QUIT) return false;
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) fitToWindow();
  }
  return true;
}

bool View::screenshot(const std::string& path) {
  return savePng(paintScene(Director::frameSize()).picture(), path.c_str());
}
