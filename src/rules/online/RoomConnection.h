#pragma once
// A player's seat in a room of the game service, where two players meet for versus play. All messages arrive once and
// in order, even if the connection is lost for some seconds. After 14 seconds without a reply, the seat is lost.
#include "rules/online/Client.h"

namespace online {

// Messages are sent compressed. `unpacked` returns "" if the text is invalid, or longer than 256 KB when unpacked.
std::string packed(std::string_view text);
std::string unpacked(std::string_view text);

class RoomConnection : public base::Object {
 public:
  // Gets the connection, or null and the service's reason for refusing it. If the callback's scope has ended by then,
  // the player leaves the room again.
  using Callback = base::Handler<const base::Ref<RoomConnection>&, const std::string&>;
  static void join(
      const base::Ref<Client>& client, const std::string& room, const base::Value& data, Callback callback);

  void send(const std::string& type, const base::Value& values = base::Value::list());
  // Sent for each message, with its type and a list of its values.
  base::Signal<const std::string&, const base::Value&>& received() { return received_; }
  // Sent if the seat is lost, but not after `leave`.
  base::Signal<>& lost() { return lost_; }
  void leave();

  RoomConnection(base::Ref<Client> client, std::string seat);

 private:
  void listen();
  void handle(const base::Value& messages);
  void sendOutbox();
  void retry(const base::Value& reply, int code, void (RoomConnection::*request)());
  void loseSeat();

  base::Ref<Client> client_;
  std::string seat_;
  std::int64_t lastReceived_ = 0, lastSent_ = 0;  // numbers of the last messages that were received and sent
  std::vector<base::Value> outbox_;               // messages that the service hasn't confirmed yet
  double lastReplyAt_;                            // when the last reply came, in ms
  base::Signal<const std::string&, const base::Value&> received_;
  base::Signal<> lost_;
  base::Scope scope_;  // ends when the player leaves the room or loses the seat
};

}  // namespace online
