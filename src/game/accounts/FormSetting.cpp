/*
 * Builds the settings window in one of two layouts, chosen by `type_`, and carries out what its
 * buttons ask for. The sound switches take effect at once through the setters of `Player`, while
 * deleting the local game and logging out ask for confirmation first. A logout runs in a fixed
 * order: the window closes, the game view is left, and only then does the session end.
 */
#include "game/accounts/FormSetting.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/accounts/LoginSaveBox.h"
#include "game/online/Login.h"
#include "game/scenes/Services.h"
#include "platform/app/Device.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"

namespace accounts {

using profile::Player;
using scenes::services;
using texts::Text;

void FormSetting::log(Change change, int number, const std::string& text) {
  profile::logUsage(profile::Usage::Settings, change, number, text);
}

void FormSetting::build() {
  name = "FormSetting";
  drawing_.state = type_ == Title ? "title" : "menu";
  drawing_.picture(*this, "bg");
  const std::string& page = config::ConfigDynamic::DEFAULT_FACEBOOK_PAGES_URL;
  // If "faceBook" is at 100 and this button at 300, it moves to 200 when there is no page to link
  // to.
  auto addLastButton = [&](const resources::Drawing& drawing, const char* name, std::function<void()> action) {
    auto button = drawing.picture(*this, name);
    // Without the button "faceBook" beside it, this one is in the middle of the row.
    if (page.empty()) button->setX((button->x() + drawing_.at("faceBook").box.x) / 2);
    bind(button, std::move(action));
  };
  if (type_ == Title) {
    auto movie = drawing_.picture(*this, "opening");
    bind(movie, [] { services().openingMovie(); });
    // This one switch stands for both volumes but shows only that of the effects. If they differ,
    // the first tap makes them equal.
    addSwitch("volume", &Player::effectMusicVolume, [](double volume) {
      Player::setBgMusicVolume(volume);
      Player::setEffectMusicVolume(volume);
    });
    addLastButton(drawing_, "reset", [this] { resetRecord(); });
  } else {
    addSwitch("music", &Player::bgMusicVolume, &Player::setBgMusicVolume);
    addSwitch("volume", &Player::effectMusicVolume, &Player::setEffectMusicVolume);
    if (Player::account())
      addLastButton(drawing_, "credits", [this] { logout(); });
    else  // for guests. If an account is logged in on the device, it stays logged in
      addLastButton(drawing_.in("guest"), "title", [this] { close([] { scenes::exitGameView(); }); });
  }
  if (!page.empty()) bind(drawing_.picture(*this, "faceBook"), [page] { platform::Device::browse(page); });
  bind(drawing_.picture(*this, "EXIT"), [this] { close(); });
}

void FormSetting::addSwitch(const char* picture, double (*volume)(), std::function<void(double)> set) {
  constexpr std::uint32_t kOff = 0x555555, kOn = 0xFFFFFF;
  auto button = drawing_.group(*this, {picture});
  // The group is made from a single picture, so its first child is that bitmap. The cast depends
  // on this.
  auto back = base::Ref<media::Bitmap>(static_cast<media::Bitmap*>(button->childAt(0)));
  auto off = base::make<media::Bitmap>(drawing_.atlas().picture("volumeOff"));
  off->setPosition((back->width() - off->width()) / 2, (back->height() - off->height()) / 2);
  button->addChild(off);
  button->ignoresSecondTaps = true;  // the second one would turn the switch back
  // Reads the volume anew on each call, so the picture follows the stored value and not a copy of
  // it.
  auto show = [=] {
    back->setTint(volume() > 0 ? kOn : kOff);
    off->setVisible(volume() <= 0);
  };
  show();
  bind(button, [=] {
    set(volume() > 0 ? 0 : 1);
    // Logged after the change, so the number is the new state: 1 for on, 0 for off.
    log(Sound, int(volume()));
    show();
  });
}

void FormSetting::resetRecord() {
  auto reset = [] {
    Player::clearLocal();
    forms::toast(Text::TEXT_LOCAL_DATA_CLEAR_SUCCESS);
    log(Reset);
    // Sent after the data is cleared, because `LoginSaveBox` reads the local game again when it
    // gets this event.
    core::GlobalEventManager::dispatchEvent(kLocalDataReset);
  };
  forms::FormConfirm::show(Text::TEXT_ARE_YOU_SURE_TO_CLEAR_LOCAL_DATA, {.yes = reset, .isIrreversible = true});
}

// Logs out only after the profile is closed, since its last changes still have to be uploaded.
void FormSetting::endSession() {
  scenes::exitGameView({.covered = [] {
    // The session can have ended by itself before the screen is covered.
    if (Player::onlineUserData) online::Login::logout(nullptr);
  }});
}

void FormSetting::logout() {
  // The answer can come when this form is gone, hence `ifAlive`. `endSession` is static, so it
  // needs no form once the window has closed.
  askBeforeLogout(base::ifAlive(scope_, [this] { close(&FormSetting::endSession); }));
}

}  // namespace accounts
