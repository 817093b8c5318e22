// Combines first names and family names in a fixed order, in which no pair is repeated. A few entries break
// the pattern, as in lists of real names.
#include "online/RandomNames.h"

#include "engine/data/Random.h"

namespace {

constexpr std::string_view firstNames[] = {
    "Dwight",  "Sam",      "Nora",  "Felix",   "Ivy",    "Hugo",    "Clara",   "Oscar",  "Mabel",  "Jasper",
    "Stella",  "Rufus",    "Daisy", "Silas",   "Hazel",  "Edgar",   "Flora",   "Milo",   "Greta",  "Otis",
    "Wilma",   "Leon",     "Ruby",  "Barney",  "Alma",   "Percy",   "Malcolm", "Tessa",  "Ned",    "Olive",
    "Wendell", "Pearl",    "Gus",   "Fern",    "Archie", "Matilda", "Floyd",   "Elsie",  "Toby",   "Harriet",
    "Jonas",   "Bridget",  "Cecil", "Dora",    "Wesley", "Lottie",  "Abraham", "Minnie", "Rupert", "Agnes",
    "Monty",   "Judith",   "Quinn", "Beatrix", "Lars",   "Penny",   "Basil",   "Viola",  "Ernest", "Rosalind",
    "Theo",    "Winifred", "Angus", "Maude"};

constexpr std::string_view familyNames[] = {
    "Baker",    "Jerry",    "Alden",    "Barlow",  "Birch",       "Houston", "Bramley",   "Calder",
    "Carver",   "Clover",   "Colby",    "Crane",   "Dalton",      "Dawes",   "Denham",    "Ellery",
    "Fairley",  "Fenwick",  "Finch",    "Garner",  "Hadley",      "Harwood", "Hatcher",   "Hollis",
    "Ingram",   "Kendrick", "Kirby",    "Langley", "Larkin",      "Linden",  "Lockwood",  "Marlow",
    "Maynard",  "Merrick",  "Norwood",  "Oakley",  "Osborn",      "Parrish", "Pickett",   "Preston",
    "Quincy",   "Radley",   "Redfern",  "Ridley",  "Rowley",      "Saddler", "Selby",     "Shelton",
    "Sutton",   "Tanner",   "Thatcher", "Tilden",  "Underhill",   "Vance",   "Wakefield", "Waverly",
    "Whitlock", "Winslow",  "Yardley",  "Zeller",  "Featherstone"};

// Each of these is used once.
constexpr std::string_view rareFamilyNames[] = {
    "O'Brien",  "II.",       "Reed-Cole", "O'Connor",  "III.",      "O'Dell",  "IV.",     "Park-Lee",
    "D'Angelo", "V.",        "O'Hara",    "VI.",       "Lake-",     "O'Keefe", "VII.",    "O'Leary",
    "VIII.",    "Bell-Ford", "O'Malley",  "IX.",       "O'Neil",    "X.",      "Stone-",  "O'Reilly",
    "XI.",      "O'Shea",    "XII.",      "Dale-Moss", "D'Arcy",    "XIII.",   "O'Toole", "XIV.",
    "Marsh-",   "O'Rourke",  "XV.",       "O'Donnell", "Wood-Gray", "D'Amico", "Field-",  "O'Casey"};

// Entries without a family name, and those with a rare one: the first index, and the distance to the next.
constexpr size_t FirstSingle = 46, SingleStep = 95, Singles = 31;
constexpr size_t FirstRare = 60, RareStep = 67;

constexpr std::pair<size_t, size_t> duplicates[] = {{666, 2923}, {743, 2924}, {1050, 2342}, {1428, 2853}};

std::vector<std::string> MakeNames()
{
    std::vector<std::string> names;
    for (size_t i = 0; i < RandomNames::Count; ++i) {
        size_t turn = i / std::size(firstNames);
        names.push_back(fmt::format("{} {}", firstNames[i % std::size(firstNames)],
                                    familyNames[(i + turn) % std::size(familyNames)]));
    }
    for (size_t i = 0; i < Singles; ++i) {
        size_t position = FirstSingle + i * SingleStep;
        names[position] = firstNames[position % std::size(firstNames)];
    }
    for (size_t i = 0; i < std::size(rareFamilyNames); ++i) {
        size_t position = FirstRare + i * RareStep;
        names[position] =
            fmt::format("{} {}", firstNames[position % std::size(firstNames)], rareFamilyNames[i]);
    }
    for (auto [first, second] : duplicates)
        names[second] = names[first];
    return names;
}

} // namespace

const std::vector<std::string>& RandomNames::RandomNameArray()
{
    static const std::vector<std::string> names = MakeNames();
    return names;
}

const std::string& RandomNames::GetRandomName()
{
    return GetRandomName(Random::Effects().Range(0, Count));
}

const std::string& RandomNames::GetRandomName(int index)
{
    return RandomNameArray()[size_t((index % Count + Count) % Count)];
}
