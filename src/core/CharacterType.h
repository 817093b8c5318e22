// The food characters. Each type is one bit, so that an int can hold a set of them. The numbers are stored
// and sent, so they must not change. Characters are defined in content/fighters/characters.txt; this enum
// only names the first ones, for use in code.
#pragma once

#include "engine/data/Fields.h"

namespace Characters {

enum Type : int {
    None = 0,
    Eggplant = 1 << 0,
    Avocado = 1 << 1,
    Banana = 1 << 2,
    Milk = 1 << 3,
    Gourdaline = 1 << 4,
    Donut = 1 << 5,
    Coffee = 1 << 6,
    Paddlepop = 1 << 7,
    Bacon = 1 << 8,
    Bread = 1 << 9,
    Carrot = 1 << 10,
    Sushi = 1 << 11,
    Burger = 1 << 12,
    HotSauce = 1 << 13,
    Ramen = 1 << 14,
    Pineapple = 1 << 15,
    Cake = 1 << 16,
    Chips = 1 << 17,
    Popsicle = 1 << 18,
    Sausage = 1 << 19,
    Strawberry = 1 << 20,
    Chocolates = 1 << 21,
    Drinks = 1 << 22,
    Zongzi = 1 << 23,
};

std::string_view NameOf(Type fighter); // name in content; empty for an unknown number
bool ReadValue(const Value& from, Type& into);

} // namespace Characters

using CharacterType = Characters::Type;
template <>
inline constexpr std::string_view NamedKind<CharacterType> = "fighter";
