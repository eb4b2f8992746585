/*
 * Plays a movie over the stage and then runs the callbacks that were given to show(). The end of
 * the movie, the skip button, the back key, an unreadable file and the end of the game all lead to
 * dispose(), so onDisposed() is the one place that resumes the music and calls back.
 */
#include "game/shell/OpeningMovie2.h"

#include "base/Log.h"
#include "engine/core/GameEnds.h"
#include "engine/input/KeyboardManager.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/media/Bitmap.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/LanguageManager.h"
#include "platform/app/App.h"
#include "platform/display/Image.h"
#include "rules/profile/Player.h"

namespace shell {

// Set from show() on, so it also keeps the screen while the file loads and it isn't on the stage
// yet.
static base::Ref<OpeningMovie2> screen;

// The player's volume for music or for sound effects, depending on the sound's folder.
static double volumeOf(const std::string& sound) {
  using profile::Player;
  return sound.find("/bgm/") != sound.npos ? Player::bgMusicVolume() : Player::effectMusicVolume();
}

void OpeningMovie2::show(std::function<void()> ended) {
  // A call during the movie starts no second one; its callback waits for the same end.
  if (screen) return screen->ended_.push_back(std::move(ended));
  screen = base::make<OpeningMovie2>();
  core::gameEnds().add(base::handler(screen.get(), &OpeningMovie2::dispose));
  screen->ended_.push_back(std::move(ended));
  screen->hold_ = forms::InputHold::take();
  std::string file = loading::getAssetFile("gemui_vexel/openingmovie/OpeningMovie2.movie");
  auto ready = [](const base::Ref<platform::TimelineMovie>& movie) {
    if (!movie) base::log("the opening movie is unreadable");
    if (movie)
      screen->play(movie);
    else
      screen->dispose();
  };
  loading::load(screen->scope_, file, loading::Kind::Bytes, [ready](const loading::Content& content) {
    platform::TimelineMovie::load(
        screen->scope_, content.bytes, texts::LanguageManager::CURRENT_LANGUAGE_TYPE, volumeOf, ready);
  });
}

bool OpeningMovie2::isShown() { return bool(screen); }

void OpeningMovie2::play(const base::Ref<platform::TimelineMovie>& movie) {
  name = "opening movie";
  media::SoundManager::getInstance().pauseBGM();
  addChild(base::make<platform::Quad>(platform::kStageWidth, platform::kStageHeight, 0));
  addChild(movie);
  setClip(platform::kStageArea);
  // The raw pointer matters: a reference held by the movie's own event would keep the movie alive.
  auto frameEnded = [this, movie = movie.get()] {
    if (movie->currentFrame() == movie->totalFrames()) dispose();
  };
  movie->frameEnded().add({scope_, frameEnded});
  if (platform::DisplayObject* skip = movie->childByName("btnSkip")) {
    media::VexelUtil::pivotInMiddle(*skip);
    bind(skip, [this] { dispose(); }, input::Press::ShrinkFromCorner);
  }
  input::KeyboardManager::regKeyBackFuncSoft(this, {scope_, [this] { dispose(); }});
  platform::NativeStage::overlay()->addChild(this);
  movie->play();
}

void OpeningMovie2::onDisposed() {
  // Cleared before the callbacks run, so that one of them can call show() again and get a new
  // screen.
  screen = nullptr;
  media::SoundManager::getInstance().resumeBGM();
  hold_.release();
  for (auto& ended : std::exchange(ended_, {}))
    if (ended) ended();
}

}  // namespace shell
