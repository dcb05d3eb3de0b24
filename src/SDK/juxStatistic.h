// The one entry for statistics. Each report goes to the analytics bridges, which have switches of their own.
#pragma once

#include <string>

#include "core/value.h"

namespace juxStatistic {
void init();
void setAppVersion(std::string_view version);

// These take the table of PlayerProcess::statisticsOfPlayer.
void setPlayerInfo(const Table& player);
void changeLevel(const Table& player);

// A level is named by its file.
void startLevel(std::string_view level);
void failLevel(std::string_view level, std::string_view cause);
void finishLevel(std::string_view level);

void beginLogPageView(std::string_view page);
void endLogPageView(std::string_view page);

void pay(std::string_view orderId, std::string_view item, double amount, std::string_view currency,
         double virtualAmount, int payType);
void paySuccess(double cash, int source, double coin, std::string_view orderId);
void buy(std::string_view item, int amount, double price);
/// Reports an event, and sends its text to the feedback service as an error log.
void event(std::string_view id, std::string_view name, std::string_view text);

/// The label of the last battle's mode; no report carries it.
inline std::string m_battleModeName = "Battle";
inline void setBattleModeName(std::string_view label) { m_battleModeName = label; }
inline void setDefaultBattleModeName() { setBattleModeName("Battle"); }
}  // namespace juxStatistic
