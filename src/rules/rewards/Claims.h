#pragma once
// Awards that a service gives only once, such as attachments of mails, or gifts from friends. The deal that gives the
// award also adds a note to the profile. The game reports the award to the service until the service confirms it, and
// then removes the note. So the player gets each award exactly once, even if the connection fails or the game crashes.
//
//   grant(awards, {.claim = mails.note("55")}, scope_, [](bool given) { if (given) mails.report("55"); });
#include <functional>
#include <string>
#include <vector>

#include "rules/online/Client.h"

namespace rewards {

class Claims {
 public:
  using Report = std::function<void(const std::string& id, online::Client::Callback answer)>;
  // `kind` is the beginning of each note, such as "mail 7" in "mail 7 55". `report` sends an id to the service, which
  // must also confirm ids that it already knows.
  Claims(std::string kind, Report report) : kind_(std::move(kind)), report_(std::move(report)) {}

  std::vector<std::string> unconfirmed() const;  // ids of awards that the service hasn't confirmed yet
  // The same, plus the ids that the service has confirmed since the profile was opened. A list of awards that the
  // service sent before its confirmation may still contain them.
  std::vector<std::string> taken() const;
  // Returns a function for `Terms::claim`. It notes the award, or makes the deal fail if the player already has it.
  std::function<void()> note(const std::string& id) const;
  void report(const std::string& id, std::function<void()> answered = [] {}) const;
  // Reports all awards that aren't confirmed yet, and then calls `answered`. While another device could still undo the
  // changes made here (see `PlayerDataOnline::hasUploadedProgress`), nothing is reported: the player would lose the
  // award, and the service would refuse to give it again.
  void reportAll(const base::Life& life, std::function<void()> answered) const;

 private:
  std::string kind_;
  Report report_;
};

}  // namespace rewards
