#include "engine/resources/BasicUIResourceManager.h"

#include <fmt/format.h>
#include <array>

#include "base/Join.h"
#include "engine/core/GameEnds.h"
#include "engine/resources/TextureMaker.h"

namespace resources {
namespace {

struct Row {
  BasicUIResourceManager::Slot slot;
  const char* file;
};
constexpr Row kRows[] = {
    {BasicUIResourceManager::BlackSawtooth, "gemui_vexel/sceneTransform/blackSawtooth.png"},
    {BasicUIResourceManager::DialogBoxContentBack, "gemui_vexel/dialogbox/DialogBoxContentBack.png"},
    {BasicUIResourceManager::DialogBoxNameBack, "gemui_vexel/dialogbox/DialogBoxNameBack.png"},
    {BasicUIResourceManager::QRCodeBar, "gemui_vexel/uibasic/QRCodeBar.png"},
    {BasicUIResourceManager::BtnSkip, "gemui_vexel/dialogbox/BtnSkip.png"},
    {BasicUIResourceManager::TurnPage, "gemui_vexel/dialogbox/TurnPage.png"},
    {BasicUIResourceManager::BorderTile, "gemui_vexel/uibasic/BorderTile.png"},
    {BasicUIResourceManager::BorderEdge, "gemui_vexel/uibasic/BorderEdge.png"},
};

std::array<base::Ref<media::BitmapData>, BasicUIResourceManager::kSlotCount> pictures;
base::Ref<media::BitmapDataAtlas> networkIcons;

}  // namespace

void BasicUIResourceManager::initResource(std::function<void()> done) {
  core::atGameEnd(&BasicUIResourceManager::clear);
  base::Join join(base::Scope::program(), "shared pictures", std::move(done));
  for (const Row& row : kRows) {
    std::string path = loading::getAssetFile(row.file);
    loading::load(
        base::Scope::program(), path, loading::Kind::Picture,
        [slot = row.slot, path, ended = join.part(row.file)](const loading::Content& content) {
          pictures[slot] = makeTexture(path, content);
          ended(content.good);
        });
  }
  auto icons = loading::getSpriteSeriesFiles(loading::getAssetFile("icons/IconSNS.atf"));
  loading::loadSeries(
      base::Scope::program(), icons,
      [path = icons[0], ended = join.part("IconSNS")](std::vector<loading::Content>& files) {
        networkIcons = makeAtlas(path, files[0], files[1]);
        ended(bool(networkIcons));
      });
  initResourceFormConfirm(join.part("formConfirm"));
  join.go();
}

void BasicUIResourceManager::initResourceFormConfirm(std::function<void(bool)> done) {
  auto paths = loading::getSpriteSeriesFiles(loading::getAssetFile("gemui_vexel/formconfirm/formConfirm.atf", true));
  loading::loadSeries(
      base::Scope::program(), paths, [path = paths[0], done = std::move(done)](std::vector<loading::Content>& files) {
        auto atlas = makeAtlas(path, files[0], files[1]);
        for (auto [slot, name] :
             {std::pair{Yes, "yes"},
              {No, "no"},
              {Ok, "ok"},
              {Cancel, "cancel"},
              {RedYes, "lose"},
              {GreenNo, "keep"},
              {PeekingFriend, "friend"}})
          pictures[slot] = atlas ? atlas->getBitmapdata(name) : nullptr;
        done(pictures[Yes] && pictures[No]);
      });
}

void BasicUIResourceManager::loadCurtainImage(
    const base::Life& life, int image, std::function<void(base::Ref<media::BitmapData>)> done) {
  std::string path =
      loading::getAssetFile(fmt::format("gemui_vexel/sceneTransform/loading{}.jpg", image == 0 ? "" : "2"));
  loading::load(life, path, loading::Kind::Picture, [path, done = std::move(done)](const loading::Content& content) {
    done(makeTexture(path, content));
  });
}

base::Ref<media::BitmapData> BasicUIResourceManager::getSpecifiedTexture(Slot slot) {
  return pictures[std::size_t(slot)];
}

base::Ref<media::BitmapData> BasicUIResourceManager::getIconSNSTexture(int index) {
  return networkIcons ? networkIcons->getBitmapdata("IconSNS_" + std::to_string(index)) : nullptr;
}

void BasicUIResourceManager::clear() {
  pictures = {};
  networkIcons = nullptr;
}

}  // namespace resources
