/*
 * Holds a constant table with one row per social network: the texts for players, and the paths
 * that lead to people in the network's replies. Callers fetch a row with `networkRow` and apply
 * its `PersonPaths` to a reply, so they need no code of their own for each network. The number of
 * a network is the index of its row. Nothing checks that the order is right: two swapped rows
 * would still compile, and each network would then show the other's texts and read replies with
 * the other's paths. The texts are references and pointers to the strings in `Text`, not copies.
 */
#include "game/social/NetworkRow.h"

#include <array>

#include "engine/core/Util.h"
#include "engine/texts/Text.h"
#include "rules/online/Wire.h"
#include "rules/profile/Networks.h"

namespace social {

using Event = core::Event<>;
using texts::Text;

// In the order of `profile::Network`.
static const std::array<NetworkRow, profile::kNetworkCount> kRows{{
    {
        .name = &Text::TEXT_FACEBOOK_NAME,
        .tip = &Text::TEXT_FACEBOOK_LOGIN_TIPS,
        .rankTip = &Text::TEXT_FORM_LEADER_NOT_FACEBOOK_ACCOUNT_TIPS,
        .notAvailable = Text::TEXT_FACEBOOK_FUNCTION_UNDER_CONSTRUCTION,
        .timedOut = Text::TEXT_FACEBOOK_HANDLE_TIMEOUT,
        .connecting = Text::TEXT_FACEBOOK_CONNECTING,
        .loggedIn = Text::TEXT_FACEBOOK_LOGGED_IN_SUCESS,
        .openingGame = Text::TEXT_FACEBOOK_LOGGED_IN,
        .canceled = Text::TEXT_FACEBOOK_LOGGED_IN_CANCELED,
        .loginFailed = Text::TEXT_FACEBOOK_LOGIN_FAILED,
        .profileFailed = Text::TEXT_FACEBOOK_GET_USER_INFO_FAILED,
        .gameFailed = Text::TEXT_FACEBOOK_CREATE_PLAYER_FAILED,
        .loggedOut = Text::TEXT_FACEBOOK_LOGGED_OUT_SUCCESS,
        .logoutFailed = Text::TEXT_FACEBOOK_LOGGED_OUT_FAILED,
        .updatesNickname = true,
        .events = {Event("event_facebook_logged_in"), Event("event_facebook_logged_out")},
        .playerPaths = {.id = "id", .name = "name", .photo = "picture.data.url"},
        .friendsPath = "data",
        .friendPaths = {.id = "uid", .name = "name", .photo = "pic_big"},
    },
    {
        .name = &Text::TEXT_TWITTER_NAME,
        .tip = &Text::TEXT_TWITTER_LOGIN_TIPS,
        .rankTip = &Text::TEXT_FORM_LEADER_NOT_TWITTER_ACCOUNT_TIPS,
        .notAvailable = Text::TEXT_TWITTER_FUNCTION_UNDER_CONSTRUCTION,
        .timedOut = Text::TEXT_TWITTER_HANDLE_TIMEOUT,
        .connecting = Text::TEXT_TWITTER_CONNECTING,
        .loggedIn = Text::TEXT_TWITTER_LOGGED_IN_SUCESS,
        .openingGame = Text::TEXT_TWITTER_LOGGED_IN,
        .canceled = Text::TEXT_TWITTER_LOGGED_IN_CANCELED,
        .loginFailed = Text::TEXT_TWITTER_LOGIN_FAILED,
        .profileFailed = Text::TEXT_TWITTER_GET_USER_INFO_FAILED,
        .gameFailed = Text::TEXT_TWITTER_CREATE_PLAYER_FAILED,
        .loggedOut = Text::TEXT_TWITTER_LOGGED_OUT_SUCCESS,
        .logoutFailed = Text::TEXT_TWITTER_LOGGED_OUT_FAILED,
        .events = {Event("event_twitter_logged_in"), Event("event_twitter_logged_out")},
        .playerPaths = {.id = "id", .name = "name", .photo = "profile_image_url"},
        .friendsPath = "ids",
        .friendPaths = {.id = "", .name = "name", .photo = "photo"},
    },
    {
        .name = &Text::TEXT_GOOGLE_NAME,
        .tip = &Text::TEXT_GOOGLE_LOGIN_TIPS,
        .rankTip = &Text::TEXT_FORM_LEADER_NOT_GOOGLE_ACCOUNT_TIPS,
        .notAvailable = Text::TEXT_GOOGLE_FUNCTION_UNDER_CONSTRUCTION,
        .timedOut = Text::TEXT_GOOGLE_HANDLE_TIMEOUT,
        .connecting = Text::TEXT_GOOGLE_CONNECTING,
        .loggedIn = Text::TEXT_GOOGLE_LOGGED_IN_SUCESS,
        .openingGame = Text::TEXT_GOOGLE_LOGGED_IN,
        .canceled = Text::TEXT_GOOGLE_LOGGED_IN_CANCELED,
        .loginFailed = Text::TEXT_GOOGLE_LOGIN_FAILED,
        .profileFailed = Text::TEXT_GOOGLE_GET_USER_INFO_FAILED,
        .gameFailed = Text::TEXT_GOOGLE_CREATE_PLAYER_FAILED,
        .loggedOut = Text::TEXT_GOOGLE_LOGGED_OUT_SUCCESS,
        .logoutFailed = Text::TEXT_GOOGLE_LOGGED_OUT_FAILED,
        .events = {Event("event_google_logged_in"), Event("event_Google_logged_out")},
        .playerPaths = {.id = "id", .name = "displayName", .photo = "image.url"},
        .friendsPath = "items",
        .friendPaths = {.id = "id", .name = "displayName", .photo = "image.url"},
    },
    {
        .name = &Text::TEXT_TANGO_NAME,
        .tip = &Text::TEXT_TANGO_LOGIN_TIPS,
        .rankTip = &Text::TEXT_FORM_LEADER_NOT_TANGO_ACCOUNT_TIPS,
        .notAvailable = Text::TEXT_TANGO_FUNCTION_UNDER_CONSTRUCTION,
        .timedOut = Text::TEXT_TANGO_HANDLE_TIMEOUT,
        .connecting = Text::TEXT_TANGO_CONNECTING,
        .loggedIn = Text::TEXT_TANGO_LOGGED_IN_SUCESS,
        .openingGame = Text::TEXT_TANGO_LOGGED_IN,
        .canceled = Text::TEXT_TANGO_LOGGED_IN_CANCELED,
        .loginFailed = Text::TEXT_TANGO_LOGIN_FAILED,
        .profileFailed = Text::TEXT_TANGO_GET_USER_INFO_FAILED,
        .gameFailed = Text::TEXT_TANGO_CREATE_PLAYER_FAILED,
        .loggedOut = Text::TEXT_ONLINE_USER_LOGOUT_SUCCESS,
        .logoutFailed = Text::TEXT_ONLINE_USER_LOGOUT_FAILED,
        .defaultName = &Text::TEXT_RANK_TANGO_USER_NAME,
        .updatesNickname = true,
        .events = {Event("event_tango_logged_in"), Event("event_tango_logged_out")},
        .playerPaths =
            {.id = "Profile.0.AccountId",
             .name = "Profile.0.FirstName",
             .photo = "Profile.0.ProfilePhotoUrl",
             .surname = "Profile.0.LastName"},
        .friendsPath = "",
        .hasGameField = "AppInstalled",
        .friendPaths = {.id = "AccountId", .name = "FirstName", .photo = "ProfilePhotoUrl", .surname = "LastName"},
    },
    {
        .name = &Text::TEXT_NAVER_NAME,
        .tip = &Text::TEXT_NAVER_LOGIN_TIPS,
        .rankTip = &Text::TEXT_FORM_LEADER_NOT_NAVER_ACCOUNT_TIPS,
        .notAvailable = Text::TEXT_NAVER_FUNCTION_UNDER_CONSTRUCTION,
        .timedOut = Text::TEXT_NAVER_HANDLE_TIMEOUT,
        .connecting = Text::TEXT_NAVER_CONNECTING,
        .loggedIn = Text::TEXT_NAVER_LOGGED_IN_SUCESS,
        .openingGame = Text::TEXT_NAVER_LOGGED_IN,
        .canceled = Text::TEXT_NAVER_LOGGED_IN_CANCELED,
        .loginFailed = Text::TEXT_NAVER_LOGIN_FAILED,
        .profileFailed = Text::TEXT_NAVER_GET_USER_INFO_FAILED,
        .gameFailed = Text::TEXT_NAVER_CREATE_PLAYER_FAILED,
        .loggedOut = Text::TEXT_ONLINE_USER_LOGOUT_SUCCESS,
        .logoutFailed = Text::TEXT_ONLINE_USER_LOGOUT_FAILED,
        .defaultName = &Text::TEXT_RANK_NAVER_USER_NAME,
        .events = {Event("event_naver_logged_in"), Event("event_naver_logged_out")},
        .playerPaths = {.id = "memberNo", .name = "nickname", .photo = "photo"},
        .friendsPath = "",
        .friendPaths = {.id = "memberNo", .name = "nickname", .photo = "photo"},
    },
    {
        .notAvailable = Text::TEXT_ONEMOBILE_FUNCTION_UNDER_CONSTRUCTION,
        .timedOut = Text::TEXT_ONEMOBILE_HANDLE_TIMEOUT,
        .connecting = Text::TEXT_ONEMOBILE_CONNECTING,
        .loggedIn = Text::TEXT_ONEMOBILE_LOGGED_IN_SUCESS,
        .openingGame = Text::TEXT_ONEMOBILE_LOGGED_IN,
        .canceled = Text::TEXT_ONEMOBILE_LOGGED_IN_CANCELED,
        .loginFailed = Text::TEXT_ONEMOBILE_LOGIN_FAILED,
        .profileFailed = Text::TEXT_ONEMOBILE_GET_USER_INFO_FAILED,
        .gameFailed = Text::TEXT_ONEMOBILE_CREATE_PLAYER_FAILED,
        .loggedOut = Text::TEXT_ONLINE_USER_LOGOUT_SUCCESS,
        .logoutFailed = Text::TEXT_ONLINE_USER_LOGOUT_FAILED,
        .defaultName = &Text::TEXT_RANK_ONEMOBILE_USER_NAME,
        .updatesNickname = true,
        .events = {Event("event_onemobile_logged_in"), Event("event_onemobile_logged_out")},
        .playerPaths = {.id = "uid", .name = "name", .photo = "photo"},
        .friendsPath = "",
        .friendPaths = {.id = "uid", .name = "name", .photo = "photo"},
    },
}};

// The cast makes a negative number huge, so `at` throws `std::out_of_range` for it, as for any
// other number without a row. Check for a network first where there may be none. The returned
// reference stays valid until the program ends, since the table is static and constant. To add a
// network, extend the enum, the count and the table together. A missing row doesn't compile,
// because the text references in `NetworkRow` have no defaults, and neither does a row that leaves
// one of them out. The pointers do have defaults: the last row has no name, tip or ranking hint,
// so test these for null before use.
const NetworkRow& networkRow(Network network) { return kRows.at(std::size_t(network)); }

// Works for the player's own profile and for a single friend, depending on which paths of the row
// it is called on. For a friend, `reply` must be that friend's entry and not the whole list, since
// the paths start at the entry. With Google's paths, a reply like {id: "7", displayName: "Ann",
// image: {url: "p"}} gives the id "7", the name "Ann" and the photo "p". An empty path, as for the
// ids of Twitter friends, stands for the entry itself, as it does in `friendsPath`.
FriendsRequestInfo::Person PersonPaths::read(const base::Value& reply) const {
  // This is the full name on networks without a path for the surname, and only the first name on
  // the others. Numbers in a path pick from a list: "Profile.0.FirstName" takes the first entry of
  // `Profile` and then its field.
  std::string first = online::find(reply, name).text();
  // The test is for a null pointer, so it asks whether the network sends surnames at all, not
  // whether this person has one. Among the current rows, only Tango has such a path. `composeName`
  // is called there even if the surname in the reply is empty.
  if (surname) first = core::Util::composeName(first, online::find(reply, surname).text());
  // The values are matched to the fields of `Person` by position. All are strings, so a change in
  // the order of those fields would still compile but mix up id, name and photo.
  return {online::find(reply, id).text(), first, online::find(reply, photo).text()};
}

}  // namespace social
