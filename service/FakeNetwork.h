#pragma once
// A fake social network for testing. Its users come from a file, and all of them are friends. It has pages for logging
// in, for posts and for messages, and understands the requests of every social network that the game supports. There
// are no passwords: never use it for real players.
#include <filesystem>
#include <map>
#include <optional>
#include <vector>

#include "service/Accounts.h"

namespace service {

class FakeNetwork {
 public:
  static constexpr std::string_view kPath = "/network";
  // `people` is a file with the users' names. `networkAddress` is the address of the server on which this network runs.
  // After a login or a message, the browser returns to the game, at the address `game`.
  FakeNetwork(const std::filesystem::path& people, const std::string& networkAddress, std::string game);

  struct Reply {
    std::string body = {}, type = "application/json";
    std::string next = {};  // if set, the browser is sent to this address instead
  };
  std::optional<Reply> ask(std::string_view path, const online::Fields& query);

  online::Fields settings() const;             // settings that make the game use this network
  Accounts::Networks accountNetworks() const;  // settings with which the game service checks access tokens

 private:
  struct Route;
  static const std::vector<Route> kRoutes;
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
  std::size_t findAsker(const Fields& query) const;  // returns `names_.size()` if the token is invalid
  std::size_t findPerson(const base::Value& idOrName) const;

  Reply game(const Fields& query);
  Reply post(const Fields& query);
  Reply pick(const Fields& query);
  Reply cache(const Fields& query);
  Reply request(const Fields& query);
  Reply requests(const Fields& query);
  Reply deleteRequest(const Fields& query);
  Reply relay(const Fields& query);  // handles requests that the game sends through a proxy
  Reply idForTime(const Fields& query);
  std::string friendsToPick(std::size_t asker) const;
  std::vector<std::size_t> picked(const Fields& query) const;
  base::Value lettersTo(std::size_t person) const;  // newest first
  Reply returnToGame(const Fields& query, const char* successField) const;

  std::vector<std::string> names_;
  std::string ownAddress_, gameAddress_;
  std::map<std::string, std::size_t> tokens_;  // the person who belongs to an access token or login code
  std::size_t browserUser_ = 0;                // the person who has logged in with the browser
  std::map<std::string, base::Value> cache_;
  struct Letter {
    std::size_t from, to;
    std::string text;
  };
  std::map<int, Letter> letters_;
  int lastLetter_ = 0;
};

}  // namespace service
