// The food characters. Each is one bit, so that a set of them is an int. The numbers are stored and sent.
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
ENUM_NAMES(Type, None, Eggplant, Avocado, Banana, Milk, Gourdaline, Donut, Coffee, Paddlepop, Bacon, Bread,
           Carrot, Sushi, Burger, HotSauce, Ramen, Pineapple, Cake, Chips, Popsicle, Sausage, Strawberry,
           Chocolates, Drinks, Zongzi)

} // namespace Characters

using CharacterType = Characters::Type;
