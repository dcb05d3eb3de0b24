/*
 * Puts a short-lived element over a sprite: a word image and, if a value is given, a number beside
 * it. The kind picks the table row that names both images and the sign. The element hangs in the
 * map's object layer and not on the sprite, so it doesn't follow a sprite that walks on. It rises
 * by 40 for half a second, stands for another half and removes itself.
 */
#include "Battle/Effects/JumpFont.h"

#include <cmath>

#include "Battle/Effects/Effects.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"

namespace {
/// In the order of the kinds.
constexpr struct {
  std::string_view image, digits = {}, sign = "+";
} kinds[] = {{"text_green_shengming", "num_green"},
             {"text_fantan", "num_orange", "-"},
             {"text_effect_jinbi", "num_gold"},
             {"text_zidanhuifu"},
             {"text_zidanweilitisheng"},
             {"text_fangtandun"},
             {"text_wudiduan"},
             {"text_rongyu_g", "num_green"},
             {"text_huzhao", "num_blue"},
             {"text_huzhao", "num_blue", "-"},
             {"text_gongjili", "num_red"},
             {"text_change_gun"},
             {"ani_buff_buff008_miss"},
             {"text_hunluan"},
             {"text_zhimang"},
             {"text_jingu"},
             {"text_chenmo"},
             {"text_shiming"},
             {"text_zhongdu"},
             {"text_zhuoshao"},
             {"text_dikang"}};
// Kinds count from 1 and rows from 0, so the last kind equals the number of rows. A kind added
// behind it must take its place here.
static_assert(std::size(kinds) == JumpFont::TEXT_DIKANG);

/// Holds until the next call.
std::string_view fileOf(std::string_view name) {
  static std::string file;
  return file.assign("battleeffects/jumpfont/").append(name).append(".png");
}
}  // namespace

void JumpFont::showGeneralTetEffByImg(const GameSprite& sprite, Kind kind, std::optional<double> value) {
  using namespace Effects;
  const auto& look = kinds[kind - 1];
  if (value && look.digits.empty()) return;
  auto text = HXUIElement::create();
  // For a sprite 100 high the text starts at 120, or at 140 if it has no value or a value of 0.
  text->setPosition(sprite.m_position +
                    Point{-15, 1.2 * sprite.m_colSize.h + (value.value_or(0) == 0 ? 20 : 0)});
  world().map.getObjLayer().addChild(text, GameMap::Z_ORDER_HIT_EFFECT);
  auto word = addImage(*text, fileOf(look.image));
  if (value) {
    constexpr int cellWidth = 36;
    const std::string digits = std::string(look.sign) + Value(std::floor(*value)).toText();
    // Longer numbers start further left: "+123" has 4 cells and gives 5 - 28.8 = -23.8. Above
    // 10000 they move 20 back to the right.
    const double indent = 5 - cellWidth * std::ssize(digits) / 5.0 + (*value > 10000 ? 20 : 0);
    auto number = HXUILabelAtlasFont::create();
    number->setCharMapFileName(fileOf(look.digits));
    number->setStartChar('+');
    number->setWidth(cellWidth);
    number->setHeight(52);
    number->setText(digits);
    number->setScale(0.6);
    number->setAnchorPointScpTo(0, 0.5);
    number->setPosition(word->getContentSize().w / 2 + indent, 0);
    text->addChild(number);
  }
  text->runUIAction(sequence(moveBy(0.5, {0, 40}), delay(0.5), removeSelfAction()));
}
