#pragma once
// The box on the title screen in which the player chooses between the local game and an online account. It shows the
// progress of either.
#include <functional>

#include "base/Value.h"
#include "engine/core/Event.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "game/scenes/Scenes.h"

namespace accounts {

inline constexpr core::Event<> kLocalDataReset{"event_local_data_reset"};  // sent when the local slot has been emptied

// Asks whether to log out. If "Quick start" opens the account again, the question says so. If this device has stored
// the password, the question warns that the player will need it.
void askBeforeLogout(std::function<void()> yes);

class LoginSaveBox : public forms::View {
 public:
  using PlayCallback = std::function<void(int difficultyMode, const std::string& accountName)>;
  using Page = scenes::Title::Page;
  LoginSaveBox(PlayCallback play, std::function<void()> versus, Page page);
  void onCreate() override;

  void showPage(Page page);
  Page page() const { return shownPage_; }
  void checkDifficultyBeforePlay(bool isOnlineUser);

 private:
  void buildTab();
  base::Ref<platform::Container> addMainButton(const char* picture);
  void buildPanel(const base::Value& levelInfos, int gold);  // without `levelInfos` it shows an empty slot
  void buildDifficulty(int mode);
  void buildVersus();
  void rebuild() { showPage(shownPage_); }
  void handleLocalReset();
  void handleConnected();
  void startToPlay(bool isOnlineUser, int difficultyMode = -1);
  void playAsGuest();
  void login();
  void openLogin(int page);
  void registerOrLogout();

  PlayCallback play_;
  std::function<void()> versus_;
  Page shownPage_;
  resources::Drawing drawing_;
  base::Ref<platform::Container> page_;  // rebuilt when the page or the account changes
};

}  // namespace accounts
