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
#include "game/social/Networks.h"
#include "platform/data/Json.h"
#include "platform/display/TextField.h"
#include "rules/profile/Statistics.h"

using namespace social;
using base::Value;

namespace {

// A network whose users send each other letters through their accounts of the game service.
struct Circle : FriendLetters {
  Circle() : FriendLetters(SNS_GOOGLE) {}
  bool isLoggedIn() const override { return true; }
  void login(Done) override {}
  void logout(Done) override {}
  Events events() const override { return {core::Event<>("in"), core::Event<>("out")}; }
  void showRequestToFriendsForGift() override {}
  void getFriendsList(std::function<void(const People* friends)> answer) override { answer(&people); }
  People people;
};

struct FriendForms : Forms {};

}  // namespace

TEST_F(FriendForms, EndAtAnyMoment) {
  install();
  friends()[SNS_GOOGLE] = base::make<Circle>();
  online::Client::gameTransport() = [](auto&, auto&, auto answered) { answered({}); };
  int told = 0, closed = 0;
  auto gifts = [&](int network) {
    return [&, network] {
      ++told;
      FormGifts::getInstance({.network = network, .closed = [&] { ++closed; }});
    };
  };
  auto end = [] {
    FormGifts::getExistInstance()->dispose();
    online::Client::destroy();
  };
  endAtAnyMoment({
      {"gifts", gifts(FormGifts::SNS_GIFT), end},
      {"friends' gifts", gifts(SNS_GOOGLE), end},
      {"invitations", [] { FormGainInviteGift::show(); }, [] { FormGainInviteGift::getExistInstance()->dispose(); }},
      {"invite code", [] { FormInviteDescription::show(); },
       [] { FormInviteDescription::getExistInstance()->dispose(); }},
  });
  EXPECT_EQ(closed, told);
  friends().clear();
  core::gameEnds().send();
}

