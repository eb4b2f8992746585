/*
 * Defines the key, whose initializer is the content of `game-key.inc`.
 */
#include "engine/core/GameKey.h"

constinit const std::string_view core::GameKey =
#include "game-key.inc"
    ;
