// Test scenes that show all images and animations of the asset tables, or load them again and again:
//
//   table-pictures   icons and other images
//   table-movies     frame animations
//   table-figures    skeleton animations
//   rounds           loads and releases the assets of battle and menu ten times, and compares the texture memory
#include "base/Join.h"
#include "base/Log.h"
#include "drive/Scene.h"
#include "engine/core/Util.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/common/AssetsManager.h"
#include "platform/display/Particles.h"
#include "platform/time/AnimationClock.h"

namespace {

using namespace platform;
using namespace resources;
namespace AssetsManager = common::AssetsManager;

using Shown = base::Ref<DisplayObject>;

Shown view(const base::Ref<Texture>& picture) { return base::make<media::Bitmap>(picture); }
Shown view(const std::vector<base::Ref<Texture>>& pictures) { return view(pictures.front()); }
Shown view(const media::AnimationRes& animation) {
  auto movie = base::make<media::BitmapMovie_Timer>();
  movie->setResInfo(animation);
  movie->play();
  return movie;
}
Shown view(const media::ActionTable& actions) { return view(actions->back()); }
Shown view(const base::Ref<SkeletonData>& data) {
  auto figure = base::make<SkeletonAnimation>(data);
  figure->setAnimation(data->animations.begin()->first, true);
  AnimationClock::add(figure.get());
  return figure;
}
Shown view(const ParticleEffect& effect) { return view(effect.texture); }

// Shows a small image for each key of the tables, in rows.
class Wall {
 public:
  Wall(double cell, std::uint32_t color) : cell_(cell) {
    Stage::current()->addChild(base::make<Quad>(kStageWidth, kStageHeight, color));
  }
  ~Wall() { join_.go(); }

  template <class Payload>
  void hang(const std::string& name, Table<Payload>& table) {
    for (std::uint32_t key : table.keys()) {
      double x = column_ * cell_, y = row_ * cell_;
      if (++column_ >= int(kStageWidth / cell_)) {
        column_ = 0;
        ++row_;
      }
      auto ended = join_.part(name + std::to_string(key));
      table.getSingleData(base::Scope::program(), key, [=, cell = cell_ - 2, blanks = blanks_](const Payload* payload) {
        *blanks += !payload;
        ended(payload);
        if (!payload) return;
        Shown shown = view(*payload);
        Stage::current()->addChild(shown);
        base::Rect box = shown->bounds(Stage::current());
        double scale = std::min({1., cell / std::max(box.width, 1.), cell / std::max(box.height, 1.)});
        shown->setScaleX(scale);
        shown->setScaleY(scale);
        shown->setPosition(x + 1 - box.x * scale, y + 1 - box.y * scale);
      });
    }
  }

 private:
  double cell_;
  int column_ = 0, row_ = 0;
  std::shared_ptr<int> blanks_ = std::make_shared<int>(0);
  base::Join join_{base::Scope::program(), "wall", [blanks = blanks_] {
                     base::log("{}", *blanks ? "some images are missing" : "complete");
                   }};
};

drive::Scene pictures("table-pictures", [] {
  Wall wall(48, 0x9AA7B0);
  wall.hang("statis", DataIconStatisResource);
  wall.hang("battle", DataIconBattleResource);
  wall.hang("tech", DataIconTechResource);
  wall.hang("shop", DataIconShopResource);
  wall.hang("achievement", DataIconAchievementResource);
  wall.hang("versus", DataIconVSResource);
  wall.hang("item", DataIconItemSmallResource);
  wall.hang("versus level", DataIconPVPLvResource);
  wall.hang("versus name", DataIconVSNameResource);
  wall.hang("help", DataIconHelpResource);
  wall.hang("word", DataIconSpecialResource);
  wall.hang("character", DataCharacterImageResource);
  wall.hang("scene", DataPVPSceneShowResource);
  wall.hang("back board", DataBackBoardResource);
  wall.hang("fragment", DataBackBoardFragResource);
  wall.hang("particle", DataParticleEffectResource);
  wall.hang("background", DataLanxSceneResource);
});

drive::Scene movies("table-movies", [] {
  Wall wall(64, 0xFFAB9B);
  wall.hang("cell", DataGemCellBitmapMovieResource);
  wall.hang("effect", DataGameEffectResource);
  wall.hang("unit", DataLanxModelResource);
  wall.hang("hand", DataDialogMovieResource);
});

drive::Scene figures("table-figures", [] {
  Wall wall(96, 0xC4ECE2);
  wall.hang("figure", DataPatientMovieResource);
  wall.hang("costume", DataPVPCharacterShowMovieResource);
  wall.hang("base", DataPVPFlowerShowMovieResource);
});

// Loads all images that battle and menu need, and releases them. Does so this many times.
void enter(int rounds, std::size_t before = 0) {
  auto leave = [=] {
    std::size_t full = TextureRoot::memory();
    loading::Cache::disposeAll();
    for (ScreenAtlas* atlas : ScreenAtlas::all()) atlas->clear();
    core::Util::callFunctionDelay(base::Scope::program(), 100, [=] {
      std::size_t empty = TextureRoot::memory();
      base::log("textures: {:.1f} MB, {:.1f} MB after releasing them", double(full) / 1e6, double(empty) / 1e6);
      if (rounds > 1) return enter(rounds - 1, before ? before : empty);
      if (empty == before) base::log("no textures are left over");
    });
  };
  AssetsManager::preloadStageBattleAssets(base::Scope::program(), 80, 0, [=] {
    AssetsManager::preloadBattleAssets(
        base::Scope::program(), [=] { AssetsManager::preloadGameEssentialAssets(base::Scope::program(), leave); });
  });
}
drive::Scene rounds("rounds", [] { enter(10); });

}  // namespace
