// The format of a movie: a ZIP archive that ends in ".movie". It contains `movie.json`, and textures named page-0,
// page-1 …, in the same format as those of atlases.
//
//   {"width": 960, "height": 640, "rate": 15, "loop": false,
//    "pictures": [[page, x, y, width, height, left, top, density], …],
//    "frames": [[picture,a,b,c,d,tx,ty,alpha, picture,a,b,…], …],
//    "children": [{"name": "btnSkip", "from": 1, "to": 372, "draws": [picture,a,b,c,d,tx,ty,alpha, …]}],
//    "sounds": [[frame, "music/bgm/bgm_title.mp3"], …],
//    "languages": {"cn": [[picture, other], …], "kr": […]}}
//
//   pictures   Areas of the textures. `page` is the number of the texture, and `x` to `height` are the area on it, in
//              pixels. `left` and `top` are the upper left corner in the picture's own coordinates, where one unit is
//              `density` pixels.
//   frames     One list per frame, with eight numbers for each picture, from back to front. `a` to `ty` are the matrix,
//              in the same order as in SVG.
//   children   Named parts in front of all frames. They are visible from frame `from` to frame `to`, both counted from
//              1. After that they still exist, but are invisible.
//   sounds     Files of the package, and the frames with which they begin. They stop when the game removes the movie.
//   languages  For each language, pairs of a picture and the one that replaces it. All other pictures are shared.
//   loop       Whether the movie starts again after its last frame. Otherwise the last frame stays.
//
// `children`, `sounds` and `languages` are optional.
#include "pack/figures/MovieFile.h"

#include <zip.h>

#include <cmath>

#include "pack/ContentError.h"
#include "pack/figures/Film.h"
#include "pack/figures/Pictures.h"
#include "platform/data/Json.h"
#include "platform/data/Xml.h"

namespace pack {
namespace {

using base::Value;

double rounded(double value) { return std::round(value * 1000) / 1000 + 0.; }

Value flatList(const std::vector<Film::Draw>& draws) {
  Value list = Value::list();
  for (const Film::Draw& draw : draws) {
    list.push(draw.part);
    const base::Matrix& m = draw.transform;
    for (double value : {m.a, m.b, m.c, m.d, m.tx, m.ty, draw.alpha}) list.push(rounded(value));
  }
  return list;
}

class Archive {
 public:
  void add(const std::string& name, base::Bytes bytes) { entries_.emplace_back(name, std::move(bytes)); }

  base::Bytes bytes() const {
    zip_error_t error;
    zip_source_t* source = zip_source_buffer_create(nullptr, 0, 0, &error);
    zip_t* zip = zip_open_from_source(source, ZIP_TRUNCATE, &error);
    if (!zip) throw std::runtime_error("can't create the archive of a movie");
    zip_source_keep(source);
    for (auto& [name, content] : entries_) {
      zip_int64_t index =
          zip_file_add(zip, name.c_str(), zip_source_buffer(zip, content.data(), content.size(), 0), ZIP_FL_ENC_UTF_8);
      zip_file_set_mtime(zip, zip_uint64_t(index), 0, 0);  // a fixed time, so that the same content gives the same file
      if (!name.ends_with(".json")) zip_set_file_compression(zip, zip_uint64_t(index), ZIP_CM_STORE, 0);
    }
    if (zip_close(zip) != 0) throw std::runtime_error("can't write the archive of a movie");
    base::Bytes result;
    zip_source_open(source);
    zip_source_seek(source, 0, SEEK_END);
    result.resize(std::size_t(zip_source_tell(source)));
    zip_source_seek(source, 0, SEEK_SET);
    zip_source_read(source, result.data(), result.size());
    zip_source_close(source);
    zip_source_free(source);
    return result;
  }

 private:
  std::vector<std::pair<std::string, base::Bytes>> entries_;
};

// Collects the pictures of a movie. `write` puts them on textures, and returns the list `pictures` of movie.json.
class MoviePictures {
 public:
  int add(const Film::Part& part, const base::Rect& frame, double density, const std::string& language = "en") {
    int number = int(pictures_.size());
    pictures_.push_back({std::to_string(number), part.drawing, part.sheet, frame, density, language});
    return number;
  }

