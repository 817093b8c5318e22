// A hat is more than its shape, and whoever adds one learns here what he forgot.
#include "engine/object/Template.h"
#include "fighters/Hat.h"
#include "tests/Content.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

TEST(Hats, AreWhole)
{
    UseGameContent();
    const std::filesystem::path prices = FindContentFolder() / "server/ClientDynamicConfig.json";
    std::ifstream file(prices);
    const std::optional<Value> config =
        Value::FromJson(std::string(std::istreambuf_iterator<char>(file), {}));
    ASSERT_TRUE(config) << prices;
    const std::vector<Value>& goods = (*config)["goodsConfig"].items;

    std::map<int, std::string> numbers;
    for (const std::string& name : Library::Names("hat")) {
        const int number = int(Hat::Named(name).number);
        EXPECT_TRUE(numbers.emplace(number, name).second)
            << "hats.txt: " << name << " and " << numbers[number] << " have one number: " << number;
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
            << prices.filename() << " has no price for " << name << ", number " << number;
        for (const std::string& language : Library::Names("language"))
            EXPECT_TRUE(Library::Find("language", language)->Has("Goods_" + name))
                << language << " lacks: Goods_" << name;
    }
}

} // namespace
