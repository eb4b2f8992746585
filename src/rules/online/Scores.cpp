/*
 * Keeps scores in `scores_` until they are settled, and the keys to try next in `due_`. `add` and
 * `makeAllDue` fill `due_`, `uploadNext` takes one key from it, and `uploadAll` ignores it. The
 * handler in `upload` then removes the score, counts a refusal or leaves the score waiting, and
 * saves what remains. Scores that `load` restores aren't due until `makeAllDue` is called.
 */
#include "rules/online/Scores.h"

#include <fmt/format.h>

#include "engine/texts/Text.h"
#include "platform/time/Clock.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"

namespace online {

using base::Value;
using profile::Player;
using texts::Text;

static const std::string& failureText(int ranking) {
  if (ranking == Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE)
    return Text::TEXT_ONLINE_USER_UPLOAD_PVP_SCORE_TOTAL_RANK_FAILED;
  if (ranking == Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE)
    return Text::TEXT_ONLINE_USER_UPLOAD_PVP_SCORE_WEEKLY_RANK_FAILED;
  return Text::TEXT_ONLINE_USER_UPLOAD_VS_SCORE_FAILED;
}

void Scores::load() {
  for (const Value& score : pending_.scores().items()) {
    std::int64_t time = score.at(3).integer();
    // The week isn't saved but derived from the time, which is in seconds, while `week` takes
    // milliseconds. Refusals aren't saved either, so they start at 0 again.
    scores_[{int(score.at(0).integer()), profile::Calendar::week(time * 1000)}] = {
        int(score.at(1).integer()), int(score.at(2).integer()), time};
  }
}

void Scores::add(int ranking, int first, int second) {
  std::int64_t now = profile::Calendar::getServerTime();
  Key key{ranking, profile::Calendar::week(now * 1000)};
  scores_[key] = {first, second, now};
  due_.insert(key);
  savePending();
}

void Scores::savePending() {
  std::vector<Value> all;
  for (const auto& [key, score] : scores_)
    all.push_back(Value::list({key.first, score.first, score.second, score.time}));
  pending_.saveScores(all.empty() ? Value() : Value::list(std::move(all)));
}

void Scores::makeAllDue() {
  for (const auto& [key, score] : scores_) due_.insert(key);
}

bool Scores::uploadNext(Callback callback) {
  while (!due_.empty()) {
    Key key = due_.extract(due_.begin()).value();
    // The score may be gone since its key became due, for example after `uploadAll`. `scores_.at`
    // in `upload` would throw then.
    if (!scores_.contains(key)) continue;
    upload(key, std::move(callback));
    return true;
  }
  return false;
}

void Scores::uploadAll(const std::function<Callback()>& makeCallback) {
  for (const auto& [key, score] : std::map(scores_)) upload(key, makeCallback());
}

void Scores::upload(Key key, Callback callback) {
  const Score score = scores_.at(key);
  const double sent = platform::Clock::now();
  auto handleUploadReply = [=, this, time = score.time](int code, const Value& reply) {
    code = connection_.handleReply(code, reply, sent);
    auto found = scores_.find(key);
    // `add` may have replaced the score during the upload. The reply then belongs to the older
    // one, and must neither remove the new one nor count against it.
    bool isLatest = found != scores_.end() && found->second.time == time;
    if (isLatest && code > 0)
      scores_.erase(found);
    else if (isLatest && !ConnectionMonitor::isNoReply(code) && code != Client::REQUEST_RESULT_TOKEN_ERROR)
      countRefusal(key);
    savePending();
    callback(code);
  };
  // `Client` adds the current week to the request. It must be the week in which the score was reached.
  profile::Calendar::FrozenTime scoreTime(score.time);
  client_.saveNumeric(key.first, fmt::format("{},{}", score.first, score.second), {scope_, handleUploadReply});
}

void Scores::countRefusal(Key key) {
  constexpr int kMaxAttempts = 6;
  // The fifth refusal still returns here, as 5 < 6. The sixth drops the score and tells the
  // player.
  if (++scores_[key].refusals < kMaxAttempts) return;
  scores_.erase(key);
  profile::ui().toast(failureText(key.first));
}

}  // namespace online
