#pragma once
// The service's SQLite database. `run` changes data; `row`, `rows` and `each` read it. Each write to the disk is slow,
// so changes are collected: `atomically` makes a change as a whole, and undoes all of it if it fails. `commit` then
// writes all changes since the last call to the disk.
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
  // The file ":memory:" is a database in memory, for tests. With `Own`, the file and its tables are created or updated
  // if necessary. With `Shared`, the tables stay as they are, since a running service may use the file.
  enum Use { Own, Shared };
  explicit Database(const std::filesystem::path& file, Use use = Own);
  ~Database();
  Database(const Database&) = delete;

  using Values = std::vector<base::Value>;  // values for the question marks in the SQL text
  void run(std::string_view sql, const Values& values = {}) { rows(sql, values); }
  // Returns the first row, or none.
  base::Value row(std::string_view sql, const Values& values = {}) { return rows(sql, values).at(0); }
  base::Value rows(std::string_view sql, const Values& values = {});  // a list of rows, which are lists of values
  void each(std::string_view sql, const Values& values, const std::function<void(const base::Value& row)>& callback);

  void atomically(const std::function<void()>& change);  // if `change` throws an exception, its changes are undone
  bool commit();                                         // returns false if that fails, and all these changes are lost
  void touch();  // changes no data, but makes the next `commit` write to the disk

  bool isCurrentVersion();  // whether the tables are those of this version of the service

  std::int64_t lastRowId() const;  // ID of the row that was added last
  int changedRows() const;         // how many rows the last `run` has changed

 private:
  void open(const std::filesystem::path& file, Use use);
  void close();
  void updateTables();  // updates the tables of a file from an older version
  sqlite3_stmt* statement(std::string_view sql);
  void check(int code) const;    // throws an exception if `code` is an error of SQLite
  bool isInTransaction() const;  // whether a transaction is open
  sqlite3* file_ = nullptr;
  bool hasBegun_ = false;
  std::optional<double> lossLoggedAt_;  // when the loss of changes was last logged, in ms
  std::map<std::string, sqlite3_stmt*, std::less<>> statements_;
};

}  // namespace service
