#include "engine/resources/ScreenAtlas.h"

#include <algorithm>

#include "engine/core/GameEnds.h"
#include "engine/resources/TextureMaker.h"
#include "platform/files/Files.h"

namespace resources {

void ScreenAtlas::initResource(const base::Life& life, std::function<void()> done) {
  if (isLoaded()) {
    if (done && !life.over()) done();
    return;
  }
  waiting_.push_back({life, std::move(done)});
  if (waiting_.size() == 1) load();
}

static std::vector<std::string> filesOf(const std::string& file) {
  if (file.starts_with("promotion/"))
    return loading::getSpriteSeriesFiles(loading::getPromotionFile(file.substr(file.find('/') + 1)));
  auto files = loading::getSpriteSeriesFilesForForm(file, {.needLanguage = true});
  if (!platform::Files::exists(platform::Files::Place::Installation, files[2])) files.resize(2);
  return files;
}

void ScreenAtlas::load() {
  core::atGameEnd(&ScreenAtlas::clearAll);
  cleared_ = false;
  std::vector<std::string> paths = filesOf(std::string(file_) + ".atf");
  std::size_t secondIndex = paths.size();
  if (*second_)
    for (const std::string& path : loading::getSpriteSeriesFiles(loading::getAssetFile(std::string(second_) + ".atf")))
      paths.push_back(path);
  loading::loadSeries(base::Scope::program(), paths, [this, paths, secondIndex](std::vector<loading::Content>& files) {
    std::erase_if(waiting_, [](const WaitingCaller& caller) { return caller.life.over(); });
    if (waiting_.empty()) return;  // the screen was closed
    if (cleared_) return load();   // the language has changed
    atlas_ = makeAtlas(paths[0], files[0], files[1]);
    if (secondIndex > 2) overlay_ = makeAtlas(paths[2], files[2], files[3]);
    if (secondIndex < files.size())
      secondAtlas_ = makeAtlas(paths[secondIndex], files[secondIndex], files[secondIndex + 1]);
    for (WaitingCaller& caller : std::exchange(waiting_, {}))
      if (caller.done && !caller.life.over()) caller.done();
  });
}

void ScreenAtlas::clear() {
  cleared_ = true;
  atlas_ = overlay_ = secondAtlas_ = nullptr;
}

void ScreenAtlas::clearAll() {
  for (ScreenAtlas* atlas : all()) atlas->clear();
}

base::Ref<media::BitmapData> ScreenAtlas::picture(const std::string& name) const {
  for (const auto& atlas : {overlay_, atlas_, secondAtlas_})
    if (atlas)
      if (auto picture = atlas->getBitmapdata(name)) return picture;
  return nullptr;
}

media::AnimationRes ScreenAtlas::movie(const std::string& prefix, bool backwards) const {
  if (!atlas_) return nullptr;
  media::AnimationRes movie = atlas_->getBitmapFrameInfos(prefix);
  if (!backwards) return movie;
  auto reversed = std::make_shared<media::Animation>(*movie);
  std::reverse(reversed->frames.begin(), reversed->frames.end());
  return reversed;
}

std::vector<base::Ref<media::BitmapData>> ScreenAtlas::series(const std::string& prefix) const {
  if (!atlas_) return {};
  return atlas_->getBitmapdatas(prefix);
}

}  // namespace resources
