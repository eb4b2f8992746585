// Poses of the game's own figures against numbers that the reference renderer of content/art/moves gives.
#include <gtest/gtest.h>

#include <fstream>
#include <numbers>
#include <sstream>

#include "pack/figures/Figure.h"
#include "pack/figures/Sheets.h"
#include "pack/figures/Skeletons.h"
#include "platform/data/Json.h"

namespace pack {
namespace {

const fs::path kContent = fs::path(VELBROOK_ROOT) / "content";

// One line of the fixture: figure, action, moment, then for each group of the drawing its place, or - if
// hidden.
TEST(Moves, PosesAreThoseOfTheReference) {
  Package package(kContent, {}, {});
  Tables tables = readMoves(package);
  Drawings drawings(package);
  Sheets sheets(drawings);
  std::ifstream fixture(fs::path(VELBROOK_ROOT) / "tests/pack/poses.txt");
  std::string line, figureName, actionName, last;
  std::unique_ptr<Figure> figure;
  std::unique_ptr<Move> move;
  int poses = 0;
  while (std::getline(fixture, line)) {
    std::istringstream in(line);
    double time;
    in >> figureName >> actionName >> time;
    if (last != figureName + actionName) {
      figure = std::make_unique<Figure>(tables, figureName, sheets.at(figureName));
      move = std::make_unique<Move>(*figure, actionName);
      last = figureName + actionName;
    }
    auto moments = move->frames();
    EXPECT_TRUE(std::any_of(moments.begin(), moments.end(), [&](double t) {
      return std::abs(t - time) < 1e-6;
    })) << line;
    auto pieces = move->pose(time);
    for (std::size_t i = 0; i < figure->groups.size(); ++i) {
      std::string wanted;
      in >> wanted;
      SCOPED_TRACE(figureName + " " + actionName + " " + std::to_string(time) + " " +
                   figure->parts[std::size_t(figure->groups[i].part)].name);
      ASSERT_EQ(pieces[i].shown, wanted != "-");
      if (!pieces[i].shown) continue;
      base::Matrix m;
      ASSERT_EQ(std::sscanf(wanted.c_str(), "%lf,%lf,%lf,%lf,%lf,%lf", &m.a, &m.b, &m.c, &m.d, &m.tx, &m.ty),
                6);
      const base::Matrix& got = pieces[i].place;
      double worst = std::max({std::abs(got.a - m.a), std::abs(got.b - m.b), std::abs(got.c - m.c),
                               std::abs(got.d - m.d), std::abs(got.tx - m.tx), std::abs(got.ty - m.ty)});
      ASSERT_LT(worst, 1e-4);
    }
    ++poses;
  }
  EXPECT_GT(poses, 40);
  EXPECT_EQ(package.faults(), 0);
}

// A skeleton's JSON, played as its form says, puts every picture where the pose has it.
class Player {
 public:
  explicit Player(base::Value data) : data_(std::move(data)) {}

  double channel(const std::string& animation, std::size_t part, const char* name, double time,
                 double rest) const {
    const auto& keys = data_["animations"][animation]["keys"][std::to_string(part)][name];
    if (keys.isNone()) return rest;
    std::size_t next = 0;
    while (next < keys.size() && keys.at(next).real() <= time) next += 2;
    if (next == 0) return keys.at(1).real();
    if (next == keys.size()) return keys.at(next - 1).real();
    double from = keys.at(next - 2).real(), to = keys.at(next).real();
    return std::lerp(keys.at(next - 1).real(), keys.at(next + 1).real(), (time - from) / (to - from));
  }

  base::Matrix place(const std::string& animation, std::size_t part, double time) const {
    const auto& it = data_["parts"].at(part);
    auto get = [&](const char* name, double rest) { return channel(animation, part, name, time, rest); };
    double turn = get("turn", 0) * std::numbers::pi / 180, wide = get("wide", 1), tall = get("tall", 1);
    base::Matrix own{std::cos(turn) * wide, std::sin(turn) * wide,        -std::sin(turn) * tall,
                     std::cos(turn) * tall, it["x"].real() + get("x", 0), it["y"].real() + get("y", 0)};
    return it.has("in") ? place(animation, std::size_t(it["in"].integer()), time) * own : own;
  }

 private:
  base::Value data_;
};

TEST(Skeletons, PlayTheSamePoses) {
  Package package(kContent, {}, {});
  Tables tables = readMoves(package);
  Drawings drawings(package);
  Sheets sheets(drawings);
  struct Case {
    const char *figure, *action, *name;
  } cases[] = {{"patient-11", "frightened", "JingXia"}, {"doctor-shadow", "walk", "XingZou"},
               {"base-12000", "fun", "QuWei"},          {"draw-cell", "to-gold", "TieBianJin"},
               {"spinner-wheel", "loading", "Loading"}, {"character-11003", "cheer", "QingZhu"}};
  for (const Case& it : cases) {
    Figure figure(tables, it.figure, sheets.at(it.figure));
    Move move(figure, it.action);
    Skeleton skeleton;
    skeleton.add(figure);
    base::Value data = *platform::parseJson(*platform::writeJson(skeleton.data()));
    Player player(data);
    ASSERT_NEAR(data["animations"][it.name]["length"].real(), move.length / 1000, 1e-3) << it.figure;
    for (double share : {0., 0.13, 0.37, 0.5, 0.71, 0.94}) {
      double time = share * move.length;
      auto pose = move.pose(time);
      for (std::size_t i = 0; i < figure.runs.size(); ++i) {
        const auto& picture = data["pictures"].at(i);
        std::size_t part = std::size_t(picture["part"].integer()), group = figure.runs[i].group;
        if (group == figure.groups.size()) continue;
        SCOPED_TRACE(std::string(it.figure) + " " + picture["name"].text() + " at " + std::to_string(time));
        double rest = data["parts"].at(part)["alpha"].real(1);
        EXPECT_EQ(player.channel(it.name, part, "alpha", time / 1000, rest), pose[group].shown);
        if (!pose[group].shown) continue;
        // Two points of the drawing, the joint and one 50 pixels beside it, seen from the figure's origin.
        for (double beside : {0., 50.}) {
          base::Point joint = figure.groups[group].joint;
          base::Point wanted = pose[group].place.apply(joint + base::Point{beside, 0}) - figure.origin();
          base::Point got = player.place(it.name, part, time / 1000).apply({beside, 0});
          EXPECT_NEAR(got.x, wanted.x, 1);
          EXPECT_NEAR(got.y, wanted.y, 1);
        }
      }
    }
  }
}

}  // namespace
}  // namespace pack
