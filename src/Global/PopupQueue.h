// Queues of windows and steps that must follow one another.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "core/callback.h"

/// One step: calls work(data), then waits until finished() no longer gives false.
struct PopupEntry {
  std::string sName;
  bool bStatus = false;  // true: only waits
  Callback work;
  Value DataIn;
  Callback fChkFinish;  // none: finished at once
  std::optional<int> nIndex;
  int nOrder = 0;
};

class PopupQueue {
 public:
  void insert(PopupEntry entry);
  void start() { running_ = true; }
  void stop() { running_ = false; }
  void clearEntries() { entries_.clear(); }
  void reset();
  bool has(std::string_view name) const;
  int count() const { return static_cast<int>(entries_.size()); }
  bool isRunning() const { return running_; }
  /// Starts and finishes what can be; gives false when the queue has ended.
  bool step();

 protected:
  virtual void movedBehind(int position);
  std::map<int, PopupEntry> entries_;
  std::optional<int> current_;
  bool running_ = false;
};

/// Town, battle and special queue; their state is part of GlobalData.
namespace GlobalFuncOrder {
void insertRecord(PopupEntry entry);
/// With true the windows of a town are closed first; a battle returns to the town.
void startRecord(bool bClearAllWnd);
/// Starts when the next town scene has loaded.
void delayStartRecord();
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
}  // namespace GlobalFuncOrder

/// The queue that steps itself, in every scene.
namespace GlobalDoOrderRecord {
void insertRecord(PopupEntry entry);
void startRecord();
void pauseRecord();
void reSetRecord();
void stopRecord();
bool chkIsExistRecord(std::string_view name);
int getCountRecord();
void chkRecord();
}  // namespace GlobalDoOrderRecord
