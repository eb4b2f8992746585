// Commands that play like a real player over several days:
//
//   days 7       plays this many days. `kDays` has the plans for a week, which is then repeated
//   days 30 en   also plays each battle to its end, and saves screenshots of all pages on the days 1, 10, 20 and 30,
//                such as "en10-shop.png"
//   do mail      does one of `kActivities`
//   look 3       saves screenshots of all pages, such as "3-shop.png"
//
// The other commands in this file are parts of the activities.
#include <sstream>

#include "base/Log.h"
#include "drive/ScriptRunner.h"
#include "drive/Setup.h"
#include "platform/data/Json.h"
#include "platform/display/DisplayObject.h"
#include "rules/online/Client.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"
#include "sim/Numbers.h"

namespace {

using drive::findShown, drive::ScriptRunner, profile::Player, profile::Progress;
using Words = std::vector<std::string>;

// Plays days of the game by running scripts of taps and waits. `days` takes a plan from `kDays`,
// passes its activity names to `doActivity`, logs the progress and then runs the plan's night. The
// scripts in `kActivities` call commands registered further down, and some of those run scripts or
// activities again. Scripts rely on starting at the menu's first page, so `doActivity` and `look`
// go home after each one. A false result travels up through the callers and ends the run, while
// `playsBattlesToEnd` decides how thoroughly battles are played.
struct Activity {
  const char *name, *script;  // the script starts on the menu's first page
  // Without an online user, `doActivity` skips such an activity and reports success, so that the
  // same plans also work offline.
  bool needsAccount = false;
};
// Names must match the words in `kDays` and those after `do`. A script has one command per line.
constexpr Activity kActivities[] = {
    {"battles", "campaign 4\nhome\nunlock"},
    {"research", R"(
      tap name:upgrade
      until name:tech-0
      wait 1500
      spend
    )"},
    {"medals", R"(
      tap name:achievements
      until name:medal-10
      wait 900
      each BtnGetAward
      tap name:arrowRight
      wait 900
      each BtnGetAward
    )"},
    {"tasks", R"(
      tap 50 108  # hits the figure, and not its speech bubble, which belongs to the same object
      until name:FormDailyTaskAward
      wait 900
      each btn_get_light
      tap name:challenge
      wait 500
      each btn_get_light
    )"},
    {"gifts", R"(
      tap name:gift
      until name:BtnOpenGift
      wait 900
      unpack
    )"},
    {"mail", R"(
      tap name:BtnMail
      until name:FormAnnouncement
      tap name:boxMail0
      tap name:btnReturn
      tap name:btnTabMail
      wait 500
      if name:boxMail0 tap name:boxMail0
      wait 700
      each btnGet
      wait 4000
    )",
     true},
    {"shop", R"(
      tap name:shop
      tap name:tab-treasure
      tap name:buy
      wait 900
      if name:btnYes tap name:btnYes
      wait 1500
    )"},
    {"draw", R"(
      tap name:shop
      tap name:arrowLeft
      tap name:buy
      until name:FormShowPurchase
      tap name:ironHammer
      wait 900
      if name:btnYes tap name:btnYes
      wait 5000
    )"},
    {"befriended", "befriend", true},
    {"friends", R"(
      if name:btn_invite tap name:btn_invite
      wait 1200
      if name:BtnCheckAll_Zi tap name:BtnCheckAll_Zi
      wait 300
      if name:BtnAccept_Zi tap name:BtnAccept_Zi
      wait 2500
    )",
     true},
    {"versus", R"(
      tap name:versus
      until name:FormPVP 9000
      tap name:BtnMatch
      until name:GemScene 40000
      wait 3000
      battle 400
      until name:FormPVP 20000
      wait 6500
    )",
     true},
    {"rival", R"(
      rival
      wait 2000
      do versus
    )",
     true},
    {"gap", R"(  # loses the connection in a battle, and again on the research page
      begin
      connection offline
      fight 5 on
      connection online
      battle 900
      home
      tap name:upgrade
      until name:tech-0
      wait 1500
      connection offline
      tap name:BtnUpgrade
      wait 5000
      connection online
      wait 5000
    )",
     true},
    {"doze", R"(  # minimizes the game in the middle of a battle
      begin
      minimize
      wait 60000
      restore
      wait 900
      if name:btnYes tap name:btnYes
      battle 900
      wait 3000
    )"},
    {"help", R"(
      briefing
      tap name:ask
      until name:FormHelp 20000
      tap name:X
      wait 900
    )"},
    {"challenge", R"(
      card BtnEnterSterilizationChallenge
      wait 2500
      if name:FormVSHelp tap name:btnNo
      wait 900
      run
    )"},
    {"ranks", R"(
      card BtnEnterSterilizationChallenge
      wait 2500
      if name:btnLastWeek tap name:btnLastWeek
      wait 1500
    )",
     true},
    {"book", R"(
      tap name:bestiary
      until name:entry-0
      tap name:tab-friend
      wait 900
    )"},
};

