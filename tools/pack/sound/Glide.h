#pragma once
// A value on its way: 2>0:120 falls from 2 to 0 within 120 ms; 1x~2x:80~1x:40 goes there and back.
#include <string_view>
#include <vector>

namespace pack::sound {

double fall(double u);  // from 1 to 0 while u goes from 0 to 1: quick at first, then slower and slower
double rise(double u);  // from 0 to 1, gently at both ends

// Octaves above 1 Hz of a note name such as Bb3.
double notePitch(std::string_view name, int line);

class Glide {
 public:
  static Glide number(std::string_view text, int line);
  // Frequencies are held in octaves; those that end in x count from the played note.
  static Glide frequency(std::string_view text, int line);

  double at(double ms, double note) const;
  double start() const { return start_.value; }

 private:
  struct Value {
    double value = 0;
    bool relative = false;
    double on(double note) const { return relative ? value + note : value; }
  };
  struct Leg {
    bool quick;
    Value target;
    double ms;
  };
  template <class Read>
  static Glide read(std::string_view text, int line, Read&& value);
  static Value frequencyOf(std::string_view word, int line);

  Value start_;
  std::vector<Leg> legs_;
};

}  // namespace pack::sound
