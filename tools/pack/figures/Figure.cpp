/*
 * Splits a drawing into parts, groups and segments, and computes from the movement tables where
 * each group is at a given time. `Figure` collects the pieces once. `Move` then merges the rows of
 * all tables in the chain and simulates the loose parts, and `valuesAt()` combines keys, steps and
 * swing for one part. Positions are computed as if the figure looked right, and `pose()` and
 * `partTransform()` mirror the result at the end. Times are in ms, turns in degrees and lengths in
 * px. A `Move` refers to its `Figure`, which refers to the tables and the symbol, so these must
 * outlive it.
 */
#include "pack/figures/Figure.h"

#include <algorithm>
#include <sstream>

#include "pack/ContentError.h"

namespace pack {
namespace {

constexpr double kSpringStep = 5;  // ms
constexpr double kRadian = base::kPi / 180;

// `find_node()` searches only below the node, so the node's own `data-part` doesn't count. That's
// why `collect()` tests the name separately.
bool holdsParts(pugi::xml_node node) {
  return node.find_node([](pugi::xml_node inner) { return !inner.attribute("data-part").empty(); });
}

bool hasShapes(const std::string& drawing) {
  for (const char* shape : {"<path", "<ellipse", "<circle", "<rect", "<use", "<text", "<poly", "<line", "<image"})
    if (drawing.find(shape) != drawing.npos) return true;
  return false;
}

}  // namespace

Figure::Figure(const MoveTables& tables, const std::string& name, const Symbols::Symbol& symbol)
    : name(name), symbol(symbol), width(symbol.width), height(symbol.height) {
  // Follows `like` from the figure's own table to more general ones and puts each in front, so
  // later tables in the chain override earlier ones. The limit on the size ends the loop if tables
  // refer to each other in a circle.
  for (auto table = tables.find(name); table != tables.end() && tableChain.size() < tables.size();
       table = tables.find(table->second.like))
    tableChain.insert(tableChain.begin(), &table->second);
  // Maps x to width - x: in a drawing 40 px wide, 10 becomes 30. This needs the table chain, and
  // must come before `collect()`, because `sideName()` depends on the direction.
  if (option("looks") == "left") mirror = {-1, 0, 0, 1, width, 0};
  // Must stay the first part, since index 0 means the whole figure everywhere. Its joint is in the
  // middle of the lower edge, where mirroring doesn't move it.
  parts.push_back({"all", {width / 2, height}, -1});
  collect(symbol.node, -1, "", "");
  // Shapes outside all groups were stored with -1, which becomes the largest `std::size_t`, so the
  // minimum turns it into `groups.size()`.
  for (Segment& segment : segments) segment.group = std::min(segment.group, groups.size());
  // All parts must be known here, since a group may move with a part that is drawn later.
  for (Group& group : groups) {
    std::string attachedTo = group.node.attribute("data-parent").value();
    if (attachedTo.empty()) continue;
    // A name that the drawing lacks gives 0, so the group moves with the whole figure.
    group.attachedTo = std::max(findPart(attachedTo), 0);
    // Only the first group of a part decides the part's parent. Groups with its other looks can be
    // attached elsewhere without changing it.
    if (&group == firstGroupOf(group.part)) parts[std::size_t(group.part)].parent = group.attachedTo;
  }
}

// The part must have a group, since the result of the search is used unchecked. `collect()` adds
// each part together with its first group, so only `all` can lack one.
const Figure::Group* Figure::firstGroupOf(int part) const {
  return &*std::find_if(groups.begin(), groups.end(), [&](const Group& group) { return group.part == part; });
}

// Finds the parts, groups and segments in an element of the drawing. `open` and `close` are the tags of all elements
// around it. Each segment gets a copy of these tags, to keep their styles.
void Figure::collect(pugi::xml_node element, int group, const std::string& open, const std::string& close) {
  std::string segment;
  auto endSegment = [&] {
    if (hasShapes(segment)) segments.push_back({std::size_t(group), open + segment + close});
    segment.clear();
  };
  for (pugi::xml_node node : element.children()) {
    std::string name = sideName(node.attribute("data-part").value());
    if (name.empty() && !holdsParts(node)) {
      if (std::string_view(node.attribute("display").value()) != "none") segment += textOf(node);
      continue;
    }
    // Ends the shapes before this element, so that they stay behind it in the order of the
    // segments.
    endSegment();
    int inner = group;
    if (!name.empty()) {
      base::Point joint = pointOf(node.attribute("data-pivot").value());
      std::string variant = node.attribute("data-variant").value();
      // Later groups with the same name share this part. Its joint and its initial parent come
      // from the first one.
      if (findPart(name) < 0) parts.push_back({name, joint, group < 0 ? 0 : groups[std::size_t(group)].part});
      groups.push_back(
          {node, findPart(name), variant.empty() ? "plain" : variant,
           std::string_view(node.attribute("display").value()) == "none", name == "shadow", joint, group, -1});
      inner = int(groups.size()) - 1;
    }
    pugi::xml_document copy;  // the element's tag with its style, without its children
    pugi::xml_node bare = copy.append_child(node.name());
    for (pugi::xml_attribute attribute : node.attributes()) {
      std::string_view what = attribute.name();
      // The tag can be repeated around several segments, so it must not carry an id. Without
      // `display`, a look that is hidden in the drawing can still be drawn when an action asks for
      // it.
      if (what != "id" && what != "display" && !what.starts_with("data-")) bare.append_copy(attribute);
    }
    if (!node.first_child()) {  // a part that is a single shape
      segments.push_back({std::size_t(inner), open + textOf(bare) + close});
    } else if (bare.first_attribute()) {
      std::string tag = textOf(bare);
      // Turns the empty element into an opening tag: `<g fill="red"/>` becomes `<g fill="red">`.
      // Only the last slash goes, so slashes in attribute values stay.
      tag.replace(tag.rfind('/'), 1, "");
      collect(node, inner, open + tag, "</g>" + close);
    } else {
      collect(node, inner, open, close);
    }
  }
  endSegment();
}

// For a figure that looks right, "arm-fore" becomes "arm-r" and "arm-hind" becomes "arm-l"; for
// one that looks left, it is the reverse. Other names stay as they are, so applying this twice
// does no harm.
std::string Figure::sideName(const std::string& name) const {
  bool fore = name.ends_with("-fore");
  if (!fore && !name.ends_with("-hind")) return name;
  return name.substr(0, name.rfind('-')) + (fore != looksLeft() ? "-r" : "-l");
}

int Figure::findPart(const std::string& name) const {
  std::string wanted = sideName(name);
  for (std::size_t i = 0; i < parts.size(); ++i)
    if (parts[i].name == wanted) return int(i);
  return -1;
}

std::size_t Figure::parentGroup(std::size_t index) const {
  const Group& group = groups[index];
  // `data-parent` takes precedence over nesting. A part can have several groups, and the first one
  // stands for it.
  if (group.attachedTo > 0) return std::size_t(firstGroupOf(group.attachedTo) - groups.data());
  return group.attachedTo == 0 || group.enclosingGroup < 0 ? groups.size() : std::size_t(group.enclosingGroup);
}

std::vector<std::string> Figure::actions() const {
  std::vector<std::string> names;
  for (auto table = tableChain.rbegin(); table != tableChain.rend(); ++table)
    for (const Action& action : (*table)->actions)
      if (std::find(names.begin(), names.end(), action.name) == names.end()) names.push_back(action.name);
  return names;
}

// Searches from the figure's own table to the most general one, so the most specific value wins.
// An option that no table sets gives an empty string.
std::string Figure::option(const std::string& name) const {
  for (auto table = tableChain.rbegin(); table != tableChain.rend(); ++table)
    if (auto found = (*table)->options.find(name); found != (*table)->options.end()) return found->second;
  return {};
}

base::Point Figure::origin() const {
  std::string values = option("origin");
  return values.empty() ? symbol.origin : pointOf(values.c_str());
}

Move::Move(const Figure& figure, const std::string& name) : figure(figure) {
  std::size_t count = figure.parts.size();
  rows_.resize(count);
  springs_.resize(count);
  hidden_.resize(count);
  // The last table with this action is the most specific one, and it sets the length to which all
  // others are stretched.
  for (const MoveTable* table : figure.tableChain)
    if (const Action* action = table->action(name)) length = action->length;
  if (!length) throw ContentError(0, figure.name + " has no action " + name);
  for (const MoveTable* table : figure.tableChain) {
    const Action* action = table->action(name);
    if (!action) continue;
    // If a kind's action takes 400 ms and the figure's takes 600, the factor is 1.5 and a key at
    // 100 ms moves to 150.
    double stretch = length / action->length;
    loop = action->loop.value_or(loop);
    interval = action->interval.value_or(interval);
    if (action->hit) hit = *action->hit * stretch;
    for (const Row& row : action->rows) {
      int part = figure.findPart(row.part);
      if (part < 0) continue;  // kinds may name parts that a figure lacks
      // A more specific table replaces the whole row of a part and channel. Its keys aren't merged
      // with those of the more general table.
      Keys& keys = rows_[std::size_t(part)][row.channel] = row.keys;
      for (Key& key : keys) key.time *= stretch;
    }
  }
  std::string speed = figure.option("speed");
  // From px/s to px/ms, since times are in ms.
  speed_ = speed.empty() ? 0 : number(speed) / 1000;

  std::vector<std::vector<double>> loose(count);
  for (const MoveTable* table : figure.tableChain)
    for (auto& [part, settings] : table->looseParts)
      if (int index = figure.findPart(part); index >= 0) loose[std::size_t(index)] = settings;
  // Parts are simulated in the order in which they are drawn. So a loose part that hangs on another one follows its
  // swing only if it is drawn later.
  for (std::size_t part = 1; part < count; ++part)
    if (!loose[part].empty()) springs_[part] = simulateSpring(int(part), loose[part]);
}

// Wraps the time of a loop into one round, also when it is negative: with a length of 600, -100
// becomes 500.
double Move::phase(double time) const { return loop ? time - std::floor(time / length) * length : time; }

// The look in the result points into the keys of this `Move`, so it must not be used after
// `setLooks()` or `stopMovement()`.
Move::ChannelValues Move::valuesAt(int part, double time) const {
  ChannelValues channels;
  time = phase(time);
  const auto& rows = rows_[std::size_t(part)];
  for (int channel = 0; channel < kNumericChannels; ++channel)
    if (!rows[std::size_t(channel)].empty())
      channels.value[std::size_t(channel)] = curve(rows[std::size_t(channel)], time, length, loop);
  if (const Keys& looks = rows[kLook]; !looks.empty()) {
    // Before its first key, a loop still shows the last look of the previous round. With "open" at
    // 200 and "shut" at 500, it shows "shut" at 100.
    if (loop) channels.look = looks.back().word;
    for (const Key& key : looks)
      if (key.time <= time) channels.look = key.word;
  }
  if (!rows[kStep].empty()) addStep(channels, part, time, rows[kStep]);
  if (const auto& lag = springs_[std::size_t(part)]; !lag.empty()) {
    // After the end of an action that doesn't loop, the last entry stays in effect.
    const SpringLag& now = lag[std::min(std::size_t(time / kSpringStep), lag.size() - 1)];
    channels.value[kTurn] += now.turn;
    channels.value[kY] += now.y;
  }
  return channels;
}

// Adds a step of walking. While a foot is on the ground, it moves back as fast as the figure moves forward, so that it
// doesn't slide.
void Move::addStep(ChannelValues& channels, int part, double time, const Keys& keys) const {
  // The phase, the share of time on the ground, the height in px, and the share of the swing that comes from turning
  // the leg. The phase and the shares are in percent.
  double values[] = {0, 55, 4, 60};
  for (std::size_t i = 0; i < keys.size() && i < 4; ++i) values[i] = keys[i].value;
  // The stride is the distance that the figure walks while the foot is down: 0.06 px/ms, 600 ms
  // and 55 % give 19.8 px.
  double ground = values[1] / 100, stride = speed_ * length * ground;
  // The shift by half the ground time puts the foot under its joint at the moment given by the
  // phase. There `u / ground` is 0.5 and `ahead` is 0.
  double u = time / length - values[0] / 100 + ground / 2, ahead, height = 0;
  u -= std::floor(u);
  if (u < ground) {
    ahead = stride * (0.5 - u / ground);
  } else {
    u = (u - ground) / (1 - ground);
    // Eases from half a stride behind to half a stride ahead. Both ends match those of the ground
    // movement, so the foot doesn't jump.
    ahead = stride * (u * u * (3 - 2 * u) - 0.5);
    height = values[2] * std::sin(base::kPi * u);
  }
  double legLength = part == 0 ? 0 : figure.height - 1.5 - figure.parts[std::size_t(part)].joint.y;
  // Very short legs don't turn, but only shift.
  double angle = legLength > 4 ? values[3] / 100 * ahead / legLength : 0;
  channels.value[kTurn] -= angle / kRadian;
  // Turning already moves the foot by `legLength * sin(angle)`. The shift adds the rest, so that
  // the foot is exactly `ahead` of its place. The next line likewise cancels the rise of the foot
  // that comes from turning.
  channels.value[kX] += ahead - legLength * std::sin(angle);
  channels.value[kY] += legLength * (1 - std::cos(angle)) - height;
}

base::Matrix Move::transform(const ChannelValues& at, base::Point joint, const base::Matrix& outer) const {
  double turn = at.value[kTurn] * kRadian, c = std::cos(turn), s = std::sin(turn);
  base::Matrix own{c * at.wide(), s * at.wide(), -s * at.tall(), c * at.tall()};
  base::Point moved = own.apply(joint);
  // Chosen so that the joint lands at its place in the drawing plus the x and y channels, whatever
  // the turn and scale are.
  own.tx = joint.x + at.value[kX] - moved.x;
  own.ty = joint.y + at.value[kY] - moved.y;
  return outer * own;
}

base::Matrix Move::rightFacingTransform(int part, double time) const {
  const Figure::Part& figurePart = figure.parts[std::size_t(part)];
  if (part == 0) return transform(valuesAt(0, time), figurePart.joint, {});
  return transform(
      valuesAt(part, time), figure.mirror.apply(figurePart.joint), rightFacingTransform(figurePart.parent, time));
}

// Simulates a loose part, such as hair: three weights on springs follow the rotation of its parent, and the x and y of
// its joint. Returns how much the part lags behind, for every `kSpringStep` of the action.
std::vector<Move::SpringLag> Move::simulateSpring(int part, const std::vector<double>& settings) const {
  auto [turn, flap, sway, hop, beat, calm] =
      std::tuple(settings[0], settings[1], settings[2], settings[3], settings[4], settings[5]);
  const Figure::Part& figurePart = figure.parts[std::size_t(part)];
  std::vector<std::array<double, 3>> path(std::size_t(std::max(1., std::nearbyint(length / kSpringStep))));
  for (std::size_t i = 0; i < path.size(); ++i) {
    // Uses the parent's transform, which includes the parent's own swing only if that has been
    // simulated already.
    base::Matrix m = rightFacingTransform(figurePart.parent, double(i) * kSpringStep);
    base::Point joint = m.apply(figure.mirror.apply(figurePart.joint));
    path[i] = {std::atan2(m.b, m.a) / kRadian, joint.x, joint.y};
  }
  std::array<double, 3> at = path[0], speed{};
  // `beat` is the number of swings per second and `calm` is the damping, where 1 stops the swing
  // without overshooting.
  double w = 2 * base::kPi * beat;
  std::vector<SpringLag> result(path.size());
  for (int round = loop ? 4 : 1; round > 0; --round)  // a loop needs some rounds to settle; the last one is kept
    for (std::size_t i = 0; i < path.size(); ++i) {
      std::array<double, 3> lag;
      for (std::size_t k = 0; k < 3; ++k) {
        speed[k] += (w * w * (path[i][k] - at[k]) - 2 * calm * w * speed[k]) * kSpringStep / 1000;
        // Uses the speed that was just updated. With the old speed, each step would add energy to
        // the swing.
        at[k] += speed[k] * kSpringStep / 1000;
        lag[k] = at[k] - path[i][k];
      }
      // y points down, so a negative lag means that the weight is above its place. Only then does
      // `hop` have an effect.
      result[i] = {turn * lag[0] + sway * lag[1] + flap * lag[2], hop * std::min(0., lag[2])};
    }
  return result;
}

// Whether a group is visible. A hidden part, or one of size 0, has no visible group. A group with the wanted look hides
// the other groups of the same part in the same element. If there is none, these groups are visible or hidden as in the
// drawing.
bool Move::isVisible(const Figure::Group& group, const ChannelValues& own, const ChannelValues& all) const {
  if (hidden_[std::size_t(group.part)] || own.value[kSize] < 0.01) return false;
  // The part's own looks come before those of `all`, and the first one that a group here has
  // decides. An empty look matches nothing, because variants are never empty.
  std::istringstream wanted(std::string(own.look) + "+" + std::string(all.look));
  for (std::string look; std::getline(wanted, look, '+');)
    for (const Figure::Group& other : figure.groups)
      if (other.part == group.part && other.variant == look && other.node.parent() == group.node.parent())
        return group.variant == look;
  return !group.hidden;
}

std::vector<Move::GroupPose> Move::pose(double time) const {
  std::vector<GroupPose> groupPoses(figure.groups.size() + 1);
  ChannelValues all = valuesAt(0, time);
  base::Matrix whole = rightFacingTransform(0, time);
  groupPoses.back() = {true, {}};
  for (std::size_t i = 0; i < figure.groups.size(); ++i) {
    const Figure::Group& group = figure.groups[i];
    // `collect()` adds a group before those inside it, so the outer pose is already computed here.
    const GroupPose* outer = group.enclosingGroup < 0 ? nullptr : &groupPoses[std::size_t(group.enclosingGroup)];
    ChannelValues own = valuesAt(group.part, time);
    // The pose keeps `shown = false`, which also hides all groups inside this one.
    if ((outer && !outer->shown) || !isVisible(group, own, all)) continue;
    base::Point joint = figure.mirror.apply(group.joint);
    GroupPose& groupPose = groupPoses[i];
    groupPose.shown = true;
    if (group.onGround) {
      double size = shadowSize(own, all);
      // The shadow follows the figure only sideways. It scales about its joint, whose height stays
      // fixed when the figure jumps.
      groupPose.transform = {size, 0, 0, size, joint.x + all.value[kX] - size * joint.x, joint.y - size * joint.y};
    } else {
      groupPose.transform = transform(
          own, joint,
          group.attachedTo >= 0 ? rightFacingTransform(group.attachedTo, time)
          : outer               ? outer->transform
                                : whole);
    }
  }
  // Mirroring twice cancels out, so the first mirroring turns the drawing to the right and the
  // second turns it back. The last element stays unmoved.
  for (GroupPose& groupPose : groupPoses) groupPose.transform = figure.mirror * groupPose.transform * figure.mirror;
  return groupPoses;
}

base::Matrix Move::partTransform(int part, double time) const {
  return figure.mirror * rightFacingTransform(part, time) * figure.mirror;
}

double Move::shadowSize(const ChannelValues& own, const ChannelValues& all) const {
  // Upward is negative: at y = -40 the factor is 0.5, and from -48 on it stays at 0.4.
  return std::max(0.4, 1 + all.value[kY] / 80) * own.value[kSize];
}

std::set<double> Move::keyMoments() const {
  std::set<double> moments;
  for (auto& rows : rows_)
    for (int channel = 0; channel <= kLook; ++channel)
      for (const Key& key : rows[std::size_t(channel)]) moments.insert(key.time);
  return moments;
}

int Move::hitIndex(double spacing) const { return int(hit.value_or(0) / (spacing > 0 ? spacing : interval) + 0.5); }

std::vector<double> Move::frames(double spacing) const {
  double start = hit.value_or(0);
  // Both sides of the hit are divided evenly, so the spacing is adjusted a little. With a length
  // of 600, a hit at 300 and an interval of 40, each side gets 8 pictures, 37.5 ms apart, and the
  // hit has index 8. No picture is at `length` itself, where a loop starts again.
  int before = hitIndex(spacing), after = std::max(1, int((length - start) / (spacing > 0 ? spacing : interval) + 0.5));
  std::vector<double> moments;
  for (int i = 0; i < before; ++i) moments.push_back(i * start / before);
  for (int i = 0; i < after; ++i) moments.push_back(start + i * (length - start) / after);
  return moments;
}

// This also removes the looks, so `setLooks()` must be called afterwards to have an effect. Hidden
// parts stay hidden.
void Move::stopMovement() {
  for (auto& rows : rows_) rows = {};
  for (auto& lag : springs_) lag.clear();
  loop = true;
}

void Move::setLooks(const std::string& looks) {
  // Looks of single parts must go, since `isVisible()` would prefer them to the one set on `all`.
  for (auto& rows : rows_) rows[kLook].clear();
  rows_[0][kLook] = {{0, 0, false, looks}};
}

// Adds to the parts that are already hidden, and ignores names that the figure lacks.
void Move::hideParts(const std::string& names) {
  std::istringstream in(names);
  for (std::string name; std::getline(in, name, '+');)
    if (int part = figure.findPart(name); part >= 0) hidden_[std::size_t(part)] = true;
}

}  // namespace pack
