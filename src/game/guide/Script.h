#pragma once
// Guide scripts are a small part of ECMAScript: variables, texts, numbers, sums, and calls on `this`, which may follow
// one another in a chain. No functions, branches or loops. Reading one gives its calls; nothing happens by it.
//
//   var g = this;
//   var pair:String = "pair";
//   g.addMask(pair).addHole(pair, 441, 294, 90, 2 * 79);
#include <map>
#include <string>
#include <vector>

#include "base/Value.h"

namespace guide {

struct Call {
  std::string name;
  std::vector<base::Value> arguments;
  int line;
};

struct Script {
  std::vector<Call> calls;
  std::string error;  // what can't be read, and where; empty: all can
};
// `names`: what a script can use without declaring it.
Script readScript(std::string_view text, std::map<std::string, base::Value> names = {});

}  // namespace guide
