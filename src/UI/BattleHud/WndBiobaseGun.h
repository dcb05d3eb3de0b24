// The gun has run dry in the bio-base: the player takes another one, fills one from his clips, or gives up.
#pragma once

#include "UI/Window.h"

class WndBiobaseGun : public Window {
  UI_WINDOW(WndBiobaseGun, Window)

 public:
  /// The id of the player's empty gun. `chosen` gets the gunInfo of the next one, or nil when he gives up.
  WndBiobaseGun(const Value& emptyGun, Callback chosen)
      : Window({.closeAfter = std::nullopt}),
        m_emptyGun(emptyGun),
        m_nPlayerItemId(emptyGun),
        m_chosen(std::move(chosen)) {}

  void setGunChooseStatus(const Record& gun, HXUIElement& highlight);
  bool isChosen(const Record& gun) const;
  /// Goes on with the chosen gun, or gives up.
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

  void onAddBullet();
  void offerClips();
  void onBegin();
  void onClose() override;
  void ask(std::string_view text, std::function<void()> confirmed = {});

  Value m_emptyGun;  // until the server has been told of it
  Value m_nPlayerItemId;
  Weak<HXUIElement> m_highlight;  // of its cell
  Callback m_chosen;
  Weak<Record> m_base;  // PlayerBioBase, once the list has come
};
