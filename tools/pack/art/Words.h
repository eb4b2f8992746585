#pragma once
// Texts that drawings ask for by key: "WORD_PLAY", "goods 9 name", "CREDITS_STR_ARR_0/2".
#include <map>
#include <string>

#include "pack/Package.h"

namespace pack {

inline constexpr const char* kLanguages[] = {"en", "cn", "kr"};

class Words {
 public:
  explicit Words(const fs::path& texts);
  const std::string* find(const std::string& key, const std::string& language) const;

 private:
  std::map<std::pair<std::string, std::string>, std::string> texts_;
};

}  // namespace pack
