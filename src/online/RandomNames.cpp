#include "online/RandomNames.h"

#include "engine/data/NotBuiltYet.h"
#include "engine/data/Random.h"

const std::vector<std::string>& RandomNames::RandomNameArray()
{
    NotBuiltYet();
    static const std::vector<std::string> names(Count, "Dwight Baker");
    return names;
}

const std::string& RandomNames::GetRandomName()
{
    return GetRandomName(Random::Show().Range(0, Count));
}

const std::string& RandomNames::GetRandomName(int index)
{
    return RandomNameArray()[size_t((index % Count + Count) % Count)];
}
