#pragma once
// A small social network, to try the game's side of one: people out of a file, a page to sign in, who they are, and
// pages to post something and to write to friends, which all others are. It speaks like each of those that a computer
// can use. Whoever sees its first page can be anybody: it is not for real players.
#include <filesystem>
#include <map>
#include <optional>
#include <vector>

#include "service/Accounts.h"

namespace service {

class SmallNetwork {
 public:
  static constexpr std::string_view kPath = "/network";
  // `here`: the address under which it is found; `game`: where its pages lead back.
  SmallNetwork(const std::filesystem::path& people, const std::string& here, std::string game);

  struct Reply {
    std::string body = {}, type = "application/json";
    std::string next = {};  // another address instead
  };
  std::optional<Reply> ask(std::string_view path, const online::Fields& query);

  online::Fields settings() const;   // by which the game finds it
  Accounts::Networks whose() const;  // by which the game service knows whose an access token is

 private:
  struct Place;
  static const std::vector<Place> kPlaces;
  using Fields = online::Fields;
  Reply authorize(const Fields& query);
  Reply requestToken(const Fields& query);
  Reply signIn(const Fields& query);
  Reply token(const Fields& query);
  Reply clear(const Fields& query);

  Reply me(const Fields& query);
  Reply people(const Fields& query);
  Reply face(const Fields& query);
  base::Value person(std::size_t index) const;
  std::size_t whoAsks(const Fields& query) const;  // beyond the last: nobody
  std::size_t who(const base::Value& idOrName) const;

  Reply game(const Fields& query);
  Reply post(const Fields& query);
  Reply pick(const Fields& query);
  Reply cache(const Fields& query);
  Reply request(const Fields& query);
  Reply requests(const Fields& query);
  Reply deleteRequest(const Fields& query);
  Reply relay(const Fields& query);  // what the game's proxy would pass on
  Reply moment(const Fields& query);
  std::string friendsToPick(std::size_t asker) const;
  std::vector<std::size_t> picked(const Fields& query) const;
  base::Value lettersTo(std::size_t person) const;  // the newest first
  Reply back(const Fields& query, const char* proof) const;

  std::vector<std::string> names_;
  std::string here_, game_;
  std::map<std::string, std::size_t> tokens_;  // codes, too
  std::size_t browser_ = 0;                    // who has signed in there
  std::map<std::string, base::Value> cache_;
  struct Letter {
    std::size_t from, to;
    std::string text;
  };
  std::map<int, Letter> letters_;
  int newest_ = 0;
};

}  // namespace service
