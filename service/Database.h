#pragma once
// The service's SQLite database. `run` changes data; `row`, `rows` and `each` read it. Writing to the disk is slow, so
// many changes are written together: `atomically` makes a change as a whole, or not at all if it fails, and `commit`
// writes all changes since the last `commit` to the disk.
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
  // `Own` is for the service itself: creates or updates the file and its tables if necessary. `Shared` is for a file
  // that a running service may use: leaves its tables as they are. The file ":memory:" is a database in memory, for
  // tests.
  enum Use { Own, Shared };
  explicit Database(const std::filesystem::path& file, Use use = Own);
  ~Database();
  Database(const Database&) = delete;

  // The SQL text is a single statement. `values` has one value for each of its parameters. A numbered parameter such as
  // `?1` can appear several times.
  using Values = std::vector<base::Value>;
  void run(std::string_view sql, const Values& values = {}) { rows(sql, values); }
  // Returns the first row, or none.
  base::Value row(std::string_view sql, const Values& values = {}) { return rows(sql, values).at(0); }
  base::Value rows(std::string_view sql, const Values& values = {});  // a list of rows, which are lists of values
  void each(std::string_view sql, const Values& values, const std::function<void(const base::Value& row)>& callback);

  void atomically(const std::function<void()>& change);  // if `change` throws an exception, its changes are undone
  bool commit();                                         // returns false if that fails; all these changes are then lost
  void touch();  // changes no data, but makes the next `commit` write to the disk

  bool isCurrentVersion();    // whether the tables are those of this version of the service, or of a newer one
  void rejectNewerVersion();  // throws an exception if the tables are those of a newer version

  std::int64_t lastRowId() const;  // ID of the row that was added last
  int changedRows() const;         // how many rows the last `run` has changed

 private:
  void open(const std::filesystem::path& file, Use use);
  void close();
  void updateTables();  // creates the tables, or updates those of an older version
  sqlite3_stmt* statement(std::string_view sql);
  void check(int code) const;  // throws an exception if `code` is an error of SQLite
  bool isInTransaction() const;
  sqlite3* file_ = nullptr;
  bool hasBegun_ = false;               // whether `atomically` has begun a transaction since the last `commit`
  std::optional<double> lossLoggedAt_;  // when the loss of changes was last logged, in ms
  std::map<std::string, sqlite3_stmt*, std::less<>> statements_;
};

}  // namespace service
