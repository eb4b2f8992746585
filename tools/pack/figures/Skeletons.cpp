// The format of a skeleton's JSON file, which `platform::SkeletonData` reads:
//
//   {"box": [x, y, width, height],
//    "parts": [{"name": "all", "x": 0, "y": 0}, {"name": "body", "in": 0, "x": 0, "y": -12}, …],
//    "pictures": [{"name": "body-1", "part": 1, "x": -26, "y": -58}, …],
//    "animations": {"DaiJi": {"length": 4, "keys": {"1": {"turn": [0,-2, 1.2,2, 4,-2], "alpha": [0,1, 3,1, 3,0]}}}}}
//
// Units are pixels of the stage, degrees clockwise and seconds. The origin is the figure's position in the game.
//
//   box         The frame of the drawing. With several figures, it contains all their frames.
//   parts       `in` is the index of the part's parent, which always comes earlier in the list. A part without `in`
//               hangs on the skeleton itself. `x` and `y` are the joint about which the part turns, relative to the
//               joint of its parent. `alpha` is the opacity at rest, 1 if missing.
//   pictures    From back to front. `name` is the picture's name in the atlas. `part` is the index of the part with
//               which it moves. `x` and `y` are its upper left corner before trimming, relative to the joint of that
//               part.
//   animations  `keys` has an entry for each part that moves, by the part's index. Its channels are `x` and `y`, which
//               are added to the position at rest, `turn`, the factors `wide` and `tall`, and `alpha`. If a channel is
//               missing, its value stays as at rest. A channel is a list: time, value, time, value, … Between two
//               times, the value changes evenly. Two values at the same time make a jump. Before the first and after
//               the last time, the value doesn't change.
//
// The transform of a part is: transform of its parent × shift × rotation × scale. `alpha` only applies to the pictures
// of the part itself, not to the parts that hang on it.
#include "pack/figures/Skeletons.h"

#include <algorithm>
#include <set>

#include "platform/data/Json.h"

