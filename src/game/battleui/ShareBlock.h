#pragma once
// A flag with buttons for the social networks where the player can post a result. On each network, each of the first
// three posts of a day earns a gift.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "game/social/SnsManager.h"

namespace battleui {

class ShareBlock : public forms::View {
 public:
  // Adds the buttons to a form whose drawing contains "flag" and "networks". Adds nothing if no network is set up, or
  // if the player is a guest and the settings hide the buttons from guests.
  static void addTo(platform::Container& form, const resources::Drawing& drawing, const social::SharedResult& result);

  ShareBlock(const resources::Drawing& drawing, const social::SharedResult& result)
      : drawing_(drawing), result_(result) {}
  void onCreate() override;

 private:
  void posted(profile::Network network);
  resources::Drawing drawing_;
  const social::SharedResult result_;
};

}  // namespace battleui