  Value write(Package& package, const Drawings& drawings, Archive& archive) const {
    Value list = Value::list();
    auto picture = pictures_.begin();
    int number = 0;
    for (const Page& page : pagesOf(package, drawings, pictures_)) {
      archive.add("page-" + std::to_string(number), page.files.texture);
      std::map<std::string, platform::Xml> regions;
      for (const platform::Xml& region : platform::Xml::parse(page.files.xml)->children("SubTexture"))
        regions[region.attribute("name", "")] = region;
      for (std::size_t i = 0; i < page.count; ++i, ++picture) {
        auto pixels = [&](const char* name) {
          return platform::realNumber(regions[picture->name].attribute(name, "0"));
        };
        list.push(Value::list(
            {number, pixels("x"), pixels("y"), pixels("width"), pixels("height"),
             rounded(picture->frame.x - pixels("frameX") / picture->scale),
             rounded(picture->frame.y - pixels("frameY") / picture->scale), picture->scale}));
      }
      ++number;
    }
    return list;
  }

 private:
  std::vector<Picture> pictures_;
};

void writeOpening(Package& package, const Symbols& symbols, const MoveTables& tables) {
  Film film(package, symbols, tables);
  MoviePictures pictures;
  auto add = [&](const Film::Part& part, const char* language) {
    base::Rect frame = part.frame.intersection(part.visibleArea);
    if (frame.empty()) frame = {0, 0, 1, 1};  // the drawing is never visible
    return pictures.add(part, frame, std::clamp(part.scale * 1.5, 0.25, 2.), language);
  };
  for (const Film::Part& part : film.parts) add(part, kLanguages[0]);
  Value languages = Value::record();
  for (const char* language : kLanguages) {
    Value others = Value::list();
    for (std::size_t i = 0; i < film.parts.size(); ++i)
      if (film.parts[i].lettered && language != kLanguages[0])
        others.push(Value::list({i, add(film.parts[i], language)}));
    if (others.size()) languages.set(language, others);
  }
  Archive archive;
  Value frames = Value::list(), children = Value::list(), sounds = Value::list();
  for (auto& frame : film.frames) frames.push(flatList(frame));
  for (auto& child : film.children)
    children.push(Value::record(
        {{"name", child.name}, {"from", child.from}, {"to", child.to}, {"draws", flatList(child.draws)}}));
  for (auto& sound : film.sounds) sounds.push(Value::list({sound.frame, sound.file}));
  Value movie = Value::record(
      {{"width", Film::kWidth},
       {"height", Film::kHeight},
       {"rate", Film::kRate},
       {"loop", false},
       {"pictures", pictures.write(package, symbols.drawings, archive)},
       {"frames", frames},
       {"children", children},
       {"sounds", sounds},
       {"languages", languages}});
  archive.add("movie.json", base::asBytes(*platform::writeJson(movie)));
  package.write("assets/gemui_vexel/openingmovie/OpeningMovie2.movie", archive.bytes());
}

// Writes the animation that is shown while the program starts. Each frame is one finished picture.
void writeLoading(Package& package, const Symbols& symbols, const MoveTables& tables) {
  constexpr double kRate = 25, kSize = 112;
  MoviePictures pictures;
  Value frames = Value::list();
  std::vector<std::unique_ptr<Figure>> figures;
  std::vector<Move> moves;
  for (const char* name : {"spinner-wheel", "spinner-runner"}) {
    figures.push_back(std::make_unique<Figure>(tables, name, symbols.at(name)));
    moves.emplace_back(*figures.back(), "loading");
  }
  int count = int(moves[0].length / 1000 * kRate + 0.5);
  for (int i = 0; i < count; ++i) {
    std::string drawing;
    for (const Move& move : moves) {
      base::Point origin = move.figure.origin();
      base::Matrix middle{1, 0, 0, 1, kSize / 2 - origin.x, kSize / 2 - origin.y};
      auto pose = move.pose(move.length * i / count);
      for (const Figure::Segment& segment : move.figure.segments)
        if (pose[segment.group].shown) drawing += transformed(segment.drawing, middle * pose[segment.group].transform);
    }
    int picture = pictures.add({drawing, figures[0]->symbol.sheet, false, {}}, {0, 0, kSize, kSize}, 2);
    frames.push(flatList({{picture, {}, 1}}));
  }
  Archive archive;
  Value movie = Value::record(
      {{"width", kSize},
       {"height", kSize},
       {"rate", kRate},
       {"loop", true},
       {"pictures", pictures.write(package, symbols.drawings, archive)},
       {"frames", frames}});
  archive.add("movie.json", base::asBytes(*platform::writeJson(movie)));
  package.write("loading001.movie", archive.bytes());
}

}  // namespace

void writeMovies(Package& package, const Symbols& symbols, const MoveTables& tables) {
  writeOpening(package, symbols, tables);
  writeLoading(package, symbols, tables);
}

}  // namespace pack
