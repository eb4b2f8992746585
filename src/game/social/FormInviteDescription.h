#pragma once
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"

namespace social {

inline resources::ScreenAtlas FormInviteDescriptionResourceManager{
    "gemui_vexel/forminvitedescription/FormInviteDescription"};

// The account's invite code, and what it is good for.
struct FormInviteDescription : forms::Window<FormInviteDescription> {
  static auto& art() { return FormInviteDescriptionResourceManager; }
  FormInviteDescription() : Window("FormInviteDescription", {.slide = 500, .seconds = 0.6}) {}
  void build() override;
};

}  // namespace social
