#include "platform/display/TimelineMovie.h"

#include <algorithm>

#include "base/Join.h"
#include "base/Numbers.h"
#include "platform/data/Archive.h"
#include "platform/data/Json.h"
#include "platform/display/Painter.h"
#include "platform/files/Background.h"
#include "platform/files/Files.h"
#include "platform/sound/Sound.h"

namespace platform {

using base::Value;

class TimelineMovie::Part : public DisplayObject {
 public:
  Part(TimelineMovie* movie, const Value& value) : movie_(movie), draws_(readDraws(value["draws"])) {
    name = value["name"].text();
    from = int(value["from"].integer(1));
    to = int(value["to"].integer(1 << 30));
    buttonMode = true;
  }
  base::Rect ownBounds() const override {
    base::Rect box;
    for (const Draw& draw : draws_)
      if (movie_) box = box.united(draw.matrix.bounds(movie_->pictures_[std::size_t(draw.picture)].area));
    return box;
  }
  int from, to;

 protected:
  void draw(Painter& painter) override {
    if (movie_) movie_->paint(painter, draws_);
  }

 private:
  base::Weak<TimelineMovie> movie_;
  std::vector<Draw> draws_;
};

std::vector<TimelineMovie::Draw> TimelineMovie::readDraws(const Value& flat) {
  std::vector<Draw> draws;
  for (std::size_t i = 0; i + 7 < flat.size(); i += 8) {
    auto n = [&](std::size_t k) { return flat.at(i + k).real(); };
    draws.push_back({base::truncate(n(0)), {n(1), n(2), n(3), n(4), n(5), n(6)}, n(7)});
  }
  return draws;
}

// The content of the file while it is loaded. In `load`, one worker thread reads the data, then several decode one
// image or sound each.
struct TimelineMovie::Content {
  Value data;  // null if the file is unreadable
  std::vector<std::vector<Draw>> frames;
  std::vector<base::Bytes> encodedPages;  // the pages, before they are decoded
  std::vector<TextureRoot::Pixels> pages;
  std::map<std::string, std::shared_ptr<const Sound>> sounds;

  explicit Content(const base::Bytes& file) {
    auto zip = Zip::open(file);
    auto json = zip ? zip->read("movie.json") : std::nullopt;
    data = json ? parseJson(base::asText(*json)).value_or(Value()) : Value();
    for (const Value& frame : data["frames"].items()) frames.push_back(readDraws(frame));
    for (const Value& row : data["pictures"].items()) {
      auto page = std::size_t(std::clamp<std::int64_t>(row.at(0).integer(), 0, kMaxPages - 1));
      if (encodedPages.size() <= page) encodedPages.resize(page + 1);
    }
    for (std::size_t i = 0; i < encodedPages.size(); ++i)
      encodedPages[i] = zip->read("page-" + std::to_string(i)).value_or(base::Bytes());
    pages.resize(encodedPages.size());
  }
  void decodePage(std::size_t i) {
    auto picture = decodePicture(encodedPages[i]);
    if (picture) pages[i] = std::make_shared<const Picture>(std::move(*picture));
    encodedPages[i] = {};
  }

