#include "settings/UnlockedItems.h"

UnlockedItems::UnlockedItems()
{
    using enum CharacterType;
    for (CharacterType each :
         {Avocado, Bacon,      Banana,   Burger,   Bread,    Carrot,    Drinks,     Zongzi,
          Coffee,  Donut,      Eggplant, HotSauce, Milk,     Paddlepop, Ramen,      Pineapple,
          Sushi,   Gourdaline, Cake,     Chips,    Popsicle, Sausage,   Strawberry, Chocolates}) {
        unlockedCharacterHats.emplace_back(each);
        if (each != Burger && each != HotSauce && each != Ramen && each != Pineapple)
            unlockedCharacters.push_back(each);
    }
}