// `activities` holds names from `kActivities`, separated by spaces and done in this order. `night`
// becomes the argument of the `night` command.
struct Day {
  const char* activities;
  const char* night;
};
constexpr Day kDays[] = {
    {"battles research medals tasks", "asleep"},
    {"mail battles versus tasks research", "closed"},
    {"battles versus tasks shop medals gifts research", "device"},
    {"battles challenge rival book research", "asleep"},
    {"battles gap challenge versus tasks draw medals research befriended", "program"},
    {"help battles friends challenge versus tasks gifts research", "asleep"},
    {"doze battles ranks challenge versus tasks research shop", "closed"},
};

// The pages of which `look` saves screenshots. A script opens each of them from the menu's first page.
constexpr std::pair<const char*, const char*> kPages[] = {
    {"menu", "wait 2500"},
    {"tasks", "tap 50 108\nuntil name:FormDailyTaskAward\nwait 900"},
    {"tasks2", "tap 50 108\nuntil name:FormDailyTaskAward\ntap name:challenge\nwait 900"},
    {"medals", "tap name:achievements\nuntil name:medal-10\nwait 1200"},
    {"medals2", "tap name:achievements\nuntil name:medal-10\ntap name:arrowRight\nwait 900"},
    {"book", "tap name:bestiary\nuntil name:entry-0\ntap name:entry-4\nwait 700"},
    {"patients", "tap name:bestiary\nuntil name:entry-0\ntap name:tab-friend\nwait 900"},
    {"research", "tap name:upgrade\nwait 2500"},
    {"magic", "tap name:upgrade\ntap name:tab-magic\nwait 1500"},
    {"shop", "tap name:shop\nwait 2500"},
    {"shop2", "tap name:shop\ntap name:tab-warriors\nwait 1500"},
    {"shop3", "tap name:shop\ntap name:tab-exchange\nwait 1500"},
    {"hammers", "tap name:shop\ntap name:arrowLeft\ntap name:buy\nwait 1500"},
    {"costumes",
     "tap name:shop\ntap name:arrowLeft\ntap name:buy\nwait 1500\nif name:toCatalogue tap "
     "name:toCatalogue\nwait 900"},
    {"gifts", "tap name:gift\nwait 1500"},
    {"news", "tap name:BtnMail\nwait 1500"},
    {"letter", "tap name:BtnMail\nwait 1500\nif name:boxMail0 tap name:boxMail0\nwait 900"},
    {"settings", "tap name:settings\nwait 1500"},
    {"offers", "if name:crier tap name:crier\nwait 1500"},
    {"bonus", "if name:BtnFirstRecharge tap name:BtnFirstRecharge\nwait 1500"},
    {"challenge", "card BtnEnterSterilizationChallenge\nwait 3500"},
    {"packing",
     "card BtnEnterSterilizationChallenge\nwait 3500\nif name:BtnStartGame tap name:BtnStartGame\nwait 1500"},
    {"lobby", "tap name:versus\nwait 7000"},
    {"records", "tap name:versus\nwait 7000\nif name:arrow tap name:arrow\nwait 1500"},
    {"costume", "tap name:versus\nwait 7000\ntap 51 194\nwait 1500"},
    {"levels", "enter"},
    {"level", "enter\nif name:level-0 tap name:level-0\nwait 1200"},
};

// Set by `days` on each call and read by `campaign` and `battle`. It keeps its value afterwards,
// so activities started later with `do` follow the last `days`.
bool playsBattlesToEnd = false;

