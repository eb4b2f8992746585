#include "pack/data/Guides.h"

#include <functional>

#include "pack/ContentError.h"
#include "pack/Scanner.h"
#include "pack/data/Texts.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

// Translates a line of a script: removes its comment, and replaces each key with the text that `textOf` returns.
std::string translated(
    const std::string& line, int number, const std::function<std::string(const std::string& key)>& textOf) {
  std::string result;
  for (std::size_t at = 0; at < line.size() && !line.substr(at).starts_with("//");) {
    if (line[at] != '"') {
      result += line[at++];
      continue;
    }
    const std::size_t end = line.find('"', at + 1);
    if (end == line.npos) throw ContentError(number, "a string without a closing quote");
    const std::string word = line.substr(at + 1, end - at - 1);
    at = end + 1;
    result += '"';
    for (char letter : word.starts_with("GUIDE_") ? textOf(word) : word) {
      if (letter == '"' || letter == '\\') result += '\\';
      result += letter;
    }
    result += '"';
  }
  result.erase(result.find_last_not_of(' ') + 1);
  return result;
}

// Reports texts that are too long for the dialog or its name plates, and texts that no script uses.
void checkLines(Package& package, const Texts& texts, const std::string& scripts) {
  constexpr int kMaxTextLength = 110, kMaxNameLength = 8;
  texts.lines.forEach([&](const SourceTable::Row& row) {
    const std::string& key = row.cells[0];
    const bool isName = !std::isdigit(static_cast<unsigned char>(key.back()));
    for (int language = 0; language < kLanguageCount; ++language)
      texts.checkLength(package, row, key, language, isName ? kMaxNameLength : kMaxTextLength);
    if (scripts.find('"' + key + '"') == scripts.npos)
      package.reportError(package.content / "guide/lines.tsv", row.line, "no script uses " + key);
  });
}

}  // namespace

void writeGuides(Package& package) {
  const Texts texts(package);
  std::string scripts;
  for (auto& entry : fs::directory_iterator(package.content / "guide")) {
    const std::string name = entry.path().stem().string();
    if (entry.path().extension() != ".txt" || !name.starts_with("guide_")) continue;
    const std::string text = platform::editedText(readText(entry.path()));
    scripts += text;
    const std::vector<std::string> lines = split(text, '\n');
    for (int language = 0; language < kLanguageCount; ++language)
      runAndReport(package, entry.path(), [&] {
        std::string script(kByteOrderMark);
        // Empty lines are kept, so that line numbers in the game's error messages are those of the source file.
        for (std::size_t i = 0; i < lines.size(); ++i)
          script += translated(
                        lines[i], int(i) + 1,
                        [&](const std::string& key) {
                          // Report a missing text and go on, to find all of them in one run.
                          std::string text;
                          runAndReport(package, entry.path(), [&] { text = texts.get(key, language, int(i) + 1); });
                          return text;
                        }) +
                    "\n";
        package.write(languageFolder(language) + "/script/guide/" + name + ".as.txt", script);
      });
  }
  if (!package.errors()) checkLines(package, texts, scripts);
}

}  // namespace pack
