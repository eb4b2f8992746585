#include "StoreKey.h"
#include "base/Log.h"
#include "rules/online/OnlineProfile.h"
#include "rules/online/RoomConnection.h"
#include "rules/profile/PlayerInitData.h"
#include "service/Online.h"

using namespace online;
using base::Value;

struct HostileTest : Online {
  void SetUp() override {
    storeKey = key.publicKey();
    Online::SetUp();
  }
  std::vector<Request> allRequests() {
    std::vector<Request> requests = service->requests();
    requests.push_back(kSendMail);  // unknown to the service
    return requests;
  }
  std::string allData() {
    service::Database file(folder / "service.db", service::Database::Shared);
    std::string all;
    for (const Value& table : file.rows("select name from sqlite_master where type = 'table'").items())
      all += *platform::writeJson(file.rows("select * from " + table.at(0).text())) + '\n';
    return all;
  }
  // Opens a new room, and returns the player's seat in it.
  std::string takeSeat(const base::Ref<Client>& player) {
    ask(player, kRoomLeave, {std::exchange(seat, "")});
    Value room = ask(player, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"];
    return seat = ask(player, kRoomJoin, {room, "{}"}).reply["seat"].text();
  }

  const std::string oddValues[13] = {
      "",
      "1",
      "-1",
      "99999999999999999999",
      "1e308",
      "nan",
      "' or 1=1; drop table account; --",
      "\xff\xfe\x80",
      std::string("\0x", 2),
      "{\"1\":{}}",
      "[[1,[2]]]",
      std::string(150, '['),
      std::string(300'000, 'x')};
  StoreKey key;
  std::string seat;
};

// Each request is first sent with valid values, which the service must accept. Sending it again must change nothing.
// Then odd values replace each of them in turn.
TEST_F(HostileTest, OddValuesInAnyFieldDoNoHarm) {
  using core::Base64;
  std::ofstream(folder / "letters.tsv") << "id\tkind\tto\tattachment\ttopic en\tmessage en\n"
                                           "1\tnews\tall\t-\tOpen\tWelcome\n"
                                           "2\tmail\tall\t-\tHello\tA gift\n";
  restart();
  auto victim = registerPlayer("anna"), thief = registerPlayer("bert");
  registerPlayer("carl");
  ask(victim, kSaveData, {998, "hers"});
  ask(thief, kSaveNumeric, {20000, "15,1"});  // some requests about rankings do more for a player with a score
  const std::string order = R"({"orderId":"o1","productId":"money001","purchaseState":0})",
                    messages = packed(R"([["REQ_GET_ROOM_INFO",[]]])");
  const std::int64_t id = thief->accountID();
  int newPlayers = 0;
  auto newName = [&] { return "new" + std::to_string(++newPlayers); };
  auto newRoom = [&] {
    ask(thief, kRoomLeave, {std::exchange(seat, "")});
    return ask(thief, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"];
  };
  const std::map<std::string_view, std::function<Client::Values()>> validValues = {
      {kRegister.path, [&] { return Client::Values{newName(), "", "", "secret", 10, 2, ""}; }},
      {kAutologin.path, [&] { return Client::Values{newName() + "_device", "", "", "secret", 10, 2, ""}; }},
      {kLogin.path, [] { return Client::Values{"carl", "secret", 2}; }},
      {kSaveAccountInfo.path, [] { return Client::Values{"", "Bert"}; }},
      {kDailySignIn.path, [] { return Client::Values{2031, 2, 28}; }},
      {kGetDailySignIn.path, [] { return Client::Values{2031, 2}; }},
      {kGainInviteAwards.path, [&] { return Client::Values{id}; }},
      {kSendMessage.path, [] { return Client::Values{0, "anna", int(Client::PROGRAM), "{}"}; }},
      {kReceiveMessage.path, [] { return Client::Values{int(Client::PROGRAM), 0, 100}; }},
      {kDeleteMessage.path, [] { return Client::Values{1}; }},
      {kBroadcastList.path, [] { return Client::Values{0, 0, 0, 99, 0}; }},
      {kBroadcastInfo.path, [] { return Client::Values{1}; }},
      {kBroadcastFlag.path, [] { return Client::Values{1, 1}; }},
      {kMailList.path, [] { return Client::Values{0, 0, 0, 99, 0}; }},
      {kMailInfo.path, [] { return Client::Values{2}; }},
      {kMailFlag.path, [] { return Client::Values{2, 1}; }},
      {kSaveData.path, [] { return Client::Values{998, "his"}; }},
      {kSaveDataList.path, [] { return Client::Values{R"({"998":"his"})"}; }},
      {kLoadData.path, [] { return Client::Values{"998"}; }},
      {kSaveNumeric.path, [] { return Client::Values{20000, "15,1"}; }},
      {kRanking.path, [] { return Client::Values{20000, 0, 0, 10}; }},
      {kRankingUser.path, [] { return Client::Values{20000, 0, 10}; }},
      {kRankingUserList.path, [] { return Client::Values{20000, 0, "anna,bert"}; }},
      {kHeartbeat.path, [] { return Client::Values{1}; }},
      {kSaveLog.path, [&] { return Client::Values{1, 2, id, 3, "text"}; }},
      {kRoomList.path, [] { return Client::Values{"versus", "{}", 10, 0}; }},
      {kRoomCreate.path, [] { return Client::Values{"", "versus", "true", "{}"}; }},
      {kRoomJoin.path, [&] { return Client::Values{newRoom(), "{}"}; }},
      {kRoomSend.path, [&] { return Client::Values{takeSeat(thief), 1, messages}; }},
      {kRoomReceive.path, [&] { return Client::Values{takeSeat(thief), 0}; }},
      {kRoomLeave.path, [&] { return Client::Values{takeSeat(thief)}; }},
      {service::kOrderCheck.path,
       [&] {
         return Client::Values{"storvane", id, Base64::encodeURLSafe(order), Base64::encodeURLSafe(key.sign(order))};
       }},
      {service::kOrderReceipt.path, [&] { return Client::Values{"o1", id}; }},
  };
  for (const Request& request : service->requests()) {
    SCOPED_TRACE(request.path);
    auto found = validValues.find(request.path);
    if (found == validValues.end() && !request.fields.empty() && request.fields != "*") {
      ADD_FAILURE() << "add a row for " << request.path << " to `validValues`";
      continue;
    }
    auto valid = [&] { return found == validValues.end() ? Client::Values() : found->second(); };
    const std::size_t count = valid().size();
    ReceivedAnswer accepted = ask(thief, request, valid());
    EXPECT_EQ(accepted.code, 1);
    EXPECT_EQ(accepted.reply.text().find(R"("result":false)"), std::string::npos);  // the reply to an invalid order
    if (request.flags & Retry) {  // the game resends it if the reply is lost
      const std::string data = allData();
      service->ask(request.path, sentFields, [](auto) {});
      for (int i = 0; i < 10; ++i) platform::Loop::runOnce(0);
      EXPECT_EQ(allData(), data) << "needs the flag `Once`";
    }
    // A refusal has a text, except for plain requests, which get no answer.
    int refused = request.flags & Plain ? Client::REQUEST_RESULT_NETWORK_ERROR : Client::REQUEST_RESULT_LOGIC_ERROR;
    for (std::size_t index = 0; index < count; ++index) {
      for (const std::string& value : oddValues) {
        Client::Values values = valid();
        values[index] = value;
        platform::Clock::step(1000);  // so that no limit is reached
        ReceivedAnswer received = ask(thief, request, values);
        EXPECT_TRUE(received.code == 1 || received.code == refused)
            << index << " " << value.substr(0, 40) << received.code;
        EXPECT_NE(received.reply["reason"].text(), "TOO_FAST");
        EXPECT_EQ(base::recentLog().back().find(" of account "), std::string::npos);  // an error in the service
      }
    }
    if (request.path == kLogout.path) thief = registerPlayer("bert");
  }
  EXPECT_EQ(ask(victim, kLoadData, {"998"}).reply["data_list"].at(0).at(1).text(), "hers");
}

// If the service stored a record that the game can't read, the player couldn't enter the account any more.
TEST_F(HostileTest, StoredRecordsCanBeRead) {
  auto anna = registerPlayer("anna");
  for (const profile::RecordDefinition& record : profile::PlayerInitData::records()) {
    for (const std::string& value : oddValues) {
      ask(anna, kSaveData, {record.key, value});
      ask(anna, kSaveDataList, {*platform::writeJson(Value::record({{std::to_string(record.key), value}}))});
    }
    bool isRead = false;
    auto onlineProfile =
        base::make<OnlineProfile>(anna, Value::record({{"account_info", Value::record({{"username", "anna"}})}}));
    onlineProfile->load([&](bool good) { isRead = good; });
    platform::Loop::runOnce(50);
    platform::Loop::runOnce(50);
    EXPECT_TRUE(isRead) << record.key;
  }
}

// Friends may get a newer game before the service is updated. If the service refused a record of that game, the player
// would be logged out after a minute.
TEST_F(HostileTest, RecordsOfNewerGamesAreKept) {
  auto anna = registerPlayer("anna");
  EXPECT_EQ(ask(anna, kSaveDataList, {R"({"0":"120","1999":"new"})"}).code, 1);
  std::string keys = "1999";
  for (int key = 1001; key < 1100; ++key) keys += "," + std::to_string(key);
  EXPECT_EQ(*platform::writeJson(ask(anna, kLoadData, {keys}).reply["data_list"]), R"([[1999,"new"]])");
  for (const char* key : {"2000", "-1", "0123", "x"}) EXPECT_LT(ask(anna, kSaveData, {key, "new"}).code, 0) << key;
  EXPECT_LT(ask(anna, kSaveData, {1999, oddValues[12]}).code, 0);  // too long
}

TEST_F(HostileTest, PlayerCantUseAnotherAccount) {
  auto anna = registerPlayer("anna"), bert = registerPlayer("bert");
  bert->transport = [&](auto& request, const Fields& fields, auto callback) {
    Fields forged = fields;
    forged[0].second = std::to_string(anna->accountID());
    std::erase_if(forged, [](auto& one) { return one.first == "sign" || one.first == "_random"; });
    forged.emplace_back("sign", sign(forged));
    service->ask(request.path, forged, callback);
  };
  EXPECT_EQ(ask(bert, kSaveData, {0, "0"}).code, Client::REQUEST_RESULT_TOKEN_ERROR);
}

TEST_F(HostileTest, ChangedRequestsAreRefused) {
  auto anna = registerPlayer("anna");
  const std::pair<Request, Client::Values> requests[] = {
      {kSaveData, {0, "120"}}, {kSaveNumeric, {20000, "15,1"}}, {kLogin, {"anna", "secret", 2}}};
  for (const auto& [request, values] : requests) {
    EXPECT_EQ(ask(anna, request, values).code, 1);
    const Fields valid = sentFields;
    for (std::size_t i = 0; i < valid.size(); ++i) {
      Fields changed = valid;
      changed[i].second += "1";
      std::string reason;
      service->ask(request.path, changed, [&](const std::optional<std::string>& body) {
        reason = (*platform::parseJson(*xxteaDecode(*body)))["reason"].text();
      });
      for (int frame = 0; frame < 3; ++frame) platform::Loop::runOnce(0);
      EXPECT_EQ(reason, valid[i].first == "_random" ? "" : "OTHER_VERSION") << request.path << valid[i].first;
    }
  }
}

TEST_F(HostileTest, GuestsCanOnlyMakePublicRequests) {
  auto guest = player();
  std::string open;
  for (const Request& request : allRequests()) {
    auto names = split(request.fields);
    Client::Values values(names.size() - (names[0] == "*"), "1");
    if (ask(guest, request, values).code != Client::REQUEST_RESULT_TOKEN_ERROR) open += std::string(request.path) + " ";
  }
  EXPECT_EQ(
      open,
      "/autologin/ /broadcast/get_info/ /broadcast/get_list/ /logging/save/ /login/ /message2/get_list/ "
      "/order/check/ /order/receipt/ /register/ /message2/send/ ");
}

TEST_F(HostileTest, RequestsOfAPlayerAreLimited) {
  auto anna = registerPlayer("anna"), bert = registerPlayer("bert");
  int refused = 0;
  for (int i = 0; i < 300; ++i) anna->getAccountInfo({scope, [&](int code, const Value&) { refused += code < 0; }});
  platform::Loop::runOnce(0);
  platform::Loop::runOnce(0);
  // About 250 requests in a row are allowed; fewer on a slow machine, where a request may take longer than 1 ms.
  EXPECT_GE(refused, 48);
  EXPECT_LT(refused, 300);
  EXPECT_EQ(ask(bert, kAccountInfo).code, 1);
  platform::Clock::step(60000);
  EXPECT_EQ(ask(anna, kAccountInfo).code, 1);
}

// Wrong guesses from one address don't keep Anna from logging in on a new device. After a hundred guesses from many
// addresses, new devices are refused, but those that she has used before still get in.
TEST_F(HostileTest, GuessedPasswordsDontLockThePlayerOut) {
  auto anna = player("10.0.0.1"), tablet = player("10.0.0.2"), friends = player("10.0.0.3");
  anna->initClient(0, 0, "hers");
  tablet->initClient(0, 0, "hers, too");
  auto login = [&](const auto& player, const char* password) {
    return ask(player, kLogin, {"anna", password, 2}).code;
  };
  EXPECT_EQ(ask(anna, kRegister, {"anna", "", "", "secret", 0, 2, ""}).code, 1);
  auto guess = [&](const std::string& network, int places, int times) {
    for (int i = 0; i < places * times; ++i) login(player(network + std::to_string(i % places)), "guess");
  };
  guess("10.1.0.", 1, 30);
  EXPECT_EQ(login(tablet, "secret"), 1);
  guess("10.2.0.", 89, 1);
  for (const char* school : {"10.0.0.4", "10.0.0.5"}) EXPECT_EQ(login(player(school), "secret"), 1) << "100th guess";
  guess("10.3.0.", 3, 1);
  EXPECT_LT(login(friends, "secret"), 0);
  for (auto& own : {anna, tablet, anna}) EXPECT_EQ(login(own, "secret"), 1);
}

TEST_F(HostileTest, AddressCantGuessThePasswordsOfManyAccounts) {
  auto thief = player("10.0.0.1");
  for (int i = 0; i <= 11; ++i) registerPlayer("player" + std::to_string(i));
  for (int i = 0; i < 110; ++i) ask(thief, kLogin, {"player" + std::to_string(i / 10), "guess", 2});
  EXPECT_LT(ask(thief, kLogin, {"player11", "secret", 2}).code, 0);
}

TEST_F(HostileTest, ManyRegistrationsDelayOnlyTheirAddress) {
  registerPlayer("anna");
  std::vector<base::Ref<Client>> crowd;
  int registered = 0;
  for (int i = 0; i < 110; ++i) {
    crowd.push_back(player("10.0.0.1"));
    crowd.back()->registerAccount(
        "crowd" + std::to_string(i), "secret", "", "", "",
        {scope, [&](int code, const Value&) { registered += code > 0; }});
  }
  EXPECT_EQ(ask(player("10.0.0.2"), kLogin, {"anna", "secret", 2}).code, 1);
  EXPECT_LT(registered, 20);
  for (int i = 0; i < 110; ++i) platform::Loop::runOnce(1);
  EXPECT_EQ(registered, 100);  // the limit for an address; afterwards, one more every 36 s
}

TEST_F(HostileTest, SlowRequestsAreLimitedSooner) {
  auto anna = registerPlayer("anna");
  std::string junk = "{";
  for (int i = 0; i < 60'000; ++i) junk += "\"" + std::to_string(i) + "\":0,";
  int refused = 0;
  auto callback = [&](int, const Value& reply) { refused += reply["result"].text().starts_with("Too fast"); };
  for (int i = 0; i < 100; ++i) anna->ask(kSaveDataList, {junk + "\"x\":0}"}, {scope, callback});
  platform::Loop::runOnce(0);
  platform::Loop::runOnce(0);
  EXPECT_GT(refused, 0);
}

TEST_F(HostileTest, StoredDataIsLimited) {
  auto anna = registerPlayer("anna"), bert = registerPlayer("bert");
  const std::string much(200'000, 'x'), more = "{\"0\":\"" + much + "\"}";
  EXPECT_EQ(ask(anna, kSaveData, {998, much}).code, 1);
  EXPECT_EQ(ask(anna, kSaveData, {3, more}).code, 1);
  EXPECT_LT(ask(anna, kSaveData, {5, more}).code, 0);
  EXPECT_EQ(ask(anna, kSaveData, {998, "little"}).code, 1);
  EXPECT_EQ(ask(anna, kSaveData, {5, more}).code, 1);
  auto saveSmall = [&](int count) {  // small records that take a lot of disk space
    Value records = Value::record();
    for (int key = 1100; key < 1100 + count; ++key) records.set(std::to_string(key), std::string(1010, 'x'));
    return ask(bert, kSaveDataList, {*platform::writeJson(records)}).code;
  };
  EXPECT_EQ(saveSmall(100), 1);
  EXPECT_LT(saveSmall(200), 0);
  int sent = 0;
  auto write = [&](const base::Ref<Client>& from) {  // with pauses, so that only the number of letters is limited
    for (int i = 1; i <= 200; ++i) {
      from->sendMessage(0, "bert", Client::PROGRAM, "{}", {scope, [&](int code, const Value&) { sent += code > 0; }});
      if (i % 50 == 0)
        for (int seconds = 0; seconds < 7; ++seconds) platform::Loop::runOnce(1000);
    }
  };
  write(anna);
  write(anna);
  EXPECT_NEAR(sent, 300, 5);
  sent = 0;
  for (int i = 0; i < 16; ++i) {
    auto one = player("10.0.0.1");
    awaitAnswer([&](auto answer) { one->registerAccount("one" + std::to_string(i), "secret", "", "", "", answer); });
    write(one);
  }
  EXPECT_NEAR(sent, 3000, 50);
}

TEST_F(HostileTest, RequestsOfAnAddressAreLimited) {
  int saved = 0, refused = 0;
  auto count = [&](int code, const Value&) { ++(code > 0 ? saved : refused); };
  auto stranger = player("10.0.0.1"), guest = player("10.0.0.2");
  for (int i = 0; i < 300; ++i) stranger->saveLog(1, 2, 0, "", {scope, count});
  guest->saveLog(1, 2, 0, "", {scope, count});
  platform::Loop::runOnce(1);
  EXPECT_EQ(saved, 251);  // 250 requests of the stranger and that of the guest
  EXPECT_EQ(refused, 0);  // refusals are delayed
  for (int i = 0; i < 4; ++i) platform::Loop::runOnce(1000);
  EXPECT_EQ(refused, 50);
}

// Log entries come without a session's token. So the account is only noted if the device belongs to it.
TEST_F(HostileTest, LogEntriesNameTheAccountOnlyFromItsDevices) {
  auto anna = player(), thief = player();
  anna->initClient(0, 0, "hers");
  awaitAnswer([&](auto answer) { anna->registerAccount("anna", "secret", "", "", "", answer); });
  for (auto& one : {anna, thief}) ask(one, kSaveLog, {1, 2, anna->accountID(), 0, std::string(5000, 'x')});
  service::Database file(folder / "service.db");
  Value rows = file.rows("select account, length(text) from usage order by id");
  EXPECT_EQ(*platform::writeJson(rows), "[[1,200],[0,200]]");
}
