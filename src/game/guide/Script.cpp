/*
 * Reads a script in one pass and works out its expressions on the way. `statement` goes down
 * through `sum`, `product`, `chain` and `operand`, and this nesting makes `*` and `/` bind more
 * tightly than `+` and `-`. Variables are looked up while reading, so a script must declare them
 * before it uses them. Each call on `this` is stored with the finished values of its arguments.
 * Errors are thrown as exceptions, which `readScript` turns into a text with the line.
 */
#include "game/guide/Script.h"

#include <fmt/format.h>
#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "base/Object.h"

namespace guide {
namespace {

using base::Value;

// An object of its own, so that `chain` can recognize `this` by identity, even through a variable
// such as `g`.
struct ThisValue : base::Object {};  // the value of `this` in a script

class Reader {
 public:
  Reader(std::string_view text, std::map<std::string, Value> names) : text_(text), names_(std::move(names)) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (text_.starts_with(kByteOrderMark)) text_.remove_prefix(kByteOrderMark.size());
  }

  void read() {
    for (skip(); at_ < text_.size(); skip())
      if (!accept(';')) statement();
  }
  int line() const { return 1 + int(std::count(text_.begin(), text_.begin() + std::ptrdiff_t(at_), '\n')); }
  std::vector<Call> calls;

 private:
  static constexpr int kMaxDepth = 50;

  [[noreturn]] static void fail(const std::string& what) { throw std::runtime_error(what); }

  void skip() {
    // `find` returns `npos` if a comment isn't closed, or if the last line has no line break.
    // `min` turns that into the end of the text.
    for (std::size_t end; at_ < text_.size(); at_ = std::min(end, text_.size())) {
      std::string_view rest = text_.substr(at_);
      if (rest.starts_with("//")) {
        end = text_.find('\n', at_);
      } else if (rest.starts_with("/*")) {
        end = text_.find("*/", at_ + 2);
        if (end != text_.npos) end += 2;
      } else if (std::string_view(" \t\r\n").find(rest[0]) != rest.npos) {
        end = at_ + 1;
      } else {
        return;
      }
    }
  }
  bool accept(char sign) {
    skip();
    if (at_ >= text_.size() || text_[at_] != sign) return false;
    ++at_;
    return true;
  }
  void expect(char sign) {
    if (!accept(sign)) fail(std::string("missing ") + sign);
  }
  std::string identifier() {
    skip();
    std::size_t from = at_;
    while (at_ < text_.size() && (std::isalnum(static_cast<unsigned char>(text_[at_])) || text_[at_] == '_')) ++at_;
    if (from == at_) fail("a name is missing");
    return std::string(text_.substr(from, at_ - from));
  }

  void statement() {
    std::size_t from = at_;
    // Reads one word ahead. If it isn't `var`, the position is set back, and the statement is read
    // as an expression.
    if (!std::isalpha(static_cast<unsigned char>(text_[at_])) || identifier() != "var") {
      at_ = from;
      sum();
    } else {
      std::string name = identifier();
      if (accept(':')) identifier();  // skips the type
      expect('=');
      // The right side is evaluated first, so a variable can't be used in its own first
      // declaration. A second declaration replaces the value.
      names_[name] = sum();
    }
    skip();
    // Only the last statement can do without a semicolon.
    if (at_ < text_.size()) expect(';');
  }

  Value sum() {
    Value result = product();
    for (;;) {
      if (accept('+')) {
        Value more = product();
        // One text is enough to make `+` join instead of add. It works from left to right, so `1 +
        // 2 + "a"` first adds up to 3, and then joins.
        result = result.isText() || more.isText() ? Value(result.text() + more.text()) : result.real() + more.real();
      } else if (accept('-')) {
        result = result.real() - product().real();
      } else {
        return result;
      }
    }
  }
  Value product() {
    Value result = chain();
    for (;;) {
      if (accept('*'))
        result = result.real() * chain().real();
      else if (accept('/'))
        result = result.real() / chain().real();
      else
        return result;
    }
  }
  Value chain() {
    // Parentheses, lists, arguments and minus signs all lead back here, so this limit bounds the
    // whole recursion. An exception leaves `depth_` too high, but it also ends the reading.
    if (++depth_ > kMaxDepth) fail("nested too deeply");
    Value result = operand();
    while (accept('.')) {
      if (result.object() != this_) fail("only functions of `this` can be called");
      Call call{identifier(), {}, line()};
      expect('(');
      call.arguments = list(')');
      // Stored after its arguments have been read, so a call inside the arguments comes first.
      // `result` is still `this`, which lets the next call of the chain follow.
      calls.push_back(std::move(call));
    }
    --depth_;
    return result;
  }
  Value operand() {
    if (accept('-')) return -chain().real();
    if (accept('[')) return Value::list(list(']'));
    if (accept('(')) {
      Value inner = sum();
      expect(')');
      return inner;
    }
    skip();
    // At the end of the text, the blank leads to `identifier`, which reports that a name is
    // missing.
    char next = at_ < text_.size() ? text_[at_] : ' ';
    if (next == '"' || next == '\'') return quoted();
    return std::isdigit(static_cast<unsigned char>(next)) ? number() : valueOf(identifier());
  }
  std::vector<Value> list(char end) {
    std::vector<Value> items;
    if (accept(end)) return items;
    do items.push_back(sum());
    while (accept(','));
    expect(end);
    return items;
  }
  Value quoted() {
    std::string text;
    for (char mark = text_[at_++]; at_ < text_.size() && text_[at_] != '\n'; ++at_) {
      if (text_[at_] == mark) {
        ++at_;
        return text;
      }
      bool escaped = text_[at_] == '\\' && at_ + 1 < text_.size();
      if (escaped) ++at_;
      // Only `n` has a special meaning after a backslash. Other characters stand for themselves,
      // so a quotation mark can be part of the text.
      text += escaped && text_[at_] == 'n' ? '\n' : text_[at_];
    }
    fail("a string has no closing quotation mark");
  }
  Value number() {
    const char *from = text_.data() + at_, *end = text_.data() + text_.size();
    double value = 0;
    std::int64_t whole = 0;
    bool hex = text_.substr(at_, 2) == "0x" || text_.substr(at_, 2) == "0X";
    // `from_chars` doesn't accept the prefix, so hexadecimal numbers start two characters later:
    // `0x1F` gives 31.
    auto [stop, error] = hex ? std::from_chars(from + 2, end, whole, 16) : std::from_chars(from, end, value);
    if (error != std::errc()) fail("invalid number");
    at_ += std::size_t(stop - from);
    return hex ? double(whole) : value;
  }
  Value valueOf(const std::string& name) {
    if (name == "this") return Value(this_);
    if (name == "null") return {};
    if (name == "true" || name == "false") return name == "true";
    auto known = names_.find(name);
    if (known == names_.end()) fail("unknown name: " + name);
    return known->second;
  }

  std::string_view text_;
  std::size_t at_ = 0;
  int depth_ = 0;
  const base::Ref<base::Object> this_ = base::make<ThisValue>();
  std::map<std::string, Value> names_;
};

}  // namespace

Script readScript(std::string_view text, std::map<std::string, Value> names) {
  Reader reader(text, std::move(names));
  try {
    reader.read();
  } catch (const std::exception& error) {
    // The calls read so far are dropped, so a damaged script isn't played in part.
    return {{}, fmt::format("line {}: {}", reader.line(), error.what())};
  }
  return {std::move(reader.calls), ""};
}

}  // namespace guide
