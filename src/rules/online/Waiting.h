#pragma once
// What waits on this device for its upload, in the account's store: also for the next sign-in here, if the program ends
// before. All of it lies under one seal.
#include <map>
#include <string>

#include "base/Value.h"
#include "platform/files/Store.h"

namespace online {

class Waiting {
 public:
  explicit Waiting(const base::Value& signedIn);  // the answer to signing in
  // Begins the present sign-in. What is left from earlier ones is dropped if it may not go up any more.
  void recall(int lastUpload);
  // Something was dropped because the account has been used on another device, or the service has lost what it had. So
  // it stays until the player has been told.
  bool hasDropped() const;
  void dropIsTold();

  // Why a record waits: something has changed by itself, the price of a purchase is taken back that the service may
  // have heard of, or the player has won or spent something. Only the loss of the latter is told.
  enum Reason { None, MinorChange, TakenBack, Played };
  Reason reason(int key) const;
  const base::Value& record(int key) const;
  void keep(int key, const std::string& text, Reason reason);  // `None` forgets it
  const base::Value& scores() const;
  void keepScores(const base::Value& scores);

  // The service answers each upload with a word that nobody can guess, and the next upload names it. When the player
  // signs in, its last words tell whether another device has uploaded since, or what waits here is still the newest.
  std::string word() const;
  void keepWord(const base::Value& word);
  void noteUpload(int number);  // that is about to go out

 private:
  bool isOvertaken() const;
  bool isKnown() const;
  bool isOurs() const;
  void set(const std::string& entry, const base::Value& value);
  void digest(const std::string& entry);
  std::string seal() const;

  std::string owner_;
  // Number of the present sign-in, of the first one after the newest word, and of the last upload before that.
  std::int64_t signIns_, since_, lastUpload_;
  base::Value words_;  // the last two with which the service answered uploads; none: an older service
  base::Ref<platform::Store> store_;
  std::map<std::string, std::string> digests_;  // of the entries
};

}  // namespace online
