#pragma once
// Loads definition files by ID, and caches them. Each request calls its callback once, with null if the file is missing
// or invalid. If the definition is already in the cache, the callback runs before the request returns.
//
// The class `Definition` must have `kFile` (the pattern of its file names), `id()`, and `read`, which receives the XML
// root element. If a definition needs other files, it also has `resolve`, which loads them and reports whether the
// definition can be used.
#include <fmt/format.h>
#include <limits>

#include "base/Log.h"
#include "engine/loading/DataMainBase.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "platform/data/Text.h"
#include "platform/files/Files.h"

namespace tables {

template <class Definition>
std::string fileOf(int id) {
  return loading::getXmlFile(fmt::format(fmt::runtime(Definition::kFile), id));
}

// Returns null if the file describes another definition.
template <class Definition>
base::Ref<Definition> readDefinition(int id, const platform::Xml& xml) {
  auto definition = base::make<Definition>();
  definition->read(xml);
  if (definition->id() == id) return definition;
  base::log("{}: wrong ID {} in the file", fileOf<Definition>(id), definition->id());
  return nullptr;
}

template <class Definition>
concept NeedsOtherFiles = requires(Definition definition) { definition.resolve([](bool) {}); };

// Reads a definition immediately, which takes about 0.05 ms. Returns null if its file is missing or invalid.
template <class Definition>
  requires(!NeedsOtherFiles<Definition>)
base::Ref<Definition> readNow(int id) {
  std::string file = fileOf<Definition>(id), error = "no such file";
  auto bytes = platform::Files::read(platform::Files::Place::Installation, file);
  auto xml = bytes ? platform::Xml::parse(platform::decodeText(*bytes), &error) : std::nullopt;
  if (xml) return readDefinition<Definition>(id, *xml);
  base::log("cannot load {}: {}", file, error);
  return nullptr;
}

template <class Definition>
void loadFromFile(int id, std::function<void(base::Ref<Definition>)> done) {
  loading::load(
      base::Scope::program(), fileOf<Definition>(id), loading::Kind::Xml,
      [id, done = std::move(done)](const loading::Content& content) {
        auto definition = content.good ? readDefinition<Definition>(id, content.xml) : nullptr;
        if constexpr (NeedsOtherFiles<Definition>) {
          if (definition)
            return definition->resolve(
                [definition, done](bool isComplete) { done(isComplete ? definition : nullptr); });
        }
        done(definition);
      });
}

template <class Definition>
class Definitions : public loading::DataMainBase<base::Ref<Definition>> {
  using Base = loading::DataMainBase<base::Ref<Definition>>;

 public:
  using Callback = std::function<void(Definition*)>;

  static Definitions& instance() {
    static Definitions all;
    return all;
  }

  void getSingleData(const base::Life& life, int id, Callback callback) {
    Base::getSingleData(life, std::uint32_t(id), [callback = std::move(callback)](const base::Ref<Definition>* found) {
      callback(found ? found->get() : nullptr);
    });
  }
  // Returns null if the definition hasn't been loaded.
  base::Ref<Definition> loaded(int id) { return Base::loaded(std::uint32_t(id)).value_or(nullptr); }

 private:
  // The cache has no size limit, so that what was loaded for a battle or a screen stays available through `loaded`.
  Definitions() : Base(std::numeric_limits<int>::max()) {}
  void loadSingleData(std::uint32_t id, typename Base::Done done) override {
    loadFromFile<Definition>(int(id), [done = std::move(done)](base::Ref<Definition> definition) {
      done(definition ? std::optional(definition) : std::nullopt);
    });
  }
};

}  // namespace tables
