#pragma once
// Texts that players read, in the current language. Loading another language changes them, so views read them when they
// are built.
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace texts {

// The numbers in these structs are in `Arrays.inc`, and the texts come from content/texts/arrays.tsv.
struct VsMode {
  int mode, iconType, stageLevel;  // `stageLevel`: stage × 10000 + level + 1 of the battle
  int patient;                     // currently unused
  int openingStage, openingLevel;  // the level that unlocks the mode; both counted from 1
  std::string name, description;
};
struct FunBookUnit {
  int id, picture;
  int power;  // in half stars
  std::string name, description, feature;
};
struct FunBookPatient {
  int index, picture;
  std::string name, description;
};
struct Tooltip {
  std::string title, text;
};

class Text {
 public:
#define TEXT(name) static std::string name;
#include "names.inc"  // the keys of content/texts/texts.tsv
#undef TEXT
  // These are the same in every language.
  static const std::string TEXT_CP_NAME, TEXT_RANK_NAVER_USER_NAME, TEXT_RANK_ONEMOBILE_USER_NAME,
      TEXT_FORM_LEADER_NOT_TANGO_ACCOUNT_TIPS, TEXT_FORM_LEADER_NOT_NAVER_ACCOUNT_TIPS;

  static std::vector<std::string> STAGE_PATIENT_NAME_INFOS;  // index: stage × 3 + patient
  static std::vector<VsMode> VS_MODE_INFO_DETAILS;
  static std::vector<std::vector<std::string>> CREDITS_STR_ARR;  // each section: its title, then the names
  static std::vector<FunBookUnit> FUNBOOK_UNIT_INFO_ARR;
  static std::vector<FunBookPatient> FUNBOOK_PATIENT_INFO_ARR;
  static std::vector<std::string> Scene_TransForm_TIPS;
  static std::vector<Tooltip> ITEM_TIPS_DESCRIPTION, MAGIC_TIPS_DESCRIPTION;

  static bool isLanguageLoaded;

  // Loads the tables of the current language. If one can't be read, its texts stay as they were. `good` is false if the
  // main table contains no texts.
  static void loadLanguageXML(std::function<void(bool good)> done);

  using Row = std::vector<std::string>;
  static void applyTexts(const std::map<std::string, std::string>& texts);
  static void applyArrays(const std::map<std::string, Row>& rows);  // key: first cell of the row

  static const std::string& gameNameByLanguage();
  static std::string gameNameByEnglish();  // currently unused
  // Describes the goal of a level; the text begins with ". ". For a challenge (stage 90 and above), it is the name of
  // the mode.
  static std::string getWinDescription(int type, unsigned second = 0, int stageIndex = -1, int levelIndex = -1);

  static std::vector<std::string> names();  // names of all texts that a table can replace
};

// A placeholder in a text, and the value that `fill` inserts for it. Only its first occurrence is replaced:
//
//   fill(Text::TEXT_X, {{"[%name%]", name}, {"[%count%]", 3}})
struct Placeholder {
  const char* placeholder;
  std::string value;
  Placeholder(const char* marker, std::string content) : placeholder(marker), value(std::move(content)) {}
  Placeholder(const char* marker, long long content);
  Placeholder(const char* marker, int content) : Placeholder(marker, static_cast<long long>(content)) {}
};
std::string fill(std::string text, std::initializer_list<Placeholder> placeholders);

}  // namespace texts
