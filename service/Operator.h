#pragma once
// The operator's commands for the data, see `velbrook-service --help`. Except for `restoreData`, they also work while
// the service is running.
#include <cstdint>
#include <filesystem>
#include <string>

namespace service {

// Only one process can have this lock: a running service, or `restoreData`. If another process has it, the constructor
// throws an exception, whose text contains the port that the other process has passed to `writePort`.
class DataLock {
 public:
  explicit DataLock(const std::filesystem::path& data);
  ~DataLock();
  DataLock(const DataLock&) = delete;
  void writePort(std::uint16_t port);

 private:
  int lock_;
};

// Makes a consistent copy of the data, even while the service is running.
void copyData(const std::filesystem::path& data, const std::filesystem::path& copy);

// Makes a backup: a new folder in `backups`, which is named after the time in UTC, with a copy of the data, the folder
// `settings` and the key of the games. To make room, it first deletes old backups: with the new one, those of the last
// 14 days that have any are kept. If the backup fails, for example because the disk is full, no part of it remains.
void backUp(
    const std::filesystem::path& data, const std::filesystem::path& settings, const std::filesystem::path& backups);

// Replaces the data with a copy, while no service is running. The old file is kept with ".before" at the end of its
// name, or ".before2" if that exists, and so on. All players have to log in again.
void restoreData(const std::filesystem::path& copy, const std::filesystem::path& data);

// Creates the data of a new server from the newest backup, which also replaces the settings. Without any backup, the
// service begins without players. Does nothing if there is data already.
void createData(
    const std::filesystem::path& data, const std::filesystem::path& settings, const std::filesystem::path& backups);

// Describes the players who have this account name, or whose nickname begins with it: when they registered, what they
// own, their scores and their payments. `data` can also be a copy, to see what a player had at that time.
std::string describePlayers(const std::filesystem::path& data, const std::string& name);

// Sets a new password for a player who has forgotten the old one, and returns it. This ends the account's session.
std::string resetPassword(const std::filesystem::path& data, const std::string& name);

// If `isStruck` is true, the service removes this player's scores from all rankings within a minute, and ignores new
// ones. Otherwise, new scores count again.
void strike(const std::filesystem::path& data, const std::string& name, bool isStruck);

}  // namespace service
