// Renders without a display, and checks the pixels.
#include "engine/render/Painter.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LivePicture.h"

#include <gtest/gtest.h>

namespace {

struct PainterTest : testing::Test {
    World world;
    std::unique_ptr<Device> device;
    std::unique_ptr<Painter> painter;
    Camera* camera = nullptr;
    Log::Capture log;

    void SetUp() override
    {
        DeviceOptions options;
        options.hasWindow = false;
        options.size = {320.0f, 180.0f};
        device = Device::Open(world, options);
        ASSERT_TRUE(device);
        painter = std::make_unique<Painter>(world);
        GameObject& eye = GameObject::Create("Camera");
        eye.SetPosition({0.0f, 0.0f, -50.0f});
        camera = &eye.Add<Camera>();
        camera->background = {0.0f, 0.0f, 1.0f};
    }

    MeshRenderer& Cube(Vec3 at, Color colour)
    {
        GameObject& object = GameObject::Create("Cube");
        object.SetPosition(at);
        MeshRenderer& cube = object.Add<MeshRenderer>();
        cube.mesh = "unheard of"; // unknown meshes are drawn as cubes
        cube.SetColor("_Color", colour);
        object.SetLocalScale(Vec3(8.0f));
        return cube;
    }

    // Runs and draws a frame. Returns the strongest colour at a point of the world: 'r', 'g' or 'b'.
    char Seen(Vec3 at)
    {
        world.Run(1.0 / 60.0);
        return SeenNow(at);
    }
    char SeenNow(Vec3 at)
    {
        painter->Draw();
        Picture picture = device->Read();
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
        Vec2 place = Flat(camera->WorldToScreen(at));
        const uint8_t* pixel = picture.At(int(place.x), picture.height - 1 - int(place.y));
        return "rgb"[std::max_element(pixel, pixel + 3) - pixel];
    }
};

} // namespace

TEST_F(PainterTest, DrawsThingsWhereTheyAre)
{
    MeshRenderer& cube = Cube({-4.0f, 2.0f, 0.0f}, {1.0f, 0.0f, 0.0f});
    Cube({4.0f, 2.0f, 0.0f}, {0.0f, 1.0f, 0.0f});
    EXPECT_EQ(Seen({-4.0f, 2.0f, 0.0f}), 'r');
    EXPECT_EQ(Seen({4.0f, 2.0f, 0.0f}), 'g');
    EXPECT_EQ(Seen({0.0f, -4.0f, 0.0f}), 'b');

    // Objects that don't move are soon joined into one mesh. This must change nothing, also when the cube
    // moves later.
    world.Run(0.1);
    for (int i = 0; i < 100; ++i)
        painter->Draw();
    EXPECT_EQ(Seen({-4.0f, 2.0f, 0.0f}), 'r');
    cube.gameObject().SetPosition({-4.0f, -4.0f, 0.0f});
    EXPECT_EQ(Seen({-4.0f, 2.0f, 0.0f}), 'b');
    EXPECT_EQ(Seen({-4.0f, -4.0f, 0.0f}), 'r');
    cube.isVisible = false;
    EXPECT_EQ(Seen({-4.0f, -4.0f, 0.0f}), 'b');
    cube.isVisible = true;
    cube.gameObject().DestroyNow();
    EXPECT_EQ(Seen({-4.0f, -4.0f, 0.0f}), 'b');
}

TEST_F(PainterTest, ACanvasInTheWorldIsInterpolatedLikeItsParent)
{
    GameObject& runner = GameObject::Create("Runner");
    runner.SmoothMotion(true);
    GameObject& clock = GameObject::Create("Clock", &runner);
    clock.Add<UIRect>().size = Vec2(6.0f);
    clock.Add<Canvas>().isInWorld = true;
    clock.Add<Image>().color = {1.0f, 0.0f, 0.0f};
    EXPECT_EQ(Seen(Vec3(0.0f)), 'r');
    runner.SetPosition({10.0f, 0.0f, 0.0f}); // smoothed: not visible before the next frame
    EXPECT_EQ(SeenNow(Vec3(0.0f)), 'r');
    EXPECT_EQ(Seen({10.0f, 0.0f, 0.0f}), 'r');
}

