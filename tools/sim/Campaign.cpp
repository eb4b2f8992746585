#include "sim/Campaign.h"

#include <cstdio>
#include <fstream>

#include "platform/files/Request.h"
#include "rules/profile/Progress.h"
#include "rules/tables/DataTechLine.h"

namespace sim {
namespace {

using battle::Scene, profile::Progress;

void waitForFiles(const bool& done) {
  while (!done) platform::Request::finishFiles(), platform::Request::deliver();
}

// Rows such as "| 1-5 | **crown**: heavy octopus | 66 / 94 | 2:45 | 20 |".
std::vector<Level> rowsOf(const std::string& page) {
  std::vector<Level> levels;
  std::ifstream file(page);
  for (std::string line; std::getline(file, line);) {
    int stage, level, normal, easy, minutes, seconds, turns;
    std::size_t numbers = line.size();
    for (int cell = 0; cell < 4 && numbers != line.npos; ++cell) numbers = line.rfind('|', numbers - 1);
    if (std::sscanf(line.c_str(), "| %d-%d |", &stage, &level) != 2 || numbers == line.npos) continue;
    if (std::sscanf(line.c_str() + numbers, "| %d / %d | %d:%d | %d", &normal, &easy, &minutes, &seconds, &turns) != 5)
      continue;
    levels.push_back(
        {std::to_string(stage) + "-" + std::to_string(level),
         stage - 1,
         level - 1,
         {easy, normal},
         minutes * 60 + seconds,
         turns,
         {}});
  }
  return levels;
}

// The cheapest first; the family and the base are worth more than the rest.
void buyResearch(int& gold) {
  constexpr int kLines[] = {0, 1, 2, 3, 4, 5, 6, 7, 9, 10, 10000, 10001, 10002, 10003, 10004, 10005, 10006, 10008};
  for (;;) {
    int best = -1, bestPrice = 0;
    double bestWorth = 0;
    for (int tech : kLines)
      tables::DataTechLine::instance().getSingleData(base::Scope::program(), tech, [&](auto* line) {
        int next = Progress::getTechLevel(tech) + 1;
        auto info = line->infos.find(next);
        if (info == line->infos.end()) return;
        double worth = (tech == 0 || tech == 10000 ? 2.6 : 1) / std::max(1, info->second.gold_required);
        if (worth > bestWorth) best = tech, bestPrice = info->second.gold_required, bestWorth = worth;
      });
    if (best < 0 || bestPrice > gold) return;
    gold -= bestPrice;
    Progress::setTechLevel(best, Progress::getTechLevel(best) + 1);
  }
}

}  // namespace

std::vector<Level> readCampaign(const std::string& page) {
  auto levels = rowsOf(page);
  int gold = 0;
  for (Level& level : levels) {
    bool done = false;
    battle::loadLevel(base::Scope::program(), level.stage, level.level, [&](Scene scene) {
      if (!scene) return void(done = true);
      level.options = battle::optionsFromProfile(scene, level.stage, level.level, arena::Mode::Campaign);
      research::TechManager::load(
          base::Scope::program(), [&](auto techs) { level.options.techs = techs, done = true; });
    });
    waitForFiles(done);
    level.options.career = nullptr;
    level.options.onStage = false;
    if (level.options.scene) gold += level.options.scene->awardCP;
    buyResearch(gold);
  }
  return levels;
}

}  // namespace sim
