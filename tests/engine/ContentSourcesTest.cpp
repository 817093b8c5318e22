#include "engine/data/ContentSources.h"
#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/StoredFiles.h"
#include "engine/object/ObjectPool.h"
#include "engine/object/World.h"

#include <gmock/gmock.h>

namespace {

class Lamp : public Component {
public:
    float size = 1.0f;
    std::string text;
    std::vector<Vec2> path;
    Ref<Lamp> other;
    TemplateRef spare;
    std::vector<EntryName<"material">> glass;

    FIELDS(Lamp, size, text, path, other, spare, glass)
};
COMPONENT(Lamp)

struct LampOffer {
    int price = 0;
    FIELDS(LampOffer, price)
};
class LampShop : public Component {
public:
    std::vector<LampOffer> lamps;
    FIELDS(LampShop, lamps)
};
COMPONENT(LampShop)

std::string Problems(std::string_view source)
{
    ContentSources sources;
    sources.ReadText("a.txt", source);
    sources.Resolve();
    std::string all;
    for (const SourceError& error : sources.errors)
        all += error.ToText() + "\n";
    return all;
}

std::string Json(std::string_view source, std::string_view name)
{
    ContentSources sources;
    sources.ReadText("a.txt", source);
    for (const ContentSources::Entry& entry : sources.Resolve())
        if (entry.name == name)
            return entry.content.ToJson();
    return "none";
}

TEST(ContentSources, EntriesBecomeRecords)
{
    const char* source = R"(
# A sound.
sound event:/bell volume=0.5 loop=true   # rings
    colour=#ffcc00 text="two words # and \"more\"" list=1,b,"c d" path=(0,1),(2,-3.5)
    layer Low wave=Sine
        point x=1
    layer wave=Noise "a b"="c=d"
sound event:/gong from event:/bell volume=1
    layer High
)";
    EXPECT_EQ(Json(source, "event:/bell"),
              R"({"volume":0.5,"loop":true,"colour":"#ffcc00","text":"two words # and \"more\"",)"
              R"("list":[1,"b","c d"],"path":[[0,1],[2,-3.5]],)"
              R"("layer":[{"name":"Low","wave":"Sine","point":[{"x":1}]},{"wave":"Noise","a b":"c=d"}]})");
    EXPECT_NE(Json(source, "event:/gong").find(R"("volume":1,"loop":true)"), std::string::npos);
    EXPECT_NE(Json(source, "event:/gong").find(R"("layer":[{"name":"High"}])"), std::string::npos);
}

TEST(ContentSources, TemplatesInheritTheirBaseAndFillInParameters)
{
    const char* source = R"(
template Post(size=2 label="a post")
    tag Switch
    at 0,0,-0.5
    Lamp size=$size text=$label
    - Foot at=0,1 turn=90
        Lamp size=0.5
template TallPost from Post size=7
    layer Obstacle
    Lamp off path=(0,0),($size0,1)
    - Foot scale=3
    - Head inactive
template Yard
    + Post size=4 at=1,2 name=Left
        Lamp text=left
    + Post
)";
    std::string valid(source);
    valid.replace(valid.find("$size0"), 6, "5");
    EXPECT_EQ(Json(valid, "TallPost"),
              R"({"tag":"Switch","at":[0,0,-0.5],"layer":"Obstacle",)"
              R"("components":[{"type":"Lamp","enabled":false,)"
              R"("fields":{"size":7,"text":"a post","path":[[0,0],[5,1]]}}],)"
              R"("children":[{"name":"Foot","at":[0,1],"turn":90,"scale":3,)"
              R"("components":[{"type":"Lamp","fields":{"size":0.5}}]},{"name":"Head","active":false}]})");
    EXPECT_NE(Json(valid, "Yard")
                  .find(R"({"name":"Left","tag":"Switch","at":[1,2],)"
                        R"("components":[{"type":"Lamp","fields":{"size":4,"text":"left"}}])"),
              std::string::npos);
    EXPECT_THAT(Problems(source), testing::HasSubstr("a.txt:10: there is no parameter $size0"));
}

