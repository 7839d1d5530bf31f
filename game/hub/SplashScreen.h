#pragma once

#include <string>

#include "game/core/HttpData.h"
#include "game/core/NativeManager.h"
#include "game/hub/StartScreen.h"

namespace game {

// The title, and the way from there into the game: the papers and the sign-in at the first start, then the
// server and the login, the loading bar, and a touch that leads to the hub or to the choice of a character.
//
// SplashScreen.cpp: title, papers, sign-in. _login: the two questions to the server. _loading: what is read
// meanwhile, and the way on.
class SplashScreen : public StartScreen {
 public:
  static Ptr<Scene> createScene();
  SplashScreen();

 private:
  // --- before the server is asked
  void initTitle();
  void unreadablePopup();
  void endWith(const std::string& words);
  void startNext();
  void initTerms();
  void initLogin();
  void agree();
  void signIn(int provider);
  void signedIn(SignIn answer);
  void openLocales();

  // --- the server
  void noServerPopup();
  void requestCurrentServer();
  void callbackCurrentServer(const THttpResult& reply);
  void requestNewId();
  void requestFirstConnect();
  void callbackFirstConnect(const THttpResult& reply);

  // --- loading, and the way on
  void initLoading();
  void showProgress();
  void schLoading(float elapsed);
  void load(int stage);
  void setTouchToStart();
  void start();

  Ptr<Widget> front_;    // the papers or the sign-in, while they are open
  Ptr<Widget> loading_;  // the bar
  int provider_ = -1;    // asked last
  int badCaches_ = 0;    // logins in a row whose tables on this device were of no use
  float progress_ = 0;   // percent
  unsigned loaded_ = 0;  // a bit for each stage
  bool isNewPlayer_ = false, leaving_ = false;
};

}  // namespace game
