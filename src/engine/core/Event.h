#pragma once
// An event, declared by its name and the types of its arguments. Listeners take all of the arguments, or none. Declare
// each event once, in the lowest module that sends it or listens to it:
//
//   inline constexpr core::Event<int> SYNC_PLAYER_MP{"sync_player_mp"};
//   core::GlobalEventManager::add(this, SYNC_PLAYER_MP, {scope_, [this](int mana) { show(mana); }});
//   core::GlobalEventManager::dispatchEvent(SYNC_PLAYER_MP, 20);
#include <string_view>

namespace core {

template <class... Args>
struct Event {
  explicit consteval Event(const char* text) : name(text) {}
  std::string_view name;
};

}  // namespace core
