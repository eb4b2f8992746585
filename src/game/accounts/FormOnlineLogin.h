#pragma once
// The login form. The player logs in with a name and a password, registers a new account, or taps "Quick start" to use
// the device's own account.
#include <optional>

#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/accounts/Inputs.h"
#include "platform/time/Timers.h"
#include "rules/profile/Networks.h"

namespace accounts {

inline resources::ScreenAtlas FormOnlineLoginResourceManager{"gemui_vexel/formOnlineLogin/formOnlineLogin"};

class FormOnlineLogin : public forms::Window<FormOnlineLogin> {
 public:
  enum Page { Login, Register };
  static auto& art() { return FormOnlineLoginResourceManager; }
  // If `socialPlatform` is a social network, the page `Register` can't be opened.
  explicit FormOnlineLogin(int page = Login, profile::Network socialPlatform = profile::SNS_LOCAL);
  // Returns the friend's invite code that was typed on the page `Register`, and shows that page unless the code is
  // empty. Returns nothing if the page was never opened.
  static std::optional<std::string> showInviteCode();

 private:
  struct Sheet {
    base::Ref<platform::Container> view;
    Inputs inputs;
  };
  void build() override;
  void addQuickStart();
  void buildSheet(Page page);
  void onOpened() override { showPage(page_); }
  void back() override {}  // the back key does nothing; without a login, only "Cancel" closes the form
  void onDisposed() override;

  void showPage(Page page);
  Inputs& inputs() { return sheets_[page_]->inputs; }
  void submit();
  void confirmLoginByDevice();
  void loginByDevice();
  void setWaiting(bool waiting);
  void handleLogin(int logins, bool device);
  void hideInputsAndClose(std::function<void()> then);

  Page page_;
  bool canRegister_;
  base::Ref<platform::Container> holder_;
  std::optional<Sheet> sheets_[2];  // one for each page; created when first shown, and keeps the typed text
  platform::RepeatingTimer shakeTimer_{1500};
};

}  // namespace accounts
