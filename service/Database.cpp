#include "service/Database.h"

#include <sqlite3.h>

#include <iterator>
#include <memory>
#include <stdexcept>
#include <utility>

#include "base/Log.h"
#include "platform/time/Clock.h"

namespace service {

using base::Value;

namespace {

// These steps create the tables, and also update those of older versions of the service. Each step runs once for each
// file, and "user_version" in the file is the number of steps that have run. To change the tables, add new steps at the
// end; never change an existing one. The first thirteen steps check what exists, since the oldest files have tables,
// but don't have that number.
constexpr const char* kSteps[] = {
    R"(create table if not exists account (id integer primary key autoincrement, name text not null unique
        collate nocase, password text not null, nickname text not null, email text not null, invite_code text not null
        unique, invited_by integer not null, welcomed integer not null default 0, thanked integer not null default 0,
        made integer not null, sign_ins integer not null default 0, token text not null default '',
        told integer not null default 0))",
    "create index if not exists invited on account (invited_by) where invited_by > 0",
    R"(create table if not exists record (account integer, key integer, value text not null, time integer not null,
        place integer not null, primary key (account, key)) without rowid)",
    R"(create table if not exists sign_in (account integer, year integer, month integer, day integer,
        primary key (account, year, month, day)) without rowid)",
    R"(create table if not exists score (board integer, week integer, account integer, first integer not null,
        second integer not null, primary key (board, week, account)) without rowid)",
    "create index if not exists ranking on score (board, week, first desc, account)",
    R"(create table if not exists letter_flag (letter integer, account integer, flag integer not null,
        primary key (account, letter)) without rowid)",
    R"(create table if not exists friend_letter (id integer primary key autoincrement, sender integer not null,
        receiver integer not null, message text not null, time integer not null))",
    "create index if not exists received on friend_letter (receiver, id)",
    R"(create table if not exists purchase (id text primary key, account integer not null, product text not null,
        time integer not null) without rowid)",
    R"(create table if not exists usage (id integer primary key autoincrement, type integer not null,
        sub_type integer not null, account integer not null, number integer not null, text text not null,
        time integer not null))",
    "create table if not exists device (account integer primary key, name text not null, since integer not null)",
    "create table if not exists word (account integer primary key, older text not null, newer text not null)",
    "drop index if exists ranking",
    "alter table account add column struck integer not null default 0",
    "create index struck on account (struck) where struck = 1",
    "alter table purchase add column device text not null default ''",  // the device that sent the order
    // The number of days on which the player has played. Accounts from before this step get 3, so that the friends who
    // invited these players get their awards.
    "alter table account add column days integer not null default 3",
    "alter table account add column last_day integer not null default 0",
    // The devices on which an account was used, each with the number of the last login there.
    R"(create table own_device (account integer, name text, last integer not null, primary key (account, name))
        without rowid)",
    "insert into own_device select account, name, since from device where name != ''",
    // "since" is the number of the first login after the newest revision was made. "upload" is the number of the last
    // upload that sent one of the two revisions, see `Profiles::updateRevision`.
    "alter table word add column since integer not null default 0",
    "alter table word add column upload integer not null default 0",
    "update word set since = ifnull((select since from device where device.account = word.account), 0)",
    "drop table device",
};
constexpr auto kCurrentVersion = std::int64_t(std::size(kSteps));

void bind(sqlite3_stmt* statement, int index, const Value& value) {
  if (value.isNone()) {
    sqlite3_bind_null(statement, index);
  } else if (value.isText()) {
    std::string text = value.text();
    sqlite3_bind_text64(statement, index, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
  } else {
    sqlite3_bind_int64(statement, index, value.integer());
  }
}

Value column(sqlite3_stmt* statement, int index) {
  switch (sqlite3_column_type(statement, index)) {
    case SQLITE_NULL:
      return {};
    case SQLITE_INTEGER:
      return sqlite3_column_int64(statement, index);
    default:
      const void* text = sqlite3_column_blob(statement, index);
      return std::string_view(static_cast<const char*>(text), std::size_t(sqlite3_column_bytes(statement, index)));
  }
}

}  // namespace

Database::Database(const std::filesystem::path& file, Use use) {
  try {
    open(file, use);
  } catch (const std::exception& error) {
    std::string message = file.string() + ": " + error.what();
    close();  // after an exception here, the destructor doesn't run
    throw std::runtime_error(message);
  }
}

