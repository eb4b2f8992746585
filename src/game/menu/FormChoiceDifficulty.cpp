#include "game/menu/FormChoiceDifficulty.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/texts/Text.h"
#include "rules/profile/Player.h"

namespace menu {

using profile::Player;
using texts::Text;

namespace {

// The background of each mode's button, and the mark on it: while it isn't selected, and while it is.
constexpr const char* kPictures[2][2] = {{"easybg", "essyLightBg"}, {"bigManBg", "bitManLightBg"}};
constexpr const char* kMarks[2] = {"free", "chosen"};
constexpr const char *kStates[] = {"easy", "hard"}, *kLabels[] = {"JianDan", "PuTong"}, *kFigures[] = {"baby", "uncle"};

int storedMode(bool online) {
  if (!online) return Player::localCurDifficultyMode();
  return Player::onlineUserData ? Player::onlineUserData->curDifficultyMode() : -1;
}

}  // namespace

void FormChoiceDifficulty::build() {
  drawing_.picture(*this, "bgwuzi");
  drawing_.picture(*this, "bgWord");
  for (int mode : {Player::PLAYER_DIFFICULTY_MODE_BABY, Player::PLAYER_DIFFICULTY_MODE_MUSTACHE}) addMode(mode);
  int stored = storedMode(online_);
  if (stored == 0 || stored == 1) addCurrentMark(stored);
  select(stored == 0 ? 0 : 1);
  addExplanations();
  bind(drawing_.picture(*this, "btnClose"), [this] { close(); });
  auto confirmButton = drawing_.picture(*this, "confirm");
  confirmButton->name = "btnConfirm";
  bind(confirmButton, [this] { confirm(); });
}

void FormChoiceDifficulty::addMode(int mode) {
  auto button = drawing_.in(kStates[mode]).group(*this, {kPictures[mode][1], kLabels[mode], kFigures[mode], kMarks[1]});
  button->name = kStates[mode];
  bind(button, [=, this] { select(mode); });
  modes_.push_back(button);
}

// Leaves the same distance between the explanations, however many lines each of them has.
void FormChoiceDifficulty::addExplanations() {
  const base::Ref<platform::TextField> fields[] = {
      drawing_.field(*this, "line-0", Text::TEXT_DIFFICULTY_CHOICE_DESCRIPTION_0),
      drawing_.field(*this, "line-1", Text::TEXT_DIFFICULTY_CHOICE_DESCRIPTION_1),
      drawing_.field(*this, "line-2", Text::TEXT_DIFFICULTY_CHOICE_DESCRIPTION_2)};
  double y = fields[0]->y(), room = fields[2]->y() + fields[2]->height() - y;
  for (const auto& field : fields) room -= field->textHeight();
  double distance = room / 3;
  y += distance / 2;
  for (const auto& field : fields) {
    field->setY(y);
    y += field->textHeight() + distance;
  }
}

// Marks the player's current mode. In the drawing, the mark is above Mustache Mode.
void FormChoiceDifficulty::addCurrentMark(int stored) {
  auto tag = drawing_.picture(*this, "selected");
  tag->setTouchable(false);
  tag->setX(tag->x() + modes_[std::size_t(stored)]->x() - modes_[1]->x());
}

// The mode that isn't selected is dark, but its figure isn't, so that nobody takes it for locked.
void FormChoiceDifficulty::select(int mode) {
  selected_ = mode;
  for (int i : {0, 1}) {
    const bool isSelected = i == mode;
    auto part = [&button = *modes_[std::size_t(i)]](const char* name) {
      return static_cast<media::Bitmap*>(button.childByName(name));
    };
    part(kPictures[i][1])->setBitmapData(drawing_.atlas().picture(kPictures[i][isSelected]));
    part(kMarks[1])->setBitmapData(drawing_.atlas().picture(kMarks[isSelected]));
    for (const char* name : {kPictures[i][1], kLabels[i]}) media::VexelUtil::setLit(*part(name), isSelected);
  }
}

void FormChoiceDifficulty::confirm() {
  if (online_ && Player::onlineUserData) {
    Player::MinorChange choice;
    Player::onlineUserData->save(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, selected_);
  } else {
    Player::setLocalCurDifficultyMode(selected_);
  }
  core::GlobalEventManager::dispatchEvent(Player::EVENT_PLAYER_DIFFICULTY_SELECTED);
  close([chosen = chosen_, mode = selected_] {
    if (chosen) chosen(mode);
  });
}

}  // namespace menu
