// Everything flat or transparent: sprites, lines, particles, transparent bodies, and meshes that are created
// at run time. They are drawn from the floor up, so that each covers what is below it.
#include "engine/render/Effect.h"
#include "engine/render/Painter.h"

namespace {

uint8_t Byte(float share)
{
    return uint8_t(Clamp01(share) * 255.0f + 0.5f);
}

void SetCorner(Vertex& corner, Vec3 place, const AtlasArea& spot, bool right, bool bottom, uint32_t colour,
               uint8_t glow)
{
    corner = {};
    corner.position = place;
    corner.normal[2] = -127;
    corner.colour = colour;
    corner.u = right ? spot.right : spot.left;
    corner.v = bottom ? spot.bottom : spot.top;
    corner.layer = spot.layer;
    corner.gloss = glow;
}

void SetQuad(Vertex* corners, Vec3 middle, Vec3 right, Vec3 up, const Sprite& sprite, uint32_t colour,
             uint8_t glow)
{
    const AtlasArea& spot = sprite.seen;
    middle += right * sprite.seenAt.x + up * sprite.seenAt.y;
    right *= sprite.seenHalf.x;
    up *= sprite.seenHalf.y;
    SetCorner(corners[0], middle - right - up, spot, false, true, colour, glow);
    SetCorner(corners[1], middle + right - up, spot, true, true, colour, glow);
    SetCorner(corners[2], middle + right + up, spot, true, false, colour, glow);
    SetCorner(corners[3], middle - right + up, spot, false, false, colour, glow);
}

Color Times(Color a, Color b)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}

} // namespace

void Painter::CollectFlats()
{
    flats.clear();
    for (MeshRenderer* mesh : scene.meshes) {
        if (!mesh->isVisible || (mesh->drawn->isSolid && !mesh->data))
            continue;
        // Solid meshes that are created at run time come first, since they hide what is below them.
        bool isFirst = mesh->drawn->material->shading == Shading::Lit &&
                       mesh->drawn->look.colour >> 24 == 255 && mesh->drawn->material->picture.empty();
        flats.push_back({isFirst ? 1e9f : mesh->drawn->pose.position.z, mesh->order, Flat::Mesh, mesh});
    }
    for (SpriteRenderer* sprite : scene.sprites)
        if (sprite->isVisible && sprite->colour.a > 0.0f)
            flats.push_back(
                {sprite->gameObject().WorldPose().position.z, sprite->order, Flat::Sprite, sprite});
    for (LineRenderer* line : scene.lines)
        if (line->isVisible && line->points.size() > 1)
            flats.push_back(
                {line->isInWorld ? line->points.front().z : line->gameObject().WorldPose().position.z,
                 line->order, Flat::Line, line});
    for (Particles* system : world.Get<ParticleWorld>().running) {
        const ParticleState& state = ParticleWorld::StateOf(*system);
        if (!state.particles.empty() && !state.isOnCanvas)
            flats.push_back(
                {system->gameObject().WorldPose().position.z, state.effect->order, Flat::Effect, system});
    }
    std::sort(flats.begin(), flats.end(), [](const Flat& a, const Flat& b) {
        float deeper = a.depth - b.depth;
        if (std::abs(deeper) > 0.001f)
            return deeper > 0.0f;
        return a.order != b.order ? a.order < b.order : a.what < b.what;
    });
    for (const Flat& flat : flats) {
        switch (flat.kind) {
        case Flat::Mesh: {
            auto& mesh = *static_cast<MeshRenderer*>(flat.what);
            AddMesh(mesh, mesh.drawn->pose);
            break;
        }
        case Flat::Sprite: {
            auto& sprite = *static_cast<SpriteRenderer*>(flat.what);
            AddSprite(sprite, sprite.gameObject().DrawnPose());
            break;
        }
        case Flat::Line:
            AddLine(*static_cast<LineRenderer*>(flat.what));
            break;
        case Flat::Effect:
            AddParticles(*static_cast<Particles*>(flat.what));
            break;
        }
    }
}

