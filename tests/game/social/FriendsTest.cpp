/*
 * Checks how friends exchange gifts, invitations and pictures. The first tests only open forms on
 * a stage, while the later ones register more players at a simulated game service and let them
 * send letters to the player of the game. Replies arrive while frames run, so the helpers ask
 * first and then run frames until an answer is there or a limit is reached. Tests with friends put
 * a `TestNetwork` into the shared `friendNetworks()` and clear it at the end. Those with pictures
 * also replace the address of the game service and restore it.
 */
#include "Forms.h"
#include "Server.h"
#include "engine/core/Base64.h"
#include "engine/core/GameEnds.h"
#include "engine/texts/Text.h"
#include "game/OnlineGame.h"
#include "game/social/FormGainInviteGift.h"
#include "game/social/FormGifts.h"
#include "game/social/FormInviteDescription.h"
#include "game/social/FriendLetters.h"
#include "game/social/GiftTips.h"
#include "game/social/Networks.h"
#include "platform/data/Json.h"
#include "platform/display/TextField.h"
#include "rules/profile/Statistics.h"

using namespace social;
using base::Value;

namespace {

// A network whose users send each other letters through their accounts of the game service.
struct TestNetwork : FriendLetters {
  TestNetwork() : FriendLetters(SNS_GOOGLE) {}
  bool isLoggedIn() const override { return true; }
  void login(Done) override {}
  void logout(Done) override {}
  Events events() const override { return {core::Event<>("in"), core::Event<>("out")}; }
  void showRequestToFriendsForGift() override {}
  // Answers within the call and with a pointer to the member, so a test can change `people`
  // between two requests.
  void getFriendsList(std::function<void(const People* friends)> answer) override { answer(&people); }
  // While `canDelete` is false, the failure is reported without asking the service. The letter
  // stays in the inbox, as if the connection had broken after the gift was taken.
  void deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> callback) override {
    if (!canDelete) return callback(false);
    FriendLetters::deleteFriendsAppRequests(request, callback);
  }
  People people;
  bool canDelete = true;
};

struct FriendForms : Forms {};

}  // namespace

TEST_F(FriendForms, EndAtAnyMoment) {
  install();
  friendNetworks()[SNS_GOOGLE] = base::make<TestNetwork>();
  // Each request gets an empty reply at once, so the forms need no service here.
  online::Client::gameTransport() = [](auto&, auto&, auto callback) { callback({}); };
  int opened = 0, closed = 0;
  auto gifts = [&](Network network) {
    // `network` is copied because it is a parameter of the outer lambda and is gone when the inner
    // one runs. The counters belong to the test and can be referenced.
    return [&, network] {
      ++opened;
      FormGifts::getInstance({.network = network, .closed = [&] { ++closed; }});
    };
  };
  auto end = [] {
    FormGifts::getExistInstance()->dispose();
    online::Client::destroy();
  };
  endAtAnyMoment({
      {"gifts", gifts(SNS_GIFT), end},
      {"friends' gifts", gifts(SNS_GOOGLE), end},
      {"invitations", [] { FormGainInviteGift::show(); }, [] { FormGainInviteGift::getExistInstance()->dispose(); }},
      {"invite code", [] { FormInviteDescription::show(); },
       [] { FormInviteDescription::getExistInstance()->dispose(); }},
  });
  // The totals are compared because each scenario may be opened many times. A form that is ended
  // early must still call `closed`, and not twice.
  EXPECT_EQ(closed, opened);
  friendNetworks().clear();
  core::gameEnds().send();
}

TEST_F(FriendForms, ShownNamesAreReadable) {
  install();
  platform::Font::unregisterAll();
  struct Case {
    const char *nickname, *account, *shown;
  };
  // Spaces and emoji at the ends are cut off, but an emoji between letters stays. If nothing
  // readable is left, the account name is shown without its network, so "77_google" becomes "77".
  // A long name ends after a whole word, followed by dots.
  const Case cases[] = {
      {" Anna 🌸 M. 🌸", "anna", "Anna 🌸 M."},
      {"🌸🐛", "77_google", "77"},
      {"عبد الرحمن", "ali", "ali"},
      {"", "anna", "anna"},
      {"The Honourable Professor M.", "prof", "The Honourable Professor..."},
      {"벨브룩병원의가장좋은친구", "friend", "벨브룩병원의가장좋은친구"},
  };
  for (const Case& c : cases) EXPECT_EQ(shownName(c.nickname, c.account), c.shown);
}

