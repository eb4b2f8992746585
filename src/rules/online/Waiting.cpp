#include "rules/online/Waiting.h"

#include <algorithm>

#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "rules/online/Wire.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"

namespace online {

using base::Value;
using profile::FirstRecord, profile::Player, profile::PlayerInitData;

// Entries of the store, beside the records.
constexpr const char* kSignIns = "sign-ins";  // how many the service had counted at the last one here
constexpr const char* kWord = "word";
constexpr const char* kUploads = "uploads";  // the number of the last one that may have gone out
constexpr const char* kScores = "unsaved scores";
constexpr const char* kSeal = "seal";
constexpr const char* kDropped = "dropped";  // not under the seal

constexpr Waiting::Reason kReasons[] = {Waiting::MinorChange, Waiting::TakenBack, Waiting::Played};
static std::string unsaved(int key, Waiting::Reason reason) {
  const char* word = reason == Waiting::Played ? "" : reason == Waiting::TakenBack ? "taken back " : "by itself ";
  return std::string("unsaved ") + word + std::to_string(key);
}

Waiting::Waiting(const Value& signedIn)
    : owner_(signedIn["account_info"]["id"].text()),
      signIns_(signedIn["game_info"]["login_total"].integer()),
      since_(signedIn["game_info"]["login_since"].integer(signIns_)),
      lastUpload_(signedIn["game_info"]["login_upload"].integer()),
      words_(signedIn["game_info"]["login_words"]),
      store_(Player::accountStore(signedIn["account_info"]["username"].text(), true)) {}

void Waiting::recall(int lastUpload) {
  platform::Store::BatchWrite batch;
  for (const char* entry : {kSignIns, kWord, kUploads, kScores}) digest(entry);
  for (const FirstRecord& row : PlayerInitData::records())
    for (Reason reason : kReasons) digest(unsaved(row.key, reason));
  if (!isOurs()) {
    bool isForgotten = !word().empty() && !isOvertaken() && !isKnown();
    auto isLost = [this](const FirstRecord& row) { return reason(row.key) == Played; };
    if (isForgotten || std::ranges::any_of(PlayerInitData::records(), isLost)) store_->set(kDropped, true);
    for (const FirstRecord& row : PlayerInitData::records()) keep(row.key, "", None);
    keepScores({});
  }
  set(kSignIns, signIns_);
  noteUpload(lastUpload);
  keepWord(words_.at(1));
}

// Something has been uploaded since, from another device, or from here before an old copy was put back.
bool Waiting::isOvertaken() const {
  std::pair newest{
      store_->get(kSignIns).integer() + 1, store_->get(kUploads).integer(lastUpload_)};  // older games kept none
  return newest < std::pair{since_, lastUpload_};
}

// The service remembers the last sign-in here, and what it answered then. Otherwise the account is a new one, or an old
// copy of the service's data was put back.
bool Waiting::isKnown() const {
  bool isNewest = !words_ || words_.at(0).text() == word() || words_.at(1).text() == word();
  return store_->get(kSignIns).integer() < signIns_ && isNewest;
}

// Whether the records that wait on this device may still go up. The seal shows that the game has written them.
// Otherwise somebody has edited them.
bool Waiting::isOurs() const { return !isOvertaken() && isKnown() && store_->get(kSeal).text() == seal(); }

bool Waiting::hasDropped() const { return store_->get(kDropped).boolean(); }
void Waiting::dropIsTold() { store_->set(kDropped, {}); }

Waiting::Reason Waiting::reason(int key) const {
  auto found = std::ranges::find_if(kReasons, [=, this](Reason one) { return bool(store_->get(unsaved(key, one))); });
  return found == std::end(kReasons) ? None : *found;
}
const Value& Waiting::record(int key) const { return store_->get(unsaved(key, reason(key))); }
void Waiting::keep(int key, const std::string& text, Reason reason) {
  for (Reason one : kReasons) set(unsaved(key, one), one == reason ? Value(text) : Value());
}
const Value& Waiting::scores() const { return store_->get(kScores); }
void Waiting::keepScores(const Value& scores) { set(kScores, scores); }

std::string Waiting::word() const { return store_->get(kWord).text(); }
void Waiting::keepWord(const Value& word) {
  if (word) set(kWord, word);  // older services answer without one
}
void Waiting::noteUpload(int number) { set(kUploads, number); }

void Waiting::set(const std::string& entry, const Value& value) {
  if (store_->get(entry) == value) return;
  platform::Store::BatchWrite batch;
  store_->set(entry, value);
  digest(entry);
  store_->set(kSeal, seal());
}

// Keeps a digest for each entry, so that a change costs no more than its own record, however much waits.
void Waiting::digest(const std::string& entry) {
  const Value& value = store_->get(entry);
  if (value)
    digests_[entry] = platform::md5(platform::writeJson(value).value());
  else
    digests_.erase(entry);
}

// One signature for everything that waits. If each record had its own, a player could put back an old purse and keep
// what he had bought.
std::string Waiting::seal() const {
  std::string all = owner_;
  for (const auto& [entry, digest] : digests_) all += '\n' + entry + ' ' + digest;
  return sign({{"", all}});
}

}  // namespace online
