#pragma once
// Variables that belong to the current player but aren't saved. When the profile is closed, they get their initial
// value again:
//
//   inline static profile::PerPlayer<int> unreadMails{0};
//   *unreadMails += 1;
#include <utility>
#include <vector>

namespace profile {

class Session {
 public:
  static void end() {
    for (Variable* variable : variables()) variable->reset();
  }

  class Variable {
   public:
    Variable() { variables().push_back(this); }
    Variable(const Variable&) = delete;
    Variable& operator=(const Variable&) = delete;
    virtual void reset() = 0;

   protected:
    ~Variable() { std::erase(variables(), this); }
  };

 private:
  static std::vector<Variable*>& variables() {
    static std::vector<Variable*> all;
    return all;
  }
};

template <class Value>
class PerPlayer final : Session::Variable {
 public:
  explicit PerPlayer(Value initial) : initial_(std::move(initial)), value_(initial_) {}
  Value& operator*() { return value_; }
  Value* operator->() { return &value_; }

 private:
  void reset() override { value_ = initial_; }
  const Value initial_;
  Value value_;
};

}  // namespace profile
