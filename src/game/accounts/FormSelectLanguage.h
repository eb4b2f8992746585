#pragma once
// The form in which the player chooses a language, and the progress bar of a download.
#include <functional>
#include <string>
#include <vector>

#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"

namespace accounts {

class FormSelectLanguage : public forms::Window<FormSelectLanguage> {
 public:
  static auto& art() { return resources::FormSelectLanguageResourceManager; }
  // The callback gets the code of the new language. It isn't called if the player keeps the current one.
  explicit FormSelectLanguage(std::function<void(const std::string&)> changeCallBack);

 private:
  void build() override;
  void addButton(std::size_t language);
  void select(const std::string& code);
  void confirm();
  base::Point positionOf(std::size_t index) const;
  base::Point offsetBetween(const char* word, const char* part) const;

  std::function<void(const std::string&)> callback_;
  std::string selected_;
  std::vector<base::Ref<media::Bitmap>> plates_;  // one for each language offered
};

class LanguageLoadingProgress {
 public:
  enum Kind { Language, Other };
  static void showProgress(const std::string& languageType, Kind kind = Language);
  static void loadingProgress(std::size_t loaded, std::size_t total);
  static void removeProgress();
};

}  // namespace accounts
