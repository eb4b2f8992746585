#pragma once
// A table in content/: a text file with a row of headings, and cells separated by tabs.
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "pack/Package.h"
#include "pack/Scanner.h"

namespace pack {

class SourceTable {
 public:
  class Row {
   public:
    const std::string& operator[](std::string_view column) const;
    // Returns the number in a cell. It is an error if it isn't between the limits, both included.
    int number(std::string_view column, int least = 0, int most = kNoLimit) const;
    // Returns the text of a cell that must be a number, 0 or above, such as a price. Decimals are only valid with
    // `fractions`. The game would read any other text as 0 without an error.
    const std::string& numberText(std::string_view column, bool fractions = false) const;
    bool isNone(std::string_view column) const { return (*this)[column] == "-"; }

    const SourceTable* table;
    int line;
    std::vector<std::string> cells;
  };

  // Reads a table. Rows with an empty cell, with a wrong number of cells or with the ID of another row are reported and
  // skipped. With `lists`, rows may have any length.
  SourceTable(Package& package, const fs::path& file, bool lists = false);
  SourceTable(const SourceTable&) = delete;

  // Returns the row that begins with these cells, or null.
  const Row* find(std::string_view first, std::string_view second = {}) const;
  bool has(int id) const { return find(std::to_string(id)); }

  // Calls `work` for each row. If it throws, the error is reported for that row, and the other rows are still
  // processed.
  void forEach(const std::function<void(const Row&)>& work) const;

  const fs::path file;
  std::vector<Row> rows;

 private:
  Package& package_;
  std::vector<std::string> headings_;
};

}  // namespace pack
