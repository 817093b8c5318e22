// Draws the game's content, such as shapes, effects, characters, levels and menus, into pictures for review:
// `gallery --out DIR [--only NAME]`. A wrong name lists the known ones.
#include "core/Layers.h"
#include "engine/animation/Animator.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Library.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/data/Options.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Camera.h"
#include "engine/render/Effect.h"
#include "engine/render/Painter.h"
#include "engine/render/Particles.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "fighters/Hat.h"
#include "services/adverts/Advert.h"
#include "tools/art/SvgDrawer.h"
#include "tools/gallery/DiscPictures.h"
#include "tools/gallery/FighterPoses.h"
#include "tools/gallery/LobbyPictures.h"
#include "tools/gallery/MenuPictures.h"
#include "tools/gallery/Portraits.h"
#include "tools/gallery/ScorePictures.h"

#include <cstdio>

namespace {

struct Options {
    std::string out;    // folder for the pictures
    std::string only;   // draws only this part; empty: everything but the portraits, which are content
    std::string screen; // draws menus only for this shape of screen
    std::string name;   // draws only the portraits whose name begins with it

    FIELDS(Options, out, only, screen, name)
};

struct Gallery {
    World world;
    std::unique_ptr<Device> device;
    std::unique_ptr<Painter> painter;
    std::filesystem::path folder;
    std::string_view wantedPortraits;
    GameObject* stage = nullptr;
    GameObject* ground = nullptr;
    Camera* camera = nullptr;
    Canvas* canvas = nullptr;

    bool Open()
    {
        DeviceOptions options;
        options.hasWindow = false;
        device = Device::Open(world, options);
        if (!device)
            return false;
        painter = std::make_unique<Painter>(world, true);
        return true;
    }

    void Begin(float zoom, Color floor, Vec3 from = {0.0f, -0.4f, -0.7f})
    {
        stage = &GameObject::Create("Stage");
        GameObject& eye = GameObject::Create("Camera", stage);
        camera = &eye.Add<Camera>();
        camera->background = floor;
        eye.SetPosition(from * zoom);
        camera->LookAt(Vec3(0.0f));
        GameObject& paper = GameObject::Create("Canvas", stage);
        canvas = &paper.Add<Canvas>();
        paper.Add<UIRect>();
        ground = &Body("", "Floor", {0.0f, 0.0f, 0.0f});
        MeshData& data = ground->Get<MeshRenderer>()->Edit();
        data.positions = {{-80, -80, 0}, {80, -80, 0}, {80, 80, 0}, {-80, 80, 0}};
        data.triangles = {0, 1, 2, 0, 2, 3};
        ground->Get<MeshRenderer>()->SetColor("_Color", floor);
    }

    GameObject& Body(std::string_view mesh, std::string_view material, Vec3 at)
    {
        GameObject& object = GameObject::Create(mesh, stage);
        object.SetPosition(at);
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.mesh = mesh;
        renderer.material = material;
        return object;
    }

    Text& Write(std::string_view words, Vec2 at, float size, std::string_view font = "Body")
    {
        GameObject& object = GameObject::Create("Text", &canvas->gameObject());
        UIRect& rect = object.Add<UIRect>();
        rect.position = at;
        rect.size = {900.0f, size * 1.4f};
        Text& text = object.Add<Text>();
        text.text = words;
        text.font = font;
        text.fontSize = size;
        text.color = {0.2f, 0.13f, 0.24f};
        text.wraps = false;
        return text;
    }

    void Label(Vec3 place, std::string_view words) { Write(words, canvas->WorldToCanvas(place), 22.0f); }