void Database::open(const std::filesystem::path& file, Use use) {
  if (use == Own && file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
  int flags = SQLITE_OPEN_READWRITE | (use == Own ? SQLITE_OPEN_CREATE : 0);
  check(sqlite3_open_v2(file.c_str(), &file_, flags, nullptr));
  sqlite3_busy_timeout(file_, 5000);  // in ms: how long to wait while another process has locked the file
  if (use == Shared) return;
  // Saved data must survive even a power failure, since the service has already confirmed it to the players.
  run("pragma journal_mode = wal");
  run("pragma synchronous = full");
  run("pragma wal_autocheckpoint = 1000");
  updateTables();
}

bool Database::isCurrentVersion() { return row("pragma user_version").at(0).integer() >= kCurrentVersion; }

void Database::rejectNewerVersion() {
  if (row("pragma user_version").at(0).integer() > kCurrentVersion)
    throw std::runtime_error("the data is from a newer version of the service, which this one can't read");
}

void Database::updateTables() {
  rejectNewerVersion();
  for (std::int64_t last = row("pragma user_version").at(0).integer(); last < kCurrentVersion; ++last) {
    atomically([&] {
      run(kSteps[last]);
      run("pragma user_version = " + std::to_string(last + 1));
    });
    if (!commit()) throw std::runtime_error("the data can't be written");
  }
}

Database::~Database() { close(); }

void Database::close() {
  for (auto& [sql, statement] : statements_) sqlite3_finalize(statement);
  sqlite3_close(file_);
}

void Database::check(int code) const {
  if (code != SQLITE_OK && code != SQLITE_DONE && code != SQLITE_ROW)
    throw std::runtime_error(std::string("database: ") + sqlite3_errmsg(file_));
}

sqlite3_stmt* Database::statement(std::string_view sql) {
  auto found = statements_.find(sql);
  if (found != statements_.end()) return found->second;
  sqlite3_stmt* made = nullptr;
  const char* rest = nullptr;
  check(sqlite3_prepare_v3(file_, sql.data(), int(sql.size()), SQLITE_PREPARE_PERSISTENT, &made, &rest));
  if (sql.find_first_not_of(" \n", std::size_t(rest - sql.data())) != sql.npos) {
    sqlite3_finalize(made);
    throw std::invalid_argument("database: only one statement at a time: " + std::string(sql));
  }
  return statements_[std::string(sql)] = made;
}

void Database::each(
    std::string_view sql, const Values& values, const std::function<void(const base::Value& row)>& callback) {
  sqlite3_stmt* query = statement(sql);
  if (int(values.size()) != sqlite3_bind_parameter_count(query))
    throw std::invalid_argument("database: wrong number of values for: " + std::string(sql));
  // Also ends the query if `callback` throws an exception. Otherwise, the next call would continue it.
  const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_reset)> running(query, &sqlite3_reset);
  for (std::size_t i = 0; i < values.size(); ++i) bind(query, int(i) + 1, values[i]);
  int code;
  while ((code = sqlite3_step(query)) == SQLITE_ROW) {
    std::vector<Value> row;
    for (int index = 0; index < sqlite3_column_count(query); ++index) row.push_back(column(query, index));
    callback(Value::list(std::move(row)));
  }
  check(code);
}

Value Database::rows(std::string_view sql, const Values& values) {
  std::vector<Value> rows;
  each(sql, values, [&](const Value& row) { rows.push_back(row); });
  return Value::list(std::move(rows));
}

bool Database::isInTransaction() const { return !sqlite3_get_autocommit(file_); }

void Database::atomically(const std::function<void()>& change) {
  // "immediate" waits here if another process is writing. Without it, the first change after a query would fail
  // instead.
  if (!hasBegun_) run("begin immediate");
  hasBegun_ = true;
  // After some errors, for example on a full disk, SQLite itself ends the transaction and undoes all of its changes.
  if (!isInTransaction()) throw std::runtime_error("database: an earlier change has failed");
  run("savepoint change");
  try {
    change();
  } catch (...) {
    if (isInTransaction()) {
      run("rollback to change");
      run("release change");
    }
    throw;
  }
  run("release change");
}

void Database::touch() { run("pragma user_version = " + std::to_string(kCurrentVersion)); }

bool Database::commit() {
  if (!std::exchange(hasBegun_, false)) return true;
  try {
    run("commit");
    return true;
  } catch (const std::exception& error) {
    // In ms. Log this only once per minute, since it happens many times per second while the disk is full.
    constexpr double kLogInterval = 60000;
    double now = platform::Clock::now();
    if (!lossLoggedAt_ || now - *lossLoggedAt_ >= kLogInterval) {
      base::log("changes can't be saved: {}", error.what());
      lossLoggedAt_ = now;
    }
    if (isInTransaction()) run("rollback");
    return false;
  }
}

std::int64_t Database::lastRowId() const { return sqlite3_last_insert_rowid(file_); }
int Database::changedRows() const { return sqlite3_changes(file_); }

}  // namespace service
