#pragma once
// Buttons for posting an invitation: one for each network that has invitations, up to three.
#include "engine/forms/View.h"
#include "engine/resources/Places.h"

namespace social {

class ShareButtons : public forms::View {
 public:
  explicit ShareButtons(const resources::Place& place) : place_(place) {}
  void onCreate() override;

 private:
  const resources::Place place_;
};

}  // namespace social
