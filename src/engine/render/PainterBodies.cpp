// Solid bodies. A body that hasn't moved for a while joins a mesh with others. It leaves the mesh when it
// moves or changes, and the mesh is then rebuilt from the others.
#include "engine/data/Library.h"
#include "engine/render/Painter.h"

namespace {

constexpr int StillFrames = 15;
constexpr size_t MostCorners = 12000; // vertices in a joined mesh: few draw calls, but still fast to rebuild

bool IsSame(const Pose& a, const Pose& b)
{
    return a.position == b.position && a.rotation == b.rotation && a.scale == b.scale;
}

uint8_t Byte(float share)
{
    return uint8_t(Clamp01(share) * 255.0f + 0.5f);
}

Color ToColor(Vec4 v)
{
    return {v.x, v.y, v.z, v.w};
}

} // namespace

void Painter::Refresh(MeshRenderer& renderer, Drawn& drawn)
{
    drawn.meshName = std::string_view(renderer.mesh);
    drawn.materialName = std::string_view(renderer.material);
    drawn.shape = renderer.mesh.empty() ? nullptr : Shape::Named(renderer.mesh);
    const Material& material = Material::Named(renderer.material);
    drawn.material = &material;

    auto own = [&](std::string_view name, Color otherwise) {
        const Vec4* value = renderer.FindOverride(NameId(name));
        return value ? ToColor(*value) : otherwise;
    };
    Color colour = own("_Color", material._Color);
    Color light = own("_EmissionColor", material._EmissionColor);
    if (const Vec4* tint = renderer.FindOverride(NameId("_TintColor")))
        colour = {colour.r * tint->x, colour.g * tint->y, colour.b * tint->z, colour.a * tint->w};

    BodyLook& look = drawn.look;
    look = BodyLook();
    look.colour = Packed(colour);
    const Vec4* snow = renderer.FindOverride(NameId("_SnowThr"));
    light.a = snow ? snow->x : 0.0f;
    look.light = Packed(light);
    look.gloss = Byte(material.gloss);
    Color fade = own("_FadeColor", material._FadeColor);
    look.fade = fade.a > 0.0f ? Packed(fade) : 0;
    float clear = Clamp01(1.0f - 2.0f * fade.a);
    look.rim = Byte(material.rim * clear);
    look.covers = material.covers;
    look.outline = uint8_t(Clamp01(material.outline * 2.0f) * clear * 127.0f);
    // Replaces the colour: if _IllumColor were added or mixed, the result would be another colour.
    if (const Vec4* lit = renderer.FindOverride(NameId("_IllumColor")); lit && lit->w > 0.0f)
        look.fade = Packed(ToColor(*lit));
    if (material.shading == Shading::Bubble) {
        look.colour = Packed(own("_InnerColor", material._InnerColor));
        look.light = Packed(own("_RimColor", material._RimColor));
    }
    look.spot = atlas.White();
    if (const Vec4* tile = renderer.FindOverride(NameId("_MainTex_ST")))
        look.tile = *tile;

    drawn.isSolid =
        material.shading == Shading::Lit && colour.a >= 0.999f && material.picture.empty() && drawn.shape;
    drawn.kinds = {};
    drawn.kinds.castsShadow = renderer.castsShadow;
    drawn.kinds.isOutlined = look.outline > 0;
    if (const Vec4* hidden = renderer.FindOverride(NameId("_OccludedColor")))
        drawn.kinds.hidden = hidden->w > 0.0f ? Packed(ToColor(*hidden)) : 0;
    if (!material.pattern.empty()) {
        drawn.kinds.pattern = sprites.Pattern(material.pattern);
        look.isPatterned = true;
        drawn.kinds.patternPlace =
            Vec4(Vec2(look.tile) / std::max(material.patternSize, 0.01f), look.tile.z, look.tile.w);
    }
    renderer.isTouched = false;
}

