/*
 * Turns the values of one script call into typed parameters. The overloads take a value with
 * `next`, check it with `expect`, which throws with the argument's position, and then store it.
 * They share `index_`, so they must run in the order of the parameters, with `expectEnd` last. A
 * delay or a wait flag ends up in the step, not in the parameter.
 */
#include "game/guide/Arguments.h"

#include <fmt/format.h>
#include <algorithm>
#include <stdexcept>

#include "engine/core/GuideEvents.h"

namespace guide {

using base::Value;

void ArgumentReader::read(bool& flag) {
  Value value = next();
  expect(value.type() == Value::Type::Boolean, "true or false");
  flag = value.boolean();
}

void ArgumentReader::read(int& number) {
  Value value = next();
  expect(value.isNumber(), "a number");
  number = int(value.integer());
}

void ArgumentReader::read(double& number) {
  Value value = next();
  expect(value.isNumber(), "a number");
  number = value.real();
}

void ArgumentReader::read(std::string& text) {
  Value value = next();
  expect(value.isText(), "a string");
  text = value.text();
}

void ArgumentReader::read(base::Point& point) {
  Value value = next();
  expect(value.at(0).isNumber() && value.at(1).isNumber(), "a point [x, y]");
  point = {value.at(0).real(), value.at(1).real()};
}

void ArgumentReader::read(Event& event) {
  read(event.name);
  expect(core::GuideEvent::isKnown(event.name), "an event listed in GuideEvents.h");
}

void ArgumentReader::read(Unused&) {
  Value value = next();
  expect(value.isNone() || value.isList(), "a list or null");
}

void ArgumentReader::read(forms::HintMovie::Gradient& gradient) {
  Value value = next();
  if (value.isNone()) return;
  const auto& numbers = value.items();
  expect(numbers.size() == 4 && std::ranges::all_of(numbers, &Value::isNumber), "a list of two colors and two alphas");
  gradient = {
      std::uint32_t(numbers[0].integer()), std::uint32_t(numbers[1].integer()), numbers[2].real(), numbers[3].real()};
}

// Null leaves the optional empty, while an empty list gives a list without enemies.
void ArgumentReader::read(std::optional<hazards::Enemies>& enemies) {
  Value value = next();
  if (value.isNone()) return;
  expect(value.isList(), "a list of enemies or null");
  enemies.emplace();
  for (const Value& enemy : value.items()) {
    expect(enemy.at(0).isNumber() && enemy.at(1).isNumber(), "a list of enemies, each with its type and its weight");
    // The flags may be left out: [10001, 70] gives -1 for both.
    auto number = [&](std::size_t index) { return int(enemy.at(index).integer(-1)); };
    enemies->push_back({.type = number(0), .ratio = number(1), .flagUpper = number(2), .flagLower = number(3)});
  }
}

// If left out, the delay is 0, and `GuideManager::later` acts at once.
void ArgumentReader::read(Delay&) {
  Optional<int> milliseconds;
  read(milliseconds);
  step_.delay = milliseconds;
}

void ArgumentReader::read(WaitFlag&) {
  Optional<bool> waits;
  read(waits);
  step_.waits = waits;
}

// Counts on past the end, so that a missing argument is reported by its position: with two values,
// the third call returns an empty value, and `expect` names argument 3.
Value ArgumentReader::next() {
  ++index_;
  return index_ <= values_.size() ? values_[index_ - 1] : Value();
}

// `index_` exceeds the number of values if optional arguments were left out, which is allowed.
void ArgumentReader::expectEnd() const {
  if (index_ < values_.size()) throw std::runtime_error(fmt::format("too many arguments, at most {} allowed", index_));
}

void ArgumentReader::expect(bool fits, const char* wanted) const {
  if (!fits) throw std::runtime_error(fmt::format("argument {} should be {}", index_, wanted));
}

}  // namespace guide
