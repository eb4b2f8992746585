#include "game/menu/PageStageSelect.h"

#include "engine/resources/ScreenAtlases.h"
#include "game/menu/HudMenuMain.h"
#include "rules/profile/Progress.h"

namespace menu {

using resources::Drawing;
using resources::VELBROOK_STAGE_INFOS;

// The drawing shows the rope at three places; each stage stands in one of them.
static constexpr const char* kShownAt[] = {"start", "middle", "middle", "middle", "end", "end"};
static constexpr int kStages = std::size(kShownAt), kComing = kStages - 1;

static Drawing drawingOf(int stage) {
  Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-stages");
  drawing.state = kShownAt[stage];
  return drawing;
}

static base::Point placeOf(int stage) {
  const base::Rect& box = drawingOf(stage).at(VELBROOK_STAGE_INFOS[stage].area).box;
  return {box.x, box.y};
}

// How far the rope has been drawn along where the drawing shows the stage: neighbours are equally far apart.
static double drawnAlong(int stage) {
  double apart = placeOf(2).x - placeOf(1).x, along = 0;
  for (int i = 1; i <= stage; ++i)
    if (kShownAt[i] != kShownAt[i - 1]) along += placeOf(i - 1).x + apart - placeOf(i).x;
  return along;
}

// A picture that the drawing shows at one stage, at the same place of another.
static void addAlike(platform::Container& card, const std::string& picture, int shownAt, int stage) {
  auto part = drawingOf(shownAt).picture(card, picture);
  base::Point by = placeOf(stage) - placeOf(shownAt);
  part->setPosition(part->x() + by.x, part->y() + by.y);
}

void PageStageSelect::onCreate() {
  View::onCreate();
  drawingOf(0).picture(*this, "McRope");
  strip_ = media::VexelUtil::put(*this, base::make<forms::DragStrip>(base::Rect{0, 0, 960, 640}));
  addMode("BtnEnterPVP", "WordPVP");
  addMode("BtnEnterSterilizationChallenge", "WordEnterSterilizationChallenge");
  for (int stage = 0; stage < kStages; ++stage) addStage(stage);
  strip_->setEnd(drawnAlong(kComing));
}

void PageStageSelect::addMode(const char* picture, const char* word) {
  bind(drawingOf(0).group(strip_->content(), {picture, word}), comingSoon);
}

void PageStageSelect::addStage(int stage) {
  const auto& [area, frame] = VELBROOK_STAGE_INFOS[stage];
  int framed = 0;  // the first stage in such a frame
  while (VELBROOK_STAGE_INFOS[framed].frameStyle != frame) ++framed;

  auto card = media::VexelUtil::put(strip_->content(), base::make<media::Sprite>());
  card->name = "stage-" + std::to_string(stage);
  drawingOf(stage).picture(*card, area);
  addAlike(*card, "PhotoFrame_" + std::to_string(frame + 1), framed, stage);
  bool open = stage != kComing && profile::Progress::isStageOpen(stage);
  if (stage != kComing) drawingOf(stage).picture(*card, std::string("Word") + area);
  if (stage != kComing && !open) addAlike(*card, "StageLock", 2, stage);
  card->setX(drawnAlong(stage));
  if (open)
    bind(card, [this, stage] { menu_.openLevels(stage); });
  else if (stage == kComing)
    bind(card, comingSoon);
}

}  // namespace menu
