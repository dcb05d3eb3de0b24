/*
 * Draws one tab of skills from a single server reply and turns taps into requests. Each list reply
 * refills m_skills, m_vipLevels and m_points, and offerChosen, putOnPad and freeButton read these
 * later, so nothing can be offered before a list has come. Raising a skill and changing the pad
 * merely send; the members keep their old values until the next list replaces them. m_skills stays
 * whole and in the order received, because the pad's layout is sent back by position.
 */
#include "UI/Growth/WndSkillPanel.h"

#include <algorithm>

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"
#include "core/registry.h"
#include "platform/device/clock.h"

namespace {
using namespace ProtocolDefine;

OFFER_GROWTH(WndSkillPanel, onOpenWnd)

/// Skills are of type 1 or 2, like the tabs from 1.
constexpr int activeSkill = 1, skillQuality = 2;

// A skill at level 0 is drawn with quality 0, a learnt one with skillQuality.
Value lookOf(const Value& skill) {
  return shownAs(skill["name"], skill["icon"], skill["level"] == 0 ? 0 : skillQuality);
}

// With the player at level 10, an unlearnt skill with openLevel 12 shows the level at which it
// opens; one with openLevel 10 counts as merely unlearnt.
std::string stageOf(const Value& skill) {
  if (skill["level"] != 0) return stageText(skill["level"]);
  return skill["openLevel"].integer() > ThePlayer::level()
             ? LangMgr::format("GROWTH_OPENSAT", skill["openLevel"])
             : LangMgr::get("GROWTH_UNLEARNT");
}
}  // namespace

SCP_METHODS(WndSkillPanel)

void WndSkillPanel::onOpenWnd() {
  // A second call while the window is open does nothing, so its tab and choice stay.
  if (!isExist()) open();
}

void WndSkillPanel::onOpen() {
  // The handlers are registered before the base class opens, so that a reply to whatever it
  // requests finds them.
  regOne<&WndSkillPanel::parse_SKILL_GetSkillListInfoOk>(SKILL_GetSkillListInfoOk);
  regChanges({SKILL_UpSkillOk, SKILL_SaveSkillSortOk});
  GrowthWindow::onOpen();
}

void WndSkillPanel::requestChoices() { send(SKILL_GetSkillListInfo); }

void WndSkillPanel::parse_SKILL_GetSkillListInfoOk(const Table& reply) {
  m_skills = ServerRows::fromLists(reply, {{"vnSkillId", "id"},
                                           {"vsSkillName", "name"},
                                           {"vsSkillIcon", "icon"},
                                           {"vnSkillType", "type"},
                                           {"vsSkillDesc", "description"},
                                           {"vsAddAttribute", "effect"},
                                           {"vsUpLevelAdd", "nextEffect"},
                                           {"vnOpenLevel", "openLevel"},
                                           {"vnCurrLevel", "level"},
                                           {"vnMaxLevel", "maxLevel"},
                                           {"vnNeedLevel", "needLevel"},
                                           {"vnNeedGold", "gold"},
                                           {"vnSkillSort", "button"}});
  // Indexed by button from 1; freeButton compares the entries with the player's VIP level.
  m_vipLevels = reply["vnOpenVipLevel"];
  m_points = reply["nCurrSkillCount"].integer();
  showPoints(reply["nSkillTime"].integer());

  // Filtering and sorting work on a copy, since m_skills must keep the skills of both tabs in
  // their order.
  std::vector<Value> shown(m_skills->items().begin(), m_skills->items().end());
  // m_tab counts from 0 and the types from 1: tab 0 keeps type 1, tab 1 keeps type 2.
  std::erase_if(shown, [this](const Value& skill) { return skill["type"] != m_tab + 1; });
  // The stable sort leaves skills that open at the same level in the server's order.
  std::ranges::stable_sort(shown, {}, [](const Value& skill) { return skill["openLevel"].integer(); });
  std::vector<Choice> choices;
  for (const Value& skill : shown) {
    // Marks a skill that the player's level already allows but that is still at level 0. A place
    // on the pad takes precedence over this in the choice's note.
    const bool isNew = skill["level"] == 0 && skill["openLevel"].integer() <= ThePlayer::level();
    choices.push_back({skill["id"], lookOf(skill), stageOf(skill),
                       skill["button"] != 0 ? LangMgr::format("GROWTH_ONBUTTON", skill["button"])
                       : isNew              ? LangMgr::get("GROWTH_READY")
                                            : "",
                       isNew});
  }
  showChoices(std::move(choices));
}

