#include "game/effects/PopOutShow.h"

#include "engine/core/PhysicsSpecialManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/PhysicsPicture.h"
#include "engine/texts/Text.h"

namespace effects {
namespace {

using forms::InputHold, forms::Layer, forms::Layers;

constexpr base::Point kStart{295, 250};
constexpr double kGlow = 1000, kGone = 1600;  // ms after the tap

// px/s of the box with this number.
double speedOf(std::size_t i, std::size_t count) {
  if (count == 1) return 200;
  if (count == 2) return i ? 400 : -50;
  constexpr double kLeft = -280, kRight = 500;  // to the edges of the screen
  if (count > 3) return kLeft + (kRight - kLeft) * double(i) / double(count - 1);
  return -50. * double(count - 1) + 300. * double(i);
}

class Presentation : public forms::View {
 public:
  explicit Presentation(std::vector<common::ShowItem> shows) : shows_(std::move(shows)) {}

  void onCreate() override {
    Container::onCreate();
    name = "wonShows";
    addChild(media::VexelUtil::coverMaskToStage());
    hold_ = InputHold::take();
    input::KeyboardManager::regKeyBackFuncSoft(this, {scope_, [this] {
                                                        if (stage() && stage()->input()) leave();
                                                      }});
    for (std::size_t i = 0; i < shows_.size(); ++i) {
      auto box = base::make<common::BoxCellerShowForSale>(common::BoxCellerShowForSale::Won, shows_[i]);
      box->setScale(0);
      addChild(box);
      boxes_.push_back(box);
      platform::Tween::to(box.get(), 1, {{platform::prop::scale, 1}});
      core::PhysicsSpecialManager::instance().addDap(
          scope_, {base::make<media::PhysicsPicture>(box), kStart},
          {.count = 3, .vX = speedOf(i, shows_.size()), .vY = -800, .aY = 3000, .floor = 450}, [this] {
            if (++landed_ == boxes_.size()) land();
          });
    }
  }

 private:
  void ended() override { hold_.release(); }
  void land() {
    hold_.release();
    for (auto& box : boxes_) box->registSpecialClickEvent([this] { leave(); });
  }
  void leave() {
    hold_ = InputHold::take();
    for (auto& box : boxes_) {
      forms::RaiseTipsManager::addRaiseTips(
          texts::fill(texts::Text::TEXT_GET_ITEM_TIPS, {{"[%name%]", box->itemShowData()->name}}));
      box->startShowShadow();
      core::Util::callFunctionDelay(scope_, kGlow, [box] { box->tweenToDisappear(); });
    }
    core::Util::callFunctionDelay(scope_, kGone, [this] { dispose(); });
  }

  std::vector<common::ShowItem> shows_;
  std::vector<base::Ref<common::BoxCellerShowForSale>> boxes_;
  std::size_t landed_ = 0;
  InputHold hold_;
};

}  // namespace

void PopOutShow::setShowView(std::vector<common::ShowItem> itemPacks) {
  if (!itemPacks.empty() && Layers::of(Layer::Form))
    Layers::add(Layer::Form, base::make<Presentation>(std::move(itemPacks)));
}

}  // namespace effects
