#include "UI/SetUp/WndSetUp.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndSetUp, onSwitch, onExchange, onLogOut)
SCP_METHODS(CellAudioSwitches, onMusic, onEffects)
OFFER(WndSetUp, openWnd)

namespace {
using namespace ProtocolDefine;

struct Switch {
  std::string_view box;
  std::string PlayerSysSetUp::*setting;
  std::string_view on, off;
};
constexpr Switch switches[] = {{"checkAim", &PlayerSysSetUp::sShotMode, "MANU", "AUTO"},
                               {"checkShader", &PlayerSysSetUp::sEffect, "SPEC", "NORMAL"},
                               {"checkParticles", &PlayerSysSetUp::sParticly, "SPEC", "NORMAL"}};
}  // namespace

void WndSetUp::openWnd() {
  if (!isExist()) open();
}

void WndSetUp::onOpen() {
  regOne<&WndSetUp::parse_EXCHANGECODE_SendExchangeCodeOk>(EXCHANGECODE_SendExchangeCodeOk);
  child("conAudio").addChild(CellAudioSwitches::createElement().element);
  for (const Switch& each : switches)
    child<HXUICheckBox>(each.box).setIndex(GlobalData.m_tPlayerSysSetUp.*each.setting == each.on);
}

void WndSetUp::onExchange() {
  const std::string code(Util::trim(child<HXUITextField>("fieldCode").getText()));
  if (!code.empty() && chkClickInterval(1)) send(EXCHANGECODE_SendExchangeCode, {{"sMessage", code}});
}

void WndSetUp::parse_EXCHANGECODE_SendExchangeCodeOk(const Table& reply) {
  child<HXUITextField>("fieldCode").setText("");
  Tips::tell(reply["sCode"].text());
}

void WndSetUp::onSwitch() {
  for (const Switch& each : switches)
    GlobalData.m_tPlayerSysSetUp.*each.setting =
        child<HXUICheckBox>(each.box).getIndex() == 1 ? each.on : each.off;
  GlobalFunc::writePlayerSysConf();
}

void WndSetUp::onLogOut() {
  AudioMgr::playClick();
  Tips::ask(LangMgr::get("TEXT_SETUP_LOGOUT"), callback<&LoginProcess::logOut>());
}

void CellAudioSwitches::onOpen() {
  child<HXUICheckBox>("checkMusic").setIndex(AudioMgr::getIsMusicOpened());
  child<HXUICheckBox>("checkEffects").setIndex(AudioMgr::getIsEffectOpened());
}

void CellAudioSwitches::onMusic() {
  AudioMgr::setMusicOpen(child<HXUICheckBox>("checkMusic").getIndex() == 1);
  GlobalFunc::writeAudioConf();
}

void CellAudioSwitches::onEffects() {
  AudioMgr::setEffectOpen(child<HXUICheckBox>("checkEffects").getIndex() == 1);
  GlobalFunc::writeAudioConf();
}
