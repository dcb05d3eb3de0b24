// Widgets that show something. Containers stand in containers.h.
#pragma once

#include "platform/ui/element.h"
#include "platform/ui/textsize.h"

struct TextRun;

/// The base of everything whose anchor is its centre: pictures, labels, armatures.
class HXUIPicture : public HXUIElement {
  SCP_CLASS(HXUIPicture, HXUIElement)
 public:
  HXUIPicture() { anchor_ = {0.5, 0.5}; }
  /// Keeps the picture as large as its file, which is how it starts; false, or setting a size, ends that.
  void setUseOriginSize(bool own);
  void setContentSize(Size size) override;

 protected:
  void setOriginSize(Size size);

 private:
  Size originSize_;
  bool useOriginSize_ = true;
};

class HXUIImage : public HXUIPicture {
  UI_WIDGET(HXUIImage, HXUIPicture)
 public:
  /// Makes an image as large as its file. Gives null when the file is missing.
  static Ref<HXUIImage> createSprite(std::string_view path);
  /// Sets the picture; "" for none. One text may name two files, colours and mask: "a.jpg,a.png". A missing
  /// file shows the placeholder.
  void setFile(std::string_view path);
  const std::string& getFile() const { return file_.text(); }
  void setGrayRender(bool gray) { gray_ = gray; }
  bool getGrayRender() const { return gray_; }

 private:
  SharedText file_;
  bool gray_ = false;
};

/// An image whose corners keep their size while the rest is stretched.
class HXUI9Image : public HXUIImage {
  UI_WIDGET(HXUI9Image, HXUIImage)
 public:
  /// Makes an image with its lower left corner at `origin`.
  static Ref<HXUI9Image> create(std::string_view path, Size size, Point origin);
};

class HXParticleSystemQuad : public HXUIPicture {
  UI_WIDGET(HXParticleSystemQuad, HXUIPicture)
};

/// An element filled with one colour.
class HXUIColorLayer : public HXUIElement {
  UI_WIDGET(HXUIColorLayer, HXUIElement)
 public:
  static Ref<HXUIColorLayer> create(Color color, Size size, double opacity);
};

class HXUIButton : public HXUIPicture {
  UI_WIDGET(HXUIButton, HXUIPicture)
 public:
  /// Sets the method called by a tap, in place of the former one.
  void setScpDoneFunctionName(std::string_view method) { setTouchHandler(Touch::Tap, method); }
  void setPictures(std::string_view normal, std::string_view pressed);
  /// Gives the picture shown now.
  const std::string& getPicture() const {
    return pressed_ && !pressedFile_.empty() ? pressedFile_ : normalFile_;
  }
  void setPressed(bool pressed) override { pressed_ = pressed; }

 private:
  std::string normalFile_, pressedFile_;
  bool pressed_ = false;
};

/// A box that a tap checks or unchecks, or chooses among the boxes of its group. Its handler is called
/// afterwards.
class HXUICheckBox : public HXUIPicture {
  UI_WIDGET(HXUICheckBox, HXUIPicture)
 public:
  /// Checks (1) or unchecks (0) the box without calling its handler.
  void setIndex(int index) { index_ = index; }
  int getIndex() const { return index_; }
  void setPictures(std::string_view normal, std::string_view checked);
  const std::string& getPicture() const { return index_ ? checkedFile_ : normalFile_; }
  bool takesTouches() const override { return true; }
  void tap() override;

 private:
  std::string normalFile_, checkedFile_;
  int index_ = 0;
};

/// Base of all labels. A label is as large as its text.
class HXUILabel : public HXUIPicture {
  SCP_CLASS(HXUILabel, HXUIPicture)
 public:
  static HXUILabel* scpTo(HXUIElement* element) { return dynamic_cast<HXUILabel*>(element); }
  void setText(std::string_view text);
  const std::string& getText() const { return text_; }
  double getFontSize() const { return fontSize_; }
  void setFontSize(double size);
  /// Sets the width at which lines break; 0: never.
  void setMaxWidth(double width);
  double getMaxWidth() const { return maxWidth_; }
  /// Sets after how many characters longer texts are cut; 0: never.
  void setMaxLength(int characters);
  Size getContentSize() const override;

 protected:
  virtual Size measure() const { return measureText(text_, fontSize_, maxWidth_); }
  void measureAgain() { measured_.w = -1; }

 private:
  std::string text_;
  double fontSize_ = 24, maxWidth_ = 0;
  int maxLength_ = 0;
  mutable Size measured_{-1, 0};
};

class HXUILabelTTF : public HXUILabel {
  UI_WIDGET(HXUILabelTTF, HXUILabel)
 public:
  static Ref<HXUILabelTTF> create(std::string_view text, double size, Color color, int maxLength = 0);
};

