#include "pack/fonts/Fonts.h"

#include <fmt/format.h>
#include <fontconfig/fontconfig.h>
#include <hb-ot.h>
#include <hb-subset.h>

#include <algorithm>
#include <functional>
#include <set>
#include <vector>

#include "pack/Parallel.h"
#include "pack/data/Texts.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

struct Face {
  const char *family, *style;  // names in fontconfig
  const char* file;            // in the package
  bool isComplete;             // isn't reduced to the texts' characters, since names, news and mail can contain others
  const char* boldness = "0";  // how much thicker the game draws the lines, as a share of the font size
};
constexpr Face kFaces[] = {
    {"Dosis", "ExtraBold", "dosis.otf", false},
    {"Cherry Bomb", "Regular", "cherry-bomb.otf", false},
    {"Noto Sans CJK SC", "Bold", "noto-cjk.otf", true},
    // The bold typeface would look thin beside Dosis. fontconfig emboldens the drawn labels by the same share.
    {"NanumSquareRound Regular", "Regular", "nanum.ttf", true, "0.042"},
};
constexpr int kDosis = 0, kCherryBomb = 1, kNoto = 2, kNanum = 3;

struct FontRow {
  std::string folder, file, face;
  double scale, outline;
  std::vector<int> faces;
};
const FontRow kFonts[] = {
    {"assets/", "StageTxtFnt", "StageTxtFnt", .72, .2, {kDosis}},
    // A narrower outline would leave a thin slit in the middle of 0.
    {"assets/", "IMAPCT", "Impact", .72, .23, {kCherryBomb, kDosis}},
    {"assets/", "Smudger LET", "Smudger LET", .72, .2, {kCherryBomb}},
    {"assets/", "System", "system", .8, 0, {kDosis, kNanum, kNoto}},
};
FontRow fontOf(int language) {
  const std::string name = std::string("BitmapFont_") + kLanguages[language];
  FontRow font{languageFolder(language) + "/assets/", name, name, .72, .2, {kDosis}};
  // For characters that Dosis lacks, such as Chinese, Greek and Cyrillic ones. English needs no other typeface.
  if (language > 0) font.faces.push_back(std::string_view(kLanguages[language]) == "kr" ? kNanum : kNoto);
  return font;
}

constexpr const char* kFolder = "assets/bitmapfont/";
// Attributes of all fonts: the color of outlines, the text colors without an outline, and replacements for colors that
// the code sets.
constexpr const char* kColors =
    R"(ink="4a1f42" plain="4a1f42 8a4f7c 8a7a86" colours="ff00ff=ff3fa4 ff0000=ff6a5c 800080=a063ea ff00=9be86f")";

struct FontFile {
  fs::path file;
  int index = 0;
};

// Finds the typeface with exactly this family and style. The usual search of fontconfig would return a similar one
// without an error.
FontFile findFontFile(const Face& face) {
  FcPattern* pattern = FcPatternCreate();
  FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>(face.family));
  FcObjectSet* objects = FcObjectSetBuild(FC_FILE, FC_INDEX, FC_STYLE, FC_VARIABLE, nullptr);
  FcFontSet* fonts = FcFontList(nullptr, pattern, objects);
  FontFile found;
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    FcChar8 *file = nullptr, *style = nullptr;
    for (int k = 0; FcPatternGetString(fonts->fonts[i], FC_STYLE, k, &style) == FcResultMatch; ++k)
      if (std::string(reinterpret_cast<char*>(style)) == face.style &&
          FcPatternGetString(fonts->fonts[i], FC_FILE, 0, &file) == FcResultMatch) {
        found.file = reinterpret_cast<char*>(file);
        FcPatternGetInteger(fonts->fonts[i], FC_INDEX, 0, &found.index);
      }
  }
  if (fonts) FcFontSetDestroy(fonts);
  FcObjectSetDestroy(objects);
  FcPatternDestroy(pattern);
  return found;
}

