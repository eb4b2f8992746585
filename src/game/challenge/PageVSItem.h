#pragma once
// The page on which the player chooses up to three items for a run of the challenge. They cost gold, except those that
// the player owns already or uses for the first time.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace challenge {

class VSItemBox : public forms::View {
 public:
  static constexpr int kMerchant = 5;  // the box of a merchant who has nothing to sell yet
  VSItemBox(const resources::Drawing& drawing, int boxIndex) : drawing_(drawing), boxIndex_(boxIndex) {}
  void onCreate() override;

  int itemID() const;  // -1 for the merchant's box
  bool isLocked() const;
  bool isFree() const;    // whether the player has never used this item, so it costs nothing
  int itemPrice() const;  // current price in gold; 0 if the item is free or the player owns one
  bool isSelected() const;
  void showSelection();

 private:
  base::Ref<media::Bitmap> picture(const char* part);
  base::Ref<platform::TextField> field(const char* part, const std::string& text);
  void moveToBox(platform::DisplayObject& part, const char* name) const;
  void addMerchant();
  void addPrice();

  const resources::Drawing drawing_;
  const int boxIndex_;
  base::Ref<platform::DisplayObject> chosen_[2];  // the background and the star that mark a selected box
};

class PageVSItem : public forms::View {
 public:
  PageVSItem(std::function<void()> start, std::function<void()> back);
  void onCreate() override;

  int calculateTotalCPUsed() const;
  std::vector<int> statisChallengeItemsUsed() const;         // all selected items
  std::vector<int> statisChallengeItemsSelectedOwn() const;  // the selected items that use up one of the player's own
  base::Point startButton() const;                           // the point on the start button where the heart lands

 private:
  void handleTap(VSItemBox& box);
  void refresh();
  // If `description` is empty, the tip says that more items can be unlocked. If there are none, no tip is shown.
  void showTip(std::string description);
  template <class Test>
  std::vector<int> selected(Test test) const;

  const resources::Drawing drawing_;
  const std::function<void()> start_, back_;
  std::vector<base::Ref<VSItemBox>> boxes_;
  std::vector<base::Ref<platform::DisplayObject>> stars_;  // one is lit for each selected item
  base::Ref<platform::DisplayObject> tipIcon_;
  base::Ref<platform::TextField> tips_, total_;
};

}  // namespace challenge
