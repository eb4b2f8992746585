// Days in the life of a player with an account: the device sleeps over night, and he comes back for the calendar's
// present, the mail and another level.
//
//   days 30
#include "base/Log.h"
#include "drive/Play.h"
#include "drive/Scene.h"
#include "platform/display/DisplayObject.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"

namespace {

using drive::findShown;

// By what stands on top.
constexpr std::pair<const char*, const char*> kWayOut[] = {
    {"btnYes", "tap name:btnYes"},   {"FormAchievementNotice", "tap name:BtnClose"},
    {"GuideManager", "tap 480 600"}, {"FormBattleResult", "tap name:upgrade"},
    {"GemScene", "wait 500"},        {"formBattleInfo", "key BACK"},
};

std::string wayOut() {
  for (auto [form, way] : kWayOut)
    if (findShown(form)) return way;
  auto* hand = findShown("hand");  // of a first time, which wants to be followed
  if (!hand) return "key BACK";
  base::Point tip = hand->toStage({0, 0});
  return fmt::format("tap {} {}", tip.x, tip.y);
}

bool toTitle(drive::Play& play) {
  constexpr int kPatience = 60;
  for (int acts = 0; acts < kPatience; ++acts) {
    if (findShown("FormLogin")) return true;
    if (!play.run(wayOut())) return false;
    play.wait(900);
  }
  return false;
}

bool liveOneDay(drive::Play& play, int day) {
  constexpr double kNight = 24 * 3600 * 1000.;
  play.run("minimise");
  platform::Clock::step(kNight);
  int gold = profile::Player::exists() ? profile::Player::gold() : 0;
  bool lived = play.run("restore\nwait 2000") && toTitle(play) &&
               play.run(
                   "wait 1500\ntap name:newGame\nuntil name:FormSignIn 20000\nwait 1500\ntap name:noTick\nwait 3000\n"
                   "expect input\ntap name:btnQuit\nwait 1500\nclimb 1");
  base::log("day {}: {} gold, then {}", day, gold, profile::Player::exists() ? profile::Player::gold() : -1);
  if (!lived) play.run("shot lost-day.png");
  return lived;
}

drive::Command days("days", [](drive::Play& play, const std::vector<std::string>& words) {
  for (int day = 1; day <= std::stoi(words.at(0)); ++day)
    if (!liveOneDay(play, day)) return false;
  return true;
});

}  // namespace
