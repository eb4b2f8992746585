/*
 * Cuts indented source text into blocks of words and turns pairs of words into numbers. The line
 * number travels with the words, so that later stages can still name the faulty line. A caller
 * first gets its blocks, then passes single lines to readOptions, which writes through the
 * pointers it is given.
 */
#include "pack/sound/Text.h"

#include <algorithm>
#include <iterator>
#include <sstream>
#include <utility>

#include "pack/ContentError.h"

namespace pack::sound {

std::vector<Block> readBlocks(std::string_view text) {
  std::vector<Block> blocks;
  std::istringstream in{std::string(text)};
  std::string line;
  bool isAfterEmptyLine = false;
  for (int number = 1; std::getline(in, line); ++number) {
    Line read{number, false, wordsOf(line)};
    // Tested before the comment is cut off, so a line with only a comment doesn't count as empty,
    // and the flag survives until the next line with words.
    if (read.words.empty()) isAfterEmptyLine = true;
    read.words.erase(std::find(read.words.begin(), read.words.end(), "#"), read.words.end());
    if (read.words.empty()) continue;
    read.isAfterEmptyLine = std::exchange(isAfterEmptyLine, false);
    if (line[0] != ' ' && line[0] != '\t')
      blocks.push_back({std::move(read), {}});
    else if (blocks.empty())
      throw ContentError(number, "there is no line without indentation above this one");
    else
      blocks.back().lines.push_back(std::move(read));
  }
  return blocks;
}

std::vector<std::string> wordsOf(const std::string& text) {
  std::istringstream in(text);
  return {std::istream_iterator<std::string>(in), {}};
}

double numberOf(std::string_view word, int line) {
  Scanner scanner(word, line);
  const double value = scanner.readDouble(-kNoLimit);
  scanner.expectEnd();
  return value;
}

void readOptions(const Line& line, std::size_t from, std::initializer_list<Option> known) {
  for (std::size_t i = from; i < line.words.size(); i += 2) {
    auto option = std::find_if(known.begin(), known.end(), [&](auto& one) { return one.name == line.words[i]; });
    if (option == known.end()) throw ContentError(line.number, "unknown word \"" + line.words[i] + "\"");
    // Must come before the value is read, since i + 1 would lie past the end.
    if (i + 1 == line.words.size()) throw ContentError(line.number, "\"" + line.words[i] + "\" needs a number");
    *option->value = numberOf(line.words[i + 1], line.number);
  }
}

}  // namespace pack::sound
