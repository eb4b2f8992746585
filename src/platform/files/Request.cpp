#include "platform/files/Request.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <stdexcept>

#include "base/Log.h"
#include "platform/data/Text.h"
#include "platform/files/Background.h"
#include "platform/files/Files.h"
#include "platform/files/Store.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

// True during `forgetAll`. It destroys callbacks, and with them the objects that they own. The destructors of these
// objects can't start new requests then.
bool isForgetting = false;

class FileRequest : public Request {
 public:
  FileRequest(const base::Life& life, std::string path, Done done, Options options)
      : life_(life), path_(std::move(path)), done_(std::move(done)), options_(std::move(options)) {}

  void onCreate() override {
    auto response = std::make_shared<Response>();
    inBackground(
        life_,
        [response, path = path_] {
          auto bytes = Files::read(Files::Place::Installation, path);
          response->good = bytes.has_value();
          if (bytes)
            response->body = std::move(*bytes);
          else
            response->error = "no such file";
        },
        [self = base::Ref(this), response] { self->finish(*response); });
  }
  void close() override { done_ = nullptr; }

 private:
  void finish(const Response& response) {
    if (done_ && response.good && options_.progress) options_.progress(response.body.size(), response.body.size());
    if (Done done = std::exchange(done_, nullptr); done && !life_.over()) done(response);
  }

  base::Life life_;
  std::string path_;
  Done done_;
  Options options_;
};

class WebRequest : public Request {
 public:
  WebRequest(const base::Life& life, std::string address, Done done, Options options)
      : life_(life), address_(std::move(address)), done_(std::move(done)), options_(std::move(options)) {}
  ~WebRequest() override {
    curl_easy_cleanup(curl_);
    curl_slist_free_all(headers_);
    curl_slist_free_all(redirections_);
  }

  void onCreate() override;
  void close() override;

  void receive(const char* data, std::size_t size) {
    response_.body.insert(response_.body.end(), data, data + size);
    restartTimeout();
  }
  void restartTimeout() { lastActivityAt_ = Clock::now(); }
  // After a request with a long body, the timeout is at least 1 s for each kB. The system accepts the whole body at
  // once, and doesn't report how much of it has really left, which can take that long on a slow connection.
  bool hasTimedOut() const {
    const double timeout = std::max(options_.idleTimeout, double(bodySize_));  // 1 byte per ms
    return Clock::now() - lastActivityAt_ > timeout;
  }
  bool over() const { return !done_ || life_.over(); }

  void finish(const char* error) {
    long status = 0;
    curl_easy_getinfo(curl_, CURLINFO_RESPONSE_CODE, &status);
    response_.status = int(status);
    response_.good = !error && status >= 200 && status < 300;
    if (!response_.good) response_.error = error ? error : fmt::format("status {}", status);
    if (Done done = std::exchange(done_, nullptr); done && !life_.over())
      base::guarded("request", [&] { done(response_); });
  }

 private:
  static std::size_t write(char* data, std::size_t, std::size_t size, void* self) {
    auto& request = *static_cast<WebRequest*>(self);
    if (request.response_.body.size() + size > request.options_.maxBodySize) return 0;
    request.receive(data, size);
    return size;
  }
  static int report(void* self, curl_off_t total, curl_off_t loaded, curl_off_t, curl_off_t sent) {
    auto& request = *static_cast<WebRequest*>(self);
    if (loaded + sent == request.bytesTransferred_) return 0;
    request.bytesTransferred_ = loaded + sent;
    request.restartTimeout();
    if (!request.over() && request.options_.progress)
      base::guarded("progress", [&] { request.options_.progress(std::size_t(loaded), std::size_t(total)); });
    return 0;
  }
  // libcurl calls this when it has a connection for the request. If that is an old one and proves to be dead, libcurl
  // tries again. Its other old connections are then probably dead as well, so from now on this request can only reuse
  // connections that are less than a second old.
  static int limitReuse(void* curl, char*, char*, int, int) {
    curl_easy_setopt(curl, CURLOPT_MAXLIFETIME_CONN, 1L);  // in s
    return CURL_PREREQFUNC_OK;
  }

  base::Life life_;
  std::string address_;
  Done done_;
  Options options_;
  Response response_;
  CURL* curl_ = nullptr;
  curl_slist *headers_ = nullptr, *redirections_ = nullptr;
  curl_off_t bytesTransferred_ = 0;
  std::size_t bodySize_ = 0;  // of the request, in bytes
  double lastActivityAt_ = 0;
};

