#include "tools/gallery/Portraits.h"

#include "engine/animation/Animator.h"
#include "engine/data/Library.h"
#include "engine/data/Options.h"
#include "engine/device/Device.h"
#include "engine/object/Template.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Painter.h"
#include "engine/render/Particles.h"
#include "engine/ui/UIRect.h"
#include "fighters/Hat.h"

namespace {

std::vector<MeshRenderer*> FacesOf(const GameObject& figure)
{
    std::vector<MeshRenderer*> faces = figure.GetAllInChildren<MeshRenderer>(true);
    std::erase_if(faces, [](const MeshRenderer* mesh) {
        return Material::Named(mesh->material).picture.find("face") == std::string::npos;
    });
    return faces;
}

} // namespace

GameObject& ShowFigure(const Template& wanted, GameObject* parent, FacialExpression expression)
{
    GameObject& object = wanted.MakeInactive(parent);
    object.VisitTree(true, [](const GameObject& at) {
        for (size_t i = at.Components().size(); i-- > 0;) {
            Component* component = at.Components()[i];
            if (component && !As<Renderer>(component) && !As<Particles>(component) && !As<Light>(component) &&
                !As<Animator>(component) && !As<UIRect>(component))
                component->DestroyNow();
        }
        return false;
    });
    for (MeshRenderer* face : FacesOf(object))
        face->SetVector("_MainTex_ST", TileOf(expression));
    object.SetActive(true);
    return object;
}

void PutOn(const Hat& hat, GameObject& figure)
{
    const bool isOnFace = hat.hatAttachment == Hat::HatAttachment::Faceplate;
    GameObject* joint = figure.Find(isOnFace ? "Rig/Hip/Whole/Face/FaceJoint" : "Rig/Hip/Whole/HatJoint");
    if (const Template* worn = Template::Find(hat.hatTemplateName); worn && joint)
        hat.Place(ShowFigure(*worn, joint));
}

namespace {

// Moves the face out of the body and towards the camera. At this short distance the round body would hide the
// eyes, and since the camera looks slightly from the side, a cheek would stick out beyond the edge of a slim
// body.
void BringFaceNearer(const GameObject& figure)
{
    for (const MeshRenderer* face : FacesOf(figure))
        face->gameObject().SetLocalPosition(face->gameObject().LocalPosition() + Vec3(-0.12f, 0.14f, -0.04f));
}

// Cuts a figure out of its pictures on black and on white: pixels that are the same in both are opaque, and
// the more they differ, the more transparent. The figure is scaled to fill a square of `side` pixels.
Picture CutOut(const Picture& onBlack, const Picture& onWhite, int side)
{
    auto cover = [&](int x, int y) {
        int clear = 255;
        for (int c = 0; c < 3; ++c)
            clear = std::min(clear, std::max(onWhite.At(x, y)[c] - onBlack.At(x, y)[c], 0));
        return 255 - clear;
    };
    glm::ivec2 low(onBlack.width, onBlack.height), high(0);
    for (int y = 0; y < onBlack.height; ++y)
        for (int x = 0; x < onBlack.width; ++x)
            if (cover(x, y) > 8) {
                low = glm::min(low, glm::ivec2(x, y));
                high = glm::max(high, glm::ivec2(x + 1, y + 1));
            }

    Picture picture(side, side);
    int reach = std::max(high.x - low.x, high.y - low.y) * 52 / 100;
    glm::ivec2 corner = (low + high) / 2 - reach;
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            std::array<int, 4> sum{}; // premultiplied colours, then alpha
            int count = 0;
            for (int py = corner.y + y * 2 * reach / side; py < corner.y + (y + 1) * 2 * reach / side; ++py)
                for (int px = corner.x + x * 2 * reach / side; px < corner.x + (x + 1) * 2 * reach / side;
                     ++px) {
                    ++count;
                    if (px < 0 || py < 0 || px >= onBlack.width || py >= onBlack.height)
                        continue;
                    for (int c = 0; c < 3; ++c)
                        sum[size_t(c)] += onBlack.At(px, py)[c];
                    sum[3] += cover(px, py);
                }
            uint8_t* to = picture.At(x, y);
            for (int c = 0; c < 3 && sum[3] > 0; ++c)
                to[c] = uint8_t(std::min(sum[size_t(c)] * 255 / sum[3], 255));
            to[3] = uint8_t(sum[3] / std::max(count, 1));
        }
    }
    return picture;
}

} // namespace

