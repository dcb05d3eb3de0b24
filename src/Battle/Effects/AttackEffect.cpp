/*
 * Shows damage as digits that rise and fade over the target, with badges behind the critical ones.
 * Both showJumpString functions first ask a filter whether the crowd leaves room, then take images
 * from a stock and list them as live. Each update places the live images by their age and puts the
 * expired ones back into the stock. The stock and the list belong to the world, as its part
 * Numbers.
 */
#include "Battle/Effects/AttackEffect.h"

#include <charconv>

#include "Battle/Effects/Effects.h"
#include "Battle/Effects/Keys.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "core/prefetch.h"

namespace {
constexpr double lifetime = 0.9;

/// All digits and badges on the map. They are many, so they move without actions and are used again.
class Numbers {
 public:
  enum Kind { plainDigit, critDigit, badge };

  /// Whether this sprite's number must give way to the crowd.
  bool filterForEfficiency(Actor& target) const {
    // True means that the number is dropped. Below 12 live images every number passes and no time
    // is noted. From there on a sprite gets one number in 0.2 s, or in a whole second under heavy
    // load.
    if (GOLBLE_SWITCH::DEBUG_NO_JUMP_STRING) return true;
    if (GOLBLE_SWITCH::DEBUG_CLOSE_JUMP_STRING_FILTER || live_.size() < 12) return false;
    // Heavy means both many numbers and a slow frame: bulletCost is the time in milliseconds that
    // the last step of the bullets took.
    const bool heavy = (live_.size() >= 80 || madeInFrame_ >= 30) && world().bulletCost >= 15;
    if (world().clock - target.m_nLastHurtStamp < (heavy ? 1 : 0.2)) return true;
    // Only a number that is shown sets the time, so a stream of quick hits can't hold back the
    // next one for ever.
    target.m_nLastHurtStamp = world().clock;
    return false;
  }

  void add(Kind kind, std::string_view name, std::string_view digit, Point place) {
    if (!layer_) {
      layer_ = HXUIElement::create();
      world().map.getObjLayer().addChild(layer_, GameMap::Z_ORDER_HIT_EFFECT + 1);  // over the rising words
    }
    // Badges have a stock of their own, which lies behind the digits.
    auto& stock = spare_[kind == badge];
    // The lists hold plain pointers, so layer_ has to keep the images alive. Digits lie at 2, over
    // both kinds of badges.
    if (stock.empty()) stock.push_back(Effects::addImage(*layer_, "", {}, kind == badge ? 0 : 2).get());
    HXUIImage* image = stock.back();
    stock.pop_back();
    // A badge from the stock may have been background or word before, so its order is set on every
    // use.
    if (kind == badge) image->setZOrder(name.starts_with("bg_") ? 0 : 1);
    image->setFile(file_.assign("effect/hurtEffect/").append(name).append(digit).append(".png"));
    image->setVisible(true);
    live_.push_back({image, kind, place, now()});
    // Drawn at once, or a used image would show its last place and opacity until the next update.
    draw(live_.back());
    ++madeInFrame_;
  }

  /// The middle of the number is `shift` digits' widths to the right of the place, for each of its digits.
  void addNum(Kind kind, std::string_view colour, double value, Point place, double width, double shift) {
    // A negative value shows as 0 and a fraction is cut off. The upper bound gives at most 16
    // digits, which fit the buffer.
    char text[24];
    const char* end =
        std::to_chars(text, std::end(text), static_cast<long long>(std::clamp(value, 0.0, 1e15))).ptr;
    const double count = static_cast<double>(end - text);
    // Places the middle of the first digit. For 123 with a width of 26 and no shift the digits
    // stand at -26, 0 and 26, centred on the place. With a width of 32 and a shift of 0.5 they
    // stand at 16, 48 and 80, so the number begins at the place and leaves the left to the word.
    place.x += (count * shift - (count - 1) / 2) * width;
    for (const char* digit = text; digit != end; ++digit, place.x += width)
      add(kind, colour, {digit, 1}, place);
  }

