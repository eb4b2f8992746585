#pragma once
// The title screen, with logo, save box and system menu. At most one exists.
#include <functional>

#include "engine/core/Event.h"
#include "engine/resources/Drawing.h"
#include "game/scenes/Scenes.h"

namespace accounts {

class GameLogo;
class LoginSaveBox;
class NetworkButtons;

// Sent when the splash has faded to black. The title screen appears then.
inline constexpr core::Event<> kSplashGone{"syncgamestartlogodisappear"};

class FormLogin : public scenes::Scene {
 public:
  using Page = scenes::Title::Page;
  // Returns the form, and creates it if there is none. With `showDirectly`, a new form appears as soon as it is loaded,
  // otherwise when the splash has faded. `initCallback` is called when it is built. If the form already exists, all
  // arguments are ignored, and `initCallback` is never called.
  static FormLogin* getInstance(
      bool showDirectly = false, std::function<void()> initCallback = {}, Page page = Page::Online);
  static FormLogin* getExistInstance();
  static void destroy();
  static void changeLocalOnlineTab(Page page);
  static void checkDifficultLogin(bool isOnlineLogin);

  void leaving() override;
  void setSnsButtonsVisible(bool visible);
  static void askToExit();

 private:
  void onDisposed() override;
  void formLoaded();
  void autoInitView();
  void buildSystemMenu();
  void setInitBehavior();
  void initToShow();

  void onButtonSystem();
  void btnTweenView(const base::Ref<media::Bitmap>& button, bool out, double delay);
  void onKeyboardBackHandler();
  void onPVPEnterHandler();
  void selectLanguage();

  bool showDirectly_ = false, isSystemBtnsOpen_ = false;
  std::function<void()> initCallback_;
  Page page_ = Page::Online;  // the first page of the save box
  resources::Drawing drawing_{art(), "FormLogin"};
  static const resources::ScreenAtlas& art();
  base::Ref<media::Bitmap> system_, exit_, setting_, staff_;
  base::Ref<NetworkButtons> networks_;
  base::Ref<GameLogo> logo_;
  base::Ref<LoginSaveBox> box_;
};

}  // namespace accounts
