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

namespace tables {

template <class Definition>
void loadFromFile(int id, std::function<void(base::Ref<Definition>)> done) {
  std::string file = fmt::format(fmt::runtime(Definition::kFile), id);
  loading::load(
      base::Scope::program(), loading::getXmlFile(file), loading::Kind::Xml,
      [id, file, done = std::move(done)](const loading::Content& content) {
        if (!content.good) return done(nullptr);
        auto definition = base::make<Definition>();
        definition->read(content.xml);
        if (definition->id() != id) {
          base::log("{}: wrong ID {} in the file", file, definition->id());
          return done(nullptr);
        }
        if constexpr (requires { definition->resolve([](bool) {}); })
          definition->resolve([definition, done](bool isComplete) { done(isComplete ? definition : nullptr); });
        else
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

 private:
  // The cache has no size limit, because battles rely on it: they can't wait until a definition is loaded again.
  Definitions() : Base(std::numeric_limits<int>::max()) {}
  void loadSingleData(std::uint32_t id, typename Base::Done done) override {
    loadFromFile<Definition>(int(id), [done = std::move(done)](base::Ref<Definition> definition) {
      done(definition ? std::optional(definition) : std::nullopt);
    });
  }
};

}  // namespace tables
