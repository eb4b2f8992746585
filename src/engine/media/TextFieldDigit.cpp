/*
 * Stores the whole number, then rebuilds the text around it.
 */
#include "engine/media/TextFieldDigit.h"

#include "base/Numbers.h"

namespace media {

void TextFieldDigit::setCount(double count) {
  count_ = base::truncate(count);
  setText(digitPrefix_ + std::to_string(count_) + digitSuffix_);
}

}  // namespace media
