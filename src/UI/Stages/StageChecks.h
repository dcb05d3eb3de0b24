// The checks and questions that come before a stage is fought or swept, for story and elite stages alike.
#pragma once

#include "UI/Window.h"

namespace StageChecks {
/// Tells whether the resource package with the later chapters is on the device. If not, its download is
/// offered. While that is unknown the update check is asked, and `retry` is called with its answer.
bool chkExtraPackage(const Callback& retry);
/// Tells whether the player has so much stamina. If not, he is offered more.
bool chkStamina(int cost);

int sweepTickets();
/// Sweeps a stage with tickets. Without enough of them it offers to pay all runs with diamonds, for which the
/// player needs the VIP privilege.
void sweep(Window& window, int stageId, int runs, int privilege);
/// Asks the question; agreeing closes the window and opens the recharge window.
void offerRecharge(Window& window, std::string_view text);
}  // namespace StageChecks
