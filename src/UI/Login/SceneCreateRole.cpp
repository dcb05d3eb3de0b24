#include "UI/Login/SceneCreateRole.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Player/PlayerPictures.h"
#include "Protocol/ProtocolDefine.h"
#include "SDK/PostPlayerEvent.h"
#include "UI/Common/WndShowLoadingTip.h"
#include "UI/PopUp.h"
#include "UI/WindowKeys.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

SCP_METHODS(SceneCreateRole, onKeyboardClicked, onSex, onRandomName, onCreate, onBack)

namespace {
OFFER(SceneCreateRole, setRandomName)
ON_LOAD(NamedFunctions::add("SceneCreateRole:createElement",
                            callback([] { return Value(SceneCreateRole::createElement().element); }));)

}  // namespace

void SceneCreateRole::onOpen() {
  HXUIFrame::scpTo(&root())->setEnableKeyboardHook(true);
  PostPlayerEvent::postEvent(PostPlayerEvent::event_selectCharaStart);
  showLook();
  onRandomName();
}

int SceneCreateRole::sex() const {
  return child<HXUICheckBoxGroup>("groupSex").getCheckIndex() == 0 ? GlobalDefine::RoleSex::MALE
                                                                   : GlobalDefine::RoleSex::FEMALE;
}

std::string SceneCreateRole::name() const {
  return std::string(Util::trim(child<HXUITextField>("fieldName").getText()));
}

void SceneCreateRole::showLook() {
  child<HXUIImage>("imgFigure").setFile(PlayerProcess::getHalfBodyImg(sex(), PlayerProcess::Figure::Whole));
  PlayerProcess::setPlayerIcon(child<HXUIImage>("imgHead"), *table({{"nPlayerSex", sex()}}));
}

/// A name that the player has thought of himself stays.
void SceneCreateRole::onSex() {
  AudioMgr::playClick();
  showLook();
  if (name() == m_proposedName) onRandomName();
}

void SceneCreateRole::onRandomName() { send(ProtocolDefine::ACCOUNT_GetRandomName, {{"nSex", sex()}}); }

void SceneCreateRole::setRandomName(std::string_view name) {
  HXUIFrame* frame = getRunningFrame();
  auto* scene = boundTo<SceneCreateRole>(frame);
  if (!scene) return;
  scene->m_proposedName = name;
  scene->child<HXUITextField>("fieldName").setText(name);
  if (PopUp::unattended) scene->onCreate();
}

void SceneCreateRole::onKeyboardClicked(HXUIElement& /*frame*/, int message, int key) {
  if (message != Keyboard::keyDown || WindowKeys::take(key)) return;
  // The loading tip keeps keys away, too: a second request would find his own name taken.
  if (key == Keyboard::enter && !WndShowLoadingTip::isExist()) onCreate();
}

void SceneCreateRole::onCreate() {
  AudioMgr::playClick();
  if (!LoginProcess::isCreatingRole()) return;  // it is made, the game is about to begin
  const std::string chosen = name();
  if (chosen.empty()) return Tips::notice(LangMgr::get("TEXT_ROLE_NAMELESS"));
  PostPlayerEvent::postEvent(PostPlayerEvent::event_selectCharaSendCreate);
  constexpr int headIcon = 1;  // no reply tells it again: a role's portrait is that of its sex
  LoginProcess::createRole({chosen, sex(), headIcon});
}

void SceneCreateRole::onBack() {
  AudioMgr::playClick();
  LoginProcess::doReturnSceneLogin();
}