TEST_F(PainterTest, TheIlluminationColourCoversTheObjectsOwnColour)
{
    for (Color own : {Color(), Color{1.0f, 0.0f, 0.0f}}) {
        MeshRenderer& cube = Cube(Vec3(0.0f), own);
        cube.SetColor("_IllumColor", {0.2f, 0.7f, 0.3f});
        EXPECT_EQ(Seen(Vec3(0.0f)), 'g');
        cube.SetColor("_IllumColor", {0.2f, 0.7f, 0.3f, 0.0f}); // faded out
        EXPECT_EQ(Seen(Vec3(0.0f)), 'r');
        cube.gameObject().DestroyNow();
    }
}

TEST_F(PainterTest, AClosedLineIsEquallyWideOnAllSides)
{
    auto& line = GameObject::Create("Frame").Add<LineRenderer>();
    line.points = {{-8.0f, -3.0f, 0.0f}, {-8.0f, 3.0f, 0.0f}, {8.0f, 3.0f, 0.0f}, {8.0f, -3.0f, 0.0f}};
    line.isClosed = true;
    line.startWidth = line.endWidth = 2.0f;
    line.startColour = line.endColour = {1.0f, 0.0f, 0.0f};
    for (Vec3 side : {Vec3(0.0f, 3.0f, 0.0f), Vec3(8.0f, 0.0f, 0.0f)})
        for (float way : {-1.0f, 1.0f}) {
            const Vec3 middle = side * way, out = Normalized(middle);
            EXPECT_EQ(Seen(middle - out * 0.7f), 'r') << middle.x << "," << middle.y;
            EXPECT_EQ(Seen(middle - out * 1.3f), 'b') << middle.x << "," << middle.y;
        }
}

// Returns how often the atlas allocates textures while `act` runs. The allocations have no effect.
template <class Do>
int AtlasGrowth(Do&& act)
{
    static int times = 0;
    times = 0;
    const auto grow = std::exchange(epoxy_glTexStorage3D,
                                    [](GLenum, GLsizei, GLenum, GLsizei, GLsizei, GLsizei) { ++times; });
    act();
    epoxy_glTexStorage3D = grow;
    return times;
}

// Returns how many pictures are uploaded to the atlas while `act` runs.
template <class Do>
int PicturesAdded(Do&& act)
{
    static int added = 0;
    added = 0;
    static const auto add = epoxy_glTexSubImage3D;
    epoxy_glTexSubImage3D = [](GLenum target, GLint level, GLint x, GLint y, GLint layer, GLsizei width,
                               GLsizei height, GLsizei layers, GLenum format, GLenum type,
                               const void* pixels) {
        added += level == 0;
        add(target, level, x, y, layer, width, height, layers, format, type, pixels);
    };
    act();
    epoxy_glTexSubImage3D = add;
    return added;
}

// Shows a new square picture in a single colour. `channel` is 0 for red, 1 for green and 2 for blue.
SpriteRenderer& Show(const std::string& name, int side, size_t channel, Vec3 at)
{
    Picture plain(side, side);
    for (size_t i = 0; i < plain.rgba.size(); i += 4)
        plain.rgba[i + channel] = plain.rgba[i + 3] = 255;
    Library::Add("sprite", name, Value::Record({{"png", ToBase64(plain.ToPng())}}));
    SpriteRenderer& sprite = GameObject::Create(name).Add<SpriteRenderer>();
    sprite.sprite = name;
    sprite.size = {2.0f, 2.0f};
    sprite.gameObject().SetPosition(at);
    return sprite;
}

