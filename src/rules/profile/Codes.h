#pragma once
// Ids and other constants that the profile, battles, the shop and the tables share.

namespace profile {

struct ItemConst {
  enum Kind { ITEM_TYPE_CONSUMABLES = 0, ITEM_TYPE_CELL_SHOW = 10 };
  enum ConsumableKind {
    ITEM_SUBTYPE_CONSUMABLES_NORMAL,
    ITEM_SUBTYPE_CONSUMABLES_BATTLE_POSITIVE,
    ITEM_SUBTYPE_CONSUMABLES_BATTLE_NEGATIVE
  };
  enum ShowKind { ITEM_SUBTYPE_CELL_SHOW_SCENE, ITEM_SUBTYPE_CELL_SHOW_CHARACTER, ITEM_SUBTYPE_CELL_SHOW_FLOWER };

  enum Id {
    ITEM_ID_CELL_GENERATOR = 0,
    ITEM_ID_HAMMER = 1,
    ITEM_ID_SUPER_TIME = 2,
    ITEM_ID_CHAMPION_BADGE = 3,
    ITEM_ID_ROCK_STAR_BADGE = 4,
    ITEM_ID_PROFESSOR_BADGE = 5,
    ITEM_ID_KNIGHT_BADGE = 6,
    ITEM_ID_CARNIVAL_BADGE = 7,
    ITEM_ID_FOAM_BADGE = 8,
    ITEM_ID_ENERGY_BOTTLE = 9,
    ITEM_ID_CELL_DICE = 10,
    ITEM_ID_CELL_TRUMPET = 11,
    ITEM_ID_ADD_SUN_ENERGY = 12,
    ITEM_ID_IRON_HAMMER = 100,
    ITEM_ID_SILVER_HAMMER = 101,
    ITEM_ID_GOLDEN_HAMMER = 102,
    CHALLENGE_ITEM_ID_BOMB_GUY = 1000,
    CHALLENGE_ITEM_ID_TIME_FRAG = 1001,
    CHALLENGE_ITEM_ID_COMBOS_SUPER = 1002,
    CHALLENGE_ITEM_ID_SCORE_UP_1 = 1003,
    CHALLENGE_ITEM_ID_GHOST_DANCER = 1004,
    // Not real items, but ids under which the statistics count how often the player has got help in a battle.
    ITEM_ID_ADD_BLOOD_DIRECTLY = 999998,
    ITEM_ID_PLAYER_REVIVE = 999999,
  };

  // Prices in diamonds. Those of the iron hammer and the heart bottle are in `content/data/goods.tsv`.
  static constexpr int PLAYER_REVIVE_DIAMOND_COST = 40, ITEM_PRICE_SILVER_HAMMER = 100, ITEM_PRICE_GOLDEN_HAMMER = 300;
  static constexpr int ITEM_ENERGY_BOTTLE_RECOVER_POINTS = 5;

  // Some matches can send a stronger soldier, if the player has the badge for their color. These are the chances, in
  // 1/10,000.
  static constexpr int CANCEL_4_SUPER_SOLDIER_RATIO_NORMAL = 10000, CANCEL_4_SUPER_SOLDIER_RATIO_PVP = 5000;
  static constexpr int PVP_ITEM_CELL_DICE_CANCEL_NEEDS = 3;
  static constexpr int ITEM_CELL_GENERATOR_USE_LIMIT_PVP = 3;  // in each versus battle

