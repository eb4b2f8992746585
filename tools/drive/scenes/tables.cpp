// Test scenes that show images and animations of the asset tables, or load and release assets again and again:
//
//   table-pictures   icons and other images
//   table-movies     frame animations
//   table-figures    skeleton animations
//   rounds           loads and releases the assets of battle and menu ten times, and compares the texture memory
#include "base/Join.h"
#include "base/Log.h"
#include "drive/Setup.h"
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

using ObjectRef = base::Ref<DisplayObject>;

// The overloads of makeView turn each kind of table entry into something that can be shown.
// ImageWall::addAll() calls makeView(*payload), and the payload's type picks the overload, so a
// table with a new type needs an overload here.
ObjectRef makeView(const base::Ref<Texture>& picture) { return base::make<media::Bitmap>(picture); }
// Shows the first picture for the whole list, which must not be empty.
ObjectRef makeView(const std::vector<base::Ref<Texture>>& pictures) { return makeView(pictures.front()); }
ObjectRef makeView(const media::AnimationRes& animation) {
  auto movie = base::make<media::BitmapMovie_Timer>();
  movie->setResInfo(animation);
  movie->play();
  return movie;
}
// Shows just the last animation of the table, which needs at least one entry.
ObjectRef makeView(const media::ActionTable& actions) { return makeView(actions->back()); }
ObjectRef makeView(const base::Ref<SkeletonData>& data) {
  auto figure = base::make<SkeletonAnimation>(data);
  // Plays the first animation in the order of the container; the skeleton must have at least one.
  // Unlike a movie, which starts with play(), the figure is registered with the AnimationClock.
  figure->setAnimation(data->animations.begin()->first, true);
  AnimationClock::add(figure.get());
  return figure;
}
ObjectRef makeView(const ParticleEffect& effect) { return makeView(effect.texture); }

// Shows a small image for each key of the tables, in rows.
class ImageWall {
 public:
  // The coloured background is added first, so that all images added later lie above it.
  ImageWall(double cell, std::uint32_t color) : cell_(cell) {
    Stage::current()->addChild(base::make<Quad>(kStageWidth, kStageHeight, color));
  }
  // The wall is a local variable of each setup function, so this runs after the last addAll(),
  // when all parts of the join are known.
  ~ImageWall() { join_.go(); }

  template <class Payload>
  void addAll(const std::string& name, Table<Payload>& table) {
    for (std::uint32_t key : table.keys()) {
      // The place is fixed before the image is loaded, so images may arrive in any order. column_
      // and row_ carry on from table to table. On a stage 960 wide, for example, cells of 48 would
      // give 20 columns, and the 21st image would start the second row.
      double x = column_ * cell_, y = row_ * cell_;
      if (++column_ >= int(kStageWidth / cell_)) {
        column_ = 0;
        ++row_;
      }
      auto ended = join_.part(name + std::to_string(key));
      // The callback may run when the wall is gone, so it holds copies and uses no member. Taking
      // 2 off the cell leaves a margin of 1 on each side.
      table.getSingleData(
          base::Scope::program(), key, [=, cell = cell_ - 2, missing = missing_](const Payload* payload) {
            *missing += !payload;
            // Comes after the count of missing images, because ending the last part may log the
            // result. A missing image must end its part too, or the join would wait for it.
            ended(payload);
            if (!payload) return;
            ObjectRef shown = makeView(*payload);
            Stage::current()->addChild(shown);
            // Measured on the stage, so the image has to be added first. The limit of 1 keeps
            // small images at their size, and max() prevents a division by zero. In a cell of 48,
            // an image of 184 x 92 gets min(1, 46/184, 46/92) = 0.25.
            base::Rect box = shown->bounds(Stage::current());
            double scale = std::min({1., cell / std::max(box.width, 1.), cell / std::max(box.height, 1.)});
            shown->setScaleX(scale);
            shown->setScaleY(scale);
            // The origin of an image needn't be its top left corner. If box.x is -20 and the scale
            // 0.25, the position is x + 1 + 5, which puts the left edge at x + 1.
            shown->setPosition(x + 1 - box.x * scale, y + 1 - box.y * scale);
          });
    }
  }

