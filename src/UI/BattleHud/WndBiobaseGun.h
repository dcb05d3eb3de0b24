// The choice of a gun for the bio-base, and its filling from the player's clips: before a stage, and in the
// battle when the gun has run dry.
#pragma once

#include "Protocol/Stages/BioStart.h"
#include "UI/Window.h"

class CellBiobaseGun;

class WndBiobaseGun : public Window {
  UI_WINDOW(WndBiobaseGun, Window)

 public:
  /// Opens the window before a stage, given as its BioMonster record.
  static void openWnd(const Record& stage) { open(BioStart::nodeOf(stage)); }
  explicit WndBiobaseGun(const BioStart::Node& stage)
      : Window({.closeAfter = std::nullopt}), m_stage(stage) {}
  static Value getTeachPos() { return getPosition("btnBegin"); }

  /// Makes the window for a battle, with the id of the player's empty gun. `chosen` gets the gunInfo of the
  /// next one, nil when he gives up, or an empty table when he leaves before the list of guns has come.
  WndBiobaseGun(const Value& emptyGun, Callback chosen)
      : Window({.closeAfter = std::nullopt}),
        m_emptyGun(emptyGun),
        m_nPlayerItemId(emptyGun),
        m_chosen(std::move(chosen)) {}

  static void closeWnd() { dealOutSide(OutSide::close); }

  // For its cells.
  void setGunChooseStatus(CellBiobaseGun& cell);
  bool isChosen(const Record& gun) const;
  /// Stores and shows the clips that are left.
  void updateFillBtn(int count);
  void sendChangeGunList();
  /// With nobody at the screen, fights on for as long as that costs no diamonds.
  void goOnUnattended();

  /// Goes on in the battle with the chosen gun, or gives up.
  void dismiss(int answer);

 private:
  void onOpen() override;
  void chooseUnattended();
  void parse_POINTS_GetChangeGunListOk(Table& reply);
  void parse_POINTS_BuyBiochemistryClipOk(const Table& reply);
  void showGuns();
  CellBiobaseGun* chosenCell() const;
  Record* gunOf(const Value& playerItemId) const;
  int clips() const;
  bool isInjured() const;

  void onAddBullet();
  void showInjury();
  void offerCure();
  void parse_POINTS_ResetHurtCoolTimeOk();

  void onBegin();
  void begin(const Record& gun);
  void onClose() override;
  /// Gives up. Unless that is settled, the battle has no result.
  void leave(bool isSettled);
  void offer(std::string_view question, int price, MessageId request);
  void ask(std::string_view text, std::function<void()> confirmed = {});

  std::optional<BioStart::Node> m_stage;  // none in a battle
  bool m_bNotOpenTip = false;             // a tutorial's start isn't held up by a warning
  Value m_emptyGun;                       // until the server has been told of it
  Value m_nPlayerItemId;
  Weak<Cell> m_tCurGun;  // the cell of the chosen gun
  Callback m_chosen;
  Weak<Record> m_base;  // PlayerBioBase, once the list has come
};
