// A window whose list was refused asks for it again when it is pressed.
#include "tests/support/finger.h"

namespace {
using namespace ProtocolDefine;

TEST(RefusedLists, AreAskedForAgainAtTheNextPress) {
  Finger player([](Table& role) { role.set("nPlayerLevel", 40); });
  const struct {
    const char *menu, *button, *shown;
    MessageId request;
  } cases[] = {{"Biobase", "btnReset_WndBiobase", "btnNode_CellBiobaseBtn", POINTS_GetBiochemistryList},
               {"WishingWell", "btnWishing_WndWishingWell", "txtInputDiamond_WndWishingWell",
                ACTIVITIES_GetWishPoolInfo},
               {"Arena", "btnTiaozhan_WndArenaMain", "txtTiaozhanNews_WndArenaMain", ARENA_GetArenaInfo}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.menu);
    const auto content = [&] { return Finger::shows(c.shown) ? Finger::textOf(c.shown) + "." : ""; };
    player.server.refuse(c.request, "不行");
    player.tapMenu(c.menu);
    player.agree();
    player.server.refuse(c.request, "");
    const std::string before = content();
    player.tap(c.button);
    player.run(1);
    EXPECT_NE(content(), before);
    player.closeWindows();
  }
}
}  // namespace