class HXUIStrokeTTF : public HXUILabel {
  UI_WIDGET(HXUIStrokeTTF, HXUILabel)
 public:
  static Ref<HXUIStrokeTTF> create(std::string_view text, double size, Color color, double stroke,
                                   Color strokeColor);
  void setStrokeColor(Color color) { strokeColor_ = color; }
  void setStrokeColor(int r, int g, int b) { strokeColor_ = {r, g, b}; }
  Color getStrokeColor() const { return strokeColor_; }
  void setStrokeWidth(double width) { stroke_ = width; }
  double getStrokeWidth() const { return stroke_; }

 private:
  double stroke_ = 2;
  Color strokeColor_{0, 0, 0};
};

class HXUIShadowTTF : public HXUILabel {
  UI_WIDGET(HXUIShadowTTF, HXUILabel)
};

/// A label whose digits and signs are cut from a picture. It holds one cell for each character, in the order
/// of their codes from the start character on.
class HXUILabelAtlasFont : public HXUILabel {
  UI_WIDGET(HXUILabelAtlasFont, HXUILabel)
 public:
  void setCharMapFileName(std::string_view path) { file_ = path; }
  void setStartChar(int code) { startChar_ = code; }
  void setWidth(double width);
  void setHeight(double height);
  const std::string& getCharMapFileName() const { return file_.text(); }
  int getStartChar() const { return startChar_; }
  Size getCellSize() const { return cell_; }

 protected:
  Size measure() const override;

 private:
  SharedText file_;
  int startChar_ = 43;
  Size cell_{36, 52};
};

/// One line that the player types. A tap gives it the keyboard, a touch elsewhere takes it away.
class HXUITextField : public HXUIElement {
  UI_WIDGET(HXUITextField, HXUIElement)
 public:
  HXUITextField();
  /// Gives the text field that has the keyboard, or null.
  static HXUITextField* active();
  void setActive(bool active);

  void setText(std::string_view text);
  const std::string& getText() const { return text_; }
  void type(std::string_view text) { setText(text_ + std::string(text)); }
  void eraseCharacter();

  /// Sets the text shown while the field is empty.
  void setHint(std::string_view hint);
  /// Sets whether each character shows as a dot.
  void setSecret(bool secret);
  void setMaxLength(int characters) { maxLength_ = characters; }
  void setFontSize(double size);
  void setContentSize(Size size) override;
  bool takesTouches() const override { return true; }
  void tap() override;

 protected:
  void exited() override { setActive(false); }

 private:
  void show();

  std::string text_, hint_;
  bool secret_ = false;
  int maxLength_ = 0;
  Ref<HXUILabelTTF> label_;
  Ref<HXUIColorLayer> caret_;
};

class HXUIProgress : public HXUIPicture {
  UI_WIDGET(HXUIProgress, HXUIPicture)
 public:
  /// Sets the bar's picture, unless it has one already.
  void setBgPicture(std::string_view path);
  const std::string& getBgPicture() const { return file_.text(); }
  /// Sets how full the bar is, from 0 to 100. Fractions are allowed.
  void setPercentage(double percentage);
  double getPercentage() const { return percentage_; }

 private:
  SharedText file_;
  double percentage_ = 100;
};

/// Text with markup: runs of text, images, atlas numbers, breaks and gaps. Any player can send markup, so it
/// must cope with every text. Its size is known as soon as the text is set.
class HXUIFreeTextBox : public HXUIElement {
  SCP_CLASS(HXUIFreeTextBox, HXUIElement)
 public:
  static Ref<HXUIFreeTextBox> create(double maxWidth = 0) { return make<HXUIFreeTextBox>(maxWidth); }
  static HXUIFreeTextBox* scpTo(HXUIElement* element) { return dynamic_cast<HXUIFreeTextBox*>(element); }
  explicit HXUIFreeTextBox(double maxWidth = 0) : maxWidth_(maxWidth) {}
  /// Shows a text with markup. A tap on a run with a BF attribute calls that method with its BD text.
  void setShowText(std::string_view markup);
  const std::string& getShowText() const { return markup_; }
  void setMaxWidth(double width) { maxWidth_ = width; }
  /// Sets whether a text that is longer than the width is shortened, not broken.
  void setOneLine(bool on) { oneLine_ = on; }

 private:
  struct Hook {
    std::string method, data;
  };
  Ref<HXUIElement> answering(Ref<HXUIElement> piece, const TextRun& run);
  void onRunTapped(HXUIElement& run);

  std::string markup_;
  double maxWidth_;
  bool oneLine_ = false;
  std::vector<Hook> hooks_;  // by the tag of the run
};
