/*
 * Serves news and mail with the same code: a row of `kRows` holds the service calls, the counter
 * and the texts in which they differ. A letter's state merges the service's reply, the profile's
 * notes about taken attachments and, for guests, a set in memory. `load` builds the letters and
 * `open` fetches the body, which must happen before `take`, as the awards are parsed from
 * `adjunct`. `markRead` and `take` both go through `countAsRead`, which keeps a letter from being
 * counted twice.
 */
#include "game/mail/Letters.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/mail/Unread.h"
#include "rules/profile/Player.h"
#include "rules/rewards/Grant.h"
#include "rules/tables/MailAdjunctDataManager.h"

namespace mail {

using base::Value;
using online::Client;
using rewards::Claims;
using texts::Text;

// Pointers to members let one method call the service for either kind. `unread` points at the
// counter in `Unread`, so changes made here show there.
struct Letters::Row {
  // It is part of the key of those notes. With another name, notes made earlier would no longer be
  // found.
  const char* name;  // first word of the profile's notes about taken attachments
  void (Client::*list)(int, int, std::uint32_t, int, std::uint32_t, Client::Callback);
  void (Client::*info)(std::uint32_t, Client::Callback);
  void (Client::*saveFlag)(std::uint32_t, std::uint32_t, Client::Callback);
  int* unread;
  const std::string *failureText, *emptyText;
};

// Indexed by `Kind`, so the rows must keep the order of the enum.
const Letters::Row Letters::kRows[] = {
    {"news", &Client::getBroadcastList, &Client::getBroadcastInfo, &Client::saveBroadcastFlag,
     &*Unread::curAnnouncementCount_, &Text::TEXT_GET_ANNOUNCEMENT_INFO_FAILED, &Text::TEXT_NEWS_EMPTY},
    {"mail", &Client::getMailList, &Client::getMailInfo, &Client::saveMailFlag, &*Unread::curMailNewCount_,
     &Text::TEXT_GET_MAIL_INFO_FAILED, &Text::TEXT_MAIL_EMPTY},
};

// Both objects last until the program ends, so pending callbacks may hold `this`.
const Letters& Letters::of(Kind kind) {
  static const Letters news(kRows[News]), mail(kRows[Mail]);
  return kind == News ? news : mail;
}

int Letters::unread() const { return *row_.unread; }
const std::string& Letters::failureText() const { return *row_.failureText; }
const std::string& Letters::emptyText() const { return *row_.emptyText; }

static Client& client() { return Client::getInstance(); }
// The account that reads the letters. 0 for a guest, even if an account is still logged in.
static std::uint32_t readerAccount() { return profile::Player::isOnlineUser() ? client().accountID() : 0; }

// --- reading ---

static std::set<std::uint32_t> readByGuest;  // the service only remembers what accounts have read

// A code of 0 or less gives the callback a null page. Otherwise the page is a local object that
// ends with the call, so the callback must copy what it wants to keep.
void Letters::load(
    const base::Life& life, int offset, int count, std::function<void(const Page* page)> callback) const {
  auto read = [=, this](int code, const Value& reply) {
    if (code <= 0) return callback(nullptr);
    Page page{.total = int(reply["message_total"].integer()), .offset = offset};
    for (const Value& entry : reply["message_list"].items()) {
      auto letter = base::make<Letter>();
      letter->id = std::uint32_t(entry["id"].integer());
      letter->topic = entry["topic"].text();
      letter->hasAdjunct = entry["is_adjunct"].integer();
      letter->isAdjunctTaken = entry["is_download"].integer() || isTaken(letter->id);
      letter->isRead = entry["is_read"].integer() || letter->isAdjunctTaken ||  // the service may not know that yet
                       (!readerAccount() && readByGuest.contains(letter->id));
      page.letters.push_back(letter);
    }
    // Only a page with the whole list can correct the counter: 8 letters of 8 do, 10 of 12 don't.
    if (readerAccount() && page.total == int(page.letters.size())) recount(page);
    callback(&page);
  };
  (client().*row_.list)(0, 0, std::uint32_t(offset), count, Client::MAIL_LIST_TYPE_NORMAL, {life, read});
}

// Corrects the number of unread letters: the operator may have added or withdrawn some since it was loaded.
void Letters::recount(const Page& all) const {
  int unread = int(std::ranges::count(all.letters, false, [](const auto& letter) { return letter->isRead; }));
  // `exchange` stores the new number and returns the old one, so the event is sent only if the
  // number changed.
  if (std::exchange(*row_.unread, unread) != unread)
    core::GlobalEventManager::dispatchEvent(Unread::SYNC_ANNOUNCEMENT_MAIL_NEW_COUNT_CHANGED);
}

void Letters::open(
    const base::Life& life, const base::Ref<Letter>& letter, std::function<void(bool good)> callback) const {
  // A letter that was opened before calls back at once, before `open` returns. After a failure
  // `opened` stays false, so the next attempt asks the service again.
  if (letter->opened) return callback(true);
  auto read = [=](int code, const Value& reply) {
    const Value& message = reply["message"];
    letter->opened = code > 0 && message.isRecord();
    letter->message = message["message"].text();
    letter->adjunct = message["adjunct"].text();
    callback(letter->opened);
  };
  (client().*row_.info)(letter->id, {life, read});
}

void Letters::countAsRead(Letter& letter) const {
  // The old flag stops a second call from lowering the counter again.
  if (std::exchange(letter.isRead, true)) return;
  if (!readerAccount()) readByGuest.insert(letter.id);
  // The counter is loaded apart from the letters and may already be 0, hence the check.
  if (*row_.unread > 0) --*row_.unread;
  core::GlobalEventManager::dispatchEvent(Unread::SYNC_ANNOUNCEMENT_MAIL_NEW_COUNT_CHANGED);
}

void Letters::markRead(Letter& letter) const {
  // Must be saved first, since `countAsRead` sets the flag. `take` calls `countAsRead` directly
  // instead of this method, because its report carries the read flag too.
  bool isNew = !letter.isRead;
  countAsRead(letter);
  if (isNew && readerAccount()) (client().*row_.saveFlag)(letter.id, Client::MAIL_FLAG_READ, {});
}

// --- attachments ---

// Attachments that were taken with this account. They are reported to the service, except for guests (account 0): the
// service can't store theirs, so only the local profile has them.
Claims Letters::claimsOf(std::uint32_t account) const {
  auto report = [&row = row_, account](const std::string& letter, const Client::Callback& callback) {
    // The account is compared when the report is made, as the player may have switched since the
    // claim. A mismatch fails without a request, so the claim isn't sent under another login.
    if (!account || account != client().accountID()) return callback(Client::REQUEST_RESULT_TOKEN_ERROR, {});
    constexpr std::uint32_t kTaken = Client::MAIL_FLAG_READ | Client::MAIL_FLAG_DOWNLOAD;
    (client().*row.saveFlag)(std::uint32_t(Value(letter).integer()), kTaken, callback);
  };
  // Account 42 keeps its mail notes under "mail 42", and guests keep theirs under "mail 0".
  return {fmt::format("{} {}", row_.name, account), report};
}

// Whether the player has taken the attachment, either with this account or earlier as a guest.
bool Letters::isTaken(std::uint32_t letter) const {
  auto has = [&](std::uint32_t account) {
    std::vector<std::string> taken = claimsOf(account).taken();
    return std::ranges::find(taken, std::to_string(letter)) != taken.end();
  };
  return has(readerAccount()) || has(0);
}

void Letters::reportClaims() const {
  claimsOf(readerAccount()).reportAll(base::Scope::program(), [] {});
}

void Letters::take(const base::Ref<Letter>& letter, const base::Life& life, std::function<void()> taken) const {
  auto awards = tables::MailAdjunctDataManager::transformJsonObjToAdjunctData(letter->adjunct);
  if (!letter->hasAdjunct || !awards) return forms::toast(Text::TEXT_MAIL_ADJUNCT_UNAVAILABLE);
  if (letter->isAdjunctTaken) return forms::toast(Text::TEXT_MAIL_ADJUNCT_RECEIVED_ALREADY);
  std::string id = std::to_string(letter->id);
  // The claims are bound to the account that starts the grant, even if another one is logged in
  // when the result arrives.
  auto handleResult = [=, this, claims = claimsOf(readerAccount())](bool good) {
    if (!good) return;
    letter->isAdjunctTaken = true;
    countAsRead(*letter);
    claims.report(id);
    forms::toast(Text::TEXT_MAIL_ADJUNCT_RECEIVE_SUCCESSFULLY);
    // The grant runs for the life of the program, so the letter is updated and reported even after
    // the page has closed. Only the page's own callback depends on `life`.
    if (!life.over()) taken();
  };
  auto note = claimsOf(readerAccount()).note(id);
  const rewards::Terms terms{.claim = note, .countsAsPurchase = true, .isMail = true};
  rewards::grant(*awards, terms, base::Scope::program(), handleResult);
}

}  // namespace mail
