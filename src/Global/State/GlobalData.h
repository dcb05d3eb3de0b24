// The one process-wide state of the game logic. Every part reads and writes its fields directly.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "Global/Scene/PopupQueue.h"
#include "Global/State/RedDots.h"
#include "Records/Record.h"
#include "core/object.h"
#include "core/parts.h"

struct PlayerSkillBufferData;

struct DeviceInfo {
  std::optional<int> nPlatform;  // GlobalDefine::Platform
  std::string sTokenId, sUDId, sDeviceType, sArea;
  int nCardType = 0;  // 1 telecom, 2 mobile, 3 unicom
};

/// How a feature opens.
struct MenuOpenType {
  std::string sOpenType;          // "openByLevel" or "openByTask"
  bool bShowOpenWnd = false;      // a window tells the player when it opens
  bool bOpenQuick = false;        // its own window shows at once when it opens
  bool bSeeAtNext = false;        // it is announced before it opens
  bool bOpenOnlyByLevel = false;  // nothing but its level opens it
};

struct TeachState {
  bool m_bTeach = false;          // a tutorial runs
  std::optional<int> m_nCurStep;  // its group of steps
  bool m_bKeep = false;           // the main task keeps a tutorial from being left with a tap elsewhere
};

struct NPCTalkInfo {
  std::string m_sNPCID, m_sNPCName, m_sNPCImg;
  Value m_tNPCTalkingInfo;
};

struct PlayerSysSetUp {
  std::string sShotMode;  // "MANU" or "AUTO"
  std::string sEffect;    // "NORMAL" or "SPEC"
  std::string sParticly;  // "NORMAL" or "SPEC"
  std::string sBindMail;
};

struct StrongerItem {
  bool stronger = false;
  Ref<Table> item;
};

/// Fields that a return to login clears.
struct GlobalDataFields {
  GlobalDataFields();
  ~GlobalDataFields();

  // client data tree and other players; null until built
  Ref<Record> m_tPlayerInfo, m_tOtherPlayerInfo, m_tEquipSuitList;
  Ref<PlayerSkillBufferData> m_tPlayerSkillBufferData;
  Ref<Table> m_tOtherPlayerPetList;  // by player id
  Ref<Table> m_tPlayerPreventIndulge;

  // server settings and feature opening
  Ref<Table> m_tSysSetUp;  // fixed set of names
  std::map<std::string, bool, std::less<>> m_tMenuOpenStatus;
  std::map<std::string, double, std::less<>> m_tMenuOpenLevel;
  std::map<std::string, MenuOpenType, std::less<>> m_tMenuOpenType;
  std::vector<std::string> m_tResourceUpdateTime;  // entry k - 1 for table type k
  Ref<Table> m_tExplainText;                       // by rules genre: {m_sTitle, m_tContent}
  std::string m_sSendJiFenQiangURL;
  bool m_bBrimlowAppstoreShowIAd = false;

  /// Deadlines in whole seconds of the device clock, and two counters. Fixed set of names.
  Ref<Table> m_tCountDown;
  /// Red dots; set those that the main menu shows through GlobalFunc::chgNew. Fixed set of names.
  Ref<Table> m_tIsNew;

  // guidance, tutorial and NPC talk
  bool m_bTaskGuide = false;
  Ref<Table> m_tTaskGuideInfo;  // null: none; see newTaskGuideInfo
  TeachState m_tTeach;
  bool m_bNPCTalkChg = false, m_bOpenTalkDetailWnd = false;
  std::optional<NPCTalkInfo> m_tNPCTalkInfo;

  PlayerSysSetUp m_tPlayerSysSetUp;

  // scene, window and battle flow
  bool m_bNotFirstIntoGame = false;    // the player has left a town since the login
  bool m_bInToReleaseScene = false;    // the transit scene between two others shows
  bool m_bReleaseImage = false;        // not used
  bool m_bIntoBackGround = false;      // the game is in the background
  bool m_bNotShowWholeOutfit = false;  // the player hides his outfit
  bool m_bFirstArena = false;          // the arena battle to come is the player's first
  bool m_bRaidsLevel = false;          // the hint that stages can be swept still shows
  bool m_bNoNotice = false;            // the player wants no more advice after a stage without all stars
  bool m_bQuickGm = false;             // see chkQuickGm
  std::map<int, bool> m_tSceneList;    // town chapters fetched since the last login
  std::map<int, bool> m_tPointAddFriendList;  // players asked for friendship from a stage result
  std::vector<StrongerItem> m_tStrongerList;  // items gained that are better than the worn ones

  PopupQueue m_tRecordToDo, m_tRecordToDoBattle, m_tRecordToDoSpecial;
  bool m_bDelayRecordToDo = false;

  // connection, chat, payment and play-time rule
  bool m_bSpeciDealDisConnext = false;           // a boss battle deals with a lost connection itself
  std::optional<double> m_nServRepairReConnect;  // when the servers will be open again, as announced
  std::optional<int> m_nChatAreaId;
  std::string m_sWorldRoomId, m_sGroupRoomId;
  Ref<Table> m_tLastChatPlayerList;  // to whom the player whispered last; newest first, {id, name}
  Ref<Object> m_tSDK_jux;
  std::string m_sSDK_ConsumeCodeJson;
  bool m_bNotNeedIndulge = false;
  std::optional<double> m_nLastRecordeTime;  // when the play time is counted next

  // script errors, newest first
  std::string m_sLastErr;
  std::vector<std::string> m_tErrList;

  Parts m_parts;  // see loginPart
};

struct GlobalDataTable : GlobalDataFields {
  DeviceInfo m_tDeviceInfo;
  /// A property of the build, so a return to login keeps it.
  bool m_bIsAppstoeSDK = false;

  /// Prepares the device, once in a process.
  void init();
  /// Gives "iOS" or "Android", as servers know the device.
  std::string getDevice() const;
  /// Gives the mobile operator, as in DeviceInfo. Channels are listed by operator, and the game's are
  /// Unicom's.
  int getCardType() const { return 3; }
  /// Clears all of GlobalDataFields for the next login.
  void unInit();
  /// Tells whether a feature of the main menu is open to the player.
  bool isOpen(std::string_view feature) const;
  /// Rebuilds the local notifications.
  void localPush();
};

extern GlobalDataTable GlobalData;

/// Gives what one file remembers for the time of a login: loginPart<FriendHelp>(). It is made at its first
/// use, and the next player finds nothing of it.
template <class Part>
Part& loginPart() {
  return GlobalData.m_parts.get<Part>();
}

/// Gives a record of the player's tree by its name; "PlayerInfo" is the whole. One that is missing, as all
/// are before the role login, is a script error.
Record& playerRecord(std::string_view name);
/// These give a record or list of the player's tree that may be missing; then the result is null.
Record* findPlayerRecord(std::string_view name);
Table* findPlayerList(std::string_view name);

/// Makes an empty task guide with its fixed set of names. The running guide is replaced whole, never merged.
Ref<Table> newTaskGuideInfo();
