/*
 * Plays scripts by turning each line into touches, keys, window events or checks. `runLine` splits
 * a line into words and `runCommand` selects the action; gestures, waits and battles then advance
 * the program through `runFrame`. Objects are looked up again by name whenever they are needed,
 * because frames can move or remove them. Positions are in units of the stage until `toWindow`
 * converts them for `App::touch`. A command fails by returning false or by throwing, and `runLine`
 * turns both into false.
 */
#include "drive/ScriptRunner.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <set>
#include <sstream>
#include <thread>
#include <typeinfo>

#include "base/Log.h"
#include "drive/FrameComparison.h"
#include "drive/Setup.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/display/Renderer.h"
#include "platform/display/TextField.h"
#include "platform/input/Keys.h"
#include "platform/input/Touches.h"
#include "platform/time/Clock.h"
#include "service/Connection.h"
#include "sim/Numbers.h"
#include "sim/Player.h"

namespace drive {
namespace {

using namespace platform;
constexpr double kFrameMs = 1000. / 60;

// Scales a point of the stage into the view port, in pixels. With a port at x 100 that is 1200
// wide, the middle of the stage lands at 700. `position` contains the reverse calculation.
base::Point toWindow(base::Point stage) {
  const base::Rect& port = DisplayPlatform::viewPort();
  return {port.x + stage.x * port.width / kStageWidth, port.y + stage.y * port.height / kStageHeight};
}

// Goes through the children from last to first, so that the topmost match wins. An object is
// tested before its children, and so wins over a child of the same name. One with empty bounds
// isn't returned, but its children are still searched.
DisplayObject* find(DisplayObject* object, const std::string& name) {
  if (!object || !object->visible() || object->alpha() <= 0) return nullptr;
  if (object->name == name && !object->stageBounds().empty()) return object;
  auto* container = dynamic_cast<Container*>(object);
  for (int i = container ? container->numChildren() - 1 : -1; i >= 0; --i)
    if (DisplayObject* found = find(container->childAt(i), name)) return found;
  return nullptr;
}

// Returns the object itself if it is a text, or else the first visible text in it. Returns null if there is none.
const TextField* firstTextIn(const DisplayObject* object) {
  // Unlike `find`, this looks at the children from first to last and ignores their alpha.
  if (!object || !object->visible()) return nullptr;
  if (auto* field = dynamic_cast<const TextField*>(object)) return field;
  auto* container = dynamic_cast<const Container*>(object);
  for (int i = 0; container && i < container->numChildren(); ++i)
    if (const TextField* field = firstTextIn(container->childAt(i))) return field;
  return nullptr;
}

// For objects under `NativeStage::root()` the result is in pixels of the window, not in units of
// the stage.
base::Point centerOf(DisplayObject* object) {
  base::Rect box = object->stageBounds();
  return {box.x + box.width / 2, box.y + box.height / 2};
}

struct Button {
  std::string name;  // if the button has no name, that of its closest named parent
  base::Point center;
};

// Adds all buttons that a finger can reach.
void findButtons(DisplayObject* object, const std::string& within, std::vector<Button>& into) {
  if (!object->visible() || object->alpha() <= 0 || !object->touchable()) return;
  // Passes the closest name down, so that a button without a name can still be reported.
  const std::string& name = object->name.empty() ? within : object->name;
  base::Point center = centerOf(object);
  // The hit is often a picture or text inside the button, so `isInside` is needed instead of a
  // comparison. A button whose center is covered by something else is left out.
  if (object->buttonMode && Stage::current()->hit(center)->isInside(object)) into.push_back({name, center});
  auto* container = dynamic_cast<Container*>(object);
  for (int i = 0; container && i < container->numChildren(); ++i) findButtons(container->childAt(i), name, into);
}

// Searches the game's stage but not the native one, so native objects are missing from the
// messages that list visible buttons.
std::vector<Button> buttons() {
  std::vector<Button> found;
  if (Stage::current()) findButtons(Stage::current(), "", found);
  return found;
}

std::string buttonNames() {
  // The set sorts the names and drops duplicates.
  std::set<std::string> names;
  for (const Button& button : buttons())
    if (!button.name.empty()) names.insert(button.name);
  return fmt::format("{}", fmt::join(names, ", "));
}

// Returns the reason why a tap can't reach the object, or an empty string if it can.
std::string tapError(const std::string& name) {
  DisplayObject* object = findShown(name);
  if (!object) return "isn't visible";
  // Native objects lie above the game's stage, so neither its blocked input nor its other objects
  // matter to them. Without a stage, `findShown` can only have found a native object.
  if (!Stage::current() || object->root() == NativeStage::root()) return "";
  if (!Stage::current()->input()) return "can't be tapped while input is blocked";
  if (Touches::of(Stage::current())->ignoresTapAt(centerOf(object))) return "would take this for a double tap";
  DisplayObject* hit = Stage::current()->hit(centerOf(object));
  if (hit && hit->isInside(object)) return "";
  while (hit && hit->name.empty()) hit = hit->parent();
  // `hit` is now the closest named object around the one that was hit, or null if none has a name.
  return fmt::format("can't be tapped; the tap would reach {}", hit ? hit->name : "nothing");
}

// Returns the processor time that this thread has used, in ms. Other programs on the machine don't affect it.
double processorTime() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  // 2 s and 500,000,000 ns give 2500 ms.
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

// Joins the words with single spaces, so a run of spaces in the script becomes one. Returns an
// empty text if there is no word at `first`.
std::string textFrom(const std::vector<std::string>& words, std::size_t first) {
  std::string text;
  for (std::size_t i = first; i < words.size(); ++i) text += (i > first ? " " : "") + words[i];
  return text;
}

service::Connection::State connectionStateNamed(const std::string& state) {
  static const std::map<std::string, service::Connection::State> states = {
      {"online", service::Connection::Whole},
      {"offline", service::Connection::Cut},
      {"no-answers", service::Connection::RepliesLost}};
  auto known = states.find(state);
  if (known == states.end()) throw std::runtime_error("the state must be online, offline or no-answers");
  return known->second;
}

void logObject(DisplayObject* object, int depth) {
  base::Rect box = object->stageBounds();
  // Pads an empty string to twice the depth, which indents each level by two spaces. Hidden
  // objects are logged too, so that a script's author can see why a name isn't found.
  std::string line = fmt::format(
      "{:>{}}{} \"{}\" {:.0f} {:.0f} {:.0f}x{:.0f}", "", depth * 2, typeid(*object).name(), object->name, box.x, box.y,
      box.width, box.height);
  if (!object->visible()) line += " hidden";
  if (!object->touchable()) line += " untouchable";
  base::log("{}", line);
  if (auto* container = dynamic_cast<Container*>(object))
    for (int i = 0; i < container->numChildren(); ++i) logObject(container->childAt(i), depth + 1);
}

void logTree() {
  if (Stage::current())
    logObject(Stage::current(), 0);
  else
    base::log("there is no stage");
}

}  // namespace

DisplayObject* findShown(const std::string& name) {
  // Native objects come first because they lie above the stage.
  DisplayObject* native = find(NativeStage::root(), name);
  return native ? native : find(Stage::current(), name);
}

bool canTap(const std::string& name) { return tapError(name).empty(); }

// Turns "name:btnStart" into "btnStart". `expect` sends words here that it doesn't know, so a
// misspelled condition ends in this message.
std::string nameIn(const std::string& condition) {
  if (!condition.starts_with("name:"))
    throw std::runtime_error(fmt::format("unknown condition {}; objects are written like name:btnStart", condition));
  return condition.substr(5);
}

bool ScriptRunner::run(const std::string& script) {
  std::istringstream lines(script);
  std::string line;
  // Counts empty lines and comments too, so the number in the log is that of the line in the
  // script.
  for (int number = 1; std::getline(lines, line); ++number) {
    if (runLine(line)) continue;
    base::log("line {} failed: {}; visible buttons: {}", number, line, buttonNames());
    return false;
  }
  return true;
}

// Goes on after a failure, unlike `run`, and returns false at the end if a line has failed. No
// frame runs while `getline` waits for the next command.
bool ScriptRunner::runLive(std::istream& commands) {
  bool succeeded = true;
  for (std::string line; !App::exiting() && std::getline(commands, line);) {
    if (runLine(line)) {
      base::log("done: {}", line);
    } else {
      base::log("failed: {}; visible buttons: {}", line, buttonNames());
      succeeded = false;
    }
  }
  return succeeded;
}

bool ScriptRunner::runLine(const std::string& line) {
  // Cuts off a comment. Without a #, `find` returns npos and `substr` keeps the whole line.
  std::istringstream text(line.substr(0, line.find('#')));
  Words words;
  for (std::string word; text >> word;) words.push_back(word);
  if (words.empty()) return true;
  // Functions below can throw a message instead of passing errors up. A missing argument also ends
  // here, since `words.at` throws.
  try {
    return runCommand(words);
  } catch (const std::exception& error) {
    base::log("{}: {}", words[0], error.what());
    return false;
  }
}

void ScriptRunner::runFrame(double milliseconds) {
  if (options_.stepsClock)
    Clock::step(milliseconds);
  else
    std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(milliseconds));
  // Measures `runOnce` alone, so neither the sleep nor the comparison of frames counts as time of
  // the program.
  double start = processorTime();
  App::runOnce();
  double took = processorTime() - start;
  processorTime_ += took;
  longestFrame_ = std::max(longestFrame_, took);
  if (options_.comparison) options_.comparison->compare();
}

