#pragma once
// Every string that the game shows, posts or sends in the player's language. Screens read the fields when they build
// a view; a language's tables replace them.
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace texts {

struct VsMode {
  int mode, iconType, stageLevel;  // stage x 10000 + level + 1 of its battle
  std::string name, description;
  int patient;                     // counted from 0
  int openingStage, openingLevel;  // counted from 1
};
struct FunBookUnit {
  int id, picture;
  std::string name, description;
  int power;  // half of it in full stars
  std::string feature;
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
  static const std::string TEXT_CP_NAME;  // the same in every language

  static std::vector<std::string> STAGE_PATIENT_NAME_INFOS;  // stage x 3 + patient
  static std::vector<VsMode> VS_MODE_INFO_DETAILS;
  static std::vector<std::vector<std::string>> CREDITS_STR_ARR;  // title, then names
  static std::vector<FunBookUnit> FUNBOOK_UNIT_INFO_ARR;
  static std::vector<FunBookPatient> FUNBOOK_PATIENT_INFO_ARR;
  static std::vector<std::string> Scene_TransForm_TIPS;
  static std::vector<Tooltip> ITEM_TIPS_DESCRIPTION, MAGIC_TIPS_DESCRIPTION;

  static bool isLanguageLoaded;  // the language's tables have been applied at least once

  // Loads the tables of the current language. A table that fails leaves what stands; the answer comes in any case, and
  // is good when there are texts.
  static void loadLanguageXML(std::function<void(bool good)> done);

  using Row = std::vector<std::string>;
  static void applyTexts(const std::map<std::string, std::string>& texts);
  static void applyArrays(const std::map<std::string, Row>& rows);  // by row key, which is the row's first cell

  static const std::string& gameNameByLanguage();
  static std::string gameNameByEnglish();  // not called by the game today
  // The goal line of a level. From stage 90 on it is the name of the challenge's mode.
  static std::string getWinDescription(int type, unsigned second = 0, int stageIndex = -1, int levelIndex = -1);

  static std::vector<std::string> names();  // of the fields that a table can replace
};

// A text with its marks filled in: fill(Text::TEXT_X, {{"[%name%]", name}, {"[%count%]", 3}}); each mark once.
struct Mark {
  const char* mark;
  std::string value;
  Mark(const char* m, std::string v) : mark(m), value(std::move(v)) {}
  Mark(const char* m, long long v);  // 12,345
  Mark(const char* m, int v) : Mark(m, static_cast<long long>(v)) {}
};
std::string fill(std::string text, std::initializer_list<Mark> marks);

}  // namespace texts
