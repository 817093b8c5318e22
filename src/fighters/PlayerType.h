// Who controls a player. Remote is a copy of another client's player.
#pragma once

#include "engine/data/Fields.h"

enum class PlayerType { Human, Bot, Remote };
ENUM_NAMES(PlayerType, Human, Bot, Remote)
