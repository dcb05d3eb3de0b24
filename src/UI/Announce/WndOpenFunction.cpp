#include "UI/Announce/WndOpenFunction.h"

#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

namespace {
OFFER(WndOpenFunction, onOpenFunctionWnd, isExist)
}

SCP_METHODS(WndOpenFunction, onFirst, onSecond)

void WndOpenFunction::onOpenFunctionWnd(const Ref<Table>& data) {
  removeOld(instance());
  open(data);
}

/// What the announcement doesn't bring keeps the look of the layout.
void WndOpenFunction::onOpen() {
  const Table& shown = m_data->get(2).table();
  auto setPicture = [&](std::string_view element, std::string_view key) {
    if (shown[key].isText()) child<HXUIImage>(element).setFile(shown[key].text());
    return shown[key].isText();
  };
  setPicture("imgLight", "sIconBgPath");
  setPicture("imgIcon", "sIconPath");
  if (!setPicture("imgTitle", "sTitlePath"))
    setText("txtTitle", LangMgr::get("OPENFUNCTION_TITLE_" + m_data->get(1).toText()));
  const Value& remark = shown["sTipMessage"].isNil() ? shown["sIcoRemark"] : shown["sTipMessage"];
  setText("txtRemark", remark.textOr(""));

  auto& first = child<HXUIButton>("btnFirst");
  if (shown["sBtnBgPath"].isText()) first.setPictures(shown["sBtnBgPath"].text(), "");
  if (!setPicture("imgFirst", "sBtnTextPath")) setText("txtFirst", LangMgr::get("OPENFUNCTION_LOOK"));
  bool two = m_data->get(5).truthy();
  show("btnSecond", two);
  if (two) first.setPosition(first.getPositionX() - 105, first.getPositionY());
}

void WndOpenFunction::leaveAndOpen(int opener) {
  leaveAndCall(callback(
      [data = m_data, opener] { Modules::tell(data->get(opener).text(), data->get(2)["nDefauleIndex"]); }));
}

void WndOpenFunction::dismiss(int answer) {
  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
    onFirst();
  else
    remove();
}
