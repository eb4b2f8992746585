#pragma once
// A score board page by page, as one player reads it: of everybody or of friends, of this week or the last. Only the
// answer to the newest question counts; a page that can't be had leaves the present one.
//
//   Ranking ranking(Ranking::kVersusTotal, 6, &online::Client::getInstance());
//   ranking.changed = [&] { for (const auto& entry : ranking.entries()) … };
//   ranking.showEverybody();
#include <vector>

#include "rules/online/Client.h"

namespace challenge {

struct OnlineScoreObject {
  std::string userID, accountName, nickName, picture;  // the address of a picture, or ""
  int score = 0, duration = 0;                         // the board's second number: ms, battles, or a level from 0
  int lastWeekScore = 0;
  bool isOwn = false;
};

// The player's friends on one social network.
struct Friends {
  struct Person {
    std::string account, name, picture;  // a friend without a name is listed only once he has a score
  };
  int network = -1;
  std::string picture = {};  // the player's own
  // Fetches the friends. There is no such function while the player isn't signed in there; it answers null when the
  // friends can't be had.
  std::function<void(std::function<void(const std::vector<Person>* all)> answer)> list;
};

class Ranking {
 public:
  enum Board { kOldChallenges = 0, kVersusTotal = 20000, kVersusLastWeek = 20001, kChallenges = 30000 };
  using Entries = std::vector<OnlineScoreObject>;

  // Without a client nobody is signed in, and the list holds only the player's own score.
  Ranking(int board, int perPage, base::Ref<online::Client> client);

  // These choose whose scores are listed, and of which week.
  void showEverybody();               // opens at the player's own page, or else at the first
  void showFriends(Friends friends);  // opens at the first page
  void showWeek(bool last);           // keeps the page
  void startWeek();                   // reads all anew, when one has begun
  void turnTo(int page);
  void clear() { request_.end(); }  // no answer counts any more

  bool isOnline() const { return bool(client_); }
  bool isWaiting() const { return waiting_; }
  bool isEmpty() const { return !waiting_ && entries_.empty(); }  // also after a failure
  bool hasFailed() const { return failed_; }                      // the last question had no answer
  bool isLastWeek() const { return lastWeek_; }
  int network() const { return friends_ ? friends_->network : -1; }  // -1: everybody
  int page() const { return page_; }
  int nextPage() const { return nextPage_; }  // the one that was asked for last, shown already or not
  int lastPage() const { return std::max(0, total_ - 1) / perPage_; }
  int perPage() const { return perPage_; }
  Entries entries() const;  // of this page

  std::function<void()> changed = [] {};  // called when anything here has changed, also when a request has begun
  // Called with true when friends' scores have come, and with false when a request has failed.
  std::function<void(bool good)> callback = {};

 private:
  struct Row;
  static const Row kRows[];
  void ask(int page);
  void askEverybody(int page);
  void askFriends(const std::vector<Friends::Person>& friends);
  void received(const base::Value& reply, int page);
  void receivedFriends(const base::Value& reply, std::vector<Friends::Person> friends);
  void showOwnAlone();
  void fail();
  void show(int page);
  base::Handler<int, const base::Value&> answer(std::function<void(const base::Value& reply)> good);
  int key() const;
  int index() const;
  OnlineScoreObject entryOf(const base::Value& row) const;
  OnlineScoreObject own() const;

  const Row& row_;
  const int board_, perPage_;
  const base::Ref<online::Client> client_;
  std::optional<Friends> friends_;
  // Friends' scores by network and week; each list is read once.
  std::map<std::pair<int, bool>, Entries> friendsEntries_;
  Entries entries_;                                                           // of all friends, or of this page
  bool lastWeek_ = false, waiting_ = false, failed_ = false, known_ = false;  // `known_`: the player's place was found
  int page_ = 0, nextPage_ = 0, total_ = 0;
  base::Scope request_;
};

}  // namespace challenge
