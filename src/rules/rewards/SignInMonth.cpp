/*
 * Loads the days signed in this month, and gives the daily awards and the gifts for reaching a
 * total. A signed day is a claim with its date as id: `signIn` notes it in the deal and reports it
 * afterwards, and `load` reports what is still open before it asks for the calendar. Gifts aren't
 * reported; only the statistics record them, by year, month and index.
 */
#include "rules/rewards/SignInMonth.h"

#include <fmt/format.h>
#include <algorithm>

#include "rules/online/Client.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Statistics.h"
#include "rules/rewards/Claims.h"
#include "rules/rewards/Grant.h"

namespace rewards {

using core::TimeUtil::LocalDate;
using online::Client;
using profile::Player, profile::Statistics;
using tables::SignInAwardDataManager;

namespace {

// This text is the id in the profile's notes, and `dateOf` must be able to read it back. March 7,
// 2024 becomes "2024-3-7".
std::string textOf(const LocalDate& date) { return fmt::format("{}-{}-{}", date.year, date.month, date.day); }
LocalDate dateOf(const std::string& text) {
  LocalDate date;
  std::sscanf(text.c_str(), "%d-%d-%d", &date.year, &date.month, &date.day);
  return date;
}

int giftCount() { return int(SignInAwardDataManager::SIGN_IN_GET_AWARD_DICT.size()); }

const Claims& dayClaims() {
  static const Claims all("day", [](const std::string& day, const Client::Callback& answer) {
    LocalDate date = dateOf(day);
    Client::getInstance().dailySignIn(date.year, date.month, date.day, answer);
  });
  return all;
}

}  // namespace

void SignInMonth::load(const base::Life& life, std::function<void(base::Ref<SignInMonth>)> done) {
  auto requestCalendar = [life, done = std::move(done)] {
    const std::int64_t requestTime = profile::Calendar::milliseconds();
    LocalDate today = core::TimeUtil::localDate(requestTime);
    auto answered = [=](int code, const base::Value& reply) {
      if (code != Client::REQUEST_RESULT_SUCCESS) return done(nullptr);
      // If midnight passes during the request, start again. Otherwise a request sent late on the
      // 31st would show the old month on the 1st.
      if (!profile::Calendar::isToday(requestTime)) return load(life, done);
      std::set<int> days;
      for (const base::Value& day : reply["sign_info"].items()) days.insert(profile::toInt(day));
      // Adds days whose award was given but not confirmed, or their boxes would look untaken.
      // Notes from other months are skipped, and the set absorbs days that the service also lists.
      for (const std::string& claim : dayClaims().unconfirmed())
        if (LocalDate date = dateOf(claim); date.year == today.year && date.month == today.month) days.insert(date.day);
      done(base::make<SignInMonth>(today, std::move(days)));
    };
    Client::getInstance().getDailySignIn(today.year, today.month, {life, answered});
  };
  dayClaims().reportAll(life, requestCalendar);
}

SignInMonth::Gift SignInMonth::gift(int index) const {
  if (Statistics::getSignInAwardGetStatis(date_.year, date_.month, index)) return Taken;
  // The index is tested first because `daysFor` reads the table without a check. An index beyond
  // the last gift gives `Early`.
  return index <= giftCount() && total() >= daysFor(index) ? Ready : Early;
}

int SignInMonth::daysFor(int index) const {
  // A gift for 30 days needs only 28 in a February with 28 days, so it stays within reach.
  return std::min(SignInAwardDataManager::SIGN_IN_GET_AWARD_DICT[std::size_t(index - 1)].dateCondition, length());
}

void SignInMonth::signIn(const base::Life& life, std::function<void(bool)> done) {
  if (isTodaySigned() || !Client::getInstance().isLogin()) return done(false);
  // The box depends on the days taken, not on the date: after 4 days, the next is box 5. If the
  // table has no such box, an empty award is granted, so that the day still counts.
  auto award = SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT.find(total() + 1);
  bool hasAward = award != SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT.end();
  // `self` keeps the calendar alive until the deal is answered, even if the screen has dropped it.
  auto given = [=, this, self = base::Ref<SignInMonth>(this)](bool good) {
    if (good) {
      days_.insert(date_.day);
      dayClaims().report(textOf(date_));
    }
    if (!life.over()) done(good);
  };
  // Passes the program's scope instead of `life`, since `grant` would otherwise skip `given` after
  // the screen closes, and the day wouldn't be reported at once.
  grant(
      hasAward ? tables::Awards(award->second) : tables::Awards(), {.claim = dayClaims().note(textOf(date_))},
      base::Scope::program(), given);
}

void SignInMonth::takeGift(int index, const base::Life& life, std::function<void(bool)> done, bool isLocal) {
  if (gift(index) != Ready) return done(false);
  // Tests the record again inside the deal, as the gift may have been taken since the check above.
  // It copies the date, so it doesn't need the calendar to live on.
  auto claim = [date = date_, index] {
    if (Statistics::getSignInAwardGetStatis(date.year, date.month, index)) return Player::refuse();
    Statistics::setSignInAwardGetStatis(date.year, date.month, index);
  };
  grant(
      SignInAwardDataManager::SIGN_IN_GET_AWARD_DICT[std::size_t(index - 1)], {.claim = claim, .isLocal = isLocal},
      life, std::move(done));
}

}  // namespace rewards
