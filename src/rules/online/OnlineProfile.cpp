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
using profile::Player, profile::PlayerInitData, profile::FirstRecord;
using texts::Text;

static bool isUnheard(int code) { return Silence::is(code) || code == Client::REQUEST_RESULT_TOKEN_ERROR; }

static std::optional<std::string> write(const Value& record) {
  return record.isRecord() ? platform::writeJson(record) : record.text();
}
static Value read(const FirstRecord& row, const std::string& text) {
  return row.type == Value::Type::Text ? Value(text) : platform::parseJson(text).value_or(Value());
}

OnlineProfile::OnlineProfile(base::Ref<Client> client, const Value& signedIn, int socialPlatform)
    : client_(std::move(client)),
      session_(client_->session().number),
      account_(signedIn["account_info"].copy()),
      socialPlatform_(socialPlatform),
      waiting_(signedIn),
      scores_(*client_, waiting_, silence_) {}

void OnlineProfile::onCreate() {
  PlayerDataOnline::onCreate();
  timer_.fired().add({scope_, [this] { tick(); }});
  auto loggedOut = [this] {
    base::Ref<OnlineProfile> self(this);
    while (!purchases_.isEmpty()) end(purchases_.giveUp());
  };
  client_->loggedOut().add({scope_, loggedOut});
}

void OnlineProfile::clear() {
  base::Ref<OnlineProfile> self(this);
  scope_.end();
  scores_.clear();
  // These callbacks may start further purchases, which are refused as well.
  while (!purchases_.isEmpty()) tellRefusal(purchases_.take().answer);
  timer_.stop();
  socialPlatform_ = -1;
}

// --- loading ---

void OnlineProfile::load(std::function<void(bool good)> answer) {
  waiting_.recall(client_->uploads());
  scores_.recall();
  if (!scores_.isEmpty()) timer_.start();
  std::string keys;
  for (const FirstRecord& row : PlayerInitData::records()) keys += (keys.empty() ? "" : ",") + std::to_string(row.key);
  auto loaded = [this, answer](int code, const Value& reply) {
    answer(code > 0 && signedIn() && take(reply["data_list"]));
  };
  client_->loadData(keys, {scope_, loaded});
}

bool OnlineProfile::take(const Value& rows) {
  std::map<int, std::string> found;
  for (const Value& row : rows.items()) found.try_emplace(int(row.at(0).integer(-1)), row.at(1).text());
  for (const FirstRecord& row : PlayerInitData::records()) {
    bool isRecord = row.type == Value::Type::Record;
    auto entry = found.find(row.key);
    bool never = entry == found.end() || (isRecord && entry->second.empty());
    std::string& text = records_[row.key].text;
    text = never ? write(row.initial(true)).value() : entry->second;
    if (row.type == Value::Type::Integer) text = std::to_string(profile::whole(text));
    if (isRecord && !read(row, text).isRecord()) {
      base::log("record {} of the account is unreadable", row.key);
      return false;
    }
    // After a login, taking back a purchase counts as `Played`: another device may already have used what was bought,
    // so its pending changes must be discarded.
    const auto reason = waiting_.reason(row.key) == Waiting::MinorChange ? Waiting::MinorChange : Waiting::Played;
    const std::string kept = waiting_.record(row.key).text(text);
    if (std::exchange(text, kept) != kept) note(row.key, reason);
    keep(row.key);
  }
  return true;
}

Value OnlineProfile::record(int key) const {
  auto found = records_.find(key);
  return found == records_.end() ? Value() : read(PlayerInitData::record(key), found->second.text);
}

// --- changes ---

void OnlineProfile::save(int key, const Value& record) {
  auto text = write(record);
  if (!text) return base::log("record {} can't be written as JSON", key);
  if (*text == records_[key].text) return;
  records_[key].text = *text;
  note(key, Player::MinorChange::alive ? Waiting::MinorChange : Waiting::Played);
  keep(key);
}

void OnlineProfile::note(int key, Waiting::Reason reason) {
  records_[key].changes[reason] = ++changes_;
  timer_.start();
}

Waiting::Reason OnlineProfile::Record::reason() const {
  auto weightiest = Waiting::None;
  for (const auto& [reason, change] : changes)
    if (change > up) weightiest = reason;
  return weightiest;
}

// Saves the record on this device until the service has confirmed it. If the program ends before, it is uploaded after
// the next login. Records of a purchase that has been sent aren't saved, since the service may already have newer ones.
void OnlineProfile::keep(int key) {
  const Record& record = records_[key];
  waiting_.keep(key, record.text, purchases_.isOnItsWay(key) ? Waiting::None : record.reason());
}

