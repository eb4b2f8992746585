#pragma once
// Signs the player in with a name and a password: to an account that exists, to a new one, or to this device's own.
#include <optional>

#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/accounts/Inputs.h"
#include "platform/time/Timers.h"

namespace accounts {

inline resources::ScreenAtlas FormOnlineLoginResourceManager{"gemui_vexel/formOnlineLogin/formOnlineLogin"};

class FormOnlineLogin : public forms::Window<FormOnlineLogin> {
 public:
  enum Page { Login, Register };
  static auto& art() { return FormOnlineLoginResourceManager; }
  // For an account of a network there is nothing to register.
  explicit FormOnlineLogin(int page = Login, int socialPlatform = -1);
  // For whoever makes an account now: what stands in that field, if there is one. When it isn't empty, its page shows.
  static std::optional<std::string> showInviteCode();

 private:
  struct Sheet {
    base::Ref<platform::Container> view;
    Inputs inputs;
  };
  void build() override;
  void buildDevice();
  void buildSheet(Page page);
  void landed() override { showPage(page_); }
  void back() override {}  // the back key does nothing: only "cancel" closes the form
  void ended() override;

  void showPage(Page page);
  Inputs& inputs() { return sheets_[page_]->inputs; }
  void submit();
  void askBeforeDevice();
  void loginByDevice();
  void wait(bool waiting);
  void entered(int signIns, bool device);
  void leave(std::function<void()> then);

  Page page_;
  bool canRegister_;
  base::Ref<platform::Container> holder_;
  std::optional<Sheet> sheets_[2];  // each sheet is made when it is first shown, and keeps what was typed
  platform::RepeatingTimer shake_{1500};
};

}  // namespace accounts
