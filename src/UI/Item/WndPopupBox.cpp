#include "UI/Item/WndPopupBox.h"

#include <numeric>

#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/ItemView.h"
#include "Protocol/Player/EquipProcess.h"
#include "Records/Record.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/CellGunPreview.h"
#include "core/registry.h"

namespace {
ON_LOAD(NamedFunctions::add("WndPopupBox:openWnd", callback<&WndPopupBox::showOther>());)

std::string line(Color color, const std::string& text) {
  return "<T " + GlobalFunc::getColorText(color) + " S=\"21\">" + text + "</T><BR>6</BR>";
}

constexpr Color plain{232, 238, 248}, good{130, 214, 120}, faint{158, 173, 200};

/// Effects that wait for more stars are faint.
std::string describeBonus(const Record& buff) {
  std::vector<std::string> lines;
  if (const Record* values = buff.child("AttrbuteBuff"))
    EquipProcess::getAttrListDesc(lines, "130,214,120", *values);
  if (const Table* effects = buff.get("SpecilBuffList").tableOrNull())
    for (const Value& effect : effects->items()) {
      const std::string remark = effect["m_sBuffDesc"].textOr("");
      lines.push_back(effect["m_bBuffStatus"] == false
                          ? line(faint, LangMgr::format("ITEM_NEEDSTARS", effect["m_nNeedCount"], remark))
                          : line(good, remark));
    }
  return std::accumulate(lines.begin(), lines.end(), std::string());
}

/// What it needs, what it gives, what it is.
std::string describe(const Record& item) {
  std::string text;
  auto number = [&](std::string_view key, std::string_view name) {
    if (int value = item.get(name).integerOr(0); value > 0) text += line(plain, LangMgr::format(key, value));
  };
  number("ITEM_NEEDLEVEL", "ItemNeedLevel");
  number("ITEM_COMBAT", "ItemCombat");

  const Value buff = GlobalFunc::getItemBuff(item, ItemBuffKind::ItemBuff);
  if (const Record* record = Record::from(buff)) text += describeBonus(*record);
  Value remark = GlobalFunc::getItemBuff(item, ItemBuffKind::ItemDesc);
  if (remark.isText()) text += line(faint, remark.toText());
  Value price = GlobalFunc::getItemBuff(item, ItemBuffKind::ItemSalePrice);
  if (price.numberOr(-1) > 0) text += line(faint, LangMgr::format("ITEM_SALEPRICE", price));
  return text;
}
}  // namespace

Ref<Record> itemRecord(const Value& item) {
  Record* record = Record::from(item);
  return record ? Ref<Record>(record) : Record::create("ItemBase", &item.table());
}

SCP_METHODS(WndPopupBox)

void WndPopupBox::openWnd(const Value& item, Pack) {
  removeOld(instance());
  open(itemRecord(item));
}

void WndPopupBox::onOpen() {
  showItem(*this, m_item, 1, GlobalDefine::ItemWndType::POPUPBOXGOODS);
  setText("listText", describe(*m_item));
  addGunPreview(child("conPanel"), *m_item);
}