// Can end up to a frame late in the foreground: with a stepped clock, 20 ms take two frames, or
// 33.3 ms. In the background the last step is shortened, so 2500 ms become steps of 1000, 1000 and
// 500.
void ScriptRunner::wait(double milliseconds) {
  constexpr double kBackgroundStepMs = 1000;  // longer steps, since scripts let whole nights pass in the background
  for (double end = Clock::now() + milliseconds; Clock::now() < end && !App::exiting();)
    runFrame(App::active() ? kFrameMs : std::min(end - Clock::now(), kBackgroundStepMs));
}

static double numberAt(const std::vector<std::string>& words, std::size_t i) {
  if (i >= words.size()) throw std::runtime_error("a number is missing");
  return sim::numberIn<double>(words[i]);
}

// Returns units of the stage in each case, because callers pass the result through `toWindow`.
base::Point ScriptRunner::position(const Words& words, std::size_t first) const {
  if (!words.at(first).starts_with("name:")) return {numberAt(words, first), numberAt(words, first + 1)};
  DisplayObject* object = findShown(words[first].substr(5));
  if (!object)
    throw std::runtime_error(
        fmt::format("there is no visible object named {}; visible buttons: {}", words[first].substr(5), buttonNames()));
  base::Point center = centerOf(object);
  if (object->root() != NativeStage::root()) return center;
  const base::Rect& port = DisplayPlatform::viewPort();  // objects above the game's stage are placed in pixels
  // Reverses `toWindow`, so that the later conversion leads back to the same pixel.
  return {(center.x - port.x) * kStageWidth / port.width, (center.y - port.y) * kStageHeight / port.height};
}

