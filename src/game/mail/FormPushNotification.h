#pragma once
// A notice as its display file shows it: a package of the game's own kind with one layout, its atlas and the words of
// each language. The file is art alone; of its parts four have a meaning, and any of them may be missing.
#include "engine/forms/FormBase.h"
#include "rules/tables/MailAdjunctDataManager.h"

namespace mail {

class FormPushNotification : public forms::FormBase {
 public:
  // Fetches its file, and takes its turn among the popups then.
  static void show(int mailID, const tables::MailAdjunctData& mailInfo);
  static FormPushNotification* getExistInstance();
  FormPushNotification(int mailID, std::string resource, std::string link, std::function<void()> closed);

 private:
  void initForm() override;
  void back() override;
  void ended() override;
  base::Ref<platform::DisplayObject> part(const char* name) const;

  const int mailID_;
  const std::string link_;
  platform::Container* root_ = nullptr;
};

}  // namespace mail
