/*
 * Builds one player's row from a drawing that shows several rows. `RankRow` fetches each part and
 * moves it up to the first row, and its helpers add the rank, the head and the name.
 * `LeaderBoardBox` calls them in drawing order, from the back to the front, and adds the score and
 * the time or number of battles.
 */
#include "game/challenge/LeaderBoardBox.h"

#include <fmt/format.h>
#include <cmath>

#include "engine/core/TimeUtil.h"
#include "game/social/OtherPlayers.h"

namespace challenge {

void RankRow::onCreate() {
  View::onCreate();
  name = fmt::format("rank{}", rankLevel_ + 1);
}

void RankRow::moveToFirstRow(platform::DisplayObject& part) const {
  // Removes whole rows from the distance to the top. With a top of 100 and rows of 53, a part at
  // 216 is 116 below the top; two rows are 106, so it moves to 110.
  part.setY(top_ + std::fmod(part.y() - top_, rowDistance_));
}

base::Ref<media::Bitmap> RankRow::picture(const char* part) {
  auto object = drawing_.picture(*this, part);
  moveToFirstRow(*object);
  return object;
}

base::Ref<platform::TextField> RankRow::field(const char* part, const std::string& text) {
  auto object = drawing_.field(*this, part, text);
  moveToFirstRow(*object);
  return object;
}

// The three best players have cups in different colors, and larger numbers.
void RankRow::addRank(const std::array<const char*, 4>& cups, const std::array<double, 4>& sizes) {
  // Ranks 0 to 2 have their own entry, and all later ones share the last: rank 7 uses index 3 and
  // shows "8".
  auto cupIndex = std::size_t(std::min(rankLevel_, 3));
  picture(cups[cupIndex]);
  field("rank", std::to_string(rankLevel_ + 1))->setSize(sizes[cupIndex]);
}

void RankRow::addHead(const char* frame) {
  auto head = base::make<social::HeadPicture>(info_.picture, drawing_.at("face2").box.width);
  drawing_.put(*this, head, "face2");
  // The head isn't made by `picture`, so it has to be moved separately. The frame is added after
  // it and lies on top.
  moveToFirstRow(*head);
  head->load();
  picture(frame);
}

void RankRow::addName() { field("name", social::shownName(info_.nickName, info_.accountName)); }

void LeaderBoardBox::onCreate() {
  RankRow::onCreate();
  picture(kBack);
  addRank({"iconCupGold", "iconCupSilver", "iconCupCopper", "iconCupNomorl"}, {48, 42, 36, 30});
  addHead("iconHead");
  addName();
  picture("iconIntegral");
  field("score", std::to_string(info_.score));
  // For these rankings, `duration` is a number of battles. For the others it is a time in
  // milliseconds: 95000 is formatted as 95 seconds.
  bool countsBattles = vsMode_ >= Ranking::kVersusTotal;
  if (countsBattles) {
    picture("IconLeiTai");
  } else {
    drawing_.in("time").picture(*this, "iconTime");
  }
  field(
      "second",
      countsBattles ? std::to_string(info_.duration) : core::TimeUtil::formatTimeString(info_.duration / 1000));
  if (info_.isOwn) picture("IconMe");
}

}  // namespace challenge
