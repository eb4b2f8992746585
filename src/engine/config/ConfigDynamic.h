#pragma once
// Settings that the operator can change without a new build. They are loaded from `Config::DYNAMIC_CONFIG_URL`, or from
// the copy in the package if that fails.
#include <cstdint>
#include <string>
#include <vector>

#include "platform/data/Xml.h"

namespace config {

struct ConfigDynamic {
  // game service and its client
  inline static std::uint32_t CLIENT_REQUEST_ERROR_COUNT_LIMIT = 5;
  inline static std::uint32_t CLIENT_REQUEST_RETRY_LIMIT = 5;
  inline static std::uint32_t CLIENT_REQUEST_RETRY_TIME = 1000;  // ms
  inline static std::uint32_t CLIENT_HEARTBEAT_TIME = 60000;     // ms
  inline static bool CLIENT_HEARTBEAT_AUTO_LOGOUT = false;       // a failed heartbeat can log the player out
  // Before a battle and other online actions, ask the service whether the player is still logged in.
  inline static bool CHECK_CLIENT_ONLINE = false;
  inline static std::string GAME_SERVICE_URL;
  inline static std::int32_t CLIENT_DATA_CACHE_SIZE = 50;  // largest number of entries in a cache

  // versus play
  inline static std::string MULTIPLAY_PVP_ROOM_TYPE = "VelbrookVersusV2";

  // start, title screen and login
  inline static bool FORBIDDEN_SHOW_STATS = false;
  inline static std::int32_t BRASSWICK_LOGO_STAY_TIME = 6000;  // ms
  inline static bool DISPLAY_GAME_START_LOGO_AND_STAFF = true;
  // The page of the title screen's save box (`LoginSaveBox`) when the game starts. 0: local game, or online game if
  // that was played last; 1: online game; 2: online game without the button that registers or logs out.
  inline static std::int32_t INIT_FORM_LOGIN_TYPE = 1;
  inline static bool DISPLAY_SNS_BTNS_IN_LOGIN = true;
  inline static bool DISPLAY_QR_CODE_IN_LOGIN = true;
  inline static std::string QR_CODE_LINK_URL;
  inline static bool DISPLAY_FORM_LOGIN_INVITE_BTN = true;
  inline static bool DISPLAY_ONLINE_USER_BONUS_BTN = true;
  inline static bool DISPLAY_FORM_SIGN_IN = false;
  inline static std::string EMPTY_ACCOUNT_NAME = "--";
  inline static bool SAVE_LAST_ONLINE_USER_PASSWORD = false;
  inline static bool IS_AUTO_LOGIN_OPEN = false;
  inline static bool IS_GUEST_LOGIN_OPEN = false;
  inline static bool IS_FORM_LOGIN_BTN_SETTING_OPEN = false;
  inline static bool IS_LANGUAGE_BTN_OPEN = false;
  inline static std::string FORM_LOGIN_COPYRIGHT_VIEW_STR;
  inline static std::int32_t GAME_LOGO_VERSION = 0;
  inline static std::int32_t GAME_NAME_VERSION = 0;
  inline static bool IS_OPENING_MOVIE_OPEN = false;

  // menu, battle and shop
  inline static bool IS_NEWER_GUIDE_OPEN = true;
  inline static bool NEW_GUIDE_BITMAP_OR_SHAPE_MASK = true;
  inline static bool IS_HUD_MENU_GUIDE_OPEN = false;
  inline static bool IS_HUD_MENU_INVITE_FRIENDS_OPEN = false;
  inline static bool IS_HUD_MENU_BTN_SETTING_OPEN = false;
  inline static bool IS_HUD_MENU_RETURN_EXIT_GAME = false;
  inline static bool DISPLAY_GIFT_BTN_IN_HUD = false;
  inline static bool INVISIBLE_SNS_BTNS_WHEN_GUEST = false;
  inline static std::string DISPLAY_HUD_BOTTOM_SNS_BTN_TYPE;
  // After the crier who announces offers has appeared in the menu, he stays away for this many visits. Negative: he
  // never appears.
  inline static std::int32_t PROMOTION_APPEAR_INTERVAL_COUNT = -1;
  inline static std::int32_t EYE_TIPS_CONSUME_MAGIC_COUNT = 0;
  inline static bool LOCAL_ACCOUNT_CAN_PAYMENT = false;
  inline static bool IS_FORM_CONFIRM_SHOP_OPEN = false;
  inline static bool SUPPLY_DIFFICULTY_SELECTION_FUNCTION = false;
  inline static std::string SHOP_DATA_FILE = "shop.xml";
  inline static std::int32_t CURRENCY_ICON_INDEX = 66;
  inline static std::int32_t PLAYER_INIT_MODE = 0;
  inline static std::string PROMOTION_PLATFORM_TYPE;

