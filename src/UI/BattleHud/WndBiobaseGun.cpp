#include "UI/BattleHud/WndBiobaseGun.h"

#include "ClientData/Tables/ServerTables.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"
#include "UI/Biobase/WndBiobase.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/CellEquipment.h"
#include "UI/ListWindow.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "core/whole.h"
#include "platform/ui/widgets.h"

using namespace ProtocolDefine;
using namespace GlobalDefine::MsgBoxRet;

namespace {
int bulletsOf(const Record* gun) { return gun ? gun->get("CurBullet").integerOr(0) : 0; }

const GunFeature* featureOf(const Record& gun) {
  return BattleUtil::gunFeature(gun.get("Gun_index").integerOr(0));
}

int capacityOf(const Record& gun) {
  const GunFeature* row = featureOf(gun);
  return row ? wholeOf(row->ammunitionNum2) : 0;
}

bool isAbovePlayer(const Record& gun) { return gun.get("ItemNeedLevel").numberOr(0) > ThePlayer::level(); }

}  // namespace

/// One gun with its bullets. Its data is the gun's record in the window's list.
class CellBiobaseGun : public Cell {
  UI_VIEW(CellBiobaseGun, Cell)

 public:
  Record& gun() const { return record(); }
  void setChooseStatus(bool isChosen) { show("conChooseNor", isChosen); }

  /// Fills the gun from a clip, unless it is full.
  void sendFilledBullet() {
    if (bulletsOf(&gun()) >= capacityOf(gun())) return Tips::ask(LangMgr::get("TEXT_STATE_FULLGUN"));
    ask(POINTS_FilledBullet, {{"nPlayerItemId", gun().get("ItemIndexId")}, {"nItemId", gun().get("ItemId")}},
        [this](const Table& reply) { takeUpBullets(reply); });
  }

 private:
  WndBiobaseGun& window() const { return *parent<WndBiobaseGun>(); }

  void onOpen() override {}  // the list may be asked for anew, and shouldn't pop up again

  void updateUICell() override {
    showItem(*this, m_tDataIn, 1, GlobalDefine::ItemWndType::USEGUN);
    showBullets();
    if (isAbovePlayer(gun()))
      setText("freeTextBulletCount", LangMgr::format("TEXT_BIOBASE_CANNOTUSE", gun().get("ItemNeedLevel")));
    if (window().isChosen(gun())) window().setGunChooseStatus(*this);
  }

  void showBullets() {
    const int bullets = bulletsOf(&gun());
    setText("freeTextBulletCount",
            LangMgr::format("TEXT_BIOBASE_BULLETCOUNT", bullets > 0 ? "255,255,255" : "255,0,0", bullets,
                            capacityOf(gun())));
  }

  void onChoose() {
    AudioMgr::playClick();
    window().setGunChooseStatus(*this);
  }

  void takeUpBullets(const Table& reply) {
    gun().set("CurBullet", std::max(0.0, capacityOf(gun()) - reply["nBulletCount"].number()));
    showBullets();
    window().updateFillBtn(reply["nClipCount"].integer());
    window().goOnUnattended();
  }
};

SCP_METHODS(CellBiobaseGun, onChoose)
SCP_METHODS(WndBiobaseGun, onAddBullet, onBegin)
OFFER(WndBiobaseGun, isExist, getTeachPos, getPosition)

// ---- the list

void WndBiobaseGun::onOpen() {
  regOne<&WndBiobaseGun::parse_POINTS_GetChangeGunListOk>(POINTS_GetChangeGunListOk);
  regOne<&WndBiobaseGun::parse_POINTS_BuyBiochemistryClipOk>(POINTS_BuyBiochemistryClipOk);
  regOne<&WndBiobaseGun::parse_POINTS_ResetHurtCoolTimeOk>(POINTS_ResetHurtCoolTimeOk);
  setText("txtNotSkill", LangMgr::get("TEXT_BIOBASE_NOTSKILL"));
  setText("freeTextBtnNor", LangMgr::format("TEXT_BIOBASE_FILLING", 0));
  sendChangeGunList();
  if (!m_stage) return;
  setText("txtTitle", LangMgr::format("TEXT_BIOBASE_STAGE", m_stage->nPointNum + 1, m_stage->nMonsterLevel));
  showInjury();
  CellTeach::nextTeach();
}

