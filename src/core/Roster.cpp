#include "core/Roster.h"

#include "engine/data/Library.h"
#include "fighters/characters/Character.h"
#include "fighters/Hat.h"
#include "services/BundleManager.h"

namespace {

using namespace std::string_view_literals;
constexpr std::string_view playersArchive = "players.bundle";

// Lobby and server know a character by its place here: new ones come at the end.
constexpr std::pair<CharacterType, std::string_view> roster[] = {
    {CharacterType::Chips, "ChipsChar"},
    {CharacterType::Avocado, "AvocadoChar"},
    {CharacterType::Banana, "BananaChar"},
    {CharacterType::Milk, "MilkChar"},
    {CharacterType::Gourdaline, "GourdalineChar"},
    {CharacterType::Donut, "DonutChar"},
    {CharacterType::Coffee, "CoffeeChar"},
    {CharacterType::Paddlepop, "PaddlePopChar"},
    {CharacterType::Bread, "BreadChar"},
    {CharacterType::Bacon, "BaconChar"},
    {CharacterType::Carrot, "CarrotChar"},
    {CharacterType::Drinks, "DrinksChar"},
    {CharacterType::Zongzi, "ZongziChar"},
    {CharacterType::Sushi, "SushiChar"},
    {CharacterType::Cake, "CakeChar"},
    {CharacterType::Eggplant, "EggplantChar"},
    {CharacterType::Popsicle, "PopsicleChar"},
    {CharacterType::Sausage, "SausageChar"},
    {CharacterType::Strawberry, "StrawberryChar"},
    {CharacterType::Chocolates, "ChocolatesChar"},
};

constexpr auto loadTypes = [] {
    std::array<CharacterType, std::size(roster)> types{};
    for (size_t i = 0; i < types.size(); ++i)
        types[i] = roster[i].first;
    return types;
}();

constexpr std::pair<CharacterType, std::string_view> characterNames[] = {
    {CharacterType::None, "character_none"},
    {CharacterType::Eggplant, "character_eggplant"},
    {CharacterType::Avocado, "character_avocado"},
    {CharacterType::Banana, "character_banana"},
    {CharacterType::Milk, "character_milk"},
    {CharacterType::Gourdaline, "character_gourdaline"},
    {CharacterType::Donut, "character_donut"},
    {CharacterType::Coffee, "character_coffee"},
    {CharacterType::Paddlepop, "character_icecream"},
    {CharacterType::Bacon, "character_bacon"},
    {CharacterType::Bread, "character_bread"},
    {CharacterType::Carrot, "character_carrot"},
    {CharacterType::Drinks, "character_drinks"},
    {CharacterType::Zongzi, "character_zongzi"},
    {CharacterType::Sushi, "character_sushi"},
    {CharacterType::Ramen, "character_ramen"},
    {CharacterType::HotSauce, "character_hotsauce"},
    {CharacterType::Burger, "character_burger"},
    {CharacterType::Pineapple, "character_pineapple"},
    {CharacterType::Cake, "character_cake"},
    {CharacterType::Chips, "character_chips"},
    {CharacterType::Popsicle, "character_popsicle"},
    {CharacterType::Sausage, "character_sausage"},
    {CharacterType::Strawberry, "character_strawberry"},
    {CharacterType::Chocolates, "character_chocolates"},
};

// What content calls a character may lack all that makes it one.
bool MakesCharacter(const Template* made)
{
    if (!made)
        return false;
    GameObject& copy = made->MakeInactive(nullptr);
    bool isCharacter = copy.Get<Character>();
    copy.DestroyNow();
    return isCharacter;
}

} // namespace

COMPONENT(Roster)

Roster::Roster() = default;
Roster::~Roster() = default;

const std::array<std::array<Color, 3>, 6> Roster::characterColors = {{
    {{{1.0f, 0.42f, 0.42f}, {1.0f, 0.42f, 0.42f}, {0.7f, 0.42f, 1.0f}}},
    {{{1.0f, 0.81f, 0.42f}, {1.0f, 0.81f, 0.42f}, {0.53f, 0.4f, 0.95f}}},
    {{{0.64f, 0.9f, 0.38f}, {1.0f, 0.71f, 0.42f}, {0.52f, 0.7f, 0.95f}}},
    {{{0.51f, 0.53f, 1.0f}, {1.0f, 0.58f, 0.48f}, {0.51f, 0.53f, 1.0f}}},
    {{{1.0f, 0.42f, 0.42f}, {1.0f, 0.42f, 0.42f}, {0.7f, 0.42f, 1.0f}}},
    {{{1.0f, 0.81f, 0.42f}, {1.0f, 0.81f, 0.42f}, {0.53f, 0.4f, 0.95f}}},
}};

std::span<const CharacterType> Roster::characterLoadTypes()
{
    return loadTypes;
}

std::string_view Roster::CharacterName(CharacterType type)
{
    for (auto& [kind, term] : characterNames)
        if (kind == type)
            return term;
    return characterNames[0].second;
}

int Roster::getCharacterIndex(CharacterType type)
{
    auto found = std::find(loadTypes.begin(), loadTypes.end(), type);
    return found == loadTypes.end() ? 0 : int(found - loadTypes.begin());
}

void Roster::InitLoadCharactersOK()
{
    characters.assign(std::size(roster), {});
    if (hatLibrary.empty()) // heads keep their places in it
        for (const std::string& name : Library::Names("hat"))
            hatLibrary.push_back(Hat::Named(name));
}

Sequence Roster::LoadCharacterTemplates()
{
    BundleManager& bundles = BundleManager::Instance();
    const std::string archive(playersArchive);
    SequenceHandle load; // the last one: each takes a frame, all the same
    for (size_t i = 0; i < std::size(roster); ++i) {
        auto take = [this, i](WebResult result, const WebAnswer& answer) {
            if (result != WebResult::PROGRESS)
                TakeCharacter(i, answer.asset);
        };
        load = bundles.Start(bundles.LoadAssetAsync(archive, std::string(roster[i].second), take));
    }
    co_await load;
}

void Roster::TakeCharacter(size_t index, const Template* loaded)
{
    characters[index] = MakesCharacter(loaded) ? loaded : nullptr;
    if (!characters[index])
        Log::Error("loadCharacters ERROR: {0} can't be loaded", roster[index].second);
}

void Roster::LoadCharacterFromIndex(int index)
{
    if (index < 0 || size_t(index) >= characters.size())
        return;
    if (!BundleManager::Instance().GetBundleFromName(playersArchive))
        return;
    const Template* loaded =
        BundleManager::Instance().LoadAsset(playersArchive, roster[size_t(index)].second);
    TakeCharacter(size_t(index), loaded);
}

const Template* Roster::GetCharacterTemplate(CharacterType type) const
{
    for (size_t i = 0; i < characters.size(); ++i)
        if (loadTypes[i] == type && characters[i])
            return characters[i];
    Log::Error("There is no character template of type {0}", int(type));
    return nullptr;
}

const Template* Roster::GetCharacterTemplateFromIndex(int index) const
{
    if (index >= 0 && size_t(index) < characters.size())
        return characters[size_t(index)];
    Log::Error("There is no character template at index {0}", index);
    return nullptr;
}
