// What stands over a player's head: his name, his badge beside it and his title above.
#pragma once

#include "platform/ui/widgets.h"

class NamePlate {
 public:
  static constexpr Color usualColor{133, 202, 49};

  /// Shows the name, which hangs down from that height. It keeps the colour given first.
  void showName(HXUIElement& figure, std::string_view name, double height, Color color = usualColor);
  /// Shows name, title and badge over a figure of that height. An empty icon takes the title or badge away.
  void showInTown(HXUIElement& figure, double height, std::string_view name, std::string_view title,
                  std::string_view badge, Color color = usualColor);
  bool hasTitle() const { return bool(m_conInfTitle); }

 private:
  void showTitle(HXUIElement& figure, std::string_view icon, double height);
  void showBadge(std::string_view icon);

  Ref<HXUIStrokeTTF> m_labelInfName;
  Ref<HXUIElement> m_conInfTitle;
  Ref<HXUIImage> m_imgBadge;
  std::string m_sTitleIcon;
};
