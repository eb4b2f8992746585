#pragma once
// A name on the event bus. It is declared once, in the lowest room that sends or hears it:
//   inline constexpr core::Event kLocalDataReset{"event_local_data_reset"};
#include <string_view>

namespace core {

struct Event {
  explicit consteval Event(const char* text) : name(text) {}
  std::string_view name;
};

}  // namespace core
