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
  while (!purchases_.isEmpty()) tellRefusal(purchases_.take().answer);  // also those that wait for the present one
  timer_.stop();
  socialPlatform_ = -1;
}

// --- from the service ---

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
    // Another device may have built on a purchase that is taken back only now.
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
  if (!text) return base::log("record {} cannot be written", key);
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

// Stores the record on this device while it waits, for the next sign-in in case the program ends now.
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
  // Each try writes to the disk. Once he is back, the next one comes within a second.
  constexpr int kRarely = 10;
  bool isMinimised = core::TickManager::instance().paused();
  if (isMinimised && silence_.isLineAway() && ++skipped_ % kRarely) return;
  areChangesDue_ = true;
  scores_.makeDue();
  next();
}

// Uploads one thing at a time, so that a short loss of the line is one failure.
void OnlineProfile::next() {
  if (busy_ || !signedIn()) return;
  busy_ = true;
  if (!purchases_.isEmpty()) return nextPurchase();
  Callback goOn = [this](int code) { rest(!Silence::is(code)); };
  if (std::exchange(areChangesDue_, false) && !changed().empty()) return uploadChanges(goOn);
  if (scores_.uploadNext(goOn)) return;
  busy_ = false;
}

// Lets the next upload begin in the next turn, after all that this one's answer changes.
void OnlineProfile::rest(bool goesOn) {
  platform::Timers::set(scope_, 0, [this, goesOn] {
    busy_ = false;
    if (goesOn) next();
  });
}

// What has changed goes up together, so that another device never finds half of a win. Records that the service has
// refused go alone: they would keep back the others.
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

// In a turn of its own, when no change is half done. Its number and the word that it names have to lie on the disk
// before it goes out: requests wait for that.
void OnlineProfile::send(const Value& records, bool plays, std::function<void(int code, const Value& reply)> answer) {
  platform::Timers::set(scope_, 0, [=, this] {
    waiting_.noteUpload(client_->uploads() + 1);
    const double sent = platform::Clock::now();
    auto answered = [=, this, word = waiting_.word()](int code, const Value& reply) {
      platform::Store::BatchWrite batch;
      code = silence_.hear(code, reply, sent);
      bool isLate = waiting_.word() != word;  // a later upload has had its answer before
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
  // While nothing of what waits finds the line, this wouldn't either.
  if (!sound || (silence_.isLineAway() && isWaiting())) return tellRefusal(purchase.answer);
  purchases_.add(std::move(purchase));
  timer_.start();
  next();
}

// Earlier changes go up first. What was sent once, and has had no answer, goes again as it is.
void OnlineProfile::nextPurchase() {
  auto waits = [this](const auto& record) { return records_[record.first].waits(); };
  auto isHeldUp = [=, this] { return !purchases_.isEmpty() && std::ranges::any_of(purchases_.first().texts, waits); };
  if (purchases_.first().isSent || !isHeldUp()) return sendPurchase();
  uploadChanges([=, this](int code) {
    bool goesOn = code > 0 || !isHeldUp();  // what was refused may be another record
    rest(goesOn);
    if (!goesOn && !purchases_.isEmpty()) end(purchases_.fail(silence_.isLineAway()));
  });
}

void OnlineProfile::sendPurchase() {
  send(purchases_.send(), true, [this](int code, const Value& reply) {
    rest(!Silence::is(code));
    // Unless it has been given up in the meantime.
    if (!purchases_.isEmpty() && purchases_.first().isSent) end(purchases_.hear(code, reply, silence_.isLineAway()));
  });
}

// When it is unsure whether the service has taken the purchase, its records go up as the player has them.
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
  // At once, beside whatever hangs: the service may have heard that, and the player go on with another device.
  platform::Timers::set(scope_, 0, [this] {
    while (signedIn() && scores_.uploadNext([](int) {})) continue;
  });
}

}  // namespace online