TEST_F(PainterTest, PicturesStayVisibleWhenTheAtlasGrows)
{
    Show("First", 8, 0, {-4.0f, 2.0f, 0.0f});
    EXPECT_EQ(Seen({-4.0f, 2.0f, 0.0f}), 'r');
    for (int i = 0; i < 8; ++i) // each fills a layer of the atlas
        Show(fmt::format("Large {}", i), Atlas::Largest, 1, {4.0f, 2.0f, 0.0f});
    EXPECT_EQ(Seen({4.0f, 2.0f, 0.0f}), 'g');
    EXPECT_EQ(painter->LastFrame().decoded, 8);
    EXPECT_EQ(Seen({-4.0f, 2.0f, 0.0f}), 'r');

    // Pictures that share a layer never overlap, whatever their sizes.
    const auto place = [](int i) { return Vec3(float(i % 6) * 2.0f - 5.0f, float(i / 6) * -2.0f, 0.0f); };
    for (int i = 0; i < 18; ++i)
        Show(fmt::format("Some {}", i), 60 + i * 170 % 410, size_t(i % 2), place(i));
    for (int i = 0; i < 18; ++i)
        EXPECT_EQ(Seen(place(i)), "rg"[i % 2]) << i;
}

// Plain colours and sprites without a picture use a white area of the atlas.
TEST_F(PainterTest, PlainColoursStayWhenTheAtlasGrows)
{
    const Vec3 left(-4.0f, 2.0f, 0.0f), right(4.0f, 2.0f, 0.0f);
    LineRenderer& plain = GameObject::Create("Plain").Add<LineRenderer>();
    plain.points = {left - Vec3(1.0f, 0.0f, 0.0f), left + Vec3(1.0f, 0.0f, 0.0f)};
    plain.startWidth = plain.endWidth = 2.0f;
    plain.startColour = plain.endColour = {1.0f, 0.9f, 0.9f};
    std::vector<SpriteRenderer*> large;
    for (int i = 0; i < 8; ++i) { // each fills a layer of the atlas
        large.push_back(&Show(fmt::format("Large {}", i), Atlas::Largest, 1, right));
        large.back()->isVisible = false;
    }
    // The fault that this test is for depends on the order of a hash table, and so on this number.
    for (int i = 0; i < 23; ++i)
        world.Get<RenderWorld>().toPreload.sprites.push_back(fmt::format("Missing {}", i));
    for (int i = 0; i < 30; ++i)
        painter->Draw();
    for (SpriteRenderer* picture : large)
        picture->isVisible = true;
    EXPECT_EQ(Seen(right), 'g');
    EXPECT_EQ(Seen(left), 'r');
}

TEST_F(PainterTest, UnusedPicturesInTheAtlasAreReplaced)
{
    const Vec3 left(-4.0f, 2.0f, 0.0f), right(4.0f, 2.0f, 0.0f);
    std::vector<SpriteRenderer*> before;
    for (int i = 0; i < 4; ++i) // each fills a layer of the atlas
        before.push_back(&Show(fmt::format("Before {}", i), Atlas::Largest, 0, left));
    EXPECT_EQ(Seen(left), 'r');
    for (SpriteRenderer* sprite : before)
        sprite->isVisible = false;
    for (int i = 0; i < 130; ++i)
        painter->Draw();

    const int growth = AtlasGrowth([&] {
        for (int i = 0; i < 4; ++i)
            Show(fmt::format("After {}", i), Atlas::Largest, 1, right);
        EXPECT_EQ(Seen(right), 'g');
    });
    EXPECT_EQ(growth, 0);

    before.front()->isVisible = true; // must be decoded again
    EXPECT_EQ(Seen(left), 'r');
    EXPECT_EQ(Seen(right), 'g');
}

