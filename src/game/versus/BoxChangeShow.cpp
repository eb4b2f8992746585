/*
 * Fills three boxes at a time with the costumes the player owns and keeps one pending choice for
 * each tab. openTab picks the kind, showList reads the owned items of that kind, showPage puts a
 * slice of them into the boxes, and showNames sets the worn name beside the chosen one. A tap goes
 * to tryOn, which changes chosen_ and the preview but not the profile. The profile is written in
 * finish, through the setters in kKinds.
 */
#include "game/versus/BoxChangeShow.h"

#include <fmt/format.h>

#include "engine/core/GlobalEventManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/shop/FormShowPurchase.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Items.h"
#include "rules/profile/Versus.h"

namespace versus {

using common::BoxCellShow;
using profile::ItemConst, profile::Versus;
using tables::ItemPack, tables::ItemPropertyManager;

namespace {

// These numbers index kKinds, tabs_ and chosen_, so their order must match the rows of kKinds.
// BoxPVPPlayer::Tab has the same order.
enum { Character, Scene, Base };
struct Kind {
  const char* tab;
  int subType;
  int (*worn)();
  void (*wear)(int id);
};
constexpr Kind kKinds[] = {
    {"btnRole", ItemConst::ITEM_SUBTYPE_CELL_SHOW_CHARACTER, Versus::getPVPCharacterShowID,
     Versus::setPVPCharacterShowID},
    {"btnScene", ItemConst::ITEM_SUBTYPE_CELL_SHOW_SCENE, Versus::getPVPSceneShowID, Versus::setPVPSceneShowID},
    {"btnBase", ItemConst::ITEM_SUBTYPE_CELL_SHOW_FLOWER, Versus::getPVPBaseShowID, Versus::setPVPBaseShowID}};

}  // namespace

// --- the box of one costume ---

void BoxCellShowForPlayer::initView() {
  showBorder_ = media::VexelUtil::put(*this, base::make<media::Bitmap>(drawing_.atlas().picture("iconBorder")));
  const base::Rect &border = drawing_.at("iconBorder").box, &count = drawing_.at("count0").box;
  txtCount_ = drawing_.field(*this, "count0");
  // Both places are relative to the whole panel, so the border's corner is subtracted to get a
  // place within this box. A count at x 130 and a border at x 100 give x 30.
  txtCount_->setPosition(count.x - border.x, count.y - border.y);
}

void BoxCellShowForPlayer::setBoxCellShowLocation() {
  constexpr double kScale = 180 / 238.;
  boxCellShow_->setPosition(10, 5);
  boxCellShow_->setScale(kScale);
}

// Null clears the count and the item together, so a box past the end of the list keeps nothing
// from the page before.
void BoxCellShowForPlayer::setItemPack(const ItemPack* pack) {
  txtCount_->setText(pack ? "x" + std::to_string(pack->count) : "");
  setItemShowData(pack ? std::optional(pack->itemData) : std::nullopt);
}

// --- the chooser ---

BoxChangeShow::BoxChangeShow(
    int tab, std::function<void(const BoxCellShow::Costume&)> preview, std::function<void()> closed)
    : Form({.backdrop = false, .onClosed = std::move(closed)}),
      drawing_(resources::FormPVPResourceManager, "BoxChangeShow"),
      textDrawing_(resources::Drawing(resources::FormPVPResourceManager, "FormPVP").in("chooser")),
      tab_(tab),
      preview_(std::move(preview)) {
  name = "BoxChangeShow";
}

BoxCellShow::Costume BoxChangeShow::worn() {
  return {.scene = Versus::getPVPSceneShowID(), .character = Versus::getPVPCharacterShowID()};
}

void BoxChangeShow::build() {
  // Covers the lobby, but not the menu's return button below the panel.
  const base::Rect& panel = drawing_.at("BgChangeShow").box;
  // The quad reaches from the top of the stage to the panel's lower edge: a panel at y 50 with
  // height 400 gives a height of 450.
  addChild(base::make<platform::Quad>(platform::kStageWidth, panel.y + panel.height, 0, 0));
  addTabs();
  drawing_.picture(*this, "BgChangeShow");
  drawing_.picture(*this, "iconChangeTips");
  drawing_.of("afterBack").picture(*this, "iconChangeTips");
  drawing_.picture(*this, "iconArrowTo");
  for (const char* label : {"wordBefore", "wordAfter"}) textDrawing_.picture(*this, label);
  wornName_ = drawing_.field(*this, "before");
  chosenName_ = drawing_.field(*this, "after");
  addPages();
  addButtons();
  core::GlobalEventManager::add(
      this, profile::Player::EVENT_ITEM_COUNT_CHANGED, base::handler(this, &BoxChangeShow::showList));
  // Must come last, because it lights a tab and fills the boxes, names and page number created
  // above.
  openTab(tab_);
}

void BoxChangeShow::addTabs() {
  for (int i = 0; i < kTabs; ++i) {
    tabs_[std::size_t(i)] = drawing_.picture(*this, kKinds[i].tab);
    bind(tabs_[std::size_t(i)], [this, i] { openTab(i); });
  }
}

void BoxChangeShow::addPages() {
  constexpr const char* kBorders[] = {"iconBorder", "border1", "border2"};
  for (std::size_t i = 0; i < boxes_.size(); ++i) {
    const base::Rect& place = drawing_.at(kBorders[i]).box;
    boxes_[i] = base::make<BoxCellShowForPlayer>(drawing_);
    media::VexelUtil::put(*this, boxes_[i], {place.x, place.y});
    boxes_[i]->name = "show" + std::to_string(i);
    bind(boxes_[i], [this, box = boxes_[i].get()] { tryOn(*box); }, input::Press::Fade);
  }
  next_ = drawing_.picture(*this, "btnNext");
  auto previous = drawing_.of("previous").picture(*this, "btnNext");
  media::VexelUtil::mirror(*previous);
  previous->name = "previous";
  previous_ = previous;
  bind(next_, [this] { showPage(page_ + 1); });
  bind(previous_, [this] { showPage(page_ - 1); });
  pages_ = drawing_.field(*this, "page");
}

void BoxChangeShow::addButtons() {
  auto button = [this](const char* back, const char* label) {
    auto image = drawing_.picture(*this, back);
    // The label lies over the button, so it has to let taps through to the picture that gets the
    // handler.
    textDrawing_.picture(*this, label)->setTouchable(false);
    return image;
  };
  bind(button("btnComfirm", "wordConfirm"), [this] { finish(true); });
  bind(button("btnCanel", "wordCanel"), [this] { finish(false); });
  bind(textDrawing_.picture(*this, "BtnCellerShowBuy"), [] { shop::FormShowPurchase::show(); });
}

void BoxChangeShow::openTab(int tab) {
  tab_ = tab;
  page_ = 0;
  for (int i = 0; i < kTabs; ++i) media::VexelUtil::setLit(*tabs_[std::size_t(i)], i == tab);
  showList();
}

// Also runs when an item count changes, so it keeps the current page; showPage pulls the number
// back if the list has become too short for it.
void BoxChangeShow::showList() {
  owned_ = ItemPropertyManager::getPlayerSpecifiedTypeItems(
      profile::Items::itemInfos(), ItemConst::ITEM_TYPE_CELL_SHOW, kKinds[tab_].subType);
  std::erase_if(owned_, [](const ItemPack& pack) { return pack.count < 1; });
  showPage(page_);
}

void BoxChangeShow::showPage(int page) {
  // Seven costumes give last = 6 / 3 = 2, six give 5 / 3 = 1. The max keeps an empty list on page
  // 0, which is shown as 1/1.
  int size = int(boxes_.size()), last = std::max(int(owned_.size()) - 1, 0) / size;
  page_ = std::clamp(page, 0, last);
  for (int i = 0; i < size; ++i) {
    std::size_t at = std::size_t(page_ * size + i);
    boxes_[std::size_t(i)]->setItemPack(at < owned_.size() ? &owned_[at] : nullptr);
  }
  pages_->setText(fmt::format("{}/{}", page_ + 1, last + 1));
  previous_->setVisible(page_ > 0);
  next_->setVisible(page_ < last);
  showNames();
}

void BoxChangeShow::showNames() {
  const auto& chosen = chosen_[std::size_t(tab_)];
  wornName_->setText(tables::itemName(kKinds[tab_].worn()));
  chosenName_->setText(chosen ? tables::itemName(*chosen) : "");
}

// A tap on the costume that the player already wears undoes an earlier choice.
void BoxChangeShow::tryOn(const BoxCellShowForPlayer& box) {
  if (!box.itemShowData()) return;
  int id = box.itemShowData()->ID;
  chosen_[std::size_t(tab_)] = id == kKinds[tab_].worn() ? std::nullopt : std::optional(id);
  // Choices still pending on the other tabs are part of the preview; a kind without a choice falls
  // back to what is worn.
  BoxCellShow::Costume costumes{
      .scene = chosen_[Scene].value_or(Versus::getPVPSceneShowID()),
      .character = chosen_[Character].value_or(Versus::getPVPCharacterShowID())};
  // A base is previewed without a character, and with the tapped id even if that base is already
  // worn.
  if (tab_ == Base) {
    costumes.character = -1;
    costumes.flower = id;
  }
  preview_(costumes);
  showNames();
}

void BoxChangeShow::finish(bool confirmed) {
  // Choices of all tabs are stored, not just those of the open one. This has to happen before
  // worn() is read below, so that the lobby gets the new costumes; after a cancel the same call
  // brings back the old ones.
  if (confirmed)
    for (int i = 0; i < kTabs; ++i)
      if (chosen_[std::size_t(i)]) kKinds[i].wear(*chosen_[std::size_t(i)]);
  close();
  preview_(worn());
}

void BoxChangeShow::onDisposed() {
  preview_ = nullptr;
  Form::onDisposed();
}

}  // namespace versus
