/*
 * Serves single HTTP requests on a loopback port without blocking the main loop. `listen` binds
 * the port and starts a timer, which calls `serve` to accept connections and pass each one to
 * `handleRequest`. A connection whose request is still incomplete stays in `connections_` until a
 * later tick. The handler can release the last reference to the object, so the code after that
 * call uses only local copies and the connection that `serve` holds.
 */
#include "platform/app/Redirect.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <sys/socket.h>
#include <unistd.h>

#include "platform/time/Clock.h"

namespace platform {

Redirect::Socket::~Socket() {
  if (number_ >= 0) ::close(number_);
}

base::Ref<Redirect> Redirect::listen(std::uint16_t port, std::string goodbye, RequestHandler handler) {
  Socket socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  int yes = 1;
  ::setsockopt(*socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  // If either call fails, `socket` closes itself on return.
  if (::bind(*socket, reinterpret_cast<sockaddr*>(&address), sizeof address) || ::listen(*socket, 8)) return nullptr;
  auto made = base::make<Redirect>();
  made->socket_ = std::move(socket);
  made->goodbye_ = std::move(goodbye);
  made->handler_ = std::move(handler);
  // Captures a plain pointer, since a reference would make the object keep itself alive.
  made->timer_.fired().add({made->scope_, [redirect = made.get()] { redirect->serve(); }});
  made->timer_.start();
  return made;
}

void Redirect::serve() {
  constexpr std::size_t kMaxConnections = 16;
  const base::Life life = scope_;  // `handler_` may destroy this object, so that the next page can use the port
  while (connections_.size() < kMaxConnections) {
    int connection = ::accept4(*socket_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (connection < 0) break;
    connections_.push_back({Socket(connection), Clock::now()});
  }
  // Takes the whole list out of the object, so the loop can put unfinished connections back, and
  // doesn't depend on a member if the handler destroys the object.
  for (Connection& connection : std::exchange(connections_, {})) {
    const bool isDone = handleRequest(connection);
    if (life.over()) return;
    if (!isDone) connections_.push_back(std::move(connection));
  }
}

bool Redirect::handleRequest(Connection& connection) {
  constexpr std::size_t kMaxRequestSize = 16 << 10;
  constexpr double kTimeout = 10000;
  char piece[4096];
  ssize_t got = 1;
  // `got` ends as 0 if the browser has closed the connection, and as -1 if no data is waiting. The
  // size is checked before each piece, so a request can exceed the limit by up to one piece.
  while (connection.request.size() <= kMaxRequestSize && (got = ::recv(*connection.socket, piece, sizeof piece, 0)) > 0)
    connection.request.append(piece, std::size_t(got));
  if (connection.request.find("\r\n\r\n") == std::string::npos)
    return got == 0 || connection.request.size() > kMaxRequestSize || Clock::now() - connection.since > kTimeout;
  constexpr std::string_view kGet = "GET ";
  // For "GET /a?b HTTP/1.1", the next space is at 8, so this takes 8 - 4 = 4 characters: "/a?b".
  // With another method the result is meaningless, but then `handler` isn't called.
  std::string path = connection.request.substr(kGet.size(), connection.request.find(' ', kGet.size()) - kGet.size());
  const RequestHandler handler = handler_;  // these copies outlive the object
  const std::string goodbye = goodbye_;
  bool isExpected = connection.request.starts_with(kGet) && handler(path);
  std::string page = fmt::format(
      "<!doctype html><meta charset=utf-8><title>Velbrook</title>"
      "<body style='background:#fff6e3;color:#4a1f42;font:bold 28px sans-serif;text-align:center;padding-top:30vh'>{}",
      isExpected ? goodbye : "");
  std::string response = fmt::format(
      "HTTP/1.1 {}\r\nContent-Type: text/html; charset=utf-8\r\nContent-Length: {}\r\nConnection: close\r\n\r\n{}",
      isExpected ? "200 OK" : "404 Not Found", page.size(), page);
  ::send(*connection.socket, response.data(), response.size(), MSG_NOSIGNAL);
  return true;
}

}  // namespace platform
