#pragma once
// Asks the player for a nickname when "Quick start" has created the device's own account.
#include "engine/forms/Single.h"
#include "game/accounts/Inputs.h"

namespace accounts {

class FormSetNickName : public forms::Single<FormSetNickName> {
 public:
  static constexpr int NICK_NAME_RANDOM_MAX = 10000000;
  static void show();
  static std::string getRandomNickName();

 private:
  void build() override;
  void onOpened() override { input_.show(true); }
  void back() override;
  void onDisposed() override;
  void confirm();

  Inputs input_;
  bool hasFailedOnce_ = false;
};

}  // namespace accounts
