#pragma once
// The social networks in the order of their numbers.
#include <iterator>

namespace profile {

enum Network { SNS_LOCAL = -1, SNS_FACEBOOK, SNS_TWITTER, SNS_GOOGLE, SNS_TANGO, SNS_NAVER, SNS_ONEMOBILE };

struct NetworkWords {
  const char* code;  // in the setting SNS_TYPES; "": no list offers it
  const char* end;   // of its players' account names
};
inline constexpr NetworkWords kNetworkWords[] = {{"FB", "_facebook"}, {"TWTR", "_twitter"}, {"GOOG", "_google"},
                                                 {"TANGO", "_tango"}, {"NAVER", "_naver"},  {"", "_1mobile"}};
inline constexpr int kNetworks = int(std::size(kNetworkWords));

}  // namespace profile
