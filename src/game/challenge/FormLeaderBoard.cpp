/*
 * Puts a window around a `RankList`, which supplies the rows and the current network. The form
 * adds the tabs, the note about the reset and the network's icon. Whenever the list reports a
 * change, `showTabs` adapts all three, so the list's ranking alone decides what is shown.
 */
#include "game/challenge/FormLeaderBoard.h"

#include "engine/texts/Text.h"
#include "game/common/ModeName.h"
#include "game/social/Networks.h"

namespace challenge {

// The values are indexes into `kRows` and `tabs_`, and `showTabs` compares them with a bool, so
// they have to stay 0 and 1 in this order.
enum { AllPlayers, FriendsOnly };

void FormLeaderBoard::build() {
  auto row = [this](int rankLevel, const OnlineScoreObject& info) {
    return base::make<LeaderBoardBox>(drawing_, vsMode_, rankLevel, info);
  };
  list_ = base::make<RankList>(
      drawing_, vsMode_,
      RankList::Layout{
          6, LeaderBoardBox::kBack, LeaderBoardBox::kRowDistance, {nullptr, "btnPrev", "btnNext", nullptr}, row});
  if (RankList::hasNetworks()) addTabs();
  // These pictures take no taps, so that they don't catch those meant for the tabs they overlap.
  for (const char* part : {"bg", "Bg_Zi", "king", "star"}) drawing_.picture(*this, part)->setTouchable(false);
  network_ = base::make<media::Bitmap>();
  drawing_.in("friends").put(*this, network_, "network");
  common::addModeName(scope_, *this, drawing_, "title", vsMode_);
  bind(drawing_.picture(*this, "btnClose"), [this] { close(); });
  reset_ = drawing_.in("world").field(*this, "reset", texts::Text::TEXT_RANK_REFRESH_INTERVAL_TIPS);
  addChild(list_);
  // Set before `begin`, so that the first change is noticed too. `showTabs` uses `reset_` and
  // `network_`, which therefore have to exist by now.
  list_->changed = [this] { showTabs(); };
  list_->begin();
}

// Call this before the background is added, since the background has to cover the lower part of the tabs.
void FormLeaderBoard::addTabs() {
  struct Row {
    const char* state;
    std::initializer_list<const char*> friends, world;
  };
  // Each version shows the tab of its own list bright and the other one dark.
  static const Row kRows[] = {
      {"world", {"btnFriendDark", "btnFriendDark_Zi"}, {"btnGlobalBright", "btnGlobalBright_Zi"}},
      {"friends", {"btnFriendBright", "btnFriendBright_Zi"}, {"btnGlobalDark", "btnGlobalDark_Zi"}}};
  for (int state : {AllPlayers, FriendsOnly}) {
    auto tabs = media::VexelUtil::put(*this, base::make<platform::Container>());
    auto drawing = drawing_.in(kRows[state].state);
    auto friends = drawing.group(*tabs, kRows[state].friends), world = drawing.group(*tabs, kRows[state].world);
    // Only the dark tab is bound, since the bright one belongs to the list that is already shown.
    if (state == AllPlayers) bind(friends, [this] { list_->showFriends(profile::SNS_LOCAL); });
    if (state == FriendsOnly) {
      bind(world, [this] { list_->ranking.showEverybody(); });
      list_->addNetworks(*tabs, drawing);
    }
    tabs_[std::size_t(state)] = tabs;
  }
}

void FormLeaderBoard::showTabs() {
  profile::Network network = list_->ranking.network();
  bool showsFriends = network != profile::SNS_LOCAL;
  reset_->setVisible(!showsFriends);
  network_->setBitmapData(showsFriends ? social::getSnsBigIcon(network) : nullptr);
  // The bool counts as 0 or 1: for friends, the tabs at index 1 appear and those at index 0
  // disappear. Without networks, `addTabs` wasn't called and both entries are empty.
  for (int state : {AllPlayers, FriendsOnly})
    if (tabs_[std::size_t(state)]) tabs_[std::size_t(state)]->setVisible(state == showsFriends);
}

}  // namespace challenge
