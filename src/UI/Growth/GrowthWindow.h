// The shape that all windows of growth share: the player chooses a thing from a list, sees it as it is and as
// it would be, with the cost, and presses. They have no rules of their own: all is asked of the server, and
// asked again after each change.
#pragma once

#include "UI/Growth/Offer.h"
#include "UI/Window.h"

class GrowthWindow : public Window {
  SCP_CLASS(GrowthWindow, Window)

 public:
  /// A row of the list.
  struct Choice {
    Value id;
    Value item;  // name, icon and quality, as items have them
    std::string remark = {};
    std::string mark = {};  // a word in its corner
    /// The first such row is chosen while the player has chosen none.
    bool isSuggested = false;
  };

  /// Makes a window whose title goes by its menu key and whose tabs go by the keys of their texts. `tab` is
  /// the first one shown, from 0.
  explicit GrowthWindow(std::string_view menuKey, std::vector<std::string_view> tabs = {}, int tab = 0);
  void choose(const Value& id);

 protected:
  /// Asks for the list. Its reply's handler calls showChoices.
  virtual void requestChoices() = 0;
  /// Calls showOffer for the chosen row, at once or when the server has told of it.
  virtual void offerChosen() = 0;

  void onOpen() override;
  /// Registers the replies that confirm a change.
  void regChanges(std::initializer_list<MessageId> replies);
  void onChanged();

  void showChoices(std::vector<Choice> choices);
  void showOffer(Offer offer);

  /// Gives the place of a row by its id, for tutorial steps; without an id that of the first suggested row,
  /// else of the chosen one.
  Value rowPosition(const Value& id);
  /// Gives the place of a button, counted from 0, for tutorial steps; nil until it can be pressed.
  Value buttonPosition(size_t button);
  /// Finds the row whose member has the chosen id. Gives nil when there is none.
  Value chosenOf(const Table& rows, std::string_view member) const;

  int m_tab;
  Value m_chosen;

 private:
  void onTab();
  void onTick();
  void onMain() { press(0); }
  void onSecond() { press(1); }
  void onThird() { press(2); }
  void press(size_t button);
  bool chkCost() const;

  void showRows();
  int chosenPlace() const;
  void showCard(const std::string& which, const Card& card);
  void showButtons();
  void showGold();
  std::string lackText() const;

  std::string_view m_menuKey;
  std::vector<std::string_view> m_tabs;
  std::vector<Choice> m_choices;
  std::optional<Offer> m_offer;  // none while that of a new choice is awaited
  int64_t m_goldShown = 0;
};

/// Declares a growth window: GROWTH_WINDOW(WndGem). Beside all that UI_WINDOW gives, it adds
///   WndGem::getRowPos(id)   the anchor of a row, for tutorial steps
///   WndGem::refresh()       shows the open one anew
#define GROWTH_WINDOW(Self)                                                                         \
  UI_WINDOW(Self, GrowthWindow)                                                                     \
 public:                                                                                            \
  static Value getRowPos(const Value& id) { return isExist() ? instance()->rowPosition(id) : nil; } \
  static Value getMainBtnPos() { return isExist() ? instance()->buttonPosition(0) : nil; }          \
  static Value getSecondBtnPos() { return isExist() ? instance()->buttonPosition(1) : nil; }        \
  static Value getCloseBtnPos() { return getPosition("conCloseBtn"); }                              \
  static void refresh() {                                                                           \
    if (Self* window = instance()) window->requestChoices();                                        \
  }                                                                                                 \
                                                                                                    \
 private:

/// Offers by name what queues and tutorial steps ask of such a window, and the further functions.
#define OFFER_GROWTH(Self, ...) \
  OFFER(Self, isExist, getPosition, getRowPos, getMainBtnPos, getSecondBtnPos, getCloseBtnPos, __VA_ARGS__)

class CellGrowthChoice : public Cell {
  UI_VIEW(CellGrowthChoice, Cell)

 public:
  void updateUICell() override;

 private:
  void onOpen() override {}
  void onChoose();
};

/// A material with what is owned and needed of it, or a gain with its count.
class CellGrowthMaterial : public Cell {
  UI_VIEW(CellGrowthMaterial, Cell)

 public:
  void updateUICell() override;

 private:
  void onOpen() override {}
};
