#pragma once
// A small social network, to try the game's side of one: people out of a file, a page to sign in, who they are, and a
// page to pick friends, which all others are. Who sees that first page can be anybody: it is not for real players.
#include <filesystem>
#include <map>
#include <optional>
#include <vector>

#include "rules/online/Wire.h"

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

  online::Fields settings() const;  // by which the game finds it
  std::string whose() const;        // the address that tells the game service whose an access token is

 private:
  struct Place;
  static const std::vector<Place> kPlaces;
  using Fields = online::Fields;
  Reply authorize(const Fields& query);
  Reply signIn(const Fields& query);
  Reply chosen(const Fields& query);
  Reply token(const Fields& query);
  Reply clear(const Fields& query);
  Reply me(const Fields& query);
  Reply people(const Fields& query);
  Reply face(const Fields& query);
  Reply pick(const Fields& query);
  Reply picked(const Fields& query);
  Reply cache(const Fields& query);
  base::Value person(std::size_t index) const;
  std::size_t whoAsks(const Fields& query) const;  // beyond the last: nobody

  std::vector<std::string> names_;
  std::string here_, game_;
  std::map<std::string, std::size_t> tokens_;  // codes, too
  std::map<std::string, base::Value> cache_;
};

}  // namespace service
