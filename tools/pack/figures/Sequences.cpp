#include "pack/figures/Sequences.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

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
  double c = std::round(std::cos(turn * M_PI / 180)), s = std::round(std::sin(turn * M_PI / 180));
  base::Matrix turned = base::Matrix{c, s, -s, c} * base::Matrix{1, 0, 0, 1, -first.origin.x, -first.origin.y};
  base::Rect frame = turned.bounds({0, 0, first.width, first.height});
  Sequence sequence{{}, frame, frame, first.node.attribute("data-delay").as_double(80), 0, first.sheet, {}};
  for (int i = 1; const Sheets::Symbol* symbol = sheets.find(fmt::format("{}-{}", name, i)); ++i)
    sequence.pictures.push_back(placed(insideOf(symbol->node), turned));
  return sequence;
}

// ---------------------------------------------------------------- units

namespace {

constexpr double kUnitDensity = 1.4, kEffectDensity = 1.4, kCellDensity = 2;

struct UnitRow {
  const char *file, *figure;
  int first;  // number of the first sequence
  std::initializer_list<const char*> actions = {"walk", "attack", "knocked"};
};

constexpr const char* kBigImage = "lanx_battle_unit_movie";

const UnitRow kUnits[] = {
    {kBigImage, "unit-1", 0},
    {kBigImage, "unit-2", 3},
    {kBigImage, "unit-3", 6},
    {kBigImage, "unit-4", 9},
    {kBigImage, "unit-5", 12},
    {kBigImage, "unit-6", 15},
    {kBigImage, "unit-7", 18},
    {kBigImage, "unit-8", 21},
    {kBigImage, "unit-9", 24},
    {kBigImage, "unit-10", 27},
    {kBigImage, "unit-17", 30},
    {kBigImage, "unit-18", 33},
    {kBigImage, "germ-1", 54},
    {kBigImage, "germ-2", 57},
    {kBigImage, "germ-3", 60},
    {kBigImage, "germ-4", 63},
    {kBigImage, "germ-5", 66},
    {kBigImage, "germ-6", 69},
    {kBigImage, "germ-7", 72},
    {kBigImage, "germ-8", 75},
    {kBigImage, "germ-9", 78},
    {kBigImage, "germ-10", 81},
    {kBigImage, "germ-11", 84},
    {kBigImage, "germ-12", 87},
    {kBigImage, "germ-13", 90},
    {kBigImage, "germ-15", 96},
    {kBigImage, "germ-16", 99},
    {kBigImage, "flag-0", 2000, {"mark"}},
    {kBigImage, "flag-1", 2001, {"mark"}},
    {kBigImage, "flag-2", 2002, {"mark"}},
    {kBigImage, "flag-3", 2003, {"mark"}},
    {kBigImage, "flag-4", 2004, {"mark"}},
    {kBigImage, "flag-5", 2005, {"mark"}},
    {kBigImage, "flag-6", 2006, {"mark"}},
    {"TeLuoBao", "unit-19", 0},
    {"KeLaoBao", "unit-20", 0},
    {"BaoDe", "unit-21", 0},
    {"GanBaoFu", "unit-22", 0},
    {"NanBaoGeEr", "unit-23", 0},
    {"BaoSaEr", "unit-24", 0},
    {"XiaoKaSiPa", "germ-14", 0},
    {"DaJiangShi", "germ-17", 0},
    {"XinShu", "heart-flower", 0, {"idle", "fun", "hurt"}},
    {"HellDoor", "hell-door", 0, {"door", "vortex", "door", "black-hole", "door"}},
    {"MovieInterrogationMark", "unknown-figure", 0, {"walk"}},
};

constexpr int kOverUnits = 100000;  // effects from this number on lie on the units' image, as sequences from 1000 on

// The drawn effects by name and number, as the sheets say it in `data-effect`.
std::vector<std::pair<std::string, int>> drawnEffects(const Sheets& sheets) {
  std::vector<std::pair<std::string, int>> effects;
  for (auto& [id, symbol] : sheets.all())
    if (id.ends_with("-1"))
      for (double effect : numbersIn(symbol.node.attribute("data-effect").value()))
        effects.emplace_back(id.substr(0, id.size() - 2), int(effect));
  return effects;
}

Image& imageOf(std::vector<Image>& images, const std::string& file, double density) {
  for (Image& image : images)
    if (image.file == file) return image;
  return images.emplace_back(Image{file, density, {}});
}

void add(Image& image, int number, Sequence sequence) {
  sequence.name = actionName(number);
  image.sequences.push_back(std::move(sequence));
}

}  // namespace