std::set<int> OnlineProfile::changed() const {
  std::set<int> all;
  for (const auto& [key, record] : records_)
    if (record.waits()) all.insert(key);
  return all;
}

bool OnlineProfile::isWaiting() const {
  auto waits = [](const auto& record) { return record.second.waits() && !record.second.refusals; };
  return !purchases_.isEmpty() || !scores_.isEmpty() || std::ranges::any_of(records_, waits);
}

void OnlineProfile::tick() {
  if (changed().empty() && purchases_.isEmpty() && scores_.isEmpty()) return timer_.stop();
  if (!purchases_.isEmpty()) end(purchases_.wait());
  // While the game is offline and in the background, only every tenth call makes an attempt, since each writes to the
  // disk. When the player is back, the next attempt follows within a second.
  constexpr int kRarely = 10;
  bool isMinimised = core::TickManager::instance().paused();
  if (isMinimised && silence_.isLineAway() && ++skipped_ % kRarely) return;
  areChangesDue_ = true;
  scores_.makeDue();
  next();
}

// Begins the next upload: first purchases, then changed records, then scores. Only one upload runs at a time, so a
// short loss of the connection causes only one failure.
void OnlineProfile::next() {
  if (busy_ || !signedIn()) return;
  busy_ = true;
  if (!purchases_.isEmpty()) return nextPurchase();
  Callback goOn = [this](int code) { rest(!Silence::is(code)); };
  if (std::exchange(areChangesDue_, false) && !changed().empty()) return uploadChanges(goOn);
  if (scores_.uploadNext(goOn)) return;
  busy_ = false;
}

// Ends an upload. The next one begins in the next iteration of the main loop, when the callbacks of this one have made
// their changes. If `goesOn` is false, it waits for the next `tick`.
void OnlineProfile::rest(bool goesOn) {
  platform::Timers::set(scope_, 0, [this, goesOn] {
    busy_ = false;
    if (goesOn) next();
  });
}

// Uploads all changed records in one request, so that other devices never get a part of a battle's result. Records that
// the service has refused before are sent one by one: a request with such a record is refused as a whole.
void OnlineProfile::uploadChanges(Callback callback) {
  std::set<int> batch, refused;
  for (int key : changed())
    if (!purchases_.isOnItsWay(key)) (records_[key].refusals ? refused : batch).insert(key);
  if (batch.empty()) return uploadEach(refused, callback);
  upload(batch, [=, this](int code) {
    if (isUnheard(code)) return callback(code);
    uploadEach(code > 0 ? refused : batch, callback);
  });
}

void OnlineProfile::uploadEach(std::set<int> keys, Callback callback, int worst) {
  if (keys.empty()) return callback(worst);
  int key = keys.extract(keys.begin()).value();
  upload({key}, [=, this](int code) {
    if (isUnheard(code)) return callback(code);
    if (code < 0) refused(key);
    uploadEach(keys, callback, std::min(worst, code));
  });
}

void OnlineProfile::upload(const std::set<int>& keys, Callback callback) {
  Value data = Value::record();
  bool plays = false;
  for (int key : keys) {
    const Record& record = records_[key];
    data.set(std::to_string(key), record.text);
    plays |= record.reason() == Waiting::Played;
  }
  send(data, plays, [this, keys, changes = changes_, callback = std::move(callback)](int code, const Value&) {
    if (code > 0) uploaded(keys, changes);
    callback(code);
  });
}

// Uploads records in the next iteration of the main loop, when all current changes are complete. The number of the
// upload and the revision that it sends are saved first, since the next login may need them: `platform::Request` sends
// nothing before they are on disk.
void OnlineProfile::send(const Value& records, bool plays, std::function<void(int code, const Value& reply)> answer) {
  platform::Timers::set(scope_, 0, [=, this] {
    waiting_.noteUpload(client_->uploads() + 1);
    const double sent = platform::Clock::now();
    auto answered = [=, this, word = waiting_.word()](int code, const Value& reply) {
      platform::Store::BatchWrite batch;
      code = silence_.hear(code, reply, sent);
      bool isLate = waiting_.word() != word;  // the reply to a later upload has come first
      if (code > 0 && !isLate) waiting_.keepWord(reply["word"]);
      isAhead_ |= code > 0 && plays;
      answer(code, reply);
    };
    client_->setWord(plays ? waiting_.word() : "none");
    client_->saveDataList(records, {scope_, answered}, silence_.patience());
  });
}