TEST_F(FriendForms, NamesCanBeRead) {
  install();
  platform::Font::unregisterAll();
  struct Case {
    const char *nickname, *account, *shown;
  };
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

// Other players choose the addresses of their pictures, so the game only loads small images from safe addresses.
TEST_F(FriendForms, PicturesAreFetchedOnceAndStaySmall) {
  using config::ConfigDynamic;
  Server server;
  int asked = 0;
  auto file = [&](int width) {
    return [&asked, width](const std::string&) {
      ++asked;
      return std::string(base::asText(encodePng(platform::Picture(width, 2, 0xFF00FF00))));
    };
  };
  server.put("/small", file(3));
  server.put("/large", file(1025));
  server.put("/text", "no picture");
  put("own.png", file(3)(""));
  asked = 0;
  auto service = std::exchange(ConfigDynamic::GAME_SERVICE_URL, server.url);
  std::vector<base::Ref<HeadPicture>> heads;
  auto show = [&](const std::string& address) {
    heads.push_back(base::make<HeadPicture>(address, 66));
    heads.back()->load();
    for (int i = 0; i < 300 && heads.back()->numChildren() > 1; ++i) run(20);  // until the busy sign is gone
    return bool(static_cast<media::Bitmap*>(heads.back()->childAt(0))->bitmapData());
  };
  EXPECT_TRUE(show(server.url + "/small"));
  EXPECT_TRUE(show(server.url + "/small"));
  EXPECT_EQ(asked, 1);
  for (const char* path : {"/large", "/text", "/missing"}) EXPECT_FALSE(show(server.url + path)) << path;
  for (const char* address : {"own.png", "file:///etc/passwd", "https://", ""}) EXPECT_FALSE(show(address)) << address;
  ConfigDynamic::GAME_SERVICE_URL = "https://velbrook.example";  // then local addresses are refused
  server.asked();
  EXPECT_FALSE(show(server.url + "/again"));
  EXPECT_TRUE(server.asked().empty());
  heads.clear();
  ConfigDynamic::GAME_SERVICE_URL = service;
}

namespace {

struct FriendsTest : OnlineGame {
  base::Ref<Client> signedUp(const std::string& name, const std::string& inviteCode = "") {
    auto made = base::make<Client>(Client::gameTransport());
    made->registerAccount(name, "secret", "", "", inviteCode, {});
    for (int i = 0; i < 100 && !made->isLogin(); ++i) turn();
    EXPECT_TRUE(made->isLogin());
    return made;
  }
  Value heard(const std::function<void(Client::Callback)>& ask) {
    Value heard;
    ask({{}, [&](int, const Value& reply) { heard = reply; }});
    for (int i = 0; i < 100 && !heard; ++i) turn();
    return heard;
  }
};

}  // namespace

TEST_F(FriendsTest, BothSidesOfAnInvitationAreThankedOnce) {
  using enum Connection::State;
  auto carl = signedUp("carl");
  std::string code = heard([&](auto answer) { carl->getAccountInfo(answer); })["account_info"]["invite_code"].text();
  EXPECT_EQ(login(LoginRequest::New, code), 1);
  std::string own = InviteCodeManager::inviteCode();
  for (const char* name : {"dora", "emil", "fred"}) signedUp(name, own);
  connection = {Cut};
  play();  // and leaves before the service has answered
  scenes::exitGameView();
  ASSERT_TRUE(titleIn("en"));
  play(true);  // another player, as a guest on the same device
  connection = {};
  turn(200);
  EXPECT_TRUE(InviteCodeManager::awards().empty());
  scenes::exitGameView();
  ASSERT_TRUE(titleIn("en"));
  const std::deque<Connection::State> lines[] = {{}, {Cut}, {Deaf}, {Whole, Deaf, Deaf}};
  int gifts = 0;
  for (const auto& next : lines) {
    play();
    turn(20);
    auto awards = InviteCodeManager::awards();
    ASSERT_FALSE(awards.empty());
    FormGainInviteGift::show();
    turn(100);
    base::Ref<FormGainInviteGift> form(FormGainInviteGift::getExistInstance());
    tap(*Forms::find(form.get(), "BtnCheckAll_Zi"));
    InviteCodeManager::getInviteAndRegisterAwardInfos();
    turn(20);
    EXPECT_TRUE(Forms::find(form.get(), "IconTick")) << "a reload of the same list must keep the ticks";
    form->dispose();
    connection.next = next;
    for (int times : {1, 2}) {
      InviteCodeManager::gain({awards[0]}, [&](bool given) { EXPECT_EQ(given, times == 1); });
      turn(400);
    }
    EXPECT_EQ(Player::gifts(), gifts += InviteCodeManager::kGifts);
    scenes::exitGameView();
    ASSERT_TRUE(titleIn("en"));
  }
  play();
  turn(20);
  EXPECT_FALSE(InviteCodeManager::isInviteOrRegisterAwardExist());
  EXPECT_EQ(heard([&](auto answer) { carl->getInviteAwardsInfo(answer); })["invite_awards"].size(), 1u);
}

TEST_F(FriendsTest, AFriendGivesOneGiftADayAndIsAnswered) {
  friends()[SNS_GOOGLE] = base::make<Circle>();
  auto bert = signedUp("bert");
  login(LoginRequest::New);
  play();
  auto send = [&](GiftType type) {
    std::string text = GiftText::write({"Hello", giftData(type)}, core::Base64::encode);
    heard([&](auto answer) {
      bert->sendMessage(0, "anna", Client::PROGRAM, *platform::writeJson(Value::record({{"data", text}})), answer);
    });
  };
  bool changed = false;
  auto accept = [&] {
    GiftPost post(SNS_GOOGLE);
    post.load(
        [&, post](bool, const FriendsRequests& requests) { post.accept(requests, [&](bool any) { changed = any; }); });
  };
  for (GiftType type : {Gift, Gift, Ask, Ask}) send(type);
  for (int times : {1, 2, 3}) {
    accept();
    turn(500);
    EXPECT_EQ(Player::gifts(), 1) << times;
    EXPECT_EQ(changed, times < 3);  // only the second gift is left, which has to wait until tomorrow
  }
  // If a gift was taken but couldn't be deleted, it is deleted before the others are loaded. Some networks show only
  // one gift from each friend.
  profile::Statistics::noteClaim("gift 2 99");
  asked.clear();
  accept();
  turn(500);
  EXPECT_TRUE(asked.starts_with("/message/delete/ ")) << asked;
  Value answers = heard([&](auto answer) { bert->receiveMessage(Client::PROGRAM, 0, 100, answer); })["messages_list"];
  ASSERT_EQ(answers.size(), 2u);  // one gift for each of the two requests
  EXPECT_NE(answers.at(0).at(2).text().find("eyJ0eXBlIjoxfQ=="), std::string::npos);
  connection.state = Connection::Cut;
  FormGifts::getInstance({.network = SNS_GOOGLE, .page = 1});
  turn(1000);
  auto* words = dynamic_cast<platform::TextField*>(Forms::find(FormGifts::getExistInstance(), "empty"));
  EXPECT_EQ(words ? words->text() : "", texts::Text::TEXT_ONLINE_USER_GIFT_LOAD_FAILED);
  FormGifts::getExistInstance()->dispose();
  friends().clear();
}

// A sender could learn the player's IP address if the game loaded a picture from an address in the letter.
TEST_F(FriendsTest, PicturesOfFriendsComeFromTheNetwork) {
  Server server;
  auto service = std::exchange(config::ConfigDynamic::GAME_SERVICE_URL, server.url);
  auto circle = base::make<Circle>();
  circle->people = {{"bert", "Bert", ""}, {"carl", "Carl", ""}};
  friends()[SNS_GOOGLE] = circle;
  auto bert = signedUp("bert");
  login(LoginRequest::New);
  play();
  std::string gift = GiftText::write({"Hello", giftData(Gift)}, core::Base64::encode),
              book = GiftText::write({"Hello", giftData(Gift) + std::string(10000, ' ')}, core::Base64::encode);
  for (const std::string& text : {gift, book, std::string("what no game can read")}) {
    Value letter = Value::record({{"data", text}, {"from_photo", server.url + "/spy"}});
    heard([&](auto answer) { bert->sendMessage(0, "anna", Client::PROGRAM, *platform::writeJson(letter), answer); });
  }
  auto asked = [&](std::optional<FriendsRequests> requests) {
    FormGifts::getInstance({.network = SNS_GOOGLE, .page = 1, .requests = std::move(requests)});
    std::string lines;
    for (int i = 0; i < 200 && lines.empty(); ++i) {
      turn();
      for (const std::string& connection : server.asked()) lines += connection;
    }
    FormGifts::getExistInstance()->dispose();
    return lines;
  };
  EXPECT_EQ(asked({}), "");
  circle->people[0].photo = server.url + "/bert";
  EXPECT_EQ(asked({}), "GET /bert|");
  // Some networks send the picture's address only with the request.
  EXPECT_EQ(asked({{{"1", giftData(Gift), {"carl", "Carl", server.url + "/carl"}}}}), "GET /carl|");
  EXPECT_EQ(
      heard([&](auto answer) { Client::getInstance().receiveMessage(Client::PROGRAM, 0, 9, answer); })["messages_list"]
          .size(),
      1u);
  friends().clear();
  config::ConfigDynamic::GAME_SERVICE_URL = service;
}
