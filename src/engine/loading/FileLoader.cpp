/*
 * Finds the bytes of a file, decodes them by kind on a worker thread and hands over one `Content`.
 * `FileLoader::onCreate` picks the source, and all sources meet in `decode`, which runs the read
 * function, then `decodeContent`, and ends in `finish`. A text in `content.error` after reading
 * means failure and skips the decoding. `SeriesLoader` starts one loader for each path and
 * collects the results by index.
 */
#include "engine/loading/FileLoader.h"

#include "base/Join.h"
#include "base/Log.h"
#include "engine/core/GameKey.h"
#include "engine/core/XXTEA.h"
#include "engine/loading/ZipPackageManager.h"
#include "platform/data/Archive.h"
#include "platform/data/Text.h"
#include "platform/files/Background.h"
#include "platform/files/Files.h"
#include "platform/files/Request.h"

namespace loading {
namespace {

using platform::Files;

// Decrypts, inflates and then decodes the text, in this order. If either of the first two steps
// fails, there is no value.
std::optional<std::string> decryptText(const base::Bytes& bytes) {
  auto packed = core::XXTEA::decrypt(bytes, core::GameKey);
  auto plain = packed ? platform::inflateZlib(*packed) : std::nullopt;
  return plain ? std::optional(platform::decodeText(*plain)) : std::nullopt;
}

// Takes rows at any depth, but only those in the namespace of `document`. Empty texts are dropped
// and later ones move left: cells "a", "" and "c" become {"a", "c"}, so an index doesn't identify
// the column. A row without texts still adds an empty row.
std::vector<std::vector<std::string>> rowsOf(const platform::Xml& document) {
  std::vector<std::vector<std::string>> rows;
  std::string namespaceUri = document.namespaceUri();
  auto hasSameNamespace = [&](const platform::Xml& node) { return node.namespaceUri() == namespaceUri; };
  for (const platform::Xml& row : document.descendants("Row")) {
    if (!hasSameNamespace(row)) continue;
    auto& cells = rows.emplace_back();
    for (const platform::Xml& cell : row.children("Cell"))
      for (const platform::Xml& data : cell.children("Data"))
        if (std::string text = data.text(); !text.empty()) cells.push_back(std::move(text));
  }
  return rows;
}

// Runs on a worker thread.
void decodeContent(Kind kind, base::Bytes bytes, Content& content) {
  switch (kind) {
    case Kind::Bytes:
      content.bytes = std::move(bytes);
      content.good = true;
      break;
    case Kind::Text:
      content.text = platform::decodeText(bytes);
      content.good = true;
      break;
    case Kind::Xml:
    case Kind::Table:
    case Kind::EncryptedXml:
    case Kind::EncryptedTable: {
      bool isEncrypted = kind == Kind::EncryptedXml || kind == Kind::EncryptedTable;
      auto text = isEncrypted ? decryptText(bytes) : platform::decodeText(bytes);
      if (!text) content.error = "cannot be decrypted";
      auto xml = text ? platform::Xml::parse(*text, &content.error) : std::nullopt;
      content.good = xml.has_value();
      if (xml && (kind == Kind::Table || kind == Kind::EncryptedTable))
        content.rows = rowsOf(*xml);
      else if (xml)
        content.xml = *xml;
      // Only for plain `Xml`: with `EncryptedXml`, `atlas` stays unset.
      if (kind == Kind::Xml && xml) content.atlas = platform::AtlasFile::read(*xml);
      break;
    }
    case Kind::Picture:
    case Kind::Display:
      // Bytes that aren't an image are a failure for `Picture`, but for `Display` they are handed
      // on undecoded and count as good.
      if (auto picture = platform::decodePicture(bytes))
        content.picture = std::make_shared<const platform::Picture>(std::move(*picture));
      else if (kind == Kind::Picture)
        content.error = "not a readable image";
      else
        content.bytes = std::move(bytes);
      content.good = content.error.empty();
      break;
  }
}

}  // namespace

// Searches the whole path, case-sensitively, and the first entry of the table that occurs wins:
// "a.xml?v=2" gives `Xml`, while "a.png" matches none and gives `Display`. Table and encrypted
// kinds are never returned, so callers have to pass those to `load` themselves.
Kind kindOf(std::string_view path) {
  static constexpr std::pair<std::string_view, Kind> kinds[] = {
      {".atf", Kind::Picture}, {".xml", Kind::Xml},  {".pex", Kind::Xml}, {".fnt", Kind::Xml},
      {".json", Kind::Bytes},  {".md5", Kind::Text}, {".txt", Kind::Text}};
  for (auto& [text, kind] : kinds)
    if (path.find(text) != path.npos) return kind;
  return Kind::Display;
}

FileLoader::FileLoader(const base::Life& life, std::string path, Kind kind, Done done)
    : life_(life), path_(std::move(path)), kind_(kind), done_(std::move(done)) {}

void FileLoader::onCreate() {
  // A file in a package takes precedence over the other sources, even if the path is a web
  // address.
  if (auto packed = ZipPackageManager::getByteArray(path_)) {
    decode([bytes = std::move(*packed)](Content&) { return bytes; });
    return;
  }
  if (!platform::isWebAddress(path_)) {
    decode([path = path_](Content& content) {
      auto bytes = Files::read(Files::Place::Installation, path);
      if (!bytes) content.error = "no such file";
      return bytes.value_or(base::Bytes());
    });
    return;
  }
  base::Ref<FileLoader> self(this);
  auto handleResponse = [self](const platform::Response& response) {
    self->decode([response](Content& content) {
      content.error = response.error;
      return response.body;
    });
  };
  try {
    platform::Request::start(life_, path_, handleResponse, {.idleTimeout = kServerTimeoutMs});
  } catch (const std::exception& error) {  // the address comes from the configuration and may be invalid
    // Takes the same way as a failed response, so `done` still receives a `Content` with the error
    // and `good == false`.
    handleResponse({.error = error.what()});
  }
}

void FileLoader::decode(std::function<base::Bytes(Content&)> read) {
  auto content = std::make_shared<Content>();
  platform::inBackground(
      life_,
      [content, kind = kind_, read = std::move(read)] {
        base::Bytes bytes = read(*content);
        // If reading failed, decoding is skipped, so the body of a failed response isn't taken for
        // the file.
        if (content->error.empty()) decodeContent(kind, std::move(bytes), *content);
      },
      [self = base::Ref(this), content] { self->finish(*content); },
      [content] { return !content->picture || !platform::uploadPicture || platform::uploadPicture(content->picture); });
}

void FileLoader::finish(Content& content) {
  // Don't log the query of an address: it may contain tokens.
  if (!content.good) base::log("cannot load {}: {}", path_.substr(0, path_.find('?')), content.error);
  // Emptying `done_` first limits it to one call, and what it captured is released when this
  // function returns.
  if (Done done = std::exchange(done_, nullptr)) done(content);
}

SeriesLoader::SeriesLoader(const base::Life& life, std::vector<std::string> paths, Done done)
    : life_(life), paths_(std::move(paths)), done_(std::move(done)) {}

void SeriesLoader::onCreate() {
  // Sized before the loads start, so that each can write to its own slot in whatever order they
  // end.
  results_.resize(paths_.size());
  base::Ref<SeriesLoader> self(this);
  base::Join join(life_, "series", [self] {
    if (Done done = std::exchange(self->done_, nullptr)) done(self->results_);
  });
  for (std::size_t i = 0; i < paths_.size(); ++i)
    load(life_, paths_[i], kindOf(paths_[i]), [self, i, ended = join.part(paths_[i])](const Content& content) {
      // Store the result before reporting the end: the last report can complete the join, which
      // passes `results_` on.
      self->results_[i] = content;
      ended(content.good);
    });
  join.go();
}

}  // namespace loading