// Runs all HTTP requests on the main thread. Each iteration of the main loop only does what is possible without
// waiting.
class Web {
 public:
  // OpenSSL ends itself when the program does. It must begin before `Web` exists, so that it ends after `~Web` has
  // closed the connections.
  Web() {
    const CURLcode result = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (result != CURLE_OK) base::log("the network library: {}", curl_easy_strerror(result));
    multi_ = curl_multi_init();
  }
  ~Web() {
    forgetAll();
    curl_multi_cleanup(multi_);
  }
  void forgetAll() {
    std::exchange(waiting_, {});
    auto dropped = std::exchange(running_, {});
    for (auto& [curl, request] : dropped) curl_multi_remove_handle(multi_, curl);
  }
  void add(CURL* curl, base::Ref<WebRequest> request) {
    if (!isForgetting) waiting_.push_back({curl, std::move(request)});
  }
  bool isBusy() const { return !waiting_.empty() || !running_.empty(); }
  void deliver() {
    sendWaiting();
    if (running_.empty()) return;
    int left = 0;
    curl_multi_perform(multi_, &left);
    // Callbacks can start and cancel requests. So first take all finished requests out of the list, and then call back.
    std::vector<std::pair<base::Ref<WebRequest>, const char*>> ended;
    while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
      const char* error = message->data.result == CURLE_OK ? nullptr : curl_easy_strerror(message->data.result);
      limitUnconfirmedTime(message->easy_handle);
      ended.emplace_back(take(message->easy_handle), error);
    }
    for (std::size_t i = running_.size(); i-- > 0;)
      if (auto& request = running_[i].second; request->over() || request->hasTimedOut()) {
        if (!request->over()) lastTimeoutAt_ = Clock::now();
        ended.emplace_back(take(running_[i].first), "no answer in time");
      }
    for (auto& [request, error] : ended) request->finish(error);
  }

 private:
  // Makes the system close a connection if the server doesn't acknowledge data in time, such as after a change of
  // network. This is set after a request, for the next ones on the same connection: while a connection is being opened,
  // a slow network may need more time.
  static void limitUnconfirmedTime(CURL* handle) {
    constexpr int kMaxUnconfirmedMs = 6000;
    curl_socket_t connection = CURL_SOCKET_BAD;
    curl_easy_getinfo(handle, CURLINFO_ACTIVESOCKET, &connection);
    setsockopt(connection, IPPROTO_TCP, TCP_USER_TIMEOUT, &kMaxUnconfirmedMs, sizeof kMaxUnconfirmedMs);
  }
  void sendWaiting() {
    for (Waiting& one : waiting_)
      if (!one.write) one.write = Store::newestWrite();
    while (!waiting_.empty() && Store::isWriteOver(*waiting_.front().write)) {
      auto [curl, request, write] = std::move(waiting_.front());
      waiting_.pop_front();
      request->restartTimeout();
      // After a timeout, don't reuse any connection from before it. The network has probably changed, so all of them
      // are dead, and each retry would hang on another one.
      const double sinceTimeout = (Clock::now() - lastTimeoutAt_) / 1000;
      if (lastTimeoutAt_) curl_easy_setopt(curl, CURLOPT_MAXLIFETIME_CONN, std::max(1L, long(sinceTimeout)));
      curl_multi_add_handle(multi_, curl);
      running_.emplace_back(curl, std::move(request));
    }
  }
  base::Ref<WebRequest> take(CURL* curl) {
    auto found = std::find_if(running_.begin(), running_.end(), [&](auto& entry) { return entry.first == curl; });
    base::Ref<WebRequest> request = std::move(found->second);
    running_.erase(found);
    curl_multi_remove_handle(multi_, curl);
    return request;
  }
  CURLM* multi_;
  // A request that waits for the save with all changes that were made before it. If it were sent earlier, a crash could
  // leave the device with older data than the service. `write` is the number of that save.
  struct Waiting {
    CURL* curl;
    base::Ref<WebRequest> request;
    std::optional<int> write = {};
  };
  std::deque<Waiting> waiting_;
  double lastTimeoutAt_ = 0;  // when a request last timed out, in ms
  std::vector<std::pair<CURL*, base::Ref<WebRequest>>> running_;
};

Web& web() {
  static Web instance;
  return instance;
}

