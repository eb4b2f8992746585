#pragma once
// The data in the messages between two devices and their room. Each type of record has a list of its fields, with the
// names that devices use, the names that the room uses, and the valid range of numbers. Records from the network are
// read through these lists, which check them.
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
  bool isPlayer = false;  // the unit fights for the left side, as the host sees it
  bool isDead = false;
  double hp = 0;
  int x = 0, y = 0;  // position as the host sees it
  Buffs buffs;
};

struct SoldierRecord {  // a soldier that a player sends onto the lane
  int type = 0, index = 0;
};

struct JoinRecord {              // the data about a player that the opponent's game shows
  std::string userID, nickName;  // set by the room, so that players can't use another name
  int pvpCharacterShowID = 0, pvpSceneShowID = 0, pvpBaseShowID = 0;
  int pvpScoreLevel = 0, pvpScoreTotalRank = 0, pvpWinningStreakCurrent = 0, pvpLosingStreakCurrent = 0;
};

struct MagicRecord {
  static constexpr int kNowhere = std::numeric_limits<int>::min();
  enum Range { BeforeFront = 1, OwnBase = 2, AtCell = 1000 };
  bool isHost = false;  // corrected by the room, like `userID`, so that nobody can cast in the opponent's name
  std::string userID;
  int magicRangeType = AtCell, magicID = 0;
  bool isUserPlayer = false;  // the magic helps the left side, as the sender sees it
  int targetCol = kNowhere, targetRow = kNowhere;
};

struct ResultRecord {
  bool isHost = false;  // whether the sender is the host
  std::string userID;
  int isWinner = -1;  // 0: the host has won, 1: the host has lost
};

template <class Record>
struct Field {
  using Member = std::variant<int Record::*, double Record::*, bool Record::*, std::string Record::*, Buffs Record::*>;
  // Numbers and texts need limits. For a text, `most` is the greatest length.
  constexpr Field(const char* deviceName, const char* roomName, Member member, double least, double most)
      : deviceName(deviceName), roomName(roomName), member(member), least(least), most(most) {}
  constexpr Field(const char* deviceName, const char* roomName, bool Record::* member)
      : Field(deviceName, roomName, member, 0, 1) {}
  constexpr Field(const char* deviceName, const char* roomName, Buffs Record::* member)
      : Field(deviceName, roomName, member, 0, 0) {}

  const char *deviceName, *roomName;  // names in messages from a device, and in those from the room
  Member member;
  double least, most;
};
std::span<const Field<lane::BuffLanx>> fieldsOf(const lane::BuffLanx&);
std::span<const Field<UnitRecord>> fieldsOf(const UnitRecord&);
std::span<const Field<SoldierRecord>> fieldsOf(const SoldierRecord&);
std::span<const Field<JoinRecord>> fieldsOf(const JoinRecord&);
std::span<const Field<MagicRecord>> fieldsOf(const MagicRecord&);
std::span<const Field<ResultRecord>> fieldsOf(const ResultRecord&);

enum class Sender { Device, Room };

// Reads one record, with the names of either a device or the room. A missing field keeps its default. Returns nothing
// if a number is invalid or out of range.
template <class Record>
std::optional<Record> read(const base::Value& value);
// Reads a list of records, without the invalid ones. It returns at most 300, which is more than a battle can have.
template <class Record>
std::vector<Record> readAll(const base::Value& list);
template <class Record>
base::Value write(const Record& record, Sender sender);
template <class Record>
base::Value writeAll(const std::vector<Record>& records, Sender sender);

int clampedInt(const base::Value& value, int most);  // the value as a whole number, limited to 0 … `most`

// Returns the text at `index` in a message. If `flagIndex` is given, the value there says whether the text is
// compressed.
std::string textOf(const base::Value& values, std::size_t index, int flagIndex = -1);

// --- Implementation ---

// `assign` and `write` aren't inlined, since the compiler would then print false warnings (-Warray-bounds) about types
// of members that a record doesn't have.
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
      double number = given ? given.real(std::numeric_limits<double>::quiet_NaN()) : double(own);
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
    if (!assign(record, field, value.has(field.deviceName) ? value[field.deviceName] : value[field.roomName]))
      return {};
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
[[gnu::noinline]] base::Value write(const Record& record, Sender sender) {
  base::Value value = base::Value::record();
  for (const Field<Record>& field : fieldsOf(record))
    std::visit(
        [&](auto member) {
          const char* name = sender == Sender::Device ? field.deviceName : field.roomName;
          if constexpr (std::is_same_v<std::remove_cvref_t<decltype(record.*member)>, Buffs>)
            value.set(name, writeAll(record.*member, sender));
          else
            value.set(name, record.*member);
        },
        field.member);
  return value;
}

template <class Record>
base::Value writeAll(const std::vector<Record>& records, Sender sender) {
  base::Value list = base::Value::list();
  for (const Record& record : records) list.push(write(record, sender));
  return list;
}

}  // namespace versus
