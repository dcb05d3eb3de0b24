/*
 * Holds what the arena windows share for reading opponents and drawing them. withOutfits stores an
 * outfit in each opponent's row, and showOpponent later reads it from the record to draw the
 * figure. The other functions pick out members for a list, a challenge or the information window,
 * or draw parts of a row; none of them keeps any state.
 */
#include "UI/Arena/ArenaView.h"

#include "Global/Device/AudioMgr.h"
#include "Records/Record.h"
#include "UI/Player/Figure.h"
#include "UI/Player/WndPlayerInformation.h"
#include "platform/ui/widgets.h"

Ref<Table> ArenaView::withOutfits(const Table& reply, Ref<Table> opponents) {
  const auto all = reply["vsAnimationIndexCode"].table().items();
  std::span<const Value> codes(all.begin(), all.end());
  for (int i = 1; i <= opponents->length(); ++i) {
    // The codes of all opponents follow each other in one list. The count is held between 0 and
    // what is left, since a span can't give more. With 5 codes and counts of 2 and 4, the first
    // opponent gets two codes and the second the remaining three.
    const size_t count = std::clamp(reply["vnAnimationIndexCount"][i].integerOr(0), 0, int(codes.size()));
    if (const Ref<Table> dressed = PlayerProcess::formatDressed(codes.first(count)).dressed)
      opponents->get(i).table().set("m_tRodeoPlayerDressed", dressed);
    // Moves on even if no outfit came out, so that the next opponent starts at his own codes.
    codes = codes.subspan(count);
  }
  return opponents;
}

Ref<Table> ArenaView::columnOf(const Record* holder, std::string_view listKey, std::string_view member) {
  // Without a holder or list this stays empty. A missing member counts as 0, so the column keeps
  // one entry for each opponent, in their order.
  auto column = list();
  if (const Table* opponents = holder ? holder->get(listKey).tableOrNull() : nullptr)
    for (const Value& opponent : opponents->items())
      column->append(Record::from(opponent)->get(member).integerOr(0));
  return column;
}

void ArenaView::showOpponent(HXUIElement& place, const Record& opponent) {
  showFigure(place,
             PlayerProcess::getPlayerDress(LookKind::UI, opponent.child("RodeoPlayerDressed"),
                                           opponent.get("RodeoSex").integerOr(0)),
             UIRole::Facing::Right);
}

void ArenaView::openInformation(const Record& opponent) {
  AudioMgr::playClick();
  WndPlayerInformation::openOtherPlayInfoWnd(opponent.get("RodeoPlayerId").integerOr(0), nil,
                                             opponent.get("IsRobot").truthy(), opponent.get("RodeoServId"));
}

DuelEntry::Challenge ArenaView::challengeOf(const Record& opponent) {
  // A missing level becomes 1, while the other numbers fall back to 0.
  return {.playerId = opponent.get("RodeoPlayerId").integerOr(0),
          .name = std::string(opponent.get("RodeoName").textOr("")),
          .level = opponent.get("RodeoLevel").integerOr(1),
          .combat = opponent.get("RodeoCombat").numberOr(0),
          .isRobot = opponent.get("IsRobot").truthy(),
          .areaId = opponent.get("RodeoServId").integerOr(0)};
}

void ArenaView::showHead(View& row, std::string_view image, const Value& sex) {
  row.child<HXUIImage>(image).setFile(sex == 0 ? "common/other/bg_headicon_boy_78.png"
                                               : "common/other/bg_headicon_girl_78.png");
}

bool ArenaView::showMedal(View& row, int place) {
  constexpr int medals = 3;
  // The row is left untouched here, and the caller uses the result to decide whether to show the
  // number.
  if (place < 1 || place > medals) return false;
  row.show("conSpecial");
  row.child<HXUIImage>("imgRankingSpecial").setFile("icon/ico_no." + std::to_string(place) + ".png");
  return true;
}
