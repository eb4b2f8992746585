#pragma once
// `Figure` is a drawing that is divided into movable parts. `Move` computes how these parts lie at any time of an
// action. content/art/moves/moves.md explains the rules.
#include <array>
#include <pugixml.hpp>
#include <set>

#include "base/Geometry.h"
#include "pack/figures/Moves.h"
#include "pack/figures/Symbols.h"

namespace pack {

class Figure {
 public:
  Figure(const MoveTables& tables, const std::string& name, const Symbols::Symbol& symbol);

  // A movable part, which turns about its joint. Part 0 is `all`, the whole figure.
  struct Part {
    std::string name;
    base::Point joint;
    int parent;
  };
  // An element of the drawing that shows a part in one of its looks. Groups are in the order of the drawing.
  struct Group {
    pugi::xml_node node;
    int part;
    std::string variant;
    bool hidden;    // whether it is hidden in the drawing
    bool onGround;  // it is a shadow, which stays on the ground
    base::Point joint;
    int enclosingGroup;  // index of the group around it, or -1
    int attachedTo;      // the part that it moves with, if it isn't the one around it, or -1
  };

  // Successive shapes of the same part. They become one picture, which moves as a whole.
  struct Segment {
    std::size_t group;  // `groups.size()`: the shapes are in no group, and never move
    std::string drawing;
  };

  int part(const std::string& name) const;   // -1 if there is none; also knows names like arm-fore and leg-hind
  std::vector<std::string> actions() const;  // those of the figure itself come before those of its kind
  std::string option(const std::string& name) const;
  // The index of the group that this group moves with. `groups.size()` stands for the whole figure.
  std::size_t parentGroup(std::size_t group) const;
  base::Point origin() const;  // the point of the drawing that is at the object's position in the game
  bool looksLeft() const { return mirror.a < 0; }

  std::string name;
  const Symbols::Symbol& symbol;
  double width, height;
  base::Matrix mirror;  // mirrors a figure that looks left, since movements are computed for one that looks right
  std::vector<Part> parts;
  std::vector<Group> groups;
  std::vector<Segment> segments;             // from back to front
  std::vector<const MoveTable*> tableChain;  // the tables that apply, from the most general kind to the figure itself

 private:
  void collect(pugi::xml_node element, int group, const std::string& open, const std::string& close);
  const Group* firstOf(int part) const;
};

class Move {
 public:
  Move(const Figure& figure, const std::string& action);

  // The values of all channels of a part at some time.
  struct ChannelValues {
    std::array<double, kNumbers> value{0, 0, 0, 0, 1, 1, 1};
    std::string_view look;
    double wide() const { return value[kSize] * value[kWide] / (1 - value[kSquash] / 100); }
    double tall() const { return value[kSize] * value[kTall] * (1 - value[kSquash] / 100); }
  };
  ChannelValues valuesAt(int part, double time) const;

  base::Matrix joint(int part, double time) const;  // the transform of a part, in coordinates of the drawing

  struct GroupPose {
    bool shown = false;
    base::Matrix transform;
  };
  // Returns the transform of each group at some time, in coordinates of the drawing. The last element is for shapes
  // that are in no group.
  std::vector<GroupPose> pose(double time) const;

  double shadowSize(const ChannelValues& own, const ChannelValues& all) const;  // shrinks while the figure rises
  std::set<double> keyMoments() const;

  // Returns the times of the pictures for a frame animation, about `every` ms apart. The picture with the index
  // `hitIndex()` is exactly at the moment of the hit.
  std::vector<double> frames(double every = 0) const;
  int hitIndex(double every = 0) const;

  void stopMovement();                       // stops all movement, so that the figure stays as drawn
  void setLooks(const std::string& looks);   // replaces all looks of the action
  void hideParts(const std::string& parts);  // names of parts, joined by "+"

  const Figure& figure;
  double length = 0, every = 40;
  std::optional<double> hit;
  bool loop = false;

 private:
  struct SpringLag {
    double turn, y;
  };
  double phase(double time) const;
  base::Matrix matrix(int part, double time) const;  // like `joint`, but for a figure that looks right
  void step(ChannelValues& channels, int part, double time, const Keys& keys) const;
  base::Matrix transform(const ChannelValues& at, base::Point joint, const base::Matrix& outer) const;
  std::vector<SpringLag> simulateSpring(int part, const std::vector<double>& weight) const;
  bool isVisible(const Figure::Group& group, const ChannelValues& own, const ChannelValues& all) const;

  std::vector<std::array<Keys, kChannels>> rows_;  // the keys of each part and channel
  std::vector<std::vector<SpringLag>> springs_;
  std::vector<bool> hidden_;
  double speed_ = 0;
};

}  // namespace pack
