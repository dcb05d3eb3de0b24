#include "platform/screen/screen.h"

#include <SDL.h>

#include <algorithm>

#include "core/error.h"
#include "platform/io/files.h"
#include "platform/screen/colors.h"
#include "platform/screen/glyphs.h"
#include "platform/screen/painter.h"
#include "platform/ui/director.h"
#include "platform/ui/images.h"
#include "platform/ui/textsize.h"
#include "platform/ui/touch.h"

namespace {
SDL_Window* window = nullptr;
Stage* windowStage = nullptr;  // lasts as long as the program, like its window

/// From design units to the pixels of a screen that the scene fills.
Transform toScreen(Size screen) {
  Size design = Director::windowSize();
  double fill = std::max(screen.w / design.w, screen.h / design.h);
  return {fill, 0, 0, -fill, (screen.w - design.w * fill) / 2, (screen.h + design.h * fill) / 2};
}

void paintScene(Stage& stage) {
  stage.beginFrame(Palette::night);
  if (HXUIElement* scene = Director::runningScene()) paintElement(stage, *scene, toScreen(stage.size()));
}

void fitToWindow() {
  if (const Size size = windowStage->size(); size.w > 0 && size.h > 0) Director::setFrameSize(size);
}

/// Of files, those of armatures are sketched in many moments. False for any other.
bool prepare(std::string_view file) {
  constexpr std::string_view folder = "armatures/", ending = ".png";
  if (!file.starts_with(folder) || !file.ends_with(ending)) return false;
  file.remove_prefix(folder.size());
  file.remove_suffix(ending.size());
  return prepareArmature(*windowStage, file, toScreen(windowStage->size()).a);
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
      return key >= SDLK_a && key <= SDLK_z ? 'A' + (key - SDLK_a) : key > 0 && key < 64 ? key : 0;
  }
}

void handOver(const SDL_Event& event) {
  constexpr int mouse = -1;  // the finger it stands for
  bool isMouse = event.type >= SDL_MOUSEMOTION && event.type < SDL_MOUSEWHEEL;
  if (isMouse && event.button.which == SDL_TOUCH_MOUSEID) return;  // also comes as a finger
  Size screen = Director::frameSize();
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
    case SDL_MOUSEWHEEL:
      Touch::turnWheel(toDesign(event.wheel.mouseX, event.wheel.mouseY),
                       event.wheel.preciseY - event.wheel.preciseX);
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
      // Enter that is held on presses once. Other keys must repeat: the next scene hears of them so.
      if (int key = keyCode(event.key.keysym.sym); key && !(key == Keyboard::enter && event.key.repeat))
        Keyboard::send(Keyboard::keyDown, key);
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
  // Without a display SDL falls back to a driver that draws for nobody.
  if (!SDL_getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
    return false;
  Size size = Director::windowSize();
  window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.w),
                            int(size.h), SDL_WINDOW_RESIZABLE);
  SDL_Renderer* renderer = window ? SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC) : nullptr;
  if (!renderer) return false;
  windowStage = new Stage(renderer);
  fitToWindow();
  ImagePreLoader::setPainter(prepare);
  useFont();
  return true;
}

void Screen::draw() {
  if (!windowStage || isMinimized() || !KEngine::isAnimating()) return;
  paintScene(*windowStage);
  windowStage->endFrame();
}

bool Screen::pollInput() {
  for (SDL_Event event; SDL_PollEvent(&event);) {
    if (event.type == SDL_QUIT) return false;
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) fitToWindow();
    handOver(event);
  }
  return true;
}

bool Screen::hasFocus() { return window && (SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS); }
bool Screen::isMinimized() { return window && (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED); }
bool Screen::hasKeyboard() { return window && !SDL_HasScreenKeyboardSupport(); }

bool Screen::screenshot(const std::string& path) {
  Stage stage(Director::frameSize());
  paintScene(stage);
  return savePng(stage.picture(), path.c_str());
}
