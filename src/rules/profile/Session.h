#pragma once
// Variables that belong to the current player but aren't saved. When the profile is closed, they get their initial
// value again:
//
//   inline static profile::OfPlayer<int> unreadMails{0};
//   *unreadMails += 1;
#include <utility>
#include <vector>

namespace profile {

class Session {
 public:
  static void end() {
    for (Part* part : parts()) part->forget();
  }

  class Part {
   public:
    Part() { parts().push_back(this); }
    Part(const Part&) = delete;
    Part& operator=(const Part&) = delete;
    virtual void forget() = 0;

   protected:
    ~Part() { std::erase(parts(), this); }
  };

 private:
  static std::vector<Part*>& parts() {
    static std::vector<Part*> all;
    return all;
  }
};

template <class Value>
class OfPlayer final : Session::Part {
 public:
  explicit OfPlayer(Value first) : first_(std::move(first)), value_(first_) {}
  Value& operator*() { return value_; }
  Value* operator->() { return &value_; }

 private:
  void forget() override { value_ = first_; }
  const Value first_;  // the initial value for every player
  Value value_;
};

}  // namespace profile
