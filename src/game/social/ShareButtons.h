#pragma once
// Invitations to be posted: a button for each network that is set up, three at most. Without any nothing is there.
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