TEST_F(PainterTest, PicturesAppearAndDisappearWithTheirContent)
{
    const Vec3 left(-4.0f, 2.0f, 0.0f), right(4.0f, 2.0f, 0.0f);
    Show("Early", 8, 1, left);
    Library::Remove("sprite", "Early");
    EXPECT_EQ(Seen(left), 'b');
    Show("Early", 8, 1, left).isVisible = false;
    EXPECT_EQ(Seen(left), 'g');

    // A picture that another thread is still decoding disappears, too.
    SpriteRenderer& late = Show("Late", 8, 1, right);
    late.isVisible = false;
    world.Get<RenderWorld>().toPreload.sprites = {"Late"};
    painter->Draw();
    Library::Remove("sprite", "Late");
    late.isVisible = true;
    EXPECT_EQ(Seen(right), 'b');

    Library::Remove("sprite", "Early");
    for (int i = 0; i < 5; ++i) // more than fit into the atlas
        Show(fmt::format("Large {}", i), Atlas::Largest, 1, right);
    EXPECT_EQ(Seen(right), 'g');
}

TEST_F(PainterTest, PicturesThatWereUnusedForLongestMakeRoomForOthers)
{
    const Vec3 left(-4.0f, 2.0f, 0.0f);
    std::vector<SpriteRenderer*> pictures;
    for (int i = 0; i < 5; ++i) { // the atlas has room for four
        pictures.push_back(&Show(fmt::format("Picture {}", i), Atlas::Largest, 1, left));
        pictures.back()->isVisible = false;
    }
    const auto show = [&](size_t picture) {
        pictures[picture]->isVisible = true;
        EXPECT_EQ(Seen(left), 'g');
        pictures[picture]->isVisible = false;
        Seen(left);
    };
    for (const size_t picture : {0, 1, 2, 3, 0})
        show(picture);
    // Picture 1 is needed soon and still there, so that picture 2 must make room.
    world.Get<RenderWorld>().toPreload.sprites = {"Picture 4", "Picture 1"};
    while (!world.Get<RenderWorld>().toPreload.sprites.empty())
        painter->Draw();
    EXPECT_EQ(PicturesAdded([&] {
                  for (const size_t picture : {4, 0, 1, 3})
                      show(picture);
              }),
              0);
    EXPECT_EQ(PicturesAdded([&] { show(2); }), 1);
}

// A player who goes quickly from menu to menu, at different frame rates. Each menu has two pictures, and each
// picture fills a layer of the atlas.
struct QuickMenuChanges : PainterTest {
    void MakeMenus(size_t count)
    {
        for (menus.clear(); menus.size() < count;)
            for (SpriteRenderer*& picture : menus.emplace_back()) {
                picture =
                    &Show(fmt::format("Picture {}", ++pictures), Atlas::Largest, 1, {-4.0f, 2.0f, 0.0f});
                picture->isVisible = false;
            }
    }
    void ShowMenu(size_t menu, double seconds, int framesEachSecond)
    {
        for (SpriteRenderer* picture : menus[menu])
            picture->isVisible = true;
        for (double t = 0.0; t < seconds; t += 1.0 / framesEachSecond) {
            world.Frame(1.0 / framesEachSecond);
            painter->Draw();
        }
        for (SpriteRenderer* picture : menus[menu])
            picture->isVisible = false;
    }

    std::vector<std::array<SpriteRenderer*, 2>> menus;
    int pictures = 0;
};

TEST_F(QuickMenuChanges, DontMakeTheAtlasGrow)
{
    for (const int speed : {60, 30, 20}) {
        MakeMenus(5);
        ShowMenu(0, 1.0, speed);
        const int growth = AtlasGrowth([&] {
            for (size_t menu = 1; menu < menus.size(); ++menu)
                ShowMenu(menu, 0.35, speed);
        });
        EXPECT_EQ(growth, 0) << speed;
    }
}

TEST_F(PainterTest, LettersLookTheSameAfterManyOthersWereShown)
{
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    GameObject& object = GameObject::Create("Text", &canvas);
    object.Add<UIRect>().size = {2000.0f, 2000.0f};
    object.SetAngle(20.0f);
    Text& text = object.Add<Text>();
    text.fontSize = 1000.0f;
    text.color = {1.0f, 1.0f, 0.0f};
    const auto show = [&](char letter) {
        text.text = std::string(1, letter);
        world.Run(1.0 / 60.0);
        painter->Draw();
        return device->Read();
    };
    const auto difference = [](const Picture& a, const Picture& b) {
        int most = 0;
        for (size_t i = 0; i < a.rgba.size(); ++i)
            most = std::max(most, std::abs(int(a.rgba[i]) - int(b.rgba[i])));
        return most;
    };
    const Picture nothing = show(' '), before = show('/');
    for (const char* font : {"Title", "Body"}) { // more than fit into the atlas's layer for letters
        text.font = font;
        for (char letter = '!'; letter <= '~'; ++letter)
            EXPECT_GT(difference(show(letter), nothing), 200) << letter;
    }
    EXPECT_LT(difference(show('/'), before), 40);
}

