#pragma once
// Reads records from XML attributes and from spreadsheet rows. Each type of record has a list of columns, which says
// into which member each attribute or cell is read. If an attribute is missing, or its text isn't valid for the member,
// the member becomes 0, false or empty, but a `TrueUnlessFalse` becomes true.
#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

#include "platform/data/Xml.h"
#include "rules/tables/Awards.h"

namespace tables {

template <class Record>
struct TrueUnlessFalse {  // a flag that is true unless the text is "false"; other flags are only true for "true"
  bool Record::* flag;
};

template <class Record>
struct Column {
  const char* name;
  std::variant<
      std::monostate, int Record::*, double Record::*, bool Record::*, std::string Record::*,
      std::vector<ItemPair> Record::*, std::int64_t Record::*, TrueUnlessFalse<Record>>
      field = {};  // no member: the column is ignored
};

void assign(int& field, const std::string& text);
void assign(double& field, const std::string& text);
void assign(bool& field, const std::string& text);
void assign(std::string& field, const std::string& text);
// Reads "id,count,id,count". An ID without a count is ignored.
void assign(std::vector<ItemPair>& field, const std::string& text);
// Reads a local date and time, and stores it as seconds since the epoch.
void assign(std::int64_t& field, const std::string& text);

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

// Assigns the first attribute to the first column, and so on. The names of the attributes don't matter.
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

// The cells of one row of a spreadsheet. Empty cells are left out, so the cells after them move to the left.
using Row = std::vector<std::string>;
using Rows = std::vector<Row>;

// The names of a sheet's columns, in the order in which `readRows` expects them. The packer writes the sheets in this
// order. Add new columns at the end, because older versions of the game also download some of the sheets.
using ColumnNames = std::vector<std::string>;

template <class Record, std::size_t count>
ColumnNames namesOf(const Column<Record> (&columns)[count]) {
  ColumnNames names;
  for (const Column<Record>& column : columns) names.emplace_back(column.name);
  return names;
}

// Returns null if there is no such entry.
template <class Record>
const Record* entryOf(const std::map<int, Record>& table, int key) {
  auto found = table.find(key);
  return found == table.end() ? nullptr : &found->second;
}

void logShortRow(const char* table, const Row& row);

// Rows with fewer than `minCells` cells are logged and skipped. If a row has fewer cells than there are columns, the
// remaining members keep their defaults.
template <class Record, std::size_t count>
std::vector<Record> readRows(
    const Rows& rows, const Column<Record> (&columns)[count], std::size_t minCells, const char* table) {
  std::vector<Record> records;
  for (const Row& row : rows) {
    if (row.size() < minCells) {
      logShortRow(table, row);
      continue;
    }
    Record& record = records.emplace_back();
    for (std::size_t i = 0; i < std::min(count, row.size()); ++i) assign(record, columns[i], row[i]);
  }
  return records;
}

}  // namespace tables
