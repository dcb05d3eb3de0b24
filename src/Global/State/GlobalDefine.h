// Shared constants. Members repeat across groups with other values, so each group is a scope of its own.
// Numbers that the server sends or stores are its own: change them here only, never where they are compared.
#pragma once

#include <string_view>

#include "Global/State/AttributeType.h"

namespace GlobalDefine {

namespace Platform {
constexpr int PLATFORM_UNKNOW = 0, PLATFORM_IOS = 1, PLATFORM_ANDROID = 2, PLATFORM_WIN32 = 3;
}
namespace Language {
constexpr int LANG_CHS = 1, LANG_EN = 2;
}
/// The login channel of the game's own account system.
namespace ThirdChannelType {
constexpr int JUX = 1001;
}
namespace SocketRet {
constexpr int RET_TIMEOUT = 0, RET_SUCCESS = 1, RET_FAILED = 2, RET_DISCONNECT = 3, RET_CONFIRM = 4,
              RET_CANCEL = 5, RET_CLOSE = 6, RET_MANUALCLOSE = 7, RET_EXCEPTION = 8;
}
namespace ConnectStatus {
constexpr int DISCONNECT = 0, CONNECTED = 1, RECONNECTING = 2;
}
/// The requests that the account server answers.
namespace ConnetAcctType {
constexpr std::string_view LOGIN = "login", CHECKLOGIN = "checkLogin", REGISTER = "register",
                           BINDEMAIL = "bindEmail", GETACCOUNTINFO = "info",
                           CHANGEPASSWORD = "changePassword", FORGETPASSWORD = "forgetPassword",
                           CHECKUSERNAME = "checkUsername";
}
namespace MsgBoxRet {
constexpr int RET_CANCEL = 0, RET_CONFIRM = 1;
}

// Tasks, badges, events

namespace TaskType {
constexpr int MAINLINE = 0, BRANCH = 1, DAILY = 2, ACTIVITIES = 3, GUILDGET = 4, NOVICE = 11;
}
namespace TaskStatus {
constexpr int CANACCEPT = 0, ACCEPTED = 1, FINISHED = 2, COMPLETE = 3, TASKNEXT = 4;
}
namespace AchievementTaskStatus {
constexpr int ACCEPTED = 0, FINISHED = 1, COMPLETE = 2;
}
namespace AchievementStatus {
constexpr int NOTPASS = 0, ACTIVATION = 1, COMPLETE = 2, FINISHED = 3;
}
/// Pages of the activities panel. CHICKEN is the free meal that gives stamina.
namespace ActivityType {
constexpr int MONTH = 0, CHICKEN = 1, SHARE = 2, TIMELIMIT = 3, DAILYSHARE = 4, RETURNED = 5, TEXT = 6,
              TEXTCONTACT = 7;
}

/// Kinds of server configuration table.
namespace tSystemSourceType {
constexpr int SYS_SOURCE_GUNFEATURE = 1, SYS_SOURCE_BULLETGROUP = 2, SYS_SOURCE_BULLET = 3,
              SYS_SOURCE_NPCPROPERTY = 4, SYS_SOURCE_NPCTEMPLATE = 5, SYS_SOURCE_NPCPARAM = 6,
              SYS_SOURCE_SKILLDATA = 7, SYS_SOURCE_BUFFERLIST = 8, SYS_SOURCE_LOCALPUSH = 9,
              SYS_SOURCE_SUITDATA = 10, SYS_SOURCE_BARRAGE = 11, SYS_SOURCE_VIPPRIVILAGE = 12,
              SYS_SOURCE_MINEENEMYDATA = 13;
}

// Items

/// Main type of an item.
namespace ItemType {
constexpr int CURRENCY = 1, KEY = 2, BUFF = 3, FRAGMENTS = 4, GIFT = 5, STUFF = 6, GEMSTONE = 7,
              EQUIPMENT = 8, GUN = 9, DRESSED = 10, EXTENDLOOT = 11, PETFRAGMENTS = 12, VEHICLE = 13;
}
/// Sub type of equipment.
namespace ItemEquipType {
constexpr int GLOVES = 1, LEGGINGS = 2, ARMOR = 3, HELMET = 4, BOOTS = 5, BELT = 6;
}
namespace ItemSubType {
constexpr int ONE = 1, TWO = 2, THREE = 3, SIX = 6, THIRTEEN = 13;
}
/// Sub type of an outfit worn in the outfit slot.
namespace ItemDressedType {
constexpr int DRESSED = 1;
}
namespace QulityType {
constexpr int GREEN = 1, BLUE = 2, PURPLE = 3, ORANGE = 4, RED = 5, Legendary1 = 6, Legendary2 = 7,
              Legendary3 = 8, Legendary4 = 9;
}
/// Body slots of gem inlays: another scale than ItemEquipType.
namespace InlayBodyType {
constexpr int HELMET = 0, GLOVES = 1, ARMOR = 2, BELT = 3, LEGGINGS = 4, BOOTS = 5, GUN = 6;
}
/// Items that count towards a number of the player.
namespace tPlayerExtendItemId {
constexpr int RAIDSVOLUME = 900001, MEDALFORVALORCOUNT = 900002, WRAITHSTONECOUNT = 900003,
              HONORCCOUNT = 900004, DONATECCOUNT = 900005, JINGYUAN = 900006;
}

// Looks

namespace RoleSex {
constexpr int MALE = 0, FEMALE = 1;
}
/// Parts of a look.
namespace DressedType {
constexpr int GLOVESDRESSED = 1, LEGGINGSDRESSED = 2, ARMORDRESSED = 3, HELMETDRESSED = 4, BOOTSDRESSED = 5,
              BELTDRESSED = 6, GUNDRESSED = 7, GENEPARTDRESSED = 8, WHOLEOUTFIT = 9, GENEALLDRESSED = 10,
              GENEPARTDRESSED_BOY = 11, GENEPARTDRESSED_GIRL = 12, GENEALLDRESSED_BOY = 13,
              GENEALLDRESSED_GIRL = 14, PET = 400, WING = 500, VEHICLE = 600;
}
namespace tDressListDefine {
constexpr std::string_view DRESSLIST_PART_GUN = "gun";
}

// Windows

namespace EquipmentPopupType {
constexpr int PLAYERINFOEQUIPMENT = 1, PACKEQUIPMENT = 2, OTHERPLAYEREQUIPMENT = 3;
}
/// The kinds in which the cell CellEquipment shows an item.
namespace ItemWndType {
constexpr int GOODSCOUNT = 1, PACKGOODS = 2, POPUPBOXGOODS = 3, POPUPBOXGUN = 4, USEEQUIPMENT = 5, USEGUN = 6;
}
/// The pages of rules.
namespace ExplainType {
constexpr int ARENA = 3;
}
/// Whose information a window shows: the player's own (0) or another's.
namespace PlayerInfo {
constexpr int OTHER = 1;
}
/// Tabs of the shop.
namespace ShopType {
constexpr int VIPSHOPS = 1, VALORSHOPS = 3, WRAITHSTONESHOPS = 4, HONORSHOPS = 5, CROSSSERVERS = 6,
              THRIFTSHOPS = 7;
}
/// Nodes of the bio-base map.
namespace tBioMonster {
constexpr int STAGE = 0, CHEST = 1, GUNCHIP = 2, CLIP = 3;
}

/// Pictures that keep their full colours on devices with little memory.
constexpr std::string_view tImageTextureFormat[] = {"task/bg_task_npc.png"};

namespace tAudioDefine {
constexpr std::string_view
    // music
    BG_TOWN = "music/bg_town.mp3",
    BG_FIGHT = "music/bg_fight.mp3", BG_FIGHT_BOSS = "music/bg_fight_boss.mp3",
    BG_FIGHT_PVP = "music/bg_fight_pvp.mp3",
    // controls and windows
    BUTTON_CLICK_1 = "music/button_click_1.mp3", BUTTON_ENTER_FIGHT = "music/button_enter_fight.mp3",
    BUTTON_ENTER_GAME = "music/button_enter_game.mp3", CURRENT_BACK = "music/current_back.mp3",
    CURRENT_CLOSE = "music/current_close.mp3", CURRENT_FANYE = "music/current_fanye.mp3",
    CURRENT_OTHER_CLICK = "music/current_other_click.mp3", OPEN_ACTIVITY = "music/open_activity.mp3",
    OPEN_ARENA = "music/open_arena.mp3", OPEN_CHALLENGE = "music/open_challenge.mp3",
    OPEN_DEVIL = "music/open_devil.mp3", OPEN_ROLE = "music/open_role.mp3",
    OPEN_SIGNIN = "music/open_signin.mp3",
    // results and tutorial
    EFFECT_FIGHT_WIN = "music/effect_fight_win.mp3", EFFECT_FIGHT_LOSE = "music/effect_fight_lose.mp3",
    EFFECT_NEWTEACHING_BOSS_OUT = "music/effect_newteaching_boss_out.mp3",
    EFFECT_NEWTEACHING_CAR_BOOM = "music/effect_newteaching_car_boom.mp3",
    EFFECT_NEWTEACHING_CAR_RUN = "music/effect_newteaching_car_run.mp3",
    EFFECT_NEWTEACHING_LIGHTHOUSE_FALLDOWN = "music/effect_newteaching_lighthouse_falldown.mp3",
    EFFECT_TEACH_ICONTASK = "music/effect_teach_icontask.mp3",
    // battle
    FIGHT_BEHIT_BELLOW01 = "music/fight_behit_bellow01.mp3",
    FIGHT_BEHIT_BELLOW02 = "music/fight_behit_bellow02.mp3",
    FIGHT_BEHIT_FEMALE = "music/fight_behit_female.mp3", FIGHT_BEHIT_IRON = "music/fight_behit_iron.mp3",
    FIGHT_BEHIT_MALE = "music/fight_behit_male.mp3", FIGHT_BEHIT_MONSTER = "music/fight_behit_monster.mp3",
    FIGHT_BEHIT_WOOD = "music/fight_behit_wood.mp3", FIGHT_BOSS_WARNNING = "music/fight_boss_warnning.mp3",
    FIGHT_COMMONENEMY_CONVEY = "music/fight_commonenemy_convey.mp3",
    FIGHT_COMMONENEMY_ELECTRICITY = "music/fight_commonenemy_electricity.mp3",
    FIGHT_FIGHTWORD = "music/fight_fightword.mp3", FIGHT_GET_BUFF = "music/fight_get_buff.mp3",
    FIGHT_GET_GOLD = "music/fight_get_gold.mp3", FIGHT_GET_TREASURE = "music/fight_get_treasure.mp3",
    FIGHT_KO = "music/fight_ko.mp3", FIGHT_LEAVE = "music/fight_leave.mp3",
    FIGHT_RAIN = "music/fight_rain.mp3", FIGHT_ROLE_WALK = "music/fight_role_walk.mp3",
    FIGHT_SKILL_001 = "music/fight_skill_001.mp3", FIGHT_SKILL_002 = "music/fight_skill_002.mp3",
    FIGHT_SKILL_003 = "music/fight_skill_003.mp3", FIGHT_SKILL_004 = "music/fight_skill_004.mp3",
    FIGHT_SKILL_005 = "music/fight_skill_005.mp3", FIGHT_SKILL_006 = "music/fight_skill_006.mp3",
    FIGHT_SKILL_007 = "music/fight_skill_007.mp3";
}  // namespace tAudioDefine

}  // namespace GlobalDefine