void WndBiobaseGun::sendChangeGunList() { send(POINTS_GetChangeGunList); }

void WndBiobaseGun::parse_POINTS_GetChangeGunListOk(Table& reply) {
  m_base = &BioStart::storeGuns(reply);
  if (Record* empty = gunOf(std::exchange(m_emptyGun, nil))) {
    send(POINTS_ChangeGun,
         {{"nPlayerItemId", empty->get("ItemIndexId")}, {"nBulletCount", bulletsOf(empty)}});
    empty->set("CurBullet", 0);
  }
  if (const Ref<Table> guns = BioStart::guns(); m_nPlayerItemId.isNil() && guns->length() > 0)
    m_nPlayerItemId = guns->get(1)["m_nItemIndexId"];
  setText("txtFillRemark", m_base->get("FillRemark"));
  updateFillBtn(clips());
  showGuns();
  goOnUnattended();
  if (!m_stage) return;
  showInjury();
  m_bNotOpenTip = GlobalData.m_tTeach.m_bTeach;
  CellTeach::nextTeach();
}

/// The cell of the chosen gun selects itself.
void WndBiobaseGun::showGuns() {
  m_tCurGun = nullptr;
  showRows(*this, "tabGun", *BioStart::guns(), newCell<CellBiobaseGun>);
}

void WndBiobaseGun::updateFillBtn(int count) {
  if (m_base) m_base->set("CartridgeCount", count);
  setText("freeTextBtnNor", LangMgr::format("TEXT_BIOBASE_FILLING", count));
}

Record* WndBiobaseGun::gunOf(const Value& playerItemId) const {
  if (m_base)
    for (const Ref<Table> guns = BioStart::guns(); const Value& entry : guns->items())
      if (Record* gun = Record::from(entry); gun->get("ItemIndexId") == playerItemId) return gun;
  return nullptr;
}

int WndBiobaseGun::clips() const { return m_base ? m_base->get("CartridgeCount").integerOr(0) : 0; }

CellBiobaseGun* WndBiobaseGun::chosenCell() const { return static_cast<CellBiobaseGun*>(m_tCurGun.get()); }

bool WndBiobaseGun::isChosen(const Record& gun) const { return gun.get("ItemIndexId") == m_nPlayerItemId; }

void WndBiobaseGun::setGunChooseStatus(CellBiobaseGun& cell) {
  if (CellBiobaseGun* former = chosenCell()) former->setChooseStatus(false);
  m_tCurGun = &cell;
  m_nPlayerItemId = cell.gun().get("ItemIndexId");
  cell.setChooseStatus(true);
}

// ---- clips

void WndBiobaseGun::onAddBullet() {
  AudioMgr::playClick();
  if (!chkClickInterval(0.1)) return;
  if (!m_base || !chosenCell()) return ask(LangMgr::get("TEXT_BIOBASE_CHOOSEADDGUN"));
  if (clips() > 0) return chosenCell()->sendFilledBullet();
  if (m_base->get("IsBuyClip").truthy()) return ask(LangMgr::get("TEXT_BIOBASE_NOCARTRIDGE"));
  const int price = m_base->get("BuyClipTicket").integerOr(0);
  offer(LangMgr::format("TEXT_BIOBASE_COSTFARE", price, m_base->get("BuyClipNum")), price,
        POINTS_BuyBiochemistryClip);
}

void WndBiobaseGun::parse_POINTS_BuyBiochemistryClipOk(const Table& reply) {
  if (!m_base) return;
  updateFillBtn(reply["nClipCount"].integer());
  AudioMgr::playClick();
  ask(LangMgr::get("TEXT_BIOBASE_BUYBULLETSUCESS"));
}

// ---- the injury after a defeat

bool WndBiobaseGun::isInjured() const {
  return m_stage && m_base && m_base->get("ResumeTime").numberOr(0) > 0;
}

void WndBiobaseGun::showInjury() {
  constexpr const char* label = "txtTime_WndBiobase";
  child<HXUIImage>("imgBeginNor")
      .setFile(isInjured() ? "common/text/button/text_btn_shoushang.png"
                           : "common/text/button/text_btn_kaishizhandou_170.png");
  show(label, isInjured());
  if (!isInjured()) return stopCountdown(label);
  const auto healed = [this] {
    if (m_base) m_base->set("ResumeTime", -1);
    showInjury();
  };
  showCountdown(label, m_base->get("ResumeTime").number(), healed, [](double left) {
    return Util::chgTimeFormat(left).append(LangMgr::get("TEXT_BIOBASE_RESUME"));
  });
}

