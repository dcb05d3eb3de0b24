// The player signs in, with an account of the game's own or through the channel's SDK, picks a server and
// starts. The account of the last time is remembered; while its session holds it needs no password.
#pragma once

#include "UI/Window.h"

class HXUITextField;

class SceneLogin : public View {
  UI_VIEW(SceneLogin, View)

 public:
  /// Lets the channel's SDK sign the player in.
  static void doSDKLogin();
  /// Takes the SDK's answer: a JSON text with the fields of NetGlobalData.m_tThirdAuthorizeInfo.
  static void _LoginCallBackFunc(std::string_view answer);
  /// Gives the cover that keeps the player from tapping while he is logged in; null outside the scene.
  static HXUIElement* _getWndNOClick();
  static bool isRegistered();
  /// Tells whether somebody has signed in since the start.
  static bool isFinishSDKLogin() { return m_bFinishSDKLogin; }

 private:
  void onOpen() override;
  void startUnattended();
  void showAccount();
  /// Tells whether the account in the field needs no password.
  bool isRemembered() const;
  void showPasswordHint();
  /// Gives the field in which he types next.
  HXUITextField& fieldToFill() const;
  void onKeyboardClicked(HXUIElement& frame, int message, int key);

  void onStart();
  /// Enters the game as the SDK's account, as soon as the SDK has signed it in.
  void startThroughSDK();
  void onRegister();
  /// Asks the account server to "login" or "register", then enters the game.
  void signIn(std::string_view operation);
  void enterGame();

  void onServer();
  void onNothing() {}  // a tap on the cover ends here
  void showServer();

  static bool m_bFinishSDKLogin;
  bool m_bStartsOnceSignedIn = false;
};