void Painter::AddMesh(MeshRenderer& renderer, const Pose& pose, bool isSmall)
{
    const Drawn& drawn = *renderer.drawn;
    BodyLook look = drawn.look;
    if (const std::string& picture = drawn.material->picture; !picture.empty()) {
        const Sprite& sprite = sprites.Named(picture);
        if (!sprite.isKnown)
            return; // without its picture, the mesh would hide what is behind it
        look.spot = sprite.spot;
    }
    look.isPatterned = false; // only solid bodies have patterns
    bool isPlain = drawn.material->picture.empty() && drawn.look.colour >> 24 == 255;
    switch (drawn.material->shading) {
    case Shading::Lit:
        stream.Use(isPlain ? Program::Solid : Program::Lit);
        break;
    case Shading::Bubble:
        stream.Use(Program::Bubble);
        break;
    case Shading::Water:
        stream.Use(Program::Water, waves);
        break;
    default:
        stream.Use(Program::Flat);
        break;
    }
    if (drawn.material->shading == Shading::Glow || drawn.material->shading == Shading::Flat)
        look.gloss = drawn.material->shading == Shading::Glow ? 255 : 0;

    uint32_t first = uint32_t(stream.vertices.size());
    if (!renderer.data) {
        if (!drawn.shape)
            return;
        const Shape& shape = isSmall && drawn.shape->coarse ? *drawn.shape->coarse : *drawn.shape;
        stream.vertices.resize(first + shape.vertices.size());
        WriteShape(shape, pose, look, stream.vertices.data() + first);
        for (uint32_t index : shape.triangles)
            stream.indices.push_back(first + index);
        return;
    }

    const MeshData& data = *renderer.data;
    for (size_t i = 0; i < data.positions.size(); ++i) {
        Vertex& corner = stream.vertices.emplace_back();
        SetCorner(corner, pose.Point(data.positions[i]), look.spot, false, false,
                  Mixed(i < data.colours.size() ? data.colours[i] : ~0u, look.colour), look.gloss);
        if (i < data.normals.size()) {
            Vec3 normal = Normalized(pose.rotation * data.normals[i]) * 127.0f;
            for (int k = 0; k < 3; ++k)
                corner.normal[k] = int8_t(normal[k]);
        }
        if (i < data.uvs.size()) {
            Vec2 uv(data.uvs[i].x * look.tile.x + look.tile.z, data.uvs[i].y * look.tile.y + look.tile.w);
            AtlasArea spot = look.spot.Part({Clamp01(uv.x), Clamp01(1.0f - uv.y)}, {1.0f, 1.0f});
            corner.u = spot.left;
            corner.v = spot.top;
        }
        corner.light = look.light;
        corner.rim = look.rim;
    }
    for (size_t i = 0; i + 2 < data.triangles.size(); i += 3)
        if (std::max({data.triangles[i], data.triangles[i + 1], data.triangles[i + 2]}) <
            data.positions.size())
            stream.Triangle(first + data.triangles[i], first + data.triangles[i + 1],
                            first + data.triangles[i + 2]);
}

void Painter::AddSprite(SpriteRenderer& renderer, const Pose& pose)
{
    const Sprite& sprite = sprites.Named(renderer.sprite);
    if (!sprite.isKnown && !renderer.sprite.empty())
        return;
    Vec2 size = renderer.size == Vec2(0.0f) ? sprite.size : renderer.size;
    Color colour = renderer.colour;
    if (const Vec4* own = renderer.FindOverride(NameId("_Color")))
        colour = Times(colour, {own->x, own->y, own->z, own->w});
    bool glows = !renderer.material.empty() && Material::Named(renderer.material).shading == Shading::Glow;
    stream.Use(Program::Flat);
    // Drawn a little nearer, since marks on the floor are at the same depth as the floor, or almost.
    Vec3 place = pose.position + Vec3(frame.eye) * 0.12f;
    Vec3 right = pose.rotation * Vec3(size.x * 0.5f * pose.scale.x, 0.0f, 0.0f);
    Vec3 up = pose.rotation * Vec3(0.0f, size.y * 0.5f * pose.scale.y, 0.0f);
    SetQuad(stream.Quad(), place, right, up, sprite, Packed(colour), glows ? 255 : 0);
}