// Adverts are drawn in a world of their own, in front of the game's.
TEST_F(PainterTest, ASecondWorldSharesTheShadersAndTheAtlasOfTheFirst)
{
    for (int i = 0; i < int(Program::Count); ++i) // each frame links one more program
        Seen(Vec3(0.0f));
    static int linked = 0;
    linked = 0;
    const auto link = std::exchange(epoxy_glLinkProgram, [](GLuint) { ++linked; });
    const int growth = AtlasGrowth([&] {
        World front;
        front.Get<Screen>().Resize({320.0f, 180.0f});
        GameObject& canvas = GameObject::Create("Canvas");
        canvas.Add<Canvas>();
        canvas.Add<UIRect>().size = {4000.0f, 4000.0f};
        canvas.Add<Image>().color = {0.0f, 1.0f, 0.0f};
        Painter another(front, *painter);
        front.Frame(1.0 / 60.0);
        another.Draw();
        const Picture picture = device->Read();
        EXPECT_EQ(picture.At(160, 90)[1], 255);
    });
    EXPECT_EQ(growth, 0);
    EXPECT_EQ(linked, 0);
    epoxy_glLinkProgram = link;
    EXPECT_EQ(Seen(Vec3(0.0f)), 'b');
}

TEST_F(PainterTest, NearerThingsCoverOthers)
{
    Cube({0.0f, 0.0f, 5.0f}, {1.0f, 0.0f, 0.0f});
    Cube({0.0f, 0.0f, -5.0f}, {0.0f, 1.0f, 0.0f});
    EXPECT_EQ(Seen({0.0f, 0.0f, -5.0f}), 'g');
}

// Menus show the same fighters as a match, so they need the same outline.
TEST_F(PainterTest, AFigureOnACanvasHasAnOutline)
{
    Library::Add("material", "Inked", *Value::FromJson(R"({"outline": 0.2})"));
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    GameObject& object = GameObject::Create("Figure", &canvas);
    object.SetLocalPosition({0.0f, 0.0f, -100.0f});
    object.SetLocalScale(Vec3(240.0f)); // 20 pixels wide
    MeshRenderer& figure = object.Add<MeshRenderer>();
    figure.mesh = "unheard of"; // unknown meshes are drawn as cubes
    figure.material = "Inked";
    figure.SetColor("_Color", {1.0f, 0.0f, 0.0f});
    world.Run(1.0 / 60.0);
    painter->Draw();
    const Picture picture = device->Read();
    auto brightest = [&](int x) {
        const uint8_t* pixel = picture.At(x, 90);
        return std::max({pixel[0], pixel[1], pixel[2]});
    };
    EXPECT_GT(brightest(160 + 7), 150);  // the figure
    EXPECT_LT(brightest(160 + 13), 100); // its outline
    EXPECT_GT(brightest(160 + 24), 150); // the background
}

TEST_F(PainterTest, FiguresOfTheTopMenuCoverThoseOfMenusBelow)
{
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    for (auto [depth, colour] :
         {std::pair(-300.0f, Color(0.0f, 1.0f, 0.0f)), std::pair(300.0f, Color(1.0f, 0.0f, 0.0f))}) {
        GameObject& menu = GameObject::Create("Menu", &canvas);
        menu.Add<UIRect>();
        menu.Add<CanvasGroup>();
        MeshRenderer& figure = Cube(Vec3(0.0f), colour);
        figure.gameObject().SetParent(&menu);
        figure.gameObject().SetLocalPosition({0.0f, 0.0f, depth});
        figure.gameObject().SetLocalScale(Vec3(240.0f));
    }
    EXPECT_EQ(Seen({0.0f, 0.0f, 0.0f}), 'r');
}

