#pragma once
// News and mail from the game service: two lists of letters that work alike. An account can take each attachment only
// once, even if two devices try it at the same time.
#include <vector>

#include "rules/rewards/Claims.h"

namespace mail {

// The list and the page of an opened letter share this object, so a change appears in both.
struct Letter : base::Object {
  std::uint32_t id = 0;
  std::string topic;             // may contain HTML, as `message` may
  std::string message, adjunct;  // known once the letter has been opened
  bool opened = false, isRead = false, hasAdjunct = false, isAdjunctTaken = false;
};

class Letters {
 public:
  enum Kind { News, Mail };
  static const Letters& of(Kind kind);

  struct Page {
    std::vector<base::Ref<Letter>> letters;
    int total = 0, offset = 0;  // number of all letters, and of those on earlier pages
  };
  void load(const base::Life& life, int offset, int count, std::function<void(const Page* page)> callback) const;
  void open(const base::Life& life, const base::Ref<Letter>& letter, std::function<void(bool good)> callback) const;
  void markRead(Letter& letter) const;
  void take(const base::Ref<Letter>& letter, const base::Life& life, std::function<void()> taken) const;
  void reportClaims() const;  // reports the taken attachments that the service hasn't confirmed yet

  int unread() const;
  const std::string& failureText() const;  // the message if the letters can't be loaded
  const std::string& emptyText() const;    // the message if there are no letters

 private:
  struct Row;
  static const Row kRows[];
  explicit Letters(const Row& row) : row_(row) {}
  rewards::Claims claimsOf(std::uint32_t account) const;
  bool isTaken(std::uint32_t letter) const;
  void countAsRead(Letter& letter) const;
  void recount(const Page& all) const;
  const Row& row_;
};

}  // namespace mail