void WebRequest::onCreate() {
  std::string fields;
  for (auto& [name, value] : options_.fields)
    fields += (fields.empty() ? "" : "&") + formEncode(name) + "=" + formEncode(value);
  if (!options_.post && !fields.empty()) address_ += (address_.find('?') == address_.npos ? "?" : "&") + fields;

  CURLU* parsedUrl = curl_url();
  bool valid = curl_url_set(parsedUrl, CURLUPART_URL, address_.c_str(), CURLU_NON_SUPPORT_SCHEME) == CURLUE_OK;
  curl_url_cleanup(parsedUrl);
  if (!valid) throw std::invalid_argument("the address isn't a valid URL");

  curl_ = curl_easy_init();
  bool secure = address_.starts_with("https:");
  curl_easy_setopt(curl_, CURLOPT_URL, address_.c_str());
  // `./run` starts a separate game service for each user of a computer. This setting redirects the game to its port.
  // For example, "127.0.0.1:8765:127.0.0.1:8767" connects to port 8767 instead of 8765.
  if (const char* other = std::getenv("VELBROOK_CONNECT")) redirections_ = curl_slist_append(nullptr, other);
  curl_easy_setopt(curl_, CURLOPT_CONNECT_TO, redirections_);
  if (address_.starts_with("http://127.0.0.1:")) curl_easy_setopt(curl_, CURLOPT_NOPROXY, "*");
  // By default, OpenSSL also reads a file with all certificates for each new connection, which stops the game for some
  // frames. Without this file, it reads only the certificate that it needs, from the system's folder.
  curl_easy_setopt(curl_, CURLOPT_CAINFO, nullptr);
  curl_easy_setopt(curl_, CURLOPT_PROTOCOLS_STR, "http,https");
  // With HTTP/2, all requests share one connection. After a change of network, each retry would join the others on the
  // dead connection.
  curl_easy_setopt(curl_, CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
  curl_easy_setopt(curl_, CURLOPT_REDIR_PROTOCOLS_STR, secure ? "https" : "http,https");
  curl_easy_setopt(curl_, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(curl_, CURLOPT_MAXREDIRS, 5L);
  curl_easy_setopt(curl_, CURLOPT_NOSIGNAL, 1L);
  // Canceling a request doesn't wait until its DNS lookup has ended.
  curl_easy_setopt(curl_, CURLOPT_QUICK_EXIT, 1L);
  // In s. Don't keep addresses for long: until the player has logged in to a hotel's network, it answers every DNS
  // lookup with its own address.
  curl_easy_setopt(curl_, CURLOPT_DNS_CACHE_TIMEOUT, 5L);
  // If a name has several addresses, libcurl divides this time between them.
  curl_easy_setopt(curl_, CURLOPT_CONNECTTIMEOUT_MS, long(options_.idleTimeout));
  curl_easy_setopt(curl_, CURLOPT_PREREQFUNCTION, &WebRequest::limitReuse);
  curl_easy_setopt(curl_, CURLOPT_PREREQDATA, curl_);
  curl_easy_setopt(curl_, CURLOPT_ACCEPT_ENCODING, "");
  curl_easy_setopt(curl_, CURLOPT_WRITEFUNCTION, &WebRequest::write);
  curl_easy_setopt(curl_, CURLOPT_WRITEDATA, this);
  curl_easy_setopt(curl_, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(curl_, CURLOPT_XFERINFOFUNCTION, &WebRequest::report);
  curl_easy_setopt(curl_, CURLOPT_XFERINFODATA, this);
  if (options_.post) {
    bodySize_ = fields.size();
    curl_easy_setopt(curl_, CURLOPT_POSTFIELDSIZE, long(bodySize_));
    curl_easy_setopt(curl_, CURLOPT_COPYPOSTFIELDS, fields.c_str());
  }
  for (auto& [name, value] : options_.headers) {
    if ((name + value).find_first_of("\r\n") != std::string::npos)
      throw std::invalid_argument("a header contains a line break");
    headers_ = curl_slist_append(headers_, (name + ": " + value).c_str());
  }
  curl_easy_setopt(curl_, CURLOPT_HTTPHEADER, headers_);
  web().add(curl_, this);
}

void WebRequest::close() { done_ = nullptr; }

}  // namespace

bool isWebAddress(std::string_view address) {
  return address.starts_with("http://") || address.starts_with("https://");
}

bool isSecure(std::string_view address) {
  constexpr std::string_view kSecure = "https://", kInsecure = "http://";
  if (address.starts_with(kSecure)) return true;
  if (!address.starts_with(kInsecure)) return false;
  std::string_view host = address.substr(kInsecure.size());
  host = host.substr(0, host.find_first_of("/?#"));
  if (host.find('@') != host.npos) return false;  // the real host comes after the "@"
  if (std::size_t port = host.rfind(':'); port != host.npos && !host.ends_with(']')) host = host.substr(0, port);
  return host == "127.0.0.1" || host == "localhost" || host == "[::1]";
}

base::Ref<Request> Request::start(const base::Life& life, std::string address, Done done, Options options) {
  if (address.empty()) throw std::invalid_argument("the address is empty");
  if (isWebAddress(address))
    return base::make<WebRequest>(life, std::move(address), std::move(done), std::move(options));
  return base::make<FileRequest>(life, std::move(address), std::move(done), std::move(options));
}

void Request::deliver() {
  background::deliver();
  web().deliver();
}

bool Request::running() { return background::isBusy() || web().isBusy(); }

void Request::finishBackgroundWork() { background::finish(); }

void Request::forgetAll() {
  isForgetting = true;
  web().forgetAll();
  background::forgetAll();
  isForgetting = false;
}

}  // namespace platform
