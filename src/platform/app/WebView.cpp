/*
 * Shows a page through `openInGame` if that is set, and otherwise in the system's browser, with a
 * `Redirect` that waits for the last page. The port in `Options::end` decides whether the second
 * way is possible.
 */
#include "platform/app/WebView.h"

#include <charconv>

#include "platform/app/Device.h"
#include "platform/app/Redirect.h"

namespace platform {
namespace {

constexpr std::string_view kLocalAddress = "http://127.0.0.1:";

std::uint16_t portOf(std::string_view address) {  // 0 if it doesn't begin with `kLocalAddress`
  // Parsing stops at the first character that isn't a digit, so "8766/x" gives 8766. A number
  // above 65535 leaves the 0.
  std::uint16_t port = 0;
  if (address.starts_with(kLocalAddress))
    std::from_chars(address.data() + kLocalAddress.size(), address.data() + address.size(), port);
  return port;
}

class Browser : public WebView {
 public:
  explicit Browser(base::Ref<Redirect> redirect) : redirect_(std::move(redirect)) {}
  void load(const std::string& address) override { Device::browse(address); }

 private:
  // Keeps the port open for as long as this view exists.
  base::Ref<Redirect> redirect_;
};

}  // namespace

bool WebView::canNoticeEnd(const std::string& end) { return openInGame || portOf(end); }

base::Ref<WebView> WebView::open(const Options& options) {
  if (openInGame) return openInGame(options);
  std::uint16_t port = portOf(options.end);
  if (!port) return nullptr;
  auto redirect =
      Redirect::listen(port, options.goodbye, [=, handleAddress = options.handleAddress](const std::string& path) {
        return handleAddress(std::string(kLocalAddress) + std::to_string(port) + path, false);
      });
  return redirect ? base::make<Browser>(redirect) : nullptr;
}

}  // namespace platform
