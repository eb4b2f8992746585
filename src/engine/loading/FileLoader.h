#pragma once
// Loads files and decodes them on a worker thread. A path is a web address, a file of the installation, or a file in a
// package in memory (see `ZipPackageManager`). `done` is called once, unless `life` ends before that, and never before
// `load` has returned.
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"
#include "platform/data/AtlasFile.h"
#include "platform/data/Picture.h"

namespace loading {

constexpr double kServerTimeoutMs = 10000;  // a request fails if the server sends no data for this long

enum class Kind {
  Bytes,    // not decoded, such as skeletons and sounds
  Picture,  // decoded to pixels
  Xml,
  Text,            // UTF-8 or, with a byte-order mark, UTF-16
  Table,           // rows of a spreadsheet in XML
  EncryptedXml,    // `Xml`, compressed and encrypted with the game key
  EncryptedTable,  // `Table`, compressed and encrypted with the game key
  Display,         // decoded to pixels if it is an image; otherwise the bytes, such as of a movie
};
// Derives the kind from the file extension. Other text, such as the query of a web address, can follow the extension.
Kind kindOf(std::string_view path);

struct Content {
  bool good = false;
  std::string error;
  base::Bytes bytes;
  std::string text;
  platform::Xml xml;
  std::shared_ptr<const platform::AtlasFile> atlas;  // set if the XML describes an atlas
  std::vector<std::vector<std::string>> rows;        // texts of the cells, without empty cells
  std::shared_ptr<const platform::Picture> picture;
};

class FileLoader : public base::Object {
 public:
  using Done = std::function<void(const Content&)>;
  FileLoader(const base::Life& life, std::string path, Kind kind, Done done);
  void onCreate() override;

  const std::string& path() const { return path_; }

 private:
  void decode(std::function<base::Bytes(Content&)> read);
  void finish(Content& content);

  base::Life life_;
  std::string path_;
  Kind kind_;
  Done done_;
};

inline base::Ref<FileLoader> load(const base::Life& life, std::string path, Kind kind, FileLoader::Done done) {
  return base::make<FileLoader>(life, std::move(path), kind, std::move(done));
}

// Loads several files in parallel, each with the kind that `kindOf` returns for it. `done` receives the results in the
// order of the paths, once all loads have ended; those that failed have `good == false`.
class SeriesLoader : public base::Object {
 public:
  using Done = std::function<void(std::vector<Content>&)>;
  SeriesLoader(const base::Life& life, std::vector<std::string> paths, Done done);
  void onCreate() override;
  const std::vector<std::string>& getUrls() const { return paths_; }

 private:
  base::Life life_;
  std::vector<std::string> paths_;
  Done done_;
  std::vector<Content> results_;
};

inline base::Ref<SeriesLoader> loadSeries(
    const base::Life& life, std::vector<std::string> paths, SeriesLoader::Done done) {
  return base::make<SeriesLoader>(life, std::move(paths), std::move(done));
}

}  // namespace loading
