#pragma once
// Atlases that several source files use. If only one screen uses an atlas, it is declared above the screen's class.
#include "engine/resources/ScreenAtlas.h"

namespace resources {

inline ScreenAtlas FormConfirmShopResourceManager{"gemui_vexel/formconfirmshop/FormConfirmShop"};
inline ScreenAtlas FormShowPurchaseResourceManager{"gemui_vexel/formShowPurchase/FormShowPurchase"};
inline ScreenAtlas HudMenuMainResourceManager{"gemui_vexel/hudmenu/HudMenuMain"};
// Images of the campaign's stages in the menu's atlas. The image of a stage has the name `area`, its title "Word" +
// `area`, and its frame "PhotoFrame_" + (`frameStyle` + 1).
struct StageInfo {
  const char* area;
  int frameStyle;
};
inline constexpr StageInfo VELBROOK_STAGE_INFOS[] = {{"ResidentialArea", 1}, {"VillaArea", 0},   {"MadHouse", 2},
                                                     {"HauntedHouse", 1},    {"DeathIsland", 0}, {"NewComing", 2}};

inline ScreenAtlas UIBattleResourceManager{"gemui_vexel/uibattle/UIBattle"};
inline ScreenAtlas FormStageStartResourceManager{"gemui_vexel/formstagestart/formStageStart"};
inline ScreenAtlas FormBattleInfoResourceManager{"gemui_vexel/formBattleInfo/formBattleInfo"};
inline ScreenAtlas FormLoginResourceManager{"gemui_vexel/formlogin/FormLogin"};
inline ScreenAtlas OtherLogosResourceManager{"gemui_vexel/formlogin/otherLogos"};
inline ScreenAtlas FormSelectLanguageResourceManager{"gemui_vexel/formselectlanguage/FormSelectLanguage"};
inline ScreenAtlas FormPVPResourceManager{"gemui_vexel/formpvp/FormPVP", "gemui_vexel/formpvp/BoxChangeShow"};
inline ScreenAtlas FormVSItemResourceManager{"gemui_vexel/formvsnew/FormVSItem"};
inline ScreenAtlas FormVSRankResourceManager{"gemui_vexel/formvsnew/FormVSRank"};
inline ScreenAtlas FormSNSResourceManager{"gemui_vexel/formfacebook/FormFacebook"};
inline ScreenAtlas FormPromotionResourceManager{"promotion/FormPromotion"};
inline ScreenAtlas FormAchievementResourceManager{"gemui_vexel/formachievement/FormAchievement"};
inline ScreenAtlas FormDailyAwardResourceManager{"gemui_vexel/formdailytaskaward/FormDailyTaskAward"};

}  // namespace resources
