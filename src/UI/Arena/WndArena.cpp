/*
 * Shows the player's place on the ladder with up to three opponents and starts fights against
 * them. Replies are not drawn when they arrive: they are saved in the PlayerArena record, and
 * _scheduleTime, which runs from onEntered on, draws that record once it has changed. The deadline
 * of the challenge cooldown lies in GlobalData instead, where the window, the cards and the
 * purchase callback share it. A card's challenge queues the window for the return and clears the
 * record, so the next visit starts from a fresh list.
 */
#include "UI/Arena/WndArena.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Protocol/Player/PlayerPictures.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"
#include "UI/Arena/ArenaLists.h"
#include "UI/Arena/ArenaView.h"
#include "UI/Arena/WndArenaMain.h"
#include "UI/Common/TextPages.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Shop/WndAllShop.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;
using namespace VipProcess::ShopItem;

OFFER(WndArena, onOpenWndArena, isExist, getTeachPos, getChallengePos, getPosition)

constexpr const char* slots[] = {"conCompetitorOne", "conCompetitorTwo", "conCompetitorThree"};

/// Null before the first list and after a fight.
Record* standing() { return findPlayerRecord("PlayerArena"); }

// An absolute time by Clock::seconds(), not a duration. It is nil before the first list and after
// the cooldown has been bought off.
const Value& challengeDeadline() { return GlobalData.m_tCountDown->get("nChallengeCoolDown"); }
// A missing time counts as 0 and so as long past: a nil deadline means no cooldown.
double secondsUntil(const Value& time) { return time.numberOr(0) - double(Clock::seconds()); }
bool isCoolingDown() { return secondsUntil(challengeDeadline()) > 0; }
bool canFightNow() { return GlobalData.m_tIsNew->get("bNewArena").truthy(); }

/// The sound is heard whether the window is open or not.
void closeArena() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_CLOSE, false);
  WndArena::dealOutSide(OutSide::close);
}

// The callback is a static method, so a purchase is taken up even if the window has been closed
// meanwhile.
void offer(int shopItem) {
  VipProcess::doBuyWnd(shopItem, 0, callback<&WndArena::_callbackChanllengeDoBuy>());
}

Ref<Table> opponentsOf(const Table& reply) {
  return ArenaView::withOutfits(
      reply, ServerRows::fromLists(
                 reply, {"vnRodeoId", "vnRodeoPlayerId", "vnRodeoSex", "vnRodeoLevel", "vsRodeoName",
                         "vnRodeoRank", "vnRodeoCombat", "vnHonorNum", "vbIsRobot"}));
}

/// Markup with the first two rewards of the player's rank; nil without any.
Value rewardText(const Table& reply) {
  std::string text;
  // The reward lists count from 1, like the other lists of a reply. The first gap ends the text,
  // so with one reward only ARENA_TIP1 is used.
  for (int i = 1; const char* key : {"ARENA_TIP1", "ARENA_TIP2"}) {
    const Value &icon = reply["vsCurRewardIcon"][i], &count = reply["vnCurRewardNum"][i];
    if (icon.isNil() || count.isNil()) break;
    text += LangMgr::format(key, icon, count);
    ++i;
  }
  // Nil and not an empty string, because updateProtagonistUI hides the label by testing for nil.
  return text.empty() ? nil : Value(text);
}
}  // namespace

// ---- opening and closing

SCP_METHODS(WndArena, _scheduleTime, onCloseWindow, onChangeRodeo, onChallengeCd, onAddChanllengeCount,
            onBattleRecord, onRankingList, onExchange, onCheakPlayerInfo)

WndArena::WndArena()
    : Window({.cover = Cover::Sprites,
              .buttons = StandardButtons{.back = true, .info = true},
              .closeAfter = 0.3,
              .panel = "conWndArena",
              .flyIn = Fly{{0, 0.5}},
              .flyOut = Fly{{1, 0.5}}}) {}

void WndArena::onOpenWndArena() {
  closeArena();
  open();
}

// The string repeats the class and method given to OFFER above; keep the two alike when renaming.
void WndArena::onDelayOpenWndArena() {
  GlobalFuncOrder::reopenAfterBattle({popupOf("WndArena.onOpenWndArena"), waitForWindow("WndAllShop")});
}

