#pragma once
// The records of the players' profiles, and the days on which players have taken an award from the calendar.
#include "service/Call.h"
#include "service/Database.h"

namespace service {

class Profiles {
 public:
  explicit Profiles(Database& data) : data_(data) {}

  base::Value save(const Call& call);
  base::Value saveList(const Call& call);  // saves all records or none
  base::Value load(const Call& call);

  base::Value saveDay(const Call& call);
  base::Value daysOfMonth(const Call& call);

 private:
  base::Value confirm(const Call& call, const base::Value& savedKeys);
  std::string updateRevision(const Call& call);
  void saveRecord(const Call& call, const std::string& key, const std::string& value);
  Database& data_;
};

}  // namespace service
