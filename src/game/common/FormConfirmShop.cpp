/*
 * Opens a form that asks a question above two buttons and shows the goods. `show` creates the
 * form, and `load` fetches the shop icons, then the form's own atlas, and only then opens it, with
 * a `LoadingAction` running until that point. Yes calls `confirm_` and leaves the form open; No
 * goes through `back`, which calls `cancel_` and disposes the form.
 */
#include "game/common/FormConfirmShop.h"

#include "engine/forms/Input.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Panel.h"
#include "engine/forms/Single.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/AssetsManager.h"

namespace common {
namespace {

constexpr double kWidth = 520, kHeight = 420, kButtonY = 348, kYesX = 50, kNoX = 310;
constexpr base::Rect kTitle{35, 5, 450, 50}, kQuestion{35, 258, 450, 80};

resources::ScreenAtlas& atlas() { return resources::FormConfirmShopResourceManager; }

using forms::Answer, forms::LoadingAction;

class PurchaseForm : public forms::Single<PurchaseForm> {
 public:
  using Single::create;
  PurchaseForm(
      std::string question, std::function<void()> confirm, std::function<void()> cancel, FormConfirmShop::Goods goods)
      : Single({.slide = 0, .seconds = 0, .silent = true}),
        question_(std::move(question)),
        confirm_(std::move(confirm)),
        cancel_(std::move(cancel)),
        goods_(std::move(goods)) {}

  void load() {
    loading_ = LoadingAction::start();
    AssetsManager::preloadIconShopTexture(scope_, [this] {
      atlas().initResource(scope_, [this] {
        loading_.end();
        open();
      });
    });
  }

 protected:
  void build() override {
    name = "purchase";
    addChild(forms::makePanel(kWidth, kHeight));
    auto yes = forms::makeAnswerButton(Answer::Yes, kYesX, kButtonY);
    auto no = forms::makeAnswerButton(Answer::No, kNoX, kButtonY);
    addChild(yes);
    addChild(no);
    addChild(forms::makePanelText(kQuestion, question_, 36));
    addChild(forms::makePanelText(kTitle, texts::Text::TEXT_WORD_PURCHASE, 40));
    // Both an empty `box` function and a null result leave the goods out. The image's origin is on
    // its lower edge, so y is `top` plus the height: 40 and a height of 200 give 240.
    if (auto box = goods_.box ? goods_.box() : nullptr) {
      box->setScale(goods_.scale);
      box->setPosition(width() / 2, goods_.top + box->height());
      addChild(box);
    }
    // The second tap of a double tap would buy again, or press what the question has covered.
    bind(yes, [this] {
      forms::clearToasts();                    // such as "You don't have any"
      if (auto confirm = confirm_) confirm();  // a copy, since the callback may remove the form
      forms::ignoreDoubleTap();
    });
    bind(no, [this] {
      back();
      forms::ignoreDoubleTap();
    });
    setPosition((platform::kStageWidth - width()) / 2, (platform::kStageHeight - height()) / 2 - 10);
    forms::addPeekingFriend(*this, {kWidth, 0});
    forms::keepToastsLow(scope_);
  }
  void onOpened() override { forms::popUp(*this, kWidth, kHeight); }
  void back() override {
    base::Ref<PurchaseForm> self(this);  // the callback may remove the form
    // Emptied before the call, so `cancel_` runs at most once, even if it leads back here.
    // `confirm_` is kept instead, since Yes can be tapped again.
    if (auto cancel = std::exchange(cancel_, nullptr)) cancel();
    dispose();
  }

 private:
  void onDisposed() override {
    atlas().clear();
    // The form can be closed while it is still loading, before `load` has ended this.
    loading_.end();
    Single::onDisposed();
  }

  std::string question_;
  std::function<void()> confirm_, cancel_;
  FormConfirmShop::Goods goods_;
  LoadingAction loading_;
};

}  // namespace

void FormConfirmShop::show(
    const std::string& contentString, std::function<void()> confirmFun, std::function<void()> cancelFun, Goods goods) {
  // `create` gives null while another question exists, and the new one is then dropped along with
  // its callbacks.
  if (auto form = PurchaseForm::create(contentString, std::move(confirmFun), std::move(cancelFun), std::move(goods)))
    form->load();
}

forms::Form* FormConfirmShop::getExistInstance() { return PurchaseForm::getExistInstance(); }

// Doesn't go through `back`, the one place that calls `cancel_`.
void FormConfirmShop::removeForm() { PurchaseForm::destroy(); }

void FormConfirmShop::setVisible(bool value) {
  if (auto* form = PurchaseForm::getExistInstance()) form->setShown(value);
}

}  // namespace common