void Painter::AddLine(LineRenderer& renderer)
{
    const Material& material = Material::Named(renderer.material);
    const AtlasArea& spot = material.picture.empty() || material.beads > 0.0f
                                ? atlas.White()
                                : sprites.Named(material.picture).spot;
    uint8_t glow = material.shading == Shading::Glow ? 255 : 0;
    Color own = renderer.GetColor();
    Pose pose = renderer.isInWorld ? Pose() : renderer.gameObject().DrawnPose();
    size_t count = renderer.points.size(), total = count + (renderer.isClosed ? 1 : 0);
    auto at = [&](size_t i) { return pose.Point(renderer.points[i % count]); };
    auto seen = [this](Vec3 way) {
        return Normalized(Vec2(glm::dot(way, viewRight), glm::dot(way, viewUp)));
    };
    stream.Use(Program::Flat);

    uint32_t first = uint32_t(stream.vertices.size());
    for (size_t i = 0; i < total; ++i) {
        Vec3 before = i > 0 ? at(i - 1) : renderer.isClosed ? at(count - 1) : at(0);
        Vec3 after = i + 1 < total ? at(i + 1) : renderer.isClosed ? at(1) : at(i);
        Vec3 corner = at(i);
        Vec2 here = seen(after - corner), way = Normalized(seen(corner - before) + here);
        Vec3 side = viewUp * way.x - viewRight * way.y;
        // Widened at bends, so that the line looks equally wide everywhere.
        float bend = here == Vec2(0.0f) ? 1.0f : std::max(glm::dot(here, way), 0.4f);
        float along = total > 1 ? float(i) / float(total - 1) : 0.0f;
        float half = LerpUnclamped(renderer.startWidth, renderer.endWidth, along) * 0.5f / bend;
        uint32_t colour = Packed(Times(Lerp(renderer.startColour, renderer.endColour, along), own));
        for (float way : {-1.0f, 1.0f}) {
            Vertex& edge = stream.vertices.emplace_back();
            SetCorner(edge, corner + side * (half * way), spot, false, way > 0.0f, colour, glow);
            edge.u = spot.Part({along, 0.0f}, {1.0f, 1.0f}).left;
        }
    }
    for (uint32_t i = 0; i + 1 < total; ++i) {
        uint32_t a = first + i * 2;
        stream.Triangle(a, a + 1, a + 3);
        stream.Triangle(a, a + 3, a + 2);
    }
    if (material.beads > 0.0f)
        AddBeads(renderer, material);
}

// Repeats the material's picture along the line. The offset of the texture moves the pictures along.
void Painter::AddBeads(const LineRenderer& renderer, const Material& material)
{
    const Sprite& sprite = sprites.Named(material.picture);
    if (!sprite.isKnown)
        return;
    const Vec4* scrolled = renderer.FindOverride(NameId("_MainTex_ST"));
    float shift = scrolled ? scrolled->z - std::floor(scrolled->z) : 0.0f;
    uint32_t colour = Packed(renderer.GetColor());
    Pose pose = renderer.isInWorld ? Pose() : renderer.gameObject().DrawnPose();
    size_t count = renderer.points.size();
    for (size_t i = 0; i + (renderer.isClosed ? 0 : 1) < count; ++i) {
        Vec3 from = pose.Point(renderer.points[i]), to = pose.Point(renderer.points[(i + 1) % count]);
        float length = glm::distance(from, to);
        int beads = std::max(int(length / material.beads + 0.5f), 1); // as many as fit from corner to corner
        for (int k = 0; k < beads; ++k)
            SetQuad(stream.Quad(), Lerp(from, to, (float(k) + shift) / float(beads)),
                    viewRight * renderer.startWidth * 1.6f, viewUp * renderer.startWidth * 1.6f, sprite,
                    colour, 0);
    }
}

void Painter::AddParticles(Particles& system)
{
    const ParticleState& state = ParticleWorld::StateOf(system);
    const Effect& effect = *state.effect;
    const Sprite& sprite = sprites.Named(effect.sprite);
    if (!sprite.isKnown)
        return;
    Pose pose = effect.isLocal ? system.gameObject().DrawnPose() : Pose();
    uint8_t glow = Byte(effect.glow);
    stream.Use(Program::Flat);
    Vec3 across = effect.liesFlat ? pose.rotation * Vec3(1, 0, 0) : viewRight,
         upwards = effect.liesFlat ? pose.rotation * Vec3(0, 1, 0) : viewUp;

    size_t first = stream.vertices.size();
    stream.vertices.reserve(first + state.particles.size() * 4);
    for (const Particle& one : state.particles) {
        auto [tint, size] = effect.Over(one.age / one.lifetime);
        Color colour = Times(one.colour, tint);
        float half = one.size * size * 0.5f * (effect.isLocal ? pose.scale.x : 1.0f);
        if (half <= 0.0f || colour.a <= 0.004f)
            continue;
        float turn = one.turn * DegreesToRadians, c = std::cos(turn), s = std::sin(turn);
        Vec3 right = (across * c + upwards * s) * half, up = (upwards * c - across * s) * half;
        if (effect.stretch > 0.0f) {
            Vec3 way = one.velocity - Vec3(frame.eye) * glm::dot(one.velocity, Vec3(frame.eye));
            float speed = glm::length(way);
            if (speed > 0.01f) {
                up = way / speed * (half * (1.0f + effect.stretch * speed));
                right = Normalized(glm::cross(way, Vec3(frame.eye))) * half;
            }
        }
        // Upright particles are drawn a little nearer, since the floor would hide a part of them.
        Vec3 place = effect.isLocal ? pose.Point(one.position) : one.position;
        float nearer = effect.liesFlat ? 0.12f : half + std::abs(up.y) + std::abs(up.z);
        SetQuad(stream.Quad(), place + Vec3(frame.eye) * nearer, right, up, sprite, Packed(colour), glow);
    }
}
