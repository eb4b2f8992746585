#include "service/Web.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <microhttpd.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "base/Log.h"
#include "platform/files/Files.h"
#include "platform/files/Request.h"
#include "platform/loop/Loop.h"

namespace service {

namespace {

// Returns the address by which requests are limited. One home connection can have all IPv6 addresses that begin with
// the same six bytes, so the other ten bytes are set to 0.
std::string addressOf(const std::string& address) {
  constexpr std::size_t kLongest = 64;
  in6_addr ipv6{};
  if (!inet_pton(AF_INET6, address.c_str(), &ipv6)) return address.substr(0, kLongest);
  char text[INET6_ADDRSTRLEN];
  if (IN6_IS_ADDR_V4MAPPED(&ipv6)) return inet_ntop(AF_INET, ipv6.s6_addr + 12, text, sizeof text);
  std::fill(ipv6.s6_addr + 6, ipv6.s6_addr + 16, 0);
  return inet_ntop(AF_INET6, &ipv6, text, sizeof text);
}

// Returns the player's address, or "" for a connection from this machine without a proxy. The proxy adds the real
// address at the end of "X-Forwarded-For"; the client can forge everything before that.
std::string addressOf(MHD_Connection* connection) {
  std::string forwarded;
  auto handle = [](void* forwarded, MHD_ValueKind, const char* header, const char* value) {
    if (!strcasecmp(header, "X-Forwarded-For") && value) *static_cast<std::string*>(forwarded) = value;
    return MHD_YES;
  };
  MHD_get_connection_values(connection, MHD_HEADER_KIND, handle, &forwarded);
  forwarded.erase(0, forwarded.rfind(',') + 1);
  std::erase(forwarded, ' ');
  if (!forwarded.empty()) return addressOf(forwarded);
  auto info = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CLIENT_ADDRESS);
  in_addr address = reinterpret_cast<const sockaddr_in*>(info->client_addr)->sin_addr;
  char text[INET_ADDRSTRLEN];
  return address.s_addr == htonl(INADDR_LOOPBACK) ? "" : inet_ntop(AF_INET, &address, text, sizeof text);
}

}  // namespace

struct Web::Callbacks {
  static constexpr std::size_t kLongest = 1 << 20;
  static constexpr std::string_view kPacks = "/packs/";

  // The HTTP library calls this when a request begins, for each part of its body, at the end of the body, and again
  // when the reply is ready. If an exception is thrown, only this connection is closed.
  static MHD_Result request(
      void* self, MHD_Connection* connection, const char* path, const char*, const char*, const char* piece,
      std::size_t* length, void** exchange) {
    MHD_Result result = MHD_NO;
    base::guarded("web", [&] { result = handle(*static_cast<Web*>(self), connection, path, piece, length, exchange); });
    return result;
  }

  static MHD_Result handle(
      Web& web, MHD_Connection* connection, const char* path, const char* piece, std::size_t* length, void** exchange) {
    if (!*exchange) {
      *exchange = &web.begin(connection);
      return MHD_YES;
    }
    auto& current = *static_cast<Exchange*>(*exchange);
    if (*length) {
      if (current.isDropped || current.body.size() + *length > kLongest) return MHD_NO;  // ends the connection
      web.changeBody(current, [&](std::string& body) { body.append(piece, std::exchange(*length, 0)); });
      return MHD_YES;
    }
    if (current.isDropped) return MHD_NO;
    if (current.status) return reply(current);
    if (std::string_view(path).starts_with(kPacks)) return sendFile(web, current, path + kPacks.size());
    // Only this machine may use the fake network, since anybody can log in there without a password.
    if (web.options_.network && current.from.empty() && std::string_view(path).starts_with(FakeNetwork::kPath))
      return showNetworkPage(web, current, path);
    current.isSuspended = true;
    MHD_suspend_connection(connection);
    web.turns_.add(current.from, [&web, &current, path = std::string(path), receivedAt = platform::Clock::now()] {
      ask(web, current, path, receivedAt);
    });
    return MHD_YES;
  }