namespace pack {
namespace {

using base::Value;

// The names that the game has for actions. Actions that aren't listed keep the name from their table.
constexpr std::pair<const char*, const char*> kActions[] = {
    {"idle", "DaiJi"},
    {"fun", "QuWei"},
    {"pleased", "JingXi"},
    {"frightened", "JingXia"},
    {"hurt", "ShouShang"},
    {"cheer", "QingZhu"},
    {"defeat", "ShiBai"},
    {"out", "ZuanChu"},
    {"in", "ZuanHui"},
    {"laugh", "DaXiao"},
    {"magic", "MoFa"},
    {"tremble", "ChanDou"},
    {"cry", "KuQi"},
    {"walk", "XingZou"},
    {"rest", "XiuXian"},
    {"think", "SiKao"},
    {"ponder", "SiKaoForStill"},
    {"await", "RengQian"},
    {"enter", "ChuXian"},
    {"trumpet", "ChuiLaBa"},
    {"to-silver", "TieBianYin"},
    {"to-gold", "TieBianJin"},
    {"iron-blow", "TieChui"},
    {"silver-blow", "YinChui"},
    {"gold-blow", "JinChui"},
    {"loading", "Loading"},
};

std::string gameName(const std::string& action) {
  for (auto& [ours, games] : kActions)
    if (action == ours) return games;
  return action;
}

constexpr double kSampleInterval = 1000. / 60;  // ms
constexpr double kMargin = 40;                  // px by which parts may reach beyond the frame of their drawing

struct Sample {
  double time, value;  // time in s
};

// Copies the samples after `from`, up to `to`, into `kept`. Leaves out samples that are close enough to the straight
// line between their neighbors.
void simplify(
    const std::vector<Sample>& all, std::size_t from, std::size_t to, double tolerance, std::vector<Sample>& kept) {
  std::size_t farthest = from;
  double maxDeviation = tolerance;
  for (std::size_t i = from + 1; i < to; ++i) {
    double share = (all[i].time - all[from].time) / (all[to].time - all[from].time);
    double deviation = std::abs(all[from].value + share * (all[to].value - all[from].value) - all[i].value);
    if (deviation > maxDeviation) {
      farthest = i;
      maxDeviation = deviation;
    }
  }
  if (farthest != from) {
    simplify(all, from, farthest, tolerance, kept);
    simplify(all, farthest, to, tolerance, kept);
  } else {
    kept.push_back(all[to]);
  }
}

double rounded(double value) { return std::round(value * 1000) / 1000 + 0.; }

Value flatList(const std::vector<Sample>& keys) {
  Value list = Value::list();
  for (const Sample& key : keys) {
    list.push(rounded(key.time));
    list.push(rounded(key.value));
  }
  return list;
}

// Adds a channel, unless its value is always `rest`.
void setChannel(Value& part, const char* name, const std::vector<Sample>& all, double tolerance, double rest) {
  if (std::all_of(all.begin(), all.end(), [&](const Sample& s) { return std::abs(s.value - rest) < tolerance; }))
    return;
  std::vector<Sample> kept{all.front()};
  simplify(all, 0, all.size() - 1, tolerance, kept);
  if (std::abs(kept.front().value - kept.back().value) < 1e-9 && kept.size() == 2) kept.pop_back();
  part.set(name, flatList(kept));
}

// Adds the opacity, which changes abruptly. So each change needs two keys at the same time: the old and the new value.
void setOpacity(Value& part, const std::vector<Sample>& all, double rest) {
  std::vector<Sample> kept{all.front()};
  for (std::size_t i = 1; i < all.size(); ++i)
    if (all[i].value != all[i - 1].value) {
      kept.push_back({all[i].time, all[i - 1].value});
      kept.push_back(all[i]);
    }
  if (kept.size() > 1 || kept[0].value != rest) part.set("alpha", flatList(kept));
}

}  // namespace

void Skeleton::add(const Figure& figure) {
  base::Point origin = figure.origin();
  box_ = box_.united({-origin.x, -origin.y, figure.width, figure.height});

  // Adds the parts so that each comes after the one that it hangs on. `partIndexes` has the index of each group's part
  // in the skeleton; the last element is for the whole figure.
  std::size_t wholeFigure = figure.groups.size();
  std::vector<std::size_t> partIndexes(wholeFigure + 1, std::size_t(-1));
  partIndexes[wholeFigure] = parts_.size();
  base::Point whole = figure.parts[0].joint;
  parts_.push(Value::record({{"name", "all"}, {"x", rounded(whole.x - origin.x)}, {"y", rounded(whole.y - origin.y)}}));
  auto addPart = [&](auto& self, std::size_t index) -> void {
    if (partIndexes[index] != std::size_t(-1)) return;
    const Figure::Group& group = figure.groups[index];
    std::size_t outer = figure.parentGroup(index);
    if (outer != wholeFigure) self(self, outer);
    base::Point from = group.onGround ? origin : outer == wholeFigure ? whole : figure.groups[outer].joint;
    Value part = Value::record({{"name", figure.parts[std::size_t(group.part)].name}});
    if (!group.onGround) part.set("in", partIndexes[outer]);
    part.set("x", rounded(group.joint.x - from.x));
    part.set("y", rounded(group.joint.y - from.y));
    if (group.hidden) part.set("alpha", 0);
    partIndexes[index] = parts_.size();
    parts_.push(part);
  };
  for (std::size_t i = 0; i < wholeFigure; ++i) addPart(addPart, i);

  addPictures(figure, partIndexes);
  for (const std::string& action : figure.actions()) addAnimation(figure, action, partIndexes);
}

void Skeleton::addPictures(const Figure& figure, const std::vector<std::size_t>& partIndexes) {
  base::Rect frame{-kMargin, -kMargin, figure.width + 2 * kMargin, figure.height + 2 * kMargin};
  std::map<std::string, int> count;
  for (const Figure::Segment& segment : figure.segments) {
    bool isInNoGroup = segment.group == figure.groups.size();
    const Figure::Group* group = isInNoGroup ? nullptr : &figure.groups[segment.group];
    base::Point joint = group ? group->joint : figure.parts[0].joint;
    auto same = std::find_if(pictures_.begin(), pictures_.end(), [&](auto& p) { return p.drawing == segment.drawing; });
    std::string name = same == pictures_.end() ? "" : same->name;
    if (name.empty()) {
      name = figure.name + "-" + (group ? figure.parts[std::size_t(group->part)].name : "all");
      name += "-" + std::to_string(++count[name]);
      pictures_.push_back({name, segment.drawing, figure.symbol.sheet, frame});
    }
    pictureEntries_.push(Value::record(
        {{"name", name},
         {"part", partIndexes[segment.group]},
         {"x", rounded(frame.x - joint.x)},
         {"y", rounded(frame.y - joint.y)}}));
  }
}

// Returns which groups the animation needs: those that are visible in at least one pose, and all groups that move them.
// The last element is for the whole figure.
static std::vector<bool> neededGroups(const Figure& figure, const std::vector<std::vector<Move::GroupPose>>& poses) {
  std::vector<bool> needed(figure.groups.size() + 1);
  needed.back() = true;
  for (std::size_t i = 0; i < figure.groups.size(); ++i)
    if (std::any_of(poses.begin(), poses.end(), [&](auto& pose) { return pose[i].shown; }))
      for (std::size_t up = i; !needed[up]; up = figure.parentGroup(up)) needed[up] = true;
  return needed;
}

// Adds the movement of a group, sampled at these times. If `group` is null, adds the movement of the whole figure.
static void setMotion(
    Value& part, const Figure& figure, const Move& move, const Figure::Group* group, const std::vector<double>& times) {
  const double mirror = figure.looksLeft() ? -1 : 1;
  const bool onGround = group && group->onGround;
  std::vector<Sample> x, y, turn, wide, tall;
  for (double time : times) {
    double at = time / 1000;
    Move::ChannelValues all = move.valuesAt(0, time), own = group ? move.valuesAt(group->part, time) : all;
    double size = onGround ? move.shadowSize(own, all) : 1;
    x.push_back({at, mirror * (onGround ? all : own).value[kX]});
    y.push_back({at, onGround ? 0 : own.value[kY]});
    turn.push_back({at, onGround ? 0 : mirror * own.value[kTurn]});
    wide.push_back({at, onGround ? size : own.wide()});
    tall.push_back({at, onGround ? size : own.tall()});
  }
  setChannel(part, "x", x, 0.1, 0);
  setChannel(part, "y", y, 0.1, 0);
  setChannel(part, "turn", turn, 0.2, 0);
  setChannel(part, "wide", wide, 0.01, 1);
  setChannel(part, "tall", tall, 0.01, 1);
}

void Skeleton::addAnimation(
    const Figure& figure, const std::string& action, const std::vector<std::size_t>& partIndexes) {
  Move move(figure, action);
  std::set<double> moments = move.keyMoments();
  for (double time = 0; time < move.length; time += kSampleInterval) moments.insert(time);
  moments.insert(move.length);
  moments.erase(moments.upper_bound(move.length), moments.end());

  // The last sample of a loop is slightly before its end, because at the end itself the next round begins.
  std::vector<double> times;
  std::vector<std::vector<Move::GroupPose>> poses;
  for (double time : moments) {
    times.push_back(move.loop ? std::min(time, move.length - 1e-3) : time);
    poses.push_back(move.pose(times.back()));
  }
  const std::vector<bool> needed = neededGroups(figure, poses);
  Value keys = Value::record();
  for (std::size_t i = 0; i < partIndexes.size(); ++i) {
    const Figure::Group* group = i < figure.groups.size() ? &figure.groups[i] : nullptr;
    Value part = Value::record();
    if (needed[i]) setMotion(part, figure, move, group, times);
    if (group) {
      std::vector<Sample> alpha;
      for (std::size_t k = 0; k < times.size(); ++k) alpha.push_back({times[k] / 1000, double(poses[k][i].shown)});
      setOpacity(part, alpha, !group->hidden);
    }
    if (part.size()) keys.set(std::to_string(partIndexes[i]), part);
  }
  std::string name = gameName(action);
  Value animation = animations_[name];
  if (animation.isNone()) {
    animation = Value::record({{"length", rounded(move.length / 1000)}, {"keys", keys}});
  } else {  // another figure of this skeleton has the same action
    Value allKeys = animation["keys"];
    for (auto& [part, channels] : keys.fields()) allKeys.set(part, channels);
    animation.set("keys", allKeys);
  }
  animations_.set(name, animation);
}

Value Skeleton::data() const {
  return Value::record(
      {{"box", Value::list({box_.x, box_.y, box_.width, box_.height})},
       {"parts", parts_},
       {"pictures", pictureEntries_},
       {"animations", animations_}});
}

}  // namespace pack
