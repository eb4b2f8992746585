#include "engine/media/TextFieldDigit.h"

#include "engine/core/StringUtil.h"

#include "base/Numbers.h"

namespace media {

void TextFieldDigit::setCount(double count) {
  count_ = base::truncate(count);
  setText(digitPrefix_ + core::StringUtil::withCommas(count_) + digitSuffix_);
}

}  // namespace media
