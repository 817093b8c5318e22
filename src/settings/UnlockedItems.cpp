#include "settings/UnlockedItems.h"

using enum CharacterType;

std::vector<UnlockedCharacterHats> UnlockedItems::CharactersWithoutHats()
{
    std::vector<UnlockedCharacterHats> all;
    for (CharacterType each :
         {Avocado, Bacon,      Banana,   Burger,   Bread,    Carrot,    Drinks,     Zongzi,
          Coffee,  Donut,      Eggplant, HotSauce, Milk,     Paddlepop, Ramen,      Pineapple,
          Sushi,   Gourdaline, Cake,     Chips,    Popsicle, Sausage,   Strawberry, Chocolates})
        all.push_back({each});
    return all;
}

std::vector<CharacterType> UnlockedItems::InitialCharacters()
{
    return {Avocado, Bacon, Banana,   Bread,   Carrot,     Drinks,    Zongzi,
            Coffee,  Donut, Eggplant, Milk,    Paddlepop,  Sushi,     Gourdaline,
            Cake,    Chips, Popsicle, Sausage, Strawberry, Chocolates};
}
