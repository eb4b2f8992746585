#pragma once
// How the texts of sounds are laid out: a line at the margin, and the indented lines that belong to it.
#include <string>
#include <string_view>
#include <vector>

#include "pack/Scanner.h"

namespace pack::sound {

struct Line {
  int number = 0;
  bool apart = false;  // an empty line stands above it
  std::vector<std::string> words;
};

struct Block {
  Line head;
  std::vector<Line> lines;
};

// A "#" that stands alone begins a comment.
std::vector<Block> readBlocks(std::string_view text);

std::vector<std::string> wordsOf(const std::string& text);
double numberOf(std::string_view word, int line);

// Pairs of a word and its number, from the given place on. Only the words in `known` may occur; they hold the
// defaults.
struct Option {
  std::string_view name;
  double* value;
};
void readOptions(const Line& line, std::size_t from, std::initializer_list<Option> known);

}  // namespace pack::sound
