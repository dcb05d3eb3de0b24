/*
 * Shows the running scene in an SDL window and passes the window's input on to the game. draw()
 * paints the whole scene into a canvas in memory, copies it to one texture and presents that;
 * pollInput() works through the waiting events and maps positions back with the inverse of the
 * transform used for painting. open() must succeed first, as it creates the window, renderer and
 * texture they share.
 */
#include "platform/screen.h"

#include <SDL.h>

#include <algorithm>

#include "core/error.h"
#include "platform/director.h"
#include "platform/files.h"
#include "platform/screen/canvas.h"
#include "platform/screen/colors.h"
#include "platform/screen/glyphs.h"
#include "platform/screen/painter.h"
#include "platform/text.h"
#include "platform/touch.h"

namespace {
SDL_Window* window = nullptr;
SDL_Renderer* renderer = nullptr;
SDL_Texture* shown = nullptr;

/// From design units to the pixels of a screen that the scene fills.
Transform toScreen(Size screen) {
  Size design = Director::windowSize();
  // The larger ratio leaves no bars, and what sticks out is cut off evenly. A design of 1000 by
  // 500 on 2000 by 1200 pixels is scaled by 2.4, not 2: x starts at -200, and y is flipped,
  // running from 1200 at the bottom to 0 at the top.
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
  // Without a usable size the old texture and frame size stay in force.
  if (width <= 0 || height <= 0) return;
  if (shown) SDL_DestroyTexture(shown);
  // Its size must equal the frame size set below, since draw() copies a picture of that size over
  // the whole texture.
  shown = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STREAMING, width, height);
  Director::setFrameSize({double(width), double(height)});
}

Point toDesign(double x, double y) { return toScreen(Director::frameSize()).inverse().apply({x, y}); }

/// The codes of letters are those of their capitals; 0 for keys that the game does not know.
int keyCode(SDL_Keycode key) {
  switch (key) {
    case SDLK_LEFT:
      return 37;
    case SDLK_UP:
      return 38;
    case SDLK_RIGHT:
      return 39;
    case SDLK_DOWN:
      return 40;
    default:
      // SDL's codes are those of small letters, so d, 100, becomes 68. Codes below 64, such as
      // digits and space, stay as they are.
      return key >= SDLK_a && key <= SDLK_z ? 'A' + (key - SDLK_a) : key > 0 && key < 64 ? key : 0;
  }
}

void handOver(const SDL_Event& event) {
  constexpr int mouse = -1;  // the finger it stands for
  // Covers motion, button down and button up, whose events all hold `which` at the same place.
  bool isMouse = event.type >= SDL_MOUSEMOTION && event.type < SDL_MOUSEWHEEL;
  if (isMouse && event.button.which == SDL_TOUCH_MOUSEID) return;  // also comes as a finger
  Size screen = Director::frameSize();
  // Worked out for every event, but only the finger cases use it. SDL gives finger positions as
  // shares from 0 to 1, hence the frame size.
  int finger = static_cast<int>(event.tfinger.fingerId);
  Point touched = toDesign(event.tfinger.x * screen.w, event.tfinger.y * screen.h);
  switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
      if (event.button.button == SDL_BUTTON_LEFT)
        Touch::begin(mouse, toDesign(event.button.x, event.button.y));
      break;
    case SDL_MOUSEMOTION:
      if (event.motion.state & SDL_BUTTON_LMASK) Touch::move(mouse, toDesign(event.motion.x, event.motion.y));
      break;
    case SDL_MOUSEBUTTONUP:
      if (event.button.button == SDL_BUTTON_LEFT) Touch::end(mouse, toDesign(event.button.x, event.button.y));
      break;
    case SDL_FINGERDOWN:
      Touch::begin(finger, touched);
      break;
    case SDL_FINGERMOTION:
      Touch::move(finger, touched);
      break;
    case SDL_FINGERUP:
      Touch::end(finger, touched);
      break;
    case SDL_KEYDOWN:
      if (int key = keyCode(event.key.keysym.sym)) Keyboard::send(Keyboard::keyDown, key);
      break;
    case SDL_KEYUP:
      if (int key = keyCode(event.key.keysym.sym)) Keyboard::send(Keyboard::keyUp, key);
      break;
    case SDL_TEXTINPUT:
      Keyboard::type(event.text.text);
      break;
    default:
      break;
  }
}
}  // namespace

void Screen::useFont() {
  if (isFontInstalled()) setTextMeasurer(measureWithFont);
}

bool Screen::open(const std::string& title) {
  if (SDL_Init(SDL_INIT_VIDEO) != 0) return false;
  Size size = Director::windowSize();
  window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.w),
                            int(size.h), SDL_WINDOW_RESIZABLE);
  renderer = window ? SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC) : nullptr;
  // Also catches a failed window, which leaves the renderer null.
  if (!renderer) return false;
  fitToWindow();
  useFont();
  return true;
}

void Screen::draw() {
  if (!shown || !KEngine::isAnimating()) return;
  Canvas canvas = paintScene(Director::frameSize());
  const Bitmap& picture = canvas.picture();
  SDL_UpdateTexture(shown, nullptr, picture.pixels.data(), picture.width * int(sizeof(uint32_t)));
  SDL_RenderCopy(renderer, shown, nullptr, nullptr);
  SDL_RenderPresent(renderer);
}

bool Screen::pollInput() {
  for (SDL_Event event; SDL_PollEvent(&event);) {
    if (event.type == SDL_QUIT) return false;
    // Comes before later events are handed over, so that their positions are mapped with the new
    // frame size.
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) fitToWindow();
    handOver(event);
  }
  return true;
}

bool Screen::hasFocus() { return window && (SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS); }
bool Screen::isMinimized() { return window && (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED); }

// Paints anew instead of reading the window back, so it needs neither renderer nor texture.
bool Screen::screenshot(const std::string& path) {
  return savePng(paintScene(Director::frameSize()).picture(), path.c_str());
}
