#pragma once
// A seat in a room of the game service. Messages arrive once and in order, even if the connection is lost for some
// seconds. After 14 seconds without any answer the seat is lost.
#include "rules/online/Client.h"

namespace online {

// What is said travels packed. What can't be read, or unpacks to more than 256 kB, is nothing.
std::string packed(std::string_view text);
std::string unpacked(std::string_view text);

class RoomConnection : public base::Object {
 public:
  // Called with a seat, or with none and the service's reason. If the life of this handler has ended by then, the seat
  // is given back.
  using Callback = base::Handler<const base::Ref<RoomConnection>&, const std::string&>;
  static void join(const base::Ref<Client>& client, const std::string& room, const base::Value& data, Callback joined);

  bool connected() const { return connected_; }
  void send(const std::string& type, const base::Value& values = base::Value::list());
  base::Signal<const std::string&, const base::Value&>& received() { return received_; }  // type, list of values
  // Sent when the seat was lost, not when the player has left it.
  base::Signal<>& lost() { return lost_; }
  void leave();

  RoomConnection(base::Ref<Client> client, std::string seat);
  void onCreate() override;

 private:
  void listen();
  void handle(const base::Value& messages);
  void post();
  void again(const base::Value& reply, int code, void (RoomConnection::*request)());
  void end();

  base::Ref<Client> client_;
  std::string seat_;
  bool connected_ = true, posting_ = false;
  std::int64_t heard_ = 0, sent_ = 0;  // numbers of the last messages
  std::vector<base::Value> outbox_;
  double answered_;  // when the service last answered, in ms
  base::Signal<const std::string&, const base::Value&> received_;
  base::Signal<> lost_;
  base::Scope scope_;
};

}  // namespace online