// The order of the tests matters. The first five commands return their own result and can't be
// replaced. Registered commands come next, so one named "wait" or "tap" would take the place of
// the command below.
bool ScriptRunner::runCommand(const Words& words) {
  const std::string& command = words[0];
  if (command == "until") return until(words);
  if (command == "expect") return expect(words);
  // With `on` as the last word, the line succeeds even if the battle has no result yet or was
  // left.
  if (command == "fight") return fight(numberAt(words, 1), words.back() == "won") || words.back() == "on";
  if (command == "swap") return swap();
  if (command == "shot") {
    std::filesystem::create_directories(options_.screenshotFolder);
    return Renderer::screenshot(options_.screenshotFolder + "/" + words.at(1));
  }
  if (auto own = Command::all().find(command); own != Command::all().end())
    return own->second(*this, {words.begin() + 1, words.end()});
  if (command == "wait")
    wait(numberAt(words, 1));
  else if (command == "tap" && words.at(1).starts_with("name:"))
    tapOn(words[1].substr(5));
  else if (command == "tap")
    tap(position(words, 1));
  else if (command == "drag")
    drag(position(words, 1), position(words, 3), numberAt(words, 5));
  else if (command == "monkey")
    monkey(std::uint64_t(numberAt(words, 1)), numberAt(words, 2));
  else if (command == "key")
    pressKey(words.at(1));
  else if (command == "memory")
    Device::overrideMemory(std::uint32_t(numberAt(words, 1)));
  else if (command == "connection")
    connection().state = connectionStateNamed(textFrom(words, 1));
  else if (command == "say")
    base::log("{}", textFrom(words, 1));
  else if (command == "tree")
    logTree();
  else if (command == "stats")
    logStats();
  else {
    // Any other word must be an event. It gets one frame, so that the program can react before the
    // next line. An unknown word throws before that frame.
    simulateEvent(words);
    runFrame();
  }
  return true;
}

