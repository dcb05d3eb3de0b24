/*
 * Remembers per activity whether the player has opened it, along with the time text of its run.
 * The table belongs to the login, is read from the role's file at first use and may be null until
 * takeUp has created it. Changes are made in memory and then written out whole.
 */
#include "UI/Activities/ActivityClicks.h"

#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"

namespace {
constexpr std::string_view fileType = "ActivityClickFile";

struct Clicks {
  /// By activity id: {bIsOpen, sTime}. Null until a file or a list has brought it.
  Ref<Table> m_tClickStatus = GlobalFunc::readFile(fileType).tableOrNull();
};
Ref<Table>& clickStatus() { return loginPart<Clicks>().m_tClickStatus; }

Table* entryOf(const Value& activityId) {
  return clickStatus() ? clickStatus()->get(activityId).tableOrNull() : nullptr;
}
void writeActivityFile() { GlobalFunc::writeFile(clickStatus(), fileType); }
}  // namespace

void ActivityClicks::takeUp(const Table& ids, const Table& times, int shownId) {
  const bool isFirst = !clickStatus();
  if (isFirst) clickStatus() = table();
  // An entry with an unchanged time is left alone and so keeps its bIsOpen. A new time replaces
  // the entry, which makes the activity unopened again.
  for (int i = 1; i <= ids.length(); ++i)
    if (const Table* entry = entryOf(ids[i]); !entry || entry->get("sTime") != times[i])
      clickStatus()->set(ids[i], table({{"bIsOpen", isFirst && ids[i] == shownId}, {"sTime", times[i]}}));
  writeActivityFile();
}

void ActivityClicks::setOpen(int activityId) {
  Table* entry = entryOf(activityId);
  // Unknown or already opened activities return early, which saves a write.
  if (!entry || entry->get("bIsOpen").truthy()) return;
  entry->set("bIsOpen", true);
  writeActivityFile();
}

const char* ActivityClicks::markOf(int activityId) {
  const Table* entry = entryOf(activityId);
  return entry && entry->get("bIsOpen").truthy() ? "common/text/others/text_others_jinxingzhong.png"
                                                 : "common/text/others/text_others_xinkaiqi.png";
}
