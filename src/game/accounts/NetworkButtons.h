#pragma once
// Buttons to log in with an account of a social network: up to three, from the bottom up.
#include <functional>

#include "engine/forms/View.h"
#include "engine/resources/Places.h"

namespace accounts {

class NetworkButtons : public forms::View {
 public:
  NetworkButtons(const resources::Place& place, std::function<void()> signedIn)
      : place_(place), signedIn_(std::move(signedIn)) {}
  void onCreate() override;

 private:
  resources::Place place_;
  std::function<void()> signedIn_;
};

}  // namespace accounts
