// Tests the poses of the game's figures.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <sstream>

#include "Reference.h"
#include "pack/figures/Figure.h"
#include "pack/figures/Skeletons.h"
#include "pack/figures/Symbols.h"
#include "platform/data/Json.h"
#include "platform/display/Skeleton.h"

namespace pack {
namespace {

// The tests pack from the project's real content, so a change to a drawing or a table of moves can
// make them fail.
const fs::path kContent = fs::path(VELBROOK_ROOT) / "content";

// Each line of `poses.txt` describes a pose: figure, action and time in ms, then the matrix of each group in the
// drawing, or "-" if the group is hidden.
TEST(Moves, PosesMatchTheReference) {
  Package package(kContent, {}, {});
  MoveTables tables = readMoves(package);
  Drawings drawings(package);
  Symbols symbols(drawings);
  std::ifstream reference(referencePath("poses.txt"));
  std::string line, poses;
  // The file supplies the cases as well as the expected results, so renewing it keeps the same
  // figures, actions and frames.
  while (std::getline(reference, line)) {
    std::istringstream in(line);
    std::string figureName, actionName;
    double time;
    in >> figureName >> actionName >> time;
    Figure figure(tables, figureName, symbols.at(figureName));
    Move move(figure, actionName);
    auto frames = move.frames();
    // Takes the frame nearest to the recorded time, which has only nine decimals. The output shows
    // the frame's own time, so a frame that has moved by more than the tolerance fails the
    // comparison. The move needs at least one frame.
    double frame = *std::ranges::min_element(frames, {}, [&](double it) { return std::abs(it - time); });
    poses += fmt::format("{} {} {:.9f}", figureName, actionName, frame);
    auto pieces = move.pose(frame);
    for (std::size_t i = 0; i < figure.groups.size(); ++i) {
      const base::Matrix& m = pieces[i].transform;
      // Keeps four decimals. The tolerance below is slightly more than one unit of the last one:
      // 0.1234 matches 0.1235, but not 0.1236.
      poses += pieces[i].shown ? " " + rounded({m.a, m.b, m.c, m.d, m.tx, m.ty}, 1e4, ",") : " -";
    }
    poses += '\n';
  }
  expectReference("poses.txt", poses, 1.01e-4);
  EXPECT_EQ(package.errors(), 0);
}

TEST(Figures, DrawingsCanNamePartsByTheSideToWhichTheFigureLooks) {
  pugi::xml_document drawing;
  drawing.load_string(R"(<symbol><g data-part="arm-fore"><path/></g><g data-part="arm-hind"><path/></g></symbol>)");
  // The symbol gets a mere handle to the node, so the document has to outlive it.
  Symbols::Symbol symbol{nullptr, drawing.first_child(), 60, 60, {}};
  // The fore arm is the right one if the figure looks right, and the left one if it looks left.
  // The names in the figure follow from that.
  for (auto [looks, fore, hind] : {std::tuple("right", "arm-r", "arm-l"), {"left", "arm-l", "arm-r"}}) {
    MoveTables tables;
    tables["germ"].options["looks"] = looks;
    Figure figure(tables, "germ", symbol);
    ASSERT_EQ(figure.parts.size(), 3u);
    EXPECT_EQ(figure.parts[1].name, fore);
    EXPECT_EQ(figure.parts[2].name, hind);
  }
}

TEST(Moves, LoopsCanLackAValueAtTheirStart) {
  // There is no key at 0, so the loop has to take the value of the key at its end: 0 at 300 ms. At
  // 75 ms the curve is then midway between 0 and 4, which is 2.
  const Keys keys{{150, 4}, {300, 0}};
  for (auto [time, value] : {std::pair(0., 0.), {75, 2}, {150, 4}, {225, 2}, {299.999, 0}})
    EXPECT_NEAR(curve(keys, time, 300, true), value, 1e-3) << time;
}

// Computes where the platform draws a part of a skeleton.
base::Matrix transformOf(
    const platform::SkeletonData& data, const platform::SkeletonData::Animation& animation, int part, double time,
    double* alpha = nullptr) {
  using Data = platform::SkeletonData;
  const Data::Part& it = data.parts[std::size_t(part)];
  // Channels without a track keep these values: no offset, no turn, scale 1 and the part's own
  // alpha.
  Data::Pose pose{0, 0, 0, 1, 1, it.alpha};
  for (const Data::Track& track : animation.tracks)
    if (track.part == part) pose[track.channel] = track.at(time);
  if (alpha) *alpha = pose[Data::kAlpha];
  double angle = pose[Data::kRotation] * base::kPi / 180, c = std::cos(angle), s = std::sin(angle);
  // Scales first, then turns, then moves. With a turn of 90 degrees and a horizontal scale of 2,
  // the point (1, 0) lands at (0, 2) from the part's position.
  base::Matrix own{c * pose[Data::kScaleX], s * pose[Data::kScaleX], -s * pose[Data::kScaleY],
                   c * pose[Data::kScaleY], it.x + pose[Data::kX],   it.y + pose[Data::kY]};
  // The own matrix is applied first, then those of the parents up to a part without one. The call
  // for the parent omits `alpha`, so the caller gets the alpha of its part alone.
  return it.parentIndex < 0 ? own : transformOf(data, animation, it.parentIndex, time) * own;
}

TEST(Skeletons, HaveTheSamePosesAsTheirFigures) {
  Package package(kContent, {}, {});
  MoveTables tables = readMoves(package);
  Drawings drawings(package);
  Symbols symbols(drawings);
  struct Case {
    const char *figure, *action, *name;
  } cases[] = {{"patient-11", "frightened", "JingXia"}, {"doctor-shadow", "walk", "XingZou"},
               {"base-12000", "fun", "QuWei"},          {"draw-cell", "to-gold", "TieBianJin"},
               {"spinner-wheel", "loading", "Loading"}, {"character-11003", "cheer", "QingZhu"}};
  for (const Case& it : cases) {
    Figure figure(tables, it.figure, symbols.at(it.figure));
    Move move(figure, it.action);
    Skeleton skeleton;
    skeleton.add(figure);
    // Goes through JSON and the platform's own parser, so the test also covers the file format.
    auto data = platform::SkeletonData::fromJson(base::asBytes(*platform::writeJson(skeleton.data())), nullptr);
    ASSERT_TRUE(data && data->hasAnimation(it.name)) << it.figure;
    const auto& animation = *data->animation(it.name);
    EXPECT_NEAR(animation.length, move.length / 1000, 1e-3) << it.figure;
    // Shares give moves of any length the same six samples. Moves count in milliseconds and
    // skeletons in seconds: half of 800 ms is 400 for one and 0.4 for the other.
    for (double share : {0., 0.13, 0.37, 0.5, 0.71, 0.94}) {
      double time = share * move.length;
      auto pose = move.pose(time);
      for (std::size_t i = 0; i < figure.segments.size(); ++i) {
        std::size_t group = figure.segments[i].group;
        // Such a segment belongs to no group, so the pose has no entry for it.
        if (group == figure.groups.size()) continue;
        SCOPED_TRACE(fmt::format("{} picture {} at {}", it.figure, i, time));
        double alpha = 0;
        base::Matrix transform = transformOf(*data, animation, data->pieces[i].part, time / 1000, &alpha);
        EXPECT_EQ(alpha, pose[group].shown);
        if (!pose[group].shown) continue;
        // Compares the positions of two points: the joint, and a point 50 pixels beside it.
        for (double offset : {0., 50.}) {
          base::Point joint = figure.groups[group].joint;
          // A part's coordinates start at its joint, and the skeleton's at the figure's origin. A
          // second point is needed because the joint alone wouldn't reveal a wrong turn.
          base::Point expected = pose[group].transform.apply(joint + base::Point{offset, 0}) - figure.origin();
          base::Point actual = transform.apply({offset, 0});
          EXPECT_NEAR(actual.x, expected.x, 1);
          EXPECT_NEAR(actual.y, expected.y, 1);
        }
      }
    }
  }
}

}  // namespace
}  // namespace pack
