#pragma once
// Reads guide scripts, which are written in a small dialect of ECMAScript. There are variables, which can have a type,
// simple values, lists, arithmetic, and calls on `this`, which can be chained. There are no functions, branches or
// loops. Reading a script only returns its calls, and doesn't execute them.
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
  std::string error;  // the first error, with its line; empty if there was none
};
// `names` are variables that the script can use without declaring them.
Script readScript(std::string_view text, std::map<std::string, base::Value> names = {});

}  // namespace guide
