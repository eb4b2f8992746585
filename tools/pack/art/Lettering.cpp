#include "pack/art/Lettering.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include "pack/art/Drawings.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

using Line = std::u32string;

using platform::isBlank;

// Whether a letter is Greek, Cyrillic, or of another alphabet that Dosis and Cherry Bomb lack.
bool isOtherAlphabet(char32_t c) { return c >= 0x370 && c < 0x1E00; }
bool isChineseOrKorean(char32_t c) { return c >= 0x2E80; }

// Estimates the width of a character, as a share of the font size. It doesn't measure the installed typefaces, because
// the package must be the same on every machine.
double widthOf(char32_t c, bool isHeadline) {
  if (isChineseOrKorean(c)) return c > 0xABFF ? 0.9 : 1;
  if (isOtherAlphabet(c)) return 0.7;
  static constexpr std::pair<double, std::u32string_view> widths[] = {
      {.2, U" ',.:;`"},          {.27, U"!Iijl|\"1"},   {.35, U"()[]ft^_"}, {.41, U"-\\r{}~"}, {.45, U"+<=>?csz"},
      {.5, U"*/2457FLaegkovxy"}, {.6, U"ADHNOQRUVXY&"}, {.7, U"#Mw@"},      {.8, U"%m"},       {.9, U"W"}};
  double width = .55;
  for (auto& [w, letters] : widths)
    if (letters.find(c) != letters.npos) width = w;
  return width * (isHeadline ? 1.2 : 1);
}

double widthOf(const Line& text, bool isHeadline) {
  double sum = 0;
  for (char32_t c : text) sum += widthOf(c, isHeadline);
  return sum;
}

Line stripped(Line line) {
  while (!line.empty() && isBlank(line.back())) line.pop_back();
  return line;
}

std::vector<std::string> splitLines(std::string text) {
  // Most texts use a normal line break, but one uses "/n" instead, and another one "/n/n".
  bool single = false;
  for (std::size_t i = text.find("/n"); i != text.npos; i = text.find("/n", i + 2))
    if (text.compare(i + 2, 2, "/n") != 0 && (i < 2 || text.compare(i - 2, 2, "/n") != 0)) single = true;
  std::vector<std::string> lines;
  for (std::size_t from = 0;;) {
    std::size_t a = text.find('\n', from), b = text.find(single ? "/n" : "/n/n", from);
    std::size_t end = std::min(a, b);
    lines.push_back(text.substr(from, end == text.npos ? end : end - from));
    if (end == text.npos) return lines;
    from = end + (end == a ? 1 : single ? 2 : 4);
  }
}

std::vector<Line> wrap(const std::string& text, bool isHeadline, double maxWidth) {
  std::vector<Line> lines;
  for (const std::string& part : splitLines(text)) {
    Line line;
    for (const Line& piece : platform::splitForWrapping(platform::codePoints(part))) {
      if (!stripped(line).empty() && widthOf(line + stripped(piece), isHeadline) > maxWidth) {
        lines.push_back(stripped(line));
        line = isBlank(piece[0]) ? Line() : piece;
      } else {
        line += piece;
      }
    }
    lines.push_back(stripped(line));
  }
  return lines;
}

void set(pugi::xml_node node, const char* name, const std::string& value) {
  pugi::xml_attribute attribute = node.attribute(name);
  (attribute ? attribute : node.append_attribute(name)).set_value(value.c_str());
}

struct TextLayout {
  std::vector<Line> lines;
  double size, y;  // font size; baseline of the first line
  double lineHeight = 0;
};

// Wraps a text and reduces its font size, starting at `size`, until it fits into the box.
TextLayout wrapIntoBox(
    const std::string& text, bool isHeadline, double size, const std::vector<double>& box, std::string_view align) {
  constexpr double kMinFontSize = 10;
  std::vector<Line> lines{platform::codePoints(text)};
  auto widest = [&] {
    double most = 0;
    for (const Line& line : lines) most = std::max(most, widthOf(line, isHeadline));
    return most;
  };
  for (; size > kMinFontSize; --size) {
    lines = wrap(text, isHeadline, box[2] / size);
    if (double(lines.size()) * size * 1.12 <= box[3] + 4 && widest() * size <= box[2] + 2) break;
  }
  double lineHeight = size * 1.18, below = lineHeight * double(lines.size() - 1);
  double y = align.ends_with("top")      ? box[1] + .92 * size
             : align.ends_with("bottom") ? box[1] + box[3] - .25 * size - below
                                         : box[1] + box[3] / 2 + .35 * size - below / 2;
  return {lines, size, y, lineHeight};
}

TextLayout shrinkToWidth(const std::string& text, bool isHeadline, double fullSize, double maxWidth, double y) {
  Line line = platform::codePoints(text);
  double size = maxWidth ? std::min(fullSize, maxWidth / widthOf(line, isHeadline)) : fullSize;
  return {{line}, size, y - .35 * (fullSize - size)};
}

// Returns how far a centered line must move to the right, as a share of the font size, so that its visible part is in
// the middle. The right side of Chinese punctuation is empty.
double shiftOf(const Line& line) {
  constexpr double kEmptyPart = 0.6;
  const bool endsInPunctuation =
      !line.empty() && std::u32string_view(U"！？。，、：；").find(line.back()) != Line::npos;
  return endsInPunctuation ? kEmptyPart / 2 : 0;
}