  static MHD_Result showNetworkPage(const Web& web, const Exchange& exchange, const char* path) {
    online::Fields query = online::readForm(exchange.body);
    auto add = [](void* fields, MHD_ValueKind, const char* name, const char* value) {
      static_cast<online::Fields*>(fields)->emplace_back(name, value ? value : "");
      return MHD_YES;
    };
    MHD_get_connection_values(exchange.connection, MHD_GET_ARGUMENT_KIND, add, &query);
    auto reply = web.options_.network->ask(path, query);
    if (!reply) return sendFile(web, exchange, "");
    MHD_Response* response =
        MHD_create_response_from_buffer(reply->body.size(), reply->body.data(), MHD_RESPMEM_MUST_COPY);
    MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_TYPE, reply->type.c_str());
    if (!reply->next.empty()) MHD_add_response_header(response, MHD_HTTP_HEADER_LOCATION, reply->next.c_str());
    return send(exchange, reply->next.empty() ? MHD_HTTP_OK : MHD_HTTP_FOUND, response);
  }

  // `exchange` exists until the reply comes, since suspended connections aren't closed.
  static void ask(Web& web, Exchange& exchange, const std::string& path, double receivedAt) {
    online::Fields fields = online::readForm(exchange.body);
    web.changeBody(exchange, [](std::string& body) { std::exchange(body, {}); });
    auto handleReply = base::ifAlive(web.scope_, [&web, &exchange](const std::optional<std::string>& reply) {
      exchange.status = reply ? MHD_HTTP_OK : MHD_HTTP_SERVICE_UNAVAILABLE;
      if (reply) web.changeBody(exchange, [&](std::string& body) { body = *reply; });
      exchange.isSuspended = false;
      MHD_resume_connection(exchange.connection);
    });
    web.service_.ask(path, fields, handleReply, exchange.from, receivedAt);
  }

  static MHD_Result reply(Exchange& exchange) {
    constexpr std::size_t kPiece = 16 << 10;
    return send(
        exchange, exchange.status,
        MHD_create_response_from_callback(exchange.body.size(), kPiece, readReply, &exchange, nullptr));
  }

  // The HTTP library calls this whenever it can send more of the reply.
  static ssize_t readReply(void* exchange, std::uint64_t position, char* piece, std::size_t length) {
    const auto& current = *static_cast<const Exchange*>(exchange);
    if (current.isDropped) return MHD_CONTENT_READER_END_WITH_ERROR;
    return ssize_t(current.body.copy(piece, length, position));
  }

  static MHD_Result sendFile(const Web& web, const Exchange& exchange, const char* name) {
    const std::filesystem::path& packs = web.options_.packs;
    auto path = packs.empty() ? std::nullopt : platform::Files::join(packs, name);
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

  static void end(void* self, MHD_Connection*, void** exchange, MHD_RequestTerminationCode) {
    if (auto* current = static_cast<Exchange*>(std::exchange(*exchange, nullptr)))
      static_cast<Web*>(self)->end(*current);
  }
};

Web::Web(Service& service, const Options& options) : service_(service), options_(options) {
  constexpr unsigned kSeconds = 60;
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(options.port);
  address.sin_addr.s_addr = htonl(options.everywhere ? INADDR_ANY : INADDR_LOOPBACK);
  daemon_ = MHD_start_daemon(
      MHD_USE_EPOLL | MHD_ALLOW_SUSPEND_RESUME, options.port, nullptr, nullptr, Callbacks::request, this,
      MHD_OPTION_SOCK_ADDR, &address, MHD_OPTION_NOTIFY_COMPLETED, Callbacks::end, this, MHD_OPTION_CONNECTION_LIMIT,
      options.maxConnections, MHD_OPTION_CONNECTION_TIMEOUT, kSeconds, MHD_OPTION_END);
  if (!daemon_)
    throw std::runtime_error("port " + std::to_string(options.port) + " is in use; choose another one with --port");
  // Accepted connections inherit this limit. Otherwise, the system would buffer whole replies that nobody reads, and
  // `maxBodyBytes` wouldn't limit them.
  constexpr int kSendBuffer = 64 << 10;
  setsockopt(
      MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_LISTEN_FD)->listen_fd, SOL_SOCKET, SO_SNDBUF, &kSendBuffer,
      sizeof kSendBuffer);
}

