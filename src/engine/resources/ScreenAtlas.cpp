#include "engine/resources/ScreenAtlas.h"

#include "engine/resources/TextureMaker.h"

namespace resources {

void ScreenAtlas::initResource(const base::Life& life, std::function<void()> done) {
  if (state_ == Loaded) {
    if (done && !life.over()) done();
    return;
  }
  waiting_.push_back({life, std::move(done)});
  if (state_ == Loading) return;
  state_ = Loading;
  std::string slots = slots_, file = std::string(file_) + ".atf";
  std::vector<std::string> paths = loading::getSpriteSeriesFilesForForm(file, {.needLanguage = slots.find('*') != slots.npos});
  std::size_t extra = paths.size();
  if (*second_)
    for (const std::string& path : loading::getSpriteSeriesFiles(loading::getAssetFile(std::string(second_) + ".atf"))) paths.push_back(path);
  loading::loadSeries(load_, paths, [this, paths, extra](std::vector<loading::Content>& files) {
    std::erase_if(waiting_, [](const Waiting& one) { return one.life.over(); });
    if (waiting_.empty()) {  // its screen has gone meanwhile
      state_ = Empty;
      return clear();
    }
    atlas_ = makeAtlas(paths[0], files[0], files[1]);
    if (extra > 2) overlay_ = makeAtlas(paths[2], files[2], files[3]);
    if (extra < files.size()) extra_ = makeAtlas(paths[extra], files[extra], files[extra + 1]);
    state_ = atlas_ ? Loaded : Empty;  // without an atlas the next request loads again
    for (Waiting& one : std::exchange(waiting_, {}))
      if (one.done && !one.life.over()) one.done();
  });
}

void ScreenAtlas::clear() {
  if (state_ == Loading) return;  // whoever waits for it still gets it
  load_.restart();
  atlas_ = overlay_ = extra_ = nullptr;
  state_ = Empty;
}

std::vector<std::string> ScreenAtlas::slotNames() const {
  std::vector<std::string> names;
  std::string text = slots_;
  for (std::size_t from = 0; from < text.size();) {
    std::size_t end = std::min(text.find(", ", from), text.size());
    names.push_back(text.substr(from, end - from));
    from = end + 2;
  }
  for (std::string& name : names)
    if (name[0] == '=') name = names[std::size_t(std::stoi(name.substr(1)))];
  return names;
}

base::Ref<media::BitmapData> ScreenAtlas::getSpecifiedTexture(int slot) const {
  std::vector<std::string> names = slotNames();
  if (slot < 0 || slot >= int(names.size())) return nullptr;
  std::string name = names[std::size_t(slot)];
  if (name.ends_with('*') || name.ends_with('+')) name.pop_back();
  return picture(name);
}

base::Ref<media::BitmapData> ScreenAtlas::picture(const std::string& name) const {
  for (const auto& atlas : {overlay_, atlas_, extra_})
    if (atlas)
      if (auto picture = atlas->getBitmapdata(name)) return picture;
  return nullptr;
}

media::AnimationRes ScreenAtlas::movie(const std::string& prefix) const { return atlas_ ? atlas_->getBitmapFrameInfos(prefix) : nullptr; }

std::vector<base::Ref<media::BitmapData>> ScreenAtlas::series(const std::string& prefix) const {
  if (!atlas_) return {};
  return atlas_->getBitmapdatas(prefix);
}

}  // namespace resources
