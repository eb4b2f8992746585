#pragma once
// Access to a record's numbered fields while it is being changed.
#include <initializer_list>
#include <string>

#include "rules/profile/Player.h"

namespace profile {

template <class Field>
struct FieldChanges {
  base::Value& record;
  int get(Field field) const { return toInt(record[std::to_string(field)]); }
  void set(Field field, std::int64_t value) { record.set(std::to_string(field), value); }
  void clear(std::initializer_list<Field> fields) {
    for (Field field : fields) set(field, 0);
  }
};

}  // namespace profile
