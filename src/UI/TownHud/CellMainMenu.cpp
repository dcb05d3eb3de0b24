#include "UI/TownHud/CellMainMenu.h"

#include <algorithm>
#include <initializer_list>

#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Feature/OpenFeature.h"
#include "UI/WindowKeys.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellMainMenu, onTick, onPush)
SCP_METHODS(CellMenuButton, onTap)

/// Places of the menu, each with one line of buttons.
enum class MenuPlace { Player, Modes, Events, Chance, Corner };

struct MenuFeature {
  std::string_view key;  // by which the server opens it
  MenuPlace place;
  std::string_view opener;  // by name
  std::vector<std::string_view> dots = {};
  int argument = 0;  // of the opener; 0: none
  enum { Free, Paid, AlwaysOpen, AlwaysOpenPaid } kind = Free;

  bool isOpen() const {
    if ((kind == Paid || kind == AlwaysOpenPaid) && GlobalFunc::chkNotNeedVip()) return false;
    if (kind == AlwaysOpen || kind == AlwaysOpenPaid) return true;
    return GlobalData.isOpen(key);
  }
  bool isNew() const {
    return std::any_of(dots.begin(), dots.end(),
                       [](auto dot) { return GlobalData.m_tIsNew->get(dot).truthy(); });
  }
};

