#pragma once
// The rankings. A player's score consists of two numbers, and the rank depends on the first. Some rankings start anew
// each week, and also show the scores of the week before. The order of the players is kept in memory, so that finding a
// player's rank is fast even if there are many players.
#include <ext/pb_ds/assoc_container.hpp>
#include <ext/pb_ds/tree_policy.hpp>

#include "service/Call.h"
#include "service/Database.h"

namespace service {

class Rankings {
 public:
  explicit Rankings(Database& data);
  // Call this after each `Database::commit`. If that has failed, the changes since the last one are lost, so this also
  // undoes them in memory.
  void handleSaved(bool isSaved);
  // Deletes the scores of weeks that aren't shown any more, and of players that the operator has excluded.
  void eachMinute();

  base::Value save(const Call& call);
  base::Value pageAt(const Call& call);
  base::Value pageOfPlayer(const Call& call);  // the page that contains the player, or the first if none does
  base::Value listPlayers(const Call& call);

 private:
  using Key = std::pair<int, std::int64_t>;  // ranking and week
  struct Kind;
  struct Ranking {
    const Kind& kind;
    int key;
    std::int64_t week;        // its scores are shown, and those of the week before; 0 if the ranking isn't weekly
    std::int64_t rankedWeek;  // the one of these weeks whose scores determine the ranks
    Key ranked() const { return {key, rankedWeek}; }
  };
  struct Entry {  // sorts by score, the best first; if scores are equal, the older account comes first
    std::int64_t score, account;
    bool operator<(const Entry& other) const {
      return score != other.score ? score > other.score : account < other.account;
    }
  };
  using Order = __gnu_pbds::tree<
      Entry, __gnu_pbds::null_type, std::less<Entry>, __gnu_pbds::rb_tree_tag,
      __gnu_pbds::tree_order_statistics_node_update>;

  // Moves a player within the order in memory. `from` is none if this is the player's first score; `to` is none if the
  // player is removed.
  void move(Key key, std::optional<Entry> from, std::optional<Entry> to);
  static Ranking rankingOf(const Call& call);
  std::optional<Entry> entryOf(Key key, std::int64_t account);
  base::Value page(const Ranking& ranking, int offset, int count);
  base::Value rows(const Ranking& ranking, const base::Value& accounts);
  void removeOldWeeks();
  void removeStruck();

  Database& data_;
  std::map<Key, Order> orders_;
  std::vector<std::function<void()>> undo_;  // for each move that isn't on disk yet, a function that undoes it
};

}  // namespace service
