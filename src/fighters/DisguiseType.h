// The kinds of scenery that a disguise can look like.
#pragma once

#include "engine/data/Fields.h"

enum class DisguiseType : int {
    None = 0,
    Rock = 1,
    StoneLantern = 2,
    Crate = 4,
    Pottery = 8,
    PotPlant = 16,
    Bamboo = 32,
    FlagMast = 64,
    PlinthSkimmerel = 128,
    OnsenBucket = 256,
    OnsenStool = 512,
};
ENUM_NAMES(DisguiseType, None, Rock, StoneLantern, Crate, Pottery, PotPlant, Bamboo, FlagMast,
           PlinthSkimmerel, OnsenBucket, OnsenStool)
