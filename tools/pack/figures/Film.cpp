/*
 * Computes the opening movie frame by frame: each frame becomes a list of drawings with a
 * transform and an opacity. The constructor first reads all scenes, then renders them in order and
 * last adds the button. In a frame, a layer's channels are evaluated at the time since the start
 * of its scene, and its picture is resolved to drawings. Frames refer to drawings by their index
 * in `parts`, so the entries there must keep their places. Times are in seconds here, but in
 * milliseconds inside the moves of figures.
 */
#include "pack/figures/Film.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "pack/ContentError.h"

namespace pack {
namespace {

// A time may be this much short of a typed time and still count as having reached it. Frame 1 is
// at 1/15 s = 0.06666..., so it reaches a key typed as 0.066667.
constexpr double kTimeTolerance = 1e-6;  // seconds

struct ChannelInfo {
  const char* name;
  int channel;
  double defaultValue;
};
constexpr ChannelInfo kChannelInfos[] = {{"x", kX, 480},         {"y", kY, 640},     {"turn", kTurn, 0},
                                         {"squash", kSquash, 0}, {"size", kSize, 1}, {"wide", kWide, 1},
                                         {"tall", kTall, 1},     {"fade", kFade, 1}, {"zoom", kZoom, 1},
                                         {"do", kDo, 0},         {"look", kLook, 0}, {"without", kWithout, 0}};

const ChannelInfo* findChannel(const std::string& name) {
  auto* found =
      std::find_if(std::begin(kChannelInfos), std::end(kChannelInfos), [&](auto& k) { return k.name == name; });
  return found == std::end(kChannelInfos) ? nullptr : found;
}

bool hasWords(int channel) { return channel == kDo || channel == kLook || channel == kWithout; }

base::Matrix shift(base::Point by) { return {1, 0, 0, 1, by.x, by.y}; }
base::Matrix rotation(double degrees) {
  double c = std::cos(degrees * base::kPi / 180), s = std::sin(degrees * base::kPi / 180);
  return {c, s, -s, c};
}

// Rounds to the nearest frame: 0.5 s * 15 = 7.5, plus 0.5 makes 8.
int frameAt(double seconds) { return int(seconds * Film::kRate + 0.5); }

}  // namespace

double Film::Layer::value(int channel, double time) const {
  const Keys& keys = rows[std::size_t(channel)];
  if (!keys.empty()) return curve(keys, time, 0, false);
  return std::find_if(std::begin(kChannelInfos), std::end(kChannelInfos), [&](auto& k) { return k.channel == channel; })
      ->defaultValue;
}

// Words aren't blended: the last key that has been reached applies. With keys at 1 and 3 s, the
// first word holds until 3 s, and already before 1 s.
const Key& Film::Layer::wordAt(int channel, double time) const {
  static const Key none;
  const Keys& keys = rows[std::size_t(channel)];
  if (keys.empty()) return none;
  auto next = std::find_if(keys.begin(), keys.end(), [&](const Key& key) { return key.time > time + kTimeTolerance; });
  return next == keys.begin() ? *next : *(next - 1);
}

double Film::Layer::from() const { return options.count("from") ? number(options.at("from")) : 0; }
double Film::Layer::to() const { return options.count("to") ? number(options.at("to")) : 999; }

// ---------------------------------------------------------------- timeline

Film::Layer Film::readLayer(const std::vector<std::string>& words, int line) {
  if (words.size() < 3) throw ContentError(line, "a layer needs a name and a picture");
  Layer layer{words[1], words[2], {}, {}, line};
  for (std::size_t i = 3; i < words.size(); ++i) {
    auto next = [&] {
      if (++i == words.size()) throw ContentError(line, "no value after " + words[i - 1]);
      return words[i];
    };
    const std::string& word = words[i];
    const ChannelInfo* channel = findChannel(word);
    if (word == "at") {
      layer.rows[kX] = {{0, number(next())}};
      layer.rows[kY] = {{0, number(next())}};
    } else if (word == "left" || word == "still") {
      layer.options[word];
    } else if (word == "from" || word == "to" || word == "on" || word == "about") {
      std::string option = word;
      layer.options[option] = next();
    } else if (channel) {
      std::string value = next();
      // A single key at 0 makes the value constant. A row of the same channel further down
      // replaces it.
      layer.rows[std::size_t(channel->channel)] = {
          hasWords(channel->channel) ? Key{0, 0, false, value} : Key{0, number(value)}};
    } else {
      throw ContentError(line, "unknown option " + word);
    }
  }
  return layer;
}

std::vector<Film::Scene> Film::read(const fs::path& file, Layer& button) {
  std::vector<Scene> scenes;
  std::vector<double> moments{0};
  // The layer or camera to which the next channel rows belong. It is null from the start of a
  // scene until its first "show" or "camera" line, so that a row there is refused.
  Layer* layer = nullptr;
  eachLine(package_, file, [&](const std::vector<std::string>& words, int line) {
    const ChannelInfo* channel = findChannel(words[0]);
    if (words[0] == "button") {
      button = readLayer(words, line);
    } else if (words[0] == "music" && words.size() > 1) {
      sounds.push_back({1, "music/bgm/" + words[1] + ".mp3"});
    } else if (words[0] == "scene" && words.size() > 2) {
      scenes.push_back({number(words[2]), {}, {}, {}});
      // With the default y, the camera would look at the lower edge. Aimed at 480 and 320, it
      // leaves the stage unchanged, since the shifts in `renderFrame` cancel out.
      scenes.back().camera.rows[kX] = {{0, kWidth / 2}};
      scenes.back().camera.rows[kY] = {{0, kHeight / 2}};
      layer = nullptr;
    } else if (scenes.empty()) {
      throw ContentError(line, "there is no scene above this line");
    } else if (words[0] == "show") {
      layer = &scenes.back().layers.emplace_back(readLayer(words, line));
    } else if (words[0] == "camera") {
      layer = &scenes.back().camera;
    } else if (words[0] == "sound" && words.size() > 2) {
      scenes.back().sounds.emplace_back(number(words[1]), words[2]);
    } else if (words[0] == "at") {
      // These times hold for the rows that follow, even in other layers and scenes, until the next
      // "at" line.
      moments.clear();
      for (std::size_t i = 1; i < words.size(); ++i) moments.push_back(number(words[i]));
    } else if (channel && layer) {
      layer->rows[std::size_t(channel->channel)] = readKeys(moments, words, 1, hasWords(channel->channel));
    } else {
      throw ContentError(line, "unknown word " + words[0]);
    }
  });
  return scenes;
}

Film::Film(Package& package, const Symbols& symbols, const MoveTables& tables)
    : package_(package), symbols_(symbols), tables_(tables) {
  fs::path file = package.content / "art/movie/opening.txt";
  Layer button;
  std::vector<Scene> scenes = read(file, button);
  runAndReport(package, file, [&] { renderScenes(scenes); });
  if (button.name.empty()) return;
  runAndReport(package, file, [&] {
    LayerContent content = contentAt(button, 0);
    base::Matrix transform =
        shift({button.value(kX, 0), button.value(kY, 0)}) * shift({-content.anchor.x, -content.anchor.y});
    for (Draw& draw : content.draws) {
      draw.transform = transform * draw.transform;
      recordVisibleArea(draw);
    }
    children.push_back({button.name, 1, frameAt(button.to()), content.draws});
  });
}

void Film::renderScenes(const std::vector<Scene>& scenes) {
  for (const Scene& scene : scenes) {
    // This must come before the scene's own frames are added, as `frames.size()` is then the
    // number of frames before it. After 60 frames, a sound at 0.5 s starts in frame 60 + 8 + 1 =
    // 69.
    for (auto& [time, name] : scene.sounds)
      sounds.push_back({int(frames.size()) + frameAt(time) + 1, "music/bgs/" + name + ".mp3"});
    for (int i = 0; i < frameAt(scene.length); ++i) frames.push_back(renderFrame(scene, i / kRate));
  }
  for (auto& frame : frames)
    for (const Draw& draw : frame) recordVisibleArea(draw);
}

void Film::recordVisibleArea(const Draw& draw) {
  // The root of the determinant is a mean scale: a drawing with twice its width and half its
  // height counts as 1. Mirrored layers have a negative determinant, hence the absolute value.
  double scale = std::sqrt(std::abs(draw.transform.determinant()));
  if (scale < 1e-3) return;
  Part& part = parts[std::size_t(draw.part)];
  part.scale = std::max(part.scale, scale);
  // Maps the stage back into the drawing's own coordinates. At scale 2, without turn or shift, the
  // stage covers 480 by 320 units of the drawing.
  part.visibleArea = part.visibleArea.united(draw.transform.inverse().bounds({0, 0, kWidth, kHeight}));
}

// ---------------------------------------------------------------- frames

std::vector<Film::Draw> Film::renderFrame(const Scene& scene, double time) {
  struct DrawnLayer {
    base::Matrix transform;
    double fade;
    LayerContent content;
  };
  // The layers handled so far in this frame, by name. A layer can only be attached to one that is
  // in here, so it must stand below that one in the movie.
  std::map<std::string, DrawnLayer> drawnLayers;
  std::vector<Draw> draws;
  auto cameraValue = [&](int channel) { return scene.camera.value(channel, time); };
  double zoom = cameraValue(kZoom);
  // Applied from right to left: the point at which the camera looks moves to the origin, is zoomed
  // and turned, then goes to the middle of the stage. With x 600 and zoom 2, a point at 700 lands
  // at (700 - 600) * 2 + 480 = 680.
  base::Matrix camera = shift({kWidth / 2, kHeight / 2}) * rotation(cameraValue(kTurn)) *
                        base::Matrix{zoom, 0, 0, zoom} * shift({-cameraValue(kX), -cameraValue(kY)});
  for (const Layer& layer : scene.layers) {
    // The time "to" is excluded, so two layers that meet at one time don't overlap. From 1 to 2 s,
    // a layer is in the frames at 15/15 to 29/15 s.
    if (time < layer.from() - kTimeTolerance || time >= layer.to() - kTimeTolerance) continue;
    LayerContent content;
    try {
      content = contentAt(layer, time);
    } catch (const ContentError& error) {
      throw ContentError(layer.line, error.what());
    }
    Move::ChannelValues at;
    for (int channel = 0; channel < kNumericChannels; ++channel)
      at.value[std::size_t(channel)] = layer.value(channel, time);
    // Applied from right to left: anchor to the origin, mirror, stretch, turn, place. As the
    // mirror comes before the turn, "left" doesn't reverse the direction of the turn.
    base::Matrix transform =
        shift({at.value[kX], at.value[kY]}) * rotation(at.value[kTurn]) * base::Matrix{at.wide(), 0, 0, at.tall()} *
        base::Matrix{layer.options.count("left") ? -1. : 1., 0, 0, 1} * shift({-content.anchor.x, -content.anchor.y});
    double fade = at.value[kSize] > 0.01 ? layer.value(kFade, time) : 0;
    // With the option `on`, x and y are in coordinates of the layer, or of the part of its figure, to which this one is
    // attached.
    if (auto on = layer.options.find("on"); on != layer.options.end()) {
      std::size_t dot = std::min(on->second.find('.'), on->second.size());
      auto outer = drawnLayers.find(on->second.substr(0, dot));
      // The outer layer isn't visible now or stands further below. This one isn't entered in
      // `drawnLayers` either, so layers attached to it disappear too.
      if (outer == drawnLayers.end()) continue;
      const LayerContent& other = outer->second.content;
      int part = other.move && dot < on->second.size() ? other.move->figure.findPart(on->second.substr(dot + 1)) : -1;
      if (part >= 0) transform = other.move->partTransform(part, other.time) * transform;
      // The outer transform already contains the camera, unless that layer is "still", so the
      // camera must not be applied again.
      transform = outer->second.transform * transform;
      fade *= outer->second.fade;
    } else if (!layer.options.count("still")) {
      transform = camera * transform;
    }
    if (fade > 0.004)
      for (const Draw& draw : content.draws)
        draws.push_back({draw.part, transform * draw.transform, std::min(1., fade)});
    drawnLayers[layer.name] = {transform, fade, std::move(content)};
  }
  return draws;
}

int Film::partIndex(const std::string& drawing, const Symbols::Symbol& symbol) {
  // The margin is for parts that move out of the figure's frame, and for backgrounds that must still fill the stage
  // when the camera turns.
  double margin = symbol.width < kWidth ? 64 : 240;
  // The size of `parts` is the index that a new part will get, so both containers must grow
  // together. A drawing that is repeated in later frames gets the same index.
  auto [found, isNew] = partIndexes_.try_emplace(symbol.sheet->file.string() + drawing, int(parts.size()));
  base::Rect frame{-margin, -margin, symbol.width + 2 * margin, symbol.height + 2 * margin};
  if (isNew) parts.push_back({drawing, symbol.sheet, false, frame});
  return found->second;
}

// Returns the symbol with this name. If `name` is an effect, returns the symbol that it shows at `time`, or null if it
// has ended.
const Symbols::Symbol* Film::symbolOf(const Layer& layer, const std::string& name, double time) const {
  if (const Symbols::Symbol* picture = symbols_.find(name)) return picture;
  const Symbols::Symbol* first = symbols_.find(name + "-1");
  if (!first) throw ContentError(layer.line, "there is no picture " + name);
  int count = 1;
  while (symbols_.find(fmt::format("{}-{}", name, count + 1))) ++count;
  // The delay of the first picture, in ms, holds for the whole effect. With 80 ms, 0.2 s after the
  // start give 2.5, so index 2 and the picture "-3". The tolerance keeps a quotient such as
  // 1.9999999 from showing the previous picture.
  int pictureIndex =
      int((time - layer.from()) * 1000 / first->node.attribute("data-delay").as_double(80) + kTimeTolerance);
  if (pictureIndex >= count && first->node.attribute("data-loop").empty()) return nullptr;
  return symbols_.find(fmt::format("{}-{}", name, pictureIndex % count + 1));
}

// Returns the SVG text of a group by its id. For "group:3-5", returns only its third to fifth child.
static std::string groupOf(pugi::xml_node drawing, const std::string& selection, int line) {
  std::size_t colon = std::min(selection.find(':'), selection.size());
  std::string id = selection.substr(0, colon), selectedRange = selection.substr(std::min(colon + 1, selection.size()));
  pugi::xml_node group = drawing.find_node([&](pugi::xml_node n) { return id == n.attribute("id").value(); });
  if (!group) throw ContentError(line, "there is no group " + id);
  if (selectedRange.empty()) return textOf(group);
  std::size_t dash = selectedRange.find('-');
  // A single number selects one child. In "3-", nothing follows the dash, so `last` becomes 0,
  // which means up to the end.
  int first = std::atoi(selectedRange.c_str()),
      last = dash == selectedRange.npos ? first : std::atoi(selectedRange.c_str() + dash + 1);
  int child = 0;
  std::string found;
  for (pugi::xml_node inner : group.children()) {
    if (inner.type() != pugi::node_element) continue;
    ++child;
    if (child >= first && (child <= last || last == 0)) found += textOf(inner);
  }
  return found;
}

Film::LayerContent Film::contentAt(const Layer& layer, double time) {
  if (layer.image.starts_with("TEXT_")) return textContent(layer);
  std::string name = layer.image.substr(0, layer.image.find('/'));
  const Symbols::Symbol* symbol = symbolOf(layer, name, time);
  if (!symbol) return {};
  LayerContent content;
  // This test comes before the one for figures, so a group of a figure is shown as a drawing
  // without movement.
  if (name.size() < layer.image.size())
    content.draws = {
        {partIndex(groupOf(symbol->node, layer.image.substr(name.size() + 1), layer.line), *symbol), {}, 1}};
  else if (tables_.count(name))
    content = figureContent(layer, *symbol, time);
  else
    content.draws = {{partIndex(contentOf(symbol->node), *symbol), {}, 1}};
  auto anchor = layer.options.find("about");
  content.anchor = anchor == layer.options.end() ? symbol->origin : pointOf(anchor->second.c_str());
  return content;
}

Film::LayerContent Film::figureContent(const Layer& layer, const Symbols::Symbol& symbol, double time) {
  const Key& action = layer.wordAt(kDo, time);
  // An action runs from the time of its key, or from the layer's start if there is no "do" row.
  // With a key at 2 s, the move is at 500 ms when the scene is at 2.5 s.
  double since = layer.rows[kDo].empty() ? layer.from() : action.time;
  const Move& move =
      moveOf(layer.image, action.word, layer.wordAt(kLook, time).word, layer.wordAt(kWithout, time).word);
  LayerContent content{{}, {}, &move, (time - since) * 1000};
  if (!move.loop) content.time = std::min(content.time, move.length);
  auto pose = move.pose(content.time);
  for (const Figure::Segment& segment : move.figure.segments)
    if (pose[segment.group].shown)
      content.draws.push_back({partIndex(segment.drawing, symbol), pose[segment.group].transform, 1});
  return content;
}

const Move& Film::moveOf(
    const std::string& name, const std::string& action, const std::string& look, const std::string& without) {
  // The four strings together are the key, as a `Move` is altered for its look and hidden parts
  // and can't be shared with other combinations.
  auto& move = moves_[{name, action, look, without}];
  if (move) return *move;
  auto& figure = figures_[name];
  if (!figure) figure = std::make_unique<Figure>(tables_, name, symbols_.at(name));
  move = std::make_unique<Move>(*figure, action.empty() || action == "still" ? figure->actions().front() : action);
  if (action == "still") move->stopMovement();
  if (!look.empty()) move->setLooks(look);
  move->hideParts(without);
  return *move;
}

// Shows a text. Its origin is the middle of its baseline.
Film::LayerContent Film::textContent(const Layer& layer) {
  std::string text = fmt::format(
      R"(<text data-text="{}" text-anchor="middle" font-family="Cherry Bomb" font-weight="400" font-size="100" )",
      layer.image);
  // The text is drawn twice: below with a wide outline, above in white. Half of the stroke of 32
  // lies outside the letters, so 16 units remain visible around them.
  std::string drawing = text + R"(stroke-linejoin="round" fill="#4a1f42" stroke="#4a1f42" stroke-width="32"/>)" + text +
                        R"(fill="#fff"/>)";
  auto [found, isNew] = partIndexes_.try_emplace(layer.image, int(parts.size()));
  if (isNew)
    parts.push_back({drawing, symbols_.drawings.find("movie/movie.svg"), true, {-kWidth, -150, 2 * kWidth, 220}});
  return {{{found->second, {}, 1}}, {}, nullptr, 0};
}

}  // namespace pack
