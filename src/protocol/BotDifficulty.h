// How well a bot plays.
#pragma once

#include "engine/data/Fields.h"

enum class BotDifficulty { easy, medium, hard, impossible };
ENUM_NAMES(BotDifficulty, easy, medium, hard, impossible)
