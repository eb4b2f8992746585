#pragma once
// The window for players who want to invite friends without a social network.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"

namespace social {

inline resources::ScreenAtlas FormInviteDescriptionResourceManager{
    "gemui_vexel/forminvitedescription/FormInviteDescription"};

// Shows the account's invite code, and explains what it brings.
struct FormInviteDescription : forms::Window<FormInviteDescription> {
  static auto& art() { return FormInviteDescriptionResourceManager; }
  FormInviteDescription() : Window("FormInviteDescription", {.slide = 500, .seconds = 0.6}) {}
  void build() override;
};

}  // namespace social
