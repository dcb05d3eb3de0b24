// Gift codes, which players type into the settings. data/server/shop.json has them; each serves a role once.
#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Roles.h"
#include "server/handlers/Mail.h"

namespace {
/// The gift comes by mail, which also shows what it was.
Ref<Table> exchange(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &taken = Roles::part(role, "giftCodes");
  const Ref<Table> all = DataFiles::read("server/shop.json");
  const Table* gift = rowWhere(all->get("giftCodes").table(), "code", request["sMessage"]);
  if (!gift) refuse("礼包码不正确");
  if (taken.has(request["sMessage"])) refuse("这个礼包码已经使用过了");
  taken.set(request["sMessage"], true);
  Mail::send(role, {"系统", "礼包码奖励", "感谢您的支持，请查收礼包。", &gift->get("items").table()});
  return table({{"sCode", "兑换成功，礼包已发送到您的邮箱"}});
}

const Answers answers = {{ProtocolDefine::EXCHANGECODE_SendExchangeCode, exchange}};
}  // namespace
