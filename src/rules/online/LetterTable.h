#pragma once
// The table of letters that the operator writes (content/data/letters.tsv), as the service reads it and the packer
// checks it: id, kind, to, attachment, then "topic en" and "message en", and the like for each language.
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace online {

struct LetterTable {
  enum Kind { News, Notice, Mail };
  struct Words {
    std::string topic, message;
    bool operator==(const Words&) const = default;
  };
  struct Letter {
    int id;
    Kind kind;
    std::string to;          // an account's name, "all", or "week 2": all who play in their second week or later
    std::string attachment;  // JSON, or ""
    std::map<std::string, Words, std::less<>> words;  // by language
    bool operator==(const Letter&) const = default;
  };
  struct Mistake {
    int line;  // from 1
    std::string what;
  };

  // A row with a mistake is left out. Each has words in these languages, at least, and brings none but these items;
  // without any, their numbers aren't checked.
  LetterTable(std::string_view file, const std::vector<std::string>& languages, const std::set<int>& items = {});
  static std::set<int> numbersIn(std::string_view items);  // of all in content/data/items.tsv

  std::vector<Letter> letters;  // newest first
  std::vector<Mistake> errors;
};

}  // namespace online