Web::~Web() {
  for (auto& [number, exchange] : exchanges_)
    if (exchange.isSuspended) MHD_resume_connection(exchange.connection);
  MHD_stop_daemon(daemon_);
}

Web::Exchange& Web::begin(MHD_Connection* connection) {
  std::uint64_t number = ++lastNumber_;
  Exchange& exchange = exchanges_.emplace(number, Exchange{number, connection, addressOf(connection)}).first->second;
  addresses_[exchange.from].exchanges.insert(number);
  keepConnectionsFree();
  return exchange;
}

void Web::end(Exchange& exchange) {
  changeBody(exchange, [](std::string& body) { std::exchange(body, {}); });
  auto address = addresses_.find(exchange.from);
  address->second.exchanges.erase(exchange.number);
  if (address->second.exchanges.empty()) addresses_.erase(address);
  exchanges_.erase(exchange.number);
}

void Web::changeBody(Exchange& exchange, const std::function<void(std::string& body)>& change) {
  std::size_t before = exchange.body.capacity();
  change(exchange.body);
  // If the body has shrunk, the unsigned difference wraps around, but the sums below are still correct.
  std::size_t more = exchange.body.capacity() - before;
  bodyBytes_ += more;
  addresses_[exchange.from].bodyBytes += more;
  while (bodyBytes_ > options_.maxBodyBytes) dropLongestBody();
}

// Frees the memory of this request, and closes its connection. If the service is still handling the request, the
// connection is closed afterwards.
void Web::drop(Exchange& exchange) {
  exchange.isDropped = true;
  changeBody(exchange, [](std::string& body) { std::exchange(body, {}); });
  shutdown(MHD_get_connection_info(exchange.connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd, SHUT_RDWR);
}

// Frees memory by dropping the request with the longest body from the address that uses the most.
void Web::dropLongestBody() {
  auto greediest = std::ranges::max_element(addresses_, {}, [](auto& one) { return one.second.bodyBytes; });
  auto length = [this](std::uint64_t number) { return exchanges_.at(number).body.capacity(); };
  drop(exchanges_.at(*std::ranges::max_element(greediest->second.exchanges, {}, length)));
}

// An address can't have more open requests than there are free connections. So a few addresses can't keep all others
// out, however long they take to send their requests. Each new request drops at most one: the oldest of the address
// that has the most. Requests that the service is handling aren't dropped, since they end soon.
void Web::keepConnectionsFree() {
  const std::size_t free = options_.maxConnections - std::min<std::size_t>(exchanges_.size(), options_.maxConnections);
  if (exchanges_.size() <= free) return;  // this saves the search below, unless there are very many requests
  auto greediest = std::ranges::max_element(addresses_, {}, [](auto& one) { return one.second.exchanges.size(); });
  if (greediest->second.exchanges.size() <= free) return;
  for (std::uint64_t number : greediest->second.exchanges) {
    Exchange& exchange = exchanges_.at(number);
    if (!exchange.isSuspended && !exchange.isDropped) return drop(exchange);
  }
}

std::uint16_t Web::port() const { return MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_BIND_PORT)->port; }

void Web::runOnce(double longest) {
  // In ms; wait no longer than this while there is background work, since its end doesn't wake up this thread.
  constexpr double kBusy = 2;
  // In ms: how long to receive requests, and then to handle them, before replies are sent.
  constexpr double kReceiving = 50, kHandling = 10;
  double wait = std::min({platform::Timers::nextDue(), longest, platform::Request::running() ? kBusy : longest});
  if (!turns_.isEmpty()) wait = 0;
  MHD_UNSIGNED_LONG_LONG due;
  if (MHD_get_timeout(daemon_, &due) == MHD_YES) wait = std::min(wait, double(due));
  pollfd events{MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_EPOLL_FD)->epoll_fd, POLLIN, 0};
  poll(&events, 1, int(std::ceil(std::max(wait, 0.))));
  // Each `MHD_run` accepts only a few connections, and players may be waiting behind an attacker.
  const double begun = processorTime();
  do MHD_run(daemon_);
  while (poll(&events, 1, 0) > 0 && processorTime() - begun < kReceiving);
  turns_.run(kHandling);
  platform::Loop::deliver();
  MHD_run(daemon_);  // sends the new replies immediately
}

}  // namespace service
