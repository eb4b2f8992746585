/*
 * Downloads a zip package and shows the layout in it as a popup. `show` starts the download, and a
 * package without a layout ends the matter there. Otherwise an entry in the popup queue registers
 * the package and creates the form, whose closing callback is the queue's `next`. The registration
 * lasts until the form is disposed.
 */
#include "game/mail/FormPushNotification.h"

#include "engine/config/Config.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/loading/ZipPackageManager.h"
#include "engine/media/MovieClip.h"
#include "platform/app/Device.h"
#include "platform/files/Request.h"
#include "rules/profile/Statistics.h"

namespace mail {

using loading::ZipPackageManager;

namespace {

// `kPath` contains the name in `kPackage`, so the two must change together.
constexpr const char *kPackage = "notice", *kPath = "zip:{notice}//";

// The path of the atlas that belongs to the package's layout, or "" if the package has no layout.
std::string atlasPathIn(const platform::Zip& zip) {
  // If the folder were "assets/", the entry "assets/a/b_LayoutInfo.xml" would give "a/b.atf": 25
  // characters less 7 and 15 leave the 3 of "a/b". The first match wins.
  const std::string &folder = config::Config::ASSETS_PATH, end = "_LayoutInfo.xml";
  for (const auto& entry : zip.entries())
    if (entry.name.starts_with(folder) && entry.name.ends_with(end))
      return entry.name.substr(folder.size(), entry.name.size() - folder.size() - end.size()) + ".atf";
  return "";
}

// Downloads the package. The address comes from a message, so only web addresses are allowed. Others could open a
// local file.
void download(const std::string& address, std::function<void(ZipPackageManager::Package)> done) {
  // 16 << 20 is 16,777,216 bytes, or 16 MiB.
  constexpr std::size_t kMaxBytes = 16 << 20;
  constexpr double kTimeoutMs = 10000;
  const base::Life& program = base::Scope::program();
  // A failed response gives a null package, which `show` treats like one without a layout.
  auto handleResponse = [done](const platform::Response& response) {
    done(response.good ? platform::Zip::open(response.body) : nullptr);
  };
  try {
    if (!platform::isWebAddress(address)) return done(nullptr);
    platform::Request::start(program, address, handleResponse, {.idleTimeout = kTimeoutMs, .maxBodySize = kMaxBytes});
  } catch (const std::exception&) {  // the text wasn't a valid address
    done(nullptr);
  }
}

}  // namespace

void FormPushNotification::show(int mailID, const tables::MailAdjunctData& mailInfo) {
  auto received = [=, link = mailInfo.pushTagUrl,
                   player = base::Weak(profile::Player::getInstance())](const ZipPackageManager::Package& package) {
    std::string resource = package ? atlasPathIn(*package) : "";
    if (resource.empty() || !player) return;
    // Notices share one package name, so registration waits for the notice's turn. Done right
    // after the download, it could replace the package of a notice that is still on screen.
    core::FuncOrderManager::push([=](const auto& next) {
      ZipPackageManager::registerPackage(kPackage, package);
      if (auto form = create(mailID, resource, link, next)) form->load();
    });
  };
  download(mailInfo.pushResUrl, received);
}

FormPushNotification::FormPushNotification(
    int mailID, std::string resource, std::string link, std::function<void()> closed)
    : Single(std::move(resource), {.onClosed = std::move(closed)}, kPath), mailID_(mailID), link_(std::move(link)) {
  name = "FormPushNotification";
}

base::Ref<platform::DisplayObject> FormPushNotification::part(const char* name) const {
  return base::Ref(root_->childByName(name));
}

void FormPushNotification::initForm() {
  root_ = numChildren() ? dynamic_cast<media::MovieClip*>(childAt(0)) : nullptr;
  if (!root_) return dispose();
  base::Rect box = ownBounds();
  // Centres the visible box, which needn't start at the form's origin. On a stage 1000 wide, a box
  // with x = 20 and width 600 gives 400 / 2 - 20 = 180, so its left edge lands at 200.
  setPosition((platform::kStageWidth - box.width) / 2 - box.x, (platform::kStageHeight - box.height) / 2 - box.y);
  if (auto tick = part("iconGou")) {
    tick->setVisible(false);
    tick->setTouchable(false);
    if (auto hideButton = part("btnDeleteMail")) bind(hideButton, [tick] { tick->setVisible(!tick->visible()); });
  }
  if (auto link = part("btnLink")) {
    link->setVisible(!link_.empty());
    bind(link, [this] { platform::Device::browse(link_); });
  }
  auto closeButton = part("btnClose");
  // Without a close button, the whole notice acts as one.
  bind(closeButton ? closeButton : base::Ref<platform::DisplayObject>(root_), [this] { back(); });
}

void FormPushNotification::back() {
  // The tick is read only on closing, so one that was set and removed again hides nothing.
  if (auto tick = part("iconGou"); tick && tick->visible()) profile::Statistics::hideNotice(mailID_);
  close();
}

void FormPushNotification::onDisposed() {
  ZipPackageManager::unregister(kPackage);
  Single::onDisposed();
}

}  // namespace mail
