/*
 * Shows a web page above the game and reports how it ended, either from the address that the page
 * reaches or from the player's answer. `WebPage::show` replaces an open dialog with a new one,
 * whose `open` chooses between the device's browser and a web view. The view passes its addresses
 * to `handleAddress`, and all endings meet in `finish`, which removes the dialog before it runs
 * the callback. `PickerPage::pick` adds a second step that fetches the player's choice from a
 * cache.
 */
#include "game/social/WebPage.h"

#include <algorithm>

#include "engine/core/Util.h"
#include "engine/forms/Panel.h"
#include "engine/forms/View.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/Bitmap.h"
#include "engine/texts/Text.h"
#include "game/social/Fetch.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/app/WebView.h"
#include "platform/data/Text.h"
#include "platform/files/Request.h"

namespace social {
namespace {

using base::Value;
using platform::WebView, texts::Text;

// Only the values are encoded, so names must be fit for an address already. The test is repeated
// for each field: "page" with a=1 and b=2 becomes "page?a=1&b=2", and an address that has a "?"
// gets only "&".
std::string withQuery(std::string address, const online::Fields& query) {
  for (auto& [name, value] : query)
    address += (address.find('?') == address.npos ? "?" : "&") + name + "=" + platform::formEncode(value);
  return address;
}

// Covers the game while the web page is open. It is on `NativeStage`, since the game's own stage takes no input then.
class Dialog : public forms::View {
 public:
  Dialog(const WebPage& page, Callback callback) : page_(page), callback_(std::move(callback)) {}

  void onCreate() override {
    constexpr double kWidth = 500, kHeight = 250, kEdge = 35;
    View::onCreate();
    name = "web page";
    auto cover = media::VexelUtil::coverMaskToStage();
    addChild(cover);
    auto panel = forms::makePanel(kWidth, kHeight);
    panel->setPosition((platform::kStageWidth - kWidth) / 2, (platform::kStageHeight - kHeight) / 2);
    addChild(panel);
    addChild(forms::makePanelText(
        {panel->x() + kEdge, panel->y() + kEdge, kWidth - 2 * kEdge, 100},
        hasQuestion() ? page_.question : Text::TEXT_WEB_PAGE_OPEN, 36));
    if (hasQuestion()) {
      addButton(forms::Answer::Yes, {panel->x() + 75, panel->y() + 165}, [this] { finish(1, ""); });
      addButton(forms::Answer::No, {panel->x() + 285, panel->y() + 165}, [this] { cancel(); });
    } else {
      addButton(forms::Answer::Cancel, {panel->x() + 180, panel->y() + 165}, [this] { cancel(); });
    }
    if (WebView::openInGame) bind(cover, [this] { cancel(); }, input::Press::None);  // a tap beside the page cancels
    // The back key does the same as the cancel button, so the callback hears of it too.
    input::KeyboardManager::regKeyBackFuncSoft(this, base::handler(this, &Dialog::cancel));
  }

  // With a question, the address goes to the browser and the dialog waits for a button. Otherwise
  // a web view is opened, and an address that isn't secure fails without being loaded.
  void open() {
    const base::Rect& game = platform::DisplayPlatform::viewPort();
    const auto& [x, y] = page_.inset;
    std::string address = withQuery(page_.address, page_.query);
    bool isSecure = platform::isSecure(address);
    if (isSecure && hasQuestion()) return platform::Device::browse(address);
    if (isSecure)
      view_ = WebView::open(
          {.area = {game.x + x, game.y + y, game.width - 2 * x, game.height - 2 * y},
           .end = page_.end,
           .goodbye = Text::TEXT_WEB_PAGE_DONE,
           .handleAddress = [this](const std::string& next, bool isLoaded) { return handleAddress(next, isLoaded); },
           .failed = [this](const std::string& error) { finish(-1, page_.failed + error); }});
    base::Ref<WebView> view = view_;  // keeps the view alive, since `load` may finish the dialog
    if (view)
      view->load(address);
    else
      finish(-1, isSecure && WebView::canNoticeEnd(page_.end) && !WebView::openInGame ? kBusy : page_.notOpened);
  }
  void cancel() { finish(-1, kCanceled); }

