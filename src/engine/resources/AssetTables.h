#pragma once
// All asset tables of the game. `AssetTables.cpp` lists their files and keys.
#include "engine/resources/AssetTable.h"

namespace resources {

// User interface
extern AtlasTable DataIconStatisTextureResource, DataIconBattleTextureResource, DataIconTechTextureResource,
    DataIconShopTextureResource, DataIconAchievementTextureResource, DataIconVSTextureResource;
extern PictureTable DataIconStatisResource;       // goals of a battle
extern PictureTable DataIconBattleResource;       // words of praise and warning; 6: sunshine
extern PictureTable DataIconTechResource;         // icons of research, by its type
extern PictureTable DataIconShopResource;         // goods; from 110 on: signs that are laid over other icons
extern PictureTable DataIconAchievementResource;  // medals; from 100 on: small; from 200 on: small and gray
extern PictureTable DataIconVSResource;           // challenge modes; from 1000 on: the button to versus play
extern PictureTable DataIconItemSmallResource;    // small icons of items and awards
extern PictureTable DataIconPVPLvResource;        // versus levels; large icons from `ICON_SIZE_64_128_BOUNDARY` on
inline constexpr std::uint32_t ICON_SIZE_64_128_BOUNDARY = 32;
extern PictureTable DataIconVSNameResource;      // names of challenge modes and rankings, as images
extern PictureTable DataIconHelpResource;        // help pages
extern PictureTable FormHelpResource;            // buttons of the help pages: 0 arrow, 1 close
extern SeriesTable DataIconSpecialResource;      // banners in battles, such as "shuffle"
extern PictureTable DataCharacterImageResource;  // characters in dialogs
extern PictureTable DataPVPSceneShowResource;    // backgrounds that players choose for versus play

// Board
extern AtlasTable DataGemCellFullTextureResource, DataBackBoardTextureResource, DataParticleTextureResource;
extern MovieTable DataGemCellBitmapMovieResource;  // key: type × 10000 + sub-type; from 999998 on: signs on gems
extern PictureTable DataBackBoardResource;         // key: type × 10000 + hit points left - 1
extern SeriesTable DataBackBoardFragResource;      // pieces that break off; key: hit points left after that
extern ParticleTable DataParticleEffectResource;   // 0 and 1: trails, 2: star bottle, 3: super time

// Lane
extern AtlasTable DataGameEffectImageResource, DataLanxBattleUnitMovieImageResource;
extern MovieTable DataGameEffectResource;  // keys: `Effect`, and the numbers in the tables of units and magics
// Effects that code uses by name. The tables of units and magics refer to others by number.
enum Effect : std::uint32_t {
  Dust = 50,
  Sparkle = 51,  // a special gem is created, or a sun, a star or extra moves reach their counter
  RingBlast = 52,
  Bolt = 53,
  Hint = 54,
  Influenza = 55,
  Demon = 56,
  Fog = 57,
  CloudBurst = 58,
  Clock = 59,
  Antibiotic = 60,
  Glucose = 61,
  GoldPlateExpires = 62,
  WardrobeExpires = 63,
  NightcapExpires = 64,
  Unlocks = 65,
  Swat = 66,
  BigBomb = 67,
  Punch = 68,
  Sneeze = 73,
  Buff = 75,
  NoTroops = 76,
  FewMoves = 77,
  Laugh = 78,
  Flame = 79,
  Search = 80,
  Electricity = 81,
  RankUp = 82,
  RankDown = 83,
  LevelUpBelow = 84,
  LevelUpAbove = 85,
  Stench = 86,
};
extern MovieTable DataLanxModelResource;  // units; from 100000 on: effects and signs on units
extern AtlasTable DataFighterTextureResource;
extern PictureTable DataFighterResource;        // large images of the soldiers that appear after a match
extern AnimationTable DataDialogMovieResource;  // pointing hands of the guide
extern PictureTable DataLanxSceneResource;      // backgrounds of battles, by stage

// Skeletons
extern SkeletonTable DataPatientMovieResource;  // patients, mascots, loading animations
extern SkeletonTable DataPVPCharacterShowMovieResource, DataPVPFlowerShowMovieResource;  // costumes; bases
inline constexpr std::uint32_t LOADING_MICRO_SPINE_RESOURCE_ID = 10000, LOADING_SPINE_RESOURCE_ID = 10001,
                               LANGUAGE_SELECT_BUTTON_RESOURCE_ID = 10002, LOADING_HEAD_IMAGE_RESOURCE_ID = 10011,
                               ADD_BLOOD_MOVIE_RESOURCE_ID = 10012, KNOCK_HAMMER_SPINE_MOVIE_RES_ID = 10015;

}  // namespace resources