 private:
  double cell_;
  int column_ = 0, row_ = 0;
  // Shared with the callbacks, which can outlive the wall. It must be declared before join_, whose
  // initializer copies it.
  std::shared_ptr<int> missing_ = std::make_shared<int>(0);
  base::Join join_{base::Scope::program(), "wall", [missing = missing_] {
                     base::log("{}", *missing ? "some images are missing" : "complete");
                   }};
};

drive::Setup pictures("table-pictures", [] {
  ImageWall images(48, 0x9AA7B0);
  images.addAll("statis", DataIconStatisResource);
  images.addAll("battle", DataIconBattleResource);
  images.addAll("tech", DataIconTechResource);
  images.addAll("shop", DataIconShopResource);
  images.addAll("achievement", DataIconAchievementResource);
  images.addAll("versus", DataIconVSResource);
  images.addAll("item", DataIconItemSmallResource);
  images.addAll("versus level", DataIconPVPLvResource);
  images.addAll("versus name", DataIconVSNameResource);
  images.addAll("help", DataIconHelpResource);
  images.addAll("word", DataIconSpecialResource);
  images.addAll("character", DataCharacterImageResource);
  images.addAll("scene", DataPVPSceneShowResource);
  images.addAll("back board", DataBackBoardResource);
  images.addAll("fragment", DataBackBoardFragResource);
  images.addAll("particle", DataParticleEffectResource);
  images.addAll("background", DataLanxSceneResource);
});

drive::Setup movies("table-movies", [] {
  ImageWall images(64, 0xFFAB9B);
  images.addAll("cell", DataGemCellBitmapMovieResource);
  images.addAll("effect", DataGameEffectResource);
  images.addAll("unit", DataLanxModelResource);
  images.addAll("hand", DataDialogMovieResource);
});

drive::Setup figures("table-figures", [] {
  ImageWall images(96, 0xC4ECE2);
  images.addAll("figure", DataPatientMovieResource);
  images.addAll("costume", DataPVPCharacterShowMovieResource);
  images.addAll("base", DataPVPFlowerShowMovieResource);
});

// Loads all images that battle and menu need, and releases them, `rounds` times. `before` is the texture memory that
// was left after the first round.
void loadAndRelease(int rounds, std::size_t before = 0) {
  // Reads the memory while everything is still loaded, then empties both the cache and the
  // atlases, and reads it again after a delay.
  auto release = [=] {
    std::size_t full = TextureRoot::memory();
    loading::Cache::disposeAll();
    for (ScreenAtlas* atlas : ScreenAtlas::all()) atlas->clear();
    core::Util::callFunctionDelay(base::Scope::program(), 100, [=] {
      std::size_t empty = TextureRoot::memory();
      base::log("textures: {:.1f} MB, {:.1f} MB after releasing them", double(full) / 1e6, double(empty) / 1e6);
      // The first round has no reference yet (0) and passes on its own reading; later rounds hand
      // that value on unchanged. What the first round leaves behind therefore doesn't count as a
      // leftover, but growth in any later round shows at the end.
      if (rounds > 1) return loadAndRelease(rounds - 1, before ? before : empty);
      if (empty == before) base::log("no textures are left over");
    });
  };
  // The three loads run one after another, each started by the callback of the one before, so
  // release can't run while one of them is still going on.
  AssetsManager::preloadStageBattleAssets(base::Scope::program(), 80, 0, [=] {
    AssetsManager::preloadBattleAssets(
        base::Scope::program(), [=] { AssetsManager::preloadGameEssentialAssets(base::Scope::program(), release); });
  });
}
drive::Setup rounds("rounds", [] { loadAndRelease(10); });

}  // namespace
