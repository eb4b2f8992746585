#pragma once
// The choice of a language, and the bar that shows how far a pack has come.
#include <functional>
#include <string>
#include <vector>

#include "engine/forms/Form.h"

namespace accounts {

class FormSelectLanguage : public forms::Form {
 public:
  // Hears the code of another language than the present one.
  static void show(std::function<void(const std::string&)> changeCallBack);

 private:
  friend class base::Object;
  explicit FormSelectLanguage(std::function<void(const std::string&)> changed);
  template <class T, class... Arguments>
  friend base::Ref<T> base::make(Arguments&&...);
  void build() override;
  void select(const std::string& code);
  void confirm();

  std::function<void(const std::string&)> changed_;
  std::string selected_;
  std::vector<base::Ref<media::Bitmap>> backgrounds_;  // one for each language offered
};

class LanguageLoadingProgress {
 public:
  enum Kind { Language, Other };
  static void showProgress(const std::string& languageType, Kind kind = Language);
  static void loadingProgress(std::size_t loaded, std::size_t total);
  static void removeProgress();
};

}  // namespace accounts
