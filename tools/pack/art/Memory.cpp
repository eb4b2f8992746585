#include "pack/art/Memory.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "pack/Parallel.h"
#include "platform/data/Picture.h"

namespace pack {
namespace {

constexpr double kLimitMegabytes = 220;

struct TextureRow {
  const char* path;  // a file that a battle loads, or a folder of such files
  // Rows with the same text here are alternatives: a battle loads only one of their files at a time, so only the
  // largest one counts.
  const char* group = nullptr;
};
constexpr TextureRow kBattleTextures[] = {
    {"assets/lanx/modelsbitmapmovie/lanx_battle_unit_movie.atf"},
    {"assets/lanx/modelsbitmapmovie/TeLuoBao.atf"},
    {"assets/lanx/modelsbitmapmovie/KeLaoBao.atf"},
    {"assets/lanx/modelsbitmapmovie/BaoDe.atf"},
    {"assets/lanx/modelsbitmapmovie/GanBaoFu.atf"},
    {"assets/lanx/modelsbitmapmovie/NanBaoGeEr.atf"},
    {"assets/lanx/modelsbitmapmovie/BaoSaEr.atf"},
    {"assets/lanx/modelsbitmapmovie/XiaoKaSiPa.atf"},
    {"assets/lanx/modelsbitmapmovie/DaJiangShi.atf"},
    {"assets/lanx/modelsbitmapmovie/HellDoor.atf"},
    {"assets/lanx/Fighters.atf"},
    {"assets/effect_lanx_sp_vexel/EffectResource.atf"},
    {"assets/effect_lanx_sp_vexel/effect_dialog_cloud_bomb.atf"},
    {"assets/effect_lanx_sp_vexel/effect_sailor_suit.atf"},
    {"assets/effect_lanx_sp_vexel/effect_zombie_brain.atf"},
    {"assets/effect_lanx_sp_vexel/effect_atk_deathhand.atf"},
    {"assets/gemcellbitmapmovie"},
    {"assets/backboard"},
    {"assets/particleeffect"},
    {"assets/gemstagebackground", "background"},
    {"assets/gemui_vexel/uibattle"},
    {"assets/gemui_vexel/sceneTransform", "form"},  // the curtain between two scenes
    {"assets/gemui_vexel/formstagestart", "form"},
    {"assets/gemui_vexel/formrebornguide", "form"},
    {"assets/gemui_vexel/formWinOrLose", "form"},
    {"assets/gemui_vexel/uibasic"},
    {"assets/gemui_vexel/dialogbox"},
    {"language_cn_desktop/assets/gemui_vexel/uibattle"},
    {"language_cn_desktop/assets/gemui_vexel/formWinOrLose", "words"},
    {"language_cn_desktop/assets/gemui_vexel/formconfirm"},
    {"assets/icons/IconBattle.atf"},
    {"assets/icons/IconStatis.atf"},
    {"assets/icons/IconShop.atf"},
    {"assets/icons/IconSNS.atf"},
    {"assets/icons/reborn.atf"},
    {"assets/icons/shuffle.atf"},
    {"assets/icons/supertime.atf"},
    {"assets/icons/levelup.atf"},
    {"assets/character_image", "speaker"},
    {"assets/patientmovie", "patient"},
    {"assets/patientmovie/HellDoorXiaoChou.atf"},
    {"assets/patientmovie/FormLoadingMicro.atf"},
    {"assets/patientmovie/GuangZhuan_JinHuangSe.atf"},
    {"assets/patientmovie/DongHua_JiaXue.atf"},
    {"assets/patientmovie/QiaoChuiZi.atf"},
    {"assets/pvpres/flowershowmovie", "flower"},
    {"assets/pvpres/charactershowmovie", "character"},
};

double megabytes(const fs::path& file) {
  std::string bytes = readText(file);
  auto picture = platform::decodePicture(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size());
  return picture ? double(picture->pixels.size()) * 4 / 1e6 : 0;
}

// Whether a file has its own row in `kBattleTextures`, and so isn't counted with its folder.
bool hasOwnRow(const Package& package, const fs::path& file) {
  return std::any_of(std::begin(kBattleTextures), std::end(kBattleTextures), [&](const TextureRow& row) {
    return package.target / row.path == file;
  });
}

}  // namespace

void checkMemory(Package& package) {
  std::vector<std::pair<const TextureRow*, fs::path>> files;
  for (const TextureRow& row : kBattleTextures) {
    fs::path path = package.target / row.path;
    if (fs::is_regular_file(path)) files.emplace_back(&row, path);
    if (!fs::is_directory(path)) continue;
    for (auto& entry : fs::directory_iterator(path))
      if (std::string ending = entry.path().extension();
          (ending == ".atf" || ending == ".png" || ending == ".jpg") && !hasOwnRow(package, entry.path()))
        files.emplace_back(&row, entry.path());
  }
  std::vector<double> sizes(files.size());
  parallelFor(files.size(), [&](std::size_t i) { sizes[i] = megabytes(files[i].second); });
  double sum = 0;
  std::map<std::string, double> largest;
  for (std::size_t i = 0; i < files.size(); ++i) {
    if (const char* group = files[i].first->group)
      largest[group] = std::max(largest[group], sizes[i]);
    else
      sum += sizes[i];
  }
  for (auto& [group, size] : largest) sum += size;
  package.printNote(fmt::format("textures of a battle: {:.0f} MB", sum));
  if (sum > kLimitMegabytes)
    package.reportError(
        package.target, 0, fmt::format("the textures of a battle need more than {} MB", kLimitMegabytes));
}

}  // namespace pack