  // social networks
  inline static std::vector<std::string> SNS_TYPES = {"FB", "TWTR", "GOOG"};
  inline static std::int32_t SNS_TIMEOUT_LIMIT = 60000;  // ms
  inline static std::int32_t SNS_ICON_INDEX_BASE = 0;
  inline static std::int32_t SNS_BIG_ICON_INDEX_BASE = 100;
  inline static std::int32_t SNS_SHARE_ICON_INDEX_BASE = 200;
  inline static std::int32_t SNS_FRAMED_ICON_INDEX_BASE = 300;
  inline static std::int32_t SNS_ICON_FRAME_INDEX_BASE = 400;
  inline static std::int32_t SNS_USER_PIC_INDEX = 999;
  inline static std::int32_t SNS_FRAME_ICON_GIFT_INDEX = 399;
  inline static std::int32_t TWITTER_DIRECT_MESSAGE_APP_REQUEST_VALID_PERIOD = 604800000;  // ms
  inline static std::string DEFAULT_FACEBOOK_PAGES_URL;
  inline static std::string DEFAULT_FACEBOOK_GAME_PAGES_URL;
  inline static std::string DEFAULT_TWITTER_GAME_PAGES_URL;
  inline static std::string DEFAULT_CHROME_GAME_PAGES_URL;
  inline static std::string DEFAULT_SOCIAL_PLATFORM_SHARE_IMAGE_URL;
  inline static std::string DEFAULT_SOCIAL_PLATFORM_INVITE_IMAGE_URL;
  inline static std::string GOOGLE_AOUTH_GET_AUTHORIZE_URL;
  inline static std::string GOOGLE_AOUTH_VERIFY_TOKEN;
  inline static std::string GOOGLE_AOUTH_CLEAR_TOKEN;
  // Hosts are written without a "/" at the end. A network whose settings are missing is not offered.
  inline static std::string FACEBOOK_APP_ID, FACEBOOK_GRAPH_HOST, FACEBOOK_WEB_HOST;
  inline static std::string GOOGLE_API_HOST, GOOGLE_ACCOUNTS_HOST, GOOGLE_WEB_HOST;
  inline static std::string TWITTER_API_HOST, TWITTER_WEB_HOST;
  inline static std::string FACEBOOK_APP_ORIGIN;
  inline static std::string FACEBOOK_PROXY_URL;
  inline static std::string TWITTER_AUTHORIZE_CALLBACK_URL;
  inline static std::string TWITTER_INTENT_SEND_DIRECT_MESSAGE_URL;
  inline static std::string TWITTER_INTENT_SEND_DIRECT_MESSAGE_HOST;
  inline static std::string TWITTER_DIRECT_MESSAGE_WINDOW_REDIRECT_URL;
  inline static std::string TWITTER_PROXY_QUERY_CACHE_URL;
  inline static std::string TWITTER_PROXY_URL;
  inline static std::string GOOGLE_AUTHORIZE_CALLBACK_URL;
  inline static std::string GOOGLE_INTENT_SEND_APP_REQUEST_URL;
  inline static std::string GOOGLE_INTENT_SEND_APP_REQUEST_HOST;
  inline static std::string GOOGLE_APP_REQUEST_WINDOW_REDIRECT_URL;
  inline static std::string GOOGLE_API_ENDPOINT_SEND_MAIL;
  inline static std::string GOOGLE_API_ENDPOINT_NEW_APP_REQUEST_MAIL_INFO;
  inline static std::string GOOGLE_PROXY_QUERY_CACHE_URL;
  inline static std::string GOOGLE_PROXY_TUNNEL_URL;

  // store
  inline static std::string GOOGLE_PLAY_CHECK_ORDER_URL;
  inline static std::string PAYMENT_VERIFY_RECEIPT;

  // languages and downloadable packs
  inline static std::vector<std::string> LANGUAGE_TYPES = {"en"};
  inline static std::string LANGUAGE_TYPE_PLATFORM_SUFFIX = "desktop";
  inline static std::string LANGUAGE_PACK_URL;  // if empty, language packs aren't downloaded
  inline static std::string HELP_RESOURCE_PACK_URL;
  inline static std::string PROMOTION_RESOURCE_PACK_URL;
  inline static std::string PROMOTION_ENCRYPT_RESOURCE_PACK_URL;
  inline static std::string PROMOTION_ACTIVITY_ENCRYPT_RESOURCE_PACK_URL;
  inline static bool IS_PROMOTION_ENCRYPT = false;
  inline static bool IS_PROMOTION_ACTIVITY_DATA_NEW = false;
  inline static std::string SIGN_IN_RESOURCE_PACK_URL;
  inline static std::string SIGN_IN_ENCRYPT_RESOURCE_PACK_URL;
  inline static bool IS_SIGN_IN_ENCRYPT = false;
  inline static std::string SHOW_MOVIE_NET_RES_URL;  // unused

  // ms between loading the images of a `forms::FormBase` and opening it. Not read from any file.
  static constexpr int UI_RES_LOADED_CALLBACK_DELAY = 100;

  static void apply(const platform::Xml& document);
  static std::string getDefaultDynamicUrl();  // the copy in the package, encrypted or plain
};

}  // namespace config
