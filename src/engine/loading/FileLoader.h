#pragma once
// Reads one file and decodes it beside the main thread. The file is looked for in the packages in memory, then in the
// application's storage when asked for, then at the path itself: of the installation or of the web. Answers exactly
// once, in a later turn.
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"
#include "platform/data/AtlasFile.h"
#include "platform/data/Picture.h"

namespace loading {

constexpr double kPatience = 10000;  // ms; a server that says nothing for so long has failed

enum class Kind {
  Bytes,    // as they are: skeletons, sounds
  Picture,  // pixels of a texture
  Xml,
  Text,   // UTF-8
  Table,  // rows of an XML spreadsheet
  SecretXml,
  SecretTable,  // the same, squeezed and enciphered under the game key
  Display,      // a picture, or else the bytes of a movie
};
// By the first of these texts that stands anywhere in the path: ".atf"; ".xml", ".pex", ".fnt"; ".json"; ".md5",
// ".txt"; anything else is display content.
Kind kindOf(std::string_view path);

struct Content {
  bool good = false;
  std::string error;
  base::Bytes bytes;
  std::string text;
  platform::Xml xml;
  std::shared_ptr<const platform::AtlasFile> atlas;  // what an XML says of one
  std::vector<std::vector<std::string>> rows;        // texts of the cells; an empty cell takes no place
  std::shared_ptr<const platform::Picture> picture;
};

class FileLoader : public base::Object {
 public:
  using Done = std::function<void(const Content&)>;
  FileLoader(const base::Life& life, std::string path, Kind kind, Done done);
  void onCreate() override;
  void clear() override { done_ = nullptr; }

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

// A list of files, each by its kind, all at once. Answers when the last has ended; results stand in the order of the
// paths, and those that failed say so.
class SeriesLoader : public base::Object {
 public:
  using Done = std::function<void(std::vector<Content>&)>;
  SeriesLoader(const base::Life& life, std::vector<std::string> paths, Done done);
  void onCreate() override;
  void clear() override { done_ = nullptr; }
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