namespace {
using enum MenuPlace;
using namespace GlobalDefine;

/// In the order in which they stand.
const MenuFeature features[] = {
    {"Pack", Player, "WndPlayerInformation:openPackWnd"},
    {"Skill", Player, "WndSkillPanel:onOpenWnd", {"bNewSkillStudy", "bNewSkill"}},
    {"EquipUpLevel", Player, "WndEquipment:onOpenWnd", {}, 1},
    {"Gem", Player, "WndGem:onOpenWnd"},
    {"Gene", Player, "WndGene:onOpenWnd"},
    {"Pet", Player, "WndMainPet:onOpenWnd"},
    {"Vehicle", Player, "WndVehicle:onOpenWnd"},
    {"Badge", Player, "WndBadgeInfo:onOpenWnd", {"bNewBadgesAll"}},
    {"Task", Player, "WndTaskList:openWnd", {"bNewTask", "bNewTaskNotice"}},
    {"Friend", Player, "WndFriends:onOpenWnd", {"bNewFriend"}},
    {"Consortia", Player, "WndConsortia:openWnd", {"bNewConsortia"}},
    {"ShopVip", Player, "WndAllShop:onOpenWnd", {}, ShopType::VIPSHOPS},

    {"SetUp", Corner, "WndSetUp:openWnd", {}, 0, MenuFeature::AlwaysOpen},
    {"Mail", Corner, "WndMailbox:onOpenWnd", {"bNewMail"}, 0, MenuFeature::AlwaysOpen},

    {"Section", Modes, "WndSection:onOpenWnd", {}, 1, MenuFeature::AlwaysOpen},
    {"Elite", Modes, "WndElite:onOpenWndElite"},
    {"Arena", Modes, "WndArenaMain:onOpenWnd", {"bNewArena"}},
    {"TDChallenge", Modes, "WndTDChallengePanel:openTDChallengePanel", {"bNewTD"}},
    {"TDUltimate", Modes, "WndOpenLimitsMode:onOpenWnd"},
    {"Biobase", Modes, "WndBiobase:openWnd"},
    {"Devil", Modes, "WndDevilPanel:onOpenWnd", {"bNewDevil"}},
    {"Treasure", Modes, "WndTreasure:onOpenWnd", {"bNewTreasure"}},

    {"Activity", Events, "WndActivity:onOpenWnd", {"bNewActivitiesAll"}, 0, MenuFeature::AlwaysOpen},
    {"LoginReward", Events, "WndLoginReward:onOpenWndLoginReward", {"bNewLoginReward"}},
    {"RechargeWelfare", Events, "WndActivity:onOpenRechargeWelfareWnd", {}, 0, MenuFeature::Paid},
    {"VIP1", Events, "WndPay:onOpenVipWnd", {"bNewVip", "bNewShowFirstCharge"}, 0, MenuFeature::Paid},
    {"MonthCard", Events, "WndMonthCard:onOpenWnd", {"bNewMonth"}, 0, MenuFeature::AlwaysOpenPaid},
    {"OpenFund", Events, "WndOpenFund:onOpenWnd", {"bNewOpenFund"}, 0, MenuFeature::Paid},
    {"Fashion", Events, "WndFashionSuit:onOpenWnd", {"bNewFashion"}},

    {"Gold", Chance, "CellBuyGold:onOpenWnd"},
    {"WishingWell", Chance, "WndWishingWell:onOpenWnd", {"bNewWishingWell"}},
    {"ShopTimeLimit", Chance, "WndAllShop:onOpenWnd", {}, ShopType::THRIFTSHOPS}};

struct PlaceInfo {
  std::string_view container;
  Point next;  // from one button to the next
};
PlaceInfo infoOf(MenuPlace place) {
  switch (place) {
    case Player:
      return {"conPlayer", {-46, 0}};
    case Modes:
      return {"conModes", {0, 53}};
    case Events:
      return {"conEvents", {62, 0}};
    case Chance:
      return {"conChance", {0, -55}};
    default:
      return {"conCorner", {-46, 0}};
  }
}

const MenuFeature* featureOf(std::string_view key) {
  const auto found = std::ranges::find(features, key, &MenuFeature::key);
  return found == std::end(features) ? nullptr : &*found;
}

/// The feature behind whose button another one is found that has none.
std::string_view placeOf(std::string_view key) {
  return key.starts_with("GunMulti") ? "Pack" : key == "ArenaCrossServers" ? "Arena" : key;
}

/// Leads the player to a feature that has just opened, by an announcement or at once: in the town, when all
/// else has been seen. What comes later waits until he has looked at it.
void leadTo(std::string_view key, bool atOnce) {
  const MenuFeature* feature = featureOf(placeOf(key));
  if (!feature) return;
  const std::string opener(feature->opener), icon = "menu/menu_" + std::string(feature->key) + ".png";
  const Value argument = feature->argument ? Value(feature->argument) : nil;
  const auto tip = table({{"sTipMessage", LangMgr::format("OPENFUNCTION_FEATURE", LangMgr::wndName(key))},
                          {"sIconPath", icon},
                          {"nDefauleIndex", argument}});
  constexpr int newFeature = 1, early = -3;
  PopupEntry news = atOnce ? popupOf(opener, argument)
                           : popupOf("WndOpenFunction.onOpenFunctionWnd", list({newFeature, tip, opener}));
  news.nIndex = early;
  const PopupEntry quiet{.sName = "no window",
                         .bStatus = true,
                         .fChkFinish = callback([] {
                           return !WindowKeys::topWindow() && GlobalFuncOrder::getCountRecordSpecial() == 0;
                         }),
                         .nIndex = early};
  for (const PopupEntry& entry : {quiet, news, quiet}) GlobalFuncOrder::insertRecord(entry);
  GlobalFuncOrder::startRecord(false);
}

constexpr std::string_view sweepHint = "SweepHintFile";  // the stages' window ends it with the first sweep
Weak<CellMainMenu> shown;

void showPart(std::string_view container, bool visible) {
  if (shown) shown->show(container, visible);
}

OFFER(CellMainMenu, reCreateMenu, setCanSee, _updataNewMain, _openByLevel, keepPush, openNewMenu, chkKeyIsChg,
      getPositionByKeyOut)
ON_LOAD(NamedFunctions::add("WndAwardMain:setCanSee",
                            callback([](bool visible) { showPart("conEvents", visible); }));
        NamedFunctions::add("WndLotteryMain:setCanSee",
                            callback([](bool visible) { showPart("conChance", visible); }));
        NamedFunctions::add("CellMainMenu:_updataNewAward", callback<&CellMainMenu::_updataNewMain>());)
}  // namespace

// ---- the menu

void CellMainMenu::createMenu(HXUIElement& layer) { layer.addChild(createElement().element); }

void CellMainMenu::onOpen() {
  shown = this;
  GlobalData.m_bRaidsLevel = GlobalFunc::readFile(sweepHint) == true;
  build();
  root().enableSchedule("onTick", 1);
}

void CellMainMenu::onClosed() { shown = nullptr; }

/// Many write what is open; the menu looks for itself.
void CellMainMenu::onTick() {
  bool isUpToDate = std::ranges::all_of(features, [this](const MenuFeature& feature) {
    return feature.isOpen() == bool(buttonOf(feature.key));
  });
  if (!isUpToDate) build();
  _updataNewMain();
}

