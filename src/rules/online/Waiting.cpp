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

// Keys of the entries in the store, besides the records.
constexpr const char* kSignIns = "sign-ins";  // number of the last login on this device
constexpr const char* kWord = "word";
constexpr const char* kUploads = "uploads";  // number of the last upload that may have been sent
constexpr const char* kScores = "unsaved scores";
constexpr const char* kSeal = "seal";
constexpr const char* kDropped = "dropped";  // not protected by the seal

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

// Whether the account has newer progress than this device. Either another device has uploaded it, or this one did, but
// then an old copy of its storage was restored.
bool Waiting::isOvertaken() const {
  // Older versions of the game didn't save the number of uploads, so it may be missing.
  std::pair newest{store_->get(kSignIns).integer() + 1, store_->get(kUploads).integer(lastUpload_)};
  return newest < std::pair{since_, lastUpload_};
}

// Whether the service remembers the last login and the revision of this device. Otherwise, an old copy of its data was
// restored, or this is a new account with the same name.
bool Waiting::isKnown() const {
  bool isNewest = !words_ || words_.at(0).text() == word() || words_.at(1).text() == word();
  return store_->get(kSignIns).integer() < signIns_ && isNewest;
}

// Whether the changes that wait here may be uploaded. The seal shows that nobody has edited them.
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
  if (word) set(kWord, word);  // older versions of the service don't send it
}
void Waiting::noteUpload(int number) { set(kUploads, number); }

void Waiting::set(const std::string& entry, const Value& value) {
  if (store_->get(entry) == value) return;
  platform::Store::BatchWrite batch;
  store_->set(entry, value);
  digest(entry);
  store_->set(kSeal, seal());
}

// Updates the digest of one entry. The seal is made from these digests, so that a change to one record doesn't require
// reading all others.
void Waiting::digest(const std::string& entry) {
  const Value& value = store_->get(entry);
  if (value)
    digests_[entry] = platform::md5(platform::writeJson(value).value());
  else
    digests_.erase(entry);
}

// One signature for all entries together. If each record had its own, players could restore an old record of their
// money, and keep what they have bought.
std::string Waiting::seal() const {
  std::string all = owner_;
  for (const auto& [entry, digest] : digests_) all += '\n' + entry + ' ' + digest;
  return sign({{"", all}});
}

}  // namespace online
