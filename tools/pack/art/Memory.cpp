#include "pack/art/Memory.h"

#include <fmt/format.h>

#include "pack/Parallel.h"
#include "platform/data/Picture.h"

namespace pack {
namespace {

constexpr double kLimit = 300;  // MB

struct Row {
  const char* path;      // what a battle loads: a file, or all files below a folder
  bool largest = false;  // only one of them at a time
};
constexpr Row kBattle[] = {
    {"assets/lanx/modelsbitmapmovie"},
    {"assets/effect_lanx_sp_vexel"},
    {"assets/gemcellbitmapmovie"},
    {"assets/backboard"},
    {"assets/particleeffect"},
    {"assets/gemstagebackground", true},
    {"assets/gemui_vexel/uibattle"},
    {"assets/gemui_vexel/formstagestart"},
    {"assets/gemui_vexel/formWinOrLose"},
    {"assets/gemui_vexel/uibasic"},
    {"assets/gemui_vexel/dialogbox"},
    {"assets/gemui_vexel/sceneTransform"},
    {"language_cn_desktop/assets/gemui_vexel/uibattle"},
    {"language_cn_desktop/assets/gemui_vexel/formWinOrLose"},
    {"language_cn_desktop/assets/gemui_vexel/formconfirm"},
    {"assets/icons/IconBattle.atf"},
    {"assets/icons/IconStatis.atf"},
    {"assets/icons/IconShop.atf"},
    {"assets/icons/reborn.atf"},
    {"assets/icons/shuffle.atf"},
    {"assets/icons/supertime.atf"},
    {"assets/icons/levelup.atf"},
    {"assets/character_image", true},
    {"assets/patientmovie", true},  // the patient
    {"assets/patientmovie/HellDoorXiaoChou.atf"},
    {"assets/patientmovie/FormLoadingMicro.atf"},
    {"assets/patientmovie/GuangZhuan_JinHuangSe.atf"},
    {"assets/patientmovie/DongHua_JiaXue.atf"},
    {"assets/patientmovie/QiaoChuiZi.atf"},
    {"assets/pvpres/flowershowmovie", true},
};

double megabytes(const fs::path& file) {
  std::string bytes = readText(file);
  auto picture = platform::decodePicture(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size());
  return picture ? double(picture->pixels.size()) * 4 / 1e6 : 0;
}

}  // namespace

void checkMemory(Package& package) {
  std::vector<std::pair<std::size_t, fs::path>> files;  // with their row
  for (std::size_t row = 0; row < std::size(kBattle); ++row) {
    fs::path path = package.target / kBattle[row].path;
    if (fs::is_regular_file(path)) files.emplace_back(row, path);
    if (!fs::is_directory(path)) continue;
    for (auto& entry : fs::directory_iterator(path))
      if (std::string ending = entry.path().extension(); ending == ".atf" || ending == ".png" || ending == ".jpg")
        files.emplace_back(row, entry.path());
  }
  std::vector<double> sizes(files.size()), rows(std::size(kBattle));
  parallel(files.size(), [&](std::size_t i) { sizes[i] = megabytes(files[i].second); });
  for (std::size_t i = 0; i < files.size(); ++i) {
    double& sum = rows[files[i].first];
    sum = kBattle[files[i].first].largest ? std::max(sum, sizes[i]) : sum + sizes[i];
  }
  double sum = 0;
  for (double size : rows) sum += size;
  package.note(fmt::format("a battle's textures: {:.0f} MB", sum));
  if (sum > kLimit) package.fault(package.target, 0, fmt::format("a battle's textures take more than {} MB", kLimit));
}

}  // namespace pack
