#include "platform/screen/screen.h"

#include <SDL.h>

#include <algorithm>

#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/screen/colors.h"
#include "platform/screen/glyphs.h"
#include "platform/screen/painter.h"
#include "platform/ui/director.h"
#include "platform/ui/images.h"
#include "platform/ui/textsize.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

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

/// The window's size in the units of the desktop, which may be larger than pixels. The mouse is told in them.
Size desktopSize() {
  int width = 0, height = 0;
  SDL_GetWindowSize(window, &width, &height);
  return {double(width), double(height)};
}

Point toDesign(double x, double y) { return toScreen(desktopSize()).inverse().apply({x, y}); }

bool isLetter(SDL_Keycode key) { return key >= SDLK_a && key <= SDLK_z; }
bool isDigit(SDL_Keycode key) { return key >= SDLK_0 && key <= SDLK_9; }

/// Gives the letter of a key as a capital, or its digit, or 0. What a Greek keyboard, say, can't write, or a
/// French one only with Shift, is where an English one has it.
int signOf(const SDL_Keysym& pressed) {
  SDL_Keycode sign = pressed.sym;
  if (!isLetter(sign) && !isDigit(sign)) {
    const SDL_Scancode place = pressed.scancode;
    if (place > SDL_SCANCODE_9) return 0;
    sign = place < SDL_SCANCODE_1 ? SDLK_a + (place - SDL_SCANCODE_A) : SDLK_1 + (place - SDL_SCANCODE_1);
    const SDL_Scancode written = SDL_GetScancodeFromKey(sign);
    if (written != SDL_SCANCODE_UNKNOWN && written != place) return 0;
  }
  return isLetter(sign) ? 'A' + (sign - SDLK_a) : isDigit(sign) ? sign : 0;
}

/// Gives the code by which the game knows a key, or 0.
int keyCode(const SDL_Keysym& pressed) {
  const SDL_Keycode key = pressed.sym;
  switch (key) {
    case SDLK_LEFT:
      return 37;
    case SDLK_UP:
      return 38;
    case SDLK_RIGHT:
      return 39;
    case SDLK_DOWN:
      return 40;
    case SDLK_KP_ENTER:
      return Keyboard::enter;
    default:
      // Other signs have the codes of arrows.
      return key > 0 && key <= SDLK_SPACE ? key : signOf(pressed);
  }
}

/// Lets an input method have the keys only while the player types: he also walks with them. Its list of words
/// opens at the text field.
void followTyping() {
  static Weak<HXUITextField> typing;
  static SDL_Rect place;
  const Ref<HXUITextField> field = HXUITextField::active();
  if (typing.get() != field.get() || bool(field) != bool(SDL_IsTextInputActive())) {
    SDL_StopTextInput();  // what was being composed in another field ends
    if (field) SDL_StartTextInput();
    typing = field;
    place = {};
  }
  if (!field) return;
  const Size size = field->getContentSize();
  const Rect box = boundsOf({0, 0, size.w, size.h}, toScreen(desktopSize()).after(field->toWorld()));
  const SDL_Rect now{int(box.x), int(box.y), int(box.w), int(box.h)};
  if (!SDL_RectEquals(&now, &place)) SDL_SetTextInputRect(&(place = now));
}

/// Tells whether OpenGL runs on the processor, where the stage itself draws quicker.
bool isEmulated() {
  constexpr unsigned rendererName = 0x1F01;
  using GetString = const char* (*)(unsigned);
  if (!SDL_GL_GetCurrentContext()) return false;
  const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
  const char* name = getString ? getString(rendererName) : nullptr;
  const std::string_view renderer = name ? name : "";
  return renderer.find("llvmpipe") != renderer.npos || renderer.starts_with("softpipe");
}

void handOver(const SDL_Event& event) {
  constexpr int mouse = -1;  // the finger it stands for
  bool isMouse = event.type >= SDL_MOUSEMOTION && event.type < SDL_MOUSEWHEEL;
  if (isMouse && event.button.which == SDL_TOUCH_MOUSEID) return;  // also comes as a finger
  Size screen = desktopSize();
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
      if (int key = keyCode(event.key.keysym); key && !(key == Keyboard::enter && event.key.repeat))
        Keyboard::send(Keyboard::keyDown, key);
      break;
    case SDL_KEYUP:
      if (int key = keyCode(event.key.keysym)) Keyboard::send(Keyboard::keyUp, key);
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
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");  // the input method shows what is being composed
  if (SDL_Init(SDL_INIT_VIDEO) != 0) return false;
  // Without a display SDL falls back to a driver that draws for nobody.
  if (!SDL_getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
    return false;
  Size size = Director::windowSize();
  window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.w),
                            int(size.h), SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  SDL_Renderer* renderer = window ? SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC) : nullptr;
  if (renderer && isEmulated()) {
    SDL_DestroyRenderer(renderer);
    // X11 takes the finished picture as it is. Elsewhere OpenGL has to show it.
    if (SDL_GetCurrentVideoDriver() == std::string_view("x11"))
      SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
  }
  if (!renderer) return false;
  windowStage = new Stage(renderer);
  constexpr double share = 0.125, megabyte = 1 << 20;
  const double memory = HXDeviceInfo::getTotalMemory().value_or(SDL_GetSystemRAM() * megabyte);
  windowStage->room = std::min(windowStage->room, static_cast<size_t>(memory * share));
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
  followTyping();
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