    void Save(std::string_view name, double seconds = 0.1)
    {
        world.Run(seconds);
        painter->Draw();
        device->Read().Save((folder / (std::string(name) + ".png")).string());
        std::printf("%s.png  %d calls, %d triangles\n", std::string(name).c_str(), painter->LastFrame().calls,
                    painter->LastFrame().triangles);
        stage->DestroyNow();
    }
};

void ShowShapes(Gallery& gallery)
{
    std::vector<std::string> names = Library::Names("shape");
    constexpr size_t Across = 8, Down = 4;
    for (size_t page = 0; page * Across * Down < names.size(); ++page) {
        // The camera is lower than in a match, to show more of the shapes.
        gallery.Begin(118.0f, {0.80f, 0.86f, 0.78f}, {0.0f, -0.62f, -0.5f});
        for (size_t i = page * Across * Down; i < std::min(names.size(), (page + 1) * Across * Down); ++i) {
            size_t k = i % (Across * Down);
            Vec3 at(-15.4f + float(k % Across) * 4.4f, 8.6f - float(k / Across) * 6.8f, 0.0f);
            const Shape& shape = *Shape::Named(names[i]);
            Vec3 size = shape.high - shape.low;
            float scale = 3.0f / std::max({size.x, size.y, size.z, 0.1f});
            GameObject& body = gallery.Body(names[i], "Fighter", at);
            body.SetLocalScale(Vec3(scale));
            body.SetAngle(180.0f); // faces the camera
            size_t triangles = (shape.coarse ? *shape.coarse : shape).triangles.size() / 3;
            gallery.Label(at - Vec3(0.0f, 2.5f, 0.0f),
                          fmt::format("{} <size=16>{}</size>", names[i], triangles));
        }
        gallery.Save(fmt::format("shapes-{}", page + 1));
    }
}

void ShowMaterials(Gallery& gallery)
{
    std::vector<std::string> names = Library::Names("material");
    std::erase_if(names, [](const std::string& name) {
        const Material& material = Material::Named(name);
        bool fillsScreen = material.shading == Shading::Wipe || material.shading == Shading::WipeInverse;
        return fillsScreen || !material.picture.empty(); // a picture can't be shown on a ball
    });
    constexpr size_t Across = 8, Down = 4;
    for (size_t page = 0; page * Across * Down < names.size(); ++page) {
        gallery.Begin(110.0f, {0.86f, 0.80f, 0.72f});
        for (size_t i = page * Across * Down; i < std::min(names.size(), (page + 1) * Across * Down); ++i) {
            size_t k = i % (Across * Down);
            Vec3 at(-13.3f + float(k % Across) * 3.8f, 7.6f - float(k / Across) * 5.0f, 0.0f);
            GameObject& ball = gallery.Body("Ball", names[i], at);
            ball.SetLocalScale(Vec3(2.4f));
            gallery.Label(at - Vec3(0.0f, 2.2f, 0.0f), names[i]);
        }
        gallery.Save(fmt::format("materials-{}", page + 1));
    }
}

void ShowText(Gallery& gallery)
{
    gallery.Begin(110.0f, {0.98f, 0.95f, 0.88f});
    auto line = [&](float y, std::string_view words, float size, std::string_view font) -> Text& {
        Text& text = gallery.Write(words, {0.0f, y}, size, font);
        text.Rect().size = {1700.0f, size * 1.4f};
        return text;
    };
    Text& title = line(400.0f, "飞盘大乱斗 Quillatrove", 110.0f, "Title");
    title.color = {1.0f, 0.93f, 0.55f};
    title.outline = 7.0f;
    title.shadow = {0.0f, -8.0f};
    Text& round = line(250.0f, "第 3 回合！ Round 3", 72.0f, "Title");
    round.color = {1.0f, 1.0f, 1.0f};
    round.outline = 5.0f;
    round.outlineColor = {0.85f, 0.30f, 0.32f};
    line(150.0f,
         "厨房里的战斗开始了 <color=#d04848>红队</color> 对 <color=#3f78d0>蓝队</color> <size=60>大</size>小 "
         "<b>bold</b>",
         40.0f, "Body");
    float y = 80.0f;
    for (float size : {32.0f, 27.0f, 24.0f, 21.0f}) {
        line(y, fmt::format("{} · 接住对手的飞盘，再把它扔回去。 Catch a disc and throw it back.", int(size)),
             size, "Body");
        y -= size * 1.6f;
    }
    Text& wrapped = gallery.Write("Long lines wrap between words, 中文可以在任何地方换行，但标点不会在行首。",
                                  {-500.0f, -250.0f}, 30.0f);
    wrapped.wraps = true;
    wrapped.Rect().size = {520.0f, 200.0f};
    float x = 0.0f;
    for (Fill fill : {Fill::None, Fill::Right, Fill::Up, Fill::Clockwise, Fill::Anticlockwise}) {
        GameObject& object = GameObject::Create("Image", &gallery.canvas->gameObject());
        UIRect& rect = object.Add<UIRect>();
        rect.position = {x, -260.0f};
        rect.size = {130.0f, 130.0f};
        Image& image = object.Add<Image>();
        image.sprite = "star";
        image.fill = fill;
        image.fillAmount = 0.7f;
        image.color = {0.95f, 0.6f, 0.2f};
        x += 150.0f;
    }
    for (auto [sprite, place, size, colour] :
         {std::tuple("panel", Vec2(-620.0f, -450.0f), Vec2(420.0f, 110.0f), Color()),
          std::tuple("button", Vec2(-150.0f, -450.0f), Vec2(360.0f, 110.0f), Color{0.45f, 0.82f, 0.45f}),
          std::tuple("button", Vec2(250.0f, -450.0f), Vec2(260.0f, 90.0f), Color{1.0f, 0.62f, 0.38f})}) {
        GameObject& object = GameObject::Create("Image", &gallery.canvas->gameObject());
        UIRect& rect = object.Add<UIRect>();
        rect.position = place;
        rect.size = size;
        Image& image = object.Add<Image>();
        image.sprite = sprite;
        image.isSliced = true;
        image.color = colour;
    }
    Text& label = gallery.Write("开始 Start", {-150.0f, -445.0f}, 46.0f, "Title");
    label.color = Color();
    label.outline = 4.0f;
    label.outlineColor = {0.16f, 0.42f, 0.24f};
    gallery.Save("text");
}

void ShowEffects(Gallery& gallery)
{
    std::vector<std::string> names = Library::Names("effect");
    constexpr size_t Across = 8, Down = 4;
    for (size_t page = 0; page * Across * Down < names.size(); ++page) {
        gallery.Begin(150.0f, {0.78f, 0.66f, 0.55f});
        for (size_t i = page * Across * Down; i < std::min(names.size(), (page + 1) * Across * Down); ++i) {
            size_t k = i % (Across * Down);
            Vec3 at(-17.5f + float(k % Across) * 5.0f, 9.5f - float(k / Across) * 7.0f, -0.2f);
            gallery.Label(at - Vec3(0.0f, 2.9f, 0.0f), names[i]);
            const Effect& recipe = Effect::Named(names[i]);
            // Effects of menus have larger sizes, since the canvas has smaller units.
            const bool isOfMenus = recipe.size.high > 20.0f;
            GameObject& object =
                GameObject::Create(names[i], isOfMenus ? &gallery.canvas->gameObject() : gallery.stage);
            const Vec3 place = isOfMenus ? Vec3(gallery.canvas->WorldToCanvas(at), 0.0f) : at;
            object.SetLocalPosition(place);
            Particles& effect = object.Add<Particles>();
            effect.recipe = names[i];
            // Shows each effect when there is most to see: bursts shortly after their start, others after
            // running for a while.
            effect.Play();
            if (recipe.burst.high > 0.0f) {
                effect.Simulate(recipe.delay + recipe.lifetime.low * 0.4f);
                continue;
            }
            for (int step = 0; step < 24; ++step) {
                float turn = float(step) * 0.35f;
                object.SetLocalPosition(place + Vec3(std::cos(turn), std::sin(turn), 0.0f) *
                                                    (isOfMenus ? 50.0f : 1.5f));
                if (recipe.rate == 0.0f && recipe.perUnit == 0.0f)
                    effect.EmitAt(object.Position());
                effect.Simulate(recipe.lifetime.high / 24.0f, true, false);
            }
        }
        gallery.Save(fmt::format("effects-{}", page + 1), 0.02);
    }
}

std::vector<const Template*> TemplatesWith(std::string_view component)
{
    std::vector<const Template*> found;
    for (const std::string& name : Template::AllNames()) {
        const Template* candidate = Template::Find(name);
        for (const Value& entry : candidate->Content()["components"].Items())
            if (entry["type"].AsText() == component)
                found.push_back(candidate);
    }
    return found;
}

// Returns the templates of all characters. Their components have different classes, but all have a character
// type.
std::vector<const Template*> Characters()
{
    std::vector<const Template*> found;
    for (const std::string& name : Template::AllNames()) {
        const Template* candidate = Template::Find(name);
        for (const Value& entry : candidate->Content()["components"].Items())
            if (!entry["fields"]["characterType"].AsText().empty())
                found.push_back(candidate);
    }
    return found;
}

void ShowCharacters(Gallery& gallery)
{
    std::vector<const Template*> characters = Characters();
    constexpr size_t Across = 7, Down = 3;
    for (size_t page = 0; page * Across * Down < characters.size(); ++page) {
        gallery.Begin(84.0f, {0.78f, 0.85f, 0.90f});
        for (size_t i = page * Across * Down; i < std::min(characters.size(), (page + 1) * Across * Down);
             ++i) {
            size_t k = i % (Across * Down);
            Vec3 at(-12.3f + float(k % Across) * 4.1f, 5.2f - float(k / Across) * 6.2f, 0.0f);
            GameObject& character = ShowFigure(*characters[i], gallery.stage);
            character.SetPosition(at - Vec3(0.0f, 0.0f, 0.25f));
            // Leaning like fighters in a match, and facing the camera.
            character.SetRotation(FromEuler({25.0f, 0.0f, 0.0f}) * TurnZ(90.0f));
            gallery.Label(at - Vec3(0.0f, 2.0f, 0.0f), characters[i]->Name());
        }
        gallery.Save(fmt::format("characters-{}", page + 1), 0.4);
    }
}

void ShowHats(Gallery& gallery)
{
    std::vector<const Template*> characters = Characters();
    std::vector<std::string> hats = Library::Names("hat");
    constexpr size_t Across = 9;
    gallery.Begin(108.0f, {0.78f, 0.85f, 0.90f});
    for (size_t i = 0; i < hats.size() && !characters.empty(); ++i) {
        Vec3 at(-16.4f + float(i % Across) * 4.1f, 8.2f - float(i / Across) * 6.0f, 0.0f);
        GameObject& wearer = ShowFigure(*characters[i % characters.size()], gallery.stage);
        const Hat hat = Hat::Named(hats[i]);
        if (hat.hideHair)
            for (const char* hair : {"Rig/Hip/Whole/Hair", "Rig/Hip/Whole/Candle"})
                if (GameObject* strands = wearer.Find(hair))
                    strands->SetActive(false);
        PutOn(hat, wearer);
        wearer.SetPosition(at - Vec3(0.0f, 0.0f, 0.25f));
        wearer.SetRotation(FromEuler({25.0f, 0.0f, 0.0f}) * TurnZ(90.0f));
        gallery.Label(at - Vec3(0.0f, 1.9f, 0.0f), hats[i]);
    }
    gallery.Save("hats", 0.4);
}

// Shows each level as a whole, from the angle of the match camera.
void ShowLevels(Gallery& gallery)
{
    for (const Template* level : TemplatesWith("Level")) {
        gallery.Begin(130.0f, {0.55f, 0.78f, 0.86f});
        gallery.ground->DestroyNow();
        gallery.camera->fieldOfView = 16.0f;
        GameObject& object = level->MakeInPlace(gallery.stage);
        auto parts = object.GetAllInChildren<Collider>();
        if (std::none_of(parts.begin(), parts.end(),
                         [](Collider* part) { return part->gameObject().GetLayer() == Layers::Floor; })) {
            gallery.stage->DestroyNow(); // a template on which levels are based
            continue;
        }
        if (const auto* box = object.Get<BoxCollider>()) {
            Vec2 size = box->Bounds().Size() + 6.0f;
            float zoom = std::max(size.x / gallery.camera->Aspect(), size.y) * 0.5f / 0.1405f;
            gallery.camera->SetPosition(Vec3(0.0f, -0.4f, -0.7f) * zoom);
            gallery.camera->LookAt(Vec3(0.0f));
        }
        // Walls and floors have built their shapes by now. Gameplay components must not run.
        for (Component* part : object.GetAllInChildren<Component>())
            if (!As<Renderer>(part))
                part->SetEnabled(false);
        gallery.Save("level-" + level->Name(), 0.3);
    }
}

void ShowFighters(Gallery& gallery)
{
    gallery.Begin(172.0f, {0.80f, 0.86f, 0.78f});
    std::vector<std::pair<Vec3, std::string>> names;
    PoseFighters([&](Vec3 place, std::string_view name) { names.emplace_back(place, name); });
    for (auto& [place, name] : names)
        gallery.Write(name, gallery.canvas->WorldToCanvas(place - Vec3(0.0f, 3.4f, 0.0f)), 22.0f);
    gallery.Save("fighters", 0.02);
}

void ShowDiscs(Gallery& gallery)
{
    gallery.Begin(150.0f, {0.80f, 0.86f, 0.78f});
    std::vector<std::pair<Vec3, std::string>> names;
    LayOutDiscs([&](Vec3 place, std::string_view name) { names.emplace_back(place, name); });
    gallery.world.Run(0.3);
    for (auto& [place, name] : names)
        gallery.Write(name, gallery.canvas->WorldToCanvas(place - Vec3(0.0f, 2.2f, 0.0f)), 22.0f);
    gallery.Save("discs", 0.02);
}

void ShowPortraits(Gallery& gallery)
{
    TakePortraits(*gallery.device, *gallery.painter, gallery.folder, gallery.wantedPortraits);
}

void ShowCards(Gallery& gallery)
{
    gallery.Begin(150.0f, {0.35f, 0.30f, 0.42f});
    LayOutCards(gallery.canvas->gameObject());
    gallery.Save("cards", 0.4);
}

// Shows the banner, and each of the other adverts near its beginning, middle and end.
void ShowAdverts(Gallery& gallery)
{
    gallery.stage = &Template::Find("AdvertBanner")->Make();
    gallery.Save("AdvertBanner");
    for (const std::string& language : Localization::Languages())
        for (const std::string& name : Template::AllNames())
            for (double at : {2.0, 5.5, 10.5}) {
                if (!name.starts_with("AdvertOf"))
                    continue;
                Localization::SetLanguage(language);
                gallery.stage = &Template::Find(name)->Make();
                gallery.stage->Get<Advert>()->hasPrize = true;
                gallery.Save(fmt::format("{}-{}-{}", name, int(at), Localization::CurrentCode()), at);
            }
}

} // namespace

