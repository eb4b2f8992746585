#include "service/Web.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <microhttpd.h>
#include <poll.h>

#include <cmath>
#include <stdexcept>

#include "base/Bytes.h"
#include "base/Log.h"
#include "platform/files/Files.h"
#include "platform/loop/Loop.h"

namespace service {

struct Web::Callbacks {
  static constexpr std::size_t kLongest = 1 << 20;
  static constexpr std::string_view kPacks = "/packs/";

  // Called when a request begins, for each piece of its body, at its end, and again when its answer is there. One that
  // fails ends alone.
  static MHD_Result request(
      void* self, MHD_Connection* connection, const char* path, const char*, const char*, const char* piece,
      std::size_t* length, void** exchange) {
    MHD_Result result = MHD_NO;
    base::guarded("web", [&] { result = hear(*static_cast<Web*>(self), connection, path, piece, length, exchange); });
    return result;
  }

  static MHD_Result hear(
      Web& web, MHD_Connection* connection, const char* path, const char* piece, std::size_t* length, void** exchange) {
    if (!*exchange) {
      std::uint64_t number = ++web.newest_;
      *exchange = &web.exchanges_.emplace(number, Exchange{number, connection}).first->second;
      return MHD_YES;
    }
    auto& own = *static_cast<Exchange*>(*exchange);
    if (*length) {
      if (own.body.size() + *length > kLongest) return MHD_NO;  // hangs up
      own.body.append(piece, std::exchange(*length, 0));
      return MHD_YES;
    }
    if (own.asked) return reply(own);
    if (std::string_view(path).starts_with(kPacks)) return give(web, own, path + kPacks.size());
    if (web.network_ && std::string_view(path).starts_with(SmallNetwork::kPath)) return show(web, own, path);
    ask(web, own, path);
    return MHD_YES;
  }

  static MHD_Result show(const Web& web, const Exchange& exchange, const char* path) {
    online::Fields query;
    auto add = [](void* fields, MHD_ValueKind, const char* name, const char* value) {
      static_cast<online::Fields*>(fields)->emplace_back(name, value ? value : "");
      return MHD_YES;
    };
    MHD_get_connection_values(exchange.connection, MHD_GET_ARGUMENT_KIND, add, &query);
    auto reply = web.network_->ask(path, query);
    if (!reply) return give(web, exchange, "");
    MHD_Response* response =
        MHD_create_response_from_buffer(reply->body.size(), reply->body.data(), MHD_RESPMEM_MUST_COPY);
    MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_TYPE, reply->type.c_str());
    if (!reply->next.empty()) MHD_add_response_header(response, MHD_HTTP_HEADER_LOCATION, reply->next.c_str());
    return send(exchange, reply->next.empty() ? MHD_HTTP_OK : MHD_HTTP_FOUND, response);
  }

  static void ask(Web& web, Exchange& exchange, const char* path) {
    exchange.asked = exchange.waits = true;
    MHD_suspend_connection(exchange.connection);
    web.service_.ask(path, online::readForm(exchange.body), [&exchange, life = base::Life(web.scope_)](auto answer) {
      if (life.over()) return;
      exchange.waits = false;  // until then it stays
      exchange.answer = answer;
      MHD_resume_connection(exchange.connection);
    });
  }

  static MHD_Result reply(const Exchange& exchange) {
    std::string body = exchange.answer.value_or("");
    return send(
        exchange, exchange.answer ? MHD_HTTP_OK : MHD_HTTP_SERVICE_UNAVAILABLE,
        MHD_create_response_from_buffer(body.size(), body.data(), MHD_RESPMEM_MUST_COPY));
  }

  static MHD_Result give(const Web& web, const Exchange& exchange, const char* name) {
    auto path = web.packs_.empty() ? std::nullopt : platform::Files::join(web.packs_, name);
    std::error_code error;
    bool exists = path && std::filesystem::is_regular_file(*path, error);
    std::uint64_t size = exists ? std::filesystem::file_size(*path, error) : 0;
    int file = size ? open(path->c_str(), O_RDONLY | O_CLOEXEC) : -1;
    if (file < 0)
      return send(exchange, MHD_HTTP_NOT_FOUND, MHD_create_response_from_buffer(0, nullptr, MHD_RESPMEM_PERSISTENT));
    return send(exchange, MHD_HTTP_OK, MHD_create_response_from_fd64(size, file));
  }

  static MHD_Result send(const Exchange& exchange, unsigned status, MHD_Response* response) {
    MHD_Result queued = MHD_queue_response(exchange.connection, status, response);
    MHD_destroy_response(response);
    return queued;
  }

  static void end(void* web, MHD_Connection*, void** exchange, MHD_RequestTerminationCode) {
    if (*exchange) static_cast<Web*>(web)->exchanges_.erase(static_cast<Exchange*>(*exchange)->number);
    *exchange = nullptr;
  }
};

Web::Web(Service& service, const Options& options)
    : service_(service), packs_(options.packs), network_(options.network) {
  constexpr unsigned kConnections = 10000, kSeconds = 60;
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(options.port);
  address.sin_addr.s_addr = htonl(options.everywhere ? INADDR_ANY : INADDR_LOOPBACK);
  daemon_ = MHD_start_daemon(
      MHD_USE_EPOLL | MHD_ALLOW_SUSPEND_RESUME, options.port, nullptr, nullptr, Callbacks::request, this,
      MHD_OPTION_SOCK_ADDR, &address, MHD_OPTION_NOTIFY_COMPLETED, Callbacks::end, this, MHD_OPTION_CONNECTION_LIMIT,
      kConnections, MHD_OPTION_CONNECTION_TIMEOUT, kSeconds, MHD_OPTION_END);
  if (!daemon_) throw std::runtime_error("port " + std::to_string(options.port) + " is not free");
}

Web::~Web() {
  for (auto& [number, exchange] : exchanges_)
    if (exchange.waits) MHD_resume_connection(exchange.connection);
  MHD_stop_daemon(daemon_);
}

std::uint16_t Web::port() const { return MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_BIND_PORT)->port; }

void Web::turn(double longest) {
  constexpr double kBusy = 2;  // passwords are worked on beside this thread
  double wait = std::min({platform::Timers::nextDue(), longest, service_.isBusy() ? kBusy : longest});
  MHD_UNSIGNED_LONG_LONG due;
  if (MHD_get_timeout(daemon_, &due) == MHD_YES) wait = std::min(wait, double(due));
  pollfd events{MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_EPOLL_FD)->epoll_fd, POLLIN, 0};
  poll(&events, 1, int(std::ceil(std::max(wait, 0.))));
  MHD_run(daemon_);
  platform::Loop::deliver();
  MHD_run(daemon_);  // what has been answered leaves at once
}

}  // namespace service
