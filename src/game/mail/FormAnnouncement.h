#pragma once
// A notebook with two tabs, one for news and one for mail. Each shows a list of letters, or the letter that was opened.
#include <optional>

#include "engine/forms/FormBase.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Single.h"
#include "game/mail/PageMailBoxList.h"
#include "game/mail/PageMailContent.h"
#include "platform/time/Timers.h"

namespace mail {

class FormAnnouncement : public forms::Single<FormAnnouncement, forms::FormBase> {
 public:
  static void show();  // does nothing while the notebook is open
  FormAnnouncement();

  // Public for `PageMailBoxList` and `PageMailContent`.
  using Form::bind, FormBase::child, FormBase::createClassSpriteByName;
  template <class T>
  T* part(const std::string& path) const {
    return static_cast<T*>(child(path));
  }
  Letters::Kind tab() const { return *curTab_; }

 private:
  void initForm() override;
  void back() override;
  void onDisposed() override;
  void setTabView(Letters::Kind kind);
  void onBtnReturnFromContentToList();
  void syncNewAnnouncementAndMailCountView();
  void setServerTimeView();

  forms::LoadingAction loading_ = forms::LoadingAction::start();
  std::optional<PageMailBoxList> pageMailBoxList_;
  std::optional<PageMailContent> pageMailContent_;
  std::optional<Letters::Kind> curTab_;
  platform::RepeatingTimer timerServerTime_{1000};
};

}  // namespace mail
