// A player without a role on the server makes one: name, sex and head picture. A refused name leaves the
// scene open.
#pragma once

#include "UI/Window.h"

class SceneCreateRole : public View {
  UI_VIEW(SceneCreateRole, View)

 public:
  /// Takes the name that the server proposes.
  static void setRandomName(std::string_view name);

 private:
  void onOpen() override;
  void onKeyboardClicked(HXUIElement& frame, int message, int key);
  void onSex();
  void onRandomName();
  void onCreate();
  void onBack();

  int sex() const;
  std::string name() const;
  void showLook();

  std::string m_proposedName;
};