  void update(double stillSeconds = 0) {
    stillTime_ += stillSeconds;
    madeInFrame_ = 0;
    std::erase_if(live_, [this](const Live& one) {
      // Erasing moves kept elements only towards the front, so the one eight places ahead is still
      // untouched. The test keeps the pointer within the list.
      if (&live_.back() - &one >= 8) prefetch<128>((&one + 8)->image);
      const bool over = now() - one.born >= lifetime;
      if (over) {
        one.image->setVisible(false);
        spare_[one.kind == badge].push_back(one.image);
      } else {
        draw(one);
      }
      return over;
    });
  }

 private:
  struct Live {
    HXUIImage* image;
    Kind kind;
    Point start;
    double born;
  };

  // Birth and age use the same sum, so stillTime_ may grow without end and numbers still age while
  // the clock of play stands.
  double now() const { return world().clock + stillTime_; }

  void draw(const Live& one) const {
    // Plain digits fade out just at the end of their lifetime, at 0.9 s. The others are gone from
    // sight at 0.75 s but return to the stock only at 0.9 s.
    const double age = now() - one.born, fades = one.kind == plainDigit ? 0.7 : 0.55;
    one.image->setPosition(one.start + Point{0, along({{0, 0}, {0.3, 50}, {lifetime, 80}}, age)});
    one.image->setOpacity(along({{0, 255}, {fades, 255}, {fades + 0.2, 0}}, age));
    one.image->setScale(one.kind == badge
                            ? along({{0, 0.2}, {0.15, 2}, {0.25, 1.2}}, age)
                            : along({{0, 0.12}, {one.kind == critDigit ? 0.15 : 0.2, 0.9}}, age));
  }

  Ref<HXUIElement> layer_;
  std::vector<Live> live_;
  std::vector<HXUIImage*> spare_[2];
  std::string file_;
  int madeInFrame_ = 0;
  double stillTime_ = 0;  // for which the clock of play has stood still
};

constexpr double NORMAL_NUM_WIDTH = 26, CRI_NUM_WIDTH = 32;

Point anchorOf(const Actor& target) { return target.m_element->toParent().apply(target.m_jumpStringPoint); }
}  // namespace

void AttackEffect::showJumpString(Actor& target, const AttInf& hit) {
  auto& numbers = world().part<Numbers>();
  // Asked once for each hit, since the filter also notes the time when it lets a number through.
  if (numbers.filterForEfficiency(target)) return;
  const bool onRole = &target == world().role, byTrap = hit.nAttType == ATT_TYPE_SCENEOBJ;
  const bool critical = hit.bIsCri && !byTrap;
  // The order decides: a hit on the player's own soldier is red even from a pet. The attacker is
  // read only when the target is another and no trap did it, and must then be set.
  const std::string_view colour = onRole || byTrap                     ? "red_"
                                  : hit.tAttacker->m_nCamp == CAMP_PET ? "blue_"
                                  : critical                           ? "baoji01_"
                                                                       : "yellow_";
  const Point place = anchorOf(target);
  if (!critical) return numbers.addNum(Numbers::plainDigit, colour, hit.nAtt, place, NORMAL_NUM_WIDTH, 0);
  const std::string_view word = hit.bIsBaoTou ? "img_rskill_rskill010" : onRole ? "text_temp" : "text_guai";
  numbers.add(Numbers::badge, onRole ? "bg_guai" : "bg_temp", "", place);
  numbers.add(Numbers::badge, word, "", place - Point{onRole ? 30.0 : 40.0, 0});
  numbers.addNum(Numbers::critDigit, colour, hit.nAtt, place, onRole ? NORMAL_NUM_WIDTH : CRI_NUM_WIDTH, 0.5);
}

void AttackEffect::showJumpStringByBuff(Actor& target, double damage) {
  auto& numbers = world().part<Numbers>();
  if (!numbers.filterForEfficiency(target))
    numbers.addNum(Numbers::plainDigit, "red_", damage, anchorOf(target), NORMAL_NUM_WIDTH, 0);
}

void AttackEffect::update() { world().part<Numbers>().update(); }

// Takes the place of update() in a frame in which the clock of play stands still; the seconds
// given make the numbers age.
void AttackEffect::runOn(double seconds) { world().part<Numbers>().update(seconds); }
