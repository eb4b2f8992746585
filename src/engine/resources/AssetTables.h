#pragma once
// The game's art by number; the rows stand in the source file.
#include "engine/resources/AssetTable.h"

namespace resources {

// Interface
extern AtlasTable DataIconStatisTextureResource, DataIconBattleTextureResource, DataIconTechTextureResource,
    DataIconShopTextureResource, DataIconAchievementTextureResource, DataIconVSTextureResource;
extern PictureTable DataIconStatisResource;       // goals of a battle
extern PictureTable DataIconBattleResource;       // praise by grade; 6: sunshine
extern PictureTable DataIconTechResource;         // by tech type
extern PictureTable DataIconShopResource;         // of goods; from 110 what is laid over another icon
extern PictureTable DataIconAchievementResource;  // by type; 100 on: small, 200 on: small and grey
extern PictureTable DataIconVSResource;           // challenge modes; 1000 on: faces of the button to versus play
extern PictureTable DataIconItemSmallResource;    // items and awards that fly
extern PictureTable DataIconPVPLvResource;        // versus levels, large ones from ICON_SIZE_64_128_BOUNDARY
inline constexpr std::uint32_t ICON_SIZE_64_128_BOUNDARY = 32;
extern PictureTable DataIconVSNameResource;      // lettered names of challenge modes and rank boards
extern PictureTable DataIconHelpResource;        // help pages
extern PictureTable FormHelpResource;            // 0: arrow, 1: close
extern SeriesTable DataIconSpecialResource;      // big words of the battle
extern PictureTable DataCharacterImageResource;  // who speaks
extern PictureTable DataPVPSceneShowResource;    // versus scenes to dress up with

// Board
extern AtlasTable DataGemCellFullTextureResource, DataBackBoardTextureResource, DataParticleTextureResource;
extern MovieTable DataGemCellBitmapMovieResource;  // colour × 10000 + kind
extern PictureTable DataBackBoardResource;         // type × 10000 + hit points left - 1
extern SeriesTable DataBackBoardFragResource;      // hit points left - 1: what breaks off
extern ParticleTable DataParticleEffectResource;   // 0, 1: trails, 2: star bottle, 3: super time

// Lane
extern AtlasTable DataGameEffectImageResource, DataLanxBattleUnitMovieImageResource;
extern MovieTable DataGameEffectResource;  // by effect
// Those that code plays or loads ahead. Bullets and blows name theirs in the tables of units and magics.
enum Effect : std::uint32_t {
  Dust = 50,
  Sparkle = 51,  // a special cell is born, or something arrives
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
  GoldPlateEats = 62,
  WardrobeEats = 63,
  NightcapEats = 64,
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
};
extern MovieTable DataLanxModelResource;  // by unit; from 100000 what shows on units
extern AtlasTable DataFighterTextureResource;
extern PictureTable DataFighterResource;        // by unit: whom a match calls, large
extern AnimationTable DataDialogMovieResource;  // pointing hands of the guide
extern PictureTable DataLanxSceneResource;      // backgrounds by stage

// Figures in parts
extern SkeletonTable DataPatientMovieResource;                                           // patients, mascots, spinners
extern SkeletonTable DataPVPCharacterShowMovieResource, DataPVPFlowerShowMovieResource;  // costumes, bases
inline constexpr std::uint32_t LOADING_MICRO_SPINE_RESOURCE_ID = 10000, LOADING_SPINE_RESOURCE_ID = 10001,
                               LANGUAGE_SELECT_BUTTON_RESOURCE_ID = 10002, LOADING_HEAD_IMAGE_RESOURCE_ID = 10011,
                               ADD_BLOOD_MOVIE_RESOURCE_ID = 10012, KNOCK_HAMMER_SPINE_MOVIE_RES_ID = 10015;

}  // namespace resources
