#include "rules/rewards/Claims.h"

#include "base/Join.h"
#include "rules/profile/Statistics.h"

namespace rewards {

using online::Client;
using profile::Player, profile::Statistics;

std::vector<std::string> Claims::noted() const { return Statistics::claims(kind_); }
bool Claims::has(const std::string& id) const { return Statistics::isClaimed(kind_ + ' ' + id); }

std::function<void()> Claims::note(const std::string& id) const {
  return [claim = kind_ + ' ' + id] { Statistics::noteClaim(claim); };
}

void Claims::tell(const std::string& id, std::function<void()> answered) const {
  auto heard = [=, claim = kind_ + ' ' + id, profile = base::Weak<Player>(Player::getInstance())](int code) {
    if (code == Client::REQUEST_RESULT_SUCCESS && profile) Statistics::dropClaim(claim);
    answered();
  };
  tell_(id, {base::Scope::program(), [heard](int code, const base::Value&) { heard(code); }});
}

void Claims::tellAll(const base::Life& life, std::function<void()> answered) const {
  base::Join told(life, kind_, std::move(answered));
  for (const std::string& id : noted()) tell(id, [end = told.part(id)] { end(true); });
  told.go();
}

}  // namespace rewards
