#pragma once
// A ranking that the player reads page by page: of all players or of friends. Some rankings start anew each week, and
// can also list last week's scores. A new request replaces one that is still running. If another page can't be loaded,
// the current one stays.
//
//   Ranking ranking(Ranking::kVersusTotal, 6, &online::Client::getInstance());
//   ranking.changed = [&] { for (const auto& entry : ranking.entries()) … };
//   ranking.showEverybody();
#include <vector>

#include "rules/online/Client.h"
#include "rules/profile/Networks.h"

namespace challenge {

struct OnlineScoreObject {
  std::string userID, accountName, nickName, picture;  // `picture` is a URL, or empty
  // `duration` depends on the ranking: it is a time in ms, a number of battles, or a challenge level, counted from 0.
  int score = 0, duration = 0;
  int lastWeekScore = 0;
  bool isOwn = false;
};

// The player's friends on one social network.
struct Friends {
  struct Person {
    std::string account, name, picture;
  };
  profile::Network network = profile::SNS_LOCAL;
  std::string picture = {};  // the player's own
  // Requests the friends. `all` is null if the request fails. While the player isn't logged in to the network, `list`
  // is empty.
  std::function<void(std::function<void(const std::vector<Person>* all)> callback)> list;
};

class Ranking {
 public:
  enum Id { kOldChallenges = 0, kVersusTotal = 20000, kVersusLastWeek = 20001, kChallenges = 30000 };
  using Entries = std::vector<OnlineScoreObject>;

  // `client` is null if the player isn't logged in. The ranking then lists only the player's own score.
  Ranking(int id, int perPage, base::Ref<online::Client> client);

  // These functions choose whose scores are listed, and for which week.
  void showEverybody();               // begins with the page that has the player's own score, if there is one
  void showFriends(Friends friends);  // begins with the first page
  void showWeek(bool last);           // the scores of last week, or of this week
  void turnTo(int page);
  void clear() { request_.end(); }  // ignores replies that are still to come

  bool isOnline() const { return bool(client_); }
  bool isWaiting() const { return waiting_; }
  bool isEmpty() const { return !waiting_ && entries_.empty(); }
  bool hasFailed() const { return failed_; }
  bool isLastWeek() const { return lastWeek_; }
  // The friends' network, or `SNS_LOCAL` if all players are listed.
  profile::Network network() const { return friends_ ? friends_->network : profile::SNS_LOCAL; }
  int page() const { return page_; }
  int nextPage() const { return nextPage_; }  // the page that is being loaded; otherwise, the same as `page`
  int lastPage() const { return std::max(0, total_ - 1) / perPage_; }
  int perPage() const { return perPage_; }
  Entries entries() const;  // of the current page

  std::function<void()> changed = [] {};  // called after each change, including the start of a request
  // Called with true when the friends' scores have arrived, and with false when any request has failed.
  std::function<void(bool good)> callback = {};

 private:
  struct Row;
  static const Row kRows[];
  void requestPage(int page);
  void requestAllPlayers(int page);
  void requestFriendsScores(const std::vector<Friends::Person>& friends);
  void handlePage(const base::Value& reply, int page);
  void handleFriendsScores(const base::Value& reply, std::vector<Friends::Person> friends);
  void showOwnAlone();
  void fail();
  void show(int page);
  base::Handler<int, const base::Value&> replyHandler(std::function<void(const base::Value& reply)> good);
  int key() const;
  int index() const;
  OnlineScoreObject entryOf(const base::Value& row) const;
  OnlineScoreObject own() const;

  const Row& row_;
  const int id_, perPage_;
  const base::Ref<online::Client> client_;
  std::optional<Friends> friends_;
  // The friends' scores that have been loaded, by network and by `lastWeek_`.
  std::map<std::pair<profile::Network, bool>, Entries> friendsEntries_;
  Entries entries_;  // in a ranking of friends: all of them; otherwise: those of the current page
  // `isOwnPageFound_`: the first reply has arrived. It had the page with the player's own score, if there is one. From
  // then on, pages are requested by their number.
  bool lastWeek_ = false, waiting_ = false, failed_ = false, isOwnPageFound_ = false;
  int page_ = 0, nextPage_ = 0, total_ = 0;
  base::Scope request_;
};

}  // namespace challenge
