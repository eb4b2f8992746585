#pragma once
// Tables that load images, animations and skeletons by number, and keep them in memory. An image that is still shown
// stays valid after its table has been emptied: its texture is freed with the last reference.
#include <functional>
#include <string>
#include <vector>

#include "engine/loading/DataMainBase.h"
#include "engine/media/BitmapDataAtlas.h"
#include "platform/display/Skeleton.h"

namespace resources {

class AssetTable {
 public:
  struct Range {
    std::uint32_t first, last;  // both included
  };
  // The file that contains the image of a key. `file` is empty if there is no such key.
  struct Source {
    std::string file;
    std::string picture = {};    // name in the file's atlas, or the prefix of several names; "": the whole file
    std::string otherFile = {};  // atlas that is loaded if the package has no `file`
  };

  virtual ~AssetTable() = default;
  virtual Source source(std::uint32_t key) const = 0;
  const std::vector<std::uint32_t>& keys() const { return keys_; }  // all keys that the game uses
  static std::vector<AssetTable*>& all();

 protected:
  explicit AssetTable(const std::vector<Range>& ranges);
  AssetTable(const AssetTable&) = delete;

 private:
  std::vector<std::uint32_t> keys_;
};

template <class Payload>
class Table : public loading::DataMainBase<Payload>, public AssetTable {
 public:
  explicit Table(const std::vector<Range>& keys, std::optional<int> size = std::nullopt)
      : loading::DataMainBase<Payload>(size), AssetTable(keys) {}
  void disposeSpecifiedRes(const std::vector<std::uint32_t>& keys) {
    for (std::uint32_t key : keys) this->removeStored(key);
  }
};

// Loads atlases, from which other tables take their images.
class AtlasTable : public Table<base::Ref<media::BitmapDataAtlas>> {
 public:
  explicit AtlasTable(const char* file);                           // one atlas, used for every key
  AtlasTable(const char* folder, std::vector<const char*> files);  // several atlases, with keys from 1

  void getSingleData(const base::Life& life, std::uint32_t key, Callback callback) {
    Table::getSingleData(life, files_.size() > 1 ? key : 0, std::move(callback));
  }
  Source source(std::uint32_t key) const override;

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;

 private:
  const std::string folder_;
  const std::vector<const char*> files_;
};

// A table with one image, one series of images or one animation per key. They come from a separate file for each key,
// or from an atlas that all keys share.
template <class Payload>
class ImageTable : public Table<Payload> {
  using Done = typename Table<Payload>::Done;

 public:
  using Source = AssetTable::Source;
  ImageTable(const std::vector<AssetTable::Range>& keys, std::function<Source(std::uint32_t)> source)
      : Table<Payload>(keys), source_(std::move(source)) {}
  // `name` is the name in the atlas, with {} for the key, such as "IconShop_{}".
  ImageTable(const std::vector<AssetTable::Range>& keys, AtlasTable& atlas, const char* name);

  Source source(std::uint32_t key) const override { return source_(key); }

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;

 private:
  std::function<Source(std::uint32_t)> source_;
  AtlasTable* atlas_ = nullptr;
};
using PictureTable = ImageTable<base::Ref<media::BitmapData>>;
using SeriesTable = ImageTable<std::vector<base::Ref<media::BitmapData>>>;
using AnimationTable = ImageTable<media::AnimationRes>;

// A table with several animations per key: the actions of a unit, an effect or a gem.
class MovieTable : public Table<media::ActionTable> {
 public:
  // The keys from `first` to `last` have `count` actions each, which follow one another in the atlas. `action` is the
  // first action of the first key. If `count` is 0, all of these keys share that one action. If the package has no
  // `atlas`, the actions come from `otherAtlas`.
  struct Row {
    std::uint32_t first, last;
    std::uint32_t atlas;
    int action, count;
    std::uint32_t otherAtlas = 0;  // 0: none
  };
  MovieTable(AtlasTable& atlases, std::vector<Row> rows, std::optional<int> size = std::nullopt);
  void disposeWithAtlas(const std::vector<std::uint32_t>& keys);  // only for keys that don't share their atlas
  Source source(std::uint32_t key) const override;
  int firstAction(std::uint32_t key) const;

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;

 private:
  const Row* find(std::uint32_t key) const;
  AtlasTable& atlases_;
  const std::vector<Row> rows_;
};

// A table with one skeleton per key: a figure whose parts are animated.
class SkeletonTable : public Table<base::Ref<platform::SkeletonData>> {
 public:
  SkeletonTable(
      const std::vector<Range>& keys, std::function<Source(std::uint32_t)> source,
      std::vector<std::uint32_t> alwaysNeeded = {})
      : Table(keys), source_(std::move(source)), alwaysNeeded_(std::move(alwaysNeeded)) {}
  Source source(std::uint32_t key) const override { return source_(key); }

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;
  bool isAlwaysNeeded(std::uint32_t key) const override {
    return std::find(alwaysNeeded_.begin(), alwaysNeeded_.end(), key) != alwaysNeeded_.end();
  }

 private:
  std::function<Source(std::uint32_t)> source_;
  std::vector<std::uint32_t> alwaysNeeded_;
};

// The image of a particle, and a description of how particles move.
struct ParticleEffect {
  base::Ref<platform::Texture> texture;
  platform::Xml definition;
};
class ParticleTable : public Table<ParticleEffect> {
 public:
  ParticleTable(AtlasTable& atlas, const char* folder, std::vector<const char*> names);
  Source source(std::uint32_t key) const override;

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;

 private:
  AtlasTable& atlas_;
  const std::string folder_;
  const std::vector<const char*> names_;
};

}  // namespace resources
