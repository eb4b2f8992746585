#include "platform/app/WebView.h"

#include <fcntl.h>

#include "Sandbox.h"
#include "Server.h"
#include "platform/app/Device.h"
#include "platform/loop/Loop.h"

using namespace platform;
using WebViewTest = Sandbox;

// Any website could send the browser to the game's port, but it can't know the `state` that the game expects.
TEST_F(WebViewTest, BrowserLeadsBackToTheGame) {
  std::string url = Server().url, shown, lastAddress;  // the server has ended, so its port is free
  auto browser = std::exchange(Device::browser, [&](const std::string& address) { shown = address; });
  WebView::Options options{.end = url + "/back", .goodbye = "Goodbye!"};
  base::Ref<WebView> view;
  options.handleAddress = [&](const std::string& address, bool) {
    lastAddress = address;
    if (!address.ends_with("mine")) return false;
    view = nullptr;
    view = WebView::open(options);  // the next page needs the same port
    return true;
  };
  EXPECT_FALSE(WebView::open({.end = "https://elsewhere"}));
  view = WebView::open(options);
  ASSERT_TRUE(view);
  EXPECT_FALSE(WebView::open(options));  // the port is in use, as if by another game
  view->load("https://net/sign-in");
  EXPECT_EQ(shown, "https://net/sign-in");

  base::Scope scope;
  for (auto [path, status, page] : {std::tuple("/back?state=theirs", 404, ""), {"/back?state=mine", 200, "Goodbye!"}}) {
    std::optional<Response> answer;
    Request::start(scope, url + path, [&](const Response& came) { answer = came; });
    waitUntil([&] {
      Loop::runOnce(10);
      return answer.has_value();
    });
    EXPECT_EQ(answer->status, status);
    EXPECT_NE(base::asText(answer->body).find(page), std::string::npos);
    EXPECT_EQ(lastAddress, url + path);
  }
  EXPECT_TRUE(view) << "the next page couldn't be opened";
  Device::browser = browser;
}

// A connection or the lock of ./run would otherwise stay open until the browser ends.
TEST_F(WebViewTest, BrowserInheritsNoFiles) {
  constexpr int kFile = 77;
  const std::filesystem::path opener = folder / "xdg-open", result = folder / "result";
  std::ofstream(opener) << "#!/bin/sh\n[ -e /proc/$$/fd/" << kFile << " ] && file=open || file=closed\n"
                        << "echo $file $1 > " << result << ".new; mv " << result << ".new " << result << "\n";
  std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
  const std::string path = std::getenv("PATH");
  setenv("PATH", (folder.string() + ":" + path).c_str(), 1);
  ASSERT_EQ(dup2(STDERR_FILENO, kFile), kFile);
  Device::browse("https://page/");
  waitUntil([&] { return std::filesystem::exists(result); });
  EXPECT_EQ(std::string(std::istreambuf_iterator(std::ifstream(result).rdbuf()), {}), "closed https://page/\n");
  setenv("PATH", path.c_str(), 1);
  ::close(kFile);
}
