/*
 * Takes a hammer blow from the button to the award. useHammer settles how to pay, with a hammer
 * from stock or, after a question, with diamonds, and strike then starts the animation and two
 * timers. The first timer plays the sound of the hit. The second asks Items for the award, and the
 * answer goes to show. The times in kHammers have to fit the animations in KabiCellMovie, because
 * nothing else links the two.
 */
#include "game/shop/PageKabiCellHouse.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/effects/FlyItem.h"
#include "game/effects/PopOutShow.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Items.h"
#include "rules/shop/Purchase.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ItemPropertyManager.h"

namespace shop {
namespace {

using profile::ItemConst, profile::Items;
using texts::Text;

struct Hammer {
  const char *back, *picture, *word;
  int item;
  // Seconds until the hammer hits, and until the costume appears. Both are 0 for a hammer that can't be used yet.
  double secondsToHit, secondsToAward;
};
constexpr Hammer kHammers[] = {  // in the order of their numbers in `Items`
    {"bgHammer1", "ironHammer", "iron", ItemConst::ITEM_ID_IRON_HAMMER, 1, 2.5},
    {"bgHammer2", "silverHammer", "silver", ItemConst::ITEM_ID_SILVER_HAMMER, 2.5, 4},
    {"bgHammer3", "goldHammer", "golden", ItemConst::ITEM_ID_GOLDEN_HAMMER, 0, 0}};

void show(int hammer, int payment, const std::vector<tables::ItemPack>& won) {
  // Hammers from stock cost no diamonds, and an empty result shows no cost either.
  if (payment == Items::PAY_DIAMONDS && !won.empty())
    effects::flyCost(effects::FlyItem::DiamondsSpent, Items::getHammerPrice(hammer));
  std::vector<tables::ItemProperty> costumes;
  for (const tables::ItemPack& pack : won) costumes.push_back(pack.itemData);
  effects::PopOutShow::setShowView(std::move(costumes));
}

}  // namespace

void KabiCellMovie::strike(const char* first, const char* second) {
  // The silver hammer plays two animations in a row, the iron one a single animation. The idle
  // loop is queued behind them so that the cell comes back to rest.
  hold(first);
  if (second) then(second);
  if (figure_) figure_->addAnimation(kIdle, true);
}

PageKabiCellHouse::PageKabiCellHouse(std::function<void()> close)
    : close_(std::move(close)), drawing_([] {
        resources::Drawing drawing(resources::FormShowPurchaseResourceManager, "FormShowPurchase");
        return drawing.in("draw");
      }()) {}

void PageKabiCellHouse::onCreate() {
  View::onCreate();
  for (const char* picture : {"bgTitle", "iconCrack0"}) drawing_.picture(*this, picture);
  drawing_.picture(*this, "cellShowBg");
  drawing_.picture(*this, "formTitle0");
  bind(drawing_.picture(*this, "btnClose"), close_, input::Press::Fade);
  drawing_.picture(*this, "movieBg");
  // The clip keeps the cell's animation inside the frame. The border is added later and so lies on
  // top of it.
  auto clip = media::VexelUtil::put(*this, base::make<platform::Container>());
  clip->setClip(drawing_.at("movieBg").box);
  movie_ = base::make<KabiCellMovie>();
  drawing_.put(*clip, movie_, "cell");
  drawing_.picture(*this, "movieBorder");
  drawing_.picture(*this, "standMan");
  drawing_.picture(*this, "bgBlack");
  drawing_.field(*this, "rule0", Text::TEXT_SHOW_PURCHASE_KABI_HOUSE_DESCRIPTION_0);
  drawing_.field(*this, "rule1", Text::TEXT_SHOW_PURCHASE_KABI_HOUSE_DESCRIPTION_1);
  drawing_.field(*this, "rule2", Text::TEXT_SHOW_PURCHASE_KABI_HOUSE_DESCRIPTION_2);
  for (int i = 0; i < int(std::size(kHammers)); ++i) addHammer(i);
}

void PageKabiCellHouse::addHammer(int number) {
  const Hammer& hammer = kHammers[number];
  auto drawing = drawing_.of("hammer" + std::to_string(number));
  auto button = drawing.group(*this, {hammer.back, hammer.picture, hammer.word, "iconMo", "iconCountBg"});
  button->name = hammer.picture;
  drawing.field(*button, "price", std::to_string(Items::getHammerPrice(number)));
  auto count = drawing.field(*button, "count");
  // The hammer is an entry of kHammers, which outlives the page, so the reference stays valid.
  auto refresh = [count, &hammer] { count->setText(std::to_string(Items::getItemCount(hammer.item))); };
  refresh();
  core::GlobalEventManager::add(count.get(), profile::Player::EVENT_ITEM_COUNT_CHANGED, {scope_, refresh});
  // A hammer that can't be used yet is dimmed but still reacts, with a toast from useHammer.
  media::VexelUtil::setLit(*button, hammer.secondsToAward > 0);
  bind(button, [this, number] { useHammer(number); });
}

void PageKabiCellHouse::useHammer(int number) {
  const Hammer& hammer = kHammers[number];
  if (hammer.secondsToAward == 0) return forms::toast(Text::TEXT_COMING_SOON);
  if (Items::getItemCount(hammer.item) > 0) return strike(number, Items::PAY_HAMMER);
  const int price = Items::getHammerPrice(number);
  auto pay = [this, number, price] {
    // The balance is checked when the player answers, as it may have changed since the question
    // appeared.
    if (profile::Player::diamond() >= price) return strike(number, Items::PAY_DIAMONDS);
    forms::toast(Text::TEXT_DIAMOND_NOT_ENOUGH);
    if (StoreManager::isOpen()) offerDiamonds({});
  };
  // The question can outlast the page, and pay needs the page, hence ifAlive.
  forms::FormConfirm::show(
      texts::fill(
          Text::TEXT_NO_ENOUGH_HAMMER_IS_INSTEAD_MONEY_TIPS,
          {{"[%name%]", tables::itemName(hammer.item)},
           {"[%count%]", Text::TEXT_ELIXIR_NAME + " * " + std::to_string(price)}}),
      {.yes = base::ifAlive(scope_, pay)});
}

// The player pays when the costume appears, even if the page has been closed by then.
void PageKabiCellHouse::strike(int hammer, int payment) {
  if (hammer == Items::IRON_HAMMER) {
    movie_->strikeIron();
  } else {
    movie_->strikeSilver();
  }
  // The delay is in milliseconds: 1 second for iron becomes 1000, and 2.5 seconds for silver 2500.
  // The sound belongs to the page's scope, since it makes no sense without the animation.
  core::Util::callFunctionDelay(
      scope_, kHammers[hammer].secondsToHit * 1000, [] { forms::playSound("bgs_cell_hammer"); });
  // The input is held from the blow until the award, so that a second blow can't start in between.
  // The callback keeps the numbers and the hold but not the page, which may be gone after the 2.5
  // or 4 seconds.
  core::Util::callFunctionDelay(
      base::Scope::program(), kHammers[hammer].secondsToAward * 1000, [=, hold = forms::InputHold::take()] {
        hold.release();
        Items::hammerTheKabiThenGetShow(hammer, payment, [=](const auto& won) { show(hammer, payment, won); });
      });
}

}  // namespace shop
