/*
 * Fills a scrolling list with texts, in the window that is open already or in a new one. The last
 * script errors take the same way, as a list of one text under a heading.
 */
#include "UI/Common/WndShowLog.h"

#include "Global/Text/LangMgr.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
/// A whole error file would take long to lay out.
constexpr int mostCharacters = 2000, mostTexts = 20;

OFFER(WndShowLog, openWnd)
}  // namespace

SCP_METHODS(WndShowLog)

void WndShowLog::openWnd(const Ref<Table>& texts) {
  if (!getRunningFrame()) return;
  WndShowLog* window = instance();
  (window ? window : open())->showTexts(*texts);
}

void WndShowLog::openLastErrors() {
  const std::string external = KEngine::getExternalPath();
  // Without an error file no window opens. The external path goes before the writable one.
  if (const auto errors = HXFileUtil::getFileContent(
          (external.empty() ? KEngine::getWritablePath() : external) + "error.txt"))
    openWnd(list({LangMgr::get("TESTER_LASTERRORS") + "\n" + *errors}));
}

void WndShowLog::showTexts(const Table& texts) {
  auto& page = child<HXUIFreeListContainer>("listText");
  // The window may still hold the texts of an earlier call.
  page.removeAll();
  int left = mostTexts;
  for (const Value& text : texts.items()) {
    // The first 20 texts get a label; the rest are dropped.
    if (left-- == 0) break;
    auto label = HXUILabelTTF::create(text.toText(), 17, {206, 216, 234}, mostCharacters);
    label->setMaxWidth(page.getContentSize().w);
    label->setAnchorPointScpTo(0, 0);
    page.pushBack(label);
  }
  page.update();
}
