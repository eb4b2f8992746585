#pragma once
// Art by number. A table loads what it is first asked for and hands it out from memory afterwards. What it
// gives away is shared: whoever shows a picture keeps it when the table is emptied, and the last one frees
// its texture.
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
  // Where the art of a key lies. Without a file there is no such key.
  struct Source {
    std::string file;
    std::string picture = {};  // its name in the file's atlas, or how the names of several begin; "": the whole file
  };

  virtual ~AssetTable() = default;
  virtual Source source(std::uint32_t key) const = 0;
  const std::vector<std::uint32_t>& keys() const { return keys_; }  // all that the game asks for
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

// Whole atlases that other tables cut their art from.
class AtlasTable : public Table<base::Ref<media::BitmapDataAtlas>> {
 public:
  explicit AtlasTable(const char* file);                           // the same one for every key
  AtlasTable(const char* folder, std::vector<const char*> files);  // numbered from 1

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

// One payload for each key: a picture, several whose names begin alike, or an animation. It comes from a file
// of the key's own, or from an atlas that all keys share.
template <class Payload>
class CutTable : public Table<Payload> {
  using Done = typename Table<Payload>::Done;

 public:
  using Source = AssetTable::Source;
  CutTable(const std::vector<AssetTable::Range>& keys, std::function<Source(std::uint32_t)> source)
      : Table<Payload>(keys), source_(std::move(source)) {}
  CutTable(const std::vector<AssetTable::Range>& keys, AtlasTable& atlas,
           const char* name);  // such as "IconShop_{}"

  Source source(std::uint32_t key) const override { return source_(key); }

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;

 private:
  std::function<Source(std::uint32_t)> source_;
  AtlasTable* atlas_ = nullptr;
};
using PictureTable = CutTable<base::Ref<media::BitmapData>>;
using SeriesTable = CutTable<std::vector<base::Ref<media::BitmapData>>>;
using AnimationTable = CutTable<media::AnimationRes>;

// What a fighter, an effect or a cell can do: its actions, cut from an atlas of animations.
class MovieTable : public Table<media::ActionTable> {
 public:
  // Key by key, each has `count` actions; those of the first begin with `action`. Without a count all keys
  // have that one.
  struct Row {
    std::uint32_t first, last;
    std::uint32_t atlas;
    int action, count;
  };
  MovieTable(AtlasTable& atlases, std::vector<Row> rows, std::optional<int> size = std::nullopt);
  void disposeWithAtlas(const std::vector<std::uint32_t>& keys);  // of those that share theirs with no other key
  Source source(std::uint32_t key) const override;
  int firstAction(std::uint32_t key) const;

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;

 private:
  const Row* find(std::uint32_t key) const;
  AtlasTable& atlases_;
  const std::vector<Row> rows_;
};

// Figures in parts.
class SkeletonTable : public Table<base::Ref<platform::SkeletonData>> {
 public:
  SkeletonTable(
      const std::vector<Range>& keys, std::function<Source(std::uint32_t)> source, std::vector<std::uint32_t> kept = {})
      : Table(keys), source_(std::move(source)), kept_(std::move(kept)) {}
  Source source(std::uint32_t key) const override { return source_(key); }

 protected:
  void loadSingleData(std::uint32_t key, Done done) override;
  bool isAlwaysNeeded(std::uint32_t key) const override {
    return std::find(kept_.begin(), kept_.end(), key) != kept_.end();
  }

 private:
  std::function<Source(std::uint32_t)> source_;
  std::vector<std::uint32_t> kept_;
};

// A particle's picture, and how it flies.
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