void WndBiobaseGun::offerCure() {
  const int price = m_base->get("BuyHurtTicket").integerOr(0);
  offer(LangMgr::format("TEXT_BIOBASE_HEALTHCOST", price), price, POINTS_ResetHurtCoolTime);
}

void WndBiobaseGun::parse_POINTS_ResetHurtCoolTimeOk() {
  if (!isInjured()) return;
  m_base->set("ResumeTime", -1);
  showInjury();
  AudioMgr::playClick();
  ask(LangMgr::get("TEXT_BIOBASE_CURESUCESS"), [this] { onBegin(); });
}

// ---- on, or out

void WndBiobaseGun::onBegin() {
  AudioMgr::playClick();
  if (!chkClickInterval(0.3)) return;
  if (!m_base) return sendChangeGunList();  // it was lost with the connection
  if (isInjured()) return offerCure();
  const Record* gun = gunOf(m_nPlayerItemId);
  if (bulletsOf(gun) > 0)
    return isAbovePlayer(*gun) ? ask(LangMgr::get("TEXT_BIOBASE_NOTLEVEL")) : begin(*gun);
  if (clips() > 0 || bulletsOf(BioStart::fullestGun()) > 0)
    return ask(LangMgr::get("TEXT_BIOBASE_CHOOSEGUN"));
  WndShowTip::openWnd(Tips::YesOrNo, LangMgr::get("TEXT_BIOBASE_NOFIGHT"),
                      callback<&WndBiobaseGun::onClose>(this));
}

void WndBiobaseGun::begin(const Record& gun) {
  if (!m_stage) return dismiss(RET_CONFIRM);
  const auto request = [this] {
    if (const Record* chosen = gunOf(m_nPlayerItemId)) BioStart::request(*m_stage, *chosen);
  };
  const GunFeature* row = featureOf(gun);
  const bool isResisted = row && row->gunType == m_stage->nResistance;
  if (isResisted && !std::exchange(m_bNotOpenTip, false))
    return ask(LangMgr::get("TEXT_BIOBASE_SAMEARRT"), request);
  request();
}

void WndBiobaseGun::onClose() {
  if (m_stage) return Window::onClose();
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_CLOSE, false);
  const bool isSettled = bool(m_base);  // what the box says holds, also when the list comes meanwhile
  ask(LangMgr::get(isSettled ? "TEXT_BIOBASE_EXITTIP" : "TEXT_BIOBASE_NOLISTTIP"),
      [this, isSettled] { leave(isSettled); });
}

void WndBiobaseGun::dismiss(int answer) {
  const Record* gun = gunOf(m_nPlayerItemId);
  if (answer != RET_CONFIRM || bulletsOf(gun) == 0) return leave(bool(m_base));
  const Value gunInfo = BioStart::gunInfoOf(*gun);
  remove();
  m_chosen(gunInfo);
}

void WndBiobaseGun::leave(bool isSettled) {
  WndBiobase::noteLeaving();  // its board then shows no tip
  remove();
  m_chosen(isSettled ? nil : Value(table()));
}

void WndBiobaseGun::goOnUnattended() {
  if (PopUp::unattended && !m_stage) after(0, [this] { chooseUnattended(); });
}

void WndBiobaseGun::chooseUnattended() {
  const Record* gun = BioStart::fullestGun();
  if (!gun) return dismiss(RET_CONFIRM);
  m_nPlayerItemId = gun->get("ItemIndexId");
  showGuns();
  bulletsOf(gun) == 0 && clips() > 0 ? chosenCell()->sendFilledBullet() : dismiss(RET_CONFIRM);
}

/// Sends the request if the player agrees and has its price in diamonds.
void WndBiobaseGun::offer(std::string_view question, int price, MessageId request) {
  ask(question, [=, this] {
    AudioMgr::playClick();
    if (VipProcess::chkDiamonds(price)) send(request);
  });
}

void WndBiobaseGun::ask(std::string_view text, std::function<void()> confirmed) {
  WndShowTip::openWnd(Tips::YesOrNo, text,
                      callback(this, [this, confirmed = std::move(confirmed)](int answer) {
                        if (answer == RET_CONFIRM && confirmed && m_root) confirmed();
                      }));
}