TEST_F(FriendForms, GiftsFlyUntilTheSceneEnds) {
  install();
  // In the second round the flying gifts are removed before they arrive. The toast then stays at
  // "first", but the form must still find out that its list is empty.
  for (bool staysInMenu : {true, false}) {
    showGifts(1, {"first", "second"});
    FormGainInviteGift::show();
    run(900);
    EXPECT_EQ(textOf("toast"), "first");
    EXPECT_FALSE(find(stage, "empty")) << "the gifts of the empty list are still flying";
    if (!staysInMenu) forms::Layers::empty(forms::Layer::Effect);  // as between two scenes
    run(2000);
    EXPECT_EQ(textOf("toast"), staysInMenu ? "second" : "first");
    EXPECT_TRUE(find(stage, "empty"));
    FormGainInviteGift::getExistInstance()->dispose();
    // Lets the toast and the effects of this round end, because the next round expects "first"
    // again.
    run(4000);
  }
}

// Other players choose the addresses of their pictures, so the game only loads small images from safe addresses.
TEST_F(FriendForms, PicturesAreLoadedOnceAndLimitedInSize) {
  using config::ConfigDynamic;
  Server server;
  int downloads = 0;
  // The server calls the returned function for each request, so `downloads` counts real transfers.
  // `width` is copied because the function outlives this call.
  auto file = [&](int width) {
    return [&downloads, width](const std::string&) {
      ++downloads;
      return std::string(base::asText(encodePng(platform::Picture(width, 2, 0xFF00FF00))));
    };
  };
  server.put("/small", file(3));
  server.put("/large", file(1025));
  server.put("/text", "no picture");
  // This file really exists, so "own.png" can only be refused below because of its address. Making
  // it calls the counting function once, hence the reset.
  put("own.png", file(3)(""));
  downloads = 0;
  auto service = std::exchange(ConfigDynamic::GAME_SERVICE_URL, server.url);
  std::vector<base::Ref<HeadPicture>> heads;
  // Child 0 is the picture, and the busy sign is a further child while loading goes on. The loop
  // gives up after 300 steps, and without bitmap data the result is false.
  auto show = [&](const std::string& address) {
    heads.push_back(base::make<HeadPicture>(address, 66));
    heads.back()->load();
    for (int i = 0; i < 300 && heads.back()->numChildren() > 1; ++i) run(20);  // until the busy sign is gone
    return bool(static_cast<media::Bitmap*>(heads.back()->childAt(0))->bitmapData());
  };
  EXPECT_TRUE(show(server.url + "/small"));
  EXPECT_TRUE(show(server.url + "/small"));
  // The first head is still alive in `heads`, and the second one must show the same picture
  // without another request.
  EXPECT_EQ(downloads, 1);
  for (const char* path : {"/large", "/text", "/missing"}) EXPECT_FALSE(show(server.url + path)) << path;
  for (const char* address : {"own.png", "file:///etc/passwd", "https://", ""}) EXPECT_FALSE(show(address)) << address;
  ConfigDynamic::GAME_SERVICE_URL = "https://velbrook.example";  // then local addresses are refused
  // Forgets the earlier requests, so that the check below sees only those for "/again". That path
  // is new, so no picture loaded before can answer for it.
  server.takeRequests();
  EXPECT_FALSE(show(server.url + "/again"));
  EXPECT_TRUE(server.takeRequests().empty());
  heads.clear();
  ConfigDynamic::GAME_SERVICE_URL = service;
}

namespace {

struct FriendsTest : OnlineGame {
  // Creates a further client beside the game's own one, with the same transport. The account stays
  // at the service even if the caller drops the client.
  base::Ref<Client> registerPlayer(const std::string& name, const std::string& inviteCode = "") {
    auto client = base::make<Client>(Client::gameTransport());
    client->registerAccount(name, "secret", "", "", inviteCode, {});
    for (int i = 0; i < 100 && !client->isLogin(); ++i) runFrames();
    EXPECT_TRUE(client->isLogin());
    return client;
  }
  // Returns an empty value if no reply arrives within 100 rounds, so the checks of the callers
  // fail instead of waiting forever.
  Value awaitReply(const std::function<void(Client::Callback)>& ask) {
    Value received;
    ask({{}, [&](int, const Value& reply) { received = reply; }});
    for (int i = 0; i < 100 && !received; ++i) runFrames();
    return received;
  }
};

}  // namespace

