#pragma once
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"

namespace social {

// The account's invite code, and what it is good for.
struct FormInviteDescription : forms::Window<FormInviteDescription> {
  static auto& art() { return resources::FormInviteDescriptionResourceManager; }
  FormInviteDescription() : Window("FormInviteDescription", {.slide = 500, .seconds = 0.6}) {}
  void build() override;
};

}  // namespace social