void WndArena::onShowWnd() { isExist() ? dealOutSide(OutSide::show) : onOpenWndArena(); }

void WndArena::onOpen() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_ARENA, false);
  setText("txtCD", LangMgr::get("TEXT_WNDARENA_CDTIP"));
  regOne<&WndArena::parse_ARENA_GetArenaListOk>(ARENA_GetArenaListOk);
  regOne<&WndArena::parse_ARENA_ChangePlayerOk>(ARENA_ChangePlayerOk);
  chkNeedUpdate("PlayerArena");  // what an earlier visit has left is not shown
  requestList();
}

// Tells the server the rank and the opponents that the client still has. Without a record, as
// after a fight, the rank goes out as 0.
void WndArena::requestList() {
  send(ARENA_GetArenaList,
       {{"nPlayerRank", standing() ? standing()->get("PlayerRank").integerOr(0) : 0},
        {"vnRodeoRank", ArenaView::columnOf(standing(), "ArenaRodeoPlayerList", "RodeoRank")}});
}

// Drawing begins only here. A reply that comes sooner waits in the record for the first tick.
void WndArena::onEntered() { root().enableSchedule("_scheduleTime", 0.1); }

void WndArena::onClose() { closeArena(); }

void WndArena::onBack() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_BACK, false);
  remove();
  WndArenaMain::onOpenWnd();
}

// Nil while there is no window or its first card has not been built yet.
Value WndArena::getChallengePos() {
  const CellCompetitor* first = isExist() ? instance()->m_cards[0].get() : nullptr;
  return first ? Util::getElementPos(first->findChild("btnChallenge")) : nil;
}

// ---- replies

void WndArena::parse_ARENA_GetArenaListOk(const Table& reply) {
  const int64_t now = Clock::seconds();
  const int wait = reply["nChallengeCoolDown"].integer();
  const bool canFight = reply["nRemainderNum"].integer() > 0 && wait == 0;
  // The server sends seconds left, which become a deadline. At time 1000 a wait of 30 gives 1030,
  // while a player who can fight gets 999, which is already past. With no tries and no wait it is
  // 1000, which isCoolingDown also takes as over.
  GlobalData.m_tCountDown->set("nChallengeCoolDown", canFight ? now - 1 : now + wait);
  GlobalFunc::chgNew("bNewArena", canFight);
  if (reply["nRemainderNum"].integer() > 0) GlobalFunc::awaitArena();

  // The best rank is renamed because the rest of the code reads it as PlayerRankMax. Record
  // members are stored with a prefix such as m_n and read without it.
  const Ref<Table> arena = ServerRows::renamed(
      reply,
      {"nPlayerRank", {"nPlayerMaxRank", "m_nPlayerRankMax"}, "nPlayerCombat", "nRemainderNum", "nTotalNum"});
  // This is the wait for changing opponents, separate from the wait between challenges above. Both
  // are kept as deadlines, so they run on while the window is closed.
  arena->set("m_nCoolDown", now + reply["nCoolDown"].integer());
  arena->set("m_sPlayerTopRemark", rewardText(reply));
  arena->set("m_tArenaRodeoPlayerList", opponentsOf(reply));
  playerRecord("PlayerInfo").set("PlayerArena", arena);
}

// Replaces only the opponents and the wait for the next change; rank and tries stay as they were.
// Without a record there is nothing to amend, and the reply is dropped.
void WndArena::parse_ARENA_ChangePlayerOk(const Table& reply) {
  if (!standing()) return;
  standing()->set("CoolDown", Clock::seconds() + reply["nCoolDown"].integer());
  standing()->set("ArenaRodeoPlayerList", opponentsOf(reply));
}

