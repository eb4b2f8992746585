/*
 * Describes the animations of units, effects, gems and pointers as sequences of SVG text, and
 * sorts them into the atlas files where the game looks for them. Nothing is turned into pixels
 * here. `actionSequence` poses a figure at each moment of a move, `effectSequence` takes numbered
 * symbols, and `gemSequence` moves a whole gem. The functions at the end of each section collect
 * these sequences, and `add` names them by number. The order of the lists in this code therefore
 * decides which animation the game shows.
 */
#include "pack/figures/Sequences.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/resources/AssetTables.h"
#include "pack/ContentError.h"

namespace pack {
namespace {

constexpr double kMargin = 64;  // px by which movements may reach beyond the frame of the drawing

}  // namespace

// Pads to two digits: 7 gives `Action_07`, and 123 gives `Action_123`.
std::string actionName(int number) { return fmt::format("Action_{:02}", number); }

Sequence actionSequence(
    const Symbols& symbols, const MoveTables& tables, const std::string& name, const std::string& action) {
  const Symbols::Symbol& symbol = symbols.at(name);
  Figure figure(tables, name, symbol);
  Move move(figure, action);
  base::Point origin = figure.origin();
  auto moments = move.frames();
  // The origin of the figure becomes 0, 0. With a width of 100 and the origin at x = 50, the first
  // rectangle begins at -114 and is 228 wide, and the second, without the margin, goes from -50 to
  // 50. The time per picture is the length divided by their number. The hit counts from 1, so that
  // 0 can mean none.
  Sequence sequence{
      {},
      {-origin.x - kMargin, -origin.y - kMargin, figure.width + 2 * kMargin, figure.height + 2 * kMargin},
      {-origin.x, -origin.y, figure.width, figure.height},
      move.length / double(moments.size()),
      move.hit ? move.hitIndex() + 1 : 0,
      symbol.sheet,
      {}};
  for (double time : moments) {
    auto pose = move.pose(time);
    std::string picture;
    // Segments are joined in the figure's order, so later ones are in front. If all are hidden, an
    // empty picture is still added, which keeps the timing and the index of the hit.
    for (const Figure::Segment& segment : figure.segments)
      if (pose[segment.group].shown) picture += transformed(segment.drawing, pose[segment.group].transform);
    sequence.pictures.push_back(transformed(picture, {1, 0, 0, 1, -origin.x, -origin.y}));
  }
  return sequence;
}

Sequence effectSequence(const Symbols& symbols, const std::string& name, double turn) {
  // The first symbol must exist. Its origin, size, delay and sheet apply to the whole series.
  const Symbols::Symbol& first = symbols.at(name + "-1");
  // Rounding removes tiny errors such as a cosine of 6e-17 at 90 degrees. It also means that
  // `turn` must be a multiple of 90.
  double c = std::round(std::cos(turn * base::kPi / 180)), s = std::round(std::sin(turn * base::kPi / 180));
  // The right matrix applies first: the origin moves to 0, 0, and then the drawing turns about it.
  // As y points down, 90 degrees turn a beam that points right so that it points down.
  base::Matrix turned = base::Matrix{c, s, -s, c} * base::Matrix{1, 0, 0, 1, -first.origin.x, -first.origin.y};
  // Turning can swap the sides: a symbol of 100 by 20 with its origin at 0, 10, turned by 90, gets
  // the frame -10, 0, 20, 100.
  base::Rect frame = turned.bounds({0, 0, first.width, first.height});
  Sequence sequence{{}, frame, frame, first.node.attribute("data-delay").as_double(80), 0, first.sheet, {}};
  // Stops at the first missing number, so the symbols must be numbered without gaps.
  for (int i = 1; const Symbols::Symbol* symbol = symbols.find(fmt::format("{}-{}", name, i)); ++i)
    sequence.pictures.push_back(transformed(contentOf(symbol->node), turned));
  return sequence;
}

// ---------------------------------------------------------------- units

namespace {

constexpr double kDensity = 1.4, kGemDensity = 2;

// `DataLanxModelResource` also has effects on units, and the color marks of germs. These are their first keys.
constexpr std::uint32_t kFirstUnitEffect = 100000, kFirstFlag = 200000;

// The drawing for a key of `DataLanxModelResource`, and those of its actions that the game uses.
struct UnitActions {
  std::string figure;
  // The position in this list is added to the first action number of the key, so an action can
  // appear more than once.
  std::vector<const char*> actions;
};

UnitActions unitActionsOf(std::uint32_t art) {
  static const std::map<std::uint32_t, UnitActions> kSpecialUnits = {
      {50001, {"heart-flower", {"idle", "fun", "hurt"}}},
      {50002, {"hell-door", {"door", "vortex", "door", "black-hole", "door", "ruins", "flash"}}},
      {99999, {"unknown-figure", {"walk"}}}};
  // This must come first: `figureOf` would take 50001 for a germ and return `germ-40001`.
  if (auto other = kSpecialUnits.find(art); other != kSpecialUnits.end()) return other->second;
  // The key 200003 gives `flag-3`, which has a single action.
  if (art >= kFirstFlag) return {fmt::format("flag-{}", art - kFirstFlag), {"mark"}};
  return {figureOf(int(art)), {"walk", "attack", "knocked"}};
}

void add(AnimationAtlas& atlas, int number, Sequence sequence) {
  sequence.name = actionName(number);
  // Fails if the number ranges of two keys in the same file overlap. A key that starts at 3 with
  // three sequences uses 3 to 5, so another one must not start at 5.
  if (std::ranges::count(atlas.sequences, sequence.name, &Sequence::name))
    throw ContentError(
        0, fmt::format("two animations are named {} in {}: correct AssetTables.cpp", sequence.name, atlas.file));
  atlas.sequences.push_back(std::move(sequence));
}

// Adds the sequences of a key to the atlas file in which the game looks for them. Names them as the game expects.
void addToAtlas(
    std::vector<AnimationAtlas>& atlases, const resources::MovieTable& table, std::uint32_t key,
    std::vector<Sequence> sequences) {
  // Normalized, so that different spellings of a path lead to the same atlas.
  const std::string file = fs::path(table.source(key).file).lexically_normal();
  if (file.empty()) throw ContentError(0, fmt::format("the effect {} is missing in AssetTables.cpp", key));
  auto atlas = std::ranges::find(atlases, file, &AnimationAtlas::file);
  // Inserting can move the whole vector, so the iterator that `insert` returns must be used from
  // here on.
  if (atlas == atlases.end()) atlas = atlases.insert(atlas, {file, kDensity, {}});
  int number = table.firstAction(key);
  for (Sequence& sequence : sequences) add(*atlas, number++, std::move(sequence));
}

// Returns the number and the NAME of each effect that is drawn as a series of symbols, NAME-1, NAME-2 … The game knows
// effects by their number, which is in the attribute `data-effect`.
std::vector<std::pair<std::uint32_t, std::string>> drawnEffects(const Symbols& symbols) {
  // A symbol can list several effect numbers, and each gets its own entry with the same name. Only
  // the first symbol of a series is looked at: `beam-1` counts, but `beam-2` and `beam-11` don't.
  std::vector<std::pair<std::uint32_t, std::string>> effects;
  for (auto& [id, symbol] : symbols.all())
    if (id.ends_with("-1"))
      for (double effect : numbersIn(symbol.node.attribute("data-effect").value()))
        effects.emplace_back(std::uint32_t(effect), id.substr(0, id.size() - 2));
  return effects;
}

}  // namespace

std::string figureOf(int art) {
  constexpr int kGermOffset = 10000;
  // 12 gives `unit-12`, and 10003 gives `germ-3`. 10000 itself still counts as a unit.
  return art > kGermOffset ? fmt::format("germ-{}", art - kGermOffset) : fmt::format("unit-{}", art);
}

std::vector<AnimationAtlas> unitAtlases(const Symbols& symbols, const MoveTables& tables) {
  std::vector<AnimationAtlas> atlases;
  for (std::uint32_t art : resources::DataLanxModelResource.keys()) {
    // The keys in this range are effects on units. They are drawn as series of symbols instead of
    // figures, and the second loop adds them.
    if (art >= kFirstUnitEffect && art < kFirstFlag) continue;
    UnitActions unit = unitActionsOf(art);
    std::vector<Sequence> sequences;
    for (const char* action : unit.actions) sequences.push_back(actionSequence(symbols, tables, unit.figure, action));
    addToAtlas(atlases, resources::DataLanxModelResource, art, std::move(sequences));
  }
  for (auto& [effect, name] : drawnEffects(symbols))
    if (effect >= kFirstUnitEffect)
      addToAtlas(atlases, resources::DataLanxModelResource, effect, {effectSequence(symbols, name)});
  return atlases;
}

// ---------------------------------------------------------------- effects

std::vector<AnimationAtlas> effectAtlases(const Symbols& symbols) {
  std::vector<AnimationAtlas> atlases;
  for (auto& [effect, name] : drawnEffects(symbols)) {
    // These belong to `DataLanxModelResource`, and `unitAtlases` adds them.
    if (effect >= kFirstUnitEffect) continue;
    std::vector<Sequence> sequences;
    // Effects whose number ends in 0001 or 0002 are vertical and horizontal beams. A beam has two halves: up and down,
    // or left and right.
    if (int beam = int(effect) % 10000; beam == 1 || beam == 2) {
      // The order gives the halves their action numbers: up before down, and left before right.
      // Symbols of beams must point right, because 0 degrees is the right half.
      sequences.push_back(effectSequence(symbols, name, beam == 1 ? -90 : 180));
      sequences.push_back(effectSequence(symbols, name, beam == 1 ? 90 : 0));
    } else {
      sequences.push_back(effectSequence(symbols, name));
    }
    addToAtlas(atlases, resources::DataGameEffectResource, effect, std::move(sequences));
  }
  return atlases;
}

// ---------------------------------------------------------------- gems

namespace {

// A movement of a whole gem about its center, and the face that the gem has meanwhile.
struct GemMovement {
  const char* face;  // suffix of the face that replaces the gem's own, or "" to keep it
  // A sequence gets one picture per `interval`, so 320 and 40 make 8 pictures. The number of
  // values is independent of this.
  double length, interval;
  bool loop;
  Channel channel;
  std::initializer_list<double> values;  // at equal intervals over the length
};
const GemMovement kStill{"", 100, 100, true, kTurn, {0}};
// Four values over 320 are keys at 0, 80, 160 and 240, so every second picture falls on a key, and
// `curve` gives the values between them.
const GemMovement kShake{"-happy", 320, 40, true, kTurn, {0, -7, 0, 7}};
// 16 values over 1600 are 100 apart, the same as the interval, so each picture has exactly one of
// the values.
const GemMovement kHelp{"-scared", 1600, 100, false, kX, {0, -3, 0, 3, 0, -3, 0, 3, 0, -3, 0, 3, 0, -3, 0, 3}};
const GemMovement kBomb{"", 800, 100, true, kSquash, {3, -3}};

Sequence gemSequence(
    const Symbols& symbols, const std::string& color, const std::string& kind, const GemMovement& move) {
  const Symbols::Symbol& symbol = symbols.at("gem-" + color + kind);
  std::string drawing = contentOf(symbol.node), face = "\"#face-" + color;
  // The search includes both quotation marks, so it finds only the complete name. With `-happy`,
  // `"#face-red"` becomes `"effects.svg#face-red-happy"`.
  if (*move.face)
    for (std::size_t at = 0; (at = drawing.find(face + "\"", at)) != drawing.npos; at += face.size())
      drawing.replace(at, face.size() + 1, "\"effects.svg" + face.substr(1) + move.face + "\"");
  Keys keys;
  for (double value : move.values)
    keys.push_back({double(keys.size()) * move.length / double(move.values.size()), value});

  // The padding leaves room for the movement. Turned by 7 degrees, a corner is about 47.4 from the
  // center horizontally instead of 43, and the frame reaches to 55.
  constexpr double kWidth = 86, kHeight = 77, kPadding = 12;
  Sequence sequence{
      {},
      {-kWidth / 2 - kPadding, -kHeight / 2 - kPadding, kWidth + 2 * kPadding, kHeight + 2 * kPadding},
      {-kWidth / 2, -kHeight / 2, kWidth, kHeight},
      move.interval,
      0,
      symbol.sheet,
      {}};
  // The end itself is left out. In a loop it would show the first picture twice.
  for (double time = 0; time < move.length; time += move.interval) {
    double value = curve(keys, time, move.length, move.loop);
    double turn = move.channel == kTurn ? value * base::kPi / 180 : 0, c = std::cos(turn), s = std::sin(turn);
    // The width is divided by the same factor by which the height is multiplied, so the area stays
    // the same. A value of 3 gives a height of 0.97 and a width of about 1.031.
    double tall = move.channel == kSquash ? 1 - value / 100 : 1;
    // The channels that the movement doesn't use are neutral here. The gem is first centered on 0,
    // 0, then squashed, turned and shifted.
    base::Matrix m{c / tall, s / tall, -s * tall, c * tall, move.channel == kX ? value : 0, 0};
    sequence.pictures.push_back(transformed(drawing, m * base::Matrix{1, 0, 0, 1, -kWidth / 2, -kHeight / 2}));
  }
  return sequence;
}

Sequence singlePicture(const Symbols& symbols, const std::string& name) {
  const Symbols::Symbol& symbol = symbols.at(name);
  base::Point origin = symbol.origin;
  base::Rect frame{-origin.x, -origin.y, symbol.width, symbol.height};
  return {{},
          frame,
          frame,
          100,
          0,
          symbol.sheet,
          {transformed(contentOf(symbol.node), {1, 0, 0, 1, -origin.x, -origin.y})}};
}

}  // namespace

AnimationAtlas gemAtlas(const Symbols& symbols, const MoveTables& tables) {
  AnimationAtlas atlas{"assets/gemcellbitmapmovie/GemCellFullTexture.atf", kGemDensity, {}};
  // The order of the loops is the numbering. Each color takes 10 numbers: three kinds with three
  // movements each, then the bomb. Green starts at 20, so its `-v` gem with `kShake` is 20 + 3 + 1
  // = 24. The six colors end at 59, and the others get 60 to 65. A new entry in between would
  // shift all later numbers.
  int number = 0;
  for (const char* color : {"red", "yellow", "green", "blue", "violet", "white"}) {
    for (const char* kind : {"", "-v", "-h"})
      for (const GemMovement* move : {&kStill, &kShake, &kHelp})
        add(atlas, number++, gemSequence(symbols, color, kind, *move));
    add(atlas, number++, gemSequence(symbols, color, "-bomb", kBomb));
  }
  add(atlas, number++, actionSequence(symbols, tables, "gem-colourful-parts", "mark"));
  add(atlas, number++, effectSequence(symbols, "gem-mirage"));
  for (const char* single : {"gem-mirage-1", "gem-mirage-1", "cell-help", "cell-lock"})
    add(atlas, number++, singlePicture(symbols, single));
  return atlas;
}

std::vector<AnimationAtlas> pointerAtlases(const Symbols& symbols, const MoveTables& tables) {
  std::vector<AnimationAtlas> atlases;
  for (const char* figure : {"finger-press", "finger-point"}) {
    // The number of atlases so far gives the file its number, 0 or 1, so the order of the figures
    // matters.
    AnimationAtlas atlas{"assets/dialog_movie/dialog_movie_" + std::to_string(atlases.size()) + ".png", 2, {}};
    add(atlas, 0, actionSequence(symbols, tables, figure, "press"));
    atlases.push_back(std::move(atlas));
  }
  return atlases;
}

}  // namespace pack
