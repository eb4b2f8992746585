// Poses of the game's own figures against numbers that the reference renderer of content/art/moves gives.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "pack/figures/Figure.h"
#include "pack/figures/Sheets.h"
#include "pack/figures/Skeletons.h"
#include "platform/data/Json.h"
#include "platform/display/Skeleton.h"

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
    EXPECT_TRUE(std::any_of(moments.begin(), moments.end(), [&](double t) { return std::abs(t - time) < 1e-6; }))
        << line;
    auto pieces = move->pose(time);
    for (std::size_t i = 0; i < figure->groups.size(); ++i) {
      std::string wanted;
      in >> wanted;
      SCOPED_TRACE(
          figureName + " " + actionName + " " + std::to_string(time) + " " +
          figure->parts[std::size_t(figure->groups[i].part)].name);
      ASSERT_EQ(pieces[i].shown, wanted != "-");
      if (!pieces[i].shown) continue;
      base::Matrix m;
      ASSERT_EQ(std::sscanf(wanted.c_str(), "%lf,%lf,%lf,%lf,%lf,%lf", &m.a, &m.b, &m.c, &m.d, &m.tx, &m.ty), 6);
      const base::Matrix& got = pieces[i].place;
      double worst = std::max(
          {std::abs(got.a - m.a), std::abs(got.b - m.b), std::abs(got.c - m.c), std::abs(got.d - m.d),
           std::abs(got.tx - m.tx), std::abs(got.ty - m.ty)});
      ASSERT_LT(worst, 1e-4);
    }
    ++poses;
  }
  EXPECT_GT(poses, 40);
  EXPECT_EQ(package.faults(), 0);
}

// Where the platform puts a part of a skeleton.
base::Matrix placeOf(
    const platform::SkeletonData& data, const platform::SkeletonData::Animation& animation, int part, double time,
    double* alpha = nullptr) {
  using Data = platform::SkeletonData;
  const Data::Part& it = data.parts[std::size_t(part)];
  Data::Pose pose{0, 0, 0, 1, 1, it.alpha};
  for (const Data::Track& track : animation.tracks)
    if (track.part == part) pose[track.channel] = track.at(time);
  if (alpha) *alpha = pose[Data::kAlpha];
  double turn = pose[Data::kTurn] * base::kPi / 180, c = std::cos(turn), s = std::sin(turn);
  base::Matrix own{c * pose[Data::kWide], s * pose[Data::kWide], -s * pose[Data::kTall],
                   c * pose[Data::kTall], it.x + pose[Data::kX], it.y + pose[Data::kY]};
  return it.in < 0 ? own : placeOf(data, animation, it.in, time) * own;
}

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
    auto data = platform::SkeletonData::fromJson(base::asBytes(*platform::writeJson(skeleton.data())), nullptr);
    ASSERT_TRUE(data && data->hasAnimation(it.name)) << it.figure;
    const auto& animation = *data->animation(it.name);
    EXPECT_NEAR(animation.length, move.length / 1000, 1e-3) << it.figure;
    for (double share : {0., 0.13, 0.37, 0.5, 0.71, 0.94}) {
      double time = share * move.length;
      auto pose = move.pose(time);
      for (std::size_t i = 0; i < figure.runs.size(); ++i) {
        std::size_t group = figure.runs[i].group;
        if (group == figure.groups.size()) continue;
        SCOPED_TRACE(fmt::format("{} picture {} at {}", it.figure, i, time));
        double alpha = 0;
        base::Matrix place = placeOf(*data, animation, data->pieces[i].part, time / 1000, &alpha);
        EXPECT_EQ(alpha, pose[group].shown);
        if (!pose[group].shown) continue;
        // Two points of the drawing, the joint and one 50 pixels beside it, seen from the figure's origin.
        for (double beside : {0., 50.}) {
          base::Point joint = figure.groups[group].joint;
          base::Point wanted = pose[group].place.apply(joint + base::Point{beside, 0}) - figure.origin();
          base::Point got = place.apply({beside, 0});
          EXPECT_NEAR(got.x, wanted.x, 1);
          EXPECT_NEAR(got.y, wanted.y, 1);
        }
      }
    }
  }
}

}  // namespace
}  // namespace pack
