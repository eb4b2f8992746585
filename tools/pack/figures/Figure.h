#pragma once
// `Figure` is a drawing that is divided into movable parts. `Move` computes the positions of these parts at any time of
// an action. tools/pack/README.md has the formulas.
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
    bool onGround;  // whether it is a shadow, which stays on the ground
    base::Point joint;
    int enclosingGroup;  // index of the group around it, or -1
    int attachedTo;  // index of the part in `data-parent`, with which it moves instead of the group around it, or -1
  };

  // Successive shapes of the same part. They become one picture, which moves as a whole.
  struct Segment {
    std::size_t group;  // index; `groups.size()` if the shapes are in no group
    std::string drawing;
  };

  // Returns the index of a part, or -1. Names can end in "-fore" for the side to which the figure looks, or in "-hind"
  // for the other side.
  int findPart(const std::string& name) const;
  std::vector<std::string> actions() const;  // names; the figure's own actions come before those of its kind
  std::string option(const std::string& name) const;
  // Returns the index of the group with which this group moves, or `groups.size()` if it moves with the whole figure.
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
  // Replaces "-fore" and "-hind" at the end of a part's name with "-r" and "-l", or the other way round if the figure
  // looks to the left.
  std::string sideName(const std::string& name) const;
  const Group* firstGroupOf(int part) const;
};

class Move {
 public:
  Move(const Figure& figure, const std::string& action);

  // The values of all channels of one part at one time.
  struct ChannelValues {
    std::array<double, kNumericChannels> value{0, 0, 0, 0, 1, 1, 1};
    std::string_view look;
    double wide() const { return value[kSize] * value[kWide] / (1 - value[kSquash] / 100); }
    double tall() const { return value[kSize] * value[kTall] * (1 - value[kSquash] / 100); }
  };
  ChannelValues valuesAt(int part, double time) const;

  base::Matrix partTransform(int part, double time) const;  // in coordinates of the drawing

  struct GroupPose {
    bool shown = false;
    base::Matrix transform;
  };
  // Returns the transform of each group at one time, in coordinates of the drawing. The last element is for shapes that
  // are in no group. They never move, not even with the whole figure.
  std::vector<GroupPose> pose(double time) const;

  // Returns the scale of the shadow, which shrinks while the figure rises.
  double shadowSize(const ChannelValues& own, const ChannelValues& all) const;
  std::set<double> keyMoments() const;

  // Returns the times at which a frame animation needs a picture, about `spacing` ms apart. 0 means the interval of the
  // action. The picture with the index `hitIndex()` is exactly at the moment of the hit.
  std::vector<double> frames(double spacing = 0) const;
  int hitIndex(double spacing = 0) const;

  void stopMovement();                       // from now on, the figure stays as it is drawn
  void setLooks(const std::string& looks);   // replaces all looks of the action
  void hideParts(const std::string& parts);  // names of parts, joined by "+"

  const Figure& figure;
  double length = 0, interval = 40;
  std::optional<double> hit;
  bool loop = false;

 private:
  struct SpringLag {
    double turn, y;
  };
  double phase(double time) const;
  // Like `partTransform`, but as if the figure looked right.
  base::Matrix rightFacingTransform(int part, double time) const;
  void addStep(ChannelValues& channels, int part, double time, const Keys& keys) const;
  base::Matrix transform(const ChannelValues& at, base::Point joint, const base::Matrix& outer) const;
  std::vector<SpringLag> simulateSpring(int part, const std::vector<double>& settings) const;
  bool isVisible(const Figure::Group& group, const ChannelValues& own, const ChannelValues& all) const;

  std::vector<std::array<Keys, kChannelCount>> rows_;  // the keys of each part and channel
  std::vector<std::vector<SpringLag>> springs_;
  std::vector<bool> hidden_;
  double speed_ = 0;
};

}  // namespace pack
