#pragma once
// Score boards: a pair of numbers for each player, by the first of which he ranks. Some begin anew each week, and show
// the last one, too.
#include "service/Call.h"
#include "service/Database.h"

namespace service {

class Boards {
 public:
  explicit Boards(Database& data) : data_(data) {}

  base::Value save(const Call& call);
  base::Value ranking(const Call& call);
  base::Value rankingOfUser(const Call& call);  // the page that holds him
  base::Value rankingOfUsers(const Call& call);

 private:
  struct Board {
    int key;
    std::int64_t week, before;  // those that the rows show; 0 for a board without weeks
    std::int64_t ranked;        // the one that they are ordered by
  };
  static Board board(const Call& call);
  base::Value page(const Board& board, int offset, int count);
  Database& data_;
};

}  // namespace service
