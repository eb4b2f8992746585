#pragma once
// Connects the player to rooms of the game service, one at a time: finds and joins rooms, and exchanges messages. It
// doesn't interpret the messages.
#include <map>

#include "rules/online/RoomConnection.h"

namespace versus {

class Client : public base::Object {
 public:
  static constexpr std::uint32_t MESSAGE_MAGIC_WORD = 0xFC9182DE;  // the first value of requests and their replies
  enum Index {
    MESSAGE_MAGIC_WORD_INDEX,
    MESSAGE_REQUEST_ID_INDEX,
    MESSAGE_SEND_TIME_INDEX,  // ms since 1970
    MESSAGE_TIMEOUT_INDEX,
    MESSAGE_USER_DATA_INDEX
  };
  static constexpr const char *REQUEST_GET_ROOM_INFO = "REQ_GET_ROOM_INFO",
                              *NOTIFY_SERVER_DISCONNECTED = "NTF_SERVER_DISCONNECTED";

  explicit Client(base::Ref<online::Client> service) : service_(std::move(service)) {}

  struct Room {
    std::string id;
    base::Value data;
    int usersOnline;
  };
  // `rooms` is null if the request failed.
  using RoomsCallback = std::function<void(const std::vector<Room>* rooms)>;
  void listRooms(
      const base::Life& life, const std::string& type, const base::Value& criteria, int offset, int limit,
      RoomsCallback callback);
  // `error` is "" once the player has joined the room and received its info. If `life` ends before the service has let
  // the player in, the player doesn't stay in the room.
  using Callback = std::function<void(const std::string& error)>;
  void createRoom(
      const base::Life& life, const std::string& type, const base::Value& roomData, const base::Value& joinData,
      Callback callback, bool visible = true);
  void joinRoom(const base::Life& life, const std::string& room, const base::Value& joinData, Callback callback);
  void disconnect();  // leaves the room without calling any listener

  bool isConnected() const { return bool(connection_); }
  const std::string& roomID() const { return roomID_; }
  base::Value roomInfo;  // as last received

  // Listeners stay when the player changes rooms. Those for `NOTIFY_SERVER_DISCONNECTED` are called if the connection
  // is lost.
  using Listener = base::Handler<const base::Value&>;  // the message's values
  void addNotifyListener(const std::string& type, Listener listener) { listeners_[type].add(std::move(listener)); }
  // Not called by the game today.
  void removeNotifyListener(const std::string& type, const Listener& listener) { listeners_[type].remove(listener); }

  // Does nothing if the player isn't in a room.
  void send(const std::string& type, const base::Value& values);
  // `reply` is null if there was no answer within `timeout` ms, or if the player has left the room.
  using ReplyCallback = std::function<void(const base::Value& reply)>;
  void sendRequest(
      const std::string& type, int timeout, ReplyCallback reply, const std::vector<base::Value>& arguments = {});

  // Reads a text from a message. The value at `flagIndex` tells whether the text is compressed (-1: it isn't).
  static std::string getStringFromMessage(const base::Value& values, std::size_t index, int flagIndex = -1);

  void clear();  // leaves the room, and forgets all listeners

 private:
  void enterRoom(
      const base::Ref<online::RoomConnection>& connection, const std::string& room, const Callback& callback);
  void handle(const std::string& type, const base::Value& values);
  void finishRequest(std::uint32_t request, const base::Value& reply);
  void handleLostConnection();
  void forgetRoom();

  base::Ref<online::Client> service_;
  base::Ref<online::RoomConnection> connection_;
  std::string roomID_;
  std::map<std::string, base::Signal<const base::Value&>> listeners_;
  std::map<std::uint32_t, ReplyCallback> requests_;
  std::uint32_t lastRequest_ = 0;
  base::Scope scope_;
};

}  // namespace versus
