/*
 * Loads and runs the book, a page with two tabs, a grid of boxes and the details of one entry.
 * After the atlas has loaded, build() creates the fixed parts and opens the enemy tab. showTab()
 * collects the tab's entries with their unlocked state, rebuilds the grid and selects the first
 * box, and boxSelectHandle() passes the chosen entry on to fill in the name, figure, stars and
 * description. The methods share tab_ and entries_, so showTab() sets both before it makes a box.
 */
#include "game/rewards/FormFunBookNew.h"

#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/PatientMovieSpine.h"
#include "game/common/UnitFigure.h"
#include "rules/profile/Progress.h"

namespace rewards {

static resources::ScreenAtlas FormFunBookResourceManager{"gemui_vexel/formfunbooknew/formFunBookNew"};
static constexpr int kFirstWithoutPicture = 40000;  // germs with this ID or a higher one have no picture

using media::VexelUtil::put;
using profile::Progress;
using texts::Text;

FormFunBookNew::FormFunBookNew() : drawing_(FormFunBookResourceManager, "formFunBookNew") {}

// Patients have no power or feature here, so those fields keep their defaults, 0 and empty.
std::vector<FormFunBookNew::Entry> FormFunBookNew::entriesOf(Tab tab) {
  std::vector<Entry> entries;
  if (tab == Enemy)
    for (const auto& unit : Text::FUNBOOK_UNIT_INFO_ARR)
      entries.push_back(
          {Progress::isBattleUnitUnlock(unit.id), unit.id, unit.picture, unit.name, unit.description, unit.power,
           unit.feature});
  else
    for (const auto& patient : Text::FUNBOOK_PATIENT_INFO_ARR)
      entries.push_back(
          {Progress::isPatientUnlock(patient.index), patient.index, patient.picture, patient.name,
           patient.description});
  return entries;
}

void FormFunBookNew::onCreate() {
  View::onCreate();
  name = "FormFunBookNew";
  loading_ = forms::LoadingAction::start(0);
  FormFunBookResourceManager.initResource(scope_, [this] {
    loading_.end();
    build();
  });
}

void FormFunBookNew::build() {
  drawing_.picture(*this, "bg");
  drawing_.picture(*this, "titleBook");
  grid_ = base::make<forms::DragStrip>(
      drawing_.at("window").box, forms::DragStrip::Options{.vertical = true, .overscroll = 150});
  addChild(grid_);
  addDetail();
  resources::Drawing menu(resources::HudMenuMainResourceManager, "HudMenuMain-funbook");
  auto openTab = [this](Tab tab) {
    return [this, tab] {
      if (tab != tab_) showTab(tab);
    };
  };
  enemyTab_ = addTab(menu, "tab-enemy", "IconEnemy", "TxtEnemy", openTab(Enemy));
  friendTab_ = addTab(menu, "tab-friend", "IconFriend", "TxtFriend", openTab(Friend));
  showTab(Enemy);
}

void FormFunBookNew::addDetail() {
  resources::Drawing enemy = drawing_.in("enemy");
  name_ = enemy.field(*this, "txtName");
  figureHolder_ = put(*this, base::make<media::Sprite>());
  feature_ = put(*this, base::make<media::Sprite>());
  enemy.picture(*feature_, "bgFeature");
  enemy.picture(*feature_, "wordPower");
  featureText_ = enemy.field(*feature_, "txtDetail");
  unknownPower_ = enemy.field(*feature_, "txtstrongth2", "???");
  stars_ = put(*feature_, base::make<media::Sprite>());
  enemy.picture(*this, "bgProgress");
  bar_ = enemy.picture(*this, "iconProgress");
  flag_ = enemy.picture(*this, "iconPoint");
  progressText_ = enemy.field(*this, "txtgetRate");
  scrollBar_ = put(*this, base::make<media::Sprite>());
  enemy.picture(*scrollBar_, "line");
  thumb_ = enemy.picture(*scrollBar_, "iconScrollRoll");
  // The lambda captures this and reads descriptionStrip_ when it's called, because the strip is
  // created only in the next statement.
  auto showOffset = [this] { descriptionStrip_->showOffset(*thumb_, *scrollBar_->childByName("line")); };
  descriptionStrip_ = base::make<forms::DragStrip>(
      enemy.at("description").box, forms::DragStrip::Options{.vertical = true, .overscroll = 150, .moved = showOffset});
  addChild(descriptionStrip_);
  description_ = enemy.field(descriptionStrip_->content(), "description");
  // The text must keep its size and grow in height, as refreshDescription() scrolls by its
  // measured height.
  description_->setShrink(false);
  description_->setAutoHeight(true);
}

void FormFunBookNew::showTab(Tab tab) {
  constexpr int kColumns = 3;
  constexpr double kColumnWidth = 158, kRowHeight = 109, kMargin = 10;
  tab_ = tab;
  setButtonFilter(*enemyTab_, tab == Enemy);
  setButtonFilter(*friendTab_, tab == Friend);
  feature_->setVisible(tab == Enemy);
  entries_ = entriesOf(tab);
  grid_->content().removeChildren(true);
  boxes_.clear();
  const base::Rect& window = drawing_.at("window").box;
  for (int i = 0; i < int(entries_.size()); ++i) {
    // Entry 4 goes to column 1 of row 1, 158 to the right and 109 down. The window's origin is
    // subtracted because makeBox() places its pictures in the coordinates of the drawing.
    auto box =
        put(grid_->content(), makeBox(entries_[std::size_t(i)]),
            {kColumnWidth * (i % kColumns) - window.x, kRowHeight * (i / kColumns) - window.y});
    box->name = "entry-" + std::to_string(i);
    bind(box, [this, i] { boxSelectHandle(i); }, input::Press::Fade);
    boxes_.push_back(box);
  }
  // Rounds up, so that seven boxes take (7 + 2) / 3 = 3 rows.
  int rows = (int(boxes_.size()) + kColumns - 1) / kColumns;
  grid_->setMaxOffset(kRowHeight * rows + kMargin - window.height);
  grid_->slideTo(0, 0);
  // Without the reset, boxSelectHandle(0) would return at once if the first box had been selected
  // in the previous tab.
  selected_ = -1;
  boxSelectHandle(0);
  showProgress();
}

FormFunBookNew::Box FormFunBookNew::makeBox(const Entry& entry) {
  resources::Drawing pictures = drawing_.in("pictures");
  auto box = base::make<media::Sprite>();
  auto back = pictures.picture(*box, "bgBox");
  std::string face = (tab_ == Enemy ? "enemy" : "patient") + std::to_string(entry.picture);
  // A locked entry, or one from ID 40000 on, has a null picture and gets the mark instead of a
  // face.
  auto picture = entry.isOpen && entry.index < kFirstWithoutPicture ? drawing_.atlas().picture(face) : nullptr;
  if (picture) {
    auto head = put(*box, base::make<media::Bitmap>(picture));
    head->setPosition(
        back->x() + (back->width() - head->width()) / 2, back->y() + (back->height() - head->height()) / 2);
  } else {
    pictures.picture(*box, "iconMark");
  }
  // boxSelectHandle() finds this mask by name and shows it on the selected box.
  pictures.picture(*box, "btnMask")->setVisible(false);
  return box;
}

void FormFunBookNew::showProgress() {
  // At least 1, as an empty tab would otherwise divide by zero below.
  int all = std::max(int(entries_.size()), 1);
  int met = int(std::ranges::count_if(entries_, &Entry::isOpen));
  media::VexelUtil::fillBar(*bar_, double(met) / all);
  constexpr double kPole = 7;
  const base::Rect& bar = drawing_.in("enemy").at("iconProgress").box;
  flag_->setX(bar.x + bar.width * met / all - kPole);
  // Integer division rounds down, so 5 of 12 gives 41%, and 100% appears only when all entries are
  // open.
  progressText_->setText(std::to_string(met * 100 / all) + "%");
}

void FormFunBookNew::boxSelectHandle(int index) {
  if (index == selected_ || index >= int(entries_.size())) return;
  selected_ = index;
  for (int i = 0; i < int(boxes_.size()); ++i) boxes_[std::size_t(i)]->childByName("btnMask")->setVisible(i == index);
  const Entry& entry = entries_[std::size_t(index)];
  name_->setText(entry.isOpen ? entry.name : "???");
  featureText_->setText(entry.isOpen ? entry.feature : "???");
  // Power 0 stands for unknown: it draws no stars and shows the question marks instead.
  refreshEnemyStars(entry.isOpen ? entry.power : 0);
  refreshDescription(entry.isOpen ? entry.description : Text::TEXT_ITEM_NOT_OPEN_DISCRIPTION);
  showFigure(entry);
}

void FormFunBookNew::showFigure(const Entry& entry) {
  constexpr double kGround = 18, kPatientGround = 5, kFrame = 14;
  figureHolder_->removeChildren(true);
  auto back = tab_ == Enemy ? drawing_.in("enemy").picture(*figureHolder_, "bgSoldier")
                            : drawing_.in("patient").picture(*figureHolder_, "bgPaient");
  base::Point ground{back->x() + back->width() / 2, back->y() + back->height() - kGround};
  if (entry.isOpen && tab_ == Friend) {
    // Patients are placed lower than germs: adding 18 - 5 = 13 puts them 5 above the bottom edge
    // of the background.
    put(*figureHolder_, base::make<common::PatientMovieSpine>(std::uint32_t(entry.picture)),
        {ground.x, ground.y + kGround - kPatientGround});
    return;
  }
  // Germs and locked patients come here. Whatever is locked, or has an ID from 40000 on, gets the
  // unknown figure.
  bool known = entry.isOpen && entry.index < kFirstWithoutPicture;
  base::Point available{back->width() - 2 * kFrame, back->height() - kGround - kFrame};
  put(*figureHolder_, base::make<common::UnitFigure>(known ? entry.index : common::UnitFigure::kUnknown, available),
      ground);
}

// Shows a star for every two points of power, and half a star for a single point.
void FormFunBookNew::refreshEnemyStars(int power) {
  constexpr double kDistance = 19;
  const base::Rect& first = drawing_.in("enemy").at("stars").box;
  stars_->removeChildren(true);
  unknownPower_->setVisible(power <= 0);
  // Power 5 gives (5 + 1) / 2 = 3 pictures: 1 and 3 are below 5, so the first two are full, but 5
  // isn't, so the last is "starEmpty", the half star.
  for (int i = 0; i < (power + 1) / 2; ++i)
    put(*stars_, base::make<media::Bitmap>(drawing_.atlas().picture(2 * i + 1 < power ? "starFull" : "starEmpty")),
        {first.x + kDistance * i, first.y});
}

void FormFunBookNew::refreshDescription(const std::string& text) {
  description_->setText(text);
  double height = description_->textHeight(), visibleHeight = descriptionStrip_->ownBounds().height;
  // The thumb shrinks with the share of the text in view: 100 of 250 gives a scale of 0.4, and a
  // text that fits gives 1.
  thumb_->setScale(std::min(visibleHeight / height, 1.));
  descriptionStrip_->setMaxOffset(height - visibleHeight);
  descriptionStrip_->slideTo(0, 0);
  descriptionStrip_->isLocked = height <= visibleHeight;
  scrollBar_->setVisible(height > visibleHeight);
}

void FormFunBookNew::onDisposed() {
  // The atlas is a static of this file and outlives the form, so it's cleared here and loaded
  // again by the next onCreate().
  FormFunBookResourceManager.clear();
  MenuPage::onDisposed();
}

}  // namespace rewards
