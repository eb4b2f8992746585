// Test scenes "battle" and "lesson": battles without the menu. Only "lesson" shows the lessons of the levels. The
// launch parameter "level=21" selects the level to begin with. It counts all levels of the campaign from 0. The battles
// are in Baby Mode, or with "mustache=1" in Mustache Mode.
//
//   key N          starts the next level
//   key P          starts the same level again
//   key O          lets the player place heroes
//   key A          lets the program make the moves, or stops that
//   key W, L       wins or loses the battle
//   key H          damages the player's flower
//   key M          uses up all moves
//   key T          rearranges the board: the only possible move then swaps two striped cells
//   key D          gives the player 40 diamonds
//   key C          shows the result of a challenge run
//   key U, V       shows the window for a new challenge level, or a new versus level
//   level 2-7      enters this level
//   research 2-7   gives the player the research that most players have when they get to this level
//   battles 25     plays this many levels, three times, and fails if objects are left over
#include "rules/battle/Battle.h"
#include "base/Log.h"
#include "drive/ScriptRunner.h"
#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/forms/View.h"
#include "game/battle/GemScene.h"
#include "game/battleui/FormChallengeResult.h"
#include "game/common/LevelUpForms.h"
#include "game/scenes/Switch.h"
#include "platform/display/Texture.h"
#include "platform/input/Keys.h"
#include "rules/board/Patterns.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"
#include "sim/Campaign.h"
#include "sim/Numbers.h"

namespace {

constexpr int kPerStage = profile::Progress::kLevelsPerStage;
int levelNumber = 0;  // counts all levels from 0

void openLevel() { scenes::enterGemSceneAction({.stage = levelNumber / kPerStage, .level = levelNumber % kPerStage}); }

// Makes the first possible move whenever the board accepts one.
struct AutoPlayer : forms::View {
  void onCreate() override {
    View::onCreate();
    frame().add(base::handler(this, &AutoPlayer::makeMove));
  }
  void makeMove() {
    auto* battle = isEnabled ? battle::Battle::current() : nullptr;
    if (!battle || !battle->takesMoves()) return;
    for (int row = 0; row < board::GemCoord::rowMax; ++row)
      for (int col = 0; col < board::GemCoord::colMax; ++col)
        if (trySwap(*battle->board, {row, col}, {row, col + 1}) || trySwap(*battle->board, {row, col}, {row + 1, col}))
          return;
  }
  static bool trySwap(board::GemMapData& board, board::Cell from, board::Cell to) {
    if (!board::GemCoord::isCellValid(to)) return false;
    using board::Patterns;
    auto types = board.types();
    const std::size_t before = Patterns::matchCells(types).size();  // above 0 if there are three phantoms in a row
    std::swap(types[Patterns::index(from)], types[Patterns::index(to)]);
    if (Patterns::matchCells(types).size() <= before) return false;
    board.changeGemPos(board.gem(from), board.gem(to));
    return !board.clickEnable();
  }
  bool isEnabled = false;
};
base::Weak<AutoPlayer> player;

void leaveOnlyPair(board::GemMapData& board) {
  for (const auto& gem : board.getMapData())
    board.resetGemType(*gem, (gem->cell.col + gem->cell.row % 2 * 3) % 6, board::ModelGem::Plain);
  for (board::Cell cell : {board::Cell{3, 2}, board::Cell{3, 3}})
    board.resetGemType(*board.gem(cell), board.gem(cell)->type(), board::ModelGem::StripeVertical);
  board.addCreateAppointGem(0, board::ModelGem::Plain, {0, 0});
  board.blasts.cancelAsNormal(*board.gem({0, 0}));  // begins a turn
}

void handleKey(int key) {
  auto* battle = battle::Battle::current();
  if (key == 'N') ++levelNumber;
  if (key == 'N' || key == 'P') return openLevel();
  if (key == 'A') player->isEnabled = !player->isEnabled;
  if (key == 'C')
    battleui::FormChallengeResult::show(
        ::battle::RunResult{.stage = 100, .score = 128400, .expBefore = 80, .expGained = 90});
  if (key == 'U') common::FormChallengeLevelUp::show(*tables::ChallengeLevelDataManager::getLevelData(4), [] {});
  if (key == 'V') common::FormPVPLevelUp::show(tables::PVPLevelDataManager::PVP_STAGE_LEVEL_DATA_DICT[3], [] {});
  if (!battle) return;
  if (key == 'O') dynamic_cast<::battle::GemScene&>(*scenes::current()).placeHeroes();
  if (key == 'W') battle->judge->playerWin();
  if (key == 'L') battle->judge->playerLoss();
  if (key == 'D') profile::Player::addDiamond(40);
  if (key == 'H') battle->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  if (key == 'T') leaveOnlyPair(*battle->board);
  if (key == 'M') battle->board->steps.decreaseGemSteps(battle->board->steps.maxGemSteps());
}

void openScene(bool withLessons) {
  config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = withLessons;
  levelNumber = drive::parameter("level");
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& key) { handleKey(key.code); }});
  drive::prepareGame([] {
    auto made = base::make<AutoPlayer>();
    player = made;
    platform::Stage::current()->addChild(made);
    using profile::Player;
    Player::open(
        drive::parameter("mustache") ? Player::PLAYER_DIFFICULTY_MODE_MUSTACHE : Player::PLAYER_DIFFICULTY_MODE_BABY);
    openLevel();
  });
}

