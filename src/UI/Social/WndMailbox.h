// The mailbox: the list of mails, and beside it the one that is read, with its goods.
#pragma once

#include "UI/ListWindow.h"

class WndMailbox : public ListWindow {
  UI_WINDOW(WndMailbox, ListWindow)

 public:
  WndMailbox();
  static void onOpenWnd();
  /// Asks for a mail's content, whose coming shows it.
  void read(int mailId);
  int shownId() const { return m_shownId; }

 private:
  void onOpen() override;
  void requestList() override;
  Ref<Table> getDataInfoList() override;
  void updateUIWnd() override;
  void showMail(const Record& mail);
  void onTake();

  void parse_MAIL_GetMailListOk(const Table& reply);
  void takeUp(int mailId, Table& reply);
  void parse_MAIL_ReceiveMailItemOk(Table& reply);

  int m_shownId = 0;
};

class CellMail : public Cell {
  UI_VIEW(CellMail, Cell)

 public:
  void updateUICell() override;

 private:
  void onRead();
};
