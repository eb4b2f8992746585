#pragma once
// Shows names and pictures of other players. Both are untrusted input.
#include <memory>

#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"

namespace social {

// The nickname, or the account name without the network's suffix if no letter of the nickname can be drawn. Long names
// are shortened.
std::string shownName(const std::string& nickname, const std::string& account);

// A player's picture, or the default one until `load` has downloaded it. Pictures are cached for as long as there is
// any `HeadPicture`.
class HeadPicture : public forms::View {
 public:
  HeadPicture(std::string address, double size);
  void onCreate() override;
  void setAddress(const std::string& address) { address_ = address; }  // call it before `load`
  void load();

 private:
  class PictureCache;
  void show(const base::Ref<media::BitmapData>& picture);
  std::string address_;
  const double size_;
  const std::shared_ptr<PictureCache> cache_;
  base::Ref<media::Bitmap> picture_;
  base::Ref<forms::View> wheel_;
  bool isRequested_ = false;
};

}  // namespace social
