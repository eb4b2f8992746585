#pragma once
// Reads the text files in content/sound. They consist of blocks: a line without indentation, and the indented lines
// that belong to it.
#include <string>
#include <string_view>
#include <vector>

#include "pack/Scanner.h"

namespace pack::sound {

struct Line {
  int number = 0;
  bool isAfterEmptyLine = false;  // even if comments come between them
  std::vector<std::string> words;
};

struct Block {
  Line head;
  std::vector<Line> lines;
};

// A "#" begins a comment if it is a word of its own, unlike in "C#5".
std::vector<Block> readBlocks(std::string_view text);

std::vector<std::string> wordsOf(const std::string& text);
double numberOf(std::string_view word, int line);

// Reads the options of a line, which are pairs of a name and a number, and begin at the index `from` of its words. A
// name that isn't in `known` is an error. The values of missing options don't change.
struct Option {
  std::string_view name;
  double* value;
};
void readOptions(const Line& line, std::size_t from, std::initializer_list<Option> known);

}  // namespace pack::sound
