// What a town shows of another player. Most of it is written by his client and only passed on by the server,
// so nothing of a message gets in here unchecked.
#pragma once

#include "Protocol/Player/PlayerDress.h"
#include "Records/Record.h"

struct FigureData {
  int nId = 0;
  std::string sName, sTitle, sBadgeIcon;
  PlayerLook look;
  /// PetInfo records with what a town shows of them. None: the message says nothing of pets.
  std::optional<std::vector<Ref<Record>>> tPetList;
  bool bIsMachine = false;
  Point place;

  /// Reads the figure of a MAP_Move.
  static FigureData of(const Table& message);
  /// Reads the first thirty figures of a MAP_MoveOk. With `dressUp` half of its robots get clothes that
  /// beginners admire.
  static std::vector<FigureData> listOf(const Table& message, bool dressUp);
};
