#include "pack/figures/Figures.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>

#include "engine/resources/AssetTables.h"
#include "pack/ContentError.h"
#include "pack/Parallel.h"
#include "pack/figures/Checks.h"
#include "pack/figures/MovieFile.h"
#include "pack/figures/Pictures.h"
#include "pack/figures/Sequences.h"
#include "pack/figures/Skeletons.h"
#include "platform/data/Json.h"
#include "rules/profile/Codes.h"

namespace pack {
namespace {

constexpr double kDensity = 2;

void writeAnimationAtlas(Package& package, const Drawings& drawings, const AnimationAtlas& atlas) {
  std::vector<Picture> pictures;
  std::vector<Series> series;
  for (const Sequence& sequence : atlas.sequences) {
    Atlas::Movie movie{sequence.frame.x, sequence.frame.y, sequence.delay, {}};
    if (sequence.hit) movie.labels.push_back({"hit", sequence.hit});
    series.push_back({sequence.name, pictures.size(), sequence.pictures.size(), sequence.minFrame, movie});
    int number = 0;
    for (const std::string& picture : sequence.pictures)
      pictures.push_back({fmt::format("{}_{:02}", sequence.name, number++), picture, sequence.sheet, sequence.frame});
    if (number > 100) package.reportError(package.content / "art", 0, sequence.name + " has more than 100 pictures");
  }
  writeAtlas(package, atlas.file, atlasOf(package, drawings, pictures, atlas.density, Atlas::Kind::Animations, series));
}

// Writes large pictures of the player's soldiers, which the game shows when a match creates one. Soldiers that a badge
// calls appear in a bright light, and are drawn a little smaller.
void writeFighters(Package& package, const Symbols& symbols, const MoveTables& tables) {
  constexpr double kSoldierDensity = 4, kMargin = 8, kGlowScale = 0.775;
  std::vector<Picture> pictures;
  using profile::Soldier;
  for (std::uint32_t art : resources::DataFighterResource.keys()) {
    Sequence walk = actionSequence(symbols, tables, figureOf(int(art)), "walk");
    const base::Rect& drawn = walk.minFrame;
    base::Rect frame{drawn.x - kMargin, drawn.y - kMargin, drawn.width + 2 * kMargin, drawn.height + 2 * kMargin};
    const std::string name = resources::DataFighterResource.source(art).picture;
    const bool isCalledByBadge = art >= Soldier::Champion && art <= Soldier::BathQueen;
    pictures.push_back({name, walk.pictures[0], walk.sheet, frame, isCalledByBadge ? kGlowScale : 1});
  }
  writeAtlas(package, "assets/lanx/Fighters.atf", atlasOf(package, symbols.drawings, pictures, kSoldierDensity));
}

// Writes the icon of the game's window.
void writeIcon(Package& package, const Symbols& symbols) {
  constexpr double kSize = 128;
  const Symbols::Symbol& germ = symbols.at("germ-1");
  const double side = std::max(germ.width, germ.height);
  const base::Rect frame{(germ.width - side) / 2, (germ.height - side) / 2, side, side};
  pugi::xml_document drawing;
  drawing.load_string(("<g>" + contentOf(germ.node) + "</g>").c_str());
  const std::string svg = symbols.drawings.svgOf(*germ.sheet, drawing.first_child(), frame);
  package.write("icon.png", platform::encodePng(symbols.drawings.draw(svg, frame, kSize / side)));
}

// ---------------------------------------------------------------- skeletons

struct SkeletonRow {
  const char* file;
  std::initializer_list<const char*> figures;
  double density = kDensity;
};
const SkeletonRow kSkeletons[] = {
    {"GanMao", {"patient-0"}},
    {"ZhongGanMao", {"patient-1"}},
    {"JiaLiDun", {"patient-2"}},
    {"GongZhuBing", {"patient-3"}},
    {"BaoFaHu", {"patient-4"}},
    {"XiangSiBing", {"patient-5"}},
    {"YiZhuangPi", {"patient-6"}},
    {"WangXiangZheng", {"patient-7"}},
    {"QiangPoZheng", {"patient-8"}},
    {"YouLing1", {"patient-9"}},
    {"YouLing2", {"patient-10"}},
    {"YouLing3", {"patient-11"}},
    {"SangShi1", {"patient-12"}},
    {"SangShi2", {"patient-13"}},
    {"SangShi3", {"patient-14"}},
    {"CaiPanPVP", {"patient-referee"}},
    {"VelbrookShadow", {"doctor-shadow"}},
    {"HellDoorXiaoChou", {"joker"}},
    {"XinShu2", {"heart-flower"}},
    {"FormLoadingMicro", {"spinner-wheel", "spinner-runner"}},
    {"FormLoading", {"spinner-wheel", "spinner-runner"}},
    {"YuYanXuanZe", {"language-globe"}},
    {"HaiDao", {"pirate"}},
    {"JianSheHongXin", {"heart-breaks"}},
    {"DaKaBi", {"draw-cell"}},
    {"MovieMeiRiJiangLi", {"present-box"}},
    {"FormLoginCellLeft", {"versus-pair"}},
    {"ShaYiLong_PVPZhuangShi", {"molar"}},
    {"JiaoMai", {"crier"}},
    {"GuangZhuan_JinHuangSe", {"golden-light"}, 1.4},  // large, plain and always moving, so it needs fewer pixels
    {"Loading03", {"portrait-loading"}},
    {"DongHua_JiaXue", {"nurse"}},
    {"JuGuangDeng", {"spotlight"}},
    {"QiaoChuiZi", {"hammer-blow"}},
};

void writeSkeleton(
    Package& package, const Symbols& symbols, const MoveTables& tables, const std::string& path,
    const std::vector<std::string>& figures, double density) {
  Skeleton skeleton;
  for (const std::string& name : figures) skeleton.add(Figure(tables, name, symbols.at(name)));
  if (writeAtlas(package, path + ".atf", atlasOf(package, symbols.drawings, skeleton.pictures(), density)))
    package.write(path + ".json", *platform::writeJson(skeleton.data()));
}

using Jobs = std::vector<std::function<void()>>;

void addSkeletons(Jobs& jobs, Package& package, const Symbols& symbols, const MoveTables& tables) {
  auto add = [&](const std::string& path, const std::vector<std::string>& figures, double density = kDensity) {
    jobs.push_back([&, path, figures, density] { writeSkeleton(package, symbols, tables, path, figures, density); });
  };
  for (const SkeletonRow& row : kSkeletons)
    add(std::string("assets/patientmovie/") + row.file, {row.figures.begin(), row.figures.end()}, row.density);
  // Costumes and bases have names such as "character-12000". Their files have the same number.
  for (auto& [name, table] : tables) {
    if (name.starts_with("character-"))
      add("assets/pvpres/charactershowmovie/CharacterShowMovie_" + name.substr(10), {name});
    if (name.starts_with("base-")) add("assets/pvpres/flowershowmovie/FlowerShowMovie_" + name.substr(5), {name});
  }
}

// ---------------------------------------------------------------- particles

// Each line of particles.txt is one kind of particle: its name, then pairs of an attribute and its value. These are the
// attributes, with their default values in brackets:
//   max                   how many can exist at the same time (40)
//   rate                  how many appear per second (max / life)
//   life                  in seconds (1)
//   area                  they appear up to this many pixels away from the emitter (0)
//   angle                 direction in degrees: 0 is right, 90 is down (0)
//   spread                range of directions around `angle`, in degrees (360)
//   speed                 in px/s (0)
//   gravity               in px/s², downward (0)
//   sizeFrom, sizeTo      longer side of the picture in px, at the start and at the end (16, same as sizeFrom)
//   alphaFrom, alphaTo    opacity at the start and at the end (1, 0)
//   turn, spin            rotation at the start in degrees, and its speed in degrees/s (0)
//   lifeSpread, speedSpread, sizeSpread, turnSpread, spinSpread
//                         the value varies at random by up to this much in both directions (0)
constexpr const char* kParticleAttributes[] = {"max",         "rate",       "life",       "area",      "angle",
                                               "spread",      "speed",      "gravity",    "sizeFrom",  "sizeTo",
                                               "alphaFrom",   "alphaTo",    "turn",       "spin",      "lifeSpread",
                                               "speedSpread", "sizeSpread", "turnSpread", "spinSpread"};

void writeParticles(Package& package) {
  eachLine(package, package.content / "art/particles.txt", [&](const std::vector<std::string>& words, int line) {
    std::string attributes;
    for (std::size_t i = 1; i < words.size(); i += 2) {
      if (std::find(std::begin(kParticleAttributes), std::end(kParticleAttributes), words[i]) ==
          std::end(kParticleAttributes))
        throw ContentError(line, "unknown attribute " + words[i]);
      if (i + 1 == words.size()) throw ContentError(line, "no value after " + words[i]);
      attributes += fmt::format(" {}=\"{:g}\"", words[i], number(words[i + 1]));
    }
    package.write("assets/particleeffect/" + words[0] + ".pex", "<particle" + attributes + "/>\n");
  });
}

}  // namespace

void writeFigures(Package& package) {
  Drawings drawings(package);
  Symbols symbols(drawings);
  MoveTables tables = readMoves(package);
  checkMoves(package, symbols, tables);
  auto writeAll = [&](const std::vector<AnimationAtlas>& atlases) {
    for (const AnimationAtlas& atlas : atlases) writeAnimationAtlas(package, drawings, atlas);
  };
  Jobs jobs{[&] { writeAll(unitAtlases(symbols, tables)); },    [&] { writeMovies(package, symbols, tables); },
            [&] { writeAll(effectAtlases(symbols)); },          [&] { writeAll({gemAtlas(symbols, tables)}); },
            [&] { writeAll(pointerAtlases(symbols, tables)); }, [&] { writeParticles(package); },
            [&] { writeFighters(package, symbols, tables); },   [&] { writeIcon(package, symbols); }};
  addSkeletons(jobs, package, symbols, tables);
  parallelFor(jobs.size(), [&](std::size_t i) { runAndReport(package, package.content / "art", jobs[i]); });
}

}  // namespace pack
