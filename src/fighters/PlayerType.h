// Who drives a player.
#pragma once

#include "engine/data/Fields.h"

enum class PlayerType { Human, Bot, Remote };
ENUM_NAMES(PlayerType, Human, Bot, Remote)
