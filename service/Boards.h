#pragma once
// Score boards: a pair of numbers for each player, by the first of which he ranks. Some begin anew each week, and show
// the last one, too. Places are counted in memory, so that a long list costs no more than a short one.
#include <ext/pb_ds/assoc_container.hpp>
#include <ext/pb_ds/tree_policy.hpp>

#include "service/Call.h"
#include "service/Database.h"

namespace service {

class Boards {
 public:
  explicit Boards(Database& data);
  void settled(bool kept);  // whether the changes of a turn are safe, or lost
  void eachMinute();  // forgets scores that no list shows any more, and those of players whom the operator has struck

  base::Value save(const Call& call);
  base::Value ranking(const Call& call);
  base::Value rankingOfUser(const Call& call);  // the page of the board on which the player stands
  base::Value rankingOfUsers(const Call& call);

 private:
  struct Board {
    int key;
    std::int64_t week, before;  // the two weeks whose scores a row shows; 0 for a board without weeks
    std::int64_t ranked;        // the week by whose scores the players are ranked
    std::int64_t highest;       // the score that nobody can exceed
    bool grows = false;         // with the battles that a player wins, which takes time
  };
  struct Place {  // the best score comes first; of equal scores, that of the older account
    std::int64_t score, account;
    bool operator<(const Place& other) const {
      return score != other.score ? score > other.score : account < other.account;
    }
  };
  using Places = __gnu_pbds::tree<
      Place, __gnu_pbds::null_type, std::less<Place>, __gnu_pbds::rb_tree_tag,
      __gnu_pbds::tree_order_statistics_node_update>;

  using Key = std::pair<int, std::int64_t>;  // board and week

  // Moves a player in the list that is kept in memory. Either place may be none.
  void move(Key key, std::optional<Place> from, std::optional<Place> to);
  static Board board(const Call& call);
  Places& placesOf(const Board& board) { return places_[{board.key, board.ranked}]; }
  std::optional<Place> placeOf(const Board& board, std::int64_t account);
  base::Value page(const Board& board, int offset, int count);
  base::Value rows(const Board& board, const base::Value& accounts);
  void forgetOldWeeks();
  void forgetStruck();

  Database& data_;
  std::map<Key, Places> places_;
  std::vector<std::function<void()>> undo_;  // what takes back moves that are not yet safe on disk
};

}  // namespace service
