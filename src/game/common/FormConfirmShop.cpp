#include "game/common/FormConfirmShop.h"

#include "engine/core/GameEnds.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Panel.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"

namespace common {
namespace {

constexpr double kWidth = 520, kHeight = 420, kButtonY = 348, kYesX = 50, kNoX = 310;
constexpr base::Rect kTitle{35, 5, 450, 50}, kQuestion{35, 258, 450, 80};

resources::ScreenAtlas& atlas() { return resources::FormConfirmShopResourceManager; }

using forms::Answer, forms::LoadingAction;

class PurchaseForm : public forms::Form {
 public:
  PurchaseForm(
      std::string question, FormConfirmShop::Confirm confirm, std::function<void()> cancel,
      FormConfirmShop::Goods goods)
      : Form({.slide = 0, .seconds = 0, .silent = true}),
        question_(std::move(question)),
        confirm_(std::move(confirm)),
        cancel_(std::move(cancel)),
        goods_(std::move(goods)) {}

  void load() {
    loading_ = LoadingAction::start();
    auto pictures = base::ifAlive(scope_, [this] { atlas().initResource(scope_, [this] { loaded(); }); });
    if (goods_.load)
      goods_.load(pictures);
    else
      pictures();
  }
  void allowRetry() { isBuying_ = false; }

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
    if (auto box = goods_.box ? goods_.box() : nullptr) {
      box->setScale(goods_.scale);
      box->setPosition(width() / 2, goods_.top + box->height());
      addChild(box);
    }
    bind(yes, [this] { buy(); });
    bind(no, [this] { back(); });
    setPosition((platform::kStageWidth - width()) / 2, (platform::kStageHeight - height()) / 2 - 10);
    forms::addPeekingFriend(*this, {kWidth, 0});
    forms::keepToastsLow(scope_);
  }
  void onOpened() override { forms::popUp(*this, kWidth, kHeight); }
  void back() override {
    base::Ref<PurchaseForm> self(this);  // the callback may remove the form
    if (auto cancel = std::exchange(cancel_, nullptr)) cancel();
    dispose();
  }

 private:
  void onDisposed() override;
  void loaded() {
    loading_.end();
    if (atlas().isLoaded())
      open();
    else
      back();
  }
  void buy() {
    if (std::exchange(isBuying_, true) || !confirm_) return;
    confirm_(base::ifAlive(scope_, [this] { allowRetry(); }));
  }

  std::string question_;
  FormConfirmShop::Confirm confirm_;
  std::function<void()> cancel_;
  FormConfirmShop::Goods goods_;
  bool isBuying_ = false;
  LoadingAction loading_;
};

base::Ref<PurchaseForm> instance;

void PurchaseForm::onDisposed() {
  instance = nullptr;
  atlas().clear();
  loading_.end();
  Form::onDisposed();
}

}  // namespace

void FormConfirmShop::show(
    const std::string& contentString, Confirm confirmFun, std::function<void()> cancelFun, Goods goods) {
  if (instance) return;
  instance = base::make<PurchaseForm>(contentString, std::move(confirmFun), std::move(cancelFun), std::move(goods));
  core::gameEnds().add(base::handler(instance.get(), &PurchaseForm::dispose));
  base::Ref<PurchaseForm>(instance)->load();
}

forms::Form* FormConfirmShop::getExistInstance() { return instance.get(); }

void FormConfirmShop::removeForm() {
  if (instance) instance->dispose();
}

void FormConfirmShop::setVisible(bool value) {
  if (instance) instance->setShown(value);
}

}  // namespace common
