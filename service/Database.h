#pragma once
// SQLite in three words: `run` changes, `row` and `rows` read. Many small changes are made safe at once: `together`
// does one whole or not at all, `keep` makes all since the last time last.
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

struct sqlite3;
struct sqlite3_stmt;

namespace service {

class Database {
 public:
  // ":memory:" for one that is forgotten. `Visited` is left as it is: another process may have it.
  enum Use { Own, Visited };
  explicit Database(const std::filesystem::path& file, Use use = Own);
  ~Database();
  Database(const Database&) = delete;

  using Values = std::vector<base::Value>;  // of the question marks
  void run(std::string_view sql, const Values& values = {}) { rows(sql, values); }
  base::Value row(std::string_view sql, const Values& values = {}) { return rows(sql, values).at(0); }  // or none
  base::Value rows(std::string_view sql, const Values& values = {});  // a list of lists
  void each(std::string_view sql, const Values& values, const std::function<void(const base::Value& row)>& hear);

  void together(const std::function<void()>& change);  // an exception takes back what it has changed
  bool keep();                                         // false: all of it is gone
  void touch();                                        // changes nothing, and has to be written

  std::int64_t newest() const;  // id of the row added last
  int changed() const;          // rows, by the last `run`

 private:
  void grow();  // to the tables of today
  sqlite3_stmt* statement(std::string_view sql);
  void check(int code) const;  // raises an exception
  bool isOpen() const;         // a transaction
  sqlite3* file_ = nullptr;
  bool begun_ = false;
  std::map<std::string, sqlite3_stmt*, std::less<>> statements_;
};

}  // namespace service
