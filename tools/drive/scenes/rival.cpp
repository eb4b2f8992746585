// The command "rival" adds a simulated opponent for versus play. The opponent registers an account with the game
// service, looks for a match and plays it. To the service, this is a player on another device.
#include <optional>

#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TickManager.h"
#include "game/versus/RoomSearch.h"
#include "platform/data/Json.h"
#include "rules/battle/Preparation.h"
#include "rules/versus/Match.h"
#include "sim/Player.h"

namespace {

using base::Ref, base::Value;
using versus::Match, versus::RoomSearch;

// Each stage starts in a callback of the one before: the login leads to findMatch(), one
// notification to prepare(), the loaded level to build(), and another notification to fight(),
// which starts the ticks. Members such as match_ and battle_ are therefore null until their stage
// is reached.
class Rival : public base::Object {
 public:
  void onCreate() override {
    auto loggedIn = [this](int code, const Value&) {
      if (code > 0) findMatch();
    };
    // Copies loggedIn, because the answer may come after onCreate() has returned and its local
    // variables are gone. A refused registration leads to a login with the same name and password,
    // so both ways end in loggedIn.
    auto registered = [=, this](int code, const Value& reply) {
      if (code <= 0) return service_->login("bert", "secret", {scope_, loggedIn});  // the account already exists
      loggedIn(code, reply);
    };
    service_->registerAccount("bert", "secret", "", "Bert", "", {scope_, registered});
  }

 private:
  void findMatch() {
    // Turns a member function into a listener. The handler is a member pointer, so it's called on
    // `this`.
    auto listen = [this](const char* type, auto handler) {
      rooms_->addNotifyListener(type, {scope_, [this, handler](const Value& values) { (this->*handler)(values); }});
    };
    // Both listeners are in place before the search begins, so a quick match can't send a
    // notification that nobody hears.
    listen("NTF_ENTER_BATTLE_PREPARE", &Rival::prepare);
    listen("NTF_CLIENT_BATTLE_SCENE_OK", &Rival::fight);
    Value own = Value::record({{"userID", std::to_string(service_->accountID())}, {"nickName", "Bert"}});
    Value room = Value::record({{"state", 0}, {"level", 0}});
    search_ = base::make<RoomSearch>(
        rooms_, config::ConfigDynamic::MULTIPLAY_PVP_ROOM_TYPE, own,
        std::vector<RoomSearch::Goal>{{Value::record(), room}}, [] {});
  }

  void prepare(const Value& values) {
    constexpr int kStage = 80;
    // Stays false unless an entry of the player list has this account's ID. The ID is turned into
    // text for the comparison, as userID is text.
    bool isHost = false;
    Value info = platform::parseJson(versus::Client::getStringFromMessage(values, 1, 0)).value_or(Value());
    for (const Value& player : info["Players"].items())
      if (player["JoinData"]["userID"].text() == std::to_string(service_->accountID()))
        isHost = player["IsHost"].boolean();
    // The match must exist before the level is loaded, because build() takes the battle's hooks
    // from it.
    match_ = base::make<Match>(isHost, [this](auto& type, auto& content) { rooms_->send(type, content); });
    for (const char* type : Match::kHandledTypes)
      rooms_->addNotifyListener(type, {scope_, [this, type](const Value& content) { match_->handle(type, content); }});
    battle::loadLevel(scope_, kStage, 0, [this](battle::LevelData scene) { build(scene); });
  }

  void build(const battle::LevelData& scene) {
    battle::Battle::Options options;
    options.mode = arena::Mode::Online;
    options.seed = 7;
    // Must stay equal to kStage in prepare(), since the scene was loaded for that stage.
    options.stage = 80;
    options.scene = scene;
    options.difficulty = arena::Difficulty::versus();
    options.isShown = false;
    options.hooks = match_->hooks();
    battle_ = base::make<battle::Battle>(std::move(options));
    match_->begin(*battle_);
    player_.emplace(*battle_, sim::Skill::weak, 3);
    // Sent last: the answering notification leads to fight(), and from then on battle_ and player_
    // are used without a check.
    rooms_->send("NTF_CLIENT_BATTLE_SCENE_OK", Value::list({""}));
  }

  void fight(const Value&) {
    battle_->resume(battle::PauseReason::Start);
    core::TickManager::instance().addEventListener(base::handler(this, &Rival::tick));
  }

  void tick(const core::TickEvent& event) {
    // The battle moves first, so the simulated player acts on the state of this tick and not of
    // the one before.
    battle_->tick(event.interval);
    player_->tick(event.interval);
  }

  base::Scope scope_;
  const Ref<online::Client> service_ = base::make<online::Client>(online::Client::gameTransport());
  const Ref<versus::Client> rooms_ = base::make<versus::Client>(service_);
  Ref<RoomSearch> search_;
  Ref<Match> match_;
  Ref<battle::Battle> battle_;
  // Optional because it needs a finished battle. It's declared after battle_, so it's destroyed
  // before the reference to the battle is given up.
  std::optional<sim::Player> player_;
};

Ref<Rival> rival;

drive::Command command("rival", [](drive::ScriptRunner&, const auto&) {
  rival = base::make<Rival>();
  // Without this, the global reference would keep the opponent until the program's static objects
  // are destroyed.
  core::atGameEnd([] { rival = nullptr; });
  return true;
});

}  // namespace
