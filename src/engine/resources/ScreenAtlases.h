#pragma once
// Every screen's atlas: where it lies, and its pictures in the order of their slots. "*": from the language's overlay,
// "+": from the second file, "=0": the same picture as that slot.
#include "engine/resources/ScreenAtlas.h"

namespace resources {

inline ScreenAtlas FormConfirmShopResourceManager{
    "gemui_vexel/formconfirmshop/FormConfirmShop", "",
    "IconCP, IconElixir, IconDollar, IconRMB, IconKonCoin, IconNowHave, ShopBoxBack, ShopBoxPart_1, "
    "ShopBoxPart_2, IconPurchased, HeiXian, IconWon, IconMbi"};
inline ScreenAtlas FormShowPurchaseResourceManager{
    "gemui_vexel/formShowPurchase/FormShowPurchase", "",
    "arrow, bgBlack, bgHammer1, bgHammer2, bgHammer3, bgName, bgPageNum, bgTitle, btnBase, btnCellShow, "
    "btnClose, =0, btnPre, btnRole, btnScene, dialogBg, formTitle0*, formTitle1*, goldHammer, "
    "iconBorder, iconCP, iconCountBg, iconCrack0, iconCrack1, iconMo, ironHammer, movieBg, movieBorder, "
    "silverHammer, standMan, CellerShow*, iron*, silver*, golden*, cellShowBg"};
inline ScreenAtlas HudMenuMainResourceManager{
    "gemui_vexel/hudmenu/HudMenuMain", "",
    "HudMenuBack, ResInfoBack, BtnReturn, McRope, PhotoFrame_1, PhotoFrame_2, PhotoFrame_3, Hook_1, "
    "Hook_2, Hook_3, Hook_4, StageLock, LevelBackOpen, LevelLock, LevelBossCrown, LevelCharacterBack, "
    "StarBottleBlue, StarBottleYellow, StarBottlePurple, StarBottleGray, =16, =16, BtnSystemBack, "
    "LevelCharacterNameBoard, IconCP, IconElixir, IconFunBook, IconUpgrade, IconShop, TxtFunBook*, "
    "TxtUpgrade*, TxtShop*, IconIndexOn, IconIndexOff, TechWarriorBack, TechWarriorPart_1, "
    "TechWarriorPart_2, TechWarriorPart_3, TechMagicBack, TechMagic_1, TechMagic_2, TechMagic_3, "
    "BtnUpgrade, DiscriptionBoard, CharacterShadow, VelbrooksClinic, IconWarrior, IconMagic, "
    "TxtWarrior*, TxtMagic*, IconEnemy, IconFriend, TxtEnemy*, TxtFriend*, ShopBoxBack, ShopBoxPart_1, "
    "ShopBoxPart_2, IconInUse, IconPurchased, IconCPPlus, IconElixirPlus, LevelBackLock, IconNowHave, "
    "HudMenuBackDown, WordLevelUp*, WordBuy*, IconDollar, TechWarriorNameBar, TechMagicNameBar, "
    "IconIndexArrow, IconLv, LevelBossCrownSilver, IconWar, TxtVs*, =16, =16, =16, IconScore, "
    "IconCupGold, IconCupSilver, IconCupCopper, IconCupEtc, WordChallenge*, BtnCheckRank, IconLocked*, "
    "IconAcheivement, TxtAcheivement*, btn_invite*, bg_btn_invite, =16, =16, =16, =16, "
    "IconAchievementNormal, IconAchievementChallenge, TxtAchievementNormal*, TxtAchievementChallenge*, "
    "HudMenuBackUp, IconEnergy, IconEnergyPlus, IconRMB, IconKonCoin, BtnEnterPVP, DialogCloud, Cha, "
    "IconRecharge, IconExchange, IconTreasure, TxtRecharge*, TxtExchange*, TxtTreasure*, HeiXian, "
    "iconBorder, IconShopWarrior, TxtShopWarrior*, BtnEnterSterilizationChallenge, "
    "WordEnterSterilizationChallenge*, DaoHangTiao, btn_invite_friends*, IconWon, btnSetting, "
    "txtSetting*, IconMbi, WordPVP*, BtnMail*, BtnFirstRecharge*, LevelCharacterCured, MailBadge"};
// The campaign's stages in the menu's atlas: a picture named after the area, its title "Word…", a photo frame.
struct StageInfo {
  const char* area;
  int frameStyle;
};
inline constexpr StageInfo VELBROOK_STAGE_INFOS[] = {{"ResidentialArea", 1}, {"VillaArea", 0},   {"MadHouse", 2},
                                                     {"HauntedHouse", 1},    {"DeathIsland", 0}, {"NewComing", 2}};

inline ScreenAtlas TechUpgradeResManager{
    "gemui_vexel/formtech/techUpgradeRes", "",
    "HpBarUpBack, HpBarUp, level1, level2, level3, level4, level5, level6, level7, level8, level9, "
    "level10, Lv, bg, dark, dengDark, dengLight, green, red, yellow, level0"};
inline ScreenAtlas UIBattleResourceManager{
    "gemui_vexel/uibattle/UIBattle", "",
    "ChessBoardBack_1, ChessBoardBack_2, BattlePlatform, TimeBar, TimeBarBack, UIBack_1, HpMagicBarBack, "
    "HpBar, MagicBar, iconLocked, IconBackLock, MagicLock, ItemLock, TargetBack, EyeBack, EyeWhite, "
    "EyePupil, BtnLevelPause, BtnLevelReplay, BtnLevelResume, BtnMainMenu, BtnMusicOpen, BtnMusicClose, "
    "EffectSelect, =0, =0, =0, IconItem_0, =0, IconItem_2, IconMagic_0, IconMagic_1, IconMagic_2, =0, "
    "DialogCloud_1, DialogCloud_2, DialogCloud_3, iconEdge, Plant_1, Plant_2, Plant_3, Plant_4, Plant_5, "
    "Plant_6, Blue, Yellow, Purple, ask, ui_combos*, IconLvBig, IconScoreBig, IconScoreBack, IconItem_3, "
    "IconItem_4, IconAddSunEnergy, HpBarUp, HpBarUpBack, CellStarAlarm, goalDone"};
inline ScreenAtlas FormLanxResourceManager{
    "brenlowres/lanx/FormLanx", "",
    "mc_rope_1, back, icon_back, icon_skill, icon_selected, btn_prev, btn_next, icon_star, btn_remove, btn_drag, "
    "btn_start_battle, btn_start_battle_Zi*, btn_giveup_battle, btn_giveup_battle_Zi*, mc_process"};
inline ScreenAtlas FormRebornGuideResourceManager{
    "gemui_vexel/formrebornguide/FormRebornGuide", "", "title*, WordConfirm*, WordCancel*"};
inline ScreenAtlas FormBattleResultResourceManagerWin{
    "gemui_vexel/formWinOrLose/formResultWin", "",
    "winBG, next, winOneMore, Blue, yellow, Purple, upgrade, flag, flag_Zi*, next_Zi*, upgrade_Zi*, "
    "winOneMore_Zi*, winTitleWord*, glay, starBurst"};
inline ScreenAtlas FormBattleResultResourceManagerLose{
    "gemui_vexel/formWinOrLose/formResultLose", "",
    "loseBG, loseExit, losePlayOn, loseShop, Blue, yellow, Purple, upgrade, loseExit_Zi*, "
    "losePlayOn_Zi*, loseShop_Zi*, upgrade_Zi*, IconElixir, loseTitleWord*, loseDetailWord*"};
inline ScreenAtlas FormChallengeResaultResourceManager{
    "gemui_vexel/formchallengeresault/formChallengeResault", "",
    "bg, blueBG, =0, =0, =0, flag, highest*, iconPoint, next, upgrade, winOneMore, flag_Zi*, next_Zi*, "
    "upgrade_Zi*, =0, XingBiao, JingYanTiao, JingYanTiaoDi, dengJi_Zi*"};
inline ScreenAtlas FormChallengeLevelUpResourceManager{
    "gemui_vexel/formchallengelevelup/FormChallengeLevelUp", "",
    "LeftMan, rightMan, bgBorder, bgBtn, wordAwardIcon*, wordAwardPoint*, wordBtn*, wordLevelUp*, "
    "icon_0, icon_1, icon_2, icon_3"};
inline ScreenAtlas FormStageStartResourceManager{
    "gemui_vexel/formstagestart/formStageStart", "", "JianBianBanTou, Kuang, Stage Start, ribbon"};
inline ScreenAtlas FormBattleInfoResourceManager{
    "gemui_vexel/formBattleInfo/formBattleInfo", "",
    "ask, bg, blue, yellow, purple, glay, exit, play, tips, IconChallengeScore, IconChallengeScoreBack, "
    "exit_Zi*, play_Zi*"};
inline ScreenAtlas FormStageOpenLimitResourceManager{
    "gemui_vexel/formstageopenlimit/FormStageOpenLimit", "",
    "bgFrame, bg2, bgBox, iconVersus, iconChallenge, iconUnlock, iconMo, gou, btnUnLockBack, btnClose, "
    "wordTitle*, wordUnlock*, WordStage0*, WordStage1*, WordStage2*, WordStage3*, WordStage4*"};
inline ScreenAtlas FormChoiceDiffcultResourceManager{
    "gemui_vexel/formchoicediffcult/FormChoiceDifficut", "",
    "bgwuzi, bigManBg, bitManLightBg, btnClose, easybg, essyLightBg, selected*, confirm*, bgWord*, "
    "JianDan*, PuTong*"};
inline ScreenAtlas FormLoginResourceManager{
    "gemui_vexel/formlogin/FormLogin", "",
    "ImageBack, =0, =0, McFallingEye, McBananaPeel, BtnSystem, BtnExit, BtnSetting, BtnStaff, "
    "bgLoginBox, =0, cellLeft, cellRight, =0, newGame, login*, register*, play*, clear*, btnLocalLeft, "
    "btnLocalRight, localsave*, onlinesave*, ask, ImageLogo*, loginout*, localsave_dark*, "
    "onlinesave_dark*, iconOnlineStar, =0, =0, =0, mums_baby, big_man, btn_select_difficulty, "
    "btn_invite_friends*, btn_select_difficulty_Zi*, newGame_Zi*, wordCp, wordStage, bule, BtnPVPEnter, "
    "BtnPVPEnterLock, =0, BtnTwoDimensionCodeOut, WordPVP*, WordOnlineUserBonus*, ImageLogoShadow*, "
    "btnGuestLogin*"};
inline ScreenAtlas OtherLogosResourceManager{
    "gemui_vexel/formlogin/otherLogos", "", "tallowby, tallowby-shadow, tango"};
inline ScreenAtlas FormSelectLanguageResourceMananger{
    "gemui_vexel/formselectlanguage/FormSelectLanguage", "",
    "btnNormal, btnSelect, progress, progressBg, selected, wordChinese, wordEn, wordJap, wordKorea, "
    "standMan"};
inline ScreenAtlas FormOnlineLoginResouceManager{
    "gemui_vexel/formOnlineLogin/formOnlineLogin", "",
    "Di, BiaoTi, Submit, Login, Cancle, ZuoBiaoTiYinYing, YouBiaoTiYinYing, ZuoXiaoRen, YouXiaoRen, "
    "ShuRuKuang, BiaoTi_Zi2*, BiaoTi_Zi1*, Cancle_Zi*, Login_Zi*, Submit_Zi*, autoLogin_Zi*, "
    "BgAutoLogin"};
inline ScreenAtlas FormSettingResourceManager{
    "gemui_vexel/formsetting/formsetting", "",
    "bg, credits*, faceBook*, help*, opening*, volume, EXIT*, volumeOff, reset*"};
inline ScreenAtlas FormCreditsResourceManager{
    "gemui_vexel/credits/formCredits", "", "bg, topLogo, nail, paperBottom, paper, logo, back"};
inline ScreenAtlas FormPVPResourceManager{
    "gemui_vexel/formpvp/FormPVP", "gemui_vexel/formpvp/BoxChangeShow",
    "BackGround, IconPVPEnergy, PVPEnergyBottom, PVPEnergy, BtnAddEnergy, BoxPlayer, RankInfoBack, "
    "IconVS, BtnMatch, MatchEffectBack, BottomStatus, BottomStatusRow, IconCharacterShow, BtnArrowRight, "
    "WordShiYong*, WordPiPei*, WordPiPeiZhong*, WordShiJiePaiMing*, WordJiFenDengJi*, WordZongJiFen*, "
    "WordZongChangShu*, WordZhouJiFen*, WordShangZhouHaoYouPaiMing*, WordDuiZhanJiLu*, WordYing*, =0, "
    "WordShu*, =0, WordPing*, =0, WordLianSheng*, WordLianBai*, =0, IconEnergy, DialogCloud, "
    "WordTingZhi*, arrow, BgChangeShow+, btnBase+, btnCanel+, btnComfirm+, btnNext+, btnRole+, "
    "btnScene+, iconArrowTo+, iconBorder+, iconChangeTips+, wordCanel*, wordConfirm*, wordBefore*, "
    "wordAfter*, BtnCheckRank, BtnCellerShowBuy*, WordPVPLv"};
inline ScreenAtlas FormVSItemResourceManager{
    "gemui_vexel/formvsnew/FormVSItem", "",
    "ImageFormBack, BtnReturn, ImageItemSelectStatusBack, IconStarDark, IconStarLight, IconMoonDark, "
    "IconMoonLight, ImageItemStatusDivide, IconTips, IconPriceCpBig, BtnStartGame, ImageBackBlue, "
    "ImageBackYellow, ImageBackPurple, ImageLock, ImageSelectStarDark, ImageSelectStarLight, "
    "IconPriceCpSmall, IconPriceElixirSmall, ImageItemCountBack, WordSelectItem*, WordCostTotal*, "
    "WordStartGame*, IconNew"};
inline ScreenAtlas FormVSRankResourceManager{
    "gemui_vexel/formvsnew/FormVSRank", "",
    "ImageFormBack, ImageAllBtnsBack, BtnAll, ImageFriendsBtnsBack, IconKing, BtnAsk, BtnVSNext, "
    "BtnVSPrev, BtnStartGame, BtnFirstPage, BtnPrev, BtnNext, BtnLastPage, ImageBoxBack, ImageBoxBack2, "
    "IconHeadFrame, iconCupGold, iconCupSilver, iconCupCopper, iconCupDefault, BtnAskForEnergy, IconMe, "
    "WordAll*, WordFriends*, WordStartGame*, WordLastWeekTop*, btnLastWeek*, btnThisWeek*, bgBtnWeek"};
inline ScreenAtlas FormLeaderBoardResourceManager{
    "gemui_vexel/formleaderboard/formLeaderBoard", "",
    "IconBox, bg, btnClose, btnFriendBright, btnFriendDark, btnGlobalBright, btnGlobalDark, btnNext, "
    "btnPrev, iconCrown, iconCupGold, iconCupSilver, iconCupCopper, iconCupNomorl, iconHead, "
    "iconIntegral, iconTime, king, star, =0, =0, =0, IconMe, Bg_Zi*, btnFriendBright_Zi*, "
    "btnFriendDark_Zi*, btnGlobalBright_Zi*, btnGlobalDark_Zi*, IconLeiTai"};
inline ScreenAtlas FormVsOpenResourceManager{
    "gemui_vexel/formvsopen/formVsOpen", "", "bg, btnClose, iconVS*, iconView"};
inline ScreenAtlas FormSNSResourceManager{
    "gemui_vexel/formfacebook/FormFacebook", "",
    "FormFacebookBack, GiftRowBack, PageFriendsBack, TopicAskForGifts*, TopicHelpFriends*, "
    "TopicHeyGift*, IconGiftBig, IconGiftSmall, BtnOpenGift, BtnConnect*, BtnAskFriends*, BtnClose, "
    "BtnCheckAll, BtnAccept, BoxFriendBack, BoxFriendImageBack, IconTick, IconTickBack, ScrollBar, "
    "ScrollBarBack, TopicCheckGift*, BtnLogout, IconRequestGift, btn_invite, btn_register, "
    "topic_invite_gift*, InviteGiftWord*, RegisterGiftWord*, =0, bg_connect_ask_btn, BtnAccept_Zi*, "
    "BtnCheckAll_Zi*, BtnLogout_Zi*, BtnOpenGift_Zi*, btn_invite_Zi*, btn_register_Zi*, "
    "BtnExchangeEnergy_Zi*"};
inline ScreenAtlas FormInviteDescriptionResourceManager{
    "gemui_vexel/forminvitedescription/FormInviteDescription", "", "Kuang, BiaoTi*, ShuRuKuang, GuanBi"};
inline ScreenAtlas FormRechargeResourceManager{
    "gemui_vexel/formrecharge/formRecharge", "",
    "bg, =0, =0, =0, =0, =0, =0, =0, buy*, exit*, recharge*, IconWon, IconCP, IconElixir, IconDollar, "
    "IconRMB, IconKonCoin, IconNowHave, ShopBoxBack, ShopBoxPart_1, ShopBoxPart_2, IconMbi"};
inline ScreenAtlas FormFirstRechargeAwardsResourceManager{
    "gemui_vexel/formfirstrecharge/FormFirstRechargeAwards", "",
    "bgGold, pictureAward, titleFirst*, bgDark, plateElixir, iconElixir, btnGet*, btnClose"};
inline ScreenAtlas FormPromotionResourceManager{
    "promotion/FormPromotion", "",
    "BeiJing, ShuoMingKuang, LaoBan, AnNiu, JiaGeKuang, JianTou, YaoPing, MingZiKuang, Buy, EXIT, "
    "ChongZhi, DaZhe, IconRecieved, IconSoldOut, BtnGet"};
inline ScreenAtlas FormAchievementResourceManager{
    "gemui_vexel/formachievement/FormAchievement", "", "BgAchievementBox, IconGift, BtnGetAward*, IconTick, IconDone*"};
inline ScreenAtlas FormAchievementNoticeResourceManager{
    "gemui_vexel/formachievement/FormAchievementNotice", "",
    "BgForm, TitleAchievement, BtnClose, IconDecoration, IconAchievementFrame, IconTick"};
inline ScreenAtlas FormDailyAwardResourceManager{
    "gemui_vexel/formdailytaskaward/FormDailyTaskAward", "",
    "bg_black, bg_progress, bg_red, bg_task, black_ball, btn_get_gray*, btn_get_light*, green_ball, "
    "icon_progress, icon_tick, red_ball, white_ball, btn_close, IconStarPS, btnSelectDark, "
    "btnSelectLight, wordPVP*, wordChallenge*, btnGoToPage, wordPVPPage*, wordChallengePage*"};
inline ScreenAtlas FormFunBookResourceManager{
    "gemui_vexel/formfunbooknew/formFunBookNew", "", "bg, titleBook*, wordPower*, bgBox, iconMark, btnMask"};

}  // namespace resources
