/*
 * Runs the versus lobby from the search to the switch into the battle scene, and shows the result
 * afterwards. The views are built once the images have loaded. A search ends with a real player
 * or, after a time limit, with a robot, and both take the same path: record the opponent, wait
 * until it is shown, take a heart, greet, enter the scene. The state of the match lives in the
 * shared `rooms_->matching`, and stopMatching() is the common way out when a step fails.
 */
#include "game/versus/FormPVP.h"

#include "base/Join.h"
#include "base/Numbers.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Panel.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/challenge/FormLeaderBoard.h"
#include "game/common/AssetsManager.h"
#include "game/common/Hand.h"
#include "game/common/LevelUpForms.h"
#include "game/effects/FlyingHeart.h"
#include "game/scenes/Switch.h"
#include "game/shop/HeartOffer.h"
#include "game/versus/BoxChangeShow.h"
#include "game/versus/BoxPVPEnergy.h"
#include "game/versus/PVPRobotManager.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Session.h"
#include "rules/profile/Versus.h"

namespace versus {

using platform::kStageWidth;

using base::make, base::Ref, base::Value;
using challenge::FormLeaderBoard;
using core::FuncOrderManager;
using media::VexelUtil::put;
using profile::Player, profile::Versus;
using texts::Text;
using Rooms = PVPRoomConnectionManager;

namespace {

constexpr std::uint32_t kEffects[] = {
    resources::Flame, resources::Search, resources::Electricity, resources::LevelUpBelow, resources::LevelUpAbove};
constexpr std::uint32_t kEffectPictures[] = {7, 8, 9};

PVPRobotManager& robot() { return PVPRobotManager::getInstance(); }

// Asks the service for the player's rank. The answer is ignored if another account has logged in meanwhile.
void askRank(int board, int index, void (*store)(int), const std::function<void()>& changed) {
  auto& client = online::Client::getInstance();
  auto handleReply = [=, account = client.accountID()](int code, const Value& reply) {
    if (code < 0 || reply["result"].text() != "SUCCESS" || account != online::Client::getInstance().accountID()) return;
    profile::Player::MinorChange change;
    // The reply counts from 0, so 0 becomes rank 1. The fallback -1 becomes 0, which stands for an
    // unknown rank. The addition saturates, so a huge value can't overflow.
    store(base::addSaturating(profile::toInt(reply["ranking_user"], -1), 1));
    changed();
  };
  // Bound to the program rather than the lobby, so the rank is stored even if the lobby has closed
  // by then. That is why `changed` must check for itself that the lobby still exists.
  client.getRankingUser(board, index, 1, {base::Scope::program(), handleReply});
}

}  // namespace

FormPVP::FormPVP(int initStatus)
    : isAfterBattle_(initStatus > 0),
      rooms_(&Rooms::getInstance()),
      drawing_(resources::FormPVPResourceManager, "FormPVP") {
  // Held from construction, so that no popup covers the result while the images load.
  // handleReturn() passes the hold on.
  if (isAfterBattle_) popupHold_ = FuncOrderManager::hold();
}

void FormPVP::onCreate() {
  View::onCreate();
  name = "FormPVP";
  forms::keepToastsLow(scope_);
  // Resets the status that the last battle left behind, because setOpponent() accepts only a match
  // that hasn't started. The result in `battleResultRoomInfo` stays for addPlayers() to show.
  rooms_->matching.cancel();
  loading_ = forms::LoadingAction::start(0);
  resources::FormPVPResourceManager.initResource(scope_, [this] {
    loading_.end();
    build();
  });
}

// The order of these calls matters. Later views lie above earlier ones, so the button stays usable
// above the cover. showMatching() needs the cover, the labels and the opponent, and the event
// handlers need all views, so they come last.
void FormPVP::build() {
  drawing_.picture(*this, "BackGround");
  content_ = put(*this, make<platform::Container>());
  put(*content_, make<BoxPVPEnergy>(drawing_));
  addPlayers();
  addPages();
  addCover();
  addMatchButton();
  showMatching(false);
  askRanks();

  using Bus = core::GlobalEventManager;
  Bus::add(this, Rooms::NOTIFY_ROOM_PLAYER_INFOS_CHANGED, base::handler(this, &FormPVP::handleRoomInfo));
  Bus::add(this, Rooms::NOTIFY_ENTER_BATTLE_PREPARE, base::handler(this, &FormPVP::enterBattlePrepare));
  Bus::add(this, Rooms::NOTIFY_BATTLE_END_TO_FORM_PVP, base::handler(this, &FormPVP::handleReturn));
  secondTimer_.fired().add(base::handler(this, &FormPVP::countSecond));
  // The first tick shows 2 dots, since 1 % 5 + 1 = 2. Then come 3, 4, 5 and, as 5 % 5 + 1 = 1, a
  // single dot again.
  dotTimer_.fired().add({scope_, [this, dots = 1]() mutable { showSearchText(dots = dots % 5 + 1); }});
  // If the menu has appeared while the lobby's images were loading, the lobby has missed the event.
  if (isAfterBattle_ && scenes::isInHudMenu()) handleReturn();
}

void FormPVP::addPlayers() {
  BoxPVPPlayer::Buttons buttons{
      [this](BoxPVPPlayer::Tab tab) { openBoxChangeShow(tab); },
      [] { FormLeaderBoard::show(Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE); }};
  player_ = put(*content_, make<BoxPVPPlayer>(drawing_, BoxPVPPlayer::Left, buttons));
  opponent_ = put(*content_, make<BoxPVPPlayer>(drawing_, BoxPVPPlayer::Right, buttons));
  emblem_ = put(*content_, make<BoxVSEffect>(drawing_));
  Contestant own = thisPlayer();
  // Starts with the old level, so that showLevelUp() can play the change to the new one.
  if (rooms_->isSelfPVPLevelUp()) own.level = rooms_->curPVPLevelBeforeLevelUp;
  player_->setPlayer(own);
  if (!isAfterBattle_) return;
  if (auto one = findContestant(rooms_->battleResultRoomInfo, true)) player_->showResult(one->verdict);
  if (auto one = findContestant(rooms_->battleResultRoomInfo, false)) {
    opponent_->setPlayer(*one);
    opponent_->showResult(one->verdict);
  }
}

void FormPVP::addPages() {
  constexpr double kOverscroll = 150, kTurnDistance = 50;
  const base::Rect& page = drawing_.at("BottomStatus").box;
  strip_ =
      put(*content_,
          make<forms::DragStrip>(
              base::Rect{0, page.y, kStageWidth, page.height},
              forms::DragStrip::Options{
                  .overscroll = kOverscroll,
                  .step = kStageWidth,
                  .turn = forms::onePageBeyond(kTurnDistance),
                  .rested = [this] { updatePages(); }}),
          {0, page.y});
  // There are two pages, each as wide as the stage, so the second one is reached at an offset of
  // one width.
  strip_->setMaxOffset(kStageWidth);
  std::optional<Contestant> battle;
  if (isAfterBattle_) battle = findContestant(rooms_->battleResultRoomInfo, true);
  for (int i : {0, 1}) {
    auto openCostumes = [this, i] { openBoxChangeShow(i); };
    pages_[i] = make<ScorePage>(drawing_, ScorePage::Kind(i), battle, openCostumes);
    // The strip already lies at `page.y`. The negative offset cancels this, so the page keeps the
    // coordinates of the whole drawing.
    put(strip_->content(), pages_[i], {i * kStageWidth, -page.y});
  }
  addArrow("arrow", 1);
  addArrow("previous", 0);
  updatePages();
}

// `page` is the page to which the arrow leads, and also its index in `arrows_`. Arrow 1 is
// therefore visible on page 0, and the mirrored arrow 0 on page 1.
void FormPVP::addArrow(const char* group, int page) {
  constexpr double kBobDistance = 20;
  resources::Drawing drawing = page ? drawing_.in("score") : drawing_.in("records").of(group);
  auto arrow = drawing.picture(*content_, "arrow");
  arrow->name = group;
  if (page == 0) media::VexelUtil::mirror(*arrow);
  input::DisplayUtil::tweenLoopBetweenTwoPoint(
      arrow.get(), {arrow->x() + (page ? kBobDistance : -kBobDistance), arrow->y()}, 0.3);
  auto turnPage = [this, page] {
    forms::ignoreDoubleTap();
    strip_->slideTo(page * kStageWidth, 0.5, platform::ease::backOut);
    // Both arrows vanish during the slide. updatePages() shows the right one when the strip has
    // come to rest.
    for (const auto& one : arrows_) one->setVisible(false);
  };
  bind(arrow, turnPage, input::Press::Fade);
  strip_->addHandle(*arrow);
  arrows_[page] = arrow;
}

void FormPVP::updatePages() {
  // The weak reference may still reach a chooser that is already disposed, so both conditions are
  // needed.
  const bool isChoosing = chooser_ && !chooser_->disposed();  // an arrow would peek out behind the costumes
  for (int i : {0, 1}) {
    pages_[i]->setAnimated(i == strip_->index());
    arrows_[i]->setVisible(i != strip_->index() && !isChoosing);
  }
}

// The cover darkens the lobby during a search. Only the button is above it, which then reads "Stop".
void FormPVP::addCover() {
  constexpr double kBorder = 3;
  constexpr std::uint32_t kBlack = 0, kWhite = 0xFFFFFF;
  cover_ = put(*this, make<platform::Container>());
  cover_->addChild(media::VexelUtil::coverMaskToStage(0, 0.7));
  resources::Drawing drawing = drawing_.in("matching");
  auto addBox = [this](const base::Rect& box, std::uint32_t color) {
    put(*cover_, make<platform::Quad>(box.width, box.height, color), {box.x, box.y});
  };
  const base::Rect& box = drawing.at("matchingBox").box;
  addBox(box, kWhite);
  // Lies on the white box and is 3 smaller on each side, which leaves a white frame.
  addBox({box.x + kBorder, box.y + kBorder, box.width - 2 * kBorder, box.height - 2 * kBorder}, kBlack);
  forms::addPeekingFriend(*cover_, {box.x + box.width, box.y});
  searchText_ = drawing.field(*cover_, "matching");
}

// Players who have reached stage 2 but never fought a versus match see a hand on the button. The rest of the lobby is
// disabled for them.
void FormPVP::addMatchButton() {
  matchButton_ = drawing_.group(*this, {"BtnMatch"});
  fightLabel_ = drawing_.in("score").picture(*matchButton_, "WordPiPei");
  stopLabel_ = drawing_.in("matching").picture(*matchButton_, "WordTingZhi");
  bind(matchButton_, [this] { onBtnMatch(); });
  bool isNew = Versus::getPVPBattleCountTotal() == 0 && profile::Progress::getLastStageIndex() > 0;
  if (!isNew) return;
  const base::Rect& button = drawing_.at("BtnMatch").box;
  hand_ = put(*this, make<common::Hand>(), {button.x + button.width / 2, button.y + button.height});
  hand_->setScaleY(-1);  // points from below, so as not to cover the word
}

// Asks for the ranks on every fifth visit, beginning with the first.
void FormPVP::askRanks() {
  constexpr int kVisitInterval = 5, kLastWeek = 2;
  static int visits = 0;
  // The visit is counted before the login is checked, so a visit while logged out uses up its
  // turn: if the first one fails, the sixth is the next to ask.
  if (visits++ % kVisitInterval != 0 || !online::Client::getInstance().isLogin()) return;
  auto changed = base::ifAlive(scope_, [this] {
    player_->setRank(Versus::getPVPScoreTotalRank());
    pages_[0]->showStatistics();
  });
  askRank(Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE, 0, Versus::setPVPScoreTotalRank, changed);
  askRank(Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE, kLastWeek, Versus::setPVPScoreLastWeekRank, changed);
}

// --- after a battle ---

void FormPVP::handleReturn() {
  constexpr double kResultTime = 3000;  // ms in which the player sees the points that were won, before popups open
  // The empty function exists only to own the hold, and popups may open when it is destroyed after
  // the delay. A search that starts meanwhile takes a hold of its own in `popupHold_`.
  core::Util::callFunctionDelay(scope_, kResultTime, [popups = std::move(popupHold_)] {});
  player_->dropResult();
  opponent_->dropResult();
  if (rooms_->isSelfPVPLevelUp()) showLevelUp();
}

void FormPVP::showLevelUp() {
  rooms_->curPVPLevelBeforeLevelUp = -1;
  int level = Versus::getPVPScoreLevel();
  auto show = [level](const FuncOrderManager::Next& next) {
    const auto& levels = tables::PVPLevelDataManager::PVP_STAGE_LEVEL_DATA_DICT;
    auto row = levels.find(level);
    // A level without a row has no form to show, so the queue moves on at once.
    return row == levels.end() ? next() : common::FormPVPLevelUp::show(row->second, next);
  };
  // The callback owns two holds. Input is released explicitly when the medals have finished. The
  // popup hold lasts as long as the callback itself, so the form pushed inside it waits until
  // then.
  player_->playLevelUp(level, [show, hold = forms::InputHold::take(), popups = FuncOrderManager::hold()] {
    hold.release();
    FuncOrderManager::push(show);  // pushed only now, so that the medals for the new level are shown first
  });
}

// --- searching ---

void FormPVP::onBtnMatch() {
  forms::ignoreDoubleTap();  // the second tap would stop the search
  auto& energy = profile::EnergyManager::getInstance();
  // Comes before the check for hearts, so a search can be stopped even with none left.
  if (rooms_->matching.isSearching()) return stopMatching();
  if (energy.getEnergyPoints() > 0) return startMatching();
  // Runs the whole method again afterwards, so the hearts are counted afresh.
  shop::offerHearts(base::ifAlive(scope_, [this] { onBtnMatch(); }));
}

void FormPVP::startMatching() {
  popupHold_ = FuncOrderManager::hold();
  player_->clearPVPBattleResultView();
  opponent_->clearPVPBattleResultView();
  opponent_->clearPlayerData();
  showMatching(true);
  secondsPassed_ = 0;
  secondTimer_.restart();
  // The new search is created first. Then search() cancels what is left of the previous match
  // before it stores the new one.
  rooms_->matching.search(rooms_->startJoinOrCreateVersusRoom([this] { handleRoomInfo(rooms_->client->roomInfo); }));
}

// Serves both the "Stop" button and every failed step before the battle. cancel() also gives back
// a heart that was already taken.
void FormPVP::stopMatching() {
  rooms_->matching.cancel();
  rooms_->leaveVersusRoom();
  secondTimer_.stop();
  opponent_->clearPlayerData();
  for (const auto& box : {player_, opponent_}) box->hideDialog();
  showMatching(false);
  popupHold_ = nullptr;
}

void FormPVP::showMatching(bool matching) {
  cover_->setVisible(matching);
  fightLabel_->setVisible(!matching);
  stopLabel_->setVisible(matching);
  showSearchText(1);
  if (matching) {
    // A finger may still be down on a costume. Lifting it would open the chooser over the "Stop" button.
    input::DisplayUtil::cancelPresses(this);
    dotTimer_.start();
    opponent_->startMatchingView();
  } else {
    dotTimer_.stop();
    opponent_->stopMatchingView();
  }
  // Once an opponent has been found, the hand stays hidden even when the cover goes, as the match
  // is then under way.
  if (hand_) hand_->setVisible(!matching && !rooms_->matching.isUnderWay());
  content_->setTouchable(!hand_);
  setButtons(matching ? Buttons::OnlyBack : Buttons::All);
}

void FormPVP::showSearchText(int dots) {
  searchText_->setText(Text::TEXT_PVP_MATCHING_WORD + std::string(std::size_t(dots), '.'));
}

void FormPVP::countSecond() {
  // The equality sends this request once per search. The robot steps in on the first tick beyond
  // the limit, and stopMatching() then stops the timer, so this happens once as well.
  if (++secondsPassed_ == Rooms::PVP_MATCHING_TIME_PREPARE_ROBOT) robot().randomRobotNameFromServer();
  if (secondsPassed_ > Rooms::PVP_MATCHING_TIME_LIMIT) fightRobot();
}

void FormPVP::fightRobot() {
  // Leaves the room first, so that no real player can join any more. It also resets the status,
  // without which setOpponent() would refuse the robot.
  stopMatching();
  if (!robot().createRobotRoomInfo()) return forms::toast(Text::TEXT_PVP_MATCHING_TIME_OUT);
  handleOpponent(rooms_->battleResultRoomInfo, Matching::OpponentKind::Robot);
}

// --- starting the battle ---

void FormPVP::handleRoomInfo(const Value& roomInfo) {
  if (!Player::onlineUserData) return forms::toast(Text::TEXT_PVP_NETWORK_DISCONNECT_PROMOT);
  if (auto other = findContestant(roomInfo, false)) opponent_->setPlayer(*other, true);
}

void FormPVP::enterBattlePrepare(const Value& roomInfo) { handleOpponent(roomInfo, Matching::OpponentKind::Player); }

void FormPVP::handleOpponent(const Value& roomInfo, Matching::OpponentKind kind) {
  constexpr int kCheckInterval = 100, kTimeout = 60000;  // ms
  if (!findContestant(roomInfo, true) || !findContestant(roomInfo, false)) return;
  // Refuses a repeated event for the same match, which would otherwise start a second wait and
  // greeting.
  if (!rooms_->matching.setOpponent(kind)) return;
  popupHold_ = FuncOrderManager::hold();
  forms::Layers::empty(forms::Layer::Form);  // such as mail, which would hide the greeting
  if (hand_) hand_->setVisible(false);
  handleRoomInfo(roomInfo);
  secondTimer_.stop();
  // Checks every 100 ms. A lost connection ends the wait too, because startBattlePrepareAction()
  // deals with it. After 60 seconds without either, the match is given up.
  core::Util::waitDo(
      rooms_->matching.life(), kCheckInterval,
      [this] {
        return opponent_->isPlayerPrepared() || rooms_->matching.lostConnection() != Matching::LostConnection::None;
      },
      [this] { startBattlePrepareAction(); }, kTimeout,
      [this] {
        stopMatching();
        forms::toast(Text::TEXT_PVP_MATCHING_TIME_OUT);
      });
}

void FormPVP::startBattlePrepareAction() {
  auto stop = [this] { stopMatching(); };
  // Comes before takeHeart(), so a connection that is already lost costs no heart.
  if (rooms_->remindPlayerWhenOpponentDisconnected(stop)) return;
  if (!rooms_->matching.takeHeart()) return stopMatching();
  // Tied to the life of the match, not of the lobby: a cancelled match must not go on to the
  // greeting.
  playIconEnergyFlyEffect(base::ifAlive(rooms_->matching.life(), [this] { greet(); }));
}

void FormPVP::playIconEnergyFlyEffect(Done done) {
  constexpr base::Point kPlayer{240, 314};
  effects::FlyingHeart::fly(
      *this, kPlayer, std::move(done), {.from = drawing_.in("greeting"), .seconds = 0.5, .growth = 20});
}

void FormPVP::greet() {
  auto enter = base::ifAlive(rooms_->matching.life(), [this] { enterBattleScenePVP(); });
  // The electric effect waits for both dialogs and then enters the battle. go() is called only
  // after both parts have been made.
  base::Join join(rooms_->matching.life(), "greeting", [this, enter] { emblem_->playEffectElectro(enter); });
  for (const auto& box : {player_, opponent_})
    box->playBattlePrepareDialog([ended = join.part(box->name)] { ended(true); });
  join.go();
}

void FormPVP::enterBattleScenePVP() {
  auto stop = [this] { stopMatching(); };
  // Checked again, since the connection may have been lost during the greeting.
  if (rooms_->remindPlayerWhenOpponentDisconnected(stop)) return;
  showMatching(false);
  bool isRobot = rooms_->matching.isAgainstRobot();
  // Must precede the switch of scenes. From here on hasLeftLobby() is true, so closing the lobby
  // doesn't cancel the match.
  rooms_->matching.enterBattle();
  scenes::SwitchCallbacks then;
  // Captures the manager instead of `this`, as the lobby may be gone when the scene has been
  // built.
  if (!isRobot) then.built = [rooms = rooms_] { rooms->awaitOpponent(); };
  scenes::enterGemSceneAction(
      {.stage = PVP_SCENE_STAGE_INDEX,
       .level = PVP_SCENE_LEVEL_INDEX,
       .mode = isRobot ? arena::Mode::Robot : arena::Mode::Online,
       .picture = 1},
      std::move(then));
  // Without a switch no battle will follow. The battle hasn't started yet, so stopping returns the
  // heart.
  if (!scenes::isSwitching()) stopMatching();
}

// --- costumes, and leaving the lobby ---

void FormPVP::openBoxChangeShow(int tab) {
  if (chooser_) return;
  auto chooser = make<BoxChangeShow>(
      tab, base::ifAlive(scope_, [this](const auto& costumes) { player_->setCostume(costumes); }),
      base::ifAlive(scope_, [this] { updatePages(); }));
  // Only a weak reference, so the lobby doesn't keep the chooser alive. It also blocks a second
  // chooser while the first one exists.
  chooser_ = chooser.get();
  chooser->open();
  updatePages();
}

bool FormPVP::back() {
  if (rooms_->matching.isSearching()) stopMatching();
  return false;
}

void FormPVP::interrupted() {
  // Covers the search and the time with an opponent, up to enterBattle(). A match already on its
  // way into the scene goes on.
  if (rooms_->matching.isPreparing()) stopMatching();
}

// Leaves the match immediately, so that the opponent doesn't wait in vain.
void FormPVP::leaving() {
  if (!rooms_->matching.hasLeftLobby()) rooms_->matching.cancel();
}

void FormPVP::onDisposed() {
  loading_.end();
  popupHold_ = nullptr;
  if (chooser_) chooser_->dispose();
  // On the way into the battle, the match and its room info must outlive the lobby. Otherwise the
  // match is cancelled and the shown result is forgotten.
  if (!rooms_->matching.hasLeftLobby()) {
    rooms_->matching.cancel();
    rooms_->battleResultRoomInfo = {};
  }
  resources::FormPVPResourceManager.clear();
  resources::DataGameEffectResource.disposeSpecifiedRes({std::begin(kEffects), std::end(kEffects)});
  resources::DataGameEffectImageResource.disposeSpecifiedRes({std::begin(kEffectPictures), std::end(kEffectPictures)});
  common::AssetsManager::disposeShows();
}

}  // namespace versus