// Tries are added to those left: with 1 left, buying 2 gives 3. The cross-server arena differs, as
// its callback sets the number outright.
void WndArena::_callbackChanllengeDoBuy(int nShopItemType, int nShopItemNum) {
  if (nShopItemType != ArenaTries && nShopItemType != ArenaCooldown) return;
  int tries = standing() ? standing()->get("RemainderNum").integerOr(0) : 0;
  if (nShopItemType == ArenaCooldown)
    GlobalData.m_tCountDown->remove("nChallengeCoolDown");
  else if (standing())
    standing()->set("RemainderNum", tries += nShopItemNum);
  // Bought tries do not end a running cooldown, and a cooldown bought off gives no tries, so both
  // are tested again here.
  GlobalFunc::chgNew("bNewArena", tries > 0 && !isCoolingDown());
  if (tries > 0) GlobalFunc::awaitArena();

  // The buttons must be switched here: once the deadline is removed, updateCoolDowns returns
  // before it reaches them, and the buy button would stay.
  if (WndArena* window = instance()) window->showChallengeWait(isCoolingDown());
}

// ---- drawing

void WndArena::_scheduleTime() {
  const Record* arena = standing();
  // The check for changes stands first so that it is made on every tick, even while there is no
  // record to draw.
  if (chkNeedUpdate("PlayerArena").changed && arena) {
    updateProtagonistUI(*arena);
    updateCompetitorsUI(arena->get("ArenaRodeoPlayerList").tableOrNull());
  }
  updateCoolDowns(arena);
}

void WndArena::updateProtagonistUI(const Record& arena) {
  show("freeTextTip", !arena.get("PlayerTopRemark").isNil());
  setText("freeTextTip", arena.get("PlayerTopRemark"));
  setText("ttfCountTip", LangMgr::get("ARENA_CHALLENGE_SURPLUS"));
  showVipText("ttfVipInfo", VipProcess::VIPPRIVILAGE_JINGJICHANGTIAOZHAN);
  showVipText("ttfVIPTip", VipProcess::VIPPRIVILAGE_JINGJICHANGPAIMING);
  PlayerProcess::setArenaIconSelf(child<HXUIImage>("imgHeadPortrait"));
  setText("labelLevel", ThePlayer::level());
  setText("ttfName", playerRecord("PlayerInfoBase").get("PlayerName"));
  setText("labelRanking", arena.get("PlayerRank"));
  // A best rank of 0 or below means there is none yet. With -1 and a current rank of 5000, both
  // labels show 5000.
  const bool hasBest = arena.get("PlayerRankMax").integerOr(0) > 0;
  setText("labelHistoryRanking", arena.get(hasBest ? "PlayerRankMax" : "PlayerRank"));
  setText("labelFighting", ThePlayer::combat());
  setText("ttfChallengeCount", arena.get("RemainderNum").toText() + "/" + arena.get("TotalNum").toText());
}

void WndArena::showVipText(std::string_view label, int privilege) {
  const VipProcess::ShowText text = VipProcess::getShowText(privilege);
  setText(label, text.show);
  child(label).setColor(text.color);
}

/// Builds the cards one after another, since each has a figure. The tutorial goes on after the last.
void WndArena::updateCompetitorsUI(const Ref<Table>& opponents) {
  // A missing list counts as empty, and opponents beyond the three slots are left out.
  const int count = opponents ? std::min(opponents->length(), int(std::size(slots))) : 0;
  for (const char* slot : slots) child(slot).removeAllChildrenWithCleanup();
  // The lambda copies the reference to the list, so the rows stay alive if a new reply replaces
  // them while cards are still being built. Places count from 0 but rows and locations from 1:
  // place 2 fills the third slot from row 3.
  oneByOne("conCompetitors", count, 0.15, [=, this](int place) {
    auto [element, card] = CellCompetitor::createElement();
    child(slots[place]).addChild(element);
    card->updateCompetitorUI(*this, opponents->get(place + 1), place + 1);
    m_cards[place] = card.get();
    if (place + 1 == count) CellTeach::nextTeach();
  });
}

// Handles two separate waits. The one for new opponents disables the change button and comes from
// the record; the one between challenges swaps that button for the buy button and comes from
// GlobalData.
void WndArena::updateCoolDowns(const Record* arena) {
  setCompetitorChallengeBtnHalo(canFightNow());
  if (arena) {
    const double wait = secondsUntil(arena->get("CoolDown"));
    if (wait > 0) setText("ttfChangeCompetitorCd_conChangeCd", Util::chgTimeFormat(wait));
    show("conChangeCd", wait > 0);
    child("btnChangeChallenge").setTouchEnable(wait <= 0);
  }
  // With no deadline the buttons keep their state; _callbackChanllengeDoBuy has set them itself.
  if (challengeDeadline().isNil()) return;
  const double wait = secondsUntil(challengeDeadline());
  if (wait > 0) setText("ttfChallengCd_conChallengeCd", Util::chgTimeFormat(wait));
  showChallengeWait(wait > 0);
}

