// The hats, by the numbers that are stored and sent.
#pragma once

#include "engine/data/Fields.h"

enum class HatType : int {
    None,
    Crown, // not worn by choice: marks the leader
    Chef,
    Bow,
    Bamboo,
    Glasses,
    Antlers,
    Aviators,
    CatEars,
    Halo,
    HardHat,
    Snorkel,
    StrawBoater,
    TopHat,
    Witch,
    Wizard,
    Party,
    BirdsNest,
    Fez,
    Flower,
    Fork,
    Graduation,
    KoreanGat,
    RomanHelmet,
    Saucepan,
    Sombrero,
    Viking,
    BikeHelmetBlue,
    BikeHelmetPink,
    BaseballCapGreen,
    BaseballCapBlue,
    Captain,
    Pirate,
};
ENUM_NAMES(HatType, None, Crown, Chef, Bow, Bamboo, Glasses, Antlers, Aviators, CatEars, Halo, HardHat,
           Snorkel, StrawBoater, TopHat, Witch, Wizard, Party, BirdsNest, Fez, Flower, Fork, Graduation,
           KoreanGat, RomanHelmet, Saucepan, Sombrero, Viking, BikeHelmetBlue, BikeHelmetPink,
           BaseballCapGreen, BaseballCapBlue, Captain, Pirate)
