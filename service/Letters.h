#pragma once
// Letters to the players: news, notices and mail, which the operator writes into a table, and messages between friends.
#include <filesystem>

#include "rules/online/LetterTable.h"
#include "service/Call.h"
#include "service/Database.h"
#include "service/RateLimit.h"

namespace service {

class Letters {
 public:
  Letters(Database& data, std::filesystem::path table, std::size_t language);
  void eachMinute();

  // Returns the time, and whether there is a new notice for this player. Also counts the days on which they play.
  base::Value heartbeat(const Call& call);

  base::Value newsList(const Call& call) {
    return list(call, call.number("type", online::LetterTable::News, online::LetterTable::Notice));
  }
  base::Value mailList(const Call& call) { return list(call, online::LetterTable::Mail); }
  base::Value info(const Call& call);
  base::Value saveFlag(const Call& call);

  base::Value send(const Call& call);
  base::Value receive(const Call& call);
  base::Value remove(const Call& call);

 private:
  using Letter = online::LetterTable::Letter;
  void read();  // reads the operator's table, if it has changed
  base::Value list(const Call& call, int kind);
  std::vector<const Letter*> lettersOf(std::int64_t account) const;  // newest first
  const Letter& letterOf(const Call& call) const;
  bool markNotified(const Letter& notice, std::int64_t account);
  std::int64_t flagOf(const Letter& letter, std::int64_t account);
  using Words = online::LetterTable::Words;
  const std::string& translated(const Letter& letter, std::string Words::* part, const Call& call) const;
  base::Value describe(const Letter& letter, std::int64_t flag, const Call& call) const;

  Database& data_;
  std::filesystem::path table_;
  std::size_t language_;  // used for letters that don't exist in the player's language
  std::filesystem::file_time_type tableTime_ = {};
  std::vector<Letter> letters_;
  // Limits for messages to friends. An account can send 300 in one go, and an address 3,000. After that, both can send
  // five per minute. Without the limit for addresses, somebody with many accounts could fill the disk.
  RateLimit<std::int64_t> sent_{300, 300 / 3600.};
  RateLimit<std::string> sentFrom_{3000, 300 / 3600.};
};

}  // namespace service
