#pragma once
// Uploads the player's scores to the rankings of the game service. For each ranking and week, the latest score is kept
// until the service has it.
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
  void clear() { scope_.end(); }  // replies that come later are ignored

  void recall();  // loads the scores that an earlier run of the program couldn't upload
  void add(int board, int first, int second);
  bool isEmpty() const { return scores_.empty(); }
  void makeDue();                      // lets `uploadNext` try all scores again
  bool uploadNext(Callback callback);  // returns false if there is nothing to upload
  void uploadAll(const std::function<Callback()>& each);

 private:
  // A ranking and a week. Players who are offline when a new week begins may have a score waiting for both weeks.
  using Place = std::pair<int, int>;
  struct Score {
    int first, second;
    std::int64_t time;  // when it was reached, in s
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