// Simulates an event of the device or the window.
void ScriptRunner::simulateEvent(const Words& words) {
  const std::string& what = words[0];
  if (what == "press" || what == "move" || what == "lift") {
    // `tap` and `drag` use finger 0, so a script that holds a finger down meanwhile should give it
    // another number.
    int number = int(numberAt(words, 1));
    base::Point& finger = fingers_[number];  // `lift` has no position, and uses the last one
    if (what != "lift") finger = toWindow(position(words, 2));
    App::touch(number, what == "press" ? Finger::Down : what == "move" ? Finger::Move : Finger::Up, finger);
  } else if (what == "type")
    Keys::typed().send(textFrom(words, 1));
  else if (what == "size")
    App::resize(int(numberAt(words, 1)), int(numberAt(words, 2)));
  else if (what == "minimize")
    App::minimize();
  else if (what == "restore")
    App::restore();
  else if (what == "drop-context")
    Renderer::recreateContext();
  else
    throw std::runtime_error("unknown command");
}

// The frame between press and release lets the program see the key while it is down.
void ScriptRunner::pressKey(const std::string& name) {
  static const std::map<std::string, int> names = {
      {"BACK", key::kBack},
      {"ENTER", key::kEnter},
      {"BACKSPACE", key::kBackspace},
      {"TAB", key::kTab},
      {"SPACE", key::kSpace}};
  auto known = names.find(name);
  if (known == names.end() && name.size() > 1) throw std::runtime_error("unknown key " + name);
  // A single character stands for its own key in upper case: "p" and "P" both give 80.
  int code = known != names.end() ? known->second : std::toupper(name[0]);
  Keys::press({code});
  runFrame();
  Keys::release(code);
  runFrame();
}

// Sets the measured processor time back to zero, so the next `stats` covers the time from here on.
void ScriptRunner::logStats() {
  base::log(
      "{} draw calls, {:.1f} MB of textures, {} objects; clock {:.0f} ms; processor time {:.0f} ms, longest frame "
      "{:.0f} ms",
      Renderer::lastFrame().drawCalls(), double(TextureRoot::memory()) / 1e6, base::countLivingObjects(), Clock::now(),
      std::exchange(processorTime_, 0), takeLongestFrame());
}

