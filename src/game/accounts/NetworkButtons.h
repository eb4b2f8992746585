#pragma once
// Buttons to log in with an account of a social network: up to three, from the bottom up.
#include <functional>

#include "engine/forms/View.h"
#include "engine/resources/Places.h"

namespace accounts {

class NetworkButtons : public forms::View {
 public:
  NetworkButtons(const resources::Place& place, std::function<void()> loggedIn)
      : place_(place), loggedIn_(std::move(loggedIn)) {}
  void onCreate() override;

 private:
  resources::Place place_;
  std::function<void()> loggedIn_;
};

}  // namespace accounts
