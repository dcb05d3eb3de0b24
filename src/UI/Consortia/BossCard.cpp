/*
 * Draws a boss into a view that has the expected children: name and level, body, life bar and a
 * line about its state. A fighting boss gets a running countdown, the others a fixed text.
 */
#include "UI/Consortia/BossCard.h"

#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Protocol/Guild/OwnGuild.h"
#include "UI/Window.h"
#include "platform/ui/armature.h"
#include "platform/ui/widgets.h"

namespace {
/// Lets the armature stand in the middle of the place, as large as fits.
void showBody(HXUIElement& place, const std::string& armature) {
  constexpr int hovering = 0, standingToTheFront = 2;
  place.removeAllChildrenWithCleanup();
  const Ref<HXArmature> body = HXArmature::create(armature);
  // Without an armature the place stays empty, since the former body is gone by now.
  if (!body) return;
  const Size room = place.getContentSize(), size = body->getContentSize();
  // The smaller ratio keeps the proportions: a 200 by 400 body in a 100 by 100 place is scaled by
  // 0.25.
  body->setScale(std::min(room.w / size.w, room.h / size.h));
  body->setAnchorPointScpTo(0.5, 0.5);
  body->setPosition(room.w / 2, room.h / 2);
  place.addChild(body);
  body->play(armature.starts_with("ani_chara_monplane") ? hovering : standingToTheFront);
}
}  // namespace

void showBoss(View& view, const BossCard& boss) {
  using namespace OwnGuild::BossType;
  view.setText("txtBoss", LangMgr::format("GUILD_NAME_LEVEL", boss.name, boss.level));
  showBody(view.child("conBoss"), boss.armature);
  view.show("conLife", boss.state != NotSummoned);
  // 250 of 1000 gives 25. A total of 0 gives an empty bar instead of a division by zero.
  view.child<HXUIProgress>("barLife").setPercentage(boss.fullHp > 0 ? 100 * boss.hp / boss.fullHp : 0);
  view.setText("txtLife", Value(boss.hp).toText() + " / " + Value(boss.fullHp).toText());
  if (boss.state == Fighting)
    return view.showCountdown("txtState", boss.fleesAt, boss.hasFled, [](double left) {
      return LangMgr::format("GUILD_BOSS_FLEES", Util::chgTimeFormat(left));
    });
  // A countdown from an earlier filling would write over the text set next.
  view.stopCountdown("txtState");
  view.setText("txtState", LangMgr::get(boss.state == Killed ? "GUILD_BOSS_KILLED"
                                        : boss.state == Fled ? "GUILD_BOSS_FLED"
                                                             : "GUILD_BOSS_NOTCALLED"));
}
