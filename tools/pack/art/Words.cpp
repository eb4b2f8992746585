#include "pack/art/Words.h"

#include <sstream>
#include <vector>

namespace pack {
namespace {

std::vector<std::vector<std::string>> rows(const fs::path& file) {
  std::vector<std::vector<std::string>> rows;
  std::istringstream text(readText(file));
  std::string line;
  std::getline(text, line);  // header
  while (std::getline(text, line)) {
    auto& cells = rows.emplace_back();
    for (std::size_t from = 0; from <= line.size();) {
      std::size_t end = std::min(line.find('\t', from), line.size());
      cells.push_back(line.substr(from, end - from));
      from = end + 1;
    }
  }
  return rows;
}

}  // namespace

Words::Words(const fs::path& texts) {
  auto keep = [&](const std::string& key, const std::vector<std::string>& row, std::size_t first) {
    for (std::size_t i = 0; i < 3 && first + i < row.size(); ++i) texts_[{key, kLanguages[i]}] = row[first + i];
  };
  for (const char* file : {"texts.tsv", "words.tsv"})
    for (auto& row : rows(texts / file)) keep(row[0], row, 1);
  for (auto& row : rows(texts / "names.tsv"))
    if (row.size() > 3) keep(row[0] + " " + row[1] + " " + row[2], row, 3);
  for (auto& row : rows(texts / "arrays.tsv"))
    for (std::size_t i = 2; i < row.size(); ++i)
      texts_[{i == 2 ? row[0] : row[0] + "/" + std::to_string(i - 1), row[1]}] = row[i];
}

const std::string* Words::find(const std::string& key, const std::string& language) const {
  auto found = texts_.find({key, language});
  return found == texts_.end() ? nullptr : &found->second;
}

}  // namespace pack
