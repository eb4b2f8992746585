#pragma once
// What the profile's rules show while they work. The screens hand themselves in; without them nothing is seen and a question
// counts as answered with no.
#include <functional>
#include <string>

namespace profile {

struct Shown {
  std::function<void(const std::string& text)> toast = [](const std::string&) {};
  std::function<void(const std::string& question, std::function<void()> yes, std::function<void()> no)> ask =
      [](const std::string&, std::function<void()>, std::function<void()> no) { no(); };
  // Icons of what was won fly to their place; `over` comes in any case.
  std::function<void(int icon, int count, std::function<void()> over)> flyItem = [](int, int, std::function<void()> over) {
    if (over) over();
  };
  std::function<void(int icon, int count)> flyCost = [](int, int) {};  // "- 20" rises from the middle
};
Shown& shown();

}  // namespace profile
