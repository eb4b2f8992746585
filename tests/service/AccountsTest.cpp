#include "service/Online.h"

using namespace online;
using base::Value;

struct AccountsTest : Online {
  Heard login(const base::Ref<Client>& player, const char* name, const char* password) {
    return hear([&](auto answer) { player->login(name, password, answer); });
  }
};

TEST_F(AccountsTest, AProfileComesBackOnAnotherDevice) {
  auto phone = signedUp("anna"), tablet = player();
  EXPECT_EQ(ask(phone, kSaveData, {0, "120"}).code, 1);
  EXPECT_EQ(ask(phone, kSaveDataList, {R"({"1":"30","3":"{\"7\":5}"})"}).reply["success_list"].size(), 2u);
  restart();
  Heard heard = login(tablet, "Anna", "secret");
  EXPECT_EQ(heard.reply["account_info"]["username"].text(), "anna");
  EXPECT_EQ(heard.reply["game_info"]["login_total"].integer(), 2);
  Value expected = Value::list({Value::list({0, "120"}), Value::list({3, R"({"7":5})"})});
  EXPECT_EQ(ask(tablet, kLoadData, {"0,3,4"}).reply["data_list"], expected);
  // The older session has ended and overwrites nothing.
  EXPECT_EQ(ask(phone, kSaveData, {0, "5"}).code, Client::REQUEST_RESULT_TOKEN_ERROR);
  EXPECT_EQ(ask(tablet, kLoadData, {"0"}).reply["data_list"].at(0).at(1).text(), "120");
}
