/*
 * Turns the room's messages into steps of the match. `handle` parses a message, keeps its room
 * info in the client and runs the handler from `kRoomMessages`. When the battle is ready it calls
 * `awaitOpponent`, and the curtain then opens through the opponent's readiness, a timeout or a
 * lost connection. `setBattleResult` accepts the first verdict, and `goBackToFormPVP` leaves the
 * room on the way to the lobby. `matching` is the shared state that decides which of these steps
 * still count.
 */
#include "game/versus/PVPRoomConnectionManager.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/texts/Text.h"
#include "game/scenes/Scenes.h"
#include "game/versus/Contestant.h"
#include "platform/data/Json.h"
#include "rules/profile/Versus.h"

namespace versus {

using base::Value;
using core::GlobalEventManager;
using texts::Text;
using Manager = PVPRoomConnectionManager;

// The room's messages that control the match, and what each one does. `Match` handles the messages that the battle
// itself needs.
struct Manager::RoomMessage {
  const char* type;
  int flagIndex;  // index of the value that tells whether the text after it is compressed
  void (*handler)(Manager& manager, const Value& roomInfo);
};
const Manager::RoomMessage Manager::kRoomMessages[] = {
    {"NTF_USER_JOINED", 1,
     [](auto&, auto& info) { GlobalEventManager::dispatchEvent(NOTIFY_ROOM_PLAYER_INFOS_CHANGED, info); }},
    {"NTF_USER_LEFT", 1,
     [](auto& manager, auto& info) {
       // Reported to `matching` before the event, so that its listeners can already ask there
       // whose connection was lost.
       manager.handleLostConnection(Matching::LostConnection::Opponent);
       GlobalEventManager::dispatchEvent(NOTIFY_USER_LEFT, info);
     }},
    {"NTF_ENTER_BATTLE_PREPARE", 0,
     [](auto&, auto& info) { GlobalEventManager::dispatchEvent(NOTIFY_ENTER_BATTLE_PREPARE, info); }},
    {"NTF_CLIENT_BATTLE_SCENE_OK", 0, [](auto& manager, auto&) { manager.openCurtain(); }},
    {"NTF_BATTLE_RESULT", 0, [](auto& manager, auto& info) { manager.setBattleResult(info); }},
    {"NTF_BATTLE_TIMING_LIMIT", 0, [](auto& manager, auto& info) { manager.setBattleResult(info); }},
};

static base::Ref<Manager> instance;

Manager& Manager::getInstance() {
  if (!instance) {
    instance = base::make<Manager>();
    core::atGameEnd(&Manager::destroy);
  }
  return *instance;
}

void Manager::destroy() {
  // `instance` is emptied first, so a second call, for instance at the game's end after the player
  // has left, does nothing. The local reference keeps the manager alive while its client is
  // cleared.
  if (auto manager = std::exchange(instance, nullptr)) manager->client->clear();
}

void Manager::onCreate() {
  Object::onCreate();
  // The listeners keep a reference to the table's entry, which is possible because the table is
  // static.
  for (const RoomMessage& message : kRoomMessages)
    client->addNotifyListener(
        message.type, {scope_, [this, &message](const Value& values) { handle(message, values); }});
  client->addNotifyListener(
      Client::NOTIFY_SERVER_DISCONNECTED, {scope_, [this] { handleLostConnection(Matching::LostConnection::Own); }});
  scenes::playerLeft().add({scope_, &Manager::destroy});
}

// The text follows its flag: with `flagIndex` 1, the flag is value 1 and the text is value 2. A
// text that isn't a JSON record is dropped, and the client keeps its earlier room info.
void Manager::handle(const RoomMessage& message, const Value& values) {
  auto info =
      platform::parseJson(Client::getStringFromMessage(values, std::size_t(message.flagIndex) + 1, message.flagIndex));
  if (!info || !info->isRecord()) return;
  client->roomInfo = *info;
  message.handler(*this, *info);
}

// --- finding an opponent ---

base::Ref<RoomSearch> Manager::makeSearch(
    std::vector<RoomSearch::Goal> goals, std::function<void()> found, const std::string& opponentID) {
  const std::string& type = config::ConfigDynamic::MULTIPLAY_PVP_ROOM_TYPE;
  Value own = newPVPPlayerData();
  if (!opponentID.empty()) own.set("waitingFor", opponentID);
  return base::make<RoomSearch>(client, type, own, std::move(goals), std::move(found));
}

// First looks for a room whose owner waits for this player.
base::Ref<RoomSearch> Manager::startJoinOrCreateVersusRoom(std::function<void()> found) {
  Value reserved = Value::record({{"waitingFor", profile::Player::getOnlineUserID()}});
  // The first goal has no room to open, so if nobody waits for this player, the search moves on to
  // the second. That one accepts any joinable room, or opens a new one.
  return makeSearch({{reserved}, {Value::record(), newPVPRoomData()}}, std::move(found));
}

// Works whichever player searches first: one opens a room reserved for the other, and the other
// looks for exactly that room. With a single goal, the search never falls back to strangers.
base::Ref<RoomSearch> Manager::versusPlayer(const std::string& opponentID, std::function<void()> found) {
  Value own = newPVPRoomData();
  own.set("waitingFor", opponentID);
  Value opponentsRoom = Value::record({{"userID", opponentID}, {"waitingFor", profile::Player::getOnlineUserID()}});
  return makeSearch({{opponentsRoom, own}}, std::move(found), opponentID);
}

// --- the match ---

void Manager::handleLostConnection(Matching::LostConnection whose) {
  matching.handleLostConnection(whose);
  if (whose == Matching::LostConnection::Own) GlobalEventManager::dispatchEvent(NOTIFY_SERVER_DISCONNECTED);
  openCurtain();
}

void Manager::awaitOpponent() {
  // Removes the previous battle's result. It would also erase the room that `createRobotRoomInfo`
  // stores before a battle.
  battleResultRoomInfo = {};
  // A connection that is already gone can't bring the opponent's message, so this is checked
  // before the wait begins.
  if (!client->isConnected()) matching.handleLostConnection(Matching::LostConnection::Own);
  if (matching.lostConnection() != Matching::LostConnection::None) return openCurtain();
  // After 30 seconds of silence, the opponent counts as lost. The timer is bound to the match's
  // life, so it can't fire for a match that was cancelled.
  waitTimer_ = platform::Timers::set(matching.life(), PVP_BATTLE_SCENE_OK_TIMEOUT, [this] {
    handleLostConnection(Matching::LostConnection::Opponent);
  });
  client->send("NTF_CLIENT_BATTLE_SCENE_OK", Value::list({""}));
}

// Does nothing unless this player's battle is ready behind the curtain.
void Manager::openCurtain() {
  // Without this, the timeout could still strike during the battle and report an opponent who is
  // there as lost.
  platform::Timers::cancel(waitTimer_);
  scenes::openCurtain();
}

bool Manager::remindPlayerWhenOpponentDisconnected(
    const std::function<void()>& beforeMessage, const std::function<void()>& closed) {
  const Matching::LostConnection lost = matching.lostConnection();
  // Once there is a verdict, the match is no longer under way, and a lost connection needs no
  // message.
  if (!matching.isUnderWay() || lost == Matching::LostConnection::None) return false;
  const std::string& text = lost == Matching::LostConnection::Own ? Text::TEXT_PVP_MATCHING_SELF_DISCONNECT
                                                                  : Text::TEXT_PVP_MATCHING_OPPENENT_DISCONNECT;
  matching.cancel();
  leaveVersusRoom();  // otherwise an opponent who is only late would start to fight alone
  if (beforeMessage) beforeMessage();
  using forms::FormConfirm;
  FormConfirm::show(text, {.yes = closed, .no = closed, .type = FormConfirm::Type::ConnectionLost});
  return true;
}

// Saves the result immediately, since the player may leave before seeing it.
void Manager::setBattleResult(Value roomInfo) {
  // A time limit that arrives after a result, or the reverse, ends here and can't overwrite what
  // was saved.
  if (!matching.finish()) return;
  roomInfo.set(profile::Versus::PVP_BATTLE_FINISHED, true);
  battleResultRoomInfo = std::move(roomInfo);
  profile::Versus::setPVPBattleResultInfos(battleResultRoomInfo);
}

void Manager::goBackToFormPVP(int status) {
  // Asks for the instance only when it runs, since the manager may have been replaced by then.
  auto leave = [] { getInstance().leaveVersusRoom(); };
  auto seen = [] { GlobalEventManager::dispatchEvent(NOTIFY_BATTLE_END_TO_FORM_PVP); };
  scenes::gotoHudMenuMain({.page = scenes::Page::Versus, .detail = status}, {.covered = leave, .shown = seen});
}

}  // namespace versus
