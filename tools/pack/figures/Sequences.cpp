#include "pack/figures/Sequences.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/resources/AssetTables.h"
#include "pack/ContentError.h"

namespace pack {
namespace {

constexpr double kMargin = 64;  // movements reach beyond the frame of the drawing

}  // namespace

std::string actionName(int number) { return fmt::format("Action_{:02}", number); }

Sequence posed(const Sheets& sheets, const Tables& tables, const std::string& name, const std::string& action) {
  const Sheets::Symbol& symbol = sheets.at(name);
  Figure figure(tables, name, symbol);
  Move move(figure, action);
  base::Point origin = figure.origin();
  auto moments = move.frames();
  Sequence sequence{
      {},
      {-origin.x - kMargin, -origin.y - kMargin, figure.width + 2 * kMargin, figure.height + 2 * kMargin},
      {-origin.x, -origin.y, figure.width, figure.height},
      move.length / double(moments.size()),
      move.hit ? move.blow() + 1 : 0,
      symbol.sheet,
      {}};
  for (double time : moments) {
    auto pose = move.pose(time);
    std::string picture;
    for (const Figure::Run& run : figure.runs)
      if (pose[run.group].shown) picture += placed(run.drawing, pose[run.group].place);
    sequence.pictures.push_back(placed(picture, {1, 0, 0, 1, -origin.x, -origin.y}));
  }
  return sequence;
}

Sequence drawn(const Sheets& sheets, const std::string& name, double turn) {
  const Sheets::Symbol& first = sheets.at(name + "-1");
  double c = std::round(std::cos(turn * base::kPi / 180)), s = std::round(std::sin(turn * base::kPi / 180));
  base::Matrix turned = base::Matrix{c, s, -s, c} * base::Matrix{1, 0, 0, 1, -first.origin.x, -first.origin.y};
  base::Rect frame = turned.bounds({0, 0, first.width, first.height});
  Sequence sequence{{}, frame, frame, first.node.attribute("data-delay").as_double(80), 0, first.sheet, {}};
  for (int i = 1; const Sheets::Symbol* symbol = sheets.find(fmt::format("{}-{}", name, i)); ++i)
    sequence.pictures.push_back(placed(insideOf(symbol->node), turned));
  return sequence;
}

// ---------------------------------------------------------------- units

namespace {

constexpr double kDensity = 1.4, kCellDensity = 2;

// First keys of two other groups in the table of units: effects on units, and the color marks that they carry.
constexpr std::uint32_t kOnUnits = 100000, kFlags = 200000;

// The drawing for a key of `DataLanxModelResource`, and the actions of it that the game uses.
struct Cast {
  std::string figure;
  std::vector<const char*> actions;
};

Cast castOf(std::uint32_t art) {
  static const std::map<std::uint32_t, Cast> kOthers = {
      {50001, {"heart-flower", {"idle", "fun", "hurt"}}},
      {50002, {"hell-door", {"door", "vortex", "door", "black-hole", "door", "ruins", "flash"}}},
      {99999, {"unknown-figure", {"walk"}}}};
  if (auto other = kOthers.find(art); other != kOthers.end()) return other->second;
  if (art >= kFlags) return {fmt::format("flag-{}", art - kFlags), {"mark"}};
  return {figureOf(int(art)), {"walk", "attack", "knocked"}};
}

void add(Image& image, int number, Sequence sequence) {
  sequence.name = actionName(number);
  if (std::ranges::count(image.sequences, sequence.name, &Sequence::name))
    throw ContentError(
        0, fmt::format("two animations are named {} in {}: correct AssetTables.cpp", sequence.name, image.file));
  image.sequences.push_back(std::move(sequence));
}

// Adds the sequences of a key to the atlas file in which the game looks for them, and gives them the names that it
// expects.
void put(
    std::vector<Image>& images, const resources::MovieTable& table, std::uint32_t key,
    std::vector<Sequence> sequences) {
  const std::string file = fs::path(table.source(key).file).lexically_normal();
  if (file.empty()) throw ContentError(0, fmt::format("the effect {} is missing in AssetTables.cpp", key));
  auto image = std::ranges::find(images, file, &Image::file);
  if (image == images.end()) image = images.insert(image, {file, kDensity, {}});
  int number = table.firstAction(key);
  for (Sequence& sequence : sequences) add(*image, number++, std::move(sequence));
}

// Returns all effects that are drawn as a series of symbols: their number in the game, which is in `data-effect`, and
// the name that their symbols share.
std::vector<std::pair<std::uint32_t, std::string>> drawnEffects(const Sheets& sheets) {
  std::vector<std::pair<std::uint32_t, std::string>> effects;
  for (auto& [id, symbol] : sheets.all())
    if (id.ends_with("-1"))
      for (double effect : numbersIn(symbol.node.attribute("data-effect").value()))
        effects.emplace_back(std::uint32_t(effect), id.substr(0, id.size() - 2));
  return effects;
}

}  // namespace

std::string figureOf(int art) {
  constexpr int kGerms = 10000;
  return art > kGerms ? fmt::format("germ-{}", art - kGerms) : fmt::format("unit-{}", art);
}

std::vector<Image> unitImages(const Sheets& sheets, const Tables& tables) {
  std::vector<Image> images;
  for (std::uint32_t art : resources::DataLanxModelResource.keys()) {
    if (art >= kOnUnits && art < kFlags) continue;
    Cast cast = castOf(art);
    std::vector<Sequence> sequences;
    for (const char* action : cast.actions) sequences.push_back(posed(sheets, tables, cast.figure, action));
    put(images, resources::DataLanxModelResource, art, std::move(sequences));
  }
  for (auto& [effect, name] : drawnEffects(sheets))
    if (effect >= kOnUnits) put(images, resources::DataLanxModelResource, effect, {drawn(sheets, name)});
  return images;
}

// ---------------------------------------------------------------- effects

std::vector<Image> effectImages(const Sheets& sheets) {
  std::vector<Image> images;
  for (auto& [effect, name] : drawnEffects(sheets)) {
    if (effect >= kOnUnits) continue;
    std::vector<Sequence> sequences;
    // A beam has two halves: one up and one down, or one to the left and one to the right.
    if (int half = int(effect) % 10000; half == 1 || half == 2) {
      sequences.push_back(drawn(sheets, name, half == 1 ? -90 : 180));
      sequences.push_back(drawn(sheets, name, half == 1 ? 90 : 0));
    } else {
      sequences.push_back(drawn(sheets, name));
    }
    put(images, resources::DataGameEffectResource, effect, std::move(sequences));
  }
  return images;
}

// ---------------------------------------------------------------- gems

namespace {

// A movement of a whole gem about its center, and the face that it has meanwhile.
struct CellMove {
  const char* face;  // suffix of the face that replaces its own; "": none
  double length, every;
  bool loop;
  Channel channel;
  std::initializer_list<double> values;  // at equal intervals over the length
};
const CellMove kStand{"", 100, 100, true, kTurn, {0}};
const CellMove kShake{"-happy", 320, 40, true, kTurn, {0, -7, 0, 7}};
const CellMove kHelp{"-scared", 1600, 100, false, kX, {0, -3, 0, 3, 0, -3, 0, 3, 0, -3, 0, 3, 0, -3, 0, 3}};
const CellMove kBomb{"", 800, 100, true, kSquash, {3, -3}};

Sequence cell(const Sheets& sheets, const std::string& color, const std::string& kind, const CellMove& move) {
  const Sheets::Symbol& symbol = sheets.at("gem-" + color + kind);
  std::string drawing = insideOf(symbol.node), face = "\"#face-" + color;
  if (*move.face)
    for (std::size_t at = 0; (at = drawing.find(face + "\"", at)) != drawing.npos; at += face.size())
      drawing.replace(at, face.size() + 1, "\"effects.svg" + face.substr(1) + move.face + "\"");
  Keys keys;
  for (double value : move.values)
    keys.push_back({double(keys.size()) * move.length / double(move.values.size()), value});

  constexpr double kWidth = 86, kHeight = 77, kRoom = 12;
  Sequence sequence{
      {},
      {-kWidth / 2 - kRoom, -kHeight / 2 - kRoom, kWidth + 2 * kRoom, kHeight + 2 * kRoom},
      {-kWidth / 2, -kHeight / 2, kWidth, kHeight},
      move.every,
      0,
      symbol.sheet,
      {}};
  for (double time = 0; time < move.length; time += move.every) {
    double value = curve(keys, time, move.length, move.loop);
    double turn = move.channel == kTurn ? value * base::kPi / 180 : 0, c = std::cos(turn), s = std::sin(turn);
    double tall = move.channel == kSquash ? 1 - value / 100 : 1;
    base::Matrix m{c / tall, s / tall, -s * tall, c * tall, move.channel == kX ? value : 0, 0};
    sequence.pictures.push_back(placed(drawing, m * base::Matrix{1, 0, 0, 1, -kWidth / 2, -kHeight / 2}));
  }
  return sequence;
}

Sequence still(const Sheets& sheets, const std::string& name) {
  const Sheets::Symbol& symbol = sheets.at(name);
  base::Point origin = symbol.origin;
  base::Rect frame{-origin.x, -origin.y, symbol.width, symbol.height};
  return {{}, frame, frame, 100, 0, symbol.sheet, {placed(insideOf(symbol.node), {1, 0, 0, 1, -origin.x, -origin.y})}};
}

}  // namespace

Image cellImage(const Sheets& sheets, const Tables& tables) {
  Image image{"assets/gemcellbitmapmovie/GemCellFullTexture.atf", kCellDensity, {}};
  int number = 0;
  for (const char* color : {"red", "yellow", "green", "blue", "violet", "white"}) {
    for (const char* kind : {"", "-v", "-h"})
      for (const CellMove* move : {&kStand, &kShake, &kHelp}) add(image, number++, cell(sheets, color, kind, *move));
    add(image, number++, cell(sheets, color, "-bomb", kBomb));
  }
  add(image, number++, posed(sheets, tables, "gem-colourful-parts", "mark"));
  add(image, number++, drawn(sheets, "gem-mirage"));
  for (const char* single : {"gem-mirage-1", "gem-mirage-1", "cell-help", "cell-lock"})
    add(image, number++, still(sheets, single));
  return image;
}

std::vector<Image> pointerImages(const Sheets& sheets, const Tables& tables) {
  std::vector<Image> images;
  for (const char* figure : {"finger-press", "finger-point"}) {
    Image image{"assets/dialog_movie/dialog_movie_" + std::to_string(images.size()) + ".png", 2, {}};
    add(image, 0, posed(sheets, tables, figure, "press"));
    images.push_back(std::move(image));
  }
  return images;
}

}  // namespace pack