// Buys research, alternating between soldiers and magic, until the player can't pay for three lines on either tab. If a
// lesson points at something with a hand, taps that first.
bool buyResearch(ScriptRunner& runner, const Words&) {
  constexpr const char* kTabs[] = {"tab-warriors", "tab-magic"};
  constexpr int kTriesPerTab = 3, kMaxSteps = 60;
  // `refused` counts failed purchases in a row, and six of them, three per tab, end the loop. It
  // also ends, as a success, when no upgrade button is shown.
  for (int steps = 0, tab = 0, refused = 0; refused < 2 * kTriesPerTab && findShown("BtnUpgrade"); ++steps) {
    // Closing notices and following hands use up steps too, so a lesson that never goes away ends
    // in a failure and not in an endless loop.
    if (steps == kMaxSteps) return false;
    std::string script = "tap name:BtnUpgrade";
    if (findShown("FormAchievementNotice")) {
      script = "tap name:BtnClose";
    } else if (auto* hand = findShown("hand")) {
      // The hand's own origin, converted to stage coordinates, is the point to tap.
      base::Point tip = hand->toStage({0, 0});
      script = fmt::format("tap {} {}", tip.x, tip.y);
    }
    // If the tap brings up an offer to purchase something, it is declined, so that the window
    // doesn't cover the next target.
    if (!runner.run(script + "\nwait 900\nif name:purchase tap name:btnNo\nwait 600")) return false;
    // Only a tap on the upgrade button is an attempt to buy. After closing a notice or following a
    // hand, the loop looks at the page afresh, without counting a refusal.
    if (!script.ends_with("Upgrade")) continue;
    bool bought = findShown("techUpgradeRes");
    if (bought) {
      runner.wait(3600);
      refused = 0;
    }
    // Refusals 1 and 2 move to the next line, and refusal 3 changes the tab, as do 4, 5 and 6 in
    // the same way. A purchase changes the tab at once, which makes soldiers and magic alternate.
    if (!bought && ++refused % kTriesPerTab)
      script = "arrowRight";
    else {
      tab ^= 1;
      script = kTabs[tab];
    }
    // A button that can't be tapped is passed over. The next round then tries the same line again,
    // and the refusals still add up to the end of the loop.
    if (drive::canTap(script) && !runner.run("tap name:" + script + "\nwait 1200")) return false;
  }
  return true;
}

// Runs one activity and returns to the menu's first page. An unknown name throws, since it is a
// mistake in a plan or command and not a failure of the game.
bool doActivity(ScriptRunner& runner, const std::string& name) {
  auto activity = std::ranges::find(kActivities, name, [](const Activity& one) { return std::string(one.name); });
  if (activity == std::end(kActivities)) throw std::runtime_error("unknown activity: " + name);
  if ((activity->needsAccount && !Player::isOnlineUser()) || (runner.run(activity->script) && runner.run("home")))
    return true;
  // Records the screen and the display tree at the point of failure, before anything else changes
  // them. The result is false even if this script succeeds.
  runner.run("shot failed-" + name + ".png\ntree");
  return false;
}

// The first word is the number of days. A second word is the prefix for screenshots, and its mere
// presence makes battles run to their end.
drive::Command days("days", [](ScriptRunner& runner, const Words& words) {
  playsBattlesToEnd = words.size() > 1;
  for (int day = 0; day < sim::numberIn<int>(words.at(0)); ++day) {
    // Day 7, counted from 0, takes plan 0 again.
    const Day& plan = kDays[std::size_t(day) % std::size(kDays)];
    std::istringstream names(plan.activities);
    for (std::string name; names >> name;)
      if (!doActivity(runner, name)) return false;
    auto [stage, level] = Progress::getNewestStageIndex(Progress::levelInfos());
    base::log(
        "day {}: at {}-{} with {} stars; {} gold, {} diamonds, {} gifts, research {}", day + 1, stage + 1, level + 1,
        Progress::getTotalBottleStar(Progress::levelInfos()), Player::gold(), Player::diamond(), Player::gifts(),
        *platform::writeJson(Progress::techInfos()));
    // `day` counts from 0, so day 9 with the prefix "en" runs "look en10".
    if (words.size() > 1 && (day == 0 || day % 10 == 9) && !runner.run(fmt::format("look {}{}", words[1], day + 1)))
      return false;
    // A failed night leaves a screenshot too, and `&& false` makes the command fail whatever that
    // script returns.
    if (!runner.run(std::string("night ") + plan.night)) return runner.run("shot lost-morning.png\ntree") && false;
  }
  return true;
});

// Registers a new account with the player's invite code.
drive::Command befriend("befriend", [](ScriptRunner& runner, const Words&) {
  // Gives each account of this program run its own name: friend1, friend2 and so on.
  static int friends = 0;
  auto client = base::make<online::Client>(online::Client::gameTransport());
  std::string name = fmt::format("friend{}", ++friends);
  // Needs an online user, which the activity "befriended" ensures with `needsAccount`. The outcome
  // of the registration isn't checked here.
  client->registerAccount(name, "secret", "", name, Player::onlineUserData->inviteCode(), {});
  runner.wait(2000);
  return true;
});

