#include "UI/BattleHud/CellBattleChangeGun.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/CarriedGuns.h"
#include "UI/BattleHud/KeyCaps.h"

SCP_METHODS(CellBattleChangeGun, onChangeGun)

namespace {
Weak<CellBattleChangeGun> shown;

struct Place {
  Point at;
  double scale, opacity;
};
/// By the turns that a gun has to wait: middle, top, bottom.
constexpr Place places[] = {{{0.5, 0.5}, 0.7, 255}, {{0.55, 0.9}, 0.55, 155}, {{0.6, 0.1}, 0.5, 155}};
static_assert(std::size(places) == mostCarriedGuns);
}  // namespace

CellBattleChangeGun* CellBattleChangeGun::getInstance() {
  return shown && shown->m_root ? shown.get() : nullptr;
}

void CellBattleChangeGun::addToScene(HXUIElement& parent, std::span<const std::string> icons) {
  if (icons.size() < 2 || getInstance()) return;
  auto [element, carousel] = createElement();
  carousel->count_ = std::min(icons.size(), std::size(places));
  parent.addChild(element);
  for (size_t gun = 0; gun < carousel->count_; ++gun) carousel->image(gun).setFile(icons[gun]);
}

void CellBattleChangeGun::onOpen() {
  shown = this;
  showKeyCaps(root());
  const Size size = slot(1).getContentSize();
  if (BattleTeachManager::isChangeGunGuide())
    BattleTeachManager::createTeachById(BattleTeachManager::TEACH_CHANGE_GUN, {size.w, size.h}, root());
}

void CellBattleChangeGun::onChangeGun() {
  BattleTeachManager::removeTeach(root());
  if (auto* soldier = dynamic_cast<Fighter*>(SpriteManage::getRole())) soldier->notifyChangeGun();
}

void CellBattleChangeGun::doChangeGun(size_t inHand) {
  constexpr double DURATION = 0.3;
  for (size_t turns = 0; turns < count_; ++turns) {
    const size_t gun = (inHand + turns) % count_;
    const Place& place = places[turns];
    slot(gun).stopAllActions();
    slot(gun).runUIAction(HXUIActionMoveTo::create(DURATION, place.at));
    image(gun).stopAllActions();
    image(gun).runUIAction(
        Effects::together(Effects::fadeTo(DURATION, place.opacity), Effects::scaleTo(DURATION, place.scale)));
  }
}
