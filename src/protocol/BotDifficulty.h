// How well a bot plays.
#pragma once

#include "engine/data/Fields.h"

NAMED_ENUM(BotDifficulty, easy, medium, hard, impossible)