void TakePortraits(Device& device, Painter& painter, const std::filesystem::path& folder,
                   std::string_view wanted)
{
    World& world = World::Current();
    Camera& camera = GameObject::Create("Camera").Add<Camera>();
    const Vec3 middle(0.0f, 0.0f, -1.3f);
    camera.SetPosition(middle + Normalized(Vec3(0.17f, -0.77f, -0.55f)) * 18.0f);
    camera.LookAt(middle);
    std::vector<std::string> names;
    auto take = [&](GameObject& figure, const std::string& name) {
        names.push_back(name);
        if (!name.starts_with(wanted))
            return figure.DestroyNow();
        figure.SetRotation(TurnZ(90.0f)); // faces the camera
        world.Run(0.1);
        auto cutOut = [&](int side) {
            std::array<Picture, 2> on;
            for (size_t i = 0; i < 2; ++i) {
                camera.background = i == 0 ? Color{0.0f, 0.0f, 0.0f} : Color();
                painter.Draw();
                on[i] = device.Read();
            }
            return CutOut(on[0], on[1], side);
        };
        cutOut(176).Save((folder / (name + ".png")).string());
        for (const char* star : {"happy-Avocado", "happy-Carrot", "happy-Donut"})
            if (name == star) { // shown large on the title screen
                const float wide = std::exchange(camera.fieldOfView, camera.fieldOfView * 0.72f);
                cutOut(400).Save((folder / ("large-" + name + ".png")).string());
                camera.fieldOfView = wide;
            }
        figure.DestroyNow();
    };

    for (const std::string& name : Template::AllNames()) {
        const Template& character = *Template::Find(name);
        bool isPlayed = name == "BaseCharacter"; // a plain bun, for characters without a body of their own
        for (const Value& entry : character.Content()["components"].Items())
            isPlayed = isPlayed || !entry["fields"]["characterType"].AsText().empty();
        if (!isPlayed)
            continue;
        std::string kind = name == "BaseCharacter" ? "Bun" : name.substr(0, name.rfind("Char"));
        for (auto [face, prefix] :
             {std::pair(FacialExpression::content, "head-"), {FacialExpression::happy, "happy-"}}) {
            GameObject& figure = ShowFigure(character, nullptr, face);
            BringFaceNearer(figure);
            take(figure, prefix + kind);
        }
    }

    // Hats are shown on a plain bun, so that they stand out.
    for (const std::string& name : Library::Names("hat")) {
        const Hat hat = Hat::Named(name);
        const Template* bun = Template::Find("BaseCharacter");
        if (!Template::Find(hat.hatTemplateName) || !bun)
            continue;
        GameObject& figure = ShowFigure(*bun, nullptr, FacialExpression::happy);
        BringFaceNearer(figure);
        for (const char* limb : {"Rig/LeftHand", "Rig/RightHand", "Rig/LeftFoot", "Rig/RightFoot"})
            if (GameObject* part = figure.Find(limb))
                part->SetActive(false);
        for (MeshRenderer* mesh : figure.GetAllInChildren<MeshRenderer>(true))
            if (mesh->material == "Fighter")
                mesh->SetColor("_Color", {1.0f, 0.97f, 0.9f});
        PutOn(hat, figure);
        take(figure, "hat-" + name);
    }
    CheckName("--name", wanted, names, [](auto name, auto part) { return name.starts_with(part); });
}
