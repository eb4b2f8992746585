#pragma once
// The social networks, with their names in settings and accounts.
#include <iterator>

namespace profile {

enum Network { SNS_LOCAL = -1, SNS_FACEBOOK, SNS_TWITTER, SNS_GOOGLE, SNS_TANGO, SNS_NAVER, SNS_ONEMOBILE };

struct NetworkNames {
  const char* code;           // name in the setting SNS_TYPES; "": can't be listed there
  const char* accountSuffix;  // suffix of its players' account names
};
inline constexpr NetworkNames kNetworkNames[] = {{"FB", "_facebook"}, {"TWTR", "_twitter"}, {"GOOG", "_google"},
                                                 {"TANGO", "_tango"}, {"NAVER", "_naver"},  {"", "_1mobile"}};
inline constexpr int kNetworkCount = int(std::size(kNetworkNames));

}  // namespace profile
