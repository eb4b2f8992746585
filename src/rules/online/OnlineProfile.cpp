#include "rules/online/OnlineProfile.h"

#include <algorithm>

#include "base/Join.h"
#include "base/Log.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "platform/files/Store.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Ui.h"

namespace online {

using base::Value;
using profile::Player, profile::PlayerInitData, profile::RecordDefinition;
using texts::Text;

static bool isUnprocessed(int code) {
  return ConnectionMonitor::isNoReply(code) || code == Client::REQUEST_RESULT_TOKEN_ERROR;
}

static std::optional<std::string> toText(const Value& record) {
  return record.isRecord() ? platform::writeJson(record) : record.text();
}
static Value fromText(const RecordDefinition& row, const std::string& text) {
  return row.type == Value::Type::Text ? Value(text) : platform::parseJson(text).value_or(Value());
}

OnlineProfile::OnlineProfile(base::Ref<Client> client, const Value& loginReply, profile::Network socialPlatform)
    : client_(std::move(client)),
      session_(client_->session().number),
      account_(loginReply["account_info"]),
      socialPlatform_(socialPlatform),
      pending_(loginReply),
      scores_(*client_, pending_, connection_) {}

void OnlineProfile::onCreate() {
  PlayerDataOnline::onCreate();
  timer_.fired().add({scope_, [this] { tick(); }});
  auto loggedOut = [this] {
    base::Ref<OnlineProfile> self(this);
    while (!purchases_.isEmpty()) endPurchase(purchases_.stateIfCanceled());
  };
  client_->loggedOut().add({scope_, loggedOut});
}

void OnlineProfile::clear() {
  base::Ref<OnlineProfile> self(this);
  scope_.end();
  scores_.clear();
  // These callbacks may start further purchases, which are refused as well.
  while (!purchases_.isEmpty()) failPurchase(purchases_.removeFirst().callback);
  timer_.stop();
  socialPlatform_ = profile::SNS_LOCAL;
}

// --- loading ---

void OnlineProfile::load(std::function<void(bool isLoaded)> callback) {
  pending_.beginSession(client_->uploadCount());
  scores_.load();
  if (!scores_.isEmpty()) timer_.start();
  std::string keys;
  for (const RecordDefinition& row : PlayerInitData::records())
    keys += (keys.empty() ? "" : ",") + std::to_string(row.key);
  auto handleRecords = [this, callback](int code, const Value& reply) {
    callback(code > 0 && isLoggedIn() && readRecords(reply["data_list"]));
  };
  client_->loadData(keys, {scope_, handleRecords});
}

bool OnlineProfile::readRecords(const Value& rows) {
  std::map<int, std::string> found;
  for (const Value& row : rows.items()) found.try_emplace(int(row.at(0).integer(-1)), row.at(1).text());
  for (const RecordDefinition& row : PlayerInitData::records()) {
    bool isRecord = row.type == Value::Type::Record;
    auto entry = found.find(row.key);
    bool isMissing = entry == found.end() || (isRecord && entry->second.empty());
    std::string& text = records_[row.key].text;
    text = isMissing ? toText(row.initial(true)).value() : entry->second;
    if (row.type == Value::Type::Integer) text = std::to_string(profile::toInt(text));
    if (isRecord && !fromText(row, text).isRecord()) {
      base::log("record {} of the account is unreadable", row.key);
      return false;
    }
    // If a purchase has to be undone, this counts as `Progress` after a login. The upload then makes a new revision, so
    // that other devices discard their pending changes: these may already have used what was bought.
    const auto reason = pending_.reason(row.key) == PendingUploads::MinorChange ? PendingUploads::MinorChange
                                                                                : PendingUploads::Progress;
    const std::string savedText = pending_.record(row.key).text(text);
    if (std::exchange(text, savedText) != savedText) noteChange(row.key, reason);
    savePending(row.key);
  }
  return true;
}

Value OnlineProfile::record(int key) const {
  auto found = records_.find(key);
  return found == records_.end() ? Value() : fromText(PlayerInitData::record(key), found->second.text);
}

// --- changes ---

void OnlineProfile::save(int key, const Value& record) {
  auto text = toText(record);
  if (!text) return base::log("record {} can't be written as JSON", key);
  if (*text == records_[key].text) return;
  records_[key].text = *text;
  noteChange(key, Player::MinorChange::alive ? PendingUploads::MinorChange : PendingUploads::Progress);
  savePending(key);
}

void OnlineProfile::noteChange(int key, PendingUploads::Reason reason) {
  records_[key].latestChanges[reason] = ++changeCount_;
  timer_.start();
}

PendingUploads::Reason OnlineProfile::Record::reason() const {
  auto mostImportant = PendingUploads::None;
  for (const auto& [reason, change] : latestChanges)
    if (change > confirmedChange) mostImportant = reason;
  return mostImportant;
}

// Saves the record on this device until the service has confirmed it. If the program ends before that, the record is
// uploaded after the next login. Records of a purchase that has been sent aren't saved, since the service may already
// have newer ones.
void OnlineProfile::savePending(int key) {
  const Record& record = records_[key];
  pending_.saveRecord(key, record.text, purchases_.isBeingSent(key) ? PendingUploads::None : record.reason());
}

std::set<int> OnlineProfile::changedRecords() const {
  std::set<int> all;
  for (const auto& [key, record] : records_)
    if (record.isPending()) all.insert(key);
  return all;
}

bool OnlineProfile::hasPendingChanges() const {
  auto isPending = [](const auto& record) { return record.second.isPending() && !record.second.refusals; };
  return !purchases_.isEmpty() || !scores_.isEmpty() || std::ranges::any_of(records_, isPending);
}

void OnlineProfile::tick() {
  if (changedRecords().empty() && purchases_.isEmpty() && scores_.isEmpty()) return timer_.stop();
  if (!purchases_.isEmpty()) endPurchase(purchases_.countSecond());
  // While the game is offline and in the background, only every tenth call makes an attempt, since each writes to the
  // disk. When the player is back, the next attempt follows within a second.
  constexpr int kTicksPerAttempt = 10;
  bool isMinimized = core::TickManager::instance().paused();
  if (isMinimized && connection_.isOffline() && ++minimizedTicks_ % kTicksPerAttempt) return;
  areChangesDue_ = true;
  scores_.makeAllDue();
  startNextUpload();
}

// Begins the next upload: first purchases, then changed records, then scores. Normally, only one upload runs at a time,
// so a short loss of the connection causes only one failure. New scores and `saveAllChangedData` don't wait for other
// uploads.
void OnlineProfile::startNextUpload() {
  if (isUploading_ || !isLoggedIn()) return;
  isUploading_ = true;
  if (!purchases_.isEmpty()) return startPurchase();
  Callback uploadEnded = [this](int code) { endUpload(!ConnectionMonitor::isNoReply(code)); };
  if (std::exchange(areChangesDue_, false) && !changedRecords().empty()) return uploadChanges(uploadEnded);
  if (scores_.uploadNext(uploadEnded)) return;
  isUploading_ = false;
}

// Ends an upload. The next one begins in the next iteration of the main loop, when the callbacks of this one have made
// their changes. If `startsNext` is false, it waits for the next `tick`.
void OnlineProfile::endUpload(bool startsNext) {
  platform::Timers::set(scope_, 0, [this, startsNext] {
    isUploading_ = false;
    if (startsNext) startNextUpload();
  });
}

// Uploads all changed records in one request, so that other devices don't get a part of a battle's result. If the
// service refuses one record, it refuses the whole request, and the records are then sent one by one. Those that were
// refused before are always sent separately.
void OnlineProfile::uploadChanges(Callback callback) {
  std::set<int> batch, refused;
  for (int key : changedRecords())
    if (!purchases_.isBeingSent(key)) (records_[key].refusals ? refused : batch).insert(key);
  if (batch.empty()) return uploadEach(refused, callback);
  upload(batch, [=, this](int code) {
    if (isUnprocessed(code)) return callback(code);
    uploadEach(code > 0 ? refused : batch, callback);
  });
}

void OnlineProfile::uploadEach(std::set<int> keys, Callback callback, int worstCode) {
  if (keys.empty()) return callback(worstCode);
  int key = keys.extract(keys.begin()).value();
  upload({key}, [=, this](int code) {
    if (isUnprocessed(code)) return callback(code);
    if (code < 0) countRefusal(key);
    uploadEach(keys, callback, std::min(worstCode, code));
  });
}

void OnlineProfile::upload(const std::set<int>& keys, Callback callback) {
  Value data = Value::record();
  bool hasProgress = false;
  for (int key : keys) {
    const Record& record = records_[key];
    data.set(std::to_string(key), record.text);
    hasProgress |= record.reason() == PendingUploads::Progress;
  }
  sendUpload(
      data, hasProgress,
      [this, keys, latestChange = changeCount_, callback = std::move(callback)](int code, const Value&) {
        if (code > 0) markConfirmed(keys, latestChange);
        callback(code);
      });
}

// Sends these records in the next iteration of the main loop. Changes that are made until then aren't included. The
// next login needs the number and the revision of the last upload, so both must be on disk before it is sent.
// `platform::Request` waits for that.
void OnlineProfile::sendUpload(
    const Value& records, bool hasProgress, std::function<void(int code, const Value& reply)> callback) {
  platform::Timers::set(scope_, 0, [=, this] {
    pending_.saveUploadNumber(client_->uploadCount() + 1);
    const double sent = platform::Clock::now();
    auto handleUploadReply = [=, this, revision = pending_.revision()](int code, const Value& reply) {
      platform::Store::BatchWrite batch;
      code = connection_.handleReply(code, reply, sent);
      bool isLate = pending_.revision() != revision;  // the reply to a later upload has come first
      if (code > 0 && !isLate) pending_.saveRevision(reply["word"]);
      hasUploadedProgress_ |= code > 0 && hasProgress;
      callback(code, reply);
    };
    client_->setRevision(hasProgress ? pending_.revision() : "none");
    client_->saveDataList(records, {scope_, handleUploadReply}, connection_.timeout());
  });
}

void OnlineProfile::markConfirmed(const std::set<int>& keys, int latestChange) {
  for (int key : keys) {
    Record& record = records_[key];
    record.refusals = 0;
    record.confirmedChange = std::max(record.confirmedChange, latestChange);
    savePending(key);
  }
}

void OnlineProfile::countRefusal(int key) {
  const std::string& message = *PlayerInitData::record(key).refusalMessage;
  int count = ++records_[key].refusals;
  if (count == 1) profile::ui().toast(message);
  if (count >= SAVE_FAILED_TOLERATE_COUNTS_MAX)
    core::GlobalEventManager::dispatchEvent(
        SYNC_SAVE_FAILED_LOGOUT, message + Text::TEXT_ONLINE_DATA_SAVE_FAILED_LOGOUT_WARNING);
}

void OnlineProfile::saveAllChangedData(std::function<void()> done) {
  base::Join join(scope_, "last uploads", done ? std::move(done) : [] {});
  auto part = [&](const char* name) { return [ended = join.part(name)](int code) { ended(code > 0); }; };
  if (isLoggedIn()) {
    uploadChanges(part("records"));
    scores_.uploadAll([&] { return part("scores"); });
  }
  join.go();
}

// --- purchases ---

void OnlineProfile::saveBatch(const std::map<int, Value>& records, std::function<void(bool isAccepted)> callback) {
  Purchases::Purchase purchase{.callback = std::move(callback), .latestChange = changeCount_};
  bool isValid = isLoggedIn();
  for (const auto& [key, record] : records) {
    auto text = toText(record);
    isValid = isValid && text;
    purchase.texts[key] = text.value_or("");
  }
  // We are offline with uploads pending, so this one would fail as well.
  if (!isValid || (connection_.isOffline() && hasPendingChanges())) return failPurchase(purchase.callback);
  purchases_.add(std::move(purchase));
  timer_.start();
  startNextUpload();
}

// Sends the first purchase. If its records have earlier changes, these are uploaded first. A purchase that got no reply
// is sent again unchanged.
void OnlineProfile::startPurchase() {
  auto isPending = [this](const auto& record) { return records_[record.first].isPending(); };
  auto hasEarlierChanges = [=, this] {
    return !purchases_.isEmpty() && std::ranges::any_of(purchases_.first().texts, isPending);
  };
  if (purchases_.first().isSent || !hasEarlierChanges()) return sendPurchase();
  uploadChanges([=, this](int code) {
    // Even after an error, the purchase may be ready: maybe the service has only refused other records.
    bool startsNext = code > 0 || !hasEarlierChanges();
    endUpload(startsNext);
    if (!startsNext && !purchases_.isEmpty()) endPurchase(purchases_.countFailure(connection_.isOffline()));
  });
}

void OnlineProfile::sendPurchase() {
  sendUpload(purchases_.markSent(), true, [this](int code, const Value& reply) {
    endUpload(!ConnectionMonitor::isNoReply(code));
    // The purchase may have been canceled in the meantime.
    if (!purchases_.isEmpty() && purchases_.first().isSent)
      endPurchase(purchases_.handleReply(code, reply, connection_.isOffline()));
  });
}

// Ends the first purchase, unless its result is still open. If it isn't known whether the service has accepted it, the
// records are uploaded as they were before the purchase, which undoes it.
void OnlineProfile::endPurchase(Purchases::State state) {
  if (state == Purchases::Pending) return;
  base::Ref<OnlineProfile> self(this);
  auto purchase = purchases_.removeFirst();
  for (const auto& [key, text] : purchase.texts) {
    if (state == Purchases::Unknown) noteChange(key, PendingUploads::UndoPurchase);
    if (state != Purchases::Accepted) continue;
    records_[key].text = text;
    records_[key].confirmedChange = purchase.latestChange;
  }
  if (state == Purchases::Accepted) purchase.callback(true);
  for (const auto& [key, text] : purchase.texts) savePending(key);
  if (state != Purchases::Accepted) failPurchase(purchase.callback);
}

// Players needn't react to a lost connection, so they only get one message. A purchase that is under way will fail with
// a message of its own.
void OnlineProfile::handleLostConnection() const {
  if (purchases_.isEmpty()) profile::ui().toast(Text::TEXT_ONLINE_LINE_AWAY);
}

void OnlineProfile::failPurchase(const std::function<void(bool)>& callback) const {
  profile::ui().toast(connection_.isOffline() ? Text::TEXT_NEED_NETWORK_TIPS : Text::TEXT_ONLINE_SAVE_DATA_ERROR);
  callback(false);
}

void OnlineProfile::uploadScores(int ranking, int first, int second) {
  scores_.add(ranking, first, second);
  timer_.start();
  // Don't wait for other uploads, which may hang. Scores that are still waiting on this device are discarded if the
  // player goes on with another device.
  platform::Timers::set(scope_, 0, [this] {
    while (isLoggedIn() && scores_.uploadNext([](int) {})) continue;
  });
}

}  // namespace online