// Waits until the object is visible, doesn't move any more, and can be tapped.
void ScriptRunner::waitUntilTappable(const std::string& name) {
  constexpr double kTimeoutMs = 5000, kMaxMovement = 0.5;  // movement per frame, in units of the stage
  // Lies far outside the stage, so the first look at the object always counts as movement. At
  // least one frame must therefore pass before the object can be found at rest.
  base::Point before{-1e9, -1e9};
  for (double end = Clock::now() + kTimeoutMs;; runFrame()) {
    std::string error = tapError(name);
    if (DisplayObject* object = findShown(name)) {
      // `exchange` stores the new center and returns the previous one.
      base::Point now = centerOf(object), moved = now - std::exchange(before, now);
      // Reports movement only if there is no other error, which would tell more about the cause.
      if (error.empty() && std::hypot(moved.x, moved.y) > kMaxMovement) error = "is still moving";
    }
    // Success is tested before the time limit, so an object that becomes ready in the last frame
    // still counts.
    if (error.empty()) return;
    if (Clock::now() >= end || App::exiting()) throw std::runtime_error(fmt::format("{} {}", name, error));
  }
}

// Whether a number follows the condition, which is then the time limit. The number in `until draws 40` is part of the
// condition.
static bool endsWithTime(const std::vector<std::string>& words) {
  static const std::map<std::string, std::size_t> argumentCounts = {
      {"draws", 1}, {"textures", 1}, {"log", 1}, {"tap", 1}, {"text", 2}};
  // After "no", the condition stands one word later. In `until no name:shop 3000` it is word 2 and
  // has no arguments, so the fourth word is the limit.
  const std::size_t condition = words.at(1) == "no" ? 2 : 1;
  const auto known = argumentCounts.find(words.at(condition));
  const std::size_t argumentCount = known == argumentCounts.end() ? 0 : known->second;
  // `until draws 40` has three words, which isn't more than 1 + 1 + 1, so 40 belongs to the
  // condition. In `until draws 40 9000` there are four, and 9000 is the limit.
  return words.size() > condition + 1 + argumentCount && std::isdigit(static_cast<unsigned char>(words.back()[0]));
}

// Takes a copy of the words, because the limit must be removed before `expect` reads them; it
// would otherwise become part of a text. A condition that already holds succeeds without running a
// frame.
bool ScriptRunner::until(Words words) {
  double timeoutMs = 5000;
  if (endsWithTime(words)) {
    timeoutMs = numberAt(words, words.size() - 1);
    words.pop_back();
  }
  for (double end = Clock::now() + timeoutMs; !expect(words); runFrame())
    if (Clock::now() >= end || App::exiting()) return false;
  return true;
}

// Tests the condition as it is now and runs no frame. `until` repeats this test between frames.
bool ScriptRunner::expect(const Words& words) {
  const std::string& what = words.at(1);
  // An upper limit: 40 passes with 40 draw calls or fewer. The same goes for textures, in millions
  // of bytes.
  if (what == "draws") return Renderer::lastFrame().drawCalls() <= numberAt(words, 2);
  if (what == "textures") return double(TextureRoot::memory()) / 1e6 <= numberAt(words, 2);
  if (what == "input") return Stage::current() && Stage::current()->input();
  // Drops the first word, so that "no" takes the place of the command and the condition stands at
  // index 1 again. `expect no tap name:shop` tests {"no", "tap", "name:shop"}.
  if (what == "no") return !expect({words.begin() + 1, words.end()});
  if (what == "log") {
    std::string text = textFrom(words, 2);
    auto lines = base::recentLog();
    return std::any_of(
        lines.begin(), lines.end(), [&](const std::string& line) { return line.find(text) != line.npos; });
  }
  if (what == "tap") return canTap(nameIn(words.at(2)));
  if (what == "text") {
    const TextField* field = firstTextIn(findShown(nameIn(words.at(2))));
    // The whole text must be equal, while `log` accepts a part of a line.
    return field && field->text() == textFrom(words, 3);
  }
  return findShown(nameIn(what));
}

