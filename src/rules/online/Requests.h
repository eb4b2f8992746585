#pragma once
// All requests that the game can send to its service. Both the game and the service use these definitions.
#include <string_view>

namespace online {

enum Flags {
  Retry = 1,  // resent if no reply comes
  // The session ends if the reply is "TOKEN_ERROR", or if the request fails after too many others, see `ErrorCount`.
  AutoLogout = 2,
  // Failures of these requests are counted together. Each reply from the service sets the count back to 0.
  ErrorCount = 4,
  Once = 8,     // Executed only once, even if it arrives several times. The field "_request" identifies it.
  Guests = 16,  // also allowed without an account
  Plain = 32,   // a GET request without a signature; the reply is plain text
  // Uploads have two more fields. "_order" is the number of the upload: if an older upload arrives late, it can't
  // replace a newer one. "_word" is the newest revision that the device knows, or "none" if the upload contains no
  // progress, see `PendingUploads`.
  Upload = 64,
  WithDevice = 128,  // the field "_device" identifies the device
  // The field "_week" is the number of the week by the player's calendar. Because of time zones, players may be in
  // different weeks.
  WithWeek = 256,
  Ask = Retry | AutoLogout,
  Save = ErrorCount | AutoLogout,
};

// Timeouts in ms. A request fails if it sends and receives nothing for this time.
constexpr double kDefaultTimeout = 12000;
constexpr double kBlockingTimeout = 15000;  // for requests that block the screen
// For rooms. The service replies within two seconds, and removes players who haven't been connected for twelve seconds.
// This timeout leaves enough time for another attempt over a new connection.
constexpr double kRoomTimeout = 6500;
// For uploads. This is short because an upload that hangs keeps others waiting.
constexpr double kUploadTimeout = 8000;

struct Request {
  std::string_view path;
  std::string_view fields;  // in the order in which they are signed; "*" means "account_id login_token"
  int flags;
  double timeout = kDefaultTimeout;
};

// The fields that many requests have, see `Flags`. They follow the request's own fields, and are signed in this order.
inline constexpr std::string_view kCommonFields = "_device _request _order _word _week _language";

// accounts
inline constexpr std::string_view kNewAccount = "username email nickname password platform client_type invite_code";
inline constexpr Request kRegister{"/register/", kNewAccount, Retry | Once | WithDevice, kBlockingTimeout};
inline constexpr Request kAutologin{"/autologin/", kNewAccount, Retry | Once | WithDevice, kBlockingTimeout};
inline constexpr Request kLogin{
    "/login/", "username password client_type", Retry | Once | WithDevice, kBlockingTimeout};
inline constexpr Request kLogout{"/logout/", "*", Retry, kBlockingTimeout};
inline constexpr Request kHeartbeat{"/heartbeat/", "* time_stamp", 0};
inline constexpr Request kCheckOnline{kHeartbeat.path, kHeartbeat.fields, Ask, kBlockingTimeout};
inline constexpr Request kTime{"/time/", "", Plain, 5000};
inline constexpr Request kAccountRand{"/account/get_rand/", "*", Ask};
inline constexpr Request kAccountInfo{"/account/get_info/", "*", Ask};
inline constexpr Request kSaveAccountInfo{"/account/save_info/", "* email nickname", Save, kBlockingTimeout};
inline constexpr Request kDailySignIn{"/account/daily_sign_in/", "* year month day", Ask};
inline constexpr Request kGetDailySignIn{"/account/get_daily_sign_in/", "* year month", Ask};

// invitations and awards
inline constexpr Request kInviteAwardsInfo{"/invite/get_awards_info/", "*", Ask};
inline constexpr Request kGainInviteAwards{"/invite/gain_awards/", "* awards_ids", Ask};

// friends' letters, news, mail
inline constexpr Request kSendMessage{
    "/message/send/", "* receiver_id receiver_name type message", Ask | Once, kBlockingTimeout};
inline constexpr Request kReceiveMessage{"/message/receive/", "* type offset count", Ask, kBlockingTimeout};
inline constexpr Request kDeleteMessage{"/message/delete/", "* message_id", Ask, kBlockingTimeout};
inline constexpr std::string_view kList = "* type sub_type offset count flag";
inline constexpr Request kBroadcastList{"/broadcast/get_list/", kList, Ask | Guests};
inline constexpr Request kBroadcastInfo{"/broadcast/get_info/", "* message_id", Ask | Guests};
inline constexpr Request kBroadcastFlag{"/broadcast/save_flag/", "* message_id message_flag", Ask};
inline constexpr Request kMailList{"/message2/get_list/", kList, Ask | Guests};
inline constexpr Request kMailInfo{"/message2/get_info/", "* message_id", Ask};
inline constexpr Request kMailFlag{"/message2/save_flag/", "* message_id message_flag", Ask};

// profile and rankings
inline constexpr Request kSaveData{"/storage/save/", "* data_key data_value", Save | Upload, kUploadTimeout};
inline constexpr Request kSaveDataList{"/storage/save_list/", "* data_list", Save | Upload, kUploadTimeout};
inline constexpr Request kLoadData{"/storage/load/", "* key_list", Ask, kBlockingTimeout};
inline constexpr Request kSaveNumeric{
    "/statistic/save/", "* data_key data_value", AutoLogout | WithWeek, kUploadTimeout};
inline constexpr Request kRanking{"/ranking/", "* data_key data_index data_offset data_count", Ask | WithWeek};
inline constexpr Request kRankingUser{"/ranking/user/", "* data_key data_index data_count", Ask | WithWeek};
inline constexpr Request kRankingUserList{"/ranking/userlist/", "* data_key data_index user_list", Ask | WithWeek};

inline constexpr Request kSaveLog{"/logging/save/", "type sub_type account_id log_int log_text", Guests | WithDevice};

// rooms for versus play; a game that is in a room always keeps one `kRoomReceive` open, to get messages immediately
inline constexpr Request kRoomList{"/room/list/", "* type criteria limit offset", 0, kRoomTimeout};
inline constexpr Request kRoomCreate{"/room/create/", "* room type visible data", 0, kRoomTimeout};
inline constexpr Request kRoomJoin{"/room/join/", "* room data", 0, kRoomTimeout};
inline constexpr Request kRoomSend{"/room/send/", "* seat first messages", 0, kRoomTimeout};
inline constexpr Request kRoomReceive{"/room/receive/", "* seat after", 0, kRoomTimeout};
inline constexpr Request kRoomLeave{"/room/leave/", "* seat", 0, kRoomTimeout};

// These requests belong to the protocol, but no screen sends them, and the service in `service/` refuses them.
inline constexpr Request kInviteCode{"/invite/get_code/", "*", Ask};
inline constexpr Request kGetAwards{"/awards/get_awards/", "* awards_type", Ask};
inline constexpr Request kGainAwards{"/awards/gain_awards/", "* awards_ids", Ask};
inline constexpr Request kSendMail{
    "/message2/send/", "* receiver_list type sub_type topic adjunct message flag", Ask | Once};
inline constexpr Request kDeleteMail{"/message2/delete/", "* message_id", Ask};
inline constexpr Request kSendGift{"/gifting/send/", "* receiver gift_info", Ask | Once};
inline constexpr Request kGainGift{"/gifting/gain/", "* gift_id", Ask};
inline constexpr Request kHandselGift{"/gifting/handsel/", "* gift_ids", Ask};
inline constexpr Request kCancelGift{"/gifting/cancel/", "* gift_id", Ask};
inline constexpr Request kGiftList{"/gifting/get_gift_list/", "*", Ask};
inline constexpr Request kReceivedGifts{"/gifting/get_receive_list/", "*", Ask};
inline constexpr Request kSaveNumericList{"/statistic/save_list/", "* data_list", AutoLogout};
inline constexpr Request kLoadNumeric{"/statistic/load/", "* key_list", Ask};
inline constexpr Request kProfileItem{"/profile/item/", "item_key", Retry | Guests};

}  // namespace online
