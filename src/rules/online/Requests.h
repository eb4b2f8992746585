#pragma once
// Every request that the game makes of its service, a row each. Client and service read the same ones.
#include <string_view>

namespace online {

enum Flags {
  Retry = 1,       // resent when no answer comes
  AutoLogout = 2,  // "TOKEN_ERROR" ends the session, and so does giving up on it beyond the limit of failures
  ErrorCount = 4,  // its failures count towards a limit that all of these share
  Once = 8,        // acts once, however often it arrives: `_request` tells that it is the same
  Guests = 16,     // answered without an account, too
  Plain = 32,      // a GET without signature, whose answer is plain text
  Ordered = 64,    // `_order` rises within a session: of two for one record the higher holds, whichever arrives last;
                   // `_word` is the newest that the device has kept of those that answer uploads
  Device = 128,    // `_device` tells from which one it comes
  OfWeek = 256,    // `_week` is the player's own: the calendars of two may differ by a day
  Ask = Retry | AutoLogout,
  Save = ErrorCount | AutoLogout,
};

constexpr double kPatience = 12000;     // ms without a byte; the player may be waiting for a list
constexpr double kPlayerWaits = 15000;  // before a covered screen
// The service answers these within four seconds, and takes the seat of a player who is silent for ten. The rest must be
// enough for a retry over a new connection.
constexpr double kRoomPatience = 6500;
// An upload that hangs when the line comes back holds up all that wait behind it.
constexpr double kSavePatience = 8000;

struct Request {
  std::string_view path;
  std::string_view fields;  // in the order of signing; "*": account_id login_token
  int flags;
  double patience = kPatience;
};

// accounts
inline constexpr std::string_view kNewAccount = "username email nickname password platform client_type invite_code";
inline constexpr Request kRegister{"/register/", kNewAccount, Retry | Once | Device, kPlayerWaits};
inline constexpr Request kAutologin{"/autologin/", kNewAccount, Retry | Once | Device, kPlayerWaits};
inline constexpr Request kLogin{"/login/", "username password client_type", Retry | Once | Device, kPlayerWaits};
inline constexpr Request kLogout{"/logout/", "*", Retry, kPlayerWaits};
inline constexpr Request kHeartbeat{"/heartbeat/", "* time_stamp", 0};
inline constexpr Request kCheckOnline{kHeartbeat.path, kHeartbeat.fields, Ask, kPlayerWaits};
inline constexpr Request kTime{"/time/", "", Plain, 5000};
inline constexpr Request kAccountRand{"/account/get_rand/", "*", Ask};
inline constexpr Request kAccountInfo{"/account/get_info/", "*", Ask};
inline constexpr Request kSaveAccountInfo{"/account/save_info/", "* email nickname", Save, kPlayerWaits};
inline constexpr Request kDailySignIn{"/account/daily_sign_in/", "* year month day", Ask};
inline constexpr Request kGetDailySignIn{"/account/get_daily_sign_in/", "* year month", Ask};

// invitations and awards
inline constexpr Request kInviteCode{"/invite/get_code/", "*", Ask};
inline constexpr Request kInviteAwardsInfo{"/invite/get_awards_info/", "*", Ask};
inline constexpr Request kGainInviteAwards{"/invite/gain_awards/", "* awards_ids", Ask};
inline constexpr Request kGetAwards{"/awards/get_awards/", "* awards_type", Ask};
inline constexpr Request kGainAwards{"/awards/gain_awards/", "* awards_ids", Ask};

// friends' letters, news, mail
inline constexpr Request kSendMessage{
    "/message/send/", "* receiver_id receiver_name type message", Ask | Once, kPlayerWaits};
inline constexpr Request kReceiveMessage{"/message/receive/", "* type offset count", Ask, kPlayerWaits};
inline constexpr Request kDeleteMessage{"/message/delete/", "* message_id", Ask, kPlayerWaits};
inline constexpr std::string_view kList = "* type sub_type offset count flag";
inline constexpr Request kBroadcastList{"/broadcast/get_list/", kList, Ask | Guests};
inline constexpr Request kBroadcastInfo{"/broadcast/get_info/", "* message_id", Ask | Guests};
inline constexpr Request kBroadcastFlag{"/broadcast/save_flag/", "* message_id message_flag", Ask};
inline constexpr Request kMailList{"/message2/get_list/", kList, Ask | Guests};
inline constexpr Request kMailInfo{"/message2/get_info/", "* message_id", Ask};
inline constexpr Request kMailFlag{"/message2/save_flag/", "* message_id message_flag", Ask};
inline constexpr Request kSendMail{
    "/message2/send/", "* receiver_list type sub_type topic adjunct message flag", Ask | Once};
inline constexpr Request kDeleteMail{"/message2/delete/", "* message_id", Ask};

// gifts of one network's players
inline constexpr Request kSendGift{"/gifting/send/", "* receiver gift_info", Ask | Once};
inline constexpr Request kGainGift{"/gifting/gain/", "* gift_id", Ask};
inline constexpr Request kHandselGift{"/gifting/handsel/", "* gift_ids", Ask};
inline constexpr Request kCancelGift{"/gifting/cancel/", "* gift_id", Ask};
inline constexpr Request kGiftList{"/gifting/get_gift_list/", "*", Ask};
inline constexpr Request kReceivedGifts{"/gifting/get_receive_list/", "*", Ask};

// profile, score boards
inline constexpr Request kSaveData{"/storage/save/", "* data_key data_value", Save | Ordered, kSavePatience};
inline constexpr Request kSaveDataList{"/storage/save_list/", "* data_list", Save | Ordered, kSavePatience};
inline constexpr Request kLoadData{"/storage/load/", "* key_list", Ask, kPlayerWaits};
inline constexpr Request kSaveNumeric{"/statistic/save/", "* data_key data_value", AutoLogout | OfWeek, kSavePatience};
inline constexpr Request kSaveNumericList{"/statistic/save_list/", "* data_list", AutoLogout};
inline constexpr Request kLoadNumeric{"/statistic/load/", "* key_list", Ask};
inline constexpr Request kRanking{"/ranking/", "* data_key data_index data_offset data_count", Ask | OfWeek};
inline constexpr Request kRankingUser{"/ranking/user/", "* data_key data_index data_count", Ask | OfWeek};
inline constexpr Request kRankingUserList{"/ranking/userlist/", "* data_key data_index user_list", Ask | OfWeek};

inline constexpr Request kSaveLog{"/logging/save/", "type sub_type account_id log_int log_text", Guests | Device};
inline constexpr Request kProfileItem{"/profile/item/", "item_key", Retry | Guests};

// rooms of versus play: each player in one always has a `receive` open
inline constexpr Request kRoomList{"/room/list/", "* type criteria limit offset", 0, kRoomPatience};
inline constexpr Request kRoomCreate{"/room/create/", "* room type visible data", 0, kRoomPatience};
inline constexpr Request kRoomJoin{"/room/join/", "* room data", 0, kRoomPatience};
inline constexpr Request kRoomSend{"/room/send/", "* seat first messages", 0, kRoomPatience};
inline constexpr Request kRoomReceive{"/room/receive/", "* seat after", 0, kRoomPatience};
inline constexpr Request kRoomLeave{"/room/leave/", "* seat", 0, kRoomPatience};

}  // namespace online
