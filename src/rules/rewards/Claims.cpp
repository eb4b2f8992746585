#include "rules/rewards/Claims.h"

#include <set>

#include "base/Join.h"
#include "rules/profile/Session.h"
#include "rules/profile/Statistics.h"

namespace rewards {

using online::Client;
using profile::Player, profile::Statistics;

// Kind and id of all awards that the service has confirmed since the profile was opened.
static profile::PerPlayer<std::set<std::pair<std::string, std::string>>> confirmed{{}};

std::vector<std::string> Claims::unconfirmed() const { return Statistics::claims(kind_); }

std::vector<std::string> Claims::taken() const {
  std::vector<std::string> all = unconfirmed();
  for (auto one = confirmed->lower_bound({kind_, ""}); one != confirmed->end() && one->first == kind_; ++one)
    all.push_back(one->second);
  return all;
}

std::function<void()> Claims::note(const std::string& id) const {
  return [kind = kind_, id] {
    if (confirmed->contains({kind, id})) return Player::refuse();
    Statistics::noteClaim(kind + ' ' + id);
  };
}

void Claims::report(const std::string& id, std::function<void()> answered) const {
  auto handleCode = [=, kind = kind_, profile = base::Weak<Player>(Player::getInstance())](int code) {
    if (code == Client::REQUEST_RESULT_SUCCESS && profile) {
      confirmed->insert({kind, id});
      Statistics::dropClaim(kind + ' ' + id);
    }
    answered();
  };
  report_(id, {base::Scope::program(), [handleCode](int code, const base::Value&) { handleCode(code); }});
}

void Claims::reportAll(const base::Life& life, std::function<void()> answered) const {
  // If the game ends during the requests, this function is still called. `answered` must not be called then, since it
  // may send another request, and that would create a new client.
  auto callIfRunning = [client = base::Weak<Client>(&Client::getInstance()), answered = std::move(answered)] {
    if (client) answered();
  };
  base::Join join(life, kind_, callIfRunning);
  if (!Player::account() || Player::account()->hasUploadedProgress())
    for (const std::string& id : unconfirmed()) report(id, [end = join.part(id)] { end(true); });
  join.go();
}

}  // namespace rewards