// The given number counts only when battles are played to their end: "campaign 4" then becomes
// "climb 4 honest", and otherwise "climb 2 own".
drive::Command campaign("campaign", [](ScriptRunner& runner, const Words& words) {
  return runner.run(playsBattlesToEnd ? "climb " + words.at(0) + " honest" : "climb 2 own");
});
// Opens the window of the stage's first level, unless the game has already opened the window of another level.
drive::Command briefing("briefing", [](ScriptRunner& runner, const Words&) {
  // The last step waits for the window in both cases, whoever opened it.
  return runner.run("enter") && (!drive::canTap("level-0") || runner.run("tap name:level-0")) &&
         runner.run("until name:formBattleInfo");
});
// Stops with the battle still going on, so that "gap" and "doze" can disturb it before they
// continue it with `battle`.
drive::Command begin("begin", [](ScriptRunner& runner, const Words&) {
  return runner.run("briefing\ntap name:play\nuntil name:GemScene 20000\nwait 3000\nfight 10 on");
});
// "battle 400" becomes "fight 400" in thorough runs, and otherwise the short "fight 3 won".
drive::Command battle("battle", [](ScriptRunner& runner, const Words& words) {
  return runner.run(playsBattlesToEnd ? "fight " + words.at(0) : "fight 3 won");
});

drive::Command unpack("unpack", [](ScriptRunner& runner, const Words&) {
  // The number of gifts is read once, before the first is opened. With none, nothing is tapped and
  // the command succeeds.
  for (int left = Player::gifts(); left > 0; --left)
    if (!runner.run("tap name:BtnOpenGift_Zi\nwait 900")) return false;
  return true;
});

// Plays one run of the challenge if the challenge is unlocked.
drive::Command run("run", [](ScriptRunner& runner, const Words&) {
  // A locked challenge counts as success, so the day goes on.
  if (!findShown("FormVSRank")) return true;
  if (!runner.run("tap name:BtnStartGame\ntap name:BtnStartGame\nwait 1500")) return false;
  if (findShown("btnNo")) return true;  // the player has no hearts left
  // Ends on the page with the ranks, where the run began.
  return runner.run(
      "until name:GemScene 20000\nuntil name:formStageStart 9000\nwait 900\nfight 400\n"
      "until name:formChallengeResault 20000\ntap name:winOneMore\nuntil name:FormVSRank 20000\nwait 3000");
});

// If the next stage is locked, plays up to three of the versus matches or challenge runs that unlock it.
drive::Command unlock("unlock", [](ScriptRunner& runner, const Words&) {
  constexpr int kFights = 3;
  int stage = Progress::getNewestStageIndex(Progress::levelInfos()).first;
  // `stage` stays fixed while the open index is read again each time, so the loop stops as soon as
  // a match has unlocked the stage. With one heart or none, nothing is played and the command
  // still succeeds.
  for (int i = 0; i < kFights && stage < Progress::kPlayableStages && Progress::getStageOpenIndex() < stage; ++i)
    if (profile::EnergyManager::getInstance().getEnergyPoints() > 1 &&
        !doActivity(runner, Player::isOnlineUser() ? "versus" : "challenge"))
      return false;
  return true;
});

// Stops at the first activity that fails.
drive::Command doCommand("do", [](ScriptRunner& runner, const Words& words) {
  return std::ranges::all_of(words, [&](const std::string& name) { return doActivity(runner, name); });
});
drive::Command spend("spend", buyResearch);
drive::Command enter("enter", [](ScriptRunner& runner, const Words&) {
  // The open index can go past the last playable stage, for which there is no card to tap, so it
  // is limited to the last one.
  int stage = std::min(Progress::kPlayableStages - 1, Progress::getStageOpenIndex());
  return runner.run(fmt::format("card stage-{}\nwait 2500", stage));
});
drive::Command look("look", [](ScriptRunner& runner, const Words& words) {
  // Going home after the screenshot lets the next script start where it expects to. The first page
  // that fails ends the command.
  for (auto [name, script] : kPages)
    if (!runner.run(fmt::format("{}\nshot {}-{}.png\nhome", script, words.at(0), name))) return false;
  return true;
});

}  // namespace
