#pragma once
// Files as data: a record comes with its list of columns, which says where the text of each attribute or cell
// goes. A missing attribute, and what is no number, reads as 0, false or the empty text.
#include <algorithm>
#include <cstdint>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

#include "platform/data/Xml.h"
#include "rules/tables/Awards.h"

namespace tables {

template <class Record>
struct TrueUnlessFalse {  // other flags are true for "true" alone
  bool Record::* flag;
};

template <class Record>
struct Column {
  const char* name;
  std::variant<
      std::monostate, int Record::*, double Record::*, bool Record::*, std::string Record::*,
      std::vector<ItemPair> Record::*, std::int64_t Record::*, TrueUnlessFalse<Record>>
      field = {};  // none: the place is passed over
};

void assign(int& field, const std::string& text);
void assign(double& field, const std::string& text);
void assign(bool& field, const std::string& text);
void assign(std::string& field, const std::string& text);
void assign(
    std::vector<ItemPair>& field,
    const std::string& text);  // "id,count,id,count"; an id without count is dropped
void assign(std::int64_t& field,
            const std::string& text);  // a local date and time, as seconds since the epoch

template <class Record>
void assign(Record& record, const Column<Record>& column, const std::string& text) {
  std::visit(
      [&](auto field) {
        if constexpr (std::is_same_v<decltype(field), TrueUnlessFalse<Record>>)
          record.*field.flag = text != "false";
        else if constexpr (!std::is_same_v<decltype(field), std::monostate>)
          assign(record.*field, text);
      },
      column.field);
}

// The attributes of an element in their order, whatever their names.
template <class Record, std::size_t count>
void readInOrder(
    Record& record, const Column<Record> (&columns)[count], const std::vector<platform::Xml::Attribute>& attributes) {
  for (std::size_t i = 0; i < count; ++i)
    assign(record, columns[i], i < attributes.size() ? attributes[i].value : std::string());
}

template <class Record, std::size_t count>
void readByName(Record& record, const Column<Record> (&columns)[count], const platform::Xml& element) {
  for (const Column<Record>& column : columns) assign(record, column, element.attribute(column.name, ""));
}

// Spreadsheets. An empty cell takes no place in its row.
using Row = std::vector<std::string>;
using Rows = std::vector<Row>;

void logShortRow(const char* table, const Row& row);

// Rows of fewer than `least` cells are left out. A cell beyond the end of its row leaves the record's
// default.
template <class Record, std::size_t count>
std::vector<Record> readRows(
    const Rows& rows, const Column<Record> (&columns)[count], std::size_t least, const char* table) {
  std::vector<Record> records;
  for (const Row& row : rows) {
    if (row.size() < least) {
      logShortRow(table, row);
      continue;
    }
    Record& record = records.emplace_back();
    for (std::size_t i = 0; i < std::min(count, row.size()); ++i) assign(record, columns[i], row[i]);
  }
  return records;
}

}  // namespace tables
