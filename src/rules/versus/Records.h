#pragma once
// What two devices and their room tell one another during a match. Each record is one list of fields: as a device
// spells them, as the room does, and the range of their numbers. All that comes from outside is read by it.
#include <algorithm>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "base/Value.h"
#include "rules/lane/BuffsPacker.h"

namespace versus {

using Buffs = std::vector<lane::BuffLanx>;

struct UnitRecord {
  int index = 0, type = 0;
  bool isPlayer = false;  // on the left of the host's lane
  bool isDead = false;
  double hp = 0;
  int x = 0, y = 0;  // on the host's lane
  Buffs buffs;
};

struct SoldierRecord {  // a soldier whom a player's board has sent
  int type = 0, index = 0;
};

struct JoinRecord {              // how a player shows himself to the other
  std::string userID, nickName;  // the room writes both
  int pvpCharacterShowID = 0, pvpSceneShowID = 0, pvpBaseShowID = 0;
  int pvpScoreLevel = 0, pvpScoreTotalRank = 0, pvpWinningStreakCurrent = 0, pvpLosingStreakCurrent = 0;
};

struct MagicRecord {
  static constexpr int kNowhere = std::numeric_limits<int>::min();
  enum Range { BeforeFront = 1, OwnBase = 2, AtCell = 1000 };
  bool isHost = false;  // the room writes this and the account, so that nobody can cast as another player
  std::string userID;
  int magicRangeType = AtCell, magicID = 0;
  bool isUserPlayer = false;  // cast for the left side, as the sender sees it
  int targetCol = kNowhere, targetRow = kNowhere;
};

struct ResultRecord {
  int isWinner = 0;  // the host: 0 won, 1 lost
};

template <class Record>
struct Field {
  const char *said, *told;  // the field's name in messages of a device, and in those of the room
  std::variant<int Record::*, double Record::*, bool Record::*, std::string Record::*, Buffs Record::*> member;
  double least = 0, most = 0;
};
std::span<const Field<lane::BuffLanx>> fieldsOf(const lane::BuffLanx&);
std::span<const Field<UnitRecord>> fieldsOf(const UnitRecord&);
std::span<const Field<SoldierRecord>> fieldsOf(const SoldierRecord&);
std::span<const Field<JoinRecord>> fieldsOf(const JoinRecord&);
std::span<const Field<MagicRecord>> fieldsOf(const MagicRecord&);
std::span<const Field<ResultRecord>> fieldsOf(const ResultRecord&);

enum class By { Device, Room };

// Reads one record. The answer is none when a number is missing, is no number, or lies outside its range. Both
// spellings are read.
template <class Record>
std::optional<Record> read(const base::Value& value);
// Reads a list and leaves out broken records, and those beyond the most that a battle can have.
template <class Record>
std::vector<Record> readAll(const base::Value& list);
template <class Record>
base::Value write(const Record& record, By by);
template <class Record>
base::Value writeAll(const std::vector<Record>& records, By by);

int within(const base::Value& value, int most);  // a whole number from 0 on

// The text at a place of a message. The flag, if there is one, says that it came packed.
std::string textOf(const base::Value& values, std::size_t index, int flagIndex = -1);

// --- how it is done ---

// Neither this nor `write` is inline: there the compiler looks for every kind of member in every record.
template <class Record>
[[gnu::noinline]] bool assign(Record& record, const Field<Record>& field, const base::Value& given) {
  auto to = [&](auto member) {
    auto& own = record.*member;
    using Type = std::remove_cvref_t<decltype(own)>;
    if constexpr (std::is_same_v<Type, Buffs>) {
      own = readAll<lane::BuffLanx>(given);
    } else if constexpr (std::is_same_v<Type, std::string>) {
      own = given.text().substr(0, std::size_t(field.most));
    } else if constexpr (std::is_same_v<Type, bool>) {
      own = given.boolean();
    } else {
      double number = given.real(std::numeric_limits<double>::quiet_NaN());
      if (!(number >= field.least && number <= field.most)) return false;
      own = Type(number);
    }
    return true;
  };
  return std::visit(to, field.member);
}

template <class Record>
std::optional<Record> read(const base::Value& value) {
  Record record;
  for (const Field<Record>& field : fieldsOf(record))
    if (!assign(record, field, value.has(field.said) ? value[field.said] : value[field.told])) return {};
  return record;
}

template <class Record>
std::vector<Record> readAll(const base::Value& list) {
  constexpr std::size_t kMost = 300;
  std::vector<Record> records;
  for (const base::Value& value : list.items())
    if (auto record = records.size() < kMost ? read<Record>(value) : std::nullopt) records.push_back(*record);
  return records;
}

template <class Record>
[[gnu::noinline]] base::Value write(const Record& record, By by) {
  base::Value value = base::Value::record();
  for (const Field<Record>& field : fieldsOf(record))
    std::visit(
        [&](auto member) {
          const char* name = by == By::Device ? field.said : field.told;
          if constexpr (std::is_same_v<std::remove_cvref_t<decltype(record.*member)>, Buffs>)
            value.set(name, writeAll(record.*member, by));
          else
            value.set(name, record.*member);
        },
        field.member);
  return value;
}

template <class Record>
base::Value writeAll(const std::vector<Record>& records, By by) {
  base::Value list = base::Value::list();
  for (const Record& record : records) list.push(write(record, by));
  return list;
}

}  // namespace versus