/// The list is asked for again when a point has come back.
void WndSkillPanel::showPoints(int secondsToNext) {
  setText("txtPoints", LangMgr::format("GROWTH_POINTS", m_points));
  // Without a nTotalSkill setting the limit is 0, and no countdown runs.
  const bool recovers =
      secondsToNext > 0 && m_points < GlobalData.m_tSysSetUp->get("nTotalSkill").integerOr(0);
  show("txtNextPoint", recovers);
  // The countdown ends one second after the point is due: with 30 seconds left it runs for 31, so
  // the new request doesn't come too early. Otherwise a countdown left from an earlier reply is
  // stopped.
  if (recovers)
    showCountdown(
        "txtNextPoint", Clock::seconds() + secondsToNext + 1, [this] { requestChoices(); },
        [](double left) { return LangMgr::format("STAR_ENERGY_NEXT", Util::chgTimeFormat(left)); });
  else
    stopCountdown("txtNextPoint");
}

void WndSkillPanel::offerChosen() {
  const Value skill = chosenOf(*m_skills, "id");
  const int level = skill["level"].integer();
  auto describe = [&](const char* effect) {
    return skill["description"].toText() + "\n" + skill[effect].toText();
  };
  Offer offer{.now = {.item = lookOf(skill), .stage = stageOf(skill), .description = describe("effect")}};
  // At level 3 of 5 the next card shows level 4; at 5 there is neither next card nor cost, and the
  // obstacle is told instead.
  if (level < skill["maxLevel"].integer()) {
    offer.next = Card{.item = shownAs(skill["name"], skill["icon"], skillQuality),
                      .stage = stageText(level + 1),
                      .description = describe("nextEffect")};
    offer.cost = {skill["gold"].integer(), table(), skill["needLevel"].integer()};
    offer.buttons.push_back({level ? "GROWTH_RAISE" : "GROWTH_LEARN", [this, skill] { raise(skill); }});
    // Without points the raising button gives way to one that buys them, but just when the
    // player's level suffices. If it doesn't, points wouldn't help, and the raising button stays.
    if (m_points == 0 && offer.cost.level <= ThePlayer::level())
      offer.buttons.back() = {
          "GROWTH_BUYPOINTS",
          [] { VipProcess::doBuyWnd(VipProcess::ShopItem::SkillPoints, 0, callback<&refresh>()); }};
  } else {
    offer.obstacle = LangMgr::get("GROWTH_ATTOP");
  }
  // A skill on the pad can be taken off. Otherwise it must be learnt and active to be put on, so
  // passive and unlearnt skills get no such button.
  if (skill["button"] != 0)
    offer.buttons.push_back({"GROWTH_TAKEOFF", [this, skill] { putOnPad(skill, 0); }, true});
  else if (level > 0 && skill["type"] == activeSkill)
    offer.buttons.push_back({"GROWTH_PUTONPAD",
                             [this, skill] {
                               // The free button is looked for at the tap, not when the offer is
                               // made, so it reflects the latest list.
                               if (const int button = freeButton()) return putOnPad(skill, button);
                               Tips::notice(LangMgr::get("GROWTH_PADFULL"));
                             },
                             true});
  showOffer(std::move(offer));
}

// The level sent is the present one, not the one aimed at; level 0 makes the request one for
// learning.
void WndSkillPanel::raise(const Value& skill) {
  send(SKILL_UpSkill,
       {{"nSkillId", skill["id"]}, {"nLevel", skill["level"]}, {"bIsStudy", skill["level"] == 0}});
}

// The request carries the buttons of all skills, in the order of m_skills and without their ids.
// If three skills have 1, 0, 2 and the second goes on button 3, the list sent is 1, 3, 2. Nobody
// else is moved off the button here, so callers pass a free one or 0.
void WndSkillPanel::putOnPad(const Value& skill, int button) {
  auto buttons = table();
  for (const Value& each : m_skills->items())
    buttons->append(each["id"] == skill["id"] ? Value(button) : each["button"]);
  send(SKILL_SaveSkillSort, {{"vnSkillSort", buttons}});
}

// Buttons whose VIP level is too high are skipped. With levels 0, 0, 3 and a player of VIP level
// 1, buttons 1 and 2 come into question: if a skill holds 1, the result is 2; if both are held, it
// is 0. Skills of both tabs are looked through.
int WndSkillPanel::freeButton() const {
  const int vipLevel = ThePlayer::vipLevel();
  for (int button = 1; button <= m_vipLevels.table().length(); ++button)
    if (m_vipLevels[button].integer() <= vipLevel &&
        std::ranges::none_of(m_skills->items(),
                             [&](const Value& skill) { return skill["button"] == button; }))
      return button;
  return 0;
}