void Painter::Join(MeshRenderer&, Drawn& drawn)
{
    // Floors are drawn last, when most of them is covered already.
    float thick = (drawn.shape->high.z - drawn.shape->low.z) * std::abs(drawn.pose.scale.z);
    bool isGround = drawn.pose.position.z + drawn.shape->low.z * drawn.pose.scale.z > -0.3f || thick < 0.1f;
    size_t corners = ShapeFor(drawn).vertices.size();
    size_t best = joined.size();
    for (size_t i = 0; i < joined.size(); ++i)
        if (joined[i]->isGround == isGround && joined[i]->vertexCount + corners < MostCorners)
            best = i;
    if (best == joined.size()) {
        joined.push_back(std::make_unique<Joined>());
        joined.back()->isGround = isGround;
    }
    joined[best]->vertexCount += corners;
    joined[best]->mustRebuild = true;
    drawn.joined = int(best);
}

void Painter::CheckJoined(float pixelsForUnit)
{
    // The joined meshes were built for one view direction, one sun and one distance.
    Bodies::Views now{Vec3(frame.eye), Vec3(frame.sun), 0.3f};
    float near = NearUnit();
    bool wasNear = std::exchange(isNear, pixelsForUnit > (isNear ? near * 0.92f : near * 1.08f));
    if (wasNear == isNear && glm::dot(now.eye, bakedFor.eye) > 0.985f &&
        glm::dot(now.sun, bakedFor.sun) > 0.999f)
        return;
    bakedFor = now;
    for (auto& mesh : joined)
        mesh->mustRebuild = true;
}

const Shape& Painter::ShapeFor(const Drawn& drawn) const
{
    // A small shape that is scaled up looks as angular as one that is near.
    bool isLarge = std::max(std::abs(drawn.pose.scale.x), std::abs(drawn.pose.scale.y)) > 1.8f;
    return isNear || isLarge || !drawn.shape->coarse ? *drawn.shape : *drawn.shape->coarse;
}

void Painter::CollectBodies()
{
    for (int index : scene.meshesToRebuild)
        if (size_t(index) < joined.size())
            joined[size_t(index)]->mustRebuild = true;
    scene.meshesToRebuild.clear();

    for (MeshRenderer* renderer : scene.meshes) {
        if (!renderer->drawn)
            renderer->drawn = std::make_unique<Drawn>();
        Drawn& drawn = *renderer->drawn;
        bool isNew = renderer->isTouched || !drawn.material ||
                     drawn.meshName != std::string_view(renderer->mesh) ||
                     drawn.materialName != std::string_view(renderer->material) ||
                     drawn.kinds.castsShadow != renderer->castsShadow;
        if (isNew)
            Refresh(*renderer, drawn);
        Pose pose = renderer->gameObject().DrawnPose();
        bool moved = isNew || !IsSame(pose, drawn.pose);
        drawn.pose = pose;
        drawn.stillFor = moved ? 0 : drawn.stillFor + 1;

        bool isShown = renderer->isVisible && (drawn.isSolid || renderer->data);
        if (drawn.joined >= 0) {
            if (!moved && isShown && drawn.isSolid)
                continue;
            joined[size_t(drawn.joined)]->mustRebuild = true;
            drawn.joined = -1;
        }
        if (!isShown || !drawn.isSolid || renderer->data)
            continue;
        if (drawn.stillFor > StillFrames && !drawn.kinds.hidden) {
            Join(*renderer, drawn);
            continue;
        }
        // The nearer and larger a body is, the more the view direction differs between its parts.
        const Shape& shape = ShapeFor(drawn);
        Vec3 toEye = eyeAt - drawn.pose.position;
        float reach = glm::length(glm::max(glm::abs(shape.low), glm::abs(shape.high)) * drawn.pose.scale);
        float away = std::max(glm::length(toEye), 0.01f);
        bodies.Add(shape, drawn.pose, drawn.look, drawn.kinds,
                   {toEye / away, Vec3(frame.sun), 0.02f + reach / away});
    }
    bodies.Upload(moving, true);
    RebuildJoined();
}

void Painter::RebuildJoined()
{
    for (int i = 0; i < int(joined.size()); ++i) {
        Joined& mesh = *joined[size_t(i)];
        if (!std::exchange(mesh.mustRebuild, false))
            continue;
        areStillShadowsOld = true;
        for (const MeshRenderer* renderer : scene.meshes)
            if (const Drawn& drawn = *renderer->drawn; drawn.joined == i)
                bodies.Add(ShapeFor(drawn), drawn.pose, drawn.look, drawn.kinds, bakedFor);
        bodies.Upload(mesh, false);
        mesh.vertexCount = mesh.Size();
    }
}
