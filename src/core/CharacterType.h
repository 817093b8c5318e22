// The food characters. Each is one bit, so that a set of them is an int; the numbers are stored and sent. All
// that makes one stands in content/fighters/characters.txt; here are the names of the first, for code.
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

std::string_view NameOf(Type fighter); // as content calls it; empty for a number that nobody has
bool ReadValue(const Value& from, Type& into);

} // namespace Characters

using CharacterType = Characters::Type;
template <>
inline constexpr std::string_view NamedKind<CharacterType> = "fighter";
