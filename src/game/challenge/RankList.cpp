/*
 * Shows one page of a ranking and turns taps and drags into requests to it. Input doesn't redraw
 * anything itself: it calls the ranking, which reports back through `ranking.changed`, and
 * refreshPageView() then brings the wheel, rows, buttons and message up to date before it tells
 * the owner through `changed`. onCreate() connects these callbacks, so the view has to be created
 * before begin() asks for the first list.
 */
#include "game/challenge/RankList.h"

#include <fmt/format.h>

#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/common/LoadingWheel.h"
#include "game/social/Friends.h"
#include "game/social/NetworkRow.h"
#include "game/social/Networks.h"
#include "rules/profile/Player.h"

namespace challenge {

using media::VexelUtil::put;
using profile::Player;
using social::Network, social::SNS_LOCAL;
using texts::Text;

namespace {

base::Ref<online::Client> clientOfPlayer() {
  auto& client = online::Client::getInstance();
  return Player::account() && client.isLogin() ? base::Ref<online::Client>(&client) : nullptr;
}

bool isLoggedInTo(Network network) {
  // Searches instead of using at(), so that a network without a friends service counts as not
  // logged in.
  auto found = social::friendNetworks().find(network);
  return found != social::friendNetworks().end() && found->second->isLoggedIn();
}

Friends friendsOn(Network network) {
  Friends friends{.network = network};
  // Without a login, only `network` is set; the picture and the function that lists friends stay
  // empty.
  if (!isLoggedInTo(network)) return friends;
  friends.picture = social::friendNetworks().at(network)->photo();
  friends.list = [network](auto callback) {
    social::friendNetworks().at(network)->getFriendsList([=](const auto* people) {
      // Null, when the network delivers no list, is passed on as null, so it stays distinct from a
      // player without friends.
      if (!people) return callback(nullptr);
      std::vector<Friends::Person> all;
      for (const auto& person : *people)
        all.push_back({Player::transformSocialPlatformUserID(person.id, network), person.name, person.photo});
      // `all` ends with this function, so the callback has to copy what it wants to keep.
      callback(&all);
    });
  };
  return friends;
}

}  // namespace

RankList::RankList(const resources::Drawing& drawing, int board, Layout layout)
    : ranking(board, layout.rows, clientOfPlayer()), drawing_(drawing), layout_(std::move(layout)) {}

void RankList::onCreate() {
  constexpr double kSpaceBelow = 30, kOverscroll = 10;
  View::onCreate();
  const base::Rect& first = drawing_.at(layout_.back).box;
  // The strip starts at the first row and covers them all: 5 rows at a distance of 69 make it 5 *
  // 69 + 30 = 375 high.
  strip_ = base::make<forms::DragStrip>(
      base::Rect{first.x, first.y, first.width, layout_.rows * layout_.rowDistance + kSpaceBelow},
      forms::DragStrip::Options{
          .overscroll = kOverscroll, .restOffset = [this] { return turnByDragging(); }, .clip = false});
  addChild(strip_);
  description_ = drawing_.field(*this, "empty");
  page_ = drawing_.field(*this, "page");
  for (std::size_t i = 0; i < pageButtons_.size(); ++i) {
    // A null name leaves the button null too, which showPageButtons() skips.
    if (!layout_.pageButtons[i]) continue;
    pageButtons_[i] = drawing_.picture(*this, layout_.pageButtons[i]);
    bind(pageButtons_[i], [this, i] {
      // Same order as `Layout::pageButtons`. The targets are worked out at the tap, and a step
      // starts from nextPage(), not from page(), whose rows are on the screen.
      const int to[] = {0, ranking.nextPage() - 1, ranking.nextPage() + 1, ranking.lastPage()};
      ranking.turnTo(to[i]);
    });
  }
  ranking.changed = [this] { refreshPageView(); };
  ranking.callback = [](bool good) {
    forms::toast(good ? Text::TEXT_GET_CHALLENGE_SCORE_SUCCESS : Text::TEXT_GET_CHALLENGE_SCORE_FAILED);
  };
}

// A drag of up to 50 either way turns no page. Beyond that, -80 leads to the next page and 80 to
// the previous one. The result 0 brings the strip back to its place.
double RankList::turnByDragging() {
  constexpr double kMinDrag = 50;
  if (std::abs(strip_->dragDistance()) > kMinDrag)
    ranking.turnTo(ranking.nextPage() + (strip_->dragDistance() < 0 ? 1 : -1));
  return 0;
}

// --- all players or friends ---

bool RankList::hasNetworks() { return social::canSeeFriends() && !social::offeredNetworks().empty(); }

void RankList::begin() {
  Network own = Player::onlineUserData ? Player::onlineUserData->socialPlatform() : SNS_LOCAL;
  // The network of the player's account wins, even without a login there; the list can then show
  // that network's login tip.
  if (ranking.isOnline() && social::friendNetworks().contains(own)) return showFriends(own);
  bool isLoggedInAnywhere = ranking.isOnline() && std::ranges::any_of(social::offeredNetworks(), isLoggedInTo);
  if (isLoggedInAnywhere) {
    showFriends(SNS_LOCAL);
  } else {
    ranking.showEverybody();
  }
}

Network RankList::firstNetwork() {
  // Kept in a variable so that the iterators compared below belong to the same container.
  auto all = social::offeredNetworks();
  auto loggedIn = std::ranges::find_if(all, isLoggedInTo);
  return loggedIn != all.end() ? *loggedIn : all.empty() ? SNS_LOCAL : all.front();
}

void RankList::showFriends(Network network) {
  if (network == SNS_LOCAL) network = firstNetwork();
  // Choosing the current network again has an effect only while the list is empty, so another tap
  // can retry.
  if (network != ranking.network() || ranking.isEmpty()) ranking.showFriends(friendsOn(network));
}

// Adds a column with a button for each network. In the drawing, "networks" covers the space of three buttons.
void RankList::addNetworks(platform::Container& into, const resources::Drawing& drawing) {
  const base::Rect& place = drawing.at("networks").box;
  double y = place.y;
  for (Network network : social::offeredNetworks()) {
    auto button = put(into, base::make<media::Bitmap>(social::getSnsBigIcon(network)), {place.x, y});
    button->setWidth(place.width);
    button->setHeight(place.width);
    button->name = "network" + std::to_string(network);
    bind(button, [this, network] { showFriends(network); }, input::Press::Fade);
    networks_[network] = button;
    // The buttons are squares spread over the height of "networks": with a width of 60 and a
    // height of 200 the step is 70, and the third button ends at 140 + 60 = 200.
    y += (place.height - place.width) / 2;
  }
}

// --- display ---

void RankList::refreshPageView() {
  showWheel();
  // Old rows stay while their entries are still there during a wait. If the entries are gone, the
  // rows are cleared at once.
  if (!ranking.isWaiting() || ranking.entries().empty()) showRows();
  showPageButtons();
  description_->setText(ranking.isWaiting() ? "" : description());
  for (auto& [network, button] : networks_) media::VexelUtil::setLit(*button, network == ranking.network());
  changed();
}

void RankList::showRows() {
  auto entries = ranking.entries();
  const base::Rect& first = drawing_.at(layout_.back).box;
  strip_->content().removeChildren(true);
  for (int i = 0; i < int(entries.size()); ++i) {
    // Ranks count from 0 across pages: with 5 rows per page, row 1 of page 2 has rank level 11.
    int rankLevel = ranking.page() * ranking.perPage() + i;
    // A row's parts keep their places from the drawing, and the strip already starts at `first`,
    // so its position is taken off again.
    put(strip_->content(), layout_.row(rankLevel, entries[std::size_t(i)]),
        {-first.x, i * layout_.rowDistance - first.y});
  }
}

void RankList::showPageButtons() {
  page_->setText(fmt::format("{}/{}", ranking.page() + 1, ranking.lastPage() + 1));
  for (std::size_t i = 0; i < pageButtons_.size(); ++i) {
    if (!pageButtons_[i]) continue;
    // The first two buttons lead back and the other two forward, so each pair is disabled at its
    // own end.
    media::VexelUtil::enable(*pageButtons_[i], i < 2 ? ranking.page() > 0 : ranking.page() < ranking.lastPage());
  }
}

void RankList::showWheel() {
  if (ranking.isWaiting() == bool(wheel_)) return;
  // The member is emptied before the wheel is disposed, so wheel_ never points to a disposed
  // wheel.
  if (wheel_) return std::exchange(wheel_, nullptr)->dispose();
  const base::Rect& middle = drawing_.at("empty").box;
  wheel_ = put(*this, base::make<common::LoadingWheel>(), {middle.x + middle.width / 2, middle.y + middle.height / 2});
}

bool RankList::needsLogin() const {
  return !ranking.isOnline() || (ranking.network() != SNS_LOCAL && !isLoggedInTo(ranking.network()));
}

std::string RankList::description() const {
  if (!ranking.isOnline()) return Text::TEXT_FORM_LEADER_NOT_ONLINE_ACCOUNT_TIPS;
  if (ranking.isEmpty() && ranking.hasFailed()) return Text::TEXT_GET_CHALLENGE_SCORE_FAILED;
  if (ranking.network() == SNS_LOCAL)
    return ranking.entries().empty() ? Text::TEXT_GLOBAL_RANK_NO_DATA_UPLOAD_TIPS : "";
  // A friends list that is empty in spite of a login gets no message.
  return needsLogin() ? *social::networkRow(ranking.network()).rankTip : "";
}

}  // namespace challenge