// Replaces the original name of the typeface in the table `CFF `. This table has the outlines, but also contains the
// name.
void renameOutlines(hb_face_t* part) {
  constexpr std::string_view kReserved = "Dosis", kReplacement = "Label";  // must have the same length
  constexpr hb_tag_t kOutlines = HB_TAG('C', 'F', 'F', ' ');
  hb_blob_t* table = hb_face_reference_table(part, kOutlines);
  unsigned length = 0;
  const char* data = hb_blob_get_data(table, &length);
  std::string outlines(data, length);
  hb_blob_destroy(table);
  std::size_t at = outlines.find(kReserved);
  if (at == outlines.npos) return;
  for (; at != outlines.npos; at = outlines.find(kReserved, at))
    outlines.replace(at, kReplacement.size(), kReplacement);
  table = hb_blob_create(outlines.data(), length, HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr);
  hb_face_builder_add_table(part, kOutlines, table);
  hb_blob_destroy(table);
}

// Nanum lists all Korean syllables, but most of them are empty. This function removes the empty ones, so that the game
// takes them from another typeface.
void leaveOutEmptySyllables(hb_face_t* whole, hb_set_t* kept) {
  constexpr hb_codepoint_t kFirst = 0xAC00, kLast = 0xD7A3;
  hb_font_t* font = hb_font_create(whole);
  for (hb_codepoint_t c = kFirst; c <= kLast; ++c) {
    hb_codepoint_t glyph = 0;
    hb_glyph_extents_t box{};
    hb_font_get_nominal_glyph(font, c, &glyph);
    hb_font_get_glyph_extents(font, glyph, &box);
    if (box.width == 0) hb_set_del(kept, c);
  }
  hb_font_destroy(font);
}

base::Bytes reduceTypeface(const Face& face, const FontFile& found, const std::set<char32_t>* characters) {
  hb_blob_t* blob = hb_blob_create_from_file(found.file.c_str());
  hb_face_t* whole = hb_face_create(blob, unsigned(found.index & 0xFFFF));
  hb_subset_input_t* input = hb_subset_input_create_or_fail();
  hb_set_t* kept = hb_subset_input_unicode_set(input);
  if (characters) {
    for (char32_t c : *characters) hb_set_add(kept, c);
  } else {
    hb_face_collect_unicodes(whole, kept);
    if (&face == &kFaces[kNanum]) {  // drops punctuation that Korean doesn't use, and that is misplaced in Chinese
      hb_set_del_range(kept, 0x3000, 0x303F);
      hb_set_del_range(kept, 0xFF00, 0xFFEF);
      leaveOutEmptySyllables(whole, kept);
    }
  }
  // Kerning and similar features aren't needed, since the game places each letter by itself.
  hb_set_clear(hb_subset_input_set(input, HB_SUBSET_SETS_LAYOUT_FEATURE_TAG));
  // The license forbids using the original name for a modified typeface, so only the copyright and license entries are
  // kept.
  hb_set_t* names = hb_subset_input_set(input, HB_SUBSET_SETS_NAME_ID);
  hb_set_clear(names);
  for (hb_ot_name_id_t name : {HB_OT_NAME_ID_COPYRIGHT, HB_OT_NAME_ID_LICENSE, HB_OT_NAME_ID_LICENSE_URL})
    hb_set_add(names, name);
  hb_face_t* part = hb_subset_or_fail(whole, input);
  base::Bytes bytes;
  if (part) {
    renameOutlines(part);
    hb_blob_t* result = hb_face_reference_blob(part);
    unsigned length = 0;
    const char* data = hb_blob_get_data(result, &length);
    bytes.assign(data, data + length);
    hb_blob_destroy(result);
    hb_face_destroy(part);
  }
  hb_subset_input_destroy(input);
  hb_face_destroy(whole);
  hb_blob_destroy(blob);
  return bytes;
}

