#pragma once
// SQLite in three words: `run` changes, `row` and `rows` read. Many small changes are made safe at once: `together`
// does one whole or not at all, `keep` makes all since the last time last.
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

struct sqlite3;
struct sqlite3_stmt;

namespace service {

class Database {
 public:
  // The file ":memory:" makes a database that is forgotten at the end. A `Visited` file keeps its tables as they are,
  // since another process may have it open.
  enum Use { Own, Visited };
  explicit Database(const std::filesystem::path& file, Use use = Own);
  ~Database();
  Database(const Database&) = delete;

  using Values = std::vector<base::Value>;  // the values for the question marks in the SQL
  void run(std::string_view sql, const Values& values = {}) { rows(sql, values); }
  // The first row, or none.
  base::Value row(std::string_view sql, const Values& values = {}) { return rows(sql, values).at(0); }
  base::Value rows(std::string_view sql, const Values& values = {});  // a list of lists
  void each(std::string_view sql, const Values& values, const std::function<void(const base::Value& row)>& hear);

  void together(const std::function<void()>& change);  // an exception takes back what it has changed
  bool keep();                                         // false: all of it is gone
  void touch();                                        // changes no data, but makes the next `keep` write to the disk

  bool isOfToday();  // not from before an update of the service

  std::int64_t newest() const;  // id of the row added last
  int changed() const;          // how many rows the last `run` has changed

 private:
  void open(const std::filesystem::path& file, Use use);
  void close();
  void grow();  // brings an older file up to the tables of today
  sqlite3_stmt* statement(std::string_view sql);
  void check(int code) const;  // raises an exception
  bool isOpen() const;         // whether a transaction is open
  sqlite3* file_ = nullptr;
  bool begun_ = false;
  std::optional<double> lost_;  // when the log was last told that changes are lost, in ms
  std::map<std::string, sqlite3_stmt*, std::less<>> statements_;
};

}  // namespace service
