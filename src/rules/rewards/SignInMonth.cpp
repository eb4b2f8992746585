#include "rules/rewards/SignInMonth.h"

#include <fmt/format.h>

#include "base/Join.h"
#include "rules/online/Client.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Statistics.h"
#include "rules/rewards/Grant.h"

namespace rewards {

using core::TimeUtil::LocalDate;
using online::Client;
using profile::Player, profile::Statistics;
using tables::SignInAwardDataManager;

namespace {

constexpr const char* kKind = "day";  // of the claims: "day 2031-3-7"

std::string textOf(const LocalDate& date) { return fmt::format("{}-{}-{}", date.year, date.month, date.day); }
LocalDate dateOf(const std::string& text) {
  LocalDate date;
  std::sscanf(text.c_str(), "%d-%d-%d", &date.year, &date.month, &date.day);
  return date;
}

// The service says yes also to what it has already.
void tell(const LocalDate& date, std::function<void()> answered) {
  Client::getInstance().dailySignIn(
      date.year, date.month, date.day,
      {base::Scope::program(),
       [=, profile = base::Weak<Player>(Player::getInstance())](int code, const base::Value& reply) {
         bool known = code == Client::REQUEST_RESULT_SUCCESS && reply["result"].text() == "SUCCESS";
         if (known && profile) Statistics::dropClaim(std::string(kKind) + ' ' + textOf(date));
         answered();
       }});
}

}  // namespace

void SignInMonth::load(const base::Life& life, std::function<void(base::Ref<SignInMonth>)> done) {
  auto ask = [life, done = std::move(done)] {
    LocalDate today = core::TimeUtil::localDate(profile::Calendar::milliseconds());
    Client::getInstance().getDailySignIn(
        today.year, today.month, {life, [=](int code, const base::Value& reply) {
                                    if (code != Client::REQUEST_RESULT_SUCCESS) return done(nullptr);
                                    std::set<int> days;
                                    for (const base::Value& day : reply["sign_info"].items())
                                      days.insert(profile::whole(day));
                                    for (const std::string& claim : Statistics::claims(kKind))
                                      if (LocalDate date = dateOf(claim);
                                          date.year == today.year && date.month == today.month)
                                        days.insert(date.day);
                                    done(base::make<SignInMonth>(today, std::move(days)));
                                  }});
  };
  base::Join told(life, "sign-in", ask);
  for (const std::string& claim : Statistics::claims(kKind))
    tell(dateOf(claim), [end = told.part(claim)] { end(true); });
  told.go();
}

SignInMonth::Gift SignInMonth::gift(int index) const {
  if (Statistics::getSignInAwardGetStatis(date_.year, date_.month, index)) return Taken;
  const auto& gifts = SignInAwardDataManager::SIGN_IN_GET_AWARD_DICT;
  return index <= int(gifts.size()) && total() >= gifts[std::size_t(index - 1)].dateCondition ? Ready : Early;
}

void SignInMonth::signIn(const base::Life& life, std::function<void(bool)> done) {
  if (isTodaySigned() || !Client::getInstance().isLogin()) return done(false);
  auto award = SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT.find(total() + 1);
  bool gives = award != SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT.end();
  std::string claim = std::string(kKind) + ' ' + textOf(date_);
  auto given = [=, this, self = base::Ref<SignInMonth>(this)](bool good) {
    if (good) {
      days_.insert(date_.day);
      tell(date_, [] {});
    }
    if (!life.over()) done(good);
  };
  grant(
      gives ? tables::Awards(award->second) : tables::Awards(), {.claim = [claim] { Statistics::noteClaim(claim); }},
      base::Scope::program(), given);
}

void SignInMonth::takeGift(int index, const base::Life& life, std::function<void(bool)> done) {
  if (gift(index) != Ready) return done(false);
  auto claim = [date = date_, index] {
    if (Statistics::getSignInAwardGetStatis(date.year, date.month, index)) return Player::refuse();
    Statistics::setSignInAwardGetStatis(date.year, date.month, index);
  };
  grant(
      SignInAwardDataManager::SIGN_IN_GET_AWARD_DICT[std::size_t(index - 1)], {.claim = claim}, life, std::move(done));
}

}  // namespace rewards