void WndArena::showChallengeWait(bool waits) {
  show("btnChangeChallenge", !waits);
  show("btnBuyChallenge", waits);
}

void WndArena::setCompetitorChallengeBtnHalo(bool shows) {
  // Ticks go on while the cards are built one by one, so a slot may still be empty or its old card
  // already gone.
  for (const Weak<CellCompetitor>& card : m_cards)
    if (card && card->m_root) card->show("ani_btnChallenge", shows);
}

// ---- buttons

void WndArena::onInfo() { WndExplain::openWnd(GlobalDefine::ExplainType::ARENA); }

void WndArena::onChangeRodeo() {
  AudioMgr::playClick();
  if (chkClickInterval()) send(ARENA_ChangePlayer);
}

void WndArena::onChallengeCd() {
  AudioMgr::playClick();
  if (isCoolingDown()) offer(ArenaCooldown);
}

void WndArena::onAddChanllengeCount() {
  AudioMgr::playClick();
  offer(ArenaTries);
}

void WndArena::onBattleRecord() { WndBattleRecord::onOpenWndBattleRecord(); }

void WndArena::onRankingList() {
  // The window is only hidden, and onShowWnd brings this same one back.
  root().setVisible(false);
  WndRankingList::onOpenWndRankingList();
}

void WndArena::onExchange() {
  WndAllShop::onOpenWnd(GlobalDefine::ShopType::HONORSHOPS);
  // During the tutorial the arena does not stay open behind the shop.
  if (!GlobalData.m_tTeach.m_bTeach) return;
  GlobalFuncOrder::stopRecordQuick();
  onClose();
}

void WndArena::onCheakPlayerInfo() {
  WndPlayerInformation::openOtherPlayInfoWnd(ThePlayer::id(), nil, false, nil);
}

// ---- an opponent's card

SCP_METHODS(CellCompetitor, onChallenge, onCheckCompetitor)

void CellCompetitor::updateCompetitorUI(View& parent, const Value& opponent, int location) {
  // This comes first, since record() below reads the data that it sets.
  setDataInfoCell(&parent, opponent);
  m_nLocation = location;
  show("ani_btnChallenge", canFightNow());
  ArenaView::showOpponent(child("conShowCompetitor"), record());
  setText("labelLevel", record().get("RodeoLevel"));
  setText("ttfName", record().get("RodeoName"));
  setText("labelRanking", record().get("RodeoRank"));
  setText("labelCombat", record().get("RodeoCombat"));
  setText("freeTextHonor", LangMgr::format("ARENA_WINHONOR", record().get("HonorNum").integerOr(0)));
}

void CellCompetitor::onChallenge() {
  AudioMgr::playClick();
  // Tries are tested before the cooldown: a player who has neither is offered tries first, as
  // ending the wait alone would not let him fight.
  if (standing() && standing()->get("RemainderNum") == 0) return VipProcess::doBuyWnd(ArenaTries);
  if (isCoolingDown()) return offer(ArenaCooldown);
  DuelEntry::Challenge challenge = ArenaView::challengeOf(record());
  challenge.bought = callback<&WndArena::_callbackChanllengeDoBuy>();
  challenge.entering = callback([] {
    // A best rank comes with the first fight, which is made easier.
    GlobalData.m_bFirstArena = standing() && standing()->get("PlayerRankMax").integerOr(0) < 0;
    WndArena::onDelayOpenWndArena();
    // Cleared last, because m_bFirstArena above still needs the old record: a best rank of -1 sets
    // that flag, while 0 or no record does not.
    playerRecord("PlayerInfo").set("PlayerArena", nil);
  });
  DuelEntry::requestArena(challenge, record().get("RodeoRank").integerOr(0), m_nLocation,
                          record().get("HonorNum").integerOr(0));
}

void CellCompetitor::onCheckCompetitor() { ArenaView::openInformation(record()); }
