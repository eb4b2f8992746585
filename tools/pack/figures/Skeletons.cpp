// The form of a skeleton's JSON, which the platform's figures in parts read:
//
//   {"box": [x, y, width, height],
//    "parts": [{"name": "all", "x": 0, "y": 0}, {"name": "body", "in": 0, "x": 0, "y": -12}, …],
//    "pictures": [{"name": "body-1", "part": 1, "x": -26, "y": -58}, …],
//    "animations": {"DaiJi": {"length": 4, "keys": {"1": {"turn": [0,-2, 1.2,2, 4,-2], "alpha": [0,1, 3,1, 3,0]}}}}}
//
// Pixels of the stage, degrees clockwise, seconds; the origin is the point where the figure stands.
//
//   box         bounds of the resting figure
//   parts       joints. `in`: the part that it hangs on, always an earlier one; absent: the skeleton itself. `x`, `y`:
//               from the joint of that part. `alpha`: resting opacity, 1 if absent
//   pictures    from the back to the front: `name` of the atlas' region, the `part` that it moves with, and its upper
//               left corner (untrimmed) from that joint
//   animations  `keys` by index of the part, for each channel a flat list of time, value, time, value …: straight lines
//               between keys, two keys at one time are a jump, before the first and after the last the value stands.
//               Channels: `x` and `y`, added to the resting place; `turn`; `wide` and `tall`, factors; `alpha`. A
//               missing one rests
//
// Place of a part = place of `in` × shift × turn × scale. `alpha` is not handed down: it says whether the part's own
// pictures show.
#include "pack/figures/Skeletons.h"

#include <algorithm>
#include <set>

#include "platform/data/Json.h"