void fill(pugi::xml_node node, const std::string& text) {
  bool isHeadline = std::strcmp(node.attribute("font-family").value(), "Cherry Bomb") == 0;
  double fullSize = node.attribute("font-size").as_double(20);
  auto box = node.attribute("data-box");
  auto [lines, size, y, lineHeight] =
      box ? wrapIntoBox(text, isHeadline, fullSize, numbersIn(box.value()), node.attribute("data-align").value())
          : shrinkToWidth(
                text, isHeadline, fullSize, node.attribute("data-fit").as_double(), node.attribute("y").as_double());
  set(node, "y", fmt::format("{:.1f}", y));
  set(node, "font-size", fmt::format("{:g}", size));
  if (auto line = node.attribute("stroke-width"))
    set(node, "stroke-width", fmt::format("{:.1f}", line.as_double() * size / fullSize));
  const bool isCentered = std::strcmp(node.attribute("text-anchor").value(), "middle") == 0;
  auto place = [&, x = node.attribute("x").as_double()](pugi::xml_node part, const Line& line) {
    set(part, "x", fmt::format("{:g}", x + (isCentered ? shiftOf(line) * size : 0)));
  };
  node.remove_children();
  if (lines.size() == 1) {
    place(node, lines[0]);
    node.append_child(pugi::node_pcdata).set_value(platform::utf8(lines[0]).c_str());
    return;
  }
  for (std::size_t i = 0; i < lines.size(); ++i) {
    pugi::xml_node part = node.append_child("tspan");
    place(part, lines[i]);
    if (i) set(part, "dy", fmt::format("{:.1f}", lineHeight));
    part.append_child(pugi::node_pcdata).set_value(lines[i].empty() ? "\u00a0" : platform::utf8(lines[i]).c_str());
  }
}

// Replaces placeholders, such as [%count%], with sample values. The drawing can give its own in `data-with`.
std::string withSamples(std::string text, const std::string& drawingSamples) {
  static constexpr std::pair<const char*, const char*> defaultSamples[] = {
      {"name", "Granny Jo"}, {"count", "3"}, {"level", "5"}, {"time", "2"}};
  for (std::size_t from; (from = text.find("[%")) != text.npos;) {
    std::size_t end = text.find("%]", from);
    if (end == text.npos) break;
    std::string name = text.substr(from + 2, end - from - 2), value;
    for (auto& [n, v] : defaultSamples)
      if (name == n) value = v;
    if (std::size_t at = ("; " + drawingSamples).find("; " + name + "="); at != std::string::npos) {
      std::size_t start = at + name.size() + 1;
      value = drawingSamples.substr(start, drawingSamples.find("; ", start) - start);
    }
    text.replace(from, end + 2 - from, value);
  }
  return text;
}

struct Face {
  const char *language, *name, *replacement, *weight;
};
// Typefaces that replace the one in the drawing if it lacks letters of the text. The first row that fits applies; ""
// fits all languages.
constexpr Face kFaces[] = {
    {"kr", "Cherry Bomb", "Cherry Bomb, BM JUA", "400"},
    {"kr", "Dosis", "Dosis, NanumSquareRound Regular", "800"},
    {"", "Cherry Bomb", "Noto Sans CJK SC", "900"},
    {"", "Dosis", "Dosis, Noto Sans CJK SC", "800"}};

std::string contentOf(pugi::xml_node node) {
  std::string text = node.child_value();
  for (pugi::xml_node part : node.children("tspan")) text += part.child_value();
  return text;
}

}  // namespace

void fillTexts(pugi::xml_node root, const Texts& texts, const std::string& language) {
  for (auto found : root.select_nodes(".//*[@data-language]"))
    if (std::string(found.node().attribute("data-language").value()).find(language) == std::string::npos)
      found.node().parent().remove_child(found.node());
  for (auto found : root.select_nodes(".//text | self::text")) {
    pugi::xml_node node = found.node();
    if (auto key = node.attribute("data-text")) {
      if (const std::string* text = texts.find(key.value(), language))
        fill(node, withSamples(*text, node.attribute("data-with").value()));
    } else if (node.attribute("data-fit")) {  // the same words in all languages
      fill(node, contentOf(node));
    }
    // The renderer leaves a gap in narrow holes, such as in "o", if the outline is wider than the hole. It draws dashed
    // outlines in another way, without gaps. A single dash is longer than any letter.
    if (node.attribute("stroke")) set(node, "stroke-dasharray", "9999");
    std::u32string content = platform::codePoints(contentOf(node));
    if (std::ranges::none_of(content, [](char32_t c) { return isOtherAlphabet(c) || isChineseOrKorean(c); })) continue;
    for (const Face& face : kFaces)
      if ((!*face.language || language == face.language) &&
          std::strcmp(node.attribute("font-family").value(), face.name) == 0) {
        set(node, "font-family", face.replacement);
        set(node, "font-weight", face.weight);
        break;
      }
  }
}

std::pair<std::size_t, std::size_t> countLetters(
    pugi::xml_node node, const Texts& texts, const std::string& language, double smallest) {
  const std::string* text = texts.find(node.attribute("data-text").value(), language);
  std::u32string shorter = platform::codePoints(withSamples(text ? *text : "", node.attribute("data-with").value()));
  const std::size_t length = shorter.size();
  while (!shorter.empty()) {
    shorter.pop_back();
    pugi::xml_document copy;
    fill(copy.append_copy(node), platform::utf8(shorter));
    if (copy.first_child().attribute("font-size").as_double() >= smallest) break;
  }
  return {length, shorter.size()};
}

}  // namespace pack