void ScriptRunner::drag(base::Point from, base::Point to, double milliseconds) {
  // A drag of 410 ms makes 24 moves, one a frame. Even the shortest drag makes two, so the finger
  // is seen on its way and not just at the end.
  int steps = std::max(2, int(milliseconds / kFrameMs));
  App::touch(0, Finger::Down, toWindow(from));
  runFrame();
  for (int i = 1; i <= steps; ++i) {
    // Reaches 1 in the last step, so the finger is already at its goal for a frame before it
    // lifts.
    double share = double(i) / steps;
    App::touch(0, Finger::Move, toWindow({from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share}));
    runFrame();
  }
  App::touch(0, Finger::Up, toWindow(to));
  runFrame();
}

// Taps like a real finger, which stays down for four frames and moves a little.
void ScriptRunner::tap(base::Point at) {
  base::Point moved{at.x + 2, at.y + 3};
  App::touch(0, Finger::Down, toWindow(at));
  runFrame();
  runFrame();
  App::touch(0, Finger::Move, toWindow(moved));
  runFrame();
  runFrame();
  App::touch(0, Finger::Up, toWindow(moved));
  runFrame();
}

// Repeats the tap if it is canceled, for example because a popup has opened.
void ScriptRunner::tapOn(const std::string& name) {
  constexpr int kTries = 3;
  bool isTapped = false;
  for (int tries = 0; tries < kTries && !isTapped; ++tries) {
    waitUntilTappable(name);
    // Can't be null: `waitUntilTappable` has just found the object, and no frame has run since.
    DisplayObject* object = findShown(name);
    isTapped = object->root() == NativeStage::root();  // taps above the game's stage are never canceled
    // Belongs to this try, like the listener, which refers to local variables and mustn't outlive
    // them.
    base::Scope scope;
    // Each touch event overwrites the flag, so the last one decides: a lift leaves true, a
    // cancellation leaves false. If no event arrives, the flag stays false and the tap is
    // repeated.
    object->touched().add({scope, [&](const TouchEvent& event) { isTapped = !event.touches.back().cancelled; }});
    tap(position({"name:" + name}, 0));
  }
  if (!isTapped) throw std::runtime_error(name + ": each tap was canceled");
}

static battle::Battle& currentBattle() {
  auto* battle = battle::Battle::current();
  if (!battle) throw std::runtime_error("there is no battle");
  return *battle;
}

// Returns the middle of two neighboring cells whose swap makes a match.
static std::pair<base::Point, base::Point> anyMove(const board::GemMapData& board) {
  for (auto [from, to] : board.swaps())
    if (board.isMove(*from, *to))
      return {board::GemCoord::getStandLocFromCoord(from->cell), board::GemCoord::getStandLocFromCoord(to->cell)};
  throw std::runtime_error("the board accepts no move");
}

// Makes a move with a slow finger as soon as the board rests, and waits until it rests again.
bool ScriptRunner::swap() {
  constexpr double kDragMs = 800, kTimeoutMs = 8000;
  const battle::Battle& battle = currentBattle();
  // Runs a frame before its first test, so that the board can react to the finger before it is
  // asked whether it rests.
  auto waitForRest = [&] {
    for (const double end = Clock::now() + kTimeoutMs; Clock::now() < end;) {
      runFrame();
      // Must come before the next line, because `battle` mustn't be used once another battle, or
      // none, is current.
      if (battle::Battle::current() != &battle) throw std::runtime_error("the battle has ended");
      if (battle.runs(battle::Whole) && battle.board->clickEnable() && Stage::current()->input()) return;
    }
    throw std::runtime_error("the battle stands still");
  };
  waitForRest();
  const auto [from, to] = anyMove(*battle.board);
  const int turns = battle.board->totalTurnCount();
  drag(from, to, kDragMs);
  waitForRest();
  // The count was read while the board rested, so an equal count now means that the drag wasn't
  // accepted as a move.
  if (battle.board->totalTurnCount() == turns) throw std::runtime_error("the finger has made no move");
  return true;
}

