#pragma once
// A list of gifts and requests, whose rows the player ticks one by one or all together. An empty list shows a text.
#include "engine/forms/DragStrip.h"
#include "game/social/OtherPlayers.h"

namespace social {

struct TickRow {
  enum Kind { GiftRequest, Gift, InviteAward, RegisterAward } kind;  // determines title, icon and text
  std::string name = {};
};

class TickBox : public forms::View {
 public:
  // `drawing`: "FormFacebook"; its state doesn't matter.
  TickBox(const resources::Drawing& drawing, const TickRow& row) : drawing_(drawing), row_(row) {}
  void onCreate() override;
  void onTap(std::function<void()> tapped) { bind(base::Ref(this), std::move(tapped), input::Press::Fade, ""); }
  void loadPhoto() { head_->load(); }
  void setPhoto(const std::string& address) { head_->setAddress(address); }
  bool isTicked() const { return tick_->visible(); }
  void setTicked(bool ticked) { tick_->setVisible(ticked); }

 private:
  const resources::Drawing drawing_;
  const TickRow row_;
  base::Ref<HeadPicture> head_;
  base::Ref<media::Bitmap> tick_;
};

class TickList : public forms::View {
 public:
  // `drawing`: in the state that has the list's parts. `accept` runs when the player accepts the ticked rows.
  TickList(const resources::Drawing& drawing, const std::string& emptyText, std::function<void()> accept)
      : drawing_(drawing), emptyText_(emptyText), accept_(std::move(accept)) {}
  void onCreate() override;

  void show(const std::vector<TickRow>& rows);  // replaces all rows; none is ticked
  void setEmptyText(const std::string& words) { emptyField_->setText(words); }
  std::vector<std::size_t> tickedRows() const;
  void setPhotos(const std::vector<std::string>& addresses);  // one for each row

 private:
  void add(const TickRow& row);
  void toggleAll();
  void showTicks();
  void showVisibleRows();
  void showWhetherEmpty();

  const resources::Drawing drawing_;
  const std::string emptyText_;
  const std::function<void()> accept_;
  base::Ref<forms::DragStrip> strip_;
  std::vector<base::Ref<TickBox>> boxes_;
  base::Ref<platform::TextField> emptyField_;
  base::Ref<platform::DisplayObject> emptyImage_, allTick_, acceptButton_, track_, grip_;
};

}  // namespace social
