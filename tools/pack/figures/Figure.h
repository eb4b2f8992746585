#pragma once
// A figure of the sheets and what its parts do in an action. The rules stand in content/art/moves/moves.md.
#include <array>
#include <pugixml.hpp>
#include <set>

#include "base/Geometry.h"
#include "pack/figures/Moves.h"
#include "pack/figures/Sheets.h"

namespace pack {

class Figure {
 public:
  Figure(const Tables& tables, const std::string& name, const Sheets::Symbol& symbol);

  // What turns about one joint, whatever looks it has. The first is `all`, the whole figure.
  struct Part {
    std::string name;
    base::Point joint;
    int parent;
  };
  // A part as it is drawn: one group for each look, in the order of the drawing.
  struct Group {
    pugi::xml_node node;
    int part;
    std::string variant;
    bool hidden;    // as drawn
    bool onGround;  // a shadow
    base::Point joint;
    int inside;  // the group that encloses it, or -1
    int hangs;   // the part that it hangs on though it lies elsewhere, or -1
  };

  // An unbroken run of drawing between two parts: one picture, which moves as a whole.
  struct Run {
    std::size_t group;  // the number of groups: in none, never moves
    std::string drawing;
  };

  int part(const std::string& name) const;   // -1 when the drawing has none; knows arm-fore and leg-hind
  std::vector<std::string> actions() const;  // its own first
  std::string option(const std::string& name) const;
  std::size_t holder(std::size_t group) const;  // the group that it hangs on; the number of groups: the whole figure
  base::Point origin() const;                   // where the game's point lies in the symbol
  bool looksLeft() const { return flip.a < 0; }

  std::string name;
  const Sheets::Symbol& symbol;
  double width, height;
  base::Matrix flip;  // figures move as if they looked right
  std::vector<Part> parts;
  std::vector<Group> groups;
  std::vector<Run> runs;            // from the back to the front
  std::vector<const Table*> chain;  // from the kind to the figure itself

 private:
  void collect(pugi::xml_node around, int group, const std::string& open, const std::string& close);
  const Group* firstOf(int part) const;
};

class Move {
 public:
  Move(const Figure& figure, const std::string& action);

  // What the tables say of a part at a time.
  struct Local {
    std::array<double, kNumbers> value{0, 0, 0, 0, 1, 1, 1};
    std::string_view look;
    double wide() const { return value[kSize] * value[kWide] / (1 - value[kSquash] / 100); }
    double tall() const { return value[kSize] * value[kTall] * (1 - value[kSquash] / 100); }
  };
  Local local(int part, double time) const;

  base::Matrix joint(int part, double time) const;  // how a part lies in the drawing

  struct Piece {
    bool shown = false;
    base::Matrix place;
  };
  // How each group of the figure lies in the drawing; the last one stands for all that is in no group.
  std::vector<Piece> pose(double time) const;

  double shadowSize(const Local& own, const Local& all) const;  // smaller the higher the figure is
  std::set<double> keyMoments() const;

  // Evenly spaced moments of a sequence's pictures; one falls on the blow, the one with the number `blow()`.
  std::vector<double> frames(double every = 0) const;
  int blow(double every = 0) const;

  void stand();                         // as drawn, nothing moves
  void wear(const std::string& looks);  // in place of all looks of the action
  void hide(const std::string& parts);  // joined by +

  const Figure& figure;
  double length = 0, every = 40;
  std::optional<double> hit;
  bool loop = false;

 private:
  struct Late {
    double turn, y;
  };
  double phase(double time) const;
  base::Matrix matrix(int part, double time) const;  // as if the figure looked right
  void step(Local& got, int part, double time, const Keys& keys) const;
  base::Matrix place(const Local& at, base::Point joint, const base::Matrix& outer) const;
  std::vector<Late> spring(int part, const std::vector<double>& weight) const;
  bool showing(const Figure::Group& group, const Local& own, const Local& all) const;

  std::vector<std::array<Keys, kChannels>> rows_;  // by part
  std::vector<std::vector<Late>> springs_;
  std::vector<bool> hidden_;
  double speed_ = 0;
};

}  // namespace pack