 private:
  static constexpr std::int64_t kMaxPages = 64;
};

static std::shared_ptr<const Sound> readSound(const std::string& file) {
  auto bytes = Files::read(Files::Place::Installation, file);
  return bytes ? Sound::fromMp3(std::move(*bytes)) : nullptr;
}

base::Ref<TimelineMovie> TimelineMovie::fromBytes(const base::Bytes& file, const std::string& language, Volume volume) {
  Content content(file);
  for (std::size_t i = 0; i < content.pages.size(); ++i) content.decodePage(i);
  return make(content, language, std::move(volume));
}

void TimelineMovie::load(
    const base::Life& life, const base::Bytes& file, const std::string& language, Volume volume,
    std::function<void(base::Ref<TimelineMovie>)> done) {
  auto content = std::make_shared<std::unique_ptr<Content>>();
  auto parts = [=] {
    if (!*content) return done(nullptr);
    Content& read = **content;
    base::Join join(life, "movie", [=] { done(make(**content, language, volume)); });
    for (std::size_t i = 0; i < read.pages.size(); ++i)
      inBackground(
          life, [content, i] { (*content)->decodePage(i); },
          [content, i, ended = join.part("page " + std::to_string(i))] { ended(bool((*content)->pages[i])); },
          [content, i] { return !(*content)->pages[i] || !uploadPicture || uploadPicture((*content)->pages[i]); });
    for (const Value& row : read.data["sounds"].items()) {
      std::string name = row.at(1).text();
      if (read.sounds.contains(name) || (volume && volume(name) <= 0)) continue;
      auto& sound = read.sounds[name];
      inBackground(
          life, [content, &sound, name] { sound = readSound(name); },
          [content, &sound, ended = join.part(name)] { ended(bool(sound)); });
    }
    join.go();
  };
  inBackground(life, [content, file] { *content = std::make_unique<Content>(file); }, parts);
}

base::Ref<TimelineMovie> TimelineMovie::make(Content& content, const std::string& language, Volume volume) {
  const Value& data = content.data;
  if (!data) return nullptr;
  auto movie = base::make<TimelineMovie>();
  movie->width_ = data["width"].real();
  movie->height_ = data["height"].real();
  movie->rate_ = std::clamp(data["rate"].real(15), 1., 120.);
  movie->loop_ = data["loop"].boolean();
  movie->readPictures(content);
  movie->frames_ = std::move(content.frames);
  movie->decoded_ = std::move(content.sounds);
  if (!std::ranges::all_of(movie->frames_, [&](auto& frame) { return movie->hasAllPictures(frame); })) return nullptr;
  if (movie->frames_.empty()) return nullptr;
  movie->localizePictures(data["languages"][language]);
  for (const Value& value : data["children"].items()) {
    if (!movie->hasAllPictures(readDraws(value["draws"]))) return nullptr;
    auto part = base::make<Part>(movie.get(), value);
    movie->parts_.push_back(part);
    movie->addChild(part);
  }
  for (const Value& sound : data["sounds"].items())
    movie->sounds_.emplace(int(sound.at(0).integer()) - 1, sound.at(1).text());
  movie->volume_ = std::move(volume);
  movie->showFrame(0);
  return movie;
}

void TimelineMovie::readPictures(const Content& content) {
  std::vector<base::Ref<Texture>> pages;
  for (const TextureRoot::Pixels& page : content.pages) pages.push_back(page ? Texture::fromPicture(page) : nullptr);
  for (const Value& row : content.data["pictures"].items()) {
    auto page = row.at(0).integer();
    base::Ref<Texture> whole = page >= 0 && page < std::int64_t(pages.size()) ? pages[std::size_t(page)] : nullptr;
    Piece& piece = pictures_.emplace_back();
    if (!whole) continue;
    // The file gives rectangles in pixels of the page, but textures use stage units.
    const double pixels = whole->root()->density(), scale = pixels / std::max(0.01, row.at(7).real(1));
    auto unit = [&](std::size_t column) { return row.at(column).real() / pixels; };
    piece.texture = Texture::region(whole, {unit(1), unit(2), unit(3), unit(4)});
    piece.area = {row.at(5).real(), row.at(6).real(), unit(3) * scale, unit(4) * scale};
  }
}

void TimelineMovie::localizePictures(const Value& changes) {
  for (const Value& change : changes.items()) {
    auto from = std::size_t(change.at(0).integer()), to = std::size_t(change.at(1).integer());
    if (from < pictures_.size() && to < pictures_.size()) pictures_[from] = pictures_[to];
  }
}

bool TimelineMovie::hasAllPictures(const std::vector<Draw>& draws) const {
  return std::ranges::all_of(draws, [&](const Draw& d) { return d.picture >= 0 && d.picture < int(pictures_.size()); });
}

TimelineMovie::~TimelineMovie() = default;

void TimelineMovie::play() { AnimationClock::add(this); }
void TimelineMovie::stop() { AnimationClock::remove(this); }

void TimelineMovie::gotoAndStop(int frame) {
  stop();
  showFrame(std::clamp(frame - 1, 0, totalFrames() - 1));
}

void TimelineMovie::showFrame(int frame) {
  current_ = frame;
  for (auto& part : parts_) part->setVisible(currentFrame() >= part->from && currentFrame() <= part->to);
  for (auto [at, end] = sounds_.equal_range(frame); at != end; ++at) {
    double volume = volume_ ? volume_(at->second) : 1;
    if (volume <= 0) continue;
    auto& sound = decoded_[at->second];
    if (!sound) sound = readSound(at->second);
    if (auto channel = Channel::start(base::Scope::program(), sound, 0, 1, volume)) playing_.push_back(channel);
  }
}

void TimelineMovie::advanceTime(double seconds) {
  time_ += seconds * rate_;
  base::Ref<TimelineMovie> self(this);
  while (time_ >= 1 && !disposed()) {
    time_ -= 1;
    if (current_ + 1 < totalFrames())
      showFrame(current_ + 1);
    else if (loop_)
      showFrame(0);
    else
      stop();
    frameEnded_.send();  // a listener may dispose of the movie
    if (!AnimationClock::contains(this)) time_ = 0;
  }
}

void TimelineMovie::paint(Painter& painter, const std::vector<Draw>& draws) {
  for (const Draw& draw : draws) {
    const auto& [texture, area] = pictures_[std::size_t(draw.picture)];
    if (!texture) continue;
    base::Matrix matrix = draw.matrix * base::Matrix{1, 0, 0, 1, area.x, area.y};
    painter.picture(*texture, area.width, area.height, 0xFFFFFF, draw.alpha, true, &matrix);
  }
}

void TimelineMovie::draw(Painter& painter) {
  if (disposed()) return;
  paint(painter, frames_[std::size_t(current_)]);
  Container::draw(painter);
}

void TimelineMovie::dispose() {
  if (disposed()) return;
  stop();
  constexpr double kFadeOut = 300;  // ms; a sound that stops abruptly clicks
  for (auto& channel : playing_) channel->fadeOut(kFadeOut);
  playing_.clear();
  frameEnded_.clear();
  parts_.clear();
  Container::dispose();
}

}  // namespace platform
