/*
 * Plays a social network whose state is kept in memory. A request comes in through ask(), which
 * finds its path in kPlaces and calls the method listed there; settings() turns the same table
 * into the addresses that the game needs. To sign in, authorize, signIn, chosen and token follow
 * each other: chosen stores a code in tokens_, and token trades it for an access token that tells
 * later requests who asks. To write to friends, pick shows a form, picked stores its content in
 * cache_, and cache hands it out. Inside, a person is an index into names_.
 */
#include "service/SmallNetwork.h"

#include <fmt/format.h>

#include <fstream>

#include "platform/data/Json.h"
#include "platform/data/Picture.h"
#include "platform/data/Text.h"

namespace service {

using base::Value;
using Reply = SmallNetwork::Reply;
using online::field;

namespace {

// The ID of a person is this number plus the index in names_, so the third name has 1003. Links
// and form fields carry the bare index instead.
constexpr int kFirstId = 1001;

Reply json(const Value& value) { return {*platform::writeJson(value)}; }

// Escapes what could end a text or an attribute in double quotes: "a<b" becomes "a&lt;b".
// Apostrophes stay, so attributes with such a value need double quotes.
std::string plain(std::string_view text) {  // in a page
  std::string safe;
  for (char c : text) safe += c == '<' ? "&lt;" : c == '&' ? "&amp;" : c == '"' ? "&quot;" : std::string(1, c);
  return safe;
}

// Inserts content as it is, since it contains tags, so callers must pass names and form values
// through plain() first. In kPage, doubled braces become single ones, because fmt takes a single
// brace for a placeholder.
Reply page(const std::string& title, const std::string& content) {
  constexpr const char* kPage =
      "<!doctype html><meta charset=utf-8><meta name=viewport content='width=device-width'><title>{0}</title><style>"
      "body{{background:#fff6e3;color:#4a1f42;font:18px sans-serif;max-width:30em;margin:2em auto;padding:0 1em}}"
      "a,label{{display:block;padding:.5em 1em;margin:.3em 0;border-radius:.6em;background:#fff;color:inherit;"
      "text-decoration:none}}img{{width:1.6em;vertical-align:middle;margin-right:.6em;border-radius:50%}}"
      "textarea{{width:100%;height:5em}}</style><h1>{0}</h1>{1}";
  return {fmt::format(kPage, title, content), "text/html; charset=utf-8"};
}

std::string hidden(const char* name, const std::string& value) {
  return fmt::format("<input type=hidden name={} value=\"{}\">", name, plain(value));
}

}  // namespace

SmallNetwork::SmallNetwork(const std::filesystem::path& people, const std::string& here, std::string game)
    : here_(here + std::string(kPath)), game_(std::move(game)) {
  // If the file can't be opened, the loop ends at once and there are no people. Empty lines don't
  // count, but a new name in the middle shifts the IDs of all names after it.
  std::ifstream file(people);
  for (std::string name; std::getline(file, name);)
    if (!name.empty()) names_.push_back(name);
}

// A path below kPath, the method that answers it, and the settings that get its address.
struct SmallNetwork::Place {
  std::string_view path;
  Reply (SmallNetwork::*answer)(const Fields& query);
  std::vector<const char*> settings = {};
};
// The first entry has no method. It only gives the bare address to its settings, and ask() skips
// it.
const std::vector<SmallNetwork::Place> SmallNetwork::kPlaces = {
    {"",
     nullptr,
     {"GOOGLE_API_HOST", "GOOGLE_WEB_HOST", "GOOGLE_ACCOUNTS_HOST", "GOOGLE_INTENT_SEND_APP_REQUEST_HOST"}},
    {"/authorize", &SmallNetwork::authorize, {"GOOGLE_AOUTH_GET_AUTHORIZE_URL"}},
    {"/sign-in", &SmallNetwork::signIn},
    {"/chosen", &SmallNetwork::chosen},
    {"/token", &SmallNetwork::token, {"GOOGLE_AOUTH_VERIFY_TOKEN"}},
    {"/clear", &SmallNetwork::clear, {"GOOGLE_AOUTH_CLEAR_TOKEN"}},
    {"/plus/v1/people/me", &SmallNetwork::me},
    {"/plus/v1/people/me/people/visible", &SmallNetwork::people},
    {"/face", &SmallNetwork::face},
    {"/pick", &SmallNetwork::pick, {"GOOGLE_INTENT_SEND_APP_REQUEST_URL"}},
    {"/picked", &SmallNetwork::picked},
    {"/cache", &SmallNetwork::cache, {"GOOGLE_PROXY_QUERY_CACHE_URL"}}};

std::optional<Reply> SmallNetwork::ask(std::string_view path, const Fields& query) {
  // The prefix is optional: "/network/token" and "/token" reach the same method.
  if (path.starts_with(kPath)) path.remove_prefix(kPath.size());
  for (const Place& place : kPlaces)
    if (place.answer && place.path == path) return (this->*place.answer)(query);
  return std::nullopt;
}

online::Fields SmallNetwork::settings() const {
  Fields all{
      {"GOOGLE_AUTHORIZE_CALLBACK_URL", game_ + "/signed-in"},
      {"GOOGLE_APP_REQUEST_WINDOW_REDIRECT_URL", game_ + "/picked"}};
  for (const Place& place : kPlaces)
    for (const char* setting : place.settings) all.emplace_back(setting, here_ + std::string(place.path));
  return all;
}

std::string SmallNetwork::whose() const { return here_ + "/plus/v1/people/me"; }

// --- signing in ---

Reply SmallNetwork::authorize(const Fields&) { return json(Value::record({{"authorize_url", here_ + "/sign-in"}})); }

Reply SmallNetwork::signIn(const Fields& query) {
  std::string links, state = platform::formEncode(field(query, "state"));
  for (std::size_t i = 0; i < names_.size(); ++i)
    links += fmt::format(
        "<a href='{0}/chosen?id={1}&state={2}'><img src='{0}/face?id={1}'>{3}</a>", here_, i, state, plain(names_[i]));
  return page("Who are you?", links);
}

Reply SmallNetwork::chosen(const Fields& query) {
  std::string code = online::uniqueNumber();
  tokens_[code] = std::size_t(Value(field(query, "id")).integer());
  return {
      .next = fmt::format("{}/signed-in?code={}&state={}", game_, code, platform::formEncode(field(query, "state")))};
}

Reply SmallNetwork::token(const Fields& query) {
  // Removes the code while reading it, so a second try with the same code gets an empty record.
  auto code = tokens_.extract(field(query, "code"));  // it holds once
  if (!code) return json(Value::record());
  std::string token = online::uniqueNumber();
  tokens_[token] = code.mapped();
  return json(Value::record({{"access_token", token}, {"params", Value::record({{"expires_in", 3600}})}}));
}
Reply SmallNetwork::clear(const Fields&) { return json(Value::record()); }

// --- people ---

std::size_t SmallNetwork::whoAsks(const Fields& query) const {
  // An unknown token gives names_.size(), which equals no index. So me() returns an empty record,
  // while people() and pick() leave nobody out.
  auto found = tokens_.find(field(query, "access_token"));
  return found == tokens_.end() ? names_.size() : found->second;
}

// The index must be below names_.size(), since it isn't checked here.
Value SmallNetwork::person(std::size_t index) const {
  return Value::record(
      {{"id", std::to_string(kFirstId + index)},
       {"displayName", names_[index]},
       {"image", Value::record({{"url", fmt::format("{}/face?id={}", here_, index)}})}});
}

Reply SmallNetwork::me(const Fields& query) {
  std::size_t index = whoAsks(query);
  return json(index < names_.size() ? person(index) : Value::record());
}

// If the second of three people asks, the items are those with the IDs 1001 and 1003, and
// totalItems is 2.
Reply SmallNetwork::people(const Fields& query) {
  Value others = Value::list();
  for (std::size_t i = 0; i < names_.size(); ++i)
    if (i != whoAsks(query)) others.push(person(i));
  return json(Value::record({{"totalItems", others.size()}, {"items", others}}));
}

// Two eyes in one of four colours.
Reply SmallNetwork::face(const Fields& query) {
  constexpr std::uint32_t kInk = 0xFF4A1F42, kSkins[] = {0xFFFFCB45, 0xFF7CC8F0, 0xFFF59BB0, 0xFF9ADB7F};
  constexpr int kSize = 56;
  // The last two bits choose the colour, so each number gives a valid index: 5 has the same colour
  // as 1.
  platform::Picture picture(kSize, kSize, kSkins[Value(field(query, "id")).integer() & 3]);
  for (int x : {16, 34})
    for (int i = 0; i < 6 * 12; ++i) picture.pixels[std::size_t((20 + i / 6) * kSize + x + i % 6)] = kInk;
  return {std::string(base::asText(platform::encodePng(picture))), "image/png"};
}

// A browser sends only the boxes that are ticked, as friend0, friend1 and so on. picked() looks
// for exactly these names.
Reply SmallNetwork::pick(const Fields& query) {
  std::string rows;
  for (std::size_t i = 0; i < names_.size(); ++i)
    if (i != whoAsks(query))
      rows += fmt::format("<label><input type=checkbox name=friend{0} value=1> {1}</label>", i, plain(names_[i]));
  return page(
      "Write to your friends",
      fmt::format(
          "<form action='{}/picked'>{}<textarea name=content>{}</textarea>{}<p><button>Send</button></form>", here_,
          hidden("state", field(query, "state")), plain(field(query, "content")), rows));
}

Reply SmallNetwork::picked(const Fields& query) {
  Value friends = Value::list();
  for (std::size_t i = 0; i < names_.size(); ++i)
    if (!field(query, "friend" + std::to_string(i)).empty())
      friends.push(Value::list({std::to_string(kFirstId + i), names_[i]}));
  std::string key = online::uniqueNumber();
  // The friends are stored as JSON text within the record, so its reader has to parse that field
  // separately.
  cache_[key] = Value::record({{"content", field(query, "content")}, {"friends_name", *platform::writeJson(friends)}});
  return {
      .next = fmt::format("{}/picked?cache_key={}&state={}", game_, key, platform::formEncode(field(query, "state")))};
}

Reply SmallNetwork::cache(const Fields& query) {
  // A key works once, too: the entry leaves cache_ here.
  auto kept = cache_.extract(field(query, "cache_key"));
  return json(
      kept ? Value::record({{"result", "SUCCESS"}, {"cache_value", kept.mapped()}})
           : Value::record({{"result", "unknown key"}}));
}

}  // namespace service
