#pragma once
// The box through which a player picks the local slot or an online account, and sees how far it has come.
#include <functional>

#include "base/Value.h"
#include "engine/core/Event.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace accounts {

inline constexpr core::Event<> kLocalDataReset{"event_local_data_reset"};  // sent when the local slot has been emptied

// Asks a player who wants to log out. After "Quick start" he reads how he comes back, as he has no password.
void askBeforeLogout(std::function<void()> yes);

class LoginSaveBox : public forms::View {
 public:
  using Play = std::function<void(int difficultyMode, const std::string& accountName)>;
  LoginSaveBox(Play play, std::function<void()> versus, int page);
  void onCreate() override;

  // 0: the local slot. 1: online. 2: online without registering.
  void gotoPageLocalOrOnline(int type, int socialPlatform = -1);
  int boxType() const { return boxType_; }
  int socialPlatform() const { return socialPlatform_; }

  void autoLogin();
  void checkDifficultyBeforePlay(bool isOnlineUser);

 private:
  void buildTab(bool online);
  base::Ref<platform::Container> mainButton(const char* picture);
  void buildPanel(const base::Value& levelInfos, int gold);  // without `levelInfos` it shows an empty slot
  void buildDifficulty(int mode);
  void buildVersus();
  void rebuild() { gotoPageLocalOrOnline(boxType_, socialPlatform_); }
  void localReset() { gotoPageLocalOrOnline(0); }
  void connected() { gotoPageLocalOrOnline(boxType_ == 0 ? 1 : boxType_); }
  void startToPlay(bool isOnlineUser, int difficultyMode = -1);
  void login();
  void openLogin(int page);
  void registerOrLogout();

  Play play_;
  std::function<void()> versus_;
  int boxType_, socialPlatform_ = -1;
  resources::Drawing drawing_;
  base::Ref<platform::Container> page_;  // the page is built anew for each account
};

}  // namespace accounts