TEST(ContentSources, TemplatesCreateObjectsWithReferences)
{
    ContentSources sources;
    sources.ReadText("a.txt", "template Pair\n"
                              "    Lamp other=Child\n"
                              "    - Child at=1,2\n"
                              "        Lamp size=3 other=/\n"
                              "template Pairs\n"
                              "    + Pair\n");
    for (ContentSources::Entry& entry : sources.Resolve())
        UseContent(entry.kind, entry.name, std::move(entry.content));
    World world;
    Lamp& lamp = *Template::Find("Pair")->Make().Get<Lamp>();
    ASSERT_TRUE(lamp.other);
    EXPECT_EQ(lamp.other->size, 3.0f);
    EXPECT_EQ(lamp.other->other, &lamp);
    EXPECT_EQ(lamp.other->Position2D(), Vec2(1, 2));
    Lamp& inner = *Template::Find("Pairs")->Make().Find("Pair/Child")->Get<Lamp>();
    EXPECT_EQ(inner.other, inner.gameObject().Parent()->Get<Lamp>());
    DropContent("template", "Pair");
    DropContent("template", "Pairs");
}

TEST(ContentSources, ErrorsNameFileAndLine)
{
    const std::pair<const char*, const char*> mistakes[] = {
        {"sound", "a.txt:1: an entry must begin with its kind and its name"},
        {"sound a\n  volume=1",
         "a.txt:2: the line must be indented by four spaces more than the one it belongs to"},
        {"sound a\n\n        volume=1", "a.txt:3: the line must be indented"},
        {"sound a\n\tvolume=1", "a.txt:2: tabs are not allowed"},
        {"sound a text=\"open", "a.txt:1: a text has no closing quote"},
        {"sound a list=(1,2", "a.txt:1: a bracket is never closed"},
        {"sound a list=1,,2", "a.txt:1: an entry is missing in the list '1,,2'"},
        {"sound a\nsound a", "a.txt:2: sound a is already defined in a.txt:1"},
        {"sound a from b", "a.txt:1: there is no sound b"},
        {"sound a from a", "a.txt:1: a is a base of itself"},
        {"template a\n    Lmp size=2", "a.txt:2: there is no component Lmp"},
        {"template a\n    Lamp\n        sise=2", "a.txt:3: Lamp has no field sise"},
        {"template a\n    + b", "a.txt:2: there is no template b"},
        {"template a\n    + a", "a.txt:2: template a contains itself"},
        {"template a\n    Lamp size=big", "a.txt:2: Lamp can't take \"big\" for size"},
        {"template a\n    Lamp spare=b", "a.txt:2: there is no template b"},
        {"template a\n    - c\n        Lamp other=../d", "a.txt:3: c has no part ../d"},
        {"template a\n    - c\n        Lamp other=/",
         "a.txt:3: a has no component that fits the field other"},
        {"template a\n    at x", "a.txt:2: 'x' is not a valid at"},
        {"template a\n    layer Nowhere", "a.txt:2: there is no layer Nowhere"},
        {"template a\n    Lamp\n        text=event:/none", "a.txt:3: there is no sound event:/none"},
        {"controller a\n    play Hop on=Jump", "a.txt:2: there is no clip Hop"},
        {"shape a\n    part Smoke", "a.txt:2: there is no shape Smoke"},
        {"template a\n    Lamp glass=Smoke", "a.txt:2: there is no material Smoke"},
        {"template b\ntemplate a from b size=2", "a.txt:2: b has no parameter 'size'"},
        {"sound a volum=1", "a.txt:1: sound has no field volum"},
        {"sound a\n    layer wave=Sinus", "a.txt:2: layer can't take \"Sinus\" for wave"},
        {"sound a\n    layer note=c44", "a.txt:2: layer can't take \"c44\" for note"},
        {"sound a\n    line Bell notes=\"c4 . cis4\"", "a.txt:2: line can't take \"c4 . cis4\" for notes"},
        {"sound a\n    section 0 chords=c3+h3", "a.txt:2: section can't take \"c3+h3\" for chords"},
        {"sound a\n    line Bell whilst=b", "a.txt:2: line has no field whilst"},
        {"sound a\n    lair wave=Sine", "a.txt:2: sound has no list lair"},
        {"sound a volume=1\n    volume=2", "a.txt:2: 'volume' is given twice"},
        {"template a\n    Lamp size=2 size=3", "a.txt:2: 'size' is given twice"},
        {"template a\n    LampShop\n        lamps price=1\n        lamps prize=1",
         "a.txt:4: lamps has no field prize"},
        {"template a(of=b)\n    Lamp spare=$of\ntemplate b\ntemplate c\n    + a of=d",
         "a.txt:5: there is no template d"},
        {"template a(of=b)\n    Lamp spare=$of", "a.txt:2: there is no template b"},
        {"template a(of=1)\n    Lamp size=$of\ntemplate b(is=2) from a of=$is\ntemplate c\n    - d\n"
         "        + b\n            Lamp size=3\n        + b is=big",
         "a.txt:8: Lamp can't take \"big\" for size"},
        {"template a(of=1)\n    Lamp sise=$of\ntemplate b from a of=2", "a.txt:2: Lamp has no field sise"},
        {"shape a\n    box sise=1", "a.txt:2: box has no field sise"},
        {"sprite a flie=b.svg", "a.txt:1: sprite has no field flie"},
        {"action a number=1\nkeymap b\n    key a code=Spaec", "a.txt:3: key can't take \"Spaec\" for code"},
        {"action a number=1\npadmap b\n    button a is=Sout", "a.txt:3: button can't take \"Sout\" for is"},
        {"template a\n    Lamp text=levels/Nowhere", "a.txt:2: there is no level nowhere"},
        {"language a\n    ui_ok=\"OK", "a.txt:2: a text has no closing quote"},
        {"language a\n    ui_ok=5", "a.txt:2: language can't take 5 for ui_ok"},
        {"language a\n    b=\"B\"\nlanguage c", "a.txt:2: c has no text for b"},
        {"lamp a", "a.txt:1: there is no kind of entry named lamp"},
        {"layer a mets=b", "a.txt:1: layer has no field mets"},
        {"archive a.bundle folders=b", "a.txt:1: there is no folder b"},
        {"action a number=1\naction b number=1", "a.txt:2: action b has the same number as a: 1"},
        {"template a\ntemplate b\n    + a at=1,2 at=3,4", "a.txt:3: 'at' is given twice"},
    };
    for (auto& [source, message] : mistakes)
        EXPECT_THAT(Problems(source), testing::StartsWith(message)) << source;
}

