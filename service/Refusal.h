#pragma once
// The messages that players read if the service refuses a request.
#include <algorithm>
#include <array>
#include <string_view>

#include "engine/texts/Languages.h"

namespace service {

// Throw this to refuse a request. It contains a message for the player in each language, or one keyword for the game.
struct Refusal {
  explicit constexpr Refusal(std::string_view keyword) { texts.fill(keyword); }

  std::array<std::string_view, texts::kLanguageCount> texts = {};
  std::string_view key = {};  // the key of the message, which tells the game the reason
};

// The text of the table content/texts/answers.tsv, which the build includes in the program.
inline constexpr std::string_view kAnswers =
#include "answers.inc"
    ;

constexpr std::string_view cell(std::string_view row, std::size_t index) {
  while (index--) row.remove_prefix(std::min(row.find('\t'), row.size() - 1) + 1);
  return row.substr(0, row.find('\t'));
}

// Returns the messages with this key. An unknown key doesn't compile.
consteval Refusal refusal(std::string_view key) {
  std::string_view headings = kAnswers.substr(0, kAnswers.find('\n')), row, rest = kAnswers;
  while (cell(row, 0) != key) {
    if (rest.empty()) throw "content/texts/answers.tsv has no such row";
    row = rest.substr(0, rest.find('\n'));
    rest.remove_prefix(row.size() + 1);
  }
  Refusal all(cell(row, 1));  // English, for languages without a text
  all.key = cell(row, 0);
  for (std::size_t index = 1; !cell(headings, index).empty(); ++index)
    if (int language = texts::languageIndex(cell(headings, index)); language >= 0)
      if (std::string_view text = cell(row, index); !text.empty() && text != "-")
        all.texts[std::size_t(language)] = text;
  return all;
}

}  // namespace service
