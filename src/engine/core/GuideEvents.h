/*
 * Names the actions and checks whether a text is one of these names. The names travel as the
 * argument of a single event, so a listener has to compare the argument to tell the actions apart.
 */
#pragma once
// Actions of the player that a lesson can wait for. Code that handles such an action sends `kGuideActionDone`.
#include <algorithm>
#include <iterator>
#include <string_view>

#include "engine/core/Event.h"

namespace core {

// `kLinkInGuide` has the same event name and argument type, so both share their handlers: sending
// one also reaches the listeners of the other.
inline constexpr Event<std::string_view> kGuideActionDone{"textlinkclickguide"};  // argument: one of the names below

namespace GuideEvent {

inline constexpr std::string_view SYNC_GUIDE_GEM_MOVED = "sync_guide_gem_moved",
                                  SYNC_GUIDE_CELL_CHANGED = "sync_guide_cell_changed",
                                  SYNC_MAGIC_BOX_CLICKED = "sync_magic_box_clicked",
                                  SYNC_ITEM_BOX_CLICKED = "sync_item_box_clicked",
                                  SYNC_GEM_EYE_CLICKED = "sync_gem_eye_clicked", SYNC_SUN_CLICKED = "sync_sun_clicked",
                                  SYNC_FORM_CLOSED = "sync_form_closed", SYNC_WISH_FAILED = "sync_excute_no_meet_needs",
                                  SYNC_ADD_BLOOD_NURSE_CLICKED = "sync_add_blood_nurse_clicked",
                                  SYNC_ADD_BLOOD_NURSE_CONFIRMED = "sync_add_blood_nurse_confirmed";

// Compares the whole name, including case. A name added above must also be added to `kAll`, or it
// counts as unknown.
inline bool isKnown(std::string_view name) {
  constexpr std::string_view kAll[] = {
      SYNC_GUIDE_GEM_MOVED,
      SYNC_GUIDE_CELL_CHANGED,
      SYNC_MAGIC_BOX_CLICKED,
      SYNC_ITEM_BOX_CLICKED,
      SYNC_GEM_EYE_CLICKED,
      SYNC_SUN_CLICKED,
      SYNC_FORM_CLOSED,
      SYNC_WISH_FAILED,
      SYNC_ADD_BLOOD_NURSE_CLICKED,
      SYNC_ADD_BLOOD_NURSE_CONFIRMED};
  return std::find(std::begin(kAll), std::end(kAll), name) != std::end(kAll);
}

}  // namespace GuideEvent
}  // namespace core