// `level` is written like "2-7", or as a number that counts all levels from 0, like "21".
int numberOf(const std::string& level) {
  const std::size_t dash = level.find('-');
  const int first = sim::numberIn<int>(level.substr(0, dash));
  return dash == level.npos ? first : (first - 1) * kPerStage + sim::numberIn<int>(level.substr(dash + 1)) - 1;
}

// Waits until the battle has opened. Another one can only be entered after that.
void awaitBattle(drive::ScriptRunner& runner) {
  for (int tries = 0; tries < 200 && (!battle::Battle::current() || scenes::isSwitching()); ++tries) runner.wait(100);
}

drive::Command level("level", [](drive::ScriptRunner& runner, const std::vector<std::string>& words) {
  awaitBattle(runner);
  levelNumber = numberOf(words.at(0));
  openLevel();
  return true;
});

drive::Command research("research", [](drive::ScriptRunner& runner, const std::vector<std::string>& words) {
  static int won = 0;  // the player already has the research for these levels
  static sim::Researcher researcher;
  awaitBattle(runner);
  for (; won < numberOf(words.at(0)); ++won)
    researcher.win(won + 1, sim::prepare(won / kPerStage, won % kPerStage).scene->awardCP);
  return true;
});

// Compares the numbers of objects after two rounds, since the first one also fills the caches.
drive::Command battles("battles", [](drive::ScriptRunner& runner, const std::vector<std::string>& words) {
  auto round = [&] {
    for (int i = 0; i < sim::numberIn<int>(words.at(0)); ++i)
      if (!runner.run(
              fmt::format("level {}\nwait 4500\nfight 12 won\nwait 2500", i * 7 % profile::Progress::kPlayableLevels)))
        return -1L;
    runner.run("level 0\nwait 6000");
    base::log(
        "{} objects, {:.1f} MB of textures", base::countLivingObjects(), double(platform::TextureRoot::memory()) / 1e6);
    return long(base::countLivingObjects());
  };
  // In the first round, the game creates objects that it keeps. Chance decides which, so later rounds can add a few.
  if (round() < 0) return false;
  long second = round(), third = round();
  return second >= 0 && third >= 0 && third <= second + 20;
});

drive::Setup plain("battle", [] { openScene(false); }), withLessons("lesson", [] { openScene(true); });

}  // namespace
