/*
 * Brings the game from an open window to a running display, as a chain of callbacks. config.xml
 * comes first; then the version file and the dynamic settings are read one after the other, and
 * configured() ends the chain. The window's size arrives independently through resized().
 * Whichever of the two comes last calls init(), which hands the loading animation to the splash
 * and creates the display.
 */
#include "game/shell/Entry.h"

#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/LanguageManager.h"
#include "game/shell/Game.h"
#include "game/shell/GameStartLogo.h"
#include "game/shell/Wiring.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/files/Request.h"
#include "rules/profile/Player.h"

namespace shell {
namespace {

using config::Config, config::ConfigDynamic, config::ConfigVersion;
using platform::DisplayPlatform, platform::NativeStage;

}  // namespace

void Entry::start() { NativeStage::root()->addChild(base::make<Entry>()); }

void Entry::onCreate() {
  Container::onCreate();
  showLoadingMovie();
  // isSizeKnown_ is set by this event alone, so init() can't run before the first one.
  NativeStage::resized().add(base::handler(this, &Entry::resized));
  // This file says where the other configuration files are, so the game can't start without it.
  loading::load(scope_, "./config/config.xml", loading::Kind::Xml, [this](const loading::Content& content) {
    if (!content.good)
      return platform::App::fail(
          "The installation is damaged: config/config.xml cannot be read. Please install again.");
    Config::apply(content.xml);
    readVersion();
  });
}

void Entry::read(
    const std::string& file, const std::string& fallback, loading::Kind kind, Apply apply, void (Entry::*next)()) {
  // The settings say to which address passwords are sent, so nobody on the way may change them.
  if (platform::isWebAddress(file) && !platform::isSecure(file)) {
    base::log("ignored {}, because the address doesn't begin with https", file);
    return read(fallback, "", kind, apply, next);
  }
  loading::load(scope_, file, kind, [=, this](const loading::Content& content) {
    // Other documents are ignored: a public Wi-Fi, for example, may answer with its login page instead of the file.
    bool good = content.good && content.xml.name() == "config";
    if (content.good && !good) base::log("ignored {}, because it contains no settings", file.substr(0, file.find('?')));
    // The copy is read with an empty fallback of its own, so a second failure goes on to `next`
    // instead of trying again.
    if (!good && !fallback.empty()) return read(fallback, "", kind, apply, next);
    if (good) apply(content.xml);
    if (next) (this->*next)();
  });
}

void Entry::readVersion() {
  read(
      Config::VERSION_CONFIG_URL, "./config/version.xml", loading::Kind::Xml, ConfigVersion::apply,
      &Entry::readDynamic);
}

void Entry::readDynamic() {
  // The fallback is read with the same kind, so with IS_DYNAMIC_ENCRYPT set both copies have to be
  // encrypted.
  auto kind = Config::IS_DYNAMIC_ENCRYPT ? loading::Kind::EncryptedXml : loading::Kind::Xml;
  read(
      Config::DYNAMIC_CONFIG_URL, ConfigDynamic::getDefaultDynamicUrl(), kind, ConfigDynamic::apply,
      &Entry::configured);
}

void Entry::configured() {
  isConfigured_ = true;
  if (isSizeKnown_) init();
}

void Entry::resized() {
  isSizeKnown_ = true;
  if (hasBegun_)
    DisplayPlatform::setViewPort(DisplayPlatform::fit(NativeStage::width(), NativeStage::height()));
  else if (isConfigured_)
    init();
  // After init() the splash owns the animation and this pointer is null, so the splash lays it out
  // instead.
  if (loadingMovie_) {
    loadingMovie_->setScale(
        DisplayPlatform::fit(NativeStage::width(), NativeStage::height()).width / platform::kStageWidth);
    loadingMovie_->setPosition(
        (NativeStage::width() - loadingMovie_->width()) / 2, (NativeStage::height() - loadingMovie_->height()) / 2);
  }
}

void Entry::showLoadingMovie() {
  loading::load(scope_, "loading001.movie", loading::Kind::Display, [this](const loading::Content& content) {
    // An animation that arrives after init() is dropped, because the splash has already been made
    // without it.
    if (hasBegun_ || content.bytes.empty()) return;
    loadingMovie_ = platform::TimelineMovie::fromBytes(content.bytes);
    if (!loadingMovie_) return base::log("loading001.movie is unreadable");
    addChild(loadingMovie_);
    loadingMovie_->play();
    // The size came before the animation. The configuration can't be complete yet, or init() would
    // have run, so this call only places the animation.
    if (isSizeKnown_) resized();
  });
}

void Entry::init() {
  if (std::exchange(hasBegun_, true)) return;
  wire();
  // Nothing waits for this file: no `next` is given.
  read(Config::RATEBOX_CONFIG_URL, "./config/ratebox.xml", loading::Kind::Xml, config::ConfigRateBox::apply, nullptr);
  texts::LanguageManager::initLanguageType(profile::Player::localLanguageInfo(), platform::Device::language());

  base::Rect viewPort = DisplayPlatform::fit(NativeStage::width(), NativeStage::height());
  splash_ = base::make<GameStartLogo>(std::exchange(loadingMovie_, nullptr));
  addChild(splash_);
  auto created = [this] {
    splash_->conditionMet("display created");
    splash_ = nullptr;
    // If the app is in the background, Game::activate() starts the display later.
    if (platform::App::active()) DisplayPlatform::start();
  };
  DisplayPlatform::rootCreated().add({scope_, created});
  DisplayPlatform::create([] { return base::make<Game>(); }, viewPort);
}

}  // namespace shell
