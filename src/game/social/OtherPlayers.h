#pragma once
// How other players are shown. Names and pictures come from outside.
#include <memory>

#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"

namespace social {

// The nickname if any of its letters can be drawn, else the account's name without its network's end; not too long.
std::string shownName(const std::string& nickname, const std::string& account);

// A player's picture, or the common one. It is fetched when it comes into sight, once for all who show it, and kept as
// long as any head is there.
class HeadPicture : public forms::View {
 public:
  HeadPicture(std::string address, double size);
  void onCreate() override;
  void setAddress(const std::string& address) { address_ = address; }  // before it is loaded
  void load();

 private:
  class Gallery;
  void show(const base::Ref<media::BitmapData>& picture);
  std::string address_;
  const double size_;
  const std::shared_ptr<Gallery> gallery_;
  base::Ref<media::Bitmap> picture_;
  base::Ref<forms::View> wheel_;
  bool asked_ = false;
};

}  // namespace social