 private:
  bool hasQuestion() const { return !page_.question.empty() && !WebView::openInGame; }
  void addButton(forms::Answer answer, base::Point place, std::function<void()> tapped) {
    auto button = forms::makeAnswerButton(answer, place.x, place.y);
    addChild(button);
    bind(button, std::move(tapped));
  }
  // Without an `end`, the first address outside `own` ends the page; with one, only an address
  // that begins with it does. Other addresses may be passed through on the way and are an error
  // only once loaded. An empty `own` accepts all addresses. Empty beginnings are skipped, since
  // each address would match them.
  bool handleAddress(const std::string& address, bool isLoaded) {
    auto begins = [&](const std::string& beginning) { return !beginning.empty() && address.starts_with(beginning); };
    bool own = page_.own.empty() || std::ranges::any_of(page_.own, begins);
    if (page_.end.empty() ? !own : begins(page_.end)) return finishAt(address);
    if (isLoaded && !own) finish(-1, page_.wrongAddress);
    return false;
  }
  bool finishAt(const std::string& address) {
    auto parameters = core::Util::getURLVariables(address);
    // The state is found by its value, since the parameter's name depends on the network.
    auto isState = [this](auto& variable) { return variable.second == page_.state; };
    // An address without the expected state leaves the dialog open, as if the end hadn't been
    // reached.
    if (!page_.state.empty() && std::ranges::none_of(parameters, isState)) return false;
    Value values = Value::record();
    for (auto& [name, value] : parameters) values.set(name, value);
    finish(1, "", values);
    return true;
  }
  // The callback is taken out before `dispose`, because `onDisposed` clears it. `self` keeps the
  // dialog alive until the end of this function, even if disposing drops the last other reference.
  void finish(int code, const std::string& error, const Value& values = {}) {
    base::Ref<Dialog> self(this);
    Callback callback = std::exchange(callback_, nullptr);
    dispose();  // first, since the callback may open the next page
    respond(callback, code, error, values);
  }
  void onDisposed() override {
    callback_ = nullptr;
    view_ = nullptr;
  }

  const WebPage page_;
  Callback callback_;
  base::Ref<WebView> view_;
};

// Weak, so that it doesn't keep a closed dialog alive; `isUp` depends on this.
base::Weak<Dialog> current;

}  // namespace

bool WebPage::isUp() { return bool(current); }

void WebPage::show(Callback callback) const {
  // The earlier page's callback gets the cancellation before the new dialog exists.
  if (current) current->cancel();
  auto dialog = base::make<Dialog>(*this, std::move(callback));
  // Set before `open`, which may already finish the dialog.
  current = dialog;
  platform::NativeStage::overlay()->addChild(dialog);
  dialog->open();
}

// The random state goes out in the query and must come back in the last address, which ties the
// answer to this very page. The address brings only a key; the choice itself is then fetched with
// it. `page` is a copy, since the handlers run after this function has returned.
void PickerPage::pick(Callback callback) const {
  WebPage pageWithState = *this;
  pageWithState.state = online::randomId();
  pageWithState.query.emplace_back("state", pageWithState.state);
  pageWithState.show([=, page = *this](int code, const std::string& error, const Value& returned) {
    if (code <= 0) return respond(callback, code, error);
    std::string key = returned["cache_key"].text();
    if (key.empty()) return respond(callback, -1, page.noKey);
    fetch(page.cacheAddress, {{"cache_key", key}}, [=](const FetchResult& result) {
      if (!result.error.empty()) return respond(callback, -1, page.failed + result.error);
      // The cache must both report success and hold a record; any other value gives `notStored`.
      bool isStored = result.data["result"].text() == "SUCCESS" && result.data["cache_value"].isRecord();
      if (isStored) return respond(callback, 1, "", result.data["cache_value"]);
      respond(callback, -1, page.notStored);
    });
  });
}

}  // namespace social
