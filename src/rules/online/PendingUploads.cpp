#include "rules/online/PendingUploads.h"

#include <algorithm>

#include "base/Numbers.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "rules/online/Wire.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"

namespace online {

using base::Value;
using profile::RecordDefinition, profile::Player, profile::PlayerInitData;

// Keys of the entries in the store, besides the records.
constexpr const char* kLogins = "sign-ins";  // number of the last login on this device
constexpr const char* kRevision = Player::ACCOUNT_STORE_REVISION;
constexpr const char* kUploads = "uploads";  // number of the last upload that may have been sent
constexpr const char* kScores = "unsaved scores";
constexpr const char* kSeal = "seal";
constexpr const char* kDiscarded = "dropped";  // whether progress was discarded; not part of the seal

constexpr PendingUploads::Reason kReasons[] = {
    PendingUploads::MinorChange, PendingUploads::UndoPurchase, PendingUploads::Progress};
static std::string recordEntry(int key, PendingUploads::Reason reason) {
  const char* kind = reason == PendingUploads::Progress       ? ""
                     : reason == PendingUploads::UndoPurchase ? "taken back "
                                                              : "by itself ";
  return std::string("unsaved ") + kind + std::to_string(key);
}

PendingUploads::PendingUploads(const Value& loginReply)
    : accountId_(loginReply["account_info"]["id"].text()),
      login_(loginReply["game_info"]["login_total"].integer()),
      loginAfterRevision_(loginReply["game_info"]["login_since"].integer(login_)),
      lastUpload_(loginReply["game_info"]["login_upload"].integer()),
      revisions_(loginReply["game_info"]["login_words"]),
      store_(Player::accountStore(loginReply["account_info"]["username"].text(), true, revisions_)) {}

void PendingUploads::beginSession(int lastUpload) {
  platform::Store::BatchWrite batch;
  for (const char* entry : {kLogins, kRevision, kUploads, kScores}) updateDigest(entry);
  for (const RecordDefinition& row : PlayerInitData::records())
    for (Reason reason : kReasons) updateDigest(recordEntry(row.key, reason));
  if (!isValid()) {
    bool hasServiceLostData = !revision().empty() && !isOutdated() && !isKnownToService();
    auto hasProgress = [this](const RecordDefinition& row) { return reason(row.key) == Progress; };
    if (hasServiceLostData || std::ranges::any_of(PlayerInitData::records(), hasProgress))
      store_->set(kDiscarded, true);
    for (const RecordDefinition& row : PlayerInitData::records()) saveRecord(row.key, "", None);
    saveScores({});
  }
  set(kLogins, login_);
  saveUploadNumber(lastUpload);
  saveRevision(revisions_.at(1));
}

// Whether the account has newer progress than this device. Either another device has uploaded it, or this device has,
// and an old copy of its storage was restored afterwards.
bool PendingUploads::isOutdated() const {
  // Older versions of the game didn't save the number of uploads, so it may be missing.
  const std::int64_t nextLogin = base::addSaturating<std::int64_t>(store_->get(kLogins).integer(), 1);
  std::pair newest{nextLogin, store_->get(kUploads).integer(lastUpload_)};
  return newest < std::pair{loginAfterRevision_, lastUpload_};
}

// Whether the service knows the last login and the revision of this device. Otherwise, the service's data was replaced
// by an old copy, or this is a new account with the same name.
bool PendingUploads::isKnownToService() const {
  bool isNewest = !revisions_ || revisions_.at(0).text() == revision() || revisions_.at(1).text() == revision();
  return store_->get(kLogins).integer() < login_ && isNewest;
}

// Whether the changes that wait here may be uploaded. The seal shows that nobody has edited them.
bool PendingUploads::isValid() const {
  return !isOutdated() && isKnownToService() && store_->get(kSeal).text() == seal();
}

bool PendingUploads::hasDiscardedProgress() const { return store_->get(kDiscarded).boolean(); }
void PendingUploads::clearDiscardNotice() { store_->set(kDiscarded, {}); }

PendingUploads::Reason PendingUploads::reason(int key) const {
  auto found =
      std::ranges::find_if(kReasons, [=, this](Reason one) { return bool(store_->get(recordEntry(key, one))); });
  return found == std::end(kReasons) ? None : *found;
}
const Value& PendingUploads::record(int key) const { return store_->get(recordEntry(key, reason(key))); }
void PendingUploads::saveRecord(int key, const std::string& text, Reason reason) {
  for (Reason one : kReasons) set(recordEntry(key, one), one == reason ? Value(text) : Value());
}
const Value& PendingUploads::scores() const { return store_->get(kScores); }
void PendingUploads::saveScores(const Value& scores) { set(kScores, scores); }

std::string PendingUploads::revision() const { return store_->get(kRevision).text(); }
void PendingUploads::saveRevision(const Value& revision) {
  if (revision) set(kRevision, revision);  // older versions of the service don't send it
}
void PendingUploads::saveUploadNumber(int number) { set(kUploads, number); }

void PendingUploads::set(const std::string& entry, const Value& value) {
  if (store_->get(entry) == value) return;
  platform::Store::BatchWrite batch;
  store_->set(entry, value);
  updateDigest(entry);
  store_->set(kSeal, seal());
}

// Updates the digest of one entry. The seal is made from these digests, so that a change to one record doesn't require
// reading all others.
void PendingUploads::updateDigest(const std::string& entry) {
  const Value& value = store_->get(entry);
  if (value)
    digests_[entry] = platform::md5(platform::writeJson(value).value());
  else
    digests_.erase(entry);
}

// Returns one signature for all entries together. If each had its own, players could replace the record of their money
// with an older one, and keep what they have bought.
std::string PendingUploads::seal() const {
  std::string all = accountId_;
  for (const auto& [entry, digest] : digests_) all += '\n' + entry + ' ' + digest;
  return sign({{"", all}});
}

}  // namespace online