  static constexpr int INFINITE_CHALLENGE_ITEMS_SPECIAL[] = {1000, 1001, 1002};
  static constexpr int INFINITE_CHALLENGE_ITEMS_SPECIAL_INIT_PRICE = 3,
                       INFINITE_CHALLENGE_ITEMS_SPECIAL_CHANGE_PRICE = 2;
  static constexpr int INFINITE_CHALLENGE_ITEMS_NORMAL[] = {1000, 1003, 1002, 1001, 1004};
  static constexpr int INFINITE_CHALLENGE_ITEMS_NORMAL_PRICE[] = {150, 300, 500, 800, 1200};  // in gold
  static constexpr int INFINITE_CHALLENGE_ITEMS_NORMAL_LEVEL[] = {1, 3, 7, 11, 14};
};

// Ids of magics. Those that research improves begin a series: the id itself is the magic without research, and the next
// ones are those with research level 0, 1 and so on.
struct MagicConst {
  enum Id {
    MAGIC_ID_ANTIBIOTIC = 10000,
    MAGIC_ID_MAGIC_GLUCOSE = 20000,
    MAGIC_ID_GERMS_FREEZER = 30000,
    MAGIC_ID_ITEM_ICE_AGE = 50000,
    MAGIC_ID_REBORN = 50001,
    MAGIC_ID_TIME_FREEZE_INFINITE_LOW = 50002,
    MAGIC_ID_TIME_FREEZE_INFINITE_HIGH = 50006,
    MAGIC_ID_TIME_FREEZE_BOMB = 50010,
    MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE = 60000,
    MAGIC_ID_STRIPE_EXCHANGE_BUFF = 70000,
    MAGIC_ID_PVP_CELL_TRUMPET = 71000,
  };
};

// The kinds of units that fight for the player. Some kinds come in series of six, one for each color, beginning with
// red. In the series from 11 and from 25, only the first and last unit have names.
struct Soldier {
  enum Kind {
    Baby = 1,
    Uncle = 2,
    SuperCell = 3,
    MittBoxer = 4,
    ShowerSinger = 5,
    FizzChemist = 6,
    PillowFighter = 7,
    Tickler = 8,
    BubbleHealer = 9,
    BigEater = 10,
    GrandMittBoxer = 11,
    GrandBubbleHealer = 16,
    QueenBee = 17,
    BirthdayBomb = 18,
    Champion = 19,
    RockStar = 20,
    Professor = 21,
    GoodKnight = 22,
    CarnivalQueen = 23,
    BathQueen = 24,
    GrandChampion = 25,
    GrandBathQueen = 30,
    GiantEater = 31,
    Last = GiantEater,
  };
};

struct TechConst {  // research lines; 0 to 10 strengthen soldiers
  enum Type {
    TECH_INDEX_BABY_FAMILY = 0,
    TECH_INDEX_KAMIKAZE = 7,
    TECH_INDEX_ADRENALINE = 10000,
    TECH_INDEX_PSI_ENERGY = 10001,
    TECH_INDEX_GERMS_FREEZER = 10002,
    TECH_INDEX_CELL_STRENGTHEN = 10003,
    TECH_INDEX_MAGIC_ANTIBIOTIC = 10004,
    TECH_INDEX_CHAIN_REACTION = 10005,
    TECH_INDEX_STRIPE_ENERGY = 10006,
    TECH_INDEX_TIME_STASIS = 10008,
  };
  // Effects of research. `level` counts from 0; -1: not researched.
  // Chances, in percent, that the catalyst (the magic that makes special cells) changes a second cell and a third one:
  static constexpr int chanceOfSecondCell(int level) { return level < 4 ? (level + 1) * 15 : 75; }
  static constexpr int chanceOfThirdCell(int level) { return level < 4 ? 0 : (level - 4) * 10; }
  // Chance, in 1/10,000, that combos create a special cell:
  static constexpr int chanceOfComboCell(int level) { return 2500 + 500 * (level + 1); }
};

struct StatisConst {  // reasons for spending diamonds, with their numbers in the profile
  enum Reason {
    ELIXIR_CONSUME_TYPE_BUY_IN_SHOP = 0,
    ELIXIR_CONSUME_TYPE_BUY_IN_PROMOTION = 1,
    ELIXIR_CONSUME_TYPE_REBORN = 2,
    ELIXIR_CONSUME_TYPE_BUY_ENERGY_DIRECTLY = 3,
    ELIXIR_CONSUME_TYPE_BUY_HAMMER_DIRECTLY = 4,
  };
};

// Actions of the player, with their numbers in the usage log of the game service.
enum class Usage {
  Menu = 1,
  Shop = 2,
  Research = 3,
  Powers = 11,        // magics and items used in a battle
  Lost = 101,         // a lost battle, except in versus play
  OtherBattle = 102,  // the start of a battle that isn't part of the campaign
  Networks = 201,
  Settings = 301,
  Gifts = 1001,
};

struct ActivityConst {
  enum Type {
    ACTIVITY_TYPE_PROMOTION,
    ACTIVITY_TYPE_FIRST_RECHARGE,
    ACTIVITY_TYPE_RECHARGE_AWARDS,
    ACTIVITY_TYPE_CONSUME_AWARDS,
    ACTIVITY_TYPE_NAVIGATION_TOPIC = 999,
  };
};

}  // namespace profile
