/*
 * Answers the web requests for logins, friend lists and messages from data in memory. `ask` looks
 * up the path in `kRoutes` and calls the method given there; `settings` builds the game's
 * addresses from the same table. A login starts in `signIn`, which sends the browser back to the
 * game with a code, and `token` exchanges that code for an access token. Inside, a person is an
 * index in `names_`; outside, an ID or a name. Tokens, picked friends and letters are lost when
 * the object is destroyed.
 */
#include "service/FakeNetwork.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>

#include "platform/data/Json.h"
#include "platform/data/Picture.h"
#include "platform/data/Text.h"

namespace service {

using base::Value;
using Reply = FakeNetwork::Reply;
using online::field;

namespace {

// A person's ID is this plus the index in `names_`, so the third name has the ID 1003.
// `findPerson` does the reverse.
constexpr int kFirstId = 1001;

Reply json(const Value& value) { return {*platform::writeJson(value)}; }

// A single quote stays as it is, so an attribute that holds the result must be in double quotes,
// as in `page`.
std::string escapeHtml(std::string_view text) {
  std::string safe;
  for (char c : text) safe += c == '<' ? "&lt;" : c == '&' ? "&amp;" : c == '"' ? "&quot;" : std::string(1, c);
  return safe;
}

// Makes a page with a form. The form sends the same query to the same address again, together with the user's choice.
Reply page(const std::string& title, std::string content, const online::Fields& query) {
  // `{0}` is the title, which appears twice, and `{1}` is the content of the form. Both go in as
  // they are, so callers must escape text that comes from a query. The braces of the styles are
  // doubled because `fmt` would take single ones for placeholders.
  constexpr const char* kPage =
      "<!doctype html><meta charset=utf-8><meta name=viewport content='width=device-width'><title>{0}</title><style>"
      "body{{background:#fff6e3;color:#4a1f42;font:18px sans-serif;max-width:30em;margin:2em auto;padding:0 1em}}"
      "button,label{{display:block;width:100%;box-sizing:border-box;padding:.5em 1em;margin:.3em 0;border:0;"
      "border-radius:.6em;background:#fff;color:inherit;font:inherit;text-align:left}}"
      "img{{width:1.6em;vertical-align:middle;margin-right:.6em;border-radius:50%}}"
      "textarea{{width:100%;height:5em}}</style><h1>{0}</h1><form>{1}</form>";
  // A form without a method replaces the whole query of its address, so without these hidden
  // fields the second request would lose the parameters of the first.
  for (auto& [name, value] : query)
    content += fmt::format("<input type=hidden name=\"{}\" value=\"{}\">", escapeHtml(name), escapeHtml(value));
  return {fmt::format(kPage, title, content), "text/html; charset=utf-8"};
}
// The button's name and value are sent with the form. So the second request contains `sent=1`, by
// which `isSent` tells it from the first.
constexpr const char* kSend = "<button name=sent value=1>Send</button>";
bool isSent(const online::Fields& query) { return !field(query, "sent").empty(); }

}  // namespace

// The order of the lines decides the IDs, so a name inserted in the middle of the file changes the
// IDs of all people after it. Empty lines don't count. A file that can't be opened gives no names
// and so ends in the same exception as an empty one.
FakeNetwork::FakeNetwork(const std::filesystem::path& people, const std::string& networkAddress, std::string game)
    : ownAddress_(networkAddress + std::string(kPath)), gameAddress_(std::move(game)) {
  std::ifstream file(people);
  for (std::string name; std::getline(file, name);)
    if (!name.empty()) names_.push_back(name);
  if (names_.empty()) throw std::invalid_argument("there are no names in " + people.string());
}

// One address of the network. `settings` are the game's settings that must contain this address.
struct FakeNetwork::Route {
  // Follows `kPath`, which isn't part of it.
  std::string_view path;
  // Null if the address is there only for its settings; `ask` skips such a route.
  Reply (FakeNetwork::*answer)(const Fields& query);
  std::vector<const char*> settings = {};
};
// Several paths can lead to the same method, because the networks have different addresses for the
// same task. The first two routes only supply the start of addresses that the game completes
// itself.
const std::vector<FakeNetwork::Route> FakeNetwork::kRoutes = {
    {"",
     nullptr,
     {"GOOGLE_API_HOST", "GOOGLE_WEB_HOST", "GOOGLE_ACCOUNTS_HOST", "GOOGLE_INTENT_SEND_APP_REQUEST_HOST",
      "FACEBOOK_GRAPH_HOST", "FACEBOOK_WEB_HOST", "TWITTER_API_HOST", "TWITTER_WEB_HOST",
      "TWITTER_INTENT_SEND_DIRECT_MESSAGE_HOST"}},
    {"/", nullptr, {"FACEBOOK_PROXY_URL", "TWITTER_PROXY_URL"}},
    {"/authorize", &FakeNetwork::authorize, {"GOOGLE_AOUTH_GET_AUTHORIZE_URL"}},
    {"/request_token", &FakeNetwork::requestToken},
    {"/sign-in", &FakeNetwork::signIn},
    {"/dialog/oauth", &FakeNetwork::signIn},
    {"/oauth/authorize", &FakeNetwork::signIn},
    {"/access_token", &FakeNetwork::token, {"GOOGLE_AOUTH_VERIFY_TOKEN"}},
    {"/clear", &FakeNetwork::clear, {"GOOGLE_AOUTH_CLEAR_TOKEN"}},
    {"/me", &FakeNetwork::me},
    {"/plus/v1/people/me", &FakeNetwork::me},
    {"/fql", &FakeNetwork::people},
    {"/plus/v1/people/me/people/visible", &FakeNetwork::people},
    {"/face", &FakeNetwork::face},
    {"/game",
     &FakeNetwork::game,
     {"DEFAULT_FACEBOOK_PAGES_URL", "DEFAULT_FACEBOOK_GAME_PAGES_URL", "DEFAULT_TWITTER_GAME_PAGES_URL",
      "DEFAULT_CHROME_GAME_PAGES_URL"}},
    {"/dialog/feed", &FakeNetwork::post},
    {"/intent/tweet", &FakeNetwork::post},
    {"/pick", &FakeNetwork::pick, {"GOOGLE_INTENT_SEND_APP_REQUEST_URL", "TWITTER_INTENT_SEND_DIRECT_MESSAGE_URL"}},
    {"/cache", &FakeNetwork::cache, {"GOOGLE_PROXY_QUERY_CACHE_URL", "TWITTER_PROXY_QUERY_CACHE_URL"}},
    {"/dialog/apprequests", &FakeNetwork::request},
    {"/get_app_request", &FakeNetwork::requests},
    {"/del_app_request", &FakeNetwork::deleteRequest},
    {"/do", &FakeNetwork::relay},
    {"/utc2snowflake", &FakeNetwork::idForTime}};

// The path may come with or without `kPath`: "/network/me" and "/me" both lead to `me`. What
// remains must equal the path of a route exactly. No result means that no route answers this path.
std::optional<Reply> FakeNetwork::ask(std::string_view path, const Fields& query) {
  if (path.starts_with(kPath)) path.remove_prefix(kPath.size());
  for (const Route& route : kRoutes)
    if (route.answer && route.path == path) return (this->*route.answer)(query);
  return std::nullopt;
}

online::Fields FakeNetwork::settings() const {
  Fields all{{"FACEBOOK_APP_ID", "small"}};
  // `signIn` and `pick` send the browser to these same paths, "/signed-in" and "/picked", so a
  // change here is needed there too.
  for (const char* setting : {"GOOGLE_AUTHORIZE_CALLBACK_URL", "TWITTER_AUTHORIZE_CALLBACK_URL", "FACEBOOK_APP_ORIGIN"})
    all.emplace_back(setting, gameAddress_ + "/signed-in");
  for (const char* setting : {"GOOGLE_APP_REQUEST_WINDOW_REDIRECT_URL", "TWITTER_DIRECT_MESSAGE_WINDOW_REDIRECT_URL"})
    all.emplace_back(setting, gameAddress_ + "/picked");
  // For example, `GOOGLE_AOUTH_VERIFY_TOKEN` becomes `ownAddress_` followed by "/access_token".
  for (const Route& route : kRoutes)
    for (const char* setting : route.settings) all.emplace_back(setting, ownAddress_ + std::string(route.path));
  return all;
}

// One address is enough for all three, because `person` uses the field names of each network.
Accounts::Networks FakeNetwork::accountNetworks() const {
  const Accounts::Network network{ownAddress_ + "/me"};
  return {{"_facebook", network}, {"_twitter", network}, {"_google", network}};
}

// --- login ---

Reply FakeNetwork::authorize(const Fields&) {
  return json(Value::record({{"authorize_url", ownAddress_ + "/sign-in"}}));
}

// The token isn't kept: `signIn` only passes it back to the game, and the person is found by the
// code instead.
Reply FakeNetwork::requestToken(const Fields&) {
  return json(Value::record(
      {{"oauth_token", online::randomId()}, {"oauth_token_secret", "-"}, {"oauth_callback_confirmed", true}}));
}

// Called twice for a login. Without an `id` it shows a button for each person; the chosen button
// sends the same query again, now with that person's index as `id`.
Reply FakeNetwork::signIn(const Fields& query) {
  std::string chosen = field(query, "id"), people;
  for (std::size_t i = 0; i < names_.size(); ++i)
    people += fmt::format(
        "<button name=id value={1}><img src='{0}/face?id={1}'>{2}</button>", ownAddress_, i, escapeHtml(names_[i]));
  if (chosen.empty()) return page("Who are you?", people, query);
  // Remembered because `request` gets its sender from here and not from an access token.
  browserUser_ = std::size_t(Value(chosen).integer());
  std::string code = online::randomId();
  tokens_[code] = browserUser_;
  // The code goes out under two names, `code` and `oauth_verifier`, so that the game finds it
  // whichever kind of login it uses. `state` and `oauth_token` return unchanged.
  return {
      .next = fmt::format(
          "{0}/signed-in?code={1}&oauth_verifier={1}&state={2}&oauth_token={3}", gameAddress_, code,
          platform::formEncode(field(query, "state")), platform::formEncode(field(query, "oauth_token")))};
}

Reply FakeNetwork::token(const Fields& query) {
  // The game should send one of the two fields. The other is then empty, so joining them gives the
  // code; if both were sent, the doubled text would match no code.
  auto code = tokens_.extract(field(query, "code") + field(query, "oauth_verifier"));  // a code is only valid once
  if (!code) return json(Value::record());
  std::string token = online::randomId();
  // Codes and access tokens share this map; from here on the person is found by the new token.
  tokens_[token] = code.mapped();
  return json(Value::record(
      {{"access_token", token},
       {"params", Value::record({{"expires_in", 3600}})},
       {"oauth_token", token},
       {"oauth_token_secret", "-"},
       {"user_id", std::to_string(kFirstId + code.mapped())}}));
}
Reply FakeNetwork::clear(const Fields&) { return json(Value::record()); }

// --- people ---

std::size_t FakeNetwork::findAsker(const Fields& query) const {
  // The index after the last person stands for nobody, so callers must compare it with
  // `names_.size()` before they use it with `names_`.
  auto found = tokens_.find(field(query, "access_token"));
  return found == tokens_.end() ? names_.size() : found->second;
}
// A name is tried first, then an ID: 1003 gives 1003 - 1001 = 2, the third person. An unknown ID
// gives an index outside `names_`, which is fine for comparing, as in `lettersTo`, but not for
// access.
std::size_t FakeNetwork::findPerson(const Value& idOrName) const {
  auto named = std::ranges::find(names_, idOrName.text());
  if (named != names_.end()) return std::size_t(named - names_.begin());
  return std::size_t(idOrName.integer() - kFirstId);
}

// Returns a person's data with the field names of all supported networks, so that the same reply works for each.
Value FakeNetwork::person(std::size_t index) const {
  // `index` isn't checked here, so callers must make sure that it is below `names_.size()`.
  const std::string &name = names_[index], id = std::to_string(kFirstId + index);
  std::string photo = fmt::format("{}/face?id={}", ownAddress_, index);
  Value picture = Value::record({{"url", photo}});
  return Value::record(
      {{"id", id},
       {"displayName", name},
       {"image", picture},
       {"name", name},
       {"picture", Value::record({{"data", picture}})},
       {"uid", id},
       {"pic_big", photo},
       {"screen_name", name},
       {"profile_image_url", photo}});
}

// An invalid token gets an empty record, so whoever checks the token finds no ID in it.
Reply FakeNetwork::me(const Fields& query) {
  std::size_t index = findAsker(query);
  return json(index < names_.size() ? person(index) : Value::record());
}

Reply FakeNetwork::people(const Fields& query) {
  Value others = Value::list(), ids = Value::list();
  for (std::size_t i = 0; i < names_.size(); ++i) {
    // With an invalid token this is never true, and the list contains everybody.
    if (i == findAsker(query)) continue;
    others.push(person(i));
    ids.push(kFirstId + int(i));
  }
  // `items` and `data` are the same list under the names that different networks use; `ids` has
  // the numbers alone.
  return json(Value::record({{"totalItems", others.size()}, {"items", others}, {"data", others}, {"ids", ids}}));
}

// A simple profile picture: two eyes on one of four colors.
Reply FakeNetwork::face(const Fields& query) {
  constexpr std::uint32_t kInk = 0xFF4A1F42, kSkins[] = {0xFFFFCB45, 0xFF7CC8F0, 0xFFF59BB0, 0xFF9ADB7F};
  constexpr int kSize = 56;
  // The lowest two bits choose the color, so any number is valid: person 5 gets 5 & 3 = 1, the
  // second color, like person 1.
  platform::Picture picture(kSize, kSize, kSkins[Value(field(query, "id")).integer() & 3]);
  // Each eye is 6 pixels wide and 12 high, and `i` runs through it row by row: `i` = 8 is the
  // pixel at column x + 2 in row 21. The eyes end at column 39, which leaves 16 free columns on
  // either side.
  for (int x : {16, 34})
    for (int i = 0; i < 6 * 12; ++i) picture.pixels[std::size_t((20 + i / 6) * kSize + x + i % 6)] = kInk;
  return {std::string(base::asText(platform::encodePng(picture))), "image/png"};
}

// --- posts and messages ---

Reply FakeNetwork::game(const Fields& query) {
  return page("Velbrook", "Here friends would find the game. Invite code: " + escapeHtml(field(query, "invite")), {});
}

// Sends the browser only to addresses that start with the game's own; with any other, or none, the
// player is asked to go back by hand. The field is added with `&`, so the address needs to have a
// query already.
Reply FakeNetwork::returnToGame(const Fields& query, const char* successField) const {
  std::string address = field(query, "redirect_uri");
  if (!address.starts_with(gameAddress_)) return page("Done!", "Go back to the game now.", {});
  return {.next = address + "&" + successField + "=" + online::randomId()};
}

// The post itself isn't kept. One network calls its text `caption`, another `text`, so joining
// them shows the one that is there.
Reply FakeNetwork::post(const Fields& query) {
  if (isSent(query)) return returnToGame(query, "post_id");
  return page("Post this?", escapeHtml(field(query, "caption") + field(query, "text")) + kSend, query);
}

// The boxes are named by index, not by ID: "friend0", "friend1" and so on. `picked` relies on
// these names.
std::string FakeNetwork::friendsToPick(std::size_t asker) const {
  std::string rows;
  for (std::size_t i = 0; i < names_.size(); ++i)
    if (i != asker)
      rows += fmt::format("<label><input type=checkbox name=friend{0} value=1> {1}</label>", i, escapeHtml(names_[i]));
  return rows;
}
// Browsers send only the boxes that are ticked. So a query with `friend0=1` and `friend2=1` gives
// 0 and 2.
std::vector<std::size_t> FakeNetwork::picked(const Fields& query) const {
  std::vector<std::size_t> all;
  for (std::size_t i = 0; i < names_.size(); ++i)
    if (!field(query, "friend" + std::to_string(i)).empty()) all.push_back(i);
  return all;
}

// The page on which the player writes a message and picks friends to send it to. For networks with followers, the
// result contains only the names of the friends; for others, it contains their IDs and names.
Reply FakeNetwork::pick(const Fields& query) {
  if (!isSent(query)) {
    std::string words = fmt::format("<textarea name=content>{}</textarea>", escapeHtml(field(query, "content")));
    return page("Write to your friends", words + friendsToPick(findAsker(query)) + kSend, query);
  }
  Value friends = Value::list();
  std::string names;
  for (std::size_t i : picked(query)) {
    friends.push(Value::list({std::to_string(kFirstId + i), names_[i]}));
    names += (names.empty() ? "" : ",") + names_[i];
  }
  // Followers give "Ann,Bob"; otherwise the text is JSON such as [["1001","Ann"],["1003","Bob"]].
  if (field(query, "list_type") != "followers") names = *platform::writeJson(friends);
  // Only this key travels through the browser. The game then gets the message and the friends from
  // `cache`.
  std::string key = online::randomId();
  cache_[key] = Value::record({{"content", field(query, "content")}, {"friends_name", names}});
  return {
      .next = fmt::format(
          "{}/picked?cache_key={}&state={}", gameAddress_, key, platform::formEncode(field(query, "state")))};
}

Reply FakeNetwork::cache(const Fields& query) {
  // Taking the entry out means that each key works once.
  auto kept = cache_.extract(field(query, "cache_key"));
  return json(
      kept ? Value::record({{"result", "SUCCESS"}, {"cache_value", kept.mapped()}})
           : Value::record({{"result", "unknown key"}}));
}

// The page that sends a request to friends. If the game hasn't chosen the friends, the player does.
Reply FakeNetwork::request(const Fields& query) {
  std::string to = field(query, "to"), words = escapeHtml(field(query, "message"));
  if (!isSent(query))
    return page(
        escapeHtml(field(query, "title")), words + (to.empty() ? friendsToPick(browserUser_) : "") + kSend, query);
  std::vector<std::size_t> friends;
  // "1002,1003" gives the indexes 1 and 2.
  for (std::string_view id : online::split(to, ',')) friends.push_back(findPerson(Value(id)));
  // Replaces whatever the loop above has made of the empty text.
  if (to.empty()) friends = picked(query);
  // Numbers start at 1 and aren't used again after a letter is deleted, so a higher number is
  // always a newer letter.
  for (std::size_t one : friends) letters_[++lastLetter_] = {browserUser_, one, field(query, "data")};
  return returnToGame(query, "request");
}

Value FakeNetwork::lettersTo(std::size_t person) const {
  Value all = Value::list();
  // The map is sorted by number, so going backwards gives the newest letter first.
  for (auto letter = letters_.rbegin(); letter != letters_.rend(); ++letter) {
    const auto& [number, content] = *letter;
    // `relay` also stores letters sent with an invalid token. Their sender is no person in
    // `names_`, so `person` can't describe them and they are left out.
    if (content.to != person || content.from >= names_.size()) continue;
    Value from = this->person(content.from);
    // Each letter has the fields of two networks: `id`, `from` and `data` for one, the rest for
    // the other.
    all.push(Value::record(
        {{"id", std::to_string(number)},
         {"from", from},
         {"data", content.text},
         {"id_str", std::to_string(number)},
         {"text", content.text},
         {"sender", from},
         {"sender_id_str", from["id"]},
         {"sender_screen_name", from["name"]}}));
  }
  return all;
}

Reply FakeNetwork::requests(const Fields& query) {
  return json(Value::record({{"data", lettersTo(findPerson(Value(field(query, "id"))))}}));
}
// Deleting a letter that doesn't exist changes nothing and gets the same reply.
Reply FakeNetwork::deleteRequest(const Fields& query) {
  letters_.erase(int(Value(field(query, "id")).integer()));
  return json(Value::record({{"deleted", true}}));
}

// The end of `resource_url` decides what happens, and `request_data` has the parameters as JSON.
// After a message is sent or deleted, the reply is the one from `me`, as for any resource not
// listed here.
Reply FakeNetwork::relay(const Fields& query) {
  const std::string& resource = field(query, "resource_url");
  Value data = platform::parseJson(field(query, "request_data")).value_or(Value());
  std::size_t asker = findAsker(query);
  if (resource.ends_with("/friends/ids.json")) return people(query);
  if (resource.ends_with("/direct_messages/new.json"))
    letters_[++lastLetter_] = {
        asker, findPerson(data[data.has("user_id") ? "user_id" : "screen_name"]), data["text"].text()};
  if (resource.ends_with("/direct_messages/destroy.json")) letters_.erase(int(data["id"].integer()));
  if (!resource.ends_with("/direct_messages.json")) return me(query);
  Value all = Value::list();
  // Only letters newer than `since_id` are returned. The IDs are texts, so they are compared as
  // numbers: 10 comes after 9.
  for (const Value& letter : lettersTo(asker).items())
    if (letter["id"].integer() > data["since_id"].integer()) all.push(letter);
  return json(all);
}
// Letter numbers start at 1, so with 0 as `since_id` no letter is too old.
Reply FakeNetwork::idForTime(const Fields&) { return {"0"}; }

}  // namespace service
