#include "pack/data/Guides.h"

#include "pack/Mistake.h"
#include "pack/Scanner.h"
#include "pack/data/Texts.h"

namespace pack {
namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

// A line of a script in a language: keys become their texts, a comment goes.
std::string translated(const std::string& line, const Texts& texts, int language, int number) {
  std::string result;
  for (std::size_t at = 0; at < line.size() && !line.substr(at).starts_with("//");) {
    if (line[at] != '"') {
      result += line[at++];
      continue;
    }
    const std::size_t end = line.find('"', at + 1);
    if (end == line.npos) throw Mistake(number, "a string without its end");
    const std::string word = line.substr(at + 1, end - at - 1);
    at = end + 1;
    result += '"';
    for (char letter : word.starts_with("GUIDE_") ? texts.get(word, language, number) : word) {
      if (letter == '"' || letter == '\\') result += '\\';
      result += letter;
    }
    result += '"';
  }
  result.erase(result.find_last_not_of(' ') + 1);
  return result;
}

}  // namespace

void writeGuides(Package& package) {
  const Texts texts(package);
  for (auto& entry : fs::directory_iterator(package.content / "guide")) {
    const std::string name = entry.path().stem().string();
    if (entry.path().extension() != ".txt" || !name.starts_with("guide_")) continue;
    const std::vector<std::string> lines = split(readText(entry.path()), '\n');
    for (int language = 0; language < kLanguageCount; ++language)
      checked(package, entry.path(), [&] {
        std::string script(kByteOrderMark);
        for (std::size_t i = 0; i < lines.size(); ++i)
          if (const std::string line = translated(lines[i], texts, language, int(i) + 1); !line.empty())
            script += line + "\n";
        package.write(languageFolder(language) + "/script/guide/" + name + ".as.txt", script);
      });
  }
}

}  // namespace pack
