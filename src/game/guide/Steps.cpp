#include "game/guide/Steps.h"

#include <algorithm>
#include <iterator>

#include "base/Log.h"
#include "engine/core/Util.h"
#include "engine/forms/HintMovie.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/Skeletons.h"
#include "game/common/FormConfirmShop.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/guide/GuideEvent.h"
#include "game/guide/GuideManager.h"
#include "game/guide/Script.h"
#include "game/scenes/Services.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"

namespace guide {
namespace {

using battle::Battle, battle::Hold;
using board::GemMapData, board::MoveLimit;
using Guide = GuideManager;
using Args = Arguments;

// --- movies ---

void addMovie(Guide& guide, const Args& a) {
  guide.await([&](const std::function<void()>& answered) {
    resources::DataDialogMovieResource.getSingleData(
        guide.life(), std::uint32_t(a.whole(0)), [&guide, a, answered](const media::AnimationRes* frames) {
          if (frames) {
            auto movie = base::make<media::BitmapMovie_Timer>(40, *frames);
            movie->setPosition(a.real(2), a.real(3));
            movie->play();
            guide.addMovie(a.text(1), movie);
          }
          answered();
        });
  });
}

void addSpineMovie(Guide& guide, const Args& a) {
  guide.await([&](const std::function<void()>& answered) {
    auto add = [&guide, a, answered](const base::Ref<platform::SkeletonAnimation>& figure) {
      if (figure) {
        figure->setPosition(a.real(2), a.real(3));
        guide.addMovie(a.text(1), figure);
      }
      answered();
    };
    resources::createSimpleAnimationMovie(guide.life(), std::uint32_t(a.whole(0)), add, a.text(4), a.flag(5));
  });
}

void addHintMovie(Guide& guide, const Args& a) {
  forms::HintMovie::Options look{.shrink = a.real(5, 0.5), .interval = a.whole(6, 150), .thickness = a.real(7, 10)};
  base::Point middle{a.real(1), a.real(2)};
  guide.addHintMovie(a.text(0), base::make<forms::HintMovie>(middle, a.real(3), a.real(4), look));
}

// The movie moves there and back, again and again: this is how the finger shows a swap.
void moveMovie(Guide& guide, const Args& a) {
  constexpr double kWay = 0.7;  // s
  namespace prop = platform::prop;
  if (auto* movie = guide.movie(a.text(0)))
    platform::Tween::to(
        movie, kWay, {{prop::x, a.real(1)}, {prop::y, a.real(2)}}, platform::ease::quadOut,
        {.life = guide.life(), .endless = true});
}

void removeMovie(Guide& guide, const Args& a) { guide.removeMovie(a.text(0)); }

void show(Guide& guide, const Args& a) {
  guide.later(a.flag(1) ? std::max(a.real(2, 1000), 1.) : 0, [&guide] {
    guide.setShown(true);
    guide.showTalk(true);
  });
}

void screenFlicker(Guide&, const Args& a) {
  effects::BattleSpecialUtil::playColorMaskOnScene(
      base::Scope::program(), std::uint32_t(a.whole(0, 0x66CCFF)), a.real(1, 1));
}

// --- masks ---

void addMask(Guide& guide, const Args& a) {
  guide.addMask(
      a.text(0), {.maskOnly = a.flag(1), .fillColor = std::uint32_t(a.whole(2)), .fillAlpha = a.real(3, 0.5)});
}

void removeMask(Guide& guide, const Args& a) {
  if (!a.flag(1)) return guide.removeMask(a.text(0));
  guide.laterAtPlay(std::max(a.real(2, 1000), 1.), [&guide, a] { guide.removeMask(a.text(0)); });
}

template <auto add>
void addHole(Guide& guide, const Args& a) {
  if (ScreenBlock* mask = guide.mask(a.text(0))) (mask->*add)(a.real(1), a.real(2), a.real(3), a.real(4), a.flag(5));
}

// The same calls with a point and a way from there in place of x and y.
Args placed(const Args& a, std::size_t way) {
  Args plain = a;
  auto& values = plain.values;
  double x = a.at(1).at(0).real() + a.real(way), y = a.at(1).at(1).real() + a.real(way + 1);
  auto from = values.begin() + std::ptrdiff_t(std::min(way, values.size()));
  values.erase(from, from + std::min<std::ptrdiff_t>(2, values.end() - from));
  values[1] = x;
  values.insert(values.begin() + 2, y);
  return plain;
}

void clearHole(Guide& guide, const Args& a) {
  if (ScreenBlock* mask = guide.mask(a.text(0))) mask->clearHole();
}
void addTarget(Guide& guide, const Args& a) {
  if (ScreenBlock* mask = guide.mask(a.text(0))) mask->addTarget(a.text(1), a.whole(2, -1));
}
void clearTarget(Guide& guide, const Args& a) {
  if (ScreenBlock* mask = guide.mask(a.text(0))) mask->clearTarget();
}

// --- the guide itself ---

// Ends this guide, unless the first argument says that all guides are over, or is left out while the second one sets
// `subGuideStatus`.
void setGuideStatus(Guide& guide, const Args& a) {
  if (a.whole(1) >= 0) Guide::subGuideStatus = a.whole(1);
  if (a.whole(0) >= 0 ? a.whole(0) < Guide::GUIDE_END_STATUS : a.whole(1) < 0) guide.over();
}
void endGuideStatus(Guide&, const Args&) { Guide::subGuideStatus = 0; }

void showHelp(int page) {
  const auto& help = scenes::services().lessonHelp;
  if (help) {
    help(page);
  } else {
    base::log("guide: there are no help pages");
  }
}

// --- the battle ---

template <unsigned parts>
void pause(Battle& battle, const Args& a) {
  if (a.flag(0)) {
    battle.pause(Hold::Guide, parts);
  } else {
    battle.resume(Hold::Guide, parts);
  }
}
void pauseGemMap(Battle& battle, const Args& a) {
  if (a.flag(2, true)) {
    pause<battle::Board | battle::Rest>(battle, a);
  } else {
    pause<battle::Board>(battle, a);
  }
}
void pauseUIBattle(Guide& guide, const Args& a) {
  for (const char* name : {"UIBattleMain", "UIBattleSystem"}) guide.enable(name, !a.flag(0));
}

// Switches the box with the number of the first argument, or all boxes when that is below 0.
void enable(Guide& guide, const Args& a, std::initializer_list<const char*> boxes) {
  int index = a.whole(0), number = 0;
  for (const char* name : boxes)
    if (index < 0 || index == number++) guide.enable(name, a.flag(1));
}
void setMagicBoxesEnable(Guide& guide, const Args& a) {
  enable(guide, a, {"IconMagic_0", "IconMagic_1", "IconMagic_2"});
}
void setItemBoxesEnable(Guide& guide, const Args& a) {
  constexpr int kBottle = 65535;
  if (a.whole(0) >= kBottle) return guide.enable("Action_00", a.flag(1));
  enable(guide, a, {"IconItem_0", "Action_01", "IconItem_2"});
  if (a.whole(0) < 0) guide.enable("Action_00", a.flag(1));
}

// Gives the player five of each badge that calls a super soldier, once in each difficulty mode.
void addCellItemGuide(Guide&, const Args&) {
  constexpr int kFirst = 3, kLast = 8, kCount = 5;
  if (profile::Progress::isStageGuided("itemGuide")) return;
  for (int item = kFirst; item <= kLast; ++item) profile::Items::addItem(item, kCount);
  profile::Progress::setStageGuided("itemGuide");
}

// A unit that a script has promised comes even when the guide has ended meanwhile.
void AddBattleModel(Battle& battle, const Args& a) {
  lane::Arrival arrival{
      .appearType = a.whole(5), .deadNotifyType = a.whole(6, -1), .specialFlag = a.whole(7, -1), .column = a.whole(3)};
  if (a.flag(4)) arrival.isSummon = true;
  auto come = [battle = base::Weak<Battle>(&battle), a, arrival] {
    if (!battle || battle.get() != Guide::battle()) return;
    if (a.flag(0)) {
      battle->lane->summonEnemySoldier(a.whole(1), arrival);
    } else {
      battle->lane->summonSelfSoldier(a.whole(1), arrival);
    }
  };
  if (a.whole(8) > 0) {
    core::Util::callFunctionDelay(base::Scope::program(), a.whole(8), come);
  } else {
    come();
  }
}

hazards::Outcome outcome(const Args& a, std::size_t damage, std::size_t enemies) {
  return {a.whole(damage), hazards::getDefaultFailurSummonEnemysSpecified(a.whole(enemies, -1)), a.whole(damage + 2)};
}
template <auto add>
void wish(Battle& battle, const Args& a) {
  (battle.hazards->wishes.*add)(a.whole(0), a.whole(1), a.whole(2), outcome(a, 3, 6));
}
void needCancelMode(Battle& battle, const Args& a) {
  battle.hazards->wishes.needCancelMode(a.text(0), a.whole(1), outcome(a, 2, 5));
}
template <auto add>
void sicken(Battle& battle, const Args& a) {
  (battle.hazards->afflictions.*add)({a.whole(0), a.whole(1)}, a.whole(2), outcome(a, 3, 6));
}
void addBackBoard(Battle& battle, const Args& a) {
  auto& boards = battle.hazards->backBoards;
  boards.makeBackBoardDirectly({a.whole(0), a.whole(1)}, a.whole(2), a.whole(3), a.whole(4), outcome(a, 5, 9));
  if (a.flag(11)) boards.refreshMarks();
}
void pushGemInfoToSpecifiedInfo(Battle& battle, const Args& a) {
  constexpr GemMapData::Change kChanges[] = {GemMapData::ToStripe, GemMapData::ToLType, GemMapData::ToColorful};
  int change = a.whole(2) == 1 || a.whole(2) == 2 ? a.whole(2) : 0;
  battle.board->pushGemInfoToSpecifiedInfo({a.whole(0), a.whole(1)}, kChanges[change], a.whole(3));
}

// --- the table ---

constexpr unsigned Waits = Step::Waits, MayWait = Step::MayWait, WhenSkipped = Step::WhenSkipped;
using Wishes = hazards::CancelRequireManager;
using Afflictions = hazards::InfluenzaAndMirageManager;

constexpr Step onGuide(const char* name, const char* kinds, void (*act)(Guide&, const Args&), unsigned traits = 0) {
  return {name, kinds, act, nullptr, traits};
}
constexpr Step inBattle(const char* name, const char* kinds, void (*act)(Battle&, const Args&), unsigned traits = 0) {
  return {name, kinds, nullptr, act, traits};
}
constexpr Step noEffect(const char* name) { return {name, "*", nullptr, nullptr, 0}; }

constexpr Step kSteps[] = {
    onGuide(
        "setTalkMan", "nssb?b",
        [](Guide& guide, const Args& a) {
          guide.talk().setTalkMan(a.whole(0), a.text(1), a.text(2), a.flag(3));
          guide.wait(a.flag(4));
        },
        Waits),
    onGuide(
        "setTalkContent", "sb?b",
        [](Guide& guide, const Args& a) {
          guide.talk().setTalkContent(a.text(0), a.flag(1));
          guide.wait(a.flag(2));
        },
        Waits),
    onGuide(
        "removeTalkMan", "b", [](Guide& guide, const Args& a) { guide.talk().removeTalkMan(a.flag(0)); }, WhenSkipped),
    onGuide("focusTalkMan", "b", [](Guide& guide, const Args& a) { guide.talk().focusTalkMan(a.flag(0)); }),

    onGuide("toLocation", "?nn", [](Guide& guide, const Args& a) { guide.toLocation(a.whole(0, -1), a.whole(1, -1)); }),
    onGuide("resetLocation", "", [](Guide& guide, const Args&) { guide.toLocation(0, 0); }),
    onGuide("show", "?bbn", show, MayWait),
    onGuide(
        "hide", "?b", [](Guide& guide, const Args&) { guide.setShown(false); }, MayWait | WhenSkipped),
    onGuide(
        "hideUI", "?b", [](Guide& guide, const Args&) { guide.showTalk(false); }, MayWait | WhenSkipped),
    onGuide("addMovie", "nsnn?b", addMovie),
    onGuide("moveMovie", "snn", moveMovie),
    onGuide("removeMovie", "s", removeMovie, WhenSkipped),
    onGuide("addHintMovie", "snnnn?nnnl", addHintMovie),
    onGuide("addHintMovie2", "spnnnn?nnnl", [](Guide& guide, const Args& a) { addHintMovie(guide, placed(a, 2)); }),
    onGuide("removeHintMovie", "s", removeMovie, WhenSkipped),
    onGuide("addSpineMovie", "nsnns?b", addSpineMovie),
    onGuide("removeSpineMovie", "s", removeMovie),
    onGuide("screenShake", "", [](Guide&, const Args&) { effects::BattleSpecialUtil::shakeScreen(); }),
    onGuide("screenFlicker", "?nn", screenFlicker),

    onGuide("addMask", "s?bnn", addMask),
    onGuide("addMaskSimply", "s?bnn", addMask),
    onGuide("removeMask", "s?bn", removeMask, WhenSkipped),
    onGuide("addHole", "snnnn?b", addHole<&ScreenBlock::addHole>),
    onGuide("addHoleSimply", "snnnn?b", addHole<&ScreenBlock::addHoleSimply>),
    onGuide(
        "addHole2", "spnn?nnb",
        [](Guide& guide, const Args& a) { addHole<&ScreenBlock::addHole>(guide, placed(a, 4)); }),
    onGuide(
        "addHoleSimply2", "spnn?nnb",
        [](Guide& guide, const Args& a) { addHole<&ScreenBlock::addHoleSimply>(guide, placed(a, 4)); }),
    onGuide("clearHole", "s", clearHole, WhenSkipped),
    onGuide("addTarget", "se?n", addTarget),
    onGuide("clearTarget", "s", clearTarget, WhenSkipped),
    onGuide(
        "setStageMouse", "bd", [](Guide& guide, const Args& a) { guide.holdInput(!a.flag(0)); }, WhenSkipped),

    inBattle("pauseBattle", "bd", pause<battle::Whole>, WhenSkipped),
    inBattle("pauseGemMap", "bd?b", pauseGemMap, WhenSkipped),
    inBattle("pauseLanxManager", "bd", pause<battle::Lane>, WhenSkipped),
    onGuide("pauseUIBattle", "bd", pauseUIBattle, WhenSkipped),
    onGuide("setMagicBoxesEnable", "nbd", setMagicBoxesEnable, WhenSkipped),
    onGuide("setItemBoxesEnable", "nbd", setItemBoxesEnable, WhenSkipped),
    onGuide(
        "setAddBloodMouseEnable", "b?d", [](Guide& guide, const Args& a) { guide.enable("nurse", a.flag(0)); },
        WhenSkipped),

    inBattle(
        "doSuperManTimeStop", "b",
        [](Battle& battle, const Args& a) { battle.powers.superTime.isSuperManTimeStop = a.flag(0); }),
    inBattle("resetSuperManTime", "", [](Battle& battle, const Args&) { battle.powers.superTime.resetSuperManTime(); }),
    inBattle(
        "setGudieUseItemFreeCount", "n",
        [](Battle& battle, const Args& a) { battle.powers.freeItemUses = a.whole(0); }),
    onGuide("addCellItemGuide", "?d", addCellItemGuide, WhenSkipped),
    inBattle("AddBattleModel", "bnnn?bnnnn", AddBattleModel, WhenSkipped),

    inBattle(
        "setAllGemLimtType", "n",
        [](Battle& battle, const Args& a) { battle.board->setAllGemMoveLimt(MoveLimit(a.whole(0))); }, WhenSkipped),
    inBattle(
        "setUnitGemLmitType", "nnn",
        [](Battle& battle, const Args& a) {
          battle.board->setUnitGemMoveLimt({a.whole(0), a.whole(1)}, MoveLimit(a.whole(2)));
        }),
    inBattle(
        "appointCreateGem", "nnnn",
        [](Battle& battle, const Args& a) {
          battle.board->addCreateAppointGem(a.whole(2), a.whole(3), {a.whole(0), a.whole(1)});
        }),
    inBattle(
        "closeAppointCreateGem", "", [](Battle& battle, const Args&) { battle.board->clearCreateAppointGem(); },
        WhenSkipped),
    inBattle("pushGemInfoToSpecifiedInfo", "nnnn", pushGemInfoToSpecifiedInfo),
    inBattle(
        "clearGemSpecifiedInfo", "", [](Battle& battle, const Args&) { battle.board->clearGemSpecifiedInfo(); },
        WhenSkipped),

    inBattle("needCanelGemByType", "nnnnln?nd", wish<&Wishes::needCanelGemByType>, WhenSkipped),
    inBattle("forbiddenCancelGemByType", "nnnnln?nd", wish<&Wishes::forbiddenCancelGemByType>, WhenSkipped),
    inBattle("needCancelMode", "snnln?nd", needCancelMode, WhenSkipped),
    inBattle("addBackBoard", "nnnnnnlnl?ndb", addBackBoard, WhenSkipped),
    inBattle("addInfluenza", "nnnnln?nd", sicken<&Afflictions::addInfluenzaDirectly>, WhenSkipped),
    inBattle("addMirages", "nnnnln?nd", sicken<&Afflictions::makeMiragesDirectly>, WhenSkipped),

    onGuide(
        "over", "?b", [](Guide& guide, const Args&) { guide.over(); }, WhenSkipped),
    onGuide(
        "addPause", "", [](Guide&, const Args&) {}, Waits),
    onGuide("toTrace", "s", [](Guide&, const Args& a) { base::log("guide: {}", a.text(0)); }),

    onGuide("setGuideStatus", "nn?b", setGuideStatus, WhenSkipped),
    onGuide("resetGuideStatus", "", endGuideStatus, WhenSkipped),
    onGuide("endGuideStatus", "", endGuideStatus, WhenSkipped),
    onGuide("openFormHelp", "n?d", [](Guide&, const Args& a) { showHelp(a.whole(0)); }),
    onGuide("closeFormHelp", "?d", [](Guide&, const Args&) { showHelp(-1); }),
    onGuide("closeShopConfrimForm", "", [](Guide&, const Args&) { common::FormConfirmShop::removeForm(); }),

    // Calls that scripts may contain, though they do nothing.
    noEffect("addMovie2"),
    noEffect("addFilter"),
    noEffect("removeFilter"),
    noEffect("playPveCartoon"),
    noEffect("openForm"),
    noEffect("closeForm"),
    noEffect("loadGuideScript"),
    noEffect("loadGuideScriptByURL"),
};

bool isOfKind(char kind, const base::Value& value) {
  switch (kind) {
    case 's':
      return value.isText();
    case 'e':
      return value.isText() && GuideEvent::isKnown(value.text());
    case 'b':
      return value.type() == base::Value::Type::Boolean;
    case 'p':
      return value.at(0).isNumber() && value.at(1).isNumber();
    case 'l':
      return value.isNone();
    default:
      return value.isNumber();
  }
}

std::string plain(std::string kinds) {
  std::erase(kinds, '?');
  return kinds;
}

bool takes(std::string_view kinds, const std::vector<base::Value>& values) {
  if (kinds == "*") return true;
  std::string all = plain(std::string(kinds));
  if (values.size() < std::min(kinds.find('?'), kinds.size()) || values.size() > all.size()) return false;
  return std::equal(
      values.begin(), values.end(), all.begin(), [](auto& value, char kind) { return isOfKind(kind, value); });
}

}  // namespace

int QueuedStep::delay() const {
  std::string_view kinds = step->kinds;
  std::size_t at = kinds.find('d');
  if (at == kinds.npos) return 0;
  return arguments.whole(at - std::size_t(kinds.substr(0, at).find('?') != kinds.npos));
}

Queue queueSteps(const std::vector<Call>& calls, std::string& fault) {
  Queue queue;
  for (const Call& call : calls) {
    auto step = std::ranges::find_if(kSteps, [&](const Step& one) { return call.name == one.name; });
    bool known = step != std::end(kSteps);
    if (known && takes(step->kinds, call.arguments)) {
      queue.push_back({step, {call.arguments}});
      continue;
    }
    fault = fmt::format("line {}: {} {}", call.line, call.name, known ? "takes other arguments" : "isn't known");
    return {};
  }
  return queue;
}

}  // namespace guide
