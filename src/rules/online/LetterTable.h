#pragma once
// Reads a table with letters from the service's operator to the players, such as content/data/letters.tsv. Both the
// service and the packer use this, the packer only to find errors. The columns are "id", "kind", "to", "attachment",
// and then "topic en" and "message en", with two such columns for each language.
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
    // An account's name, "all", or for example "week 2", for players who are in their second week or later.
    std::string to;
    std::string attachment;                           // JSON, or ""
    std::map<std::string, Words, std::less<>> words;  // by language
    bool operator==(const Letter&) const = default;
  };
  struct Error {
    int line;  // counts from 1
    std::string message;
  };

  // Reads the text of a table. Rows with errors are left out, and described in `errors`. Each letter needs a text in
  // all `languages`. Attachments may only contain items whose numbers are in `items`; if `items` is empty, any number
  // is valid.
  LetterTable(std::string_view file, const std::vector<std::string>& languages, const std::set<int>& items = {});
  // Returns the numbers of all items from the text of items.tsv.
  static std::set<int> itemNumbers(std::string_view items);

  std::vector<Letter> letters;  // newest first
  std::vector<Error> errors;
};

}  // namespace online
