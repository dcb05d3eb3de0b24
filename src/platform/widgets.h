// Widgets that show something. Containers stand in containers.h.
#pragma once

#include "platform/element.h"

/// Size of a text when drawn: measured with the font if one is loaded, else half the font size per single-byte
/// character and the full one per other; lines are 1.2 font sizes high.
Size measureText(std::string_view text, double fontSize);

/// Common to everything whose anchor is its centre: pictures, labels, armatures.
class HXUIPicture : public HXUIElement {
  SCP_CLASS(HXUIPicture, HXUIElement)
 public:
  HXUIPicture() { anchor_ = {0.5, 0.5}; }
};

class HXUIImage : public HXUIPicture {
  UI_WIDGET(HXUIImage, HXUIPicture)
 public:
  /// Null when the file is missing; natural size.
  static Ref<HXUIImage> createSprite(std::string_view path);
  /// "" is allowed; one text may name two files, "a.jpg,a.png". A missing file shows the placeholder.
  virtual void setFile(std::string_view path);
  const std::string& getFile() const { return file_; }
  /// The file's own size.
  void setUseOriginSize(bool own);
  void setGrayRender(bool gray) { gray_ = gray; }
  bool getGrayRender() const { return gray_; }
  Size getContentSize() const override;

 private:
  std::string file_;
  bool ownSize_ = false, gray_ = false;
};

class HXUI9Image : public HXUIImage {
  UI_WIDGET(HXUI9Image, HXUIImage)
};

class HXParticleSystemQuad : public HXUIPicture {
  UI_WIDGET(HXParticleSystemQuad, HXUIPicture)
};

class HXUIButton : public HXUIPicture {
  UI_WIDGET(HXUIButton, HXUIPicture)
 public:
  /// Replaces the tap handler.
  void setScpDoneFunctionName(std::string_view method) { setTouchHandler(Touch::Tap, method); }
  void setPictures(std::string_view normal, std::string_view pressed);
  const std::string& getPicture() const { return pressed_ && !pressedFile_.empty() ? pressedFile_ : normalFile_; }
  void setPressed(bool pressed) { pressed_ = pressed; }

 private:
  std::string normalFile_, pressedFile_;
  bool pressed_ = false;
};

/// Base of all labels.
class HXUILabel : public HXUIPicture {
  SCP_CLASS(HXUILabel, HXUIPicture)
 public:
  void setText(std::string_view text);
  const std::string& getText() const { return text_; }
  double getFontSize() const { return fontSize_; }
  void setFontSize(double size);
  /// The longest line before the text breaks; 0: never.
  void setMaxWidth(double width);
  Size getContentSize() const override;

 protected:
  virtual Size measure() const;

 private:
  std::string text_;
  double fontSize_ = 24, maxWidth_ = 0;
  mutable Size measured_{-1, -1};
};

class HXUILabelTTF : public HXUILabel {
  UI_WIDGET(HXUILabelTTF, HXUILabel)
 public:
  static Ref<HXUILabelTTF> create(std::string_view text, double size, Color color, double maxWidth = 0);
};

class HXUIStrokeTTF : public HXUILabel {
  UI_WIDGET(HXUIStrokeTTF, HXUILabel)
 public:
  static Ref<HXUIStrokeTTF> create(std::string_view text, double size, Color color, double stroke, Color strokeColor);
  void setStrokeColor(int r, int g, int b) { strokeColor_ = {r, g, b}; }
  Color getStrokeColor() const { return strokeColor_; }
  double getStrokeWidth() const { return stroke_; }

 private:
  double stroke_ = 2;
  Color strokeColor_{0, 0, 0};
};

class HXUIShadowTTF : public HXUILabel {
  UI_WIDGET(HXUIShadowTTF, HXUILabel)
};

/// Digits and signs drawn from an image, glyph cells in code order from the start character.
class HXUILabelAtlasFont : public HXUILabel {
  UI_WIDGET(HXUILabelAtlasFont, HXUILabel)
 public:
  void setCharMapFileName(std::string_view path) { file_ = path; }
  void setStartChar(int code) { startChar_ = code; }
  void setWidth(double width) { cell_.w = width; }
  void setHeight(double height) { cell_.h = height; }
  const std::string& getCharMapFileName() const { return file_; }
  int getStartChar() const { return startChar_; }
  Size getCellSize() const { return cell_; }

 protected:
  Size measure() const override;

 private:
  std::string file_;
  int startChar_ = 43;
  Size cell_{36, 52};
};

class HXUIProgress : public HXUIPicture {
  UI_WIDGET(HXUIProgress, HXUIPicture)
 public:
  void setUseOriginSize(bool own);
  /// A bar keeps its picture once it has one.
  void setBgPicture(std::string_view path);
  const std::string& getBgPicture() const { return file_; }
  /// 0 to 100, fractions allowed.
  void setPercentage(double percentage);
  double getPercentage() const { return percentage_; }
  Size getContentSize() const override;

 private:
  std::string file_;
  double percentage_ = 100;
  bool ownSize_ = false;
};

/// Text with markup: runs of text, images, atlas numbers, breaks and gaps. Any player can send markup, so it
/// stands every text. Its height is known as soon as the text is set.
class HXUIFreeTextBox : public HXUIElement {
  SCP_CLASS(HXUIFreeTextBox, HXUIElement)
 public:
  static Ref<HXUIFreeTextBox> create(double maxWidth = 0) { return make<HXUIFreeTextBox>(maxWidth); }
  static HXUIFreeTextBox* scpTo(HXUIElement* element) { return dynamic_cast<HXUIFreeTextBox*>(element); }
  explicit HXUIFreeTextBox(double maxWidth = 0) : maxWidth_(maxWidth) {}
  /// The runs become children, placed line by line; a run with a BF attribute calls that method with its BD text.
  void setShowText(std::string_view markup);
  const std::string& getShowText() const { return markup_; }

 private:
  std::string markup_;
  double maxWidth_;
};

class HXUICheckBox : public HXUIPicture {
  UI_WIDGET(HXUICheckBox, HXUIPicture)
 public:
  /// Changes the look, calls nothing.
  void setIndex(int index) { index_ = index; }
  int getIndex() const { return index_; }

 private:
  int index_ = 0;
};
