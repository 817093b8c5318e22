// Checks that each hat, fighter and powerup has everything that belongs to it, such as icons and texts. Names
// what is missing, for developers who add a new one.
#include "core/Roster.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Hat.h"
#include "tests/Content.h"
#include "throwables/PowerupKind.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

Value ClientConfig()
{
    std::ifstream file(FindContentFolder() / "server/ClientDynamicConfig.json");
    return Value::FromJson(std::string(std::istreambuf_iterator<char>(file), {})).value();
}

void ExpectText(const std::string& term)
{
    for (const std::string& language : Library::Names("language"))
        EXPECT_TRUE(Library::Find("language", language)->Has(term)) << language << " lacks: " << term;
}

TEST(Hats, HaveAllTheirContent)
{
    UseGameContent();
    const Value config = ClientConfig();
    const std::vector<Value>& goods = config["goodsConfig"].Items();

    std::map<int, std::string> numbers;
    for (const std::string& name : Library::Names("hat")) {
        const int number = int(Hat::Named(name).number);
        EXPECT_TRUE(numbers.emplace(number, name).second)
            << "hats.txt: " << name << " and " << numbers[number] << " have the same number: " << number;
        if (number == 0)
            continue;
        EXPECT_TRUE(Template::Find(name + "Hat")) << "hats.txt lacks: template " << name << "Hat from Hat";
        EXPECT_TRUE(Library::Find("sprite", "hat-" + name))
            << "menus/pictures.txt lacks: sprite hat-" << name;
        EXPECT_TRUE(std::any_of(goods.begin(), goods.end(),
                                [&](const Value& one) {
                                    return one["goodsID"].AsInt() == number &&
                                           one["goodsName"].AsText() == name;
                                }))
            << "ClientDynamicConfig.json has no price for " << name << ", number " << number;
        ExpectText("Goods_" + name);
    }
}

// Returns the looks in which a fighter must differ from the base character, a plain bun. Their keys are the
// parameters that set them.
std::map<std::string, std::string> LooksOf(const CharacterPlayer& figure)
{
    const auto mesh = [&](const char* part) {
        const GameObject* object = figure.gameObject().Find(part);
        return object && object->Get<MeshRenderer>() ? object->Get<MeshRenderer>()->mesh : "";
    };
    return {{"whole", mesh("Rig/Hip/Whole/Body")},
            {"body", mesh("Rig/Hip/Cut/Half")},
            {"skin", figure._bodyMatNormal},
            {"colour", WriteValue(figure.colorDefault).ToJson()},
            {"disc", WriteValue(figure._discColor).ToJson()}};
}

TEST(Fighters, HaveAllTheirContent)
{
    UseGameContent();
    World world;
    const Value config = ClientConfig();
    const auto bun = LooksOf(*Template::Find("BaseCharacter")->Make().Get<CharacterPlayer>());
    std::map<int, std::string> places;
    int free = 0;
    for (const std::string& name : Library::Names("fighter")) {
        const Value& fighter = *Library::Find("fighter", name);
        if (!fighter.Has("place"))
            continue; // not playable yet
        for (const char* member : {"figure", "head", "term"})
            EXPECT_TRUE(fighter.Has(member)) << "characters.txt: fighter " << name << " lacks: " << member;
        EXPECT_LT(fighter["number"].AsInt(), 31)
            << "characters.txt: the number of " << name << " must fit into the bits of an int";
        const int place = int(fighter["place"].AsInt());
        EXPECT_TRUE(places.emplace(place, name).second)
            << "characters.txt: " << name << " and " << places[place] << " have the same place: " << place;
        EXPECT_EQ(config["AdConfig"][size_t(place)]["name"].AsText(), name)
            << "ClientDynamicConfig.json: entry " << place << " of AdConfig must say what unlocks " << name;
        free += config["AdConfig"][size_t(place)]["num"].AsInt() == 0;

        const Template* figure = Template::Find(fighter["figure"].AsText());
        const auto* made = figure ? figure->Make().Get<CharacterPlayer>() : nullptr;
        if (!made) {
            ADD_FAILURE() << "characters.txt lacks: template " << name << "Char from BaseCharacter";
            continue;
        }
        EXPECT_EQ(NameOf(made->characterType), name) << figure->Name() << " lacks: characterType=" << name;
        for (auto& [parameter, look] : LooksOf(*made))
            EXPECT_NE(look, bun.at(parameter)) << figure->Name() << " lacks: " << parameter;
        for (auto& [joint, part] : {std::pair("leftHandJoint", made->leftHandJoint),
                                    {"rightHandJoint", made->rightHandJoint},
                                    {"hatJoint", made->hatJoint},
                                    {"faceJoint", made->faceJoint}})
            EXPECT_TRUE(part) << figure->Name() << " lacks: " << joint;
    }
    EXPECT_EQ(places.rbegin()->first, int(places.size()) - 1)
        << "characters.txt: the places must be 0, 1, 2 and so on, without a gap";
    EXPECT_GE(free, 6) << "ClientDynamicConfig.json: on the first evening, six people need a fighter each";
}

// Whether a component of this type, in this part of a template, mentions the name.
bool IsNamedBy(const Value& part, std::string_view type, std::string_view name)
{
    const auto names = [&](const Value& component) {
        return component["type"].AsText() == type &&
               component["fields"].ToJson().find(fmt::format("\"{}\"", name)) != std::string::npos;
    };
    const auto& components = part["components"].Items();
    const auto& children = part["children"].Items();
    return std::any_of(components.begin(), components.end(), names) ||
           std::any_of(children.begin(), children.end(),
                       [&](const Value& child) { return IsNamedBy(child, type, name); });
}

TEST(Powerups, HaveAllTheirContent)
{
    UseGameContent();
    const auto expectIn = [](const char* file, const char* in, const char* type, std::string_view name) {
        EXPECT_TRUE(IsNamedBy(Template::Find(in)->Content(), type, name))
            << file << ": " << in << " has no " << type << " for " << name;
    };
    for (const PowerupKind& kind : PowerupKind::All()) {
        if (kind.type == Powerups::None)
            continue;
        const std::string_view name = NameOf(kind.type);
        EXPECT_TRUE(Library::Find("sprite", kind.icon)) << "icons.txt lacks: sprite " << kind.icon;
        expectIn("scenes/game.txt", "PlayerBars", "AlertBar", name);
        if (kind.type != Powerups::ShrinkingBounds) // over at once, so no fighter shows its icon
            expectIn("throwables/icons.txt", "UIPowerupCanvas", "PowerupIcon", name);
        if (!(kind.type & Powerups::Offered))
            continue;
        expectIn("menus/modifiers.txt", "Modifiers", "UIPowerupToggle", name);
        ExpectText(std::string(kind.term));
        if (!kind.card.empty())
            ExpectText(std::string(kind.card));
    }
}

} // namespace
