// Queues of windows and steps that must follow one another.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/callback.h"

/// A step of a queue: it calls work(DataIn), then waits until fChkFinish() gives anything but false.
struct PopupEntry {
  std::string sName;
  bool bStatus = false;  // true: work counts as called, the entry only waits
  Callback work = {};
  Value DataIn = {};
  Callback fChkFinish = {};        // none: finished at once
  std::optional<int> nIndex = {};  // wanted position, also below 1; none: at the end
  int nOrder = 0;                  // among entries that want the same position the greater one goes first
};

/// Makes an entry that opens a window by the name of its opener, "WndGradeUpPanel.openWnd", and waits until
/// it is closed. The window must offer `isExist`. An opener that nobody offers is a script error.
PopupEntry popupOf(std::string_view opener, const Value& data = nil);
/// Makes an entry that only waits until no window of this class is open.
PopupEntry waitForWindow(std::string_view window);

class PopupQueue {
 public:
  /// Makes an empty queue. With followsMoves, an entry that is waited on stays so when a new one pushes it
  /// back.
  explicit PopupQueue(bool followsMoves = false) : followsMoves_(followsMoves) {}

  void insert(PopupEntry entry);
  void start() { running_ = true; }
  /// Holds the queue as it is until the next start.
  void stop() { running_ = false; }
  void clearEntries() { entries_.clear(); }
  void reset();
  bool has(std::string_view name) const;
  int count() const { return static_cast<int>(entries_.size()); }
  bool isRunning() const { return running_; }
  /// Starts and finishes entries, the lowest position first, up to one that has to be waited for. An empty
  /// queue stops. An error in an entry is reported and holds up nobody.
  void step();

 private:
  int placeFor(const PopupEntry& entry);
  void remove(const std::shared_ptr<PopupEntry>& entry);

  std::map<int, std::shared_ptr<PopupEntry>> entries_;  // by position
  std::optional<int> current_;
  bool running_ = false;
  bool followsMoves_;
};

/// The queues of GlobalData: ...Record is the town queue, ...RecordBattle the battle queue, ...RecordSpecial
/// goes on in both. The controllers of town and battle step them with chk...Record. Nothing is put into the
/// battle queue yet.
namespace GlobalFuncOrder {
void insertRecord(PopupEntry entry);
/// Starts the town queue. With true the windows of a town are closed first, and a battle returns to the town.
void startRecord(bool bClearAllWnd);
/// Starts the town queue when the next town scene has loaded.
void delayStartRecord();
/// Makes these entries all that the next town shows first. Call it only once the battle really begins: from
/// the `entering` of BattleEntry::enter.
void reopenAfterBattle(std::initializer_list<PopupEntry> entries);
void stopRecordQuick();
void reSetRecord();
bool chkIsExistRecord(std::string_view name);
void chkRecord();

void insertRecordBattle(PopupEntry entry);
void startRecordBattle();
void stopRecordBattle();
void reSetRecordBattle();
bool chkIsExistRecordBattle(std::string_view name);
void chkRecordBattle();

void insertRecordSpecial(PopupEntry entry);
void startRecordSpecial();
void stopRecordSpecial();
void reSetRecordSpecial();
bool chkIsExistRecordSpecial(std::string_view name);
int getCountRecordSpecial();
void chkRecordSpecial();

/// Shows windows that belong to the town, one after the other: now, or after the battle that runs.
void showInTown(std::initializer_list<PopupEntry> entries);
}  // namespace GlobalFuncOrder

/// The queue that steps itself, in every scene that stays: what is put in while the splash shows comes in the
/// scene after it.
namespace GlobalDoOrderRecord {
/// Adds an entry, and starts the queue unless it is paused.
void insertRecord(PopupEntry entry);
/// Holds the queue until the next startRecord. Only tests call this so far.
void pauseRecord();
void startRecord();
void reSetRecord();
/// Empties the queue like reSetRecord, and ends its stepping until something is put in.
void stopRecord();
bool chkIsExistRecord(std::string_view name);
int getCountRecord();
}  // namespace GlobalDoOrderRecord