// Carl invites this player, who invites Dora, Emil and Fred. That makes one award for having been
// invited and three for inviting, which is one for each of the four entries in `failures`. Carl
// has a single award, which he never takes.
TEST_F(FriendsTest, BothSidesOfAnInvitationGetOneAward) {
  using enum Connection::State;
  auto carl = registerPlayer("carl");
  std::string code =
      awaitReply([&](auto answer) { carl->getAccountInfo(answer); })["account_info"]["invite_code"].text();
  EXPECT_EQ(login(LoginRequest::New, code), 1);
  std::string ownCode = InviteCodeManager::inviteCode();
  for (const char* name : {"dora", "emil", "fred"}) registerPlayer(name, ownCode);
  connection = {Cut};
  play();  // the player leaves before the service has answered
  scenes::exitGameView();
  ASSERT_TRUE(waitForTitle("en"));
  play(true);  // another player, as a guest on the same device
  // With the connection back, a late answer for the first player could still arrive. The guest
  // must not get those awards.
  connection = {};
  runFrames(200);
  EXPECT_TRUE(InviteCodeManager::awards().empty());
  scenes::exitGameView();
  ASSERT_TRUE(waitForTitle("en"));
  const std::deque<Connection::State> failures[] = {{}, {Cut}, {RepliesLost}, {Whole, RepliesLost, RepliesLost}};
  int gifts = 0;
  for (const auto& next : failures) {
    play();
    runFrames(20);
    auto awards = InviteCodeManager::awards();
    ASSERT_FALSE(awards.empty());
    EXPECT_TRUE(profile::Statistics::hasFriendInvited(std::stoi(awards.back().id)));
    FormGainInviteGift::show();
    runFrames(100);
    base::Ref<FormGainInviteGift> form(FormGainInviteGift::getExistInstance());
    tap(*Forms::find(form.get(), "BtnCheckAll_Zi"));
    InviteCodeManager::getInviteAndRegisterAwardInfos();
    runFrames(20);
    EXPECT_TRUE(Forms::find(form.get(), "IconTick")) << "a reload of the same list must keep the ticks";
    form->dispose();
    // The failures are set only after the list has loaded, so they hit the requests that take the
    // award.
    connection.next = next;
    // Takes the same award twice. The first attempt must succeed in spite of the failures, and the
    // second must give nothing, even if the reply to the first was lost.
    for (int times : {1, 2}) {
      InviteCodeManager::takeAwards({awards[0]}, [&](bool given) { EXPECT_EQ(given, times == 1); });
      runFrames(400);
    }
    EXPECT_EQ(Player::gifts(), gifts += InviteCodeManager::kGiftsPerAward);
    // Going back to the title and playing again makes the next round start from the saved profile
    // and a newly loaded list.
    scenes::exitGameView();
    ASSERT_TRUE(waitForTitle("en"));
  }
  play();
  runFrames(20);
  EXPECT_FALSE(InviteCodeManager::isInviteOrRegisterAwardExist());
  Value left = awaitReply([](auto answer) { Client::getInstance().getInviteAwardsInfo(answer); });
  EXPECT_EQ(left["invite_awards"].size(), 0u) << "the service must know that the awards were taken";
  EXPECT_EQ(awaitReply([&](auto answer) { carl->getInviteAwardsInfo(answer); })["invite_awards"].size(), 1u);
}

TEST_F(FriendsTest, FriendCanGiveOneGiftADay) {
  auto network = base::make<TestNetwork>();
  friendNetworks()[SNS_GOOGLE] = network;
  auto bert = registerPlayer("bert");
  login(LoginRequest::New);
  play();
  auto send = [&](GiftType type) {
    std::string text = GiftText::write({"Hello", giftData(type)}, core::Base64::encode);
    awaitReply([&](auto answer) {
      bert->sendMessage(0, "anna", Client::PROGRAM, *platform::writeJson(Value::record({{"data", text}})), answer);
    });
  };
  bool changed = false;
  // The inbox is a local object, so the callback keeps a copy that lives until the requests have
  // arrived.
  auto accept = [&] {
    GiftInbox inbox(SNS_GOOGLE);
    inbox.load([&, inbox](bool, const FriendsRequests& requests) {
      inbox.accept(requests, [&](bool any) { changed = any; });
    });
  };
  send(Gift);
  // The gift is taken, but its letter can't be deleted. The profile must remember the claim, or
  // the same letter would count again.
  network->canDelete = false;
  accept();
  runFrames(500);
  EXPECT_EQ(profile::Statistics::claims("gift 2").size(), 1u) << "it could be taken again tomorrow";
  network->canDelete = true;
  for (GiftType type : {Gift, Ask, Ask}) send(type);
  for (int times : {1, 2, 3}) {
    accept();
    runFrames(500);
    // The count stays at 1 from the first letter on. The second gift comes from the same friend on
    // the same day.
    EXPECT_EQ(Player::gifts(), 1) << times;
    EXPECT_EQ(changed, times < 3);  // only the second gift is left, which has to wait until tomorrow
  }
  // If a gift was taken but couldn't be deleted, it is deleted before the others are loaded. Some networks show only
  // one gift from each friend.
  profile::Statistics::noteClaim("gift 2 99");
  // From here on, the first recorded path shows what the inbox asks for first.
  requestedPaths.clear();
  accept();
  runFrames(500);
  EXPECT_TRUE(requestedPaths.starts_with("/message/delete/ ")) << requestedPaths;
  Value answers =
      awaitReply([&](auto answer) { bert->receiveMessage(Client::PROGRAM, 0, 100, answer); })["messages_list"];
  ASSERT_EQ(answers.size(), 2u);  // one gift for each of the two requests
  EXPECT_NE(answers.at(0).at(2).text().find("eyJ0eXBlIjoxfQ=="), std::string::npos);
  connection.state = Connection::Cut;
  FormGifts::getInstance({.network = SNS_GOOGLE, .page = 1});
  runFrames(1000);
  // The field "empty" must tell a failed load from an empty list. If it is missing, the comparison
  // fails without using a null pointer.
  auto* emptyText = dynamic_cast<platform::TextField*>(Forms::find(FormGifts::getExistInstance(), "empty"));
  EXPECT_EQ(emptyText ? emptyText->text() : "", texts::Text::TEXT_ONLINE_USER_GIFT_LOAD_FAILED);
  FormGifts::getExistInstance()->dispose();
  friendNetworks().clear();
}

