#include "game/menu/FormBattleInfo.h"

#include "engine/forms/RaiseTipsManager.h"
#include "engine/texts/Text.h"
#include "game/battleui/GoalView.h"
#include "game/scenes/Scenes.h"
#include "rules/battle/Preparation.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/tables/StageDataManager.h"

namespace menu {

using texts::Text;

void FormBattleInfo::showLevel(const base::Life& life, int stage, int level) {
  battle::loadLevel(life, stage, level, [=](const battle::Scene& scene) {
    if (scene) return show(scene, stage, level);
    forms::RaiseTipsManager::addRaiseTips(Text::TEXT_COMING_SOON);
  });
}

FormBattleInfo::FormBattleInfo(base::Ref<tables::XmlLanxSceneData> scene, int stage, int level)
    : Window("formBattleInfo"), scene_(std::move(scene)), stage_(stage), level_(level) {}

void FormBattleInfo::build() {
  drawing_.state = battleui::GoalView::rule(*scene_).empty() ? "level" : "limit";
  drawing_.picture(*this, "bg");
  drawing_.field(*this, "title", fmt::format("{}-{}", stage_ + 1, level_ + 1));
  buildBottles();
  battleui::GoalView::Options fields{.stage = stage_, .level = level_, .goal = "win", .rule = "extra"};
  addChild(base::make<battleui::GoalView>(*scene_, drawing_, fields));
  const auto* row = tables::StageDataManager::getStageLevelData(stage_, level_);
  drawing_.field(*this, "description", row ? row->description : "");
  drawing_.picture(*this, "tips");
  bind(drawing_.group(*this, {"exit", "exit_Zi"}), [this] { close(); });
  bind(drawing_.group(*this, {"play", "play_Zi"}), [this] { play(); });
}

// What has not been won yet sleeps in grey.
void FormBattleInfo::buildBottles() {
  auto record = profile::Progress::getStageLevelInfo(stage_, level_);
  int won = record ? record->first : 0;
  auto all = drawing_.in("limit");  // shows all three
  for (const char* bottle : {"blue", "yellow", "purple"})
    all.put(*this, base::make<media::Bitmap>(drawing_.atlas().picture(won-- > 0 ? bottle : "glay")), bottle);
}

void FormBattleInfo::play() {
  if (profile::EnergyManager::getInstance().getEnergyPoints() <= 0) {
    forms::RaiseTipsManager::addRaiseTips(Text::TEXT_ENERGY_NOT_ENOUGH);
    return;
  }
  scenes::enterGemSceneAction({.stage = stage_, .level = level_});
}

}  // namespace menu
