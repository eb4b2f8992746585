#pragma once
// Saves an account's changes on this device until the game service has confirmed them. If the program ends before that,
// they are uploaded after the next login here.
//
// These changes must not overwrite newer ones from another device. So the service gives the data of each account a
// revision, which is a random text. An upload of progress contains the newest revision that the device knows. If it is
// the current one, the service makes a new one, and the device saves that. At each login, the service sends the last
// two revisions, and when the newest was made. They show whether another device has uploaded progress in the meantime,
// or whether the service has lost data. In both cases, the changes that are waiting here are discarded.
#include <map>
#include <string>

#include "base/Value.h"
#include "platform/files/Store.h"

namespace online {

class PendingUploads {
 public:
  explicit PendingUploads(const base::Value& loginReply);
  // Call this after each login. Discards what waits here from earlier logins if it must not be uploaded any more.
  // `lastUpload` is the number of the client's last upload.
  void beginSession(int lastUpload);
  // Whether progress was discarded, at this login or an earlier one. Call `clearDiscardNotice` when the player has been
  // informed.
  bool hasDiscardedProgress() const;
  void clearDiscardNotice();

  // Why a record has to be uploaded. `MinorChange`: see `profile::Player`. `UndoPurchase`: to undo a purchase that the
  // service may have accepted. `Progress`: the player has won or spent something. If `Progress` is discarded, the
  // player is informed.
  enum Reason { None, MinorChange, UndoPurchase, Progress };
  Reason reason(int key) const;
  const base::Value& record(int key) const;
  void saveRecord(int key, const std::string& text, Reason reason);  // `None` removes it
  const base::Value& scores() const;
  void saveScores(const base::Value& scores);

  // The newest revision that this device knows. "" if there is none.
  std::string revision() const;
  void saveRevision(const base::Value& revision);
  void saveUploadNumber(int number);  // saves the number of the upload that is sent next

 private:
  bool isOutdated() const;
  bool isKnownToService() const;
  bool isValid() const;
  void set(const std::string& entry, const base::Value& value);
  void updateDigest(const std::string& entry);
  std::string seal() const;

  std::string accountId_;
  // The service numbers the logins of each account.
  std::int64_t login_;               // the current login
  std::int64_t loginAfterRevision_;  // the first login after the newest revision was made
  std::int64_t lastUpload_;          // number of the last upload before that login
  base::Value revisions_;            // the account's last two revisions; none if the service is of an older version
  base::Ref<platform::Store> store_;
  std::map<std::string, std::string> digests_;  // MD5 of each entry, for `seal`
};

}  // namespace online
