#pragma once
// What to pack for a run of the challenge: up to three things, for gold or from stock. Each is free at its first time.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace challenge {

class VSItemBox : public forms::View {
 public:
  static constexpr int kMerchant = 5;  // who has nothing to sell yet
  VSItemBox(const resources::Drawing& drawing, int boxIndex) : drawing_(drawing), boxIndex_(boxIndex) {}
  void onCreate() override;

  int itemID() const;  // -1: the merchant's
  bool isLocked() const;
  bool isFree() const;    // never used
  int itemPrice() const;  // in gold, now
  bool isSelected() const { return selected_; }
  void setSelected(bool selected);

 private:
  base::Ref<media::Bitmap> picture(const char* part);
  base::Ref<platform::TextField> field(const char* part, const std::string& text);
  void settle(platform::DisplayObject& part, const char* name) const;
  void addMerchant();
  void addPrice();

  const resources::Drawing drawing_;
  const int boxIndex_;
  bool selected_ = false;
  base::Ref<platform::DisplayObject> chosen_[2];  // what shows it: back and star
};

class PageVSItem : public forms::View {
 public:
  PageVSItem(std::function<void()> start, std::function<void()> back);
  void onCreate() override;

  int calculateTotalCPUsed() const;
  std::vector<int> statisChallengeItemsUsed() const;         // all that are selected
  std::vector<int> statisChallengeItemsSelectedOwn() const;  // those that come from stock
  base::Point startButton() const;                           // its left part, where the heart lands

 private:
  void tapped(VSItemBox& box);
  void refresh();
  template <class Test>
  std::vector<int> selected(Test test) const;

  const resources::Drawing drawing_;
  const std::function<void()> start_, back_;
  std::vector<base::Ref<VSItemBox>> boxes_;
  std::vector<base::Ref<platform::DisplayObject>> stars_;  // lit ones
  base::Ref<platform::TextField> tips_, total_;
};

}  // namespace challenge