std::vector<Image> unitImages(const Sheets& sheets, const Tables& tables) {
  std::vector<Image> images;
  for (const UnitRow& row : kUnits) {
    Image& image = imageOf(images, std::string("assets/lanx/modelsbitmapmovie/") + row.file + ".atf", kUnitDensity);
    int number = row.first;
    for (const char* action : row.actions) add(image, number++, posed(sheets, tables, row.figure, action));
  }
  for (auto& [name, effect] : drawnEffects(sheets))
    if (effect >= kOverUnits) add(images.front(), effect - kOverUnits + 1000, drawn(sheets, name));
  return images;
}

// ---------------------------------------------------------------- effects

// Most lie together, under their own number.
std::vector<Image> effectImages(const Sheets& sheets) {
  struct Row {
    int effect;
    const char* file;
    int number;
  };
  static constexpr Row kOwnFiles[] = {
      {58, "effect_dialog_cloud_bomb", 0}, {63, "effect_sailor_suit", 0},   {64, "effect_zombie_brain", 0},
      {65, "effect_stage_unlock", 0},      {74, "effect_atk_deathhand", 0}, {79, "effect_pvp_matching", 79},
      {80, "effect_pvp_matching", 80},     {81, "effect_pvp_matching", 81}, {84, "effect_pvp_level_up_1", 84},
      {85, "effect_pvp_level_up_2", 85},
  };
  const std::string folder = "assets/effect_lanx_sp_vexel/";
  std::vector<Image> images{{folder + "EffectResource.atf", kEffectDensity, {}}};
  for (auto& [name, effect] : drawnEffects(sheets)) {
    if (effect >= kOverUnits) continue;
    if (int half = effect % 10000; half == 1 || half == 2) {  // a beam in two halves: up and down, left and right
      int number = effect / 10000 * 4 + (half - 1) * 2;
      add(images.front(), number, drawn(sheets, name, half == 1 ? -90 : 180));
      add(images.front(), number + 1, drawn(sheets, name, half == 1 ? 90 : 0));
      continue;
    }
    auto own = std::find_if(
        std::begin(kOwnFiles), std::end(kOwnFiles), [&, effect = effect](auto& row) { return row.effect == effect; });
    if (own == std::end(kOwnFiles))
      add(images.front(), effect, drawn(sheets, name));
    else
      add(imageOf(images, folder + own->file + ".atf", kEffectDensity), own->number, drawn(sheets, name));
  }
  return images;
}

// ---------------------------------------------------------------- cells

namespace {

// A whole cell moves about its middle, with the face that belongs to it.
struct CellMove {
  const char* face;  // in place of its own
  double length, every;
  bool loop;
  Channel channel;
  std::initializer_list<double> values;  // evenly over the length
};
const CellMove kStand{"", 100, 100, true, kTurn, {0}};
const CellMove kShake{"-happy", 320, 40, true, kTurn, {0, -7, 0, 7}};
const CellMove kHelp{"-scared", 1600, 100, false, kX, {0, -3, 0, 3, 0, -3, 0, 3, 0, -3, 0, 3, 0, -3, 0, 3}};
const CellMove kBomb{"", 800, 100, true, kSquash, {3, -3}};

Sequence cell(const Sheets& sheets, const std::string& colour, const std::string& kind, const CellMove& move) {
  const Sheets::Symbol& symbol = sheets.at("gem-" + colour + kind);
  std::string drawing = insideOf(symbol.node), face = "\"#face-" + colour;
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
    double turn = move.channel == kTurn ? value * M_PI / 180 : 0, c = std::cos(turn), s = std::sin(turn);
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
  for (const char* colour : {"red", "yellow", "green", "blue", "violet", "white"}) {
    for (const char* kind : {"", "-v", "-h"})
      for (const CellMove* move : {&kStand, &kShake, &kHelp}) add(image, number++, cell(sheets, colour, kind, *move));
    add(image, number++, cell(sheets, colour, "-bomb", kBomb));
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