// Plays the battle in steps of 50 ms, which is precise enough here, and taps through the texts of a lesson.
bool ScriptRunner::fight(double seconds, bool won) {
  constexpr int kStepMs = 50, kTapIntervalMs = 700;
  battle::Battle* battle = &currentBattle();
  sim::Player player(*battle, sim::Skill::average, 1);
  int time = 0;
  // The limit is in seconds and `time` in ms. A result ends the loop early.
  for (; time < seconds * 1000 && battle->judge->result() == battle::Result::None; time += kStepMs) {
    player.tick(kStepMs);
    runFrame(kStepMs);
    // Must follow the frame directly, since the loop's condition uses the battle again.
    if (battle::Battle::current() != battle) return false;  // the battle was left
    // Works because 700 is a multiple of 50: it taps at 0, 700, 1400 and so on. With steps of 60
    // ms it would tap only every 4200 ms. The five frames of a tap aren't added to `time`.
    if (time % kTapIntervalMs == 0 && findShown("GuideManager")) tap({480, 600});
  }
  // Declares the win after the loop, however far the simulated player has come.
  if (won) battle->judge->playerWin();
  // A defeat is a result too, and so also returns true.
  return battle->judge->result() != battle::Result::None;
}

// Makes random input for the given time. The seed fixes the random numbers, so a run can be
// repeated as far as the program itself behaves the same.
void ScriptRunner::monkey(std::uint64_t seed, double seconds) {
  base::Random random(seed);
  App::refuseExit(true);
  auto anywhere = [&] { return base::Point{random.next() * kStageWidth, random.next() * kStageHeight}; };
  auto button = [&] {
    // Looks for the buttons again at each call, as the screen may have changed. Without buttons,
    // any point will do.
    const std::vector<Button> all = buttons();
    return all.empty() ? anywhere() : all[std::size_t(random.below(int(all.size())))].center;
  };
  constexpr int kThirdFinger = 2;
  base::Point position;
  bool isThirdDown = false;
  auto toggleThirdFinger = [&] {
    // The position is chosen when the finger goes down and kept, so that it lifts at the same
    // point.
    if (!isThirdDown) position = toWindow(button());
    App::touch(kThirdFinger, isThirdDown ? Finger::Up : Finger::Down, position);
    isThirdDown = !isThirdDown;
  };
  for (double end = Clock::now() + seconds * 1000; Clock::now() < end && !App::exiting();) {
    // Of 100 actions, about 12 are taps with two fingers, 28 taps on buttons, 30 taps anywhere, 18
    // drags, 6 presses of Back, 3 minimize the window, and 3 just wait.
    int what = random.below(100);
    // Independent of the action, so this finger often stays down during taps and drags of the
    // others.
    if (random.below(10) == 0) toggleThirdFinger();
    if (what < 12) {
      base::Point two[] = {toWindow(button()), toWindow(button())};
      // Both fingers go down before the first frame and lift before the second, so the program
      // sees them together.
      for (Finger change : {Finger::Down, Finger::Up}) {
        for (int finger : {0, 1}) App::touch(finger, change, two[finger]);
        runFrame();
      }
      wait(random.next() * 400);
    } else if (what < 70) {
      base::Point at = toWindow(what < 40 ? button() : anywhere());
      App::touch(0, Finger::Down, at);
      wait(random.next() * 120);
      App::touch(0, Finger::Up, at);
      wait(random.next() * 400);
    } else if (what < 88) {
      drag(anywhere(), anywhere(), random.next() * 400);
    } else if (what < 94) {
      Keys::press({key::kBack});
      runFrame();
      Keys::release(key::kBack);
      wait(random.next() * 400);
    } else if (what < 97) {
      App::minimize();
      wait(random.next() * 300);
      App::restore();
    } else {
      wait(random.next() * 2000);
    }
  }
  // Leaves no finger down for the next command.
  if (isThirdDown) toggleThirdFinger();
  App::refuseExit(false);
}

}  // namespace drive
