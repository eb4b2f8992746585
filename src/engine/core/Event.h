#pragma once
// Something that happens, and what its listeners are told: their functions take just that, or nothing. It is declared
// once, in the lowest room that sends or hears it:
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
