#pragma once
// A fake social network and a game service on this machine, with a fake browser. On each page that the game opens, the
// browser submits the form for the player: it logs in as `user`, or picks the other user as the recipient.
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <random>

#include "engine/config/ConfigDynamic.h"
#include "platform/app/Device.h"
#include "platform/files/Files.h"
#include "platform/files/Request.h"
#include "service/Web.h"

class FakeInternet {
 public:
  // `people`: a file with the names of at least two users. `service` is replaced with one that accepts logins through
  // the network. Construct this before you call `SnsManager::begin`, which reads the network's settings.
  FakeInternet(const std::filesystem::path& people, std::unique_ptr<service::Service>& service)
      : url(freeAddress()),
        network_(people, url, freeAddress()),
        service_(service),
        browser_(platform::Device::browser) {
    service_ = std::make_unique<service::Service>(service::Service::Options{.networks = network_.accountNetworks()});
    open();
    using platform::Files;
    std::string settings(base::asText(*Files::read(Files::Place::Installation, "config/dynamic.xml")));
    std::string networkSettings;
    for (auto& [key, value] : network_.settings()) networkSettings += "<" + key + ">" + value + "</" + key + ">";
    // Puts them before all other settings, since only the first setting with a certain name counts.
    settings.insert(settings.find('>') + 1, networkSettings);
    config::ConfigDynamic::apply(*platform::Xml::parse(settings));
    platform::Device::browser = [this](const std::string& address) { browse(address); };
  }
  ~FakeInternet() { platform::Device::browser = browser_; }

  void open() {
    auto port = std::uint16_t(std::stoi(url.substr(url.rfind(':') + 1)));
    web_ = std::make_unique<service::Web>(*service_, service::Web::Options{.port = port, .network = &network_});
  }
  void close() { web_ = nullptr; }
  bool isOpen() const { return bool(web_); }
  void runOnce() {
    if (web_) web_->runOnce(1);
  }

  void browse(const std::string& address) {
    std::string choice = "&sent=1&id=" + std::to_string(user) + "&friend" + std::to_string(1 - user) + "=1";
    platform::Request::start(
        scope_, address + choice, [this](const platform::Response& answer) { page = base::asText(answer.body); });
  }

  const std::string url;
  int user = 0;      // index of the user who sits at the browser
  std::string page;  // the last page that the browser has loaded

 private:
  // Returns an address on this machine. The port is below the range from which the system picks ports for connections,
  // so it stays free until the server listens there.
  static std::string freeAddress() {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    for (std::random_device chance;;) {
      int port = std::uniform_int_distribution(12000, 27999)(chance);
      address.sin_port = htons(std::uint16_t(port));
      int socket = ::socket(AF_INET, SOCK_STREAM, 0);
      bool free = ::bind(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
      ::close(socket);
      if (free) return "http://127.0.0.1:" + std::to_string(port);
    }
  }

  service::FakeNetwork network_;
  std::unique_ptr<service::Service>& service_;
  std::unique_ptr<service::Web> web_;
  std::function<void(const std::string&)> browser_;
  base::Scope scope_;
};
