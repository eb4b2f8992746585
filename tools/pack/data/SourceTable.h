#pragma once
// A table of the sources: tab-separated text with a row of headings.
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "pack/Package.h"

namespace pack {

class SourceTable {
 public:
  class Row {
   public:
    const std::string& operator[](std::string_view column) const;
    int number(std::string_view column) const;
    // The cell, as it is written, of a column that says what something costs, gives or counts: a whole number from 0
    // on, or one with a dot where there are `fractions`. The game would read anything else as nothing.
    const std::string& amount(std::string_view column, bool fractions = false) const;
    bool none(std::string_view column) const { return (*this)[column] == "-"; }

    const SourceTable* table;
    int line;  // in the file
    std::vector<std::string> cells;
  };

  // Rows with an empty cell, with fewer or more cells than headings, or with the id of another are reported and left
  // out. A table with `lists` has rows of any length.
  SourceTable(Package& package, const fs::path& file, bool lists = false);
  SourceTable(const SourceTable&) = delete;

  // The row whose first cells are these, or none.
  const Row* find(std::string_view first, std::string_view second = {}) const;
  bool has(int id) const { return find(std::to_string(id)); }

  // Calls for each row; a mistake is reported against its line and the next row follows.
  void each(const std::function<void(const Row&)>& work) const;

  const fs::path file;
  std::vector<Row> rows;

 private:
  Package& package_;
  std::vector<std::string> headings_;
};

}  // namespace pack
