#include "UI/Item/WndPopupBox.h"

#include "ClientData/Record.h"
#include "Global/ItemTexts.h"
#include "Global/ItemView.h"
#include "Global/LangMgr.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/containers.h"
#include "platform/widgets.h"

namespace {
ON_LOAD(NamedFunctions::add("WndPopupBox:openWnd", callback<&WndPopupBox::showOther>());)

std::string line(Color color, const std::string& text) {
  return "<T " + GlobalFunc::getColorText(color) + " S=\"21\">" + text + "</T><BR>6</BR>";
}

constexpr Color plain{232, 238, 248}, good{130, 214, 120}, faint{158, 173, 200};

/// What it needs, what it gives, what it is.
std::string describe(const Record& item) {
  std::string text;
  auto number = [&](std::string_view key, std::string_view name) {
    if (int value = item.get(name).integerOr(0); value > 0) text += line(plain, LangMgr::format(key, value));
  };
  number("ITEM_NEEDLEVEL", "ItemNeedLevel");
  number("ITEM_COMBAT", "ItemCombat");

  Value buff = GlobalFunc::getItemBuff(item, ItemBuffKind::ItemBuff);
  if (const Record* record = Record::from(buff)) {
    constexpr std::pair<std::string_view, std::string_view> attributes[] = {{"Hp", "ATTR_HP"},
                                                                            {"Attack", "ATTR_ATTACK"},
                                                                            {"Defense", "ATTR_DEFENSE"},
                                                                            {"Crit", "ATTR_CRIT"},
                                                                            {"Accurate", "ATTR_ACCURATE"}};
    if (const Record* values = record->child("AttrbuteBuff"))
      for (auto [member, label] : attributes)
        if (int value = values->get(member).integerOr(-1); value > 0)
          text += line(good, LangMgr::get(label) + " +" + std::to_string(value));
  }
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
  auto& list = child<HXUIFreeListContainer>("listText");
  list.removeAll();
  auto text = HXUIFreeTextBox::create(list.getContentSize().w);
  text->setShowText(describe(*m_item));
  list.pushBack(text);
  list.update();
}
