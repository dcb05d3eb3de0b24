// The choice of a gun for the bio-base, and its filling from the player's clips: before a stage, and in the
// battle when the gun has run dry.
#pragma once

#include "Protocol/Stages/BioStart.h"
#include "UI/Window.h"

class WndBiobaseGun : public Window {
  UI_WINDOW(WndBiobaseGun, Window)

 public:
  /// Before a stage, with its BioMonster record.
  static void openWnd(const Record& stage) { open(BioStart::nodeOf(stage)); }
  explicit WndBiobaseGun(const BioStart::Node& stage)
      : Window({.closeAfter = std::nullopt}), m_stage(stage) {}
  static Value getTeachPos() { return getPosition("btnBegin"); }

  /// In a battle, with the id of the player's empty gun. `chosen` gets the gunInfo of the next one, or nil
  /// when he gives up.
  WndBiobaseGun(const Value& emptyGun, Callback chosen)
      : Window({.closeAfter = std::nullopt}),
        m_emptyGun(emptyGun),
        m_nPlayerItemId(emptyGun),
        m_chosen(std::move(chosen)) {}

  void setGunChooseStatus(const Record& gun, HXUIElement& highlight);
  bool isChosen(const Record& gun) const;
  /// Goes on in the battle with the chosen gun, or gives up.
  void dismiss(int answer);

 private:
  void onOpen() override;
  void chooseUnattended();
  void sendChangeGunList();
  void parse_POINTS_GetChangeGunListOk(Table& reply);
  void parse_POINTS_FilledBulletOk(const Table& reply);
  void parse_POINTS_BuyBiochemistryClipOk(const Table& reply);
  void parse_ERROR_ProtocolError(const Table& error);
  void draw();
  Record* gunOf(const Value& playerItemId) const;
  int clips() const;
  bool isInjured() const;

  void onAddBullet();
  void offerClips();
  void showInjury();
  void offerCure();
  void parse_POINTS_ResetHurtCoolTimeOk();

  void onBegin();
  void begin(const Record& gun);
  void onClose() override;
  void ask(std::string_view text, std::function<void()> confirmed = {});

  std::optional<BioStart::Node> m_stage;  // none in a battle
  bool m_bNotOpenTip = false;             // a tutorial's start isn't held up by a warning
  Value m_emptyGun;                       // until the server has been told of it
  Value m_nPlayerItemId;
  Weak<HXUIElement> m_highlight;  // of its cell
  Callback m_chosen;
  Weak<Record> m_base;  // PlayerBioBase, once the list has come
};
