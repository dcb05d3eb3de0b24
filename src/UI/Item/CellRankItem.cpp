#include "UI/Item/CellRankItem.h"

#include "platform/ui/widgets.h"

SCP_METHODS(CellRankItem)

void CellRankItem::setConSize(double width, double height) {
  root().setContentSize({width, height});
  child("imgBack").setContentSize({width - 4, height - 6});
  for (auto element : {"imgBack", "txtSort", "txtName", "txtValue"})
    child(element).setPosition(child(element).getPositionX(), height / 2);
  child("imgBack").setPosition(width / 2, height / 2);
  child("txtValue").setPosition(width - 16, height / 2);
}

void CellRankItem::setWndData(const Value& place) {
  constexpr Color medals[] = {{255, 214, 92}, {206, 216, 232}, {222, 158, 108}};
  const int sort = place["m_nSort"].integerOr(0);
  setText("txtSort", sort);
  if (sort >= 1 && sort <= 3) child("txtSort").setColor(medals[sort - 1]);
  setText("txtName", place["m_sPlayerName"].textOr(""));
  setText("txtValue", place["m_sValue"].textOr(""));
}