TEST(ContentSources, ExcessiveNestingIsRefused)
{
    constexpr size_t Deep = 100000;
    std::string brackets = std::string(Deep, '(') + "1" + std::string(Deep, ')');
    EXPECT_THAT(Problems("sound a list=" + brackets),
                testing::StartsWith("a.txt:1: the brackets are nested"));

    std::string lines = "sound a\n";
    for (size_t i = 1; i < 1000; ++i)
        lines += std::string(4 * i, ' ') + "layer b\n";
    EXPECT_THAT(Problems(lines), testing::HasSubstr("the line is nested too deeply"));
}

TEST(ContentSources, AnErrorAffectsOnlyItsOwnEntry)
{
    EXPECT_EQ(Json("sound a text=\"open\nsound b volume=1\n", "b"), R"({"volume":1})");
    EXPECT_EQ(Json("template a\n    + nothing\ntemplate b\n    Lamp size=2\n", "b"),
              R"({"components":[{"type":"Lamp","fields":{"size":2}}]})");
}

TEST(ContentSources, HiddenFilesOfEditorsAreIgnored)
{
    StoredFiles::TemporaryFolder folder;
    StoredFiles::Write(folder.path / "sounds.txt", "sound a volume=1\n");
    std::filesystem::create_symlink("me@computer.1", folder.path / ".#sounds.txt");
    ContentSources sources;
    sources.ReadFolder(folder.path);
    EXPECT_TRUE(sources.errors.empty());
}

TEST(ContentSources, TheGamesContentHasNoErrors)
{
    ContentSources sources;
    sources.ReadFolder(FindContentFolder());
    EXPECT_FALSE(sources.Resolve().empty());
    for (const SourceError& error : sources.errors)
        ADD_FAILURE() << error.ToText();
}

} // namespace
