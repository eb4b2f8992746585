#pragma once
// The social networks, with their names in settings and accounts.
#include <iterator>

namespace profile {

// Players' records and the device's settings contain these numbers.
enum Network : int {
  SNS_LOCAL = -1,  // no social network
  SNS_FACEBOOK,
  SNS_TWITTER,
  SNS_GOOGLE,
  SNS_TANGO,
  SNS_NAVER,
  SNS_ONEMOBILE,
  SNS_GIFT = 99,         // the player's gifts, without a network
  SNS_AUTO_LOGIN = 100,  // the accounts of "Quick start"
};

struct NetworkNames {
  const char* code;           // name in the setting SNS_TYPES; "": can't be listed there
  const char* accountSuffix;  // suffix of its players' account names
};
inline constexpr NetworkNames kNetworkNames[] = {{"FB", "_facebook"}, {"TWTR", "_twitter"}, {"GOOG", "_google"},
                                                 {"TANGO", "_tango"}, {"NAVER", "_naver"},  {"", "_1mobile"}};
inline constexpr int kNetworkCount = int(std::size(kNetworkNames));

}  // namespace profile
