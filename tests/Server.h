#pragma once
// A web server for tests, which only this machine can reach.
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/files/Request.h"
#include "platform/loop/Loop.h"

// Responds with the file that was `put` at the path, otherwise with the result of the function given to `answer`, or
// with the request itself. Paths that contain "/missing" get the status 404, and those that contain "/silent" never get
// a response. After a request for "/kept" the connection stays open, but the next request on it gets no response. Each
// frame of the game waits until the server's thread has nothing left to do, so that the result doesn't depend on the
// speed of the threads.
class Server {
 public:
  Server() {
    socket_ = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    EXPECT_EQ(::bind(socket_, reinterpret_cast<sockaddr*>(&address), size), 0);
    ::listen(socket_, 8);
    ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    thread_ = std::thread([this] {
      while (true) {
        await(socket_, POLLIN);
        int client = ::accept(socket_, nullptr, nullptr);
        if (client < 0) return;
        serve(client);
      }
    });
    auto wait = [this] {
      while (isWorking()) std::this_thread::yield();
    };
    platform::Loop::frame().add({scope_, wait});
  }
  ~Server() {
    ::shutdown(socket_, SHUT_RDWR);
    thread_.join();
    ::close(socket_);
    for (int client : openConnections_) ::close(client);
  }
  void put(const std::string& path, std::string_view content) {
    put(path, [text = std::string(content)](const std::string&) { return text; });
  }
  void put(const std::string& path, std::function<std::string(const std::string& body)> answer) {
    std::lock_guard lock(mutex_);
    files_[path] = std::move(answer);
  }
  // Sets a function that responds for all paths without a file. `line` is the method and the path: "GET /path".
  void answer(std::function<std::string(const std::string& line)> defaultAnswer) {
    std::lock_guard lock(mutex_);
    defaultAnswer_ = std::move(defaultAnswer);
  }
  // Returns the requests since the last call, each as "METHOD /path|body". Those for "/silent" are left out.
  std::vector<std::string> takeRequests() {
    std::lock_guard lock(mutex_);
    return std::exchange(requests_, {});
  }
  std::string url;

 private:
  void await(int descriptor, short event) {
    pollfd awaitedEvent{descriptor, event, 0};
    awaitedEvent_ = awaitedEvent;
    ::poll(&awaitedEvent, 1, -1);
    awaitedEvent_ = pollfd{};
  }
  bool isWorking() const {
    pollfd awaitedEvent = awaitedEvent_;
    return !awaitedEvent.events || ::poll(&awaitedEvent, 1, 0) > 0;
  }
  void serve(int client) {
    std::string request;
    char buffer[4096];
    auto isWhole = [&] {
      constexpr std::string_view kLength = "Content-Length: ";
      std::size_t end = request.find("\r\n\r\n"), length = request.find(kLength);
      if (end == request.npos) return false;
      std::size_t body = length < end ? std::stoul(request.substr(length + kLength.size())) : 0;
      return request.size() >= end + 4 + body;
    };
    while (!isWhole()) {
      await(client, POLLIN);
      ssize_t size = ::recv(client, buffer, sizeof buffer, 0);
      if (size <= 0) {  // the client has canceled the request
        ::close(client);
        return;
      }
      request.append(buffer, std::size_t(size));
    }
    if (request.find("/silent") != request.npos) {
      openConnections_.push_back(client);
      return;
    }
    std::string line = request.substr(0, request.find(" HTTP"));
    std::string content = request.substr(request.find("\r\n\r\n") + 4), body = line + "|" + content;
    {
      std::lock_guard lock(mutex_);
      requests_.push_back(body);
      if (auto file = files_.find(line.substr(line.find(' ') + 1)); file != files_.end())
        body = file->second(content);
      else if (defaultAnswer_)
        body = defaultAnswer_(line);
    }
    std::string status = request.find("/missing") != request.npos ? "404 Not Found" : "200 OK";
    const bool isKept = line.ends_with("/kept");
    std::string answer = "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
                         (isKept ? "" : "\r\nConnection: close") + "\r\n\r\n" + body;
    for (std::size_t sent = 0; sent < answer.size();) {
      await(client, POLLOUT);
      ssize_t size = ::send(client, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL | MSG_DONTWAIT);
      EXPECT_GT(size, 0);
      if (size <= 0) break;
      sent += std::size_t(size);
    }
    if (isKept)
      openConnections_.push_back(client);
    else
      ::close(client);
  }
  int socket_;
  std::atomic<pollfd> awaitedEvent_{};  // what the server's thread waits for; has no `events` while the thread works
  std::thread thread_;
  std::vector<int> openConnections_;
  std::mutex mutex_;
  std::map<std::string, std::function<std::string(const std::string&)>> files_;
  std::function<std::string(const std::string&)> defaultAnswer_;
  std::vector<std::string> requests_;
  base::Scope scope_;
};

template <class Condition>
void waitUntil(Condition&& condition) {
  for (int i = 0; i < 3000 && !condition(); ++i) {
    platform::Request::deliver();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the server and its sockets run in real time
  }
  EXPECT_TRUE(condition());
}
