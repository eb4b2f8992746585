#include "rules/challenge/Ranking.h"

#include <algorithm>

#include "engine/texts/Text.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Versus.h"

namespace challenge {

using base::Value;
using profile::Challenge, profile::Player, profile::Versus;

constexpr int kLastWeek = 2;  // value of `index` in requests for last week's scores

// Describes one kind of ranking: how it is requested, which numbers it shows, and the player's own score.
struct Ranking::Row {
  int first, count;   // number of the first ranking of this kind, and how many there are
  int key;            // the service's key for the first one
  int index;          // which score the service sorts by
  int score, second;  // the columns of the service's rows with the two numbers that are shown
  struct Own {
    int score, second, lastWeek;
  };
  Own (*own)(int mode);
};
const Ranking::Row Ranking::kRows[] = {
    {kOldChallenges, 8, Player::STORAGE_KEY_VS_CHALLENGE_RANK, 0, 3, 4,
     [](int mode) {
       auto best = Challenge::getVsInfo(mode);
       return best ? Row::Own{best->points, best->continueTime, 0} : Row::Own{};
     }},
    {kVersusTotal, 1, kVersusTotal, 0, 3, 4,
     [](int) { return Row::Own{Versus::getPVPScoreTotal(), Versus::getPVPBattleCountTotal(), 0}; }},
    {kVersusLastWeek, 1, kVersusLastWeek, kLastWeek, 5, 6,
     [](int) {
       Versus::startWeek();
       return Row::Own{Versus::getPVPScoreLastWeek(), 0, 0};
     }},
    {kChallenges, 8, kChallenges, 0, 3, 4, [](int mode) {
       Challenge::startWeek();
       return Row::Own{
           Challenge::getVSChallengeScoreWeek(mode), Challenge::getVSChallengeLevel(),
           Challenge::getVSChallengeScoreLastWeek(mode)};
     }}};

Ranking::Ranking(int id, int perPage, base::Ref<online::Client> client)
    : row_(*std::ranges::find_if(
          kRows, [=](const Row& row) { return &row == std::end(kRows) - 1 || id < row.first + row.count; })),
      id_(id),
      perPage_(perPage),
      client_(std::move(client)) {}

int Ranking::key() const { return row_.key + id_ - row_.first; }
int Ranking::index() const { return lastWeek_ ? kLastWeek : row_.index; }

// --- Choosing what is listed ---

void Ranking::showEverybody() {
  friends_.reset();
  isOwnPageFound_ = false;
  entries_.clear();
  page_ = total_ = 0;
  requestPage(0);
}

void Ranking::showFriends(Friends friends) {
  friends_ = std::move(friends);
  entries_.clear();
  page_ = total_ = 0;
  requestPage(0);
}

void Ranking::showWeek(bool last) {
  lastWeek_ = last;
  entries_.clear();
  requestPage(page_);
}

void Ranking::turnTo(int page) {
  page = std::clamp(page, 0, lastPage());
  if (page != nextPage_) requestPage(page);
}

Ranking::Entries Ranking::entries() const {
  std::size_t from = friends_ ? std::size_t(page_ * perPage_) : 0;
  if (from >= entries_.size()) return {};
  auto end = std::min(entries_.size(), from + std::size_t(perPage_));
  return {entries_.begin() + std::ptrdiff_t(from), entries_.begin() + std::ptrdiff_t(end)};
}

void Ranking::requestPage(int page) {
  request_.restart();
  nextPage_ = page;
  waiting_ = failed_ = false;
  if (!client_) return showOwnAlone();
  if (!friends_) return requestAllPlayers(page);
  if (!friends_->list) return show(0);
  if (auto read = friendsEntries_.find({network(), lastWeek_}); read != friendsEntries_.end()) {
    entries_ = read->second;
    total_ = int(entries_.size());
    return show(page);
  }
  waiting_ = true;
  changed();
  friends_->list(base::ifAlive(request_, [this](const std::vector<Friends::Person>* all) {
    if (all) return requestFriendsScores(*all);
    fail();
  }));
}

void Ranking::show(int page) {
  waiting_ = false;
  page_ = nextPage_ = std::clamp(page, 0, lastPage());
  changed();
}

void Ranking::fail() {
  waiting_ = false;
  failed_ = true;
  nextPage_ = page_;
  if (callback) callback(false);
  changed();
}

base::Handler<int, const Value&> Ranking::replyHandler(std::function<void(const Value& reply)> good) {
  return {request_, [this, good = std::move(good)](int code, const Value& reply) {
            if (code > 0 && reply["ranking_list"].isList())
              good(reply);
            else
              fail();
          }};
}

// --- All players ---

void Ranking::requestAllPlayers(int page) {
  waiting_ = true;
  changed();
  auto good = replyHandler([this, page](const Value& reply) { handlePage(reply, page); });
  if (isOwnPageFound_)
    client_->getRanking(key(), index(), page * perPage_, perPage_, good);
  else
    client_->getRankingUser(key(), index(), perPage_, good);
}

// Shows the page that has arrived. If the ranking has become shorter and the page is gone, requests the last one.
void Ranking::handlePage(const Value& reply, int page) {
  total_ = std::max(0, profile::toInt(reply["ranking_total"]));
  if (!std::exchange(isOwnPageFound_, true)) page = std::max(0, profile::toInt(reply["ranking_user"], -1)) / perPage_;
  if (page > lastPage()) return requestPage(lastPage());
  entries_.clear();
  for (const Value& row : reply["ranking_list"].items())
    if (int(entries_.size()) < perPage_) entries_.push_back(entryOf(row));
  show(page);
}

OnlineScoreObject Ranking::entryOf(const Value& row) const {
  auto number = [&](int column) { return profile::toInt(row.at(std::size_t(column))); };
  OnlineScoreObject entry{
      .userID = row.at(0).text(),
      .accountName = row.at(1).text(),
      .nickName = row.at(2).text(),
      .score = number(lastWeek_ ? 5 : row_.score),
      // A player without a score this week still has the challenge level of last week.
      .duration = lastWeek_ ? number(6) : std::max(number(row_.second), number(6)),
      .lastWeekScore = number(5)};
  entry.isOwn = entry.userID == std::to_string(client_->accountID());
  if (!entry.isOwn || lastWeek_) return entry;
  OnlineScoreObject now = own();  // the newest score may not have reached the service yet
  entry.score = std::max(entry.score, now.score);
  entry.duration = std::max(entry.duration, now.duration);
  return entry;
}

OnlineScoreObject Ranking::own() const {
  auto [score, second, lastWeek] = row_.own(id_ - row_.first);
  return {.userID = "-1", .score = score, .duration = second, .lastWeekScore = lastWeek, .isOwn = true};
}

void Ranking::showOwnAlone() {
  OnlineScoreObject me = own();
  me.nickName = texts::Text::TEXT_RANK_ME_NAME;
  friends_.reset();
  entries_ = {me};
  total_ = 1;
  show(0);
}

// --- Friends ---

void Ranking::requestFriendsScores(const std::vector<Friends::Person>& friends) {
  std::string users;
  for (const auto& person : friends) users += person.account + ',';
  if (Player::onlineUserData) users += Player::onlineUserData->accountName();
  client_->getRankingUserList(key(), index(), users, replyHandler([this, friends](const Value& reply) {
                                handleFriendsScores(reply, friends);
                              }));
}

// Lists the friends who have a score, in the service's order, and on Facebook and Tango, then those without one. The
// player is listed as well: by score, or without one between these two groups.
void Ranking::handleFriendsScores(const Value& reply, std::vector<Friends::Person> friends) {
  entries_.clear();
  bool isRanked = false;
  for (const Value& row : reply["ranking_list"].items()) {
    OnlineScoreObject entry = entryOf(row);
    auto known = std::ranges::find(friends, entry.accountName, &Friends::Person::account);
    if (!entry.isOwn && known == friends.end()) continue;
    isRanked |= entry.isOwn;
    entry.picture = entry.isOwn ? friends_->picture : known->picture;
    if (known != friends.end()) friends.erase(known);
    entries_.push_back(entry);
  }
  if (!isRanked) {
    OnlineScoreObject me = lastWeek_ ? OnlineScoreObject{.isOwn = true} : own();
    me.nickName = Player::getOnlineNickName();
    me.picture = friends_->picture;
    entries_.push_back(me);
  }
  if (network() == profile::SNS_FACEBOOK || network() == profile::SNS_TANGO)
    for (const auto& person : friends)
      entries_.push_back({.accountName = person.account, .nickName = person.name, .picture = person.picture});
  friendsEntries_[{network(), lastWeek_}] = entries_;
  total_ = int(entries_.size());
  if (callback) callback(true);
  show(0);
}

}  // namespace challenge
