#pragma once
// Awards that the game service gives once: days of the calendar, attachments, thanks for friends. The deal that hands
// one over notes it, and the service is told until it knows. So neither a lost line nor a kill costs one or doubles it.
//
//   grant(awards, {.claim = mails.note("55")}, scope_, [](bool given) { if (given) mails.tell("55"); });
#include <functional>
#include <string>
#include <vector>

#include "rules/online/Client.h"

namespace rewards {

class Claims {
 public:
  using Report = std::function<void(const std::string& id, online::Client::Callback answer)>;
  // `kind`: what the notes begin with, "mail 7 55". The service says yes also to what it has already.
  Claims(std::string kind, Report report) : kind_(std::move(kind)), report_(std::move(report)) {}

  std::vector<std::string> noted() const;  // the ids of noted awards of which the service may not know yet
  // The noted awards, and those of which the service was told since the profile was opened: a list that it sent before
  // that may arrive only now.
  std::vector<std::string> taken() const;
  // The `claim` of a deal: the deal fails if the award has been noted before.
  std::function<void()> note(const std::string& id) const;
  void report(const std::string& id, std::function<void()> answered = [] {}) const;
  // Tells of all that are noted, but not before another device can't take back the award any more: then it could be had
  // again, and the service would deny it.
  void reportAll(const base::Life& life, std::function<void()> answered) const;

 private:
  std::string kind_;
  Report report_;
};

}  // namespace rewards