// Calls `callback` for each character in the texts of the content, with its file and line.
void eachCharacter(
    const Package& package, const std::function<void(char32_t c, const fs::path& file, int line)>& callback) {
  for (const char* folder : {"texts", "guide", "data"})
    for (auto& entry : fs::directory_iterator(package.content / folder)) {
      if (entry.path().extension() != ".tsv" && entry.path().extension() != ".txt") continue;
      int line = 1;
      for (char32_t c : platform::codePoints(platform::editedText(readText(entry.path())))) {
        callback(c, entry.path(), line);
        if (c == '\n') ++line;
      }
    }
}

std::set<char32_t> charactersOfTexts(const Package& package) {
  std::set<char32_t> characters;
  for (char32_t c = ' '; c < 0x17F; ++c) characters.insert(c);  // includes accented letters for European names
  characters.insert({U'∞', U'•', U'→'});                        // • hides passwords
  eachCharacter(package, [&](char32_t c, const fs::path&, int) { characters.insert(c); });
  return characters;
}

// Reports characters that the game would leave out. All fonts take missing characters from the typefaces of the system
// font, and Cherry Bomb isn't one of them.
void checkCharacters(Package& package) {
  const FontRow& systemFont = *std::ranges::find(kFonts, "System", &FontRow::file);
  hb_set_t* known = hb_set_create();
  for (const int index : systemFont.faces) {
    const FontFile found = findFontFile(kFaces[index]);
    hb_blob_t* blob = hb_blob_create_from_file(found.file.c_str());
    hb_face_t* whole = hb_face_create(blob, unsigned(found.index & 0xFFFF));
    hb_face_collect_unicodes(whole, known);
    hb_face_destroy(whole);
    hb_blob_destroy(blob);
  }
  eachCharacter(package, [&](char32_t c, const fs::path& file, int line) {
    if (c < ' ' || hb_set_has(known, c)) return;
    std::string letter = platform::utf8(std::u32string(1, c));
    package.reportError(
        file, line, fmt::format("the typefaces for texts lack the letter {} (U+{:04X})", letter, int(c)));
  });
  hb_set_destroy(known);
}

}  // namespace

void writeFonts(Package& package) {
  const int before = package.errors();
  std::set<char32_t> characters = charactersOfTexts(package);
  std::string used = platform::utf8(std::u32string(characters.begin(), characters.end()));
  parallelFor(std::size(kFaces), [&](std::size_t i) {
    const Face& face = kFaces[i];
    FontFile found = findFontFile(face);
    if (found.file.empty()) {
      package.reportError(
          package.content / "art/art.md", 0,
          fmt::format("the typeface {} {} is not installed", face.family, face.style));
      return;
    }
    std::string key =
        fmt::format("typeface 5 {} {} {}", found.file.string(), fs::file_size(found.file), face.isComplete ? "" : used);
    base::Bytes bytes;
    if (!package.fetchCached(key, bytes)) {
      bytes = reduceTypeface(face, found, face.isComplete ? nullptr : &characters);
      package.storeCached(key, bytes);
    }
    if (bytes.empty()) package.reportError(found.file, 0, "this typeface can't be reduced to the needed characters");
    package.write(std::string(kFolder) + face.file, bytes);
  });
  if (package.errors() == before) checkCharacters(package);  // needs all typefaces
  std::vector<FontRow> fonts(std::begin(kFonts), std::end(kFonts));
  for (int language = 0; language < kLanguageCount; ++language) fonts.push_back(fontOf(language));
  for (const FontRow& font : fonts) {
    std::string text = fmt::format(
        "<font><info face=\"{}\" size=\"48\"/>\n<letters scale=\"{}\" line=\"{}\" {}/>\n", font.face, font.scale,
        font.outline, kColors);
    for (int face : font.faces)
      text += fmt::format("<typeface file=\"{}\" boldness=\"{}\"/>\n", kFaces[face].file, kFaces[face].boldness);
    package.write(fmt::format("{}bitmapfont/{}.fnt", font.folder, font.file), text + "</font>\n");
  }
}

}  // namespace pack
