#pragma once
// A signed-in account that keeps what it is given.
#include <map>

#include "rules/profile/PlayerDataOnline.h"

struct Account : profile::PlayerDataOnline {
  std::string accountName() const override { return "anna"; }
  std::string userID() const override { return "77"; }
  std::string nickName() const override { return "Anna"; }
  int socialPlatform() const override { return -1; }
  int curDifficultyMode() const override { return 0; }
  base::Value record(int key) const override {
    auto found = records.find(key);
    return found == records.end() ? base::Value() : found->second.copy();
  }
  void save(int key, const base::Value& record, bool upload) override {
    records[key] = record.copy();
    uploaded += upload;
  }
  void uploadScores(int board, int first, int second) override { boards[board] = {first, second}; }

  std::map<int, base::Value> records;
  std::map<int, std::pair<int, int>> boards;
  int uploaded = 0;
};
