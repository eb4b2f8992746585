#pragma once
// A form with two pages: the first shows the player's own gifts, the second what friends on one network have sent.
// Without a network, there is only the first page.
#include "engine/forms/DragStrip.h"
#include "engine/forms/PageIndex.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/social/PageSNSAskForGift.h"
#include "game/social/PageSNSHelpFriends.h"

namespace social {

class FormGifts : public forms::Window<FormGifts> {
 public:
  static constexpr int SNS_GIFT = 99;  // no network

  struct Wish {
    int network = SNS_GIFT;
    int page = 0;                                  // 0: the player's own gifts; 1: what friends have sent
    std::optional<FriendsRequests> requests = {};  // for page 1, if they have already been loaded
    std::function<void()> closed = {};
  };
  // Opens the form. If it is already open, it stays as it is. In both cases `closed` is called when it closes.
  static void getInstance(Wish wish);
  explicit FormGifts(Wish wish) : Window("FormFacebook"), wish_(std::move(wish)) {}
  static auto& art() { return resources::FormSNSResourceManager; }

 private:
  void build() override;
  void landed() override;
  void ended() override;
  bool hasFriends() const { return friends().contains(wish_.network); }
  void showPages();
  void turnTo(int page);

  Wish wish_;
  std::vector<std::function<void()>> waiting_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<forms::View> pages_[2];
  base::Ref<forms::PageIndex> arrows_;
};

}  // namespace social
