/*
 * Fills a `TickList` with one row for each request and sends the ticked ones to the inbox. Row i
 * of the list stands for element i of `requests_`: `show` replaces both together, and `accept`
 * turns ticked row numbers back into requests. The list is read again after a login to the network
 * or an accept that changed something, and emptied at logout. `onCreate` must run before `load`,
 * since the answer goes straight to `list_`.
 */
#include "game/social/PageSNSHelpFriends.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/LoadingAction.h"
#include "engine/texts/Text.h"
#include "game/social/NetworkRow.h"
#include "game/social/Networks.h"
#include "rules/profile/Player.h"

namespace social {

using texts::Text;

PageSNSHelpFriends::PageSNSHelpFriends(
    const resources::Drawing& drawing, Network network, std::function<void()> close,
    std::optional<FriendsRequests> preloaded)
    : drawing_(drawing.in("requests")),
      network_(network),
      inbox_(network),
      friendNetwork_(friendNetworks().at(network)),
      close_(std::move(close)),
      requests_(std::move(preloaded)) {}

void PageSNSHelpFriends::onCreate() {
  View::onCreate();
  drawing_.picture(*this, "FormFacebookBack");
  drawing_.picture(*this, "TopicHelpFriends");
  auto icon = base::make<media::Bitmap>(getSnsBigIcon(network_));
  drawing_.put(*this, icon, "network");
  icon->setWidth(drawing_.at("network").box.width);
  icon->setScaleY(icon->scaleX());
  list_ = base::make<TickList>(drawing_, Text::TEXT_FRIENDS_POST_EMPTY, [this] { accept(); });
  addChild(list_);
  bind(drawing_.picture(*this, "BtnClose"), close_);
  core::GlobalEventManager::add(
      this, friendNetwork_->events().loggedIn, base::handler(this, &PageSNSHelpFriends::getFriendsAppRequests));
  core::GlobalEventManager::add(this, friendNetwork_->events().loggedOut, {scope_, [this] { show({}); }});
  // `show` stores the requests again, so a later `load` finds them and doesn't ask the network.
  if (requests_) show(*std::exchange(requests_, std::nullopt));
}

void PageSNSHelpFriends::load() {
  if (!requests_) getFriendsAppRequests();
}

void PageSNSHelpFriends::getFriendsAppRequests() {
  inbox_.load(base::ifAlive(scope_, [this](bool good, const FriendsRequests& requests) {
    // A failed reload doesn't wipe rows that are already shown. Only if there are none does the
    // failure text appear.
    if (good || !requests_ || requests_->empty()) show(requests, good);
  }));
}

void PageSNSHelpFriends::show(const FriendsRequests& requests, bool good) {
  requests_ = requests;
  const std::string &emptyText = good ? Text::TEXT_FRIENDS_POST_EMPTY : Text::TEXT_ONLINE_USER_GIFT_LOAD_FAILED,
                    &loggedOutText = Text::TEXT_FRIENDS_POST_SIGNED_OUT;
  // Being logged out takes precedence over `good`: the player then reads how things stand with the
  // login, even if the loading failed.
  list_->setEmptyText(
      friendNetwork_->isLoggedIn() ? emptyText
                                   : texts::fill(loggedOutText, {{"[%name%]", *networkRow(network_).name}}));
  std::vector<TickRow> rows;
  for (const FriendsRequestInfo& request : requests)
    rows.push_back(
        {GiftInbox::isGiftRequest(request) ? TickRow::GiftRequest : TickRow::Gift,
         shownName(request.from.name, request.from.id)});
  list_->show(rows);
  if (rows.empty()) return;
  // The answer may come after the list has changed. `showPhotos` therefore reads `requests_` at
  // that time, not the requests of this call.
  friendNetwork_->getFriendsList(base::ifAlive(scope_, [this](const IAppRequestHelper::People* people) {
    if (people) showPhotos(*people);
  }));
}

// Takes each photo from the network's list of friends, or from the request if the list has none.
void PageSNSHelpFriends::showPhotos(const IAppRequestHelper::People& people) {
  auto account = [this](const auto& person) {
    return profile::Player::transformSocialPlatformUserID(person.id, network_);
  };
  std::vector<std::string> photos;
  for (const FriendsRequestInfo& request : *requests_) {
    auto sender = std::ranges::find(people, account(request.from), account);
    bool known = sender != people.end() && !sender->photo.empty();
    // Adds an entry even if there is no photo, since `setPhotos` matches photos to rows by
    // position.
    photos.push_back(known ? sender->photo : request.from.photo);
  }
  list_->setPhotos(photos);
}

void PageSNSHelpFriends::accept() {
  FriendsRequests chosen;
  for (std::size_t i : list_->tickedRows()) chosen.push_back((*requests_)[i]);
  if (!friendNetwork_->isLoggedIn()) return;
  // The callback also runs when the page is gone, because the cover must go in that case, too.
  // `this` is touched only after `life` has been checked.
  inbox_.accept(chosen, [this, life = base::Life(scope_), wait = forms::LoadingAction::start(0)](bool changed) {
    wait.end();
    if (changed && !life.over()) getFriendsAppRequests();
  });
}

}  // namespace social
