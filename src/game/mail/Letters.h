#pragma once
// News and mail, as the game service has them: two lists that work alike. An attachment is taken once, whoever else
// asks for it at the same moment.
#include <vector>

#include "rules/rewards/Claims.h"

namespace mail {

// A letter's row and the page that shows it hold the same object, so that a change here is seen in both.
struct Letter : base::Object {
  std::uint32_t id = 0;
  std::string topic;             // texts may have marks of HTML
  std::string message, adjunct;  // known once the letter has been opened
  bool opened = false, isRead = false, hasAdjunct = false, isDownloaded = false;
};

class Letters {
 public:
  enum Kind { News, Mail };
  static const Letters& of(Kind kind);

  struct Page {
    std::vector<base::Ref<Letter>> letters;
    int total = 0;
  };
  void load(const base::Life& life, int offset, int count, std::function<void(const Page* page)> answer) const;
  void open(const base::Life& life, const base::Ref<Letter>& letter, std::function<void(bool good)> answer) const;
  void markRead(Letter& letter) const;
  void take(const base::Ref<Letter>& letter, const base::Life& life, std::function<void()> taken) const;
  void tellClaims() const;  // tells the service of attachments that were taken while the connection was broken

  int unread() const;
  const std::string& failure() const;  // the sentence that tells the player that the letters can't be loaded
  const std::string& none() const;

 private:
  struct Row;
  static const Row kRows[];
  explicit Letters(const Row& row) : row_(row) {}
  rewards::Claims claimsOf(std::uint32_t account) const;
  bool isTaken(std::uint32_t letter) const;
  void countRead(Letter& letter) const;
  void recount(const Page& all) const;
  const Row& row_;
};

}  // namespace mail
