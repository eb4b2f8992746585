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

static const std::string& unsent(int board) {
  if (board == Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE)
    return Text::TEXT_ONLINE_USER_UPLOAD_PVP_SCORE_TOTAL_RANK_FAILED;
  if (board == Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE)
    return Text::TEXT_ONLINE_USER_UPLOAD_PVP_SCORE_WEEKLY_RANK_FAILED;
  return Text::TEXT_ONLINE_USER_UPLOAD_VS_SCORE_FAILED;
}

void Scores::recall() {
  for (const Value& score : waiting_.scores().items()) {
    std::int64_t time = score.at(3).integer();
    scores_[{int(score.at(0).integer()), profile::Calendar::week(time * 1000)}] = {
        int(score.at(1).integer()), int(score.at(2).integer()), time};
  }
}

void Scores::add(int board, int first, int second) {
  std::int64_t now = profile::Calendar::getServerTime();
  Place place{board, profile::Calendar::week(now * 1000)};
  scores_[place] = {first, second, now};
  due_.insert(place);
  keep();
}

void Scores::keep() {
  std::vector<Value> all;
  for (const auto& [place, score] : scores_)
    all.push_back(Value::list({place.first, score.first, score.second, score.time}));
  waiting_.keepScores(all.empty() ? Value() : Value::list(std::move(all)));
}

void Scores::makeDue() {
  for (const auto& [place, score] : scores_) due_.insert(place);
}

bool Scores::uploadNext(Callback callback) {
  while (!due_.empty()) {
    Place place = due_.extract(due_.begin()).value();
    if (!scores_.contains(place)) continue;
    upload(place, std::move(callback));
    return true;
  }
  return false;
}

void Scores::uploadAll(const std::function<Callback()>& each) {
  for (const auto& [place, score] : std::map(scores_)) upload(place, each());
}

void Scores::upload(Place place, Callback callback) {
  const Score score = scores_.at(place);
  const double sent = platform::Clock::now();
  auto answered = [=, this, time = score.time](int code, const Value& reply) {
    code = silence_.hear(code, reply, sent);
    auto found = scores_.find(place);
    // Whether no new score has come since the upload.
    bool isSame = found != scores_.end() && found->second.time == time;
    if (isSame && code > 0)
      scores_.erase(found);
    else if (isSame && !Silence::is(code) && code != Client::REQUEST_RESULT_TOKEN_ERROR)
      refused(place);
    keep();
    callback(code);
  };
  // The request contains the current week. This makes it the week in which the score was reached.
  profile::Calendar::Moment won(score.time);
  client_.saveNumeric(place.first, fmt::format("{},{}", score.first, score.second), {scope_, answered});
}

void Scores::refused(Place place) {
  constexpr int kSendings = 6;
  if (++scores_[place].refusals < kSendings) return;
  scores_.erase(place);
  profile::ui().toast(unsent(place.first));
}

}  // namespace online