namespace pack {
namespace {

using base::Value;

// The names by which the game asks for actions; others are called as in their table.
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

constexpr double kSample = 1000. / 60;  // ms
constexpr double kMargin = 40;          // parts may reach over the frame of their drawing

struct Sample {
  double time, value;  // time in s
};

// Drops what a straight line between its neighbours gives within the tolerance.
void straighten(
    const std::vector<Sample>& all, std::size_t from, std::size_t to, double tolerance, std::vector<Sample>& kept) {
  std::size_t worst = from;
  double most = tolerance;
  for (std::size_t i = from + 1; i < to; ++i) {
    double share = (all[i].time - all[from].time) / (all[to].time - all[from].time);
    double off = std::abs(all[from].value + share * (all[to].value - all[from].value) - all[i].value);
    if (off > most) {
      worst = i;
      most = off;
    }
  }
  if (worst != from) {
    straighten(all, from, worst, tolerance, kept);
    straighten(all, worst, to, tolerance, kept);
  } else {
    kept.push_back(all[to]);
  }
}

double rounded(double value) { return std::round(value * 1000) / 1000 + 0.; }

Value flat(const std::vector<Sample>& keys) {
  Value list = Value::list();
  for (const Sample& key : keys) {
    list.push(rounded(key.time));
    list.push(rounded(key.value));
  }
  return list;
}

// Sets the channel unless it rests all the time.
void setChannel(Value& part, const char* name, const std::vector<Sample>& all, double tolerance, double rest) {
  if (std::all_of(all.begin(), all.end(), [&](const Sample& s) { return std::abs(s.value - rest) < tolerance; }))
    return;
  std::vector<Sample> kept{all.front()};
  straighten(all, 0, all.size() - 1, tolerance, kept);
  if (std::abs(kept.front().value - kept.back().value) < 1e-9 && kept.size() == 2) kept.pop_back();
  part.set(name, flat(kept));
}

// Opacity jumps; the value before a jump is kept beside the one after it.
void setShown(Value& part, const std::vector<Sample>& all, double rest) {
  std::vector<Sample> kept{all.front()};
  for (std::size_t i = 1; i < all.size(); ++i)
    if (all[i].value != all[i - 1].value) {
      kept.push_back({all[i].time, all[i - 1].value});
      kept.push_back(all[i]);
    }
  if (kept.size() > 1 || kept[0].value != rest) part.set("alpha", flat(kept));
}

}  // namespace

void Skeleton::add(const Figure& figure) {
  base::Point origin = figure.origin();
  box_ = box_.united({-origin.x, -origin.y, figure.width, figure.height});

  // Parts in an order that has what they hang on before them; `places` finds them again, the whole figure last.
  std::size_t none = figure.groups.size();
  std::vector<std::size_t> places(none + 1, std::size_t(-1));
  places[none] = parts_.size();
  base::Point whole = figure.parts[0].joint;
  parts_.push(Value::record({{"name", "all"}, {"x", rounded(whole.x - origin.x)}, {"y", rounded(whole.y - origin.y)}}));
  auto place = [&](auto& self, std::size_t index) -> void {
    if (places[index] != std::size_t(-1)) return;
    const Figure::Group& group = figure.groups[index];
    std::size_t outer = figure.holder(index);
    if (outer != none) self(self, outer);
    base::Point from = group.onGround ? origin : outer == none ? whole : figure.groups[outer].joint;
    Value part = Value::record({{"name", figure.parts[std::size_t(group.part)].name}});
    if (!group.onGround) part.set("in", places[outer]);
    part.set("x", rounded(group.joint.x - from.x));
    part.set("y", rounded(group.joint.y - from.y));
    if (group.hidden) part.set("alpha", 0);
    places[index] = parts_.size();
    parts_.push(part);
  };
  for (std::size_t i = 0; i < none; ++i) place(place, i);

  addPictures(figure, places);
  for (const std::string& action : figure.actions()) addAnimation(figure, action, places);
}

void Skeleton::addPictures(const Figure& figure, const std::vector<std::size_t>& places) {
  base::Rect frame{-kMargin, -kMargin, figure.width + 2 * kMargin, figure.height + 2 * kMargin};
  std::map<std::string, int> count;
  for (const Figure::Run& run : figure.runs) {
    bool loose = run.group == figure.groups.size();
    const Figure::Group* group = loose ? nullptr : &figure.groups[run.group];
    base::Point joint = group ? group->joint : figure.parts[0].joint;
    auto same = std::find_if(pictures_.begin(), pictures_.end(), [&](auto& p) { return p.drawing == run.drawing; });
    std::string name = same == pictures_.end() ? "" : same->name;
    if (name.empty()) {
      name = figure.name + "-" + (group ? figure.parts[std::size_t(group->part)].name : "all");
      name += "-" + std::to_string(++count[name]);
      pictures_.push_back({name, run.drawing, frame});
    }
    draws_.push(Value::record(
        {{"name", name},
         {"part", places[run.group]},
         {"x", rounded(frame.x - joint.x)},
         {"y", rounded(frame.y - joint.y)}}));
  }
}

// Which groups are shown at some time, or hold others that are; the whole figure last.
static std::vector<bool> neededIn(const Figure& figure, const std::vector<std::vector<Move::Piece>>& poses) {
  std::vector<bool> needed(figure.groups.size() + 1);
  needed.back() = true;
  for (std::size_t i = 0; i < figure.groups.size(); ++i)
    if (std::any_of(poses.begin(), poses.end(), [&](auto& pose) { return pose[i].shown; }))
      for (std::size_t up = i; !needed[up]; up = figure.holder(up)) needed[up] = true;
  return needed;
}

// How a group moves through these moments, or the whole figure, which has no group.
static void setMotion(
    Value& part, const Figure& figure, const Move& move, const Figure::Group* group, const std::vector<double>& times) {
  const double mirror = figure.looksLeft() ? -1 : 1;
  const bool onGround = group && group->onGround;
  std::vector<Sample> x, y, turn, wide, tall;
  for (double time : times) {
    double at = time / 1000;
    Move::Local all = move.local(0, time), own = group ? move.local(group->part, time) : all;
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

void Skeleton::addAnimation(const Figure& figure, const std::string& action, const std::vector<std::size_t>& places) {
  Move move(figure, action);
  std::set<double> moments = move.keyMoments();
  for (double time = 0; time < move.length; time += kSample) moments.insert(time);
  moments.insert(move.length);
  moments.erase(moments.upper_bound(move.length), moments.end());

  // A loop's last moment is the end of its round, not the beginning of the next.
  std::vector<double> times;
  std::vector<std::vector<Move::Piece>> poses;
  for (double time : moments) {
    times.push_back(move.loop ? std::min(time, move.length - 1e-3) : time);
    poses.push_back(move.pose(times.back()));
  }
  const std::vector<bool> needed = neededIn(figure, poses);
  Value keys = Value::record();
  for (std::size_t i = 0; i < places.size(); ++i) {
    const Figure::Group* group = i < figure.groups.size() ? &figure.groups[i] : nullptr;
    Value part = Value::record();
    if (needed[i]) setMotion(part, figure, move, group, times);
    if (group) {
      std::vector<Sample> alpha;
      for (std::size_t k = 0; k < times.size(); ++k) alpha.push_back({times[k] / 1000, double(poses[k][i].shown)});
      setShown(part, alpha, !group->hidden);
    }
    if (part.size()) keys.set(std::to_string(places[i]), part);
  }
  std::string name = gameName(action);
  Value animation = animations_[name];
  if (animation.isNone()) {
    animations_.set(name, Value::record({{"length", rounded(move.length / 1000)}, {"keys", keys}}));
  } else {  // another figure of the same skeleton
    Value together = animation["keys"];
    for (auto& [part, channels] : keys.fields()) together.set(part, channels);
  }
}

Value Skeleton::data() const {
  return Value::record(
      {{"box", Value::list({box_.x, box_.y, box_.width, box_.height})},
       {"parts", parts_},
       {"pictures", draws_},
       {"animations", animations_}});
}

}  // namespace pack
