/*
 * Keeps one record in the device's store with launches, wins, the first day and the player's
 * answers, and derives from it whether to ask for a rating. `init` and `increaseEventCount` update
 * the counters; a win that fulfils all conditions puts `show` into the popup queue. The form
 * writes the answer back to the same record, where the next check finds it.
 */
#include "game/common/RateBox.h"

#include "engine/config/Config.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/Form.h"
#include "engine/forms/Panel.h"
#include "engine/texts/Text.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"
#include "platform/files/Store.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"

namespace common {
namespace {

using config::ConfigRateBox, config::ConfigVersion;
using texts::Text;

// The record and its fields in the device's store.
constexpr const char* kRecord = "rating";
constexpr const char *kLaunches = "launches", *kEvents = "events", *kFirstDay = "firstDay", *kPutOff = "putOff",
                     *kNever = "never", *kRated = "ratedVersion";

base::Ref<platform::Store> store() { return platform::Store::open(profile::Player::DEFAULT_SYSTEM_CACHE_NAME); }
base::Value record() { return store()->get(kRecord); }
// Reads the whole record, changes one field and writes everything back, so the other fields
// survive.
void saveField(const char* field, const base::Value& value) {
  base::Value changed = record();
  changed.set(field, value);
  store()->set(kRecord, changed);
}
// 0 if the field is missing or damaged.
std::int64_t numberOf(const char* field) { return profile::toInt(record()[field]); }
// A missing field counts as 0, so the first call stores 1.
void increment(const char* field) { saveField(field, numberOf(field) + 1); }

// Counts whole blocks of 24 hours, so two moments a few minutes apart can already differ by 1.
std::int64_t today() {
  constexpr std::int64_t kDay = 24 * 60 * 60 * 1000;
  return platform::Clock::wall() / kDay;
}

class RateForm : public forms::Form {
 public:
  explicit RateForm(std::function<void()> closed)
      : Form({.layer = forms::Layer::Confirm, .onClosed = std::move(closed)}) {}

 private:
  static constexpr double kWidth = 560, kHeight = 420, kEdge = 35, kLine = 70;

  void build() override {
    name = "rate";
    addChild(forms::makePanel(kWidth, kHeight));
    addChild(forms::makePanelText({kEdge, 15, kWidth - 2 * kEdge, 50}, Text::TEXT_RATE_BOX_TITLE, 40));
    addChild(forms::makePanelText({kEdge, 70, kWidth - 2 * kEdge, 110}, Text::TEXT_RATE_BOX_MESSAGE, 32));
    // The tap itself marks this version as rated; nothing here waits for a result from the web
    // page.
    answer("now", Text::TEXT_RATE_NOW_LABEL, 0, [] {
      saveField(kRated, ConfigVersion::GAME_VERSION);
      platform::Device::browse(ConfigRateBox::RATE_PAGE_URL);
    });
    answer("later", Text::TEXT_RATE_NOT_NOW_LABEL, 1, [] { saveField(kPutOff, today()); });
    answer("never", Text::TEXT_RATE_NEVER_LABEL, 2, [] { saveField(kNever, true); });
    setPosition((platform::kStageWidth - kWidth) / 2, (platform::kStageHeight - kHeight) / 2);
  }
  void answer(const char* id, const std::string& label, int line, std::function<void()> action) {
    auto button = base::make<platform::Container>();
    button->name = id;
    auto plate = base::make<platform::Shape>();
    plate->beginFill(line == 0 ? 0xC8502D : 0x7A3038);
    plate->drawRoundRect(0, 0, kWidth - 4 * kEdge, kLine - 10, 12, 12);
    button->addChild(plate);
    button->addChild(forms::makePanelText({10, 5, kWidth - 4 * kEdge - 20, kLine - 20}, label, 32));
    // The last of the three buttons starts at 190 + 70 * 2 = 330 and is 60 high, so it ends at
    // 390, within the panel's 420.
    button->setPosition(2 * kEdge, 190 + kLine * line);
    addChild(button);
    bind(button, [this, action = std::move(action)] {
      action();
      close();
    });
  }
  // Leaving with the back key counts as "not now" and starts the cool-down too.
  void back() override {
    saveField(kPutOff, today());
    close();
  }
};

}  // namespace

void RateBox::init() {
  // Written only once, because the minimum number of days is measured from it.
  if (!record().has(kFirstDay)) saveField(kFirstDay, today());
  increment(kLaunches);
  platform::App::activated().add({base::Scope::program(), [] { increment(kLaunches); }});
}

bool RateBox::isCurrentVersionRated() {
  // Compares the version as text: any other version, newer or older, counts as not rated.
  base::Value stored = record();
  return stored.has(kRated) && stored[kRated].text() == ConfigVersion::GAME_VERSION;
}

// All conditions must hold, and an empty page address turns the question off. The cool-down
// applies only once the question has been put off: after "not now" on day 100 and with a cool-down
// of 7, it is due again from day 107.
bool RateBox::areRatingConditionsMet() {
  base::Value stored = record();
  return !ConfigRateBox::RATE_PAGE_URL.empty() && !stored[kNever].boolean() && !isCurrentVersionRated() &&
         numberOf(kLaunches) >= ConfigRateBox::MIN_LAUNCHES_TIL_PROMPT &&
         numberOf(kEvents) >= ConfigRateBox::MIN_EVENTS_TIL_PROMPT &&
         today() - numberOf(kFirstDay) >= ConfigRateBox::MIN_DAYS_TIL_PROMPT &&
         (!stored.has(kPutOff) || today() - numberOf(kPutOff) >= ConfigRateBox::COOL_DOWN_DAYS);
}

void RateBox::increaseEventCount() {
  increment(kEvents);
  // The form may wait in the queue for a while, so `show` checks the conditions again.
  if (areRatingConditionsMet()) core::FuncOrderManager::push(&RateBox::show);
}

// `closed` must be called on both paths, by the form or right here, because the queue waits for it
// before the next popup.
void RateBox::show(std::function<void()> closed) {
  if (areRatingConditionsMet()) return base::make<RateForm>(std::move(closed))->open();
  if (closed) closed();  // the question isn't due any more, because the player has answered it meanwhile
}

}  // namespace common
