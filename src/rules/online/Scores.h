#pragma once
// The player's scores on their way to the service's boards. The newest of each board and week waits until the service
// has it.
#include <functional>
#include <map>
#include <set>

#include "rules/online/Client.h"
#include "rules/online/Silence.h"
#include "rules/online/Waiting.h"

namespace online {

class Scores {
 public:
  using Callback = std::function<void(int code)>;

  Scores(Client& client, Waiting& waiting, Silence& silence) : client_(client), waiting_(waiting), silence_(silence) {}
  void clear() { scope_.end(); }  // no answer counts any more

  void recall();  // those of an earlier life of the program
  void add(int board, int first, int second);
  bool isEmpty() const { return scores_.empty(); }
  void makeDue();                      // all that wait
  bool uploadNext(Callback callback);  // false: none is due
  void uploadAll(const std::function<Callback()>& each);

 private:
  // A score board and a week. A player who had no line over Sunday has a score waiting for each of the two weeks.
  using Place = std::pair<int, int>;
  struct Score {
    int first, second;
    std::int64_t time;  // s, when it was won
    int refusals = 0;
  };
  void keep();
  void upload(Place place, Callback callback);
  void refused(Place place);

  Client& client_;
  Waiting& waiting_;
  Silence& silence_;
  std::map<Place, Score> scores_;
  std::set<Place> due_;
  base::Scope scope_;
};

}  // namespace online
