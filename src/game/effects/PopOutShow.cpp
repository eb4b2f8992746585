#include "game/effects/PopOutShow.h"

#include <algorithm>

#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/texts/Text.h"

namespace effects {
namespace {

using forms::InputHold, forms::Layer, forms::Layers;
using platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

constexpr base::Point kStart{480, 250};
// `kJump` is in seconds, `kGone` and `kGlow` are ms after the tap.
constexpr double kGround = 450, kJump = 1, kGone = 1600, kGlow = 1000;
constexpr double kApart = 262, kRoom = 920;  // boxes shrink until all of them fit into this width

class Presentation : public forms::View {
 public:
  explicit Presentation(std::vector<common::ShowItem> shows) : shows_(std::move(shows)) {}

  void onCreate() override {
    Container::onCreate();
    name = "wonShows";
    hold_ = InputHold::take();
    auto back = [this] {
      if (stage() && stage()->input()) leave();
    };
    auto landed = [this] {
      if (++landed_ == boxes_.size()) land();
    };
    input::KeyboardManager::regKeyBackFuncSoft(this, {scope_, back});
    const double count = double(shows_.size()), size = std::min(1., kRoom / (kApart * count));
    for (const auto& show : shows_) {
      auto box = base::make<common::BoxCellShowForSale>(common::BoxCellShowForSale::Won, show);
      auto place = base::make<platform::Container>();
      place->setPosition(kStart.x, kStart.y);
      place->setScale(size);
      place->addChild(box);
      addChild(place);
      const double x = kStart.x + (double(boxes_.size()) - (count - 1) / 2) * kApart * size;
      boxes_.push_back(box);
      box->setScale(0);
      Tween::to(box.get(), kJump, {{prop::scale, 1}}, ease::quadOut, {.life = scope_});
      Tween::to(place.get(), kJump, {{prop::x, x}}, ease::quadOut, {.life = scope_});
      Tween::to(place.get(), kJump, {{prop::y, kGround}}, ease::bounceOut, {.life = scope_, .completed = landed});
    }
  }

  void show() {
    Layers::add(Layer::Form, this);
    dark_ = Layers::darken(*this);
  }

 private:
  void ended() override {
    Layers::lighten(dark_);
    hold_.release();
  }
  void land() {
    hold_.release();
    for (auto& box : boxes_) box->registerSpecialClickEvent([this] { leave(); });
  }
  void leave() {
    hold_ = InputHold::take();
    for (auto& box : boxes_) {
      forms::toast(texts::fill(texts::Text::TEXT_GET_ITEM_TIPS, {{"[%name%]", box->itemShowData()->name}}));
      box->startShowShadow();
      core::Util::callFunctionDelay(scope_, kGlow, [box] { box->tweenToDisappear(); });
    }
    core::Util::callFunctionDelay(scope_, kGone, [this] { dispose(); });
  }

  std::vector<common::ShowItem> shows_;
  std::vector<base::Ref<common::BoxCellShowForSale>> boxes_;
  std::size_t landed_ = 0;
  base::Ref<platform::DisplayObject> dark_;
  InputHold hold_;
};

}  // namespace

void PopOutShow::setShowView(std::vector<common::ShowItem> itemPacks) {
  if (!itemPacks.empty() && Layers::of(Layer::Form)) base::make<Presentation>(std::move(itemPacks))->show();
}

}  // namespace effects