TEST_F(PainterTest, AMissingPictureIsLoggedAndDrawnAsAPlainColour)
{
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    GameObject& object = GameObject::Create("Image", &canvas);
    object.Add<UIRect>().size = {4000.0f, 4000.0f};
    Image& image = object.Add<Image>();
    image.sprite = "nowhere";
    image.color = {1.0f, 0.0f, 0.0f};
    EXPECT_EQ(Seen({0.0f, 0.0f, 0.0f}), 'r');
    EXPECT_TRUE(log.Contains("nowhere"));
}

TEST_F(PainterTest, APartlyFilledImageIsDrawnUpToItsFillAmount)
{
    Show("Plate", 8, 0, {0.0f, 20.0f, 0.0f});
    Value plate = *Library::Find("sprite", "Plate");
    plate.Set("border", 40.0);
    plate.Set("borderShare", 0.25);
    Library::Add("sprite", "Framed", plate);
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    GameObject& object = GameObject::Create("Image", &canvas);
    object.Add<UIRect>().size = {1000.0f, 400.0f};
    Image& image = object.Add<Image>();
    image.sprite = "Framed";
    image.fill = Fill::Right;
    image.fillAmount = 0.6f;
    for (bool isSliced : {false, true}) {
        image.isSliced = isSliced;
        EXPECT_EQ(Seen({0.0f, 0.0f, 0.0f}), 'r');
        EXPECT_EQ(Seen({5.0f, 0.0f, 0.0f}), 'b') << isSliced;
    }
}

// The clocks over fighters aren't antialiased at every quality level.
TEST_F(PainterTest, TheSidesOfAClockAreSmooth)
{
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    GameObject& object = GameObject::Create("Clock", &canvas);
    object.Add<UIRect>().size = {600.0f, 600.0f}; // 100 pixels
    Image& clock = object.Add<Image>();
    clock.color = {1.0f, 0.0f, 0.0f};
    for (Fill way : {Fill::Clockwise, Fill::Anticlockwise})
        for (float amount : {0.1f, 0.3f, 0.6f, 0.95f}) {
            clock.fill = way;
            clock.fillAmount = amount;
            world.Run(1.0 / 60.0);
            painter->Draw();
            const Picture picture = device->Read();
            int red = 0, mixed = 0;
            for (int y = 41; y < 139; ++y)
                for (int x = 111; x < 209; ++x) {
                    const int share = picture.At(x, y)[0];
                    red += share;
                    mixed += share > 20 && share < 235;
                }
            EXPECT_NEAR(float(red) / 255.0f / (98.0f * 98.0f), amount, 0.02f) << int(way);
            EXPECT_GT(mixed, 30) << int(way) << " " << amount;
        }
}

TEST_F(PainterTest, TheScreenFilterChangesTheMatchButNotMenus)
{
    painter.reset();
    painter = std::make_unique<Painter>(world, true);
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    GameObject& menu = GameObject::Create("Menu", &canvas);
    menu.Add<UIRect>().size = {400.0f, 400.0f};
    menu.Add<Image>().color = {0.0f, 0.0f, 1.0f};
    const Vec3 beside{10.0f, 0.0f, 0.0f};
    std::string& filter = world.Get<RenderWorld>().filter;
    EXPECT_EQ(Seen(beside), 'b');
    filter = "seen = seen.bgr;";
    EXPECT_EQ(Seen(beside), 'r');
    Picture match;
    world.Get<RenderWorld>().Capture(true, {32.0f, 18.0f}, [&](Picture picture) { match = picture; });
    EXPECT_EQ(Seen(Vec3(0.0f)), 'b');
    while (match.rgba.empty())
        painter->Draw();
    EXPECT_GT(match.At(16, 9)[0], match.At(16, 9)[2]); // filtered, without the menu
    filter = "no shader";
    EXPECT_EQ(Seen(beside), 'b');
}

