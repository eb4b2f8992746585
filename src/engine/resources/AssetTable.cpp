#include "engine/resources/AssetTable.h"

#include <fmt/format.h>

#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/resources/TextureMaker.h"
#include "platform/time/Clock.h"

namespace resources {
namespace {

using base::Ref, base::Scope;
using media::BitmapData, media::BitmapDataAtlas;

void loadAtlas(const AssetTable::Source& source, std::function<void(Ref<BitmapDataAtlas>)> done) {
  loading::loadSeries(
      Scope::program(), loading::getSpriteSeriesFiles(source.file),
      [source, done = std::move(done)](std::vector<loading::Content>& files) {
        auto atlas = files.size() < 2 ? nullptr : makeAtlas(source.file, files[0], files[1]);
        if (!atlas && !source.otherFile.empty()) return loadAtlas({source.otherFile}, done);
        done(atlas);
      });
}

// Takes the image, images or animation with this name from an atlas. Returns false if there is none.
bool extract(const BitmapDataAtlas& atlas, const std::string& name, Ref<BitmapData>& picture) {
  return bool(picture = atlas.getBitmapdata(name));
}
bool extract(const BitmapDataAtlas& atlas, const std::string& name, std::vector<Ref<BitmapData>>& pictures) {
  pictures = atlas.getBitmapdatas(name);
  return !pictures.empty();
}
bool extract(const BitmapDataAtlas& atlas, const std::string& name, media::AnimationRes& animation) {
  animation = atlas.getBitmapFrameInfos(name);
  return !animation->frames.empty();
}

std::vector<AssetTable::Range> rangesOf(const std::vector<MovieTable::Row>& rows) {
  std::vector<AssetTable::Range> ranges;
  for (const auto& row : rows)
    if (row.count) ranges.push_back({row.first, row.last});
  return ranges;
}

}  // namespace

AssetTable::AssetTable(const std::vector<Range>& ranges) {
  for (const Range& range : ranges)
    for (std::uint32_t key = range.first; key <= range.last; ++key) keys_.push_back(key);
  all().push_back(this);
}

std::vector<AssetTable*>& AssetTable::all() {
  static std::vector<AssetTable*> tables;
  return tables;
}

AtlasTable::AtlasTable(const char* file) : Table({{0, 0}}), files_{file} {}

AtlasTable::AtlasTable(const char* folder, std::vector<const char*> files)
    : Table({{1, std::uint32_t(files.size())}}), folder_(folder), files_(std::move(files)) {}

AssetTable::Source AtlasTable::source(std::uint32_t key) const {
  std::size_t index = files_.size() > 1 ? key - 1 : 0;
  return {index < files_.size() ? loading::getAssetFile(folder_ + files_[index]) : ""};
}

template <class T>
static std::optional<Ref<T>> toOptional(Ref<T> object) {
  return object ? std::optional(std::move(object)) : std::nullopt;
}

void AtlasTable::loadSingleData(std::uint32_t key, Done done) {
  Source source = this->source(key);
  if (source.file.empty()) return done({});
  double start = platform::Clock::now();
  loadAtlas(source, [start, done = std::move(done)](Ref<BitmapDataAtlas> atlas) {
    // In English: "Reading the icons took about … ms"
    if (config::Config::IS_DEBUGGING) base::log("读取图标之后大概花了多少时间{:.0f}ms", platform::Clock::now() - start);
    done(toOptional(std::move(atlas)));
  });
}

template <class Payload>
ImageTable<Payload>::ImageTable(const std::vector<AssetTable::Range>& keys, AtlasTable& atlas, const char* name)
    : Table<Payload>(keys),
      source_([&atlas, name](std::uint32_t key) {
        return Source{atlas.source(0).file, fmt::format(fmt::runtime(name), key)};
      }),
      atlas_(&atlas) {}

template <class Payload>
void ImageTable<Payload>::loadSingleData(std::uint32_t key, Done done) {
  Source source = this->source(key);
  if (source.file.empty()) return done({});
  auto extractImages = [source, done](const BitmapDataAtlas* atlas) {
    Payload payload;
    bool isFound = atlas && extract(*atlas, source.picture, payload);
    if (atlas && !isFound) base::log("{} has no picture {}", source.file, source.picture);
    done(isFound ? std::optional(std::move(payload)) : std::nullopt);
  };
  if (atlas_) {
    atlas_->getSingleData(Scope::program(), 0, [extractImages](const Ref<BitmapDataAtlas>* atlas) {
      extractImages(atlas ? atlas->get() : nullptr);
    });
    return;
  }
  if constexpr (std::is_same_v<Payload, Ref<BitmapData>>)
    if (source.picture.empty()) {
      loading::load(
          Scope::program(), source.file, loading::Kind::Picture,
          [source, done](const loading::Content& content) { done(toOptional(makeTexture(source.file, content))); });
      return;
    }
  loadAtlas(source, [extractImages](const Ref<BitmapDataAtlas>& atlas) { extractImages(atlas.get()); });
}

template class ImageTable<Ref<BitmapData>>;
template class ImageTable<std::vector<Ref<BitmapData>>>;
template class ImageTable<media::AnimationRes>;

MovieTable::MovieTable(AtlasTable& atlases, std::vector<Row> rows, std::optional<int> size)
    : Table(rangesOf(rows), size), atlases_(atlases), rows_(std::move(rows)) {}

void MovieTable::disposeWithAtlas(const std::vector<std::uint32_t>& keys) {
  disposeSpecifiedRes(keys);
  for (std::uint32_t key : keys)
    if (const Row* row = find(key)) atlases_.disposeSpecifiedRes({row->atlas});
}

const MovieTable::Row* MovieTable::find(std::uint32_t key) const {
  for (const Row& row : rows_)
    if (row.first <= key && key <= row.last) return &row;
  return nullptr;
}

int MovieTable::firstAction(std::uint32_t key) const {
  const Row* row = find(key);
  return row ? row->action + int(key - row->first) * row->count : -1;
}

AssetTable::Source MovieTable::source(std::uint32_t key) const {
  const Row* row = find(key);
  if (!row) return {};
  return {atlases_.source(row->atlas).file, fmt::format("Action_{:02}_", firstAction(key))};
}

void MovieTable::loadSingleData(std::uint32_t key, Done done) {
  const Row* row = find(key);
  if (!row) return done({});
  auto extractActions = [first = firstAction(key), count = row->count, file = source(key).file,
                         done = std::move(done)](const Ref<BitmapDataAtlas>* atlas) {
    if (!atlas) return done({});
    media::ActionTable actions = (*atlas)->getMultiBitmapFrameInfos(first, first + count - 1);
    for (std::size_t i = 0; i < actions->size(); ++i)
      if ((*actions)[i]->frames.empty()) base::log("{} has no picture Action_{:02}", file, first + int(i));
    done(actions);
  };
  atlases_.getSingleData(Scope::program(), row->atlas, [this, row, extractActions](const Ref<BitmapDataAtlas>* atlas) {
    if (atlas || !row->otherAtlas) return extractActions(atlas);
    atlases_.getSingleData(Scope::program(), row->otherAtlas, extractActions);
  });
}

void SkeletonTable::loadSingleData(std::uint32_t key, Done done) {
  std::string file = source(key).file;
  if (file.empty()) return done({});
  constexpr bool kXml = true, kJson = true;
  loading::loadSeries(
      Scope::program(), loading::getSpriteSeriesFiles(file, kXml, kJson),
      [file, done = std::move(done)](std::vector<loading::Content>& files) {
        makeSkeleton(file, files[0], files[1], files[2], [done](Ref<platform::SkeletonData> data) {
          done(toOptional(std::move(data)));
        });
      });
}

ParticleTable::ParticleTable(AtlasTable& atlas, const char* folder, std::vector<const char*> names)
    : Table({{0, std::uint32_t(names.size()) - 1}}), atlas_(atlas), folder_(folder), names_(std::move(names)) {}

AssetTable::Source ParticleTable::source(std::uint32_t key) const {
  if (key >= names_.size()) return {};
  return {atlas_.source(0).file, names_[key]};
}

void ParticleTable::loadSingleData(std::uint32_t key, Done done) {
  if (key >= names_.size()) return done({});
  std::string name = names_[key];
  atlas_.getSingleData(Scope::program(), 0, [this, name, done = std::move(done)](const Ref<BitmapDataAtlas>* atlas) {
    auto texture = atlas ? (*atlas)->getBitmapdata(name) : nullptr;
    if (!texture) {
      base::log("there is no image for the particle effect {}", name);
      return done({});
    }
    loading::load(
        Scope::program(), loading::getAssetFile(folder_ + name + ".pex"), loading::Kind::Xml,
        [texture, done](const loading::Content& content) {
          done(content.good ? std::optional(ParticleEffect{texture, content.xml}) : std::nullopt);
        });
  });
}

}  // namespace resources
