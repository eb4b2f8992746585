#pragma once
// Definition files by id: read when first asked for, then shared by all who use them. Whoever asks is
// answered once, with nothing when there is no sound file; a cached definition comes inside the call.
//
// A definition has the pattern of its file's name, `id()`, and `read` for its root element. One that leads to
// further files also has `resolve`, which tells when these are there.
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
          base::log("{} holds number {}", file, definition->id());
          return done(nullptr);
        }
        if constexpr (requires { definition->resolve([](bool) {}); })
          definition->resolve([definition, done](bool whole) { done(whole ? definition : nullptr); });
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
  // A battle asks for them inside its turns, so none is ever dropped.
  Definitions() : Base(std::numeric_limits<int>::max()) {}
  void loadSingleData(std::uint32_t id, typename Base::Done done) override {
    loadFromFile<Definition>(int(id), [done = std::move(done)](base::Ref<Definition> definition) {
      done(definition ? std::optional(definition) : std::nullopt);
    });
  }
};

}  // namespace tables
