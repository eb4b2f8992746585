#include "Forms.h"
#include "game/research/FormTech.h"
#include "game/research/TechUpgradeMovie.h"
#include "rules/profile/Codes.h"

using forms::Layer, forms::Layers;
using research::FormTech, research::TechUpgradeMovie;

struct Research : Forms {};

TEST_F(Research, EndsAtAnyMoment) {
  putAtlas("assets/gemui_vexel/formtech/techUpgradeRes");
  int begun = 0, over = 0;
  auto rise = [&](int tech) {
    return [&, tech] { ++begun, TechUpgradeMovie::play({tech, -1, 1000, 1500}, [&] { ++over; }); };
  };
  auto stop = [] {
    if (auto* movie = TechUpgradeMovie::getExistInstance()) movie->dispose();
  };
  endAtAnyMoment({
      {"page", [] { Layers::add(Layer::Base, base::make<FormTech>()); }, [] { Layers::empty(Layer::Base); }},
      {"soldiers rise", rise(0), stop},
      {"the flower rises", rise(profile::TechConst::TECH_INDEX_ADRENALINE), stop},
      {"without a picture", rise(profile::TechConst::TECH_INDEX_PSI_ENERGY), stop},
  });
  EXPECT_EQ(over, begun);
}
