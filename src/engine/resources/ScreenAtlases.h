#pragma once
// The atlases that several files take pictures from. That of one screen alone stands above its class.
#include "engine/resources/ScreenAtlas.h"

namespace resources {

inline ScreenAtlas FormConfirmShopResourceManager{"gemui_vexel/formconfirmshop/FormConfirmShop"};
inline ScreenAtlas FormShowPurchaseResourceManager{"gemui_vexel/formShowPurchase/FormShowPurchase"};
inline ScreenAtlas HudMenuMainResourceManager{"gemui_vexel/hudmenu/HudMenuMain"};
// The campaign's stages in the menu's atlas: a picture named after the area, its title "Word…", a photo frame.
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
