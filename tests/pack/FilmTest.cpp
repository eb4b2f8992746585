// Tests the timeline of the opening movie, and the error messages for animation files in `content/art/moves/`.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>

#include "Reference.h"
#include "Sandbox.h"
#include "pack/ContentError.h"
#include "pack/figures/Checks.h"
#include "pack/figures/Film.h"
#include "pack/figures/Sequences.h"

namespace pack {
namespace {

const fs::path kRoot = VELBROOK_ROOT;

// Each line of `film.txt` describes one image of the movie: frame number, matrix and opacity.
TEST(Film, FramesMatchTheReference) {
  Package package(kRoot / "content", {}, {});
  Drawings drawings(package);
  Symbols symbols(drawings);
  MoveTables tables = readMoves(package);
  Film film(package, symbols, tables);
  ASSERT_EQ(film.frames.size(), 403u);
  std::string pictures;
  for (std::size_t frame : {33, 60, 190, 385})
    for (const Film::Draw& draw : film.frames[frame]) {
      const base::Matrix& m = draw.transform;
      pictures += fmt::format("{} {}\n", frame, rounded({m.a, m.b, m.c, m.d, m.tx, m.ty, draw.alpha}, 1e3, " "));
    }
  expectReference("film.txt", pictures, 0.02);
  ASSERT_EQ(film.children.size(), 1u);
  EXPECT_EQ(film.children[0].name, "btnSkip");
  EXPECT_EQ(film.children[0].to, 372);
  EXPECT_EQ(film.sounds[0].file, "music/bgm/bgm_title.mp3");
  EXPECT_EQ(package.errors(), 0);
}

using AnimationErrors = Sandbox;

TEST_F(AnimationErrors, NameTheirFileAndLine) {
  fs::copy(kRoot / "content/art", folder / "art", fs::copy_options::recursive);
  for (const char* other : {"texts", "data"}) fs::copy(kRoot / "content" / other, folder / other);
  struct Case {
    const char *line, *message;
  } cases[] = {
      {"figure flag-0 sign", nullptr},
      {" mark 1200 loop", nullptr},
      {"  at 0 300", nullptr},
      {"  al turn 1 2", "flag-0 has no part al"},
      {"  all trun 1 2", "unknown channel trun"},
      {"  all turn 1 2 3", "the row has more values than there are times in the line at"},
      {"  all turn 1 2x", "'2x' isn't a number"},
      {"  all look cross", "flag-0 has no look cross"},
      {" wave 900 like wobble", "there is no action wobble above this line"},
      {" wave 900 loopp", "unknown word loopp"},
      {"figure flag-2 sign look left", "unknown option look"},
      {"figure flag-9 sign", "there is no drawing flag-9"},
      {"figure flag-1 sing", "there is no kind sing"},
      {"figure unit-2 walker speed 30", nullptr},
      {" attack 840 hit 800", nullptr},
      {"figure two-faced unit", nullptr}};
  std::ofstream table(folder / "art/moves/zz.txt");
  for (const Case& it : cases) table << it.line << '\n';
  table.close();
  std::ofstream(folder / "art/zz.svg") << R"(<svg viewBox="0 0 9 9"><symbol id="two-faced" viewBox="0 0 9 9">
    <g data-part="eyes"><path/></g><g data-part="eyes" data-variant="hurt"><path/></g></symbol></svg>)";
  testing::internal::CaptureStderr();
  Package package(folder, {}, {});
  Drawings drawings(package);
  const Symbols symbols(drawings);
  const MoveTables tables = readMoves(package);
  checkMoves(package, symbols, tables);
  std::string errors = testing::internal::GetCapturedStderr();
  int line = 0;
  for (const Case& it : cases) {
    ++line;
    if (it.message)
      EXPECT_NE(errors.find("zz.txt:" + std::to_string(line) + ": " + it.message), errors.npos) << it.message << "\n"
                                                                                                << errors;
  }
  EXPECT_NE(errors.find("the hit is at 95 %"), errors.npos);
  EXPECT_NE(errors.find("zz.svg: two-faced shows two looks of eyes"), errors.npos) << errors;
  EXPECT_NE(errors.find("units.tsv:3: the delay is 400, but the animation of unit-2 hits at 800 ms"), errors.npos)
      << errors;
  EXPECT_THROW(actionSequence(symbols, tables, "unit-1", "atack"), ContentError);
}

}  // namespace
}  // namespace pack