void OnlineProfile::uploaded(const std::set<int>& keys, int changes) {
  for (int key : keys) {
    Record& record = records_[key];
    record.refusals = 0;
    record.up = std::max(record.up, changes);
    keep(key);
  }
}

void OnlineProfile::refused(int key) {
  const std::string& sentence = *PlayerInitData::record(key).unsaved;
  int count = ++records_[key].refusals;
  if (count == 1) profile::ui().toast(sentence);
  if (count >= SAVE_FAILED_TOLERATE_COUNTS_MAX)
    core::GlobalEventManager::dispatchEvent(
        SYNC_SAVE_FAILED_LOGOUT, sentence + Text::TEXT_ONLINE_DATA_SAVE_FAILED_LOGOUT_WARNING);
}

void OnlineProfile::saveAllChangedData(std::function<void()> done) {
  base::Join join(scope_, "last uploads", done ? std::move(done) : [] {});
  auto part = [&](const char* name) { return [ended = join.part(name)](int code) { ended(code > 0); }; };
  if (signedIn()) {
    uploadChanges(part("records"));
    scores_.uploadAll([&] { return part("scores"); });
  }
  join.go();
}

// --- purchases ---

void OnlineProfile::saveBatch(const std::map<int, Value>& records, std::function<void(bool taken)> answer) {
  Purchases::Purchase purchase{.answer = std::move(answer), .changes = changes_};
  bool sound = signedIn();
  for (const auto& [key, record] : records) {
    auto text = write(record);
    sound = sound && text;
    purchase.texts[key] = text.value_or("");
  }
  // We are offline with uploads pending, so this one would fail as well.
  if (!sound || (silence_.isLineAway() && isWaiting())) return tellRefusal(purchase.answer);
  purchases_.add(std::move(purchase));
  timer_.start();
  next();
}

// Sends the first purchase. If its records have earlier changes, these are uploaded first. A purchase that got no reply
// is sent again unchanged.
void OnlineProfile::nextPurchase() {
  auto waits = [this](const auto& record) { return records_[record.first].waits(); };
  auto isHeldUp = [=, this] { return !purchases_.isEmpty() && std::ranges::any_of(purchases_.first().texts, waits); };
  if (purchases_.first().isSent || !isHeldUp()) return sendPurchase();
  uploadChanges([=, this](int code) {
    bool goesOn = code > 0 || !isHeldUp();  // the failed upload may have been of another record
    rest(goesOn);
    if (!goesOn && !purchases_.isEmpty()) end(purchases_.fail(silence_.isLineAway()));
  });
}

void OnlineProfile::sendPurchase() {
  send(purchases_.send(), true, [this](int code, const Value& reply) {
    rest(!Silence::is(code));
    // The purchase may have been canceled in the meantime.
    if (!purchases_.isEmpty() && purchases_.first().isSent) end(purchases_.hear(code, reply, silence_.isLineAway()));
  });
}

// Ends the first purchase, unless its result is still open. If it isn't known whether the service has accepted it, the
// records are uploaded as they were before the purchase, which undoes it.
void OnlineProfile::end(Purchases::Fate fate) {
  if (fate == Purchases::Waits) return;
  base::Ref<OnlineProfile> self(this);
  auto purchase = purchases_.take();
  for (const auto& [key, text] : purchase.texts) {
    if (fate == Purchases::Unsure) note(key, Waiting::TakenBack);
    if (fate != Purchases::Taken) continue;
    records_[key].text = text;
    records_[key].up = purchase.changes;
  }
  if (fate == Purchases::Taken) purchase.answer(true);
  for (const auto& [key, text] : purchase.texts) keep(key);
  if (fate != Purchases::Taken) tellRefusal(purchase.answer);
}

void OnlineProfile::tellRefusal(const std::function<void(bool)>& answer) const {
  profile::ui().toast(silence_.isLineAway() ? Text::TEXT_NEED_NETWORK_TIPS : Text::TEXT_ONLINE_SAVE_DATA_ERROR);
  answer(false);
}

void OnlineProfile::uploadScores(int board, int first, int second) {
  scores_.add(board, first, second);
  timer_.start();
  // Don't wait for other uploads, which may hang. If the player goes on with another device meanwhile, scores that are
  // still on this one are discarded.
  platform::Timers::set(scope_, 0, [this] {
    while (signedIn() && scores_.uploadNext([](int) {})) continue;
  });
}

}  // namespace online
