#pragma once
// A notice from the operator. It is a downloaded package with a layout, its atlas and its texts, in the same format as
// the game's own forms. The code uses four parts of the layout by name: the buttons to close the notice, to open a link
// and to hide the notice for today, and the tick on the latter. Any of them may be missing.
#include "engine/forms/FormBase.h"
#include "engine/forms/Single.h"
#include "rules/tables/MailAdjunctDataManager.h"

namespace mail {

class FormPushNotification : public forms::Single<FormPushNotification, forms::FormBase> {
 public:
  // Downloads the package, then adds the notice to the menu's queue of popups.
  static void show(int mailID, const tables::MailAdjunctData& mailInfo);
  FormPushNotification(int mailID, std::string resource, std::string link, std::function<void()> closed);

 private:
  void initForm() override;
  void back() override;
  void onDisposed() override;
  base::Ref<platform::DisplayObject> part(const char* name) const;

  const int mailID_;
  const std::string link_;
  platform::Container* root_ = nullptr;
};

}  // namespace mail