TEST_F(FriendsTest, FirstSwipeLeadsToFriendsGifts) {
  friendNetworks()[SNS_GOOGLE] = base::make<TestNetwork>();
  login(LoginRequest::New);
  FormGifts::getInstance({.network = SNS_GOOGLE});
  runFrames(100);
  connection.state = Connection::Cut;  // so that loading takes some time
  auto touch = [&](platform::Finger change, double x) {
    platform::App::touch(0, change, {x, 140});
    runFrames();
  };
  touch(platform::Finger::Down, 180);
  // The finger moves in steps of 2 from 180 to 82 with frames in between, and lifts at 80, so the
  // form sees a slow drag of 100 to the left.
  for (double x = 180; x > 80; x -= 2) touch(platform::Finger::Move, x);
  touch(platform::Finger::Up, 80);
  runFrames(1000);
  for (const char* shown : {"arrowLeft", "empty"})  // the second page, and its list, which has been loaded
    EXPECT_TRUE(Forms::find(FormGifts::getExistInstance(), shown)) << shown;
  FormGifts::getExistInstance()->dispose();
  friendNetworks().clear();
}

// A sender could learn the player's IP address if the game loaded a picture from an address in the letter.
TEST_F(FriendsTest, PicturesOfFriendsComeOnlyFromTheNetwork) {
  Server server;
  auto service = std::exchange(config::ConfigDynamic::GAME_SERVICE_URL, server.url);
  auto network = base::make<TestNetwork>();
  network->people = {{"bert", "Bert", ""}, {"carl", "Carl", ""}};
  friendNetworks()[SNS_GOOGLE] = network;
  auto bert = registerPlayer("bert");
  login(LoginRequest::New);
  play();
  // Of the three letters only the first is a usable gift. The second has 10000 spaces too many,
  // and the third isn't in the format that `GiftText` writes. All of them name a picture on the
  // test's server, which would notice a request for "/spy".
  std::string gift = GiftText::write({"Hello", giftData(Gift)}, core::Base64::encode),
              tooLong = GiftText::write({"Hello", giftData(Gift) + std::string(10000, ' ')}, core::Base64::encode);
  for (const std::string& text : {gift, tooLong, std::string("what no game can read")}) {
    Value letter = Value::record({{"data", text}, {"from_photo", server.url + "/spy"}});
    awaitReply(
        [&](auto answer) { bert->sendMessage(0, "anna", Client::PROGRAM, *platform::writeJson(letter), answer); });
  }
  // Opens the gifts of friends and returns the first picture requests that reach the server, or ""
  // if none comes within 200 rounds. Without `requests`, the form has to load the letters by
  // itself.
  auto requestedPictures = [&](std::optional<FriendsRequests> requests) {
    FormGifts::getInstance({.network = SNS_GOOGLE, .page = 1, .requests = std::move(requests)});
    std::string lines;
    for (int i = 0; i < 200 && lines.empty(); ++i) {
      runFrames();
      for (const std::string& connection : server.takeRequests()) lines += connection;
    }
    FormGifts::getExistInstance()->dispose();
    return lines;
  };
  EXPECT_EQ(requestedPictures({}), "");
  // Now the network itself names a picture for Bert, and that address is used instead of the one
  // in his letter.
  network->people[0].photo = server.url + "/bert";
  EXPECT_EQ(requestedPictures({}), "GET /bert|");
  // Some networks send the picture's address only with the request.
  EXPECT_EQ(requestedPictures({{{"1", giftData(Gift), {"carl", "Carl", server.url + "/carl"}}}}), "GET /carl|");
  // Nobody has accepted the good gift, so it is still there, while the other two letters have been
  // removed.
  EXPECT_EQ(
      awaitReply(
          [&](auto answer) { Client::getInstance().receiveMessage(Client::PROGRAM, 0, 9, answer); })["messages_list"]
          .size(),
      1u);
  friendNetworks().clear();
  config::ConfigDynamic::GAME_SERVICE_URL = service;
}
