#include "UI/Teach/CellTownIntroduction.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Device/AudioMgr.h"
#include "UI/Teach/TeachingTalk.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellTownIntroduction, onTap)

namespace {
constexpr std::pair<Speaker, std::string_view> lines[] = {
    {Speaker::Genie, "TEXT_NEWTEACHING_GENIUS_TOWN_TALK1"},
    {Speaker::Soldier, "TEXT_NEWTEACHING_ROLE_TOWN_TALK1"},
    {Speaker::Genie, "TEXT_NEWTEACHING_GENIUS_TOWN_TALK2"},
    {Speaker::Soldier, "TEXT_NEWTEACHING_ROLE_TOWN_TALK2"},
    {Speaker::Genie, "TEXT_NEWTEACHING_GENIUS_TOWN_TALK3"}};

Weak<CellTownIntroduction> running;

/// The last line tells of him.
void faceScout() {
  constexpr int scout = 24;
  if (const GameSprite* npc = world().sprites.getNPCSpriteById(scout))
    world().role->setFaceAngle(world().role->getAngleToTarget(*npc));
}
}  // namespace

bool CellTownIntroduction::isTownTeaching() { return bool(running); }

void CellTownIntroduction::onOpen() {
  running = this;
  showCaption(1);
  after(1.5, [this] { showCaption(2); });
  after(3, [this] { showCaption(3); });
  after(4, [this] { waitForNext(); });
}

void CellTownIntroduction::onClosed() { running = nullptr; }

void CellTownIntroduction::showCaption(int number) {
  auto& caption = child<HXUIImage>("imgCaption");
  caption.setFile("image/common/text/others/text_others_chat" + std::to_string(number) + ".png");
  caption.setOpacity(50);
  caption.runUIAction(Effects::fadeTo(0.5, 255));
}

void CellTownIntroduction::waitForNext() {
  if (getRunningFrame()->getChildElement("WndLoading")) return after(0, [this] { waitForNext(); });
  root().setVisible(false);
  World::current() ? talk(0) : finish();  // a town that can't be built has its own message
}

void CellTownIntroduction::talk(size_t line) {
  if (line == std::size(lines)) return finish();
  if (line + 1 == std::size(lines)) faceScout();
  _talking(lines[line].first, lines[line].second, callback(this, [this, line] { talk(line + 1); }));
}

void CellTownIntroduction::finish() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::EFFECT_TEACH_ICONTASK, false);
  root().removeFromParentAndCleanup();
}
