#pragma once
// Uploads the player's scores to the rankings of the game service. For each ranking and week, the latest score is saved
// on this device until the service has accepted it, or has refused it six times.
#include <functional>
#include <map>
#include <set>

#include "rules/online/Client.h"
#include "rules/online/ConnectionMonitor.h"
#include "rules/online/PendingUploads.h"

namespace online {

class Scores {
 public:
  using Callback = std::function<void(int code)>;

  Scores(Client& client, PendingUploads& pending, ConnectionMonitor& connection)
      : client_(client), pending_(pending), connection_(connection) {}
  void clear() { scope_.end(); }  // replies that come later are ignored

  void load();  // loads the scores that are still waiting from an earlier login
  void add(int ranking, int first, int second);
  bool isEmpty() const { return scores_.empty(); }
  void makeAllDue();                   // lets `uploadNext` try all scores again
  bool uploadNext(Callback callback);  // returns false if there is nothing to upload
  void uploadAll(const std::function<Callback()>& makeCallback);

 private:
  // A ranking and a week. Players who are offline when a new week begins may have a score waiting for both weeks.
  using Key = std::pair<int, int>;
  struct Score {
    int first, second;
    std::int64_t time;  // when it was reached, in s
    int refusals = 0;
  };
  void savePending();
  void upload(Key key, Callback callback);
  void countRefusal(Key key);

  Client& client_;
  PendingUploads& pending_;
  ConnectionMonitor& connection_;
  std::map<Key, Score> scores_;
  std::set<Key> due_;
  base::Scope scope_;
};

}  // namespace online