int main(int count, char** words)
try {
    Options options;
    ReadOptions(options, std::span<const char* const>(words + 1, size_t(count - 1)));
    constexpr std::pair<std::string_view, void (*)(Gallery&)> sheets[] = {
        {"shapes", ShowShapes},   {"materials", ShowMaterials},   {"text", ShowText},
        {"effects", ShowEffects}, {"characters", ShowCharacters}, {"hats", ShowHats},
        {"levels", ShowLevels},   {"fighters", ShowFighters},     {"discs", ShowDiscs},
        {"cards", ShowCards},     {"portraits", ShowPortraits},   {"adverts", ShowAdverts}};
    constexpr std::pair<std::string_view, bool (*)(const std::filesystem::path&, const MenuStage::Shape&)>
        menus[] = {{"menus", DrawMenus}, {"lobby", DrawLobby}, {"scores", DrawScores}};
    std::vector<std::string_view> parts, screens;
    for (auto [name, show] : sheets)
        parts.push_back(name);
    for (auto [name, draw] : menus)
        parts.push_back(name);
    for (const MenuStage::Shape& shape : MenuStage::shapes)
        screens.push_back(shape.name);
    CheckName("--only", options.only, parts);
    CheckName("--screen", options.screen, screens);
    const std::filesystem::path folder = options.out;
    std::error_code trouble;
    std::filesystem::create_directories(folder, trouble);
    if (!std::filesystem::is_directory(folder))
        throw std::runtime_error("--out must name a writable folder");

    LoadContentSources();
    DrawSpritesFrom(FindContentFolder());
    for (auto [name, show] : sheets) {
        if (options.only.empty() ? name == "portraits" : options.only != name)
            continue;
        Gallery gallery; // a new world, so that nothing of the last sheet is left
        gallery.folder = folder;
        gallery.wantedPortraits = options.name;
        if (!gallery.Open())
            return 1;
        show(gallery);
    }
    for (const MenuStage::Shape& shape : MenuStage::shapes)
        for (auto [name, draw] : menus)
            if ((options.screen.empty() || options.screen == shape.name) &&
                (options.only.empty() || options.only == "menus" || options.only == name) &&
                !draw(folder, shape))
                return 1;
    return 0;
} catch (const std::exception& problem) {
    fmt::print(stderr, "gallery: {}\n", problem.what());
    return 2;
}
