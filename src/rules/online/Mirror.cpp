#include "rules/online/Mirror.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Join.h"
#include "base/Log.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "platform/time/Clock.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Shown.h"

namespace online {

using base::Value, platform::Clock;
using profile::Player, profile::PlayerInitData, profile::FirstRecord;
using texts::Text;

// Entries of the account's store, beside the records that wait for their upload.
constexpr const char* kSignIns = "sign-ins";  // how many the service had counted at the last one here
constexpr const char* kWord = "word";         // with which the service answered the last upload
constexpr const char* kUploads = "uploads";   // the number of the last one that may have gone out
constexpr const char* kScores = "unsaved scores";
constexpr const char* kSeal = "seal";

constexpr double kLasting = 4000;  // ms from one upload without an answer to a later one: the line is lost

static bool isSilence(int code) { return code == Client::REQUEST_RESULT_NETWORK_ERROR; }
static bool isUnheard(int code) { return isSilence(code) || code == Client::REQUEST_RESULT_TOKEN_ERROR; }
static std::string unsaved(int key) { return "unsaved " + std::to_string(key); }

static std::optional<std::string> write(const Value& record) {
  return record.isRecord() ? platform::writeJson(record) : record.text();
}
static Value read(const FirstRecord& row, const std::string& text) {
  return row.type == Value::Type::Text ? Value(text) : platform::parseJson(text).value_or(Value());
}

Mirror::Mirror(base::Ref<Client> client, const Value& signedIn, int socialPlatform)
    : client_(std::move(client)),
      session_(client_->session().number),
      account_(signedIn["account_info"].copy()),
      signIns_(signedIn["game_info"]["login_total"].integer()),
      since_(signedIn["game_info"]["login_since"].integer(signIns_)),
      lastUpload_(signedIn["game_info"]["login_upload"].integer()),
      words_(signedIn["game_info"]["login_words"]),
      socialPlatform_(socialPlatform),
      store_(Player::accountStore(accountName(), true)) {}

void Mirror::onCreate() {
  PlayerDataOnline::onCreate();
  timer_.fired().add({scope_, [this] { tick(); }});
  client_->loggedOut().add({scope_, [this] { endBatches(); }});
}

void Mirror::clear() {
  scope_.end();
  timer_.stop();
  endBatches();
  socialPlatform_ = -1;
}

// --- from the service ---

void Mirror::load(std::function<void(bool good)> answer) {
  recall();
  std::string keys;
  for (const FirstRecord& row : PlayerInitData::records()) keys += (keys.empty() ? "" : ",") + std::to_string(row.key);
  client_->loadData(
      keys, {scope_, [this, answer](int code, const Value& reply) { answer(code > 0 && take(reply["data_list"])); }});
}

// Whether the records that wait on this device may still go up. The seal shows that the game has written them;
// sign-ins, uploads and words show that nothing has been uploaded since, from here or from another device. Otherwise
// somebody has edited them, or put back an old copy.
bool Mirror::isOurs(const Value& words) const {
  std::int64_t last = store_->get(kSignIns).integer();
  std::pair newest{last + 1, store_->get(kUploads).integer(lastUpload_)};  // older games kept none
  bool isAlone = last < signIns_ && newest >= std::pair{since_, lastUpload_};
  std::string word = store_->get(kWord).text();
  bool isNewest = !words || words.at(0).text() == word || words.at(1).text() == word;
  return isAlone && isNewest && store_->get(kSeal).text() == seal();
}

void Mirror::recall() {
  platform::Store::Together together;
  for (const char* entry : {kSignIns, kWord, kUploads, kScores}) digest(entry);
  for (const FirstRecord& row : PlayerInitData::records()) digest(unsaved(row.key));
  auto waits = [this](const FirstRecord& row) { return bool(store_->get(unsaved(row.key))); };
  bool hasRecords = std::ranges::any_of(PlayerInitData::records(), waits);
  if (isOurs(words_)) {
    hasPlayed_ = hasRecords;
  } else {
    if (hasRecords) store_->set(kDropped, true);
    for (const FirstRecord& row : PlayerInitData::records()) forget(row.key);
    setWaiting(kScores, {});
  }
  setWaiting(kSignIns, signIns_);
  setWaiting(kUploads, client_->uploads());
  keepWord(words_.at(1));
  recallScores();
}

// One signature for everything that waits. If each record had its own, a player could put back an old purse and keep
// what he had bought.
std::string Mirror::seal() const {
  std::string all = userID();
  for (const auto& [entry, digest] : digests_) all += '\n' + entry + ' ' + digest;
  return sign({{"", all}});
}

// Keeps a digest for each waiting entry, so that a change costs no more than its own record, however much waits.
void Mirror::digest(const std::string& entry) {
  const Value& value = store_->get(entry);
  if (value)
    digests_[entry] = platform::md5(platform::writeJson(value).value());
  else
    digests_.erase(entry);
}

void Mirror::setWaiting(const std::string& entry, const Value& value) {
  if (store_->get(entry) == value) return;
  platform::Store::Together together;
  store_->set(entry, value);
  digest(entry);
  store_->set(kSeal, seal());
}

bool Mirror::take(const Value& rows) {
  Texts found;
  for (const Value& row : rows.items()) found.try_emplace(int(row.at(0).integer(-1)), row.at(1).text());
  for (const FirstRecord& row : PlayerInitData::records()) {
    bool isRecord = row.type == Value::Type::Record;
    auto entry = found.find(row.key);
    bool never = entry == found.end() || (isRecord && entry->second.empty());
    std::string& text = texts_[row.key];
    text = never ? write(row.initial(true)).value() : entry->second;
    if (row.type == Value::Type::Integer) text = std::to_string(profile::whole(text));
    if (isRecord && !read(row, text).isRecord()) {
      base::log("record {} of the account is unreadable", row.key);
      return false;
    }
    if (const Value& kept = store_->get(unsaved(row.key))) {
      text = kept.text();
      note(row.key);
    }
  }
  return true;
}

Value Mirror::record(int key) const {
  auto found = texts_.find(key);
  return found == texts_.end() ? Value() : read(PlayerInitData::record(key), found->second);
}

// --- changes ---

void Mirror::save(int key, const Value& record) {
  auto text = write(record);
  if (!text) return base::log("record {} cannot be written", key);
  if (*text == texts_[key]) return;
  texts_[key] = *text;
  if (!Player::ByItself::alive)
    play();
  else if (notes_.empty() && batches_.empty())
    hasPlayed_ = false;  // all that he has changed is up
  note(key);
}

void Mirror::play() {
  if (std::exchange(hasPlayed_, true)) return;
  for (const auto& [key, changes] : notes_) keep(key);
}

void Mirror::note(int key) {
  ++notes_[key];
  keep(key);
  timer_.start();
}

// Stores the record on this device, for the next sign-in in case the program ends now.
void Mirror::keep(int key) {
  if (hasPlayed_ && !isOnItsWay(key)) setWaiting(unsaved(key), texts_[key]);
}

// While a purchase is on its way, the service's version of its records may be newer.
bool Mirror::isOnItsWay(int key) const {
  return !batches_.empty() && batches_[0].sent && batches_[0].texts.contains(key);
}

void Mirror::forget(int key) { setWaiting(unsaved(key), {}); }

bool Mirror::isWaiting() const {
  auto waits = [this](const auto& note) { return !refusals_.contains(note.first); };
  return !batches_.empty() || !scores_.empty() || std::ranges::any_of(notes_, waits);
}

void Mirror::tick() {
  constexpr int kPlayerWaits = 20;
  if (notes_.empty() && batches_.empty() && scores_.empty()) return timer_.stop();
  if (!batches_.empty() && ++batches_[0].seconds > kPlayerWaits) endBatch(batches_[0].sent);
  areChangesDue_ = true;
  for (const auto& [place, score] : scores_) dueScores_.insert(place);
  next();
}

// Uploads one thing at a time, so that a short loss of the line is one failure.
void Mirror::next() {
  if (busy_ || !signedIn()) return;
  busy_ = true;
  if (!batches_.empty()) return nextBatch();
  Told goOn = [this](int code) { rest(!isSilence(code)); };
  if (std::exchange(areChangesDue_, false) && !notes_.empty()) return uploadChanges(goOn);
  while (!dueScores_.empty()) {
    Place place = dueScores_.extract(dueScores_.begin()).value();
    if (scores_.contains(place)) return uploadScore(place, goOn);
  }
  busy_ = false;
}

// Lets the next upload begin in the next turn, after all that this one's answer changes.
void Mirror::rest(bool goesOn) {
  platform::Timers::set(scope_, 0, [this, goesOn] {
    busy_ = false;
    if (goesOn) next();
  });
}

// The player hears of a lost line only once, when it has lasted for a while: he need do nothing about it.
void Mirror::hear(int code, const Value& reply) {
  if (!isSilence(code))
    silentSince_.reset();
  else if (!silentSince_)
    silentSince_ = Clock::now();
  bool isAway = silentSince_ && Clock::now() - *silentSince_ >= kLasting;
  if (!std::exchange(isLineAway_, isAway) && isAway) profile::shown().toast(Text::TEXT_ONLINE_LINE_AWAY);
  if (code > 0) keepWord(reply["word"]);
}

// Records may be sent again at any time: the service keeps the newest. So the first upload that hangs is soon given up,
// as it has often gone out on a line that was just lost. The next one has more time, since the line may be slow.
double Mirror::patience() const { return silentSince_ ? kSavePatience : kSavePatience / 2; }

void Mirror::keepWord(const Value& word) {
  if (word) setWaiting(kWord, word);  // older services answer without one
}

// What has changed goes up together, so that another device never finds half of a win. Records that the service has
// refused go alone: they would keep back the others.
void Mirror::uploadChanges(Told told) {
  std::set<int> together, refused;
  for (const auto& [key, changes] : notes_)
    if (!isOnItsWay(key)) (refusals_.contains(key) ? refused : together).insert(key);
  if (together.empty()) return uploadEach(refused, told);
  upload(together, [=, this](int code) {
    if (isUnheard(code)) return told(code);
    uploadEach(code > 0 ? refused : together, told);
  });
}

void Mirror::uploadEach(std::set<int> keys, Told told, int worst) {
  if (keys.empty()) return told(worst);
  int key = keys.extract(keys.begin()).value();
  upload({key}, [=, this](int code) {
    if (isUnheard(code)) return told(code);
    if (code < 0) refused(key);
    uploadEach(keys, told, std::min(worst, code));
  });
}

void Mirror::upload(const std::set<int>& keys, Told told) {
  Value data = Value::record();
  std::map<int, int> sent;
  for (int key : keys) {
    data.set(std::to_string(key), texts_[key]);
    sent[key] = notes_[key];
  }
  send(data, [this, sent, told = std::move(told)](int code, const Value&) {
    if (code > 0)
      for (const auto& [key, changes] : sent) uploaded(key, changes);
    told(code);
  });
}

// In a turn of its own, when no change is half done: its number and the word that it names have to lie on the disk
// before it goes out.
void Mirror::send(const Value& records, std::function<void(int code, const Value& reply)> answer) {
  auto answered = [this, answer = std::move(answer)](int code, const Value& reply) {
    platform::Store::Together together;
    hear(code, reply);
    answer(code, reply);
  };
  platform::Timers::set(scope_, 0, [=, this] {
    setWaiting(kUploads, client_->uploads() + 1);
    platform::Store::writePending();
    client_->setWord(hasPlayed_ ? store_->get(kWord).text() : "none");
    client_->saveDataList(records, {scope_, answered}, patience());
  });
}

void Mirror::uploaded(int key, int changes) {
  refusals_.erase(key);
  auto note = notes_.find(key);
  if (note == notes_.end() || note->second != changes) return;
  notes_.erase(note);
  forget(key);
}

void Mirror::refused(int key) {
  const std::string& sentence = *PlayerInitData::record(key).unsaved;
  int count = ++refusals_[key];
  if (count == 1) profile::shown().toast(sentence);
  if (count >= SAVE_FAILED_TOLERATE_COUNTS_MAX)
    core::GlobalEventManager::dispatchEvent(
        SYNC_SAVE_FAILED_LOGOUT, sentence + Text::TEXT_ONLINE_DATA_SAVE_FAILED_LOGOUT_WARNING);
}

void Mirror::saveAllChangedData(std::function<void()> done) {
  base::Join join(scope_, "last uploads", done ? std::move(done) : [] {});
  auto part = [&](int key) { return [ended = join.part(std::to_string(key))](int code) { ended(code > 0); }; };
  if (signedIn()) {
    uploadChanges(part(0));
    for (const auto& [place, score] : std::map(scores_)) uploadScore(place, part(place.first));
  }
  join.go();
}

// --- batches ---

void Mirror::saveTogether(const std::map<int, Value>& records, std::function<void(bool taken)> answer) {
  Batch batch{.answer = std::move(answer)};
  play();
  bool sound = signedIn();
  for (const auto& [key, record] : records) {
    auto text = write(record);
    sound = sound && text;
    batch.texts[key] = text.value_or("");
  }
  // While nothing of what waits finds the line, this wouldn't either.
  if (!sound || (isLineAway_ && isWaiting())) return tellRefusal(batch.answer);
  batches_.push_back(std::move(batch));
  timer_.start();
  next();
}

// Earlier changes go up first. What was sent once, and has had no answer, goes again as it is.
void Mirror::nextBatch() {
  auto isNoted = [this](const auto& record) { return notes_.contains(record.first); };
  auto isHeldUp = [=, this] { return !batches_.empty() && std::ranges::any_of(batches_[0].texts, isNoted); };
  if (batches_[0].sent || !isHeldUp()) return sendBatch();
  uploadChanges([=, this](int code) {
    bool goesOn = code > 0 || !isHeldUp();  // what was refused may be another record
    rest(goesOn);
    if (!goesOn) batchFailed();
  });
}

void Mirror::sendBatch() {
  Value data = Value::record();
  for (const auto& [key, text] : batches_[0].texts) data.set(std::to_string(key), text);
  batches_[0].sent = true;
  send(data, [this](int code, const Value& reply) {
    rest(!isSilence(code));
    // Unless the batch has been given up in the meantime.
    if (!batches_.empty() && batches_[0].sent) batchAnswered(code, reply);
  });
}

void Mirror::batchAnswered(int code, const Value& reply) {
  bool good = code > 0 && reply["success_list"].size() >= batches_[0].texts.size();
  bool refused = code == Client::REQUEST_RESULT_TOKEN_ERROR || code == Client::REQUEST_RESULT_LOGIC_ERROR;
  if (good)
    batchTaken();
  else if (refused)
    endBatch(false);
  else
    batchFailed();
}

void Mirror::batchTaken() {
  base::Ref<Mirror> self(this);
  Batch batch = std::move(batches_[0]);
  batches_.pop_front();
  for (const auto& [key, text] : batch.texts) texts_[key] = text;
  batch.answer(true);
  for (const auto& [key, text] : batch.texts)
    if (notes_.contains(key)) keep(key);
}

// Where the line has been silent for long, the player doesn't wait for more of it.
void Mirror::batchFailed() {
  constexpr int kSendings = 5;
  if (!batches_.empty() && (++batches_[0].failures == kSendings || isLineAway_)) endBatch(batches_[0].sent);
}

// Gives the first batch up. `unsure`: the service may have taken it after all, so its records go up as the player has
// them.
void Mirror::endBatch(bool unsure) {
  base::Ref<Mirror> self(this);
  Batch batch = std::move(batches_[0]);
  batches_.pop_front();
  for (const auto& [key, text] : batch.texts)
    if (unsure || notes_.contains(key)) note(key);
  tellRefusal(batch.answer);
}

void Mirror::endBatches() {
  base::Ref<Mirror> self(this);
  for (const Batch& batch : std::exchange(batches_, {})) tellRefusal(batch.answer);
}

void Mirror::tellRefusal(const std::function<void(bool)>& answer) const {
  profile::shown().toast(isLineAway_ ? Text::TEXT_NEED_NETWORK_TIPS : Text::TEXT_ONLINE_SAVE_DATA_ERROR);
  answer(false);
}

// --- score boards ---

static const std::string& unsent(int board) {
  if (board == Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE)
    return Text::TEXT_ONLINE_USER_UPLOAD_PVP_SCORE_TOTAL_RANK_FAILED;
  if (board == Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE)
    return Text::TEXT_ONLINE_USER_UPLOAD_PVP_SCORE_WEEKLY_RANK_FAILED;
  return Text::TEXT_ONLINE_USER_UPLOAD_VS_SCORE_FAILED;
}

void Mirror::uploadScores(int board, int first, int second) {
  if (!Player::ByItself::alive) play();
  std::int64_t now = profile::Calendar::getServerTime();
  Place place{board, profile::Calendar::week(now * 1000)};
  scores_[place] = {first, second, now};
  dueScores_.insert(place);
  keepScores();
  timer_.start();
  next();
}

void Mirror::keepScores() {
  std::vector<Value> all;
  for (const auto& [place, score] : scores_)
    all.push_back(Value::list({place.first, score.first, score.second, score.time}));
  setWaiting(kScores, all.empty() ? Value() : Value::list(std::move(all)));
}

void Mirror::recallScores() {
  for (const Value& score : store_->get(kScores).items()) {
    std::int64_t time = score.at(3).integer();
    scores_[{int(score.at(0).integer()), profile::Calendar::week(time * 1000)}] = {
        int(score.at(1).integer()), int(score.at(2).integer()), time};
  }
  if (!scores_.empty()) timer_.start();
}

void Mirror::uploadScore(Place place, Told told) {
  const Score score = scores_.at(place);
  auto answered = [this, place, time = score.time, told = std::move(told)](int code, const Value& reply) {
    hear(code, reply);
    auto found = scores_.find(place);
    // The score is still the one that was uploaded, and no better one has replaced it.
    bool isSame = found != scores_.end() && found->second.time == time;
    if (isSame && code > 0)
      scores_.erase(found);
    else if (isSame && !isSilence(code) && code != Client::REQUEST_RESULT_TOKEN_ERROR)
      scoreRefused(place);
    keepScores();
    told(code);
  };
  profile::Calendar::Moment won(score.time);  // the score counts for the week in which it was won
  client_->saveNumeric(place.first, fmt::format("{},{}", score.first, score.second), {scope_, answered});
}

void Mirror::scoreRefused(Place place) {
  constexpr int kSendings = 6;
  if (++scores_[place].refusals < kSendings) return;
  scores_.erase(place);
  profile::shown().toast(unsent(place.first));
}

}  // namespace online
