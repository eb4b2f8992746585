#pragma once
// A fake of a new account that has chosen Baby Mode. It is logged in, and keeps the uploaded records in memory. A batch
// of records is accepted or refused when the test calls `answer`.
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"

struct Account : profile::PlayerDataOnline {
  Account() {
    for (const profile::RecordDefinition& definition : profile::PlayerInitData::records())
      records[definition.key] = definition.initial(true);
    records[profile::Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE] = profile::Player::PLAYER_DIFFICULTY_MODE_BABY;
  }
  std::string accountName() const override { return "anna"; }
  std::string userID() const override { return "77"; }
  std::string nickName() const override { return "Anna"; }
  profile::Network socialPlatform() const override { return profile::SNS_LOCAL; }
  base::Value record(int key) const override {
    auto found = records.find(key);
    return found == records.end() ? base::Value() : found->second;
  }
  void save(int key, const base::Value& record) override {
    uploads += !(records[key] == record);
    plays += !profile::Player::MinorChange::alive;
    records[key] = record;
  }
  void saveBatch(const std::map<int, base::Value>& records, std::function<void(bool)> answer) override {
    batches.push_back({records, std::move(answer)});
  }
  void uploadScores(int board, int first, int second) override { scores[board] = {first, second}; }

  void answer(bool accepted) {
    auto [batch, callback] = std::move(batches.at(0));
    batches.erase(batches.begin());
    if (accepted)
      for (auto& [key, record] : batch) records[key] = record;
    callback(accepted);
  }

  std::map<int, base::Value> records;
  std::map<int, std::pair<int, int>> scores;
  std::vector<std::pair<std::map<int, base::Value>, std::function<void(bool)>>> batches;
  int uploads = 0;  // single records that were saved with a new value
  int plays = 0;    // saves of single records that count as playing, so those without a `Player::MinorChange`
};