void CellMainMenu::build() {
  m_buttons.clear();
  for (MenuPlace place : {Player, Modes, Events, Chance, Corner}) {
    PlaceInfo info = infoOf(place);
    HXUIElement& buttons = child(info.container);
    buttons.removeAllChildrenWithCleanup();
    int count = 0;
    for (const MenuFeature& feature : features) {
      if (feature.place != place || !feature.isOpen()) continue;
      auto [element, button] = CellMenuButton::createElement(feature);
      element->setPosition(info.next * count);
      buttons.addChild(element);
      m_buttons.push_back(button);
      ++count;
    }
  }
}

void CellMainMenu::reCreateMenu() {
  if (shown) shown->build();
}

void CellMainMenu::setCanSee(bool visible) {
  showPart("conMain", visible);
  showPart("conCorner", visible);
}

void CellMainMenu::_updataNewMain() {
  if (shown)
    for (const auto& button : shown->m_buttons) button->showNew();
}

CellMenuButton* CellMainMenu::buttonOf(std::string_view key) const {
  auto found =
      std::ranges::find_if(m_buttons, [key](const auto& button) { return button->m_feature.key == key; });
  return found == m_buttons.end() ? nullptr : found->get();
}

// ---- folding

void CellMainMenu::onPush() {
  AudioMgr::playClick();
  if (!m_bKeepPush || !GlobalData.m_tTeach.m_bTeach) fold(!m_bFolded);
}

void CellMainMenu::fold(bool folded) {
  m_bFolded = folded;
  show("conPlayer", !folded);
  show("conModes", !folded);
  child("imgPush").setRotation(folded ? 0 : 45);
}

void CellMainMenu::keepPush(bool keep) {
  if (!shown) return;
  shown->m_bKeepPush = keep;
  if (keep) shown->fold(false);
}

// ---- what opens

void CellMainMenu::_openByLevel(double level) {
  bool hasNews = false;
  for (const auto& [key, needed] : GlobalData.m_tMenuOpenLevel) {
    const auto type = GlobalData.m_tMenuOpenType.find(key);
    if (needed > level || type == GlobalData.m_tMenuOpenType.end() ||
        type->second.sOpenType != "openByLevel" || std::exchange(GlobalData.m_tMenuOpenStatus[key], true))
      continue;
    hasNews = true;
    if (key == "RaidsLevel") GlobalFunc::writeFile(GlobalData.m_bRaidsLevel = true, sweepHint);
    if (type->second.bShowOpenWnd || type->second.bOpenQuick) leadTo(key, type->second.bOpenQuick);
  }
  // Only the server knows what waits behind the new buttons.
  if (hasNews)
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::ACCOUNT_GetAllStatus, table(), false,
                                                    true);
  reCreateMenu();
}

void CellMainMenu::openNewMenu(const Table& what) {
  std::string key = what[3].textOr("");
  reCreateMenu();
  const CellMenuButton* button = shown ? shown->buttonOf(key) : nullptr;
  if (!button) return;
  shown->fold(false);
  GlobalFunc::doCellScaleEffect(button->root(), 0.3);
  Tips::notice(LangMgr::format("TEXT_MENU_OPENED", LangMgr::wndName(key)));
}

Value CellMainMenu::chkKeyIsChg(std::string_view key) {
  constexpr std::string_view again = "<RE>";
  std::string plain(Util::trim(key));
  if (size_t at = plain.find(again); at != plain.npos) plain.erase(at, again.size());
  return plain.empty() ? nil : Value(plain);
}

bool CellMainMenu::hasPlaceFor(std::string_view key) { return featureOf(key) != nullptr; }

Value CellMainMenu::getPositionByKeyOut(std::string_view key) {
  const CellMenuButton* button = shown ? shown->buttonOf(key) : nullptr;
  return button ? Util::getElementPos(&button->root()) : nil;
}

// ---- buttons

void CellMenuButton::onOpen() {
  child<HXUIImage>("imgIcon").setFile("menu/menu_" + std::string(m_feature.key) + ".png");
  setText("txtName", LangMgr::wndName(m_feature.key));
  showNew();
}

void CellMenuButton::showNew() { show("imgNew", m_feature.isNew()); }

void CellMenuButton::onTap() {
  AudioMgr::playClick();
  if (chkClickInterval()) openFeature(m_feature.opener, m_feature.argument ? Value(m_feature.argument) : nil);
}