// Graphics cards can't copy antialiased pictures to every kind of window.
TEST_F(PainterTest, DrawsOnScreensOfEachColourFormat)
{
    painter.reset();
    painter = std::make_unique<Painter>(world, true);
    Cube({0.0f, 0.0f, 0.0f}, {1.0f, 0.0f, 0.0f});
    std::string& filter = world.Get<RenderWorld>().filter;
    // All have the same size, so that only the format changes.
    for (int colours : {GL_RGBA8, GL_RGB10_A2, GL_RGB8, GL_RGB565}) {
        GLuint frame = 0, buffers[2] = {};
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glGenRenderbuffers(2, buffers);
        for (auto [buffer, format, place] :
             {std::tuple(buffers[0], colours, GL_COLOR_ATTACHMENT0),
              std::tuple(buffers[1], GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT)}) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorage(GL_RENDERBUFFER, GLenum(format), 320, 180);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GLenum(place), GL_RENDERBUFFER, buffer);
        }
        filter.clear();
        EXPECT_EQ(Seen({0.0f, 0.0f, 0.0f}), 'r');
        EXPECT_EQ(Seen({10.0f, 0.0f, 0.0f}), 'b');
        filter = "seen = seen.bgr;";
        EXPECT_EQ(Seen({0.0f, 0.0f, 0.0f}), 'b');
    }
}

TEST_F(PainterTest, TheScreenCanBeCapturedAsAPicture)
{
    Cube({0.0f, 0.0f, 0.0f}, {1.0f, 0.0f, 0.0f});
    Picture got;
    EXPECT_TRUE(world.Get<RenderWorld>().Capture(true, {32.0f, 18.0f},
                                                 [&](Picture picture) { got = std::move(picture); }));
    Seen({0.0f, 0.0f, 0.0f});
    Seen({0.0f, 0.0f, 0.0f});
    ASSERT_EQ(got.width, 32);
    EXPECT_GT(got.At(16, 9)[0], got.At(16, 9)[2]);
    EXPECT_GT(got.At(1, 1)[2], got.At(1, 1)[0]);
}

TEST_F(PainterTest, AMenuCanShowACapturedPictureOfTheMatch)
{
    MeshRenderer& cube = Cube({0.0f, 0.0f, 0.0f}, {1.0f, 0.0f, 0.0f});
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    GameObject& menu = GameObject::Create("Menu", &canvas);
    menu.Add<UIRect>().size = canvas.Get<Canvas>()->Size();
    LivePicture& moment = menu.Add<LivePicture>();
    moment.picture = world.Get<RenderWorld>().CaptureToShow(true, {32.0f, 18.0f});
    camera->gameObject().SetActive(false); // as if it were created a frame later
    painter->Draw();
    camera->gameObject().SetActive(true);
    Seen({0.0f, 0.0f, 0.0f});
    cube.gameObject().SetActive(false);
    EXPECT_EQ(Seen({0.0f, 0.0f, 0.0f}), 'r');
    EXPECT_EQ(Seen({15.0f, 0.0f, 0.0f}), 'b');
    moment.picture = nullptr;
    EXPECT_EQ(Seen({0.0f, 0.0f, 0.0f}), 'b');
}

TEST(Picture, SurvivesEncodingAsPng)
{
    Picture picture(5, 3);
    for (size_t i = 0; i < picture.rgba.size(); ++i)
        picture.rgba[i] = uint8_t(i * 37);
    std::string png = picture.ToPng();
    std::optional<Picture> back = Picture::FromPng(FromBase64(ToBase64(png)));
    ASSERT_TRUE(back);
    EXPECT_EQ(back->rgba, picture.rgba);
    for (size_t length = 0; length < png.size(); length += 7)
        Picture::FromPng(std::string_view(png).substr(0, length)); // truncated files must not crash
    EXPECT_FALSE(Picture::FromPng(png.substr(0, 50)));
}
