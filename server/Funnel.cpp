#include "server/Funnel.h"

#include "platform/device/utility.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"

namespace {
constexpr size_t mostKept = 200;
std::deque<Value> kept;
}  // namespace

bool Funnel::take(std::string_view data) {
  const auto text =
      PoktaCmUtil::DeCrypt(PoktaCmUtil::transformStringToBytes(data), Settings::secret("m_sEventKey"));
  const Value event = text ? tryParseJson(*text) : nil;
  if (!event.isTable()) return false;
  kept.push_back(event);
  if (kept.size() > mostKept) kept.pop_front();
  return true;
}

const std::deque<Value>& Funnel::events() { return kept; }
