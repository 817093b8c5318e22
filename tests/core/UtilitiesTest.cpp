#include "core/Chance.h"
#include "core/CircularBuffer.h"
#include "core/EnumExt.h"
#include "core/HSBColor.h"
#include "core/LayerExt.h"
#include "core/Layers.h"
#include "core/Utils.h"
#include "core/VectorExt.h"
#include "engine/animation/Easing.h"
#include "engine/data/StoredFiles.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Graphic.h"
#include "protocol/PowerupType.h"
#include "tests/Content.h"

#include <gmock/gmock.h>

namespace {

std::string Read(const CircularBuffer<char>& buffer)
{
    std::string text;
    for (char letter : buffer)
        text += letter;
    return text;
}

CircularBuffer<char> BufferOf(std::string_view letters)
{
    CircularBuffer<char> buffer(3);
    for (char letter : letters)
        buffer.Add(letter);
    return buffer;
}

TEST(CircularBuffer, DropsItsOldestElementWhenFull)
{
    EXPECT_EQ(Read(BufferOf("abcd")), "bcd");

    CircularBuffer<char> full = BufferOf("abcd"), half = BufferOf("bc");
    full.Insert(0, 'x');
    half.Insert(0, 'x');
    EXPECT_EQ(Read(full), "xbc"); // the buffer was full: the newest element is dropped
    EXPECT_EQ(Read(half), "xbc");

    full.RemoveAt(0);
    EXPECT_EQ(Read(full), "bc");
    EXPECT_TRUE(full.Remove('c'));
    EXPECT_FALSE(full.Remove('c'));
    full.Add('y');
    full.Add('z');
    EXPECT_EQ(Read(full), "byz");
    std::string copy = "-----";
    full.CopyTo(copy, 1);
    EXPECT_EQ(copy, "-byz-");
    full.Clear();
    EXPECT_EQ(full.Count(), 0);
}

TEST(CircularBuffer, ThrowsOnInvalidCalls)
{
    EXPECT_THROW(CircularBuffer<int>(0), std::invalid_argument);
    CircularBuffer<char> buffer = BufferOf("ab");
    EXPECT_THROW(buffer[2], std::out_of_range);
    EXPECT_THROW(buffer.RemoveAt(-1), std::out_of_range);
    EXPECT_THROW(buffer.Insert(3, 'x'), std::out_of_range);
    EXPECT_THROW(for (char letter : buffer) buffer.Add(letter), std::logic_error);
}

TEST(Chance, IsOnePercentHigherThanGiven)
{
    Random random(7);
    for (auto [percent, wanted] :
         {std::pair{0.0f, 0.01}, {0.9f, 0.01}, {50.0f, 0.51}, {99.0f, 1.0}, {100.0f, 1.0}}) {
        int hits = 0;
        for (int i = 0; i < 100000; ++i)
            hits += Chance::PercentageTrue(percent, random);
        EXPECT_NEAR(hits / 100000.0, wanted, 0.005) << percent;
    }
}

TEST(Powerups, AreContainedInASetOnlyIfAllTheirBitsAre)
{
    int both = Powerups::MoveFaster | Powerups::Shield;
    EXPECT_TRUE(EnumExt::HasPowerup(both, Powerups::Shield));
    EXPECT_TRUE(EnumExt::HasPowerup(Powerups::None, Powerups::None));
    EXPECT_FALSE(EnumExt::HasPowerup(Powerups::MoveFaster, both));
    EXPECT_EQ(EnumExt::CountSetFlags(uint64_t(both)), 2);
}

TEST(HSBColor, ConvertsThereAndBack)
{
    EXPECT_FLOAT_EQ(HSBColor::FromColor({1.0f, 1.0f, 0.0f}).h, 60.0f / 360.0f);
    EXPECT_EQ(HSBColor::FromColor({0.0f, 0.0f, 0.0f, 0.4f}).a, 0.4f);
    EXPECT_EQ(HSBColor::ToColor({1.1f, 1.0f, 1.0f, 1.0f}), (Color{0.0f, 0.0f, 0.0f}));
    EXPECT_EQ(HSBColor::ToColor({0.3f, 0.0f, 0.6f, 1.0f}), (Color{0.6f, 0.6f, 0.6f}));
    Random random(3);
    for (int i = 0; i < 1000; ++i) {
        Color colour{random.Unit(), random.Unit(), random.Unit(), random.Unit()};
        Color back = HSBColor::ToColor(HSBColor::FromColor(colour));
        EXPECT_NEAR(back.r, colour.r, 1e-5f);
        EXPECT_NEAR(back.g, colour.g, 1e-5f);
        EXPECT_NEAR(back.b, colour.b, 1e-5f);
    }
}

TEST(Easing, StartsAtZeroAndEndsAtOne)
{
    for (float (*curve)(float) : {Easing::SubtleOutIn, Easing::EaseIn, Easing::EaseOut, Easing::EaseInOut,
                                  Easing::SineInOut, Easing::CubicIn, Easing::CubicOut, Easing::CubicInOut,
                                  Easing::QuartIn, Easing::QuartOut, Easing::ExpoIn, Easing::ExpoOut}) {
        EXPECT_NEAR(curve(0.0f), 0.0f, 1e-6f);
        EXPECT_NEAR(curve(1.0f), 1.0f, 1e-6f);
        EXPECT_LT(curve(0.3f), curve(0.7f));
    }
    EXPECT_EQ(Easing::ExpoIn(0.0f), 0.0f);
    EXPECT_FLOAT_EQ(Easing::CubicInOut(0.5f), 0.5f);
}

TEST(VectorExt, AddsAForceForOneStepOrAsAnImpulse)
{
    EXPECT_NEAR(VectorExt::AddForce({10.0f, 0.0f}, ForceMode2D::Force, 2.0f).x, 0.0833f, 1e-4f);
    EXPECT_FLOAT_EQ(VectorExt::AddForce({10.0f, 0.0f}, ForceMode2D::Impulse, 2.0f).x, 5.0f);
}

TEST(VectorExt, MeasuresAnglesClockwiseFromUpAndSwapsYAndZ)
{
    EXPECT_FLOAT_EQ(VectorExt::AngleFromVector({0.0f, 3.0f}), 0.0f);
    EXPECT_FLOAT_EQ(VectorExt::AngleFromVector({2.0f, 0.0f}), 90.0f);
    EXPECT_EQ(VectorExt::FlipYAndZ({1.0f, 2.0f, 3.0f}), Vec3(1.0f, 3.0f, 2.0f));
}

TEST(VectorExt, FindsTheNearestPointOnTheEdgeOfARotatedBox)
{
    World world;
    BoxCollider& box = GameObject::Create("box").Add<BoxCollider>();
    box.size = {4.0f, 4.0f};
    auto edge = [&](Vec2 from) { return VectorExt::ClosestPointOnBoxColliderEdge(from, box); };
    EXPECT_EQ(edge({0.0f, 0.0f}), Vec2(-2.0f, 0.0f)); // all sides are equally near: returns the left one
    EXPECT_EQ(edge({0.5f, 1.5f}), Vec2(0.5f, 2.0f));
    EXPECT_EQ(edge({9.0f, 1.0f}), Vec2(2.0f, 1.0f));
    box.gameObject().SetAngle(45.0f);
    EXPECT_NEAR(edge({9.0f, 0.0f}).x, std::sqrt(8.0f), 1e-5f);
}

TEST(LayerExt, SkipsSubtreesOnOtherLayers)
{
    World world;
    GameObject& root = GameObject::Create("root");
    GameObject& other = GameObject::Create("other", &root);
    GameObject& below = GameObject::Create("below", &other);
    other.SetLayer(Layers::UI);
    LayerExt::MoveFromLayerToLayer(root, Layers::Default, Layers::Plant);
    EXPECT_EQ(root.GetLayer(), Layers::Plant);
    EXPECT_EQ(other.GetLayer(), Layers::UI);
    EXPECT_EQ(below.GetLayer(), Layers::Default);
    LayerExt::MoveToLayer(root, Layers::Obstacle);
    EXPECT_EQ(below.GetLayer(), Layers::Obstacle);
}

TEST(Utils, FormatsTimes)
{
    EXPECT_EQ(Utils::GetTimeFormat00_00(65, ":"), "01:05");
    EXPECT_EQ(Utils::GetTimeFormat00_00(600, ":"), "10:00");
    EXPECT_EQ(Utils::GetTimeFormat00_00_00(65.25f, ":"), "01:05:25");
}

TEST(Utils, ConvertsServerTimes)
{
    const auto seconds = [](std::tm local) { return std::mktime(&local); };
    Utils::SetCurrentServerTime(1000);
    EXPECT_NEAR(Utils::GetServerTimestampSeconds(), 1000, 1);
    EXPECT_NEAR(seconds(Utils::GetServerTimeLocalDateTime()), 1000, 1);
    Utils::ServerTimeDelta += 5;
    EXPECT_FALSE(Utils::IsServerTimeValid());

    EXPECT_EQ(seconds(Tools::GetDateTime(86400999)), 86400);
    std::tm soon = Tools::GetDateTime(Utils::GetTimestampMiliseconds() + 90000);
    EXPECT_NEAR(Utils::GetLocalLeftTimeSeconds(soon), 90, 1);
}

TEST(Utils, ConvertsTextToHexCodesAndBack)
{
    EXPECT_EQ(StringUnicodeHelper::StringToUnicode("中"), "u4e2d");
    for (std::string_view text : {"", "plain", "中文 é", "🍣!"})
        EXPECT_EQ(StringUnicodeHelper::UnicodeToString(StringUnicodeHelper::StringToUnicode(text)), text);
    EXPECT_EQ(Tools::IsChineseChar("中"), 3);
}

TEST(Utils, TruncatesATextBetweenLetters)
{
    UseGameContent();
    World world;
    Text& text = GameObject::Create("text").Add<Text>();
    text.text = "中文中文";
    float width = text.PreferredWidth();
    ASSERT_GT(width, 0.0f);
    EXPECT_EQ(Utils::ProcessTextStrByMaxWidth(&text, "中文中文", width + 1.0f), "中文中文");
    EXPECT_EQ(Utils::ProcessTextStrByMaxWidth(&text, "中文中文中文", width + 1.0f), "中文中文...");
    EXPECT_EQ(Utils::ProcessTextStrByMaxWidth(nullptr, "中文", 0.0f), "中文");
    EXPECT_EQ(text.text, "中文中文");
}

TEST(Utils, SumsFileSizesWithoutSubfolders)
{
    const std::filesystem::path folder = StoredFiles::Folder() / "sizes";
    for (std::string_view file : {"one", "two", "below/three"})
        StoredFiles::Write(folder / file, "12345");
    EXPECT_EQ(Utils::GetDirectorySize(folder), 10);
    EXPECT_EQ(Utils::GetDirectorySize(folder / "nowhere"), 0);
}

TEST(Utils, ComputesAnMD5HashAndThrowsIfTheFileIsMissing)
{
    auto file = StoredFiles::Folder() / "digest.txt";
    StoredFiles::Write(file, "abc");
    EXPECT_EQ(Tools::GetMD5HashFromFile(file), "900150983cd24fb0d6963f7d28e17f72");
    try {
        Tools::GetMD5HashFromFile("missing.txt");
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), testing::StartsWith("GetMD5HashFromFile() fail,error:"));
    }
}

} // namespace
