/*
 * Runs game clients against the account service and checks logins, saved data, invitations and
 * what happens when answers get lost. Requests go either through the client's own methods, which
 * also update its session, or through `ask`, which sends a raw request and returns the answer.
 * Answers arrive only while the event loop runs, so a test either waits for each one or sends
 * several requests first and then runs the loop. Tests restart the service to show that something
 * was really stored, and step the clock to let limits expire.
 */
#include "FullDisk.h"
#include "Server.h"
#include "service/Online.h"

using namespace online;
using base::Value;

static constexpr int kProgram = Client::PROGRAM;

// `login` waits for its answer, so calls follow one another. Tests that need several requests
// under way at once call the client directly with a callback.
struct AccountsTest : Online {
  ReceivedAnswer login(const base::Ref<Client>& player, const std::string& name, const std::string& password) {
    return awaitAnswer([&](auto answer) { player->login(name, password, answer); });
  }
  ReceivedAnswer autologin(const base::Ref<Client>& player, const std::string& name, const std::string& password) {
    return awaitAnswer([&](auto answer) { player->autologin(name, password, "", "", "", answer); });
  }
};

TEST_F(AccountsTest, ProfileIsAvailableOnAnotherDevice) {
  auto phone = registerPlayer("anna"), tablet = player();
  EXPECT_EQ(ask(phone, kSaveData, {0, "120"}).code, 1);
  // Saves two records with one request. The value of record 3 is itself JSON text and must come
  // back unchanged, quotes included.
  EXPECT_EQ(ask(phone, kSaveDataList, {R"({"1":"30","3":"{\"7\":5}"})"}).reply["success_list"].size(), 2u);
  // What the tablet gets below must come from the disk, not from the memory of the service.
  restart();
  // The name is found whatever its case, and the answer has the spelling used at registration. The
  // total is 2 because registering counted as the first login.
  ReceivedAnswer received = login(tablet, "Anna", "secret");
  EXPECT_EQ(received.reply["account_info"]["username"].text(), "anna");
  EXPECT_EQ(received.reply["game_info"]["login_total"].integer(), 2);
  // Record 4 was never saved, so it is left out instead of coming back empty. Record 1 exists but
  // wasn't asked for.
  Value expected = Value::list({Value::list({0, "120"}), Value::list({3, R"({"7":5})"})});
  EXPECT_EQ(ask(tablet, kLoadData, {"0,3,4"}).reply["data_list"], expected);
}

// An award and the mark that it was claimed are saved in one batch. Only one device may save, so an account can't claim
// the award on two devices.
TEST_F(AccountsTest, OnlyTheLastDeviceToLogInCanSave) {
  auto phone = registerPlayer("anna"), tablet = player();
  // Ends the phone's session, though the phone doesn't know it yet.
  login(tablet, "anna", "secret");
  int taken = 0;
  // Both devices send before the loop runs, so each still believes that it is logged in.
  for (auto& device : {phone, tablet})
    device->saveDataList(
        Value::record({{"0", "300"}, {"1008", R"({"22":{"mail2":1}})"}}),
        {scope, [&](int code, const Value&) { taken += code > 0; }});
  platform::Loop::runOnce(1);
  platform::Loop::runOnce(1);
  EXPECT_EQ(taken, 1);
  // The refused upload has told the phone that its session is over.
  EXPECT_FALSE(phone->isLogin());
  EXPECT_TRUE(tablet->isLogin());
}

TEST_F(AccountsTest, NamesAndPasswordsAreChecked) {
  auto anna = registerPlayer("anna");
  // `device` has 39 characters with an underscore, so nobody can register it as a user name. It
  // gets its account from the first automatic login instead.
  const std::string device = std::string(32, 'a') + "_device", cat = "the cat", known = "secret";
  struct Case {
    const Request& request;
    std::string name, password, result;
  };
  const std::string taken = "This name is already taken. Please choose another one!",
                    wrong = "Wrong user name or password. Please try again!",
                    badName = "User names have 3 to 12 letters or numbers.",
                    badPassword = "Your password needs at least 3 characters!",
                    silent = "The social network doesn't answer. Please try again later!", good = "SUCCESS";
  // The cases share one service, so their order matters. "bert" stays unknown because both
  // attempts to register him fail, and the device's account exists only after its first
  // kAutologin. A password that is too long gets the same answer as one that is too short.
  const Case cases[] = {
      {kRegister, "ANNA", "another", taken},
      {kRegister, "anna", known, good},  // sent again, as after a lost answer
      {kRegister, "an", known, badName},
      {kRegister, "All", known, taken},  // letters to "all" go to all players
      {kRegister, cat, known, badName},
      {kRegister, device, known, badName},
      {kRegister, "bert", "ab", badPassword},
      {kRegister, "bert", std::string(129, 'a'), badPassword},
      {kLogin, "bert", known, wrong},
      {kLogin, "anna", "", wrong},
      {kLogin, "anna' or 1 --", known, wrong},
      {kAutologin, device, known, good},
      {kAutologin, device, "another", wrong},
      {kLogin, device, known, good},
      {kAutologin, "1001_facebook", known, silent},  // only the network could confirm the player
  };
  for (const Case& one : cases) {
    // A new client for each case, so that no earlier session can help.
    auto client = player();
    // Registration and automatic login take the same seven values. A plain login takes only three,
    // with the password in second place.
    Client::Values values{one.name, "", "", one.password, 10, 2, ""};
    if (one.request.path == kLogin.path) values = {one.name, one.password, 2};
    EXPECT_EQ(ask(client, one.request, values).result(), one.result) << one.request.path << one.name;
  }
}

// Two strangers may choose the same name and password.
TEST_F(AccountsTest, RegisteringAgainOnlyWorksOnTheSameDevice) {
  // Each call makes a new client, so only the device ID given to `initClient` can show that the
  // same player is asking again.
  auto registered = [&](const char* device) {
    auto client = player();
    client->initClient(0, 0, device);
    return awaitAnswer([&](auto answer) { client->registerAccount("anna", "123", "", "", "", answer); }).code > 0;
  };
  EXPECT_TRUE(registered("phone"));
  EXPECT_TRUE(registered("phone"));  // sent again, as after a lost answer
  EXPECT_FALSE(registered("a stranger's"));
}

// The first login creates the account. Once the account has an inviter or a saved record, invite codes are ignored.
TEST_F(AccountsTest, SocialNetworkConfirmsItsPlayers) {
  // Stands in for the social network with fixed answers. "/me" tells whose token it is, and
  // "/token" for which game it was issued. A token without an entry, such as "berts", gets no
  // useful answer.
  Server network;
  network.put("/me?access_token=annas", R"({"id":"1001"})");
  network.put("/token?access_token=annas", R"({"aud":"velbrook"})");
  network.put("/token?access_token=shown", R"({"aud":"another game"})");
  network.put("/me?access_token=doras", R"({"id":"1002"})");
  network.put("/token?access_token=doras", R"({"aud":"velbrook"})");
  // The key is the ending of the user names that belong to this network.
  networks = {{"_facebook", {network.url + "/me", "velbrook", network.url + "/token"}}};
  // The service has to start again to work with the changed networks.
  restart();
  auto carl = registerPlayer("carl");
  std::string code = ask(carl, kAccountInfo).reply["account_info"]["invite_code"].text();
  // The order matters. The first case is refused for its code and must not leave an account
  // behind, the second creates the account with Carl as inviter, and the third shows that a wrong
  // code no longer counts. "shown" was issued for another game, and "doras" belongs to player 1002
  // instead of 1001.
  const std::tuple<const char*, std::string, const char*> cases[] = {
      {"annas", "nobodys", "Nobody has this invite code. Please check it, or leave it out!"},
      {"annas", code, "SUCCESS"},
      {"annas", "nobodys", "SUCCESS"},  // the account already has an inviter
      {"shown", code, "Wrong user name or password. Please try again!"},
      {"doras", code, "Wrong user name or password. Please try again!"},
      {"berts", code, "The social network doesn't answer. Please try again later!"}};
  auto enter = [&](const auto& client, const char* token, const std::string& inviteCode) {
    ReceivedAnswer received;
    auto callback = [&](int code, const Value& reply) { received = {code, reply}; };
    client->autologin("1001_facebook", token, "", "Anna", inviteCode, {scope, callback});
    // Asks again and again, as the answer depends on a second server. Any code other than 0 means
    // that it has arrived.
    waitUntil([&] {
      platform::Loop::deliver();
      return received.code;
    });
    return received;
  };
  for (const auto& [token, inviteCode, result] : cases) {
    auto client = player();
    ReceivedAnswer received = enter(client, token, inviteCode);
    EXPECT_EQ(received.result(), result);
    // An award for registering is shown as the player's own account ID until it is claimed.
    if (received.code > 0)
      EXPECT_EQ(ask(client, kInviteAwardsInfo).reply["regist_awards"].integer(), client->accountID());
  }
  // The account has logged in twice by now, but Carl has invited only one player.
  EXPECT_EQ(ask(carl, kInviteAwardsInfo).reply["invite_awards"].size(), 1u);
  // Many players may share an address. Only wrong tokens are limited.
  for (int i = 0; i <= 100; ++i) EXPECT_EQ(enter(player("10.0.0.1"), "annas", "").code, 1) << i;
  // Without the network, nobody can confirm the player. The account exists by now, but neither the
  // former token nor an empty password may open it.
  networks.clear();
  restart();
  for (const char* password : {"annas", ""})
    EXPECT_TRUE(login(player(), "1001_facebook", password).result().starts_with("The social network doesn't answer"));
}

TEST_F(AccountsTest, SocialNetworkIsntFloodedWithFakeTokens) {
  networks = {{"_facebook", {"http://127.0.0.1:1/me"}}};  // no server listens there
  restart();
  auto stranger = player("10.0.0.1");
  int received = 0, refused = 0;
  auto callback = [&](int, const Value& reply) {
    ++received;
    refused += reply["result"].text().starts_with("Too many");
  };
  // Sends all 150 without waiting for an answer. The first 100 are tried, and the other 50 are
  // refused.
  for (int i = 0; i < 150; ++i) stranger->login("1001_facebook", "made up", {scope, callback});
  waitUntil([&] {
    platform::Loop::deliver();
    return received == 150;
  });
  EXPECT_EQ(refused, 50);
}

TEST_F(AccountsTest, WrongPasswordsAreLimited) {
  registerPlayer("anna");
  auto thief = player();
  // Ten wrong guesses use up the limit. After that, even the right password is refused, and
  // writing the name as "Anna" doesn't get round it.
  for (int i = 0; i < 10; ++i) login(thief, "anna", "guess" + std::to_string(i));
  EXPECT_EQ(login(thief, "Anna", "secret").result(), "Too many wrong passwords. Please try again later.");
  // The limit lasts no longer than 15 minutes.
  platform::Clock::step(15 * 60 * 1000);
  EXPECT_EQ(login(thief, "anna", "secret").code, 1);
}

// The player who comes too late isn't let into the new account.
TEST_F(AccountsTest, OnlyOneOfTwoPlayersGetsAName) {
  auto first = player(), second = player();
  std::string results;
  auto callback = [&](int, const Value& reply) { results += reply["result"].text(); };
  // Both requests are sent before either is answered, with different passwords, so the second
  // can't pass for a repetition of the first.
  for (auto& one : {first, second})
    one->registerAccount("anna", one == first ? "first" : "second", "", "", "", {scope, callback});
  // A lone "SUCCESS" has 7 characters, so the loop goes on until the other answer has come too,
  // but for 100 rounds at most.
  for (int i = 0; i < 100 && results.size() < 10; ++i) platform::Loop::runOnce(50);
  EXPECT_EQ(first->isLogin() + second->isLogin(), 1) << results;
}

// It isn't enough that the device forgets its token: the service must refuse it from then on.
TEST_F(AccountsTest, LogoutEndsTheSession) {
  auto anna = registerPlayer("anna");
  EXPECT_EQ(ask(anna, kLogout).code, 1);  // a raw request, so the client keeps its token
  EXPECT_EQ(ask(anna, kAccountInfo).code, Client::REQUEST_RESULT_TOKEN_ERROR);
}

TEST_F(AccountsTest, ResentRequestActsOnce) {
  auto anna = registerPlayer("anna"), bert = player();
  // Requests still reach the service in this state, but its answers don't come back, so the client
  // has to send again.
  connection.state = service::Connection::RepliesLost;
  ReceivedAnswer received;
  bert->registerAccount(
      "bert", "secret", "", "", "", {scope, [&](int code, const Value& reply) { received = {code, reply}; }});
  for (int i = 0; i < 5; ++i) platform::Loop::runOnce(500);
  connection.state = service::Connection::Whole;
  for (int i = 0; i < 5; ++i) platform::Loop::runOnce(500);
  // A total of 1 shows that the repeated registration got the first answer again, instead of
  // counting as another login.
  EXPECT_EQ(received.reply["game_info"]["login_total"].integer(), 1);
  EXPECT_TRUE(bert->isLogin());

  connection.state = service::Connection::RepliesLost;
  anna->sendMessage(0, "bert", kProgram, "{}", {});
  for (int i = 0; i < 5; ++i) platform::Loop::runOnce(500);
  connection.state = service::Connection::Whole;
  for (int i = 0; i < 5; ++i) platform::Loop::runOnce(500);
  // Copied before `countMessages` sends a request of its own.
  const Fields message = sentFields;
  auto countMessages = [&] { return ask(bert, kReceiveMessage, {kProgram, 0, 100}).reply["messages_list"].size(); };
  EXPECT_EQ(countMessages(), 1u);
  // After some minutes, the service forgets the request. Otherwise, the replies would fill its memory.
  for (int minutes = 0; minutes < 11; ++minutes) platform::Loop::runOnce(60'000);
  // Sends exactly the same fields once more, past the client. Since the service has forgotten the
  // first request by now, it takes this for a new message.
  service->ask(kSendMessage.path, message, [](auto) {});
  EXPECT_EQ(countMessages(), 2u);
}

// The answer to the phone's first login was lost, and another device has ended that session.
TEST_F(AccountsTest, LoginWorksAgainAfterALostAnswer) {
  registerPlayer("anna");
  auto phone = player();
  connection.state = service::Connection::RepliesLost;
  // The service has opened a session, but the phone only sees a failure.
  EXPECT_LT(login(phone, "anna", "secret").code, 0);
  connection.state = service::Connection::Whole;
  login(player(), "anna", "secret");
  // Same name, password and device as in the lost attempt. If the service took it for a repetition
  // and sent the stored answer, the phone would get the token of a session that has ended. The
  // next request shows that the token works.
  login(phone, "anna", "secret");
  EXPECT_EQ(ask(phone, kAccountInfo).code, 1);
}

TEST_F(AccountsTest, LateUploadDoesntReplaceANewerOne) {
  auto anna = registerPlayer("anna");
  // Builds the request by hand, to choose the `_order` that tells the service which upload is
  // newer. Returns what is stored afterwards, which isn't always what was sent.
  auto save = [&](const char* value, const char* order) {
    Fields fields{
        {"account_id", std::to_string(anna->accountID())},
        {"login_token", anna->session().token},
        {"data_key", "0"},
        {"data_value", value},
        {"_order", order}};
    // The signature is made from the other fields, so it must be added last.
    fields.emplace_back("sign", sign(fields));
    service->ask(kSaveData.path, fields, [](auto) {});
    return ask(anna, kLoadData, {"0"}).reply["data_list"].at(0).at(1).text();
  };
  EXPECT_EQ(save("new", "2"), "new");
  EXPECT_EQ(save("old", "1"), "new");
  // Counting starts again with each session, so order 1 is accepted now, although 2 was the last
  // one before.
  login(anna, "anna", "secret");
  EXPECT_EQ(save("newest", "1"), "newest");
}

// The service answers each upload with a revision. At the next login, a device can tell by the last two whether another
// device has uploaded since.
TEST_F(AccountsTest, UploadsAreAnsweredWithARevision) {
  auto anna = registerPlayer("anna");
  // Always saves the same value, so a new revision can't come from changed data.
  auto save = [&] { return ask(anna, kSaveData, {0, "1"}).reply["word"].text(); };
  auto known = [&] { return login(player(), "anna", "secret").reply["game_info"]["login_words"]; };
  std::string first = save();
  EXPECT_FALSE(first.empty());
  EXPECT_EQ(save(), first);  // the same, until an upload shows that the device has received it
  // From now on, the client's uploads carry this revision, which proves that the answer has
  // arrived.
  anna->setRevision(first);
  std::string second = save();
  EXPECT_NE(second, first);
  // The older revision comes first. `known` logs in on another device, which ends Anna's session,
  // so it has to be the last step.
  EXPECT_EQ(known(), Value::list({first, second}));
}

TEST_F(AccountsTest, UploadsAreNotConfirmedWhileTheDiskIsFull) {
  auto anna = registerPlayer("anna");
  ask(anna, kSaveData, {998, "old"});
  int failed = 0;
  // Leaves room for 10000 more bytes in SQLite's write-ahead log. That is enough for "new" alone,
  // but not for the 100000 characters saved together with it, so both must fail.
  withFullDisk(std::filesystem::file_size(folder / "service.db-wal") + 10000, [&] {
    for (const std::string& value : {std::string(100000, 'x'), std::string("new")})  // both in one iteration
      anna->saveData(998, value, {scope, [&](int code, const Value&) { failed += code < 0; }});
    anna->saveNumeric(30000, "500,1", {scope, [&](int code, const Value&) { failed += code < 0; }});
    platform::Loop::runOnce(1);
    platform::Loop::runOnce(1);
  });
  // Two records and one ranking entry. Each has to be reported as failed, so that the player
  // doesn't rely on data that was never stored.
  EXPECT_EQ(failed, 3);
  // The failed entry must not remain in the ranking in memory either, and the record must still
  // have its old value.
  EXPECT_EQ(ask(anna, kRanking, {30000, 0, 0, 10}).reply["ranking_total"].integer(), 0);
  EXPECT_EQ(ask(anna, kLoadData, {"998"}).reply["data_list"].at(0).at(1).text(), "old");
  // Once there is space again, saving must work without a restart. The restart only proves that
  // the value is on the disk.
  ask(anna, kSaveData, {998, "new"});
  restart();
  EXPECT_EQ(ask(anna, kLoadData, {"998"}).reply["data_list"].at(0).at(1).text(), "new");
}

TEST_F(AccountsTest, InvitationGivesBothPlayersAnAward) {
  auto anna = registerPlayer("anna"), carl = registerPlayer("carl");
  std::string code = ask(anna, kAccountInfo).reply["account_info"]["invite_code"].text();
  EXPECT_LE(code.size(), 12u);
  // A wrong code refuses the whole registration. No account is made, which is why "bert" can still
  // be registered below.
  for (auto [request, name] : {std::pair{kRegister, "bert"}, {kAutologin, "77_device"}})
    EXPECT_EQ(
        ask(player(), request, {name, "", "", "secret", 10, 2, code + "0"}).result(),
        "Nobody has this invite code. Please check it, or leave it out!");
  for (int i = 0; i < 100; ++i) ask(player("10.0.0.1"), kRegister, {"dora", "", "", "secret", 10, 2, code + "0"});
  registerPlayer("dora", "", "10.0.0.1");  // typos don't count as registrations of this address
  auto bert = registerPlayer("bert", code);
  auto awards = [&](auto& player) { return ask(player, kInviteAwardsInfo).reply; };
  EXPECT_EQ(awards(bert)["regist_awards"].integer(), bert->accountID());
  EXPECT_EQ(awards(anna)["invite_awards"].at(0).at(1).text(), "bert");
  EXPECT_EQ(awards(carl)["regist_awards"].integer() + awards(carl)["invite_awards"].size(), 0u);

  // Claims are made with account IDs, and each player gets only what is theirs. Carl has no award
  // at all, and Anna gets the one for Bert but not the one for her own ID, since nobody invited
  // her.
  std::string both = std::to_string(bert->accountID()) + "," + std::to_string(anna->accountID());
  EXPECT_EQ(ask(carl, kGainInviteAwards, {both}).reply["success_list"].size(), 0u);
  for (int i = 0; i < 2; ++i)  // a repeated request gets the same answer
    EXPECT_EQ(ask(anna, kGainInviteAwards, {both}).reply["success_list"], Value::list({bert->accountID()}));
  EXPECT_EQ(awards(anna)["invite_awards"].size(), 0u);
  // Anna's claim leaves Bert's own award untouched. He claims it with his own ID.
  EXPECT_EQ(awards(bert)["regist_awards"].integer(), bert->accountID());
  ask(bert, kGainInviteAwards, {bert->accountID()});
  EXPECT_EQ(awards(bert)["regist_awards"].integer(), 0);
}

// The answer to the registration may have been lost, and the player adds a code before trying again.
TEST_F(AccountsTest, InviteCodeCountsUntilARecordIsSaved) {
  auto anna = registerPlayer("anna"), carl = registerPlayer("carl"), bert = registerPlayer("bert"),
       dora = registerPlayer("dora");
  // A saved record is enough for Dora's codes to be ignored, so even "nobodys" isn't refused for
  // her.
  ask(dora, kSaveData, {998, "{}"});
  auto code = [&](auto& player) { return ask(player, kAccountInfo).reply["account_info"]["invite_code"].text(); };
  const std::string annas = code(anna), carls = code(carl), berts = code(bert);
  struct Case {
    const char* name;
    std::string code;
    bool isRefused, isInvited;
  };
  // The cases build on one another. Bert's own code is accepted but invites nobody, a wrong code
  // is refused, and Anna's code makes her the inviter. Carl's code then changes nothing: Bert
  // still counts as invited, but by Anna.
  for (const Case& c :
       {Case{"bert", berts, false, false}, Case{"bert", "nobodys", true, false}, Case{"bert", annas, false, true},
        Case{"bert", carls, false, true}, Case{"dora", annas, false, false}, Case{"dora", "nobodys", false, false}}) {
    SCOPED_TRACE(c.name + c.code);
    auto client = player();
    auto registered =
        awaitAnswer([&](auto answer) { client->registerAccount(c.name, "secret", "", "", c.code, answer); });
    EXPECT_EQ(registered.code < 0, c.isRefused);
    if (!c.isRefused) EXPECT_EQ(ask(client, kInviteAwardsInfo).reply["regist_awards"].integer() > 0, c.isInvited);
  }
  EXPECT_EQ(ask(anna, kInviteAwardsInfo).reply["invite_awards"].size(), 1u);
  EXPECT_EQ(ask(carl, kInviteAwardsInfo).reply["invite_awards"].size(), 0u);
  auto annaAgain = registerPlayer("anna", berts);  // two new players can't invite each other
  EXPECT_EQ(ask(annaAgain, kInviteAwardsInfo).reply["regist_awards"], Value(0));
}

TEST_F(AccountsTest, NicknamesHaveNoInvisibleCharacters) {
  auto anna = registerPlayer("anna");
  // The spaces at both ends, the line break and the character that reverses the writing direction
  // are removed.
  EXPECT_EQ(ask(anna, kSaveAccountInfo, {"", " An\u202Ena\n "}).reply["account_info"]["nickname"].text(), "Anna");
  // Only blank or invisible characters, so nothing would remain of the name.
  EXPECT_EQ(
      ask(anna, kSaveAccountInfo, {"", "\u200B \u3000\u3164"}).result(),
      "This nickname can't be used. Please choose another one!");
  std::string longest;
  for (int i = 0; i < 42; ++i) longest += "维";  // 126 bytes
  // Each character has 3 bytes. A 43rd would make 129, so the two extra ones are cut off, and no
  // character is split.
  EXPECT_EQ(ask(anna, kSaveAccountInfo, {"", longest + "维维"}).reply["account_info"]["nickname"].text(), longest);
  EXPECT_EQ(ask(anna, kAccountRand).code, Client::REQUEST_RESULT_LOGIC_ERROR);  // there is no other account yet
  registerPlayer("bert");
  // Repeated because the choice is random: with two accounts, Anna must never be given herself.
  for (int i = 0; i < 10; ++i) EXPECT_EQ(ask(anna, kAccountRand).reply["account_info"]["nickname"].text(), "bert");
}

// A player who makes up forty accounts and invites them must not get forty awards for that.
TEST_F(AccountsTest, InvitedFriendCountsAfterPlayingForSomeDays) {
  // The old service has to be gone before the new one opens the same database. A single assignment
  // would create the new one first.
  service = nullptr;
  service = std::make_unique<service::Service>(
      service::Service::Options{.data = folder / "service.db", .tables = folder, .inviteAwardDays = 2});
  auto anna = registerPlayer("anna");
  auto bert = registerPlayer("bert", ask(anna, kAccountInfo).reply["account_info"]["invite_code"].text());
  for (std::size_t day = 0; day < 3; ++day) {
    // `day / 2` is 0, 0 and 1. The check comes before Bert plays on that day, so on the third day
    // he has played on two, as `inviteAwardDays` demands.
    EXPECT_EQ(ask(anna, kInviteAwardsInfo).reply["invite_awards"].size(), day / 2);
    for (int minute = 0; minute < 3; ++minute) ask(bert, kHeartbeat, {1});
    platform::Clock::step(24 * 60 * 60 * 1000.);
  }
}
