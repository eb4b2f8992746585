/*
 * Loads jointed figures from JSON and plays their animations. `fromJson` builds the shared data;
 * each `SkeletonAnimation` keeps its own queue, whose first entry is playing, and one pose per
 * part, in the order of the parts. `advanceTime` moves the clocks and the queue, `updatePoses`
 * calculates the poses and blends in the previous animation during a change, and `draw` turns them
 * into matrices. Queue entries point into the shared data, so they must be cleared before it is
 * released.
 */
#include "platform/display/Skeleton.h"

#include <algorithm>
#include <cmath>

#include "platform/data/Json.h"
#include "platform/display/Painter.h"

namespace platform {
namespace {

using base::Value;
// The order must match `Channel`, because the index of a name is used as the channel.
constexpr const char* kNames[SkeletonData::kChannels] = {"x", "y", "turn", "wide", "tall", "alpha"};

// The result lies between -180 and 180: from 350 to 10 it is 20, not -340.
double shortestRotation(double from, double to) { return std::remainder(to - from, 360); }

}  // namespace

base::Ref<SkeletonData> SkeletonData::fromJson(const base::Bytes& json, const base::Ref<TextureAtlas>& atlas) {
  auto data = fromJson(json);
  if (data) data->setTextures(atlas);
  return data;
}

void SkeletonData::setTextures(const base::Ref<TextureAtlas>& atlas) {
  if (!atlas) return;
  // Pieces without a texture stay in the list; `draw` skips them.
  for (Piece& piece : pieces) piece.texture = atlas->texture(piece.name);
}

base::Ref<SkeletonData> SkeletonData::fromJson(const base::Bytes& json) {
  auto read = parseJson(base::asText(json));
  if (!read || !read->isRecord()) return nullptr;
  auto data = base::make<SkeletonData>();
  const Value& box = (*read)["box"];
  data->box = {box.at(0).real(), box.at(1).real(), box.at(2).real(), box.at(3).real()};
  for (const Value& part : (*read)["parts"].items()) {
    int parentIndex = int(part["in"].integer(-1));
    // A part may only name one already read: the third may be attached to 0 or 1. `draw` relies on
    // this to find the parent's matrix finished. A negative index means no parent.
    if (parentIndex >= int(data->parts.size())) return nullptr;  // the parent must come first
    data->parts.push_back({parentIndex, part["x"].real(), part["y"].real(), part["alpha"].real(1)});
  }
  // Pictures and keys that refer to a missing part are skipped, while a wrong parent rejects the
  // whole skeleton.
  auto known = [&](std::int64_t part) { return part >= 0 && part < std::int64_t(data->parts.size()); };
  for (const Value& piece : (*read)["pictures"].items())
    if (known(piece["part"].integer(-1)))
      data->pieces.push_back(
          {piece["name"].text(), int(piece["part"].integer()), piece["x"].real(), piece["y"].real()});
  for (auto& [name, value] : (*read)["animations"].fields()) {
    Animation& animation = data->animations[name];
    // The minimum keeps `fmod` and the division in `addAnimation` from getting a length of zero.
    animation.length = std::max(0.001, value["length"].real());
    for (auto& [index, channels] : value["keys"].fields()) {
      int part = int(Value(index).integer(-1));
      for (int channel = 0; known(part) && channel < kChannels; ++channel) {
        const Value& flat = channels[kNames[channel]];
        Track track{part, Channel(channel), {}};
        // Takes numbers in pairs and ignores a last one without a partner. Channels without keys
        // get no track, since `Track::at` needs at least one key.
        for (std::size_t i = 0; i + 1 < flat.size(); i += 2)
          track.keys.emplace_back(flat.at(i).real(), flat.at(i + 1).real());
        if (!track.keys.empty()) animation.tracks.push_back(std::move(track));
      }
    }
  }
  return data;
}

const SkeletonData::Animation* SkeletonData::animation(const std::string& name) const {
  auto found = animations.find(name);
  return found == animations.end() ? nullptr : &found->second;
}

// Interpolates linearly between the keys around `time`, and holds the first or last value outside
// them. With keys (0, 0) and (2, 10), time 0.5 gives 2.5. The keys must be in ascending order of
// time. If two have the same time, the value jumps to the later one, and the divisor is never
// zero.
double SkeletonData::Track::at(double time) const {
  auto next = std::upper_bound(keys.begin(), keys.end(), time, [](double t, auto& key) { return t < key.first; });
  if (next == keys.begin()) return next->second;
  auto last = next - 1;
  if (next == keys.end()) return last->second;
  return last->second + (next->second - last->second) * (time - last->first) / (next->first - last->first);
}

SkeletonAnimation::SkeletonAnimation(base::Ref<SkeletonData> data, SkeletonMix mix)
    : data_(std::move(data)), mix_(std::move(mix)) {
  poses_ = restPoses();
}

std::vector<SkeletonData::Pose> SkeletonAnimation::restPoses() const {
  std::vector<SkeletonData::Pose> poses;
  if (data_)
    for (const SkeletonData::Part& part : data_->parts) poses.push_back({0, 0, 0, 1, 1, part.alpha});
  return poses;
}

// The poses remain, so the figure stands still as it was last calculated.
void SkeletonAnimation::clearTracks() {
  entries_.clear();
  previous_.reset();
}

void SkeletonAnimation::setAnimation(const std::string& name, bool loop) {
  const SkeletonData::Animation* animation = data_ ? data_->animation(name) : nullptr;
  if (!animation) return;
  if (!entries_.empty()) {
    // The entry must be copied before `assign` replaces the whole queue, including animations
    // still waiting.
    previous_ = entries_[0];
    fadeDuration_ = mix_.get(entries_[0].name, name);
    fadeElapsed_ = 0;
  }
  entries_.assign(1, {name, animation, loop, 0, 0});
  // Without this, the old pose would be drawn until the next `advanceTime`.
  updatePoses();
}

void SkeletonAnimation::addAnimation(const std::string& name, bool loop, double delay) {
  const SkeletonData::Animation* animation = data_ ? data_->animation(name) : nullptr;
  if (!animation) return;
  if (entries_.empty()) {
    setAnimation(name, loop);
    return;
  }
  const Entry& before = entries_.back();
  double length = before.animation->length, start = delay > 0 ? delay : length;
  // The planned start has already passed. A loop of 2 s that has played for 5 s finishes its
  // repetition, so the next one starts at 6. In the other cases it starts with the next
  // `advanceTime`.
  if (start < before.time) start = before.loop && delay <= 0 ? std::ceil(before.time / length) * length : before.time;
  entries_.push_back({name, animation, loop, start, 0});
}

void SkeletonAnimation::advanceTime(double seconds) {
  if (entries_.empty() || disposed()) return;
  entries_[0].time += seconds;
  fadeElapsed_ += seconds;
  if (previous_) previous_->time += seconds;
  // A long step can pass several entries, so this repeats until the current one isn't due to be
  // replaced.
  while (entries_.size() > 1) {
    Entry& now = entries_[0];
    Entry& next = entries_[1];
    if (now.time < next.start) break;
    // The time beyond the start is carried over, so the animation and its change don't lag: at 2.1
    // s with a start of 2, the next one is already at 0.1.
    next.time = now.time - next.start;
    previous_ = now;
    fadeDuration_ = mix_.get(now.name, next.name);
    fadeElapsed_ = next.time;
    // `now` and `next` refer to elements of the queue, so they can't be used after this.
    entries_.erase(entries_.begin());
  }
  if (previous_ && fadeElapsed_ >= fadeDuration_) previous_.reset();
  updatePoses();
}

void SkeletonAnimation::apply(const Entry& entry, std::vector<SkeletonData::Pose>& poses) const {
  double length = entry.animation->length;
  double time = entry.loop ? std::fmod(entry.time, length) : std::min(entry.time, length);
  // Starts from the rest pose, so that channels without a track don't keep values from another
  // animation.
  for (std::size_t i = 0; i < poses.size(); ++i) poses[i] = {0, 0, 0, 1, 1, data_->parts[i].alpha};
  for (const SkeletonData::Track& track : entry.animation->tracks)
    poses[std::size_t(track.part)][track.channel] = track.at(time);
}

// Needs a current entry; both callers make sure that there is one.
void SkeletonAnimation::updatePoses() {
  apply(entries_[0], poses_);
  if (!previous_ || fadeDuration_ <= 0) return;
  previousPoses_.resize(poses_.size());
  apply(*previous_, previousPoses_);
  double share = std::min(1., fadeElapsed_ / fadeDuration_);
  for (std::size_t i = 0; i < poses_.size(); ++i)
    for (int c = 0; c < SkeletonData::kChannels; ++c) {
      double from = previousPoses_[i][std::size_t(c)], &to = poses_[i][std::size_t(c)];
      // Alpha changes immediately. If one face faded out while the next one fades in, both would be transparent.
      if (c == SkeletonData::kAlpha) continue;
      // Writes the blended value back into `poses_`. A quarter of the way from 350° to 10°, the
      // rotation is 355°.
      to = from + (c == SkeletonData::kRotation ? shortestRotation(from, to) : to - from) * share;
    }
}

base::Rect SkeletonAnimation::ownBounds() const { return data_ ? data_->box : base::Rect(); }

void SkeletonAnimation::draw(Painter& painter) {
  if (!data_) return;
  // All figures drawn on a thread reuse this memory, so it must be cleared first.
  static thread_local std::vector<base::Matrix> matrices;
  matrices.clear();
  for (std::size_t i = 0; i < poses_.size(); ++i) {
    const SkeletonData::Part& part = data_->parts[i];
    const SkeletonData::Pose& pose = poses_[i];
    double angle = pose[SkeletonData::kRotation] * base::kPi / 180, cos = std::cos(angle), sin = std::sin(angle);
    double scaleX = pose[SkeletonData::kScaleX], scaleY = pose[SkeletonData::kScaleY];
    base::Matrix own{
        cos * scaleX,
        sin * scaleX,
        -sin * scaleY,
        cos * scaleY,
        part.x + pose[SkeletonData::kX],
        part.y + pose[SkeletonData::kY]};
    // Parents come first in the list, so one pass is enough, and a part follows all its ancestors
    // through its parent's matrix.
    matrices.push_back(part.parentIndex >= 0 ? matrices[std::size_t(part.parentIndex)] * own : own);
  }
  for (const SkeletonData::Piece& piece : data_->pieces) {
    double alpha = poses_[std::size_t(piece.part)][SkeletonData::kAlpha];
    // Hiding a part this way doesn't hide its children, whose matrices were calculated above.
    if (!piece.texture || alpha <= 0) continue;
    base::Matrix matrix = matrices[std::size_t(piece.part)] * base::Matrix{1, 0, 0, 1, piece.x, piece.y};
    painter.picture(*piece.texture, piece.texture->width(), piece.texture->height(), 0xFFFFFF, alpha, true, &matrix);
  }
}

void SkeletonAnimation::dispose() {
  // The entries point into the data, so they go first. Without data, later calls to `setAnimation`
  // and `draw` do nothing.
  clearTracks();
  data_ = nullptr;
  poses_.clear();
  DisplayObject::dispose();
}

}  // namespace platform
