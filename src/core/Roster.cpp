#include "core/Roster.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "fighters/characters/Character.h"
#include "fighters/Hat.h"
#include "services/BundleManager.h"

namespace {

constexpr std::string_view playersArchive = "players.bundle";

// A character as defined in content.
struct Fighter {
    std::string name;
    int number = 0; // index of its bit in CharacterType
    int place = -1; // index in the roster, which lobby and server use; negative: not playable yet
    EntryName<"template"> figure; // body
    EntryName<"sprite"> head;     // picture for player cards
    EntryName<"term"> term;       // localized name
    CharacterType Type() const { return CharacterType(1 << number); }

    FIELDS(Fighter, number, place, figure, head, term)
};
const ContentKind<Fighter> fighterKind("fighter");

// Returns all characters: first the playable ones, in the order of the roster.
const std::vector<Fighter>& Fighters()
{
    static std::vector<Fighter> all;
    static uint32_t contentVersion = 0;
    if (std::exchange(contentVersion, Library::Changes("fighter")) == Library::Changes("fighter"))
        return all;
    all.clear();
    for (const std::string& name : Library::Names("fighter")) {
        ReadFields(*Library::Find("fighter", name), all.emplace_back());
        all.back().name = name;
    }
    std::sort(all.begin(), all.end(),
              [](const Fighter& a, const Fighter& b) { return uint32_t(a.place) < uint32_t(b.place); });
    return all;
}

const Fighter* FighterOf(CharacterType type)
{
    for (const Fighter& fighter : Fighters())
        if (fighter.Type() == type)
            return &fighter;
    return nullptr;
}

// Whether the template is a character, since content may name a wrong one.
bool IsCharacterTemplate(const Template* made)
{
    if (!made)
        return false;
    GameObject& copy = made->MakeInactive(nullptr);
    bool isCharacter = copy.Get<Character>();
    copy.DestroyNow();
    return isCharacter;
}

} // namespace

std::string_view Characters::NameOf(Type fighter)
{
    const Fighter* found = FighterOf(fighter);
    return found ? std::string_view(found->name) : std::string_view();
}

// Accepts unknown names, too, because the content builder reports them.
bool Characters::ReadValue(const Value& from, Type& into)
{
    if (const Value* entry = Library::Find("fighter", from.AsText()))
        into = Type(1 << (*entry)["number"].AsInt());
    else if (from.Is(Value::Kind::Number))
        into = Type(from.AsInt());
    return from.Is(Value::Kind::Text) || from.Is(Value::Kind::Number);
}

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

std::vector<CharacterType> Roster::characterLoadTypes()
{
    std::vector<CharacterType> types;
    for (const Fighter& fighter : Fighters())
        if (fighter.place >= 0)
            types.push_back(fighter.Type());
    return types;
}

std::string_view Roster::CharacterName(CharacterType type)
{
    const Fighter* fighter = FighterOf(type);
    return fighter ? std::string_view(fighter->term) : "character_none";
}

std::string Roster::HeadOf(int avatar)
{
    const std::vector<Fighter>& fighters = Fighters();
    return avatar > 0 && size_t(avatar) <= fighters.size() && fighters[size_t(avatar) - 1].place >= 0
               ? fighters[size_t(avatar) - 1].head
               : "nobody";
}

int Roster::getCharacterIndex(CharacterType type)
{
    const Fighter* fighter = FighterOf(type);
    return fighter ? std::max(fighter->place, 0) : 0;
}

void Roster::InitLoadCharactersOK()
{
    characters.assign(characterLoadTypes().size(), {});
    UnlockNewCharacters();
    if (hatLibrary.empty()) // characters keep pointers into it
        for (const std::string& name : Library::Names("hat"))
            hatLibrary.push_back(Hat::Named(name));
}

Sequence Roster::LoadCharacterTemplates()
{
    BundleManager& bundles = BundleManager::Instance();
    const std::string archive(playersArchive);
    SequenceHandle load; // the last load; all take one frame, so it is enough to wait for this one
    for (size_t i = 0; i < characters.size(); ++i) {
        auto take = [this, i](WebResult result, const WebAnswer& answer) {
            if (result != WebResult::PROGRESS)
                StoreCharacter(i, answer.asset);
        };
        load = bundles.Start(bundles.LoadAssetAsync(archive, Fighters()[i].figure, take));
    }
    co_await load;
}

void Roster::StoreCharacter(size_t index, const Template* loaded)
{
    characters[index] = IsCharacterTemplate(loaded) ? loaded : nullptr;
    if (!characters[index])
        Log::Error("loadCharacters ERROR: {0} can't be loaded", Fighters()[index].figure);
}

void Roster::LoadCharacterFromIndex(int index)
{
    if (index < 0 || size_t(index) >= characters.size())
        return;
    if (!BundleManager::Instance().GetBundleFromName(playersArchive))
        return;
    StoreCharacter(size_t(index),
                   BundleManager::Instance().LoadAsset(playersArchive, Fighters()[size_t(index)].figure));
}

const Template* Roster::GetCharacterTemplate(CharacterType type) const
{
    for (size_t i = 0; i < characters.size(); ++i)
        if (Fighters()[i].Type() == type && characters[i])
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
