#include "engine/render/Bodies.h"

namespace {

uint32_t Faded(uint32_t colour, uint32_t into)
{
    uint32_t share = into >> 24, faded = colour & 0xff000000u;
    for (int shift = 0; shift < 24; shift += 8)
        faded |= ((colour >> shift & 255) * (255 - share) + (into >> shift & 255) * share) / 255 << shift;
    return faded;
}

} // namespace

void WriteShape(const Shape& shape, const Pose& pose, const BodyLook& look, Vertex* out)
{
    glm::mat3 turn = glm::mat3_cast(pose.rotation);
    Vec3 scale = pose.scale;
    glm::mat3 toWorld(turn[0] * scale.x, turn[1] * scale.y, turn[2] * scale.z);
    // With an uneven scale, normals must be scaled inversely. An even one doesn't change their direction.
    bool isEven = std::abs(scale.x - scale.y) + std::abs(scale.x - scale.z) < 1e-4f * std::abs(scale.x);
    Vec3 lean = isEven ? Vec3(scale.x < 0.0f ? -1.0f : 1.0f)
                       : Vec3(scale.y * scale.z, scale.x * scale.z, scale.x * scale.y);
    if (!isEven && scale.x * scale.y * scale.z < 0.0f)
        lean = -lean;
    glm::mat3 turnNormal(turn[0] * lean.x * 127.0f, turn[1] * lean.y * 127.0f, turn[2] * lean.z * 127.0f);
    bool isPlain = look.colour == ~0u;
    float left = float(look.spot.left), width = float(look.spot.right) - left;
    float top = float(look.spot.top), height = float(look.spot.bottom) - top;

    auto setWay = [&](int8_t* to, Vec3 from) {
        Vec3 way = turnNormal * from;
        if (!isEven)
            way *= 127.0f / std::sqrt(std::max(glm::dot(way, way), 1e-12f));
        for (int k = 0; k < 3; ++k)
            to[k] = int8_t(way[k]);
    };

    for (const ShapeVertex& from : shape.vertices) {
        out->position = toWorld * from.position + pose.position;
        setWay(out->normal, from.normal);
        out->outline = from.line == 255 ? look.outline : uint8_t(look.outline * from.line / 255);
        if (out->outline)
            setWay(out->away, from.away);
        out->colour =
            isPlain || (from.keepsColour && !look.covers) ? from.colour : Mixed(from.colour, look.colour);
        if (look.fade)
            out->colour = Faded(out->colour, look.fade);
        out->light = look.light;
        if (from.glow) {
            uint32_t glow = from.glow;
            for (int shift = 0; shift < 24; shift += 8) {
                uint32_t sum = (look.light >> shift & 255) + (out->colour >> shift & 255) * glow / 255;
                out->light = (out->light & ~(255u << shift)) | std::min(sum, 255u) << shift;
            }
        }
        float u = from.uv.x * look.tile.x + look.tile.z;
        float v = 1.0f - ((1.0f - from.uv.y) * look.tile.y + look.tile.w);
        out->u = uint16_t(left + width * Clamp01(u));
        out->v = uint16_t(top + height * Clamp01(v));
        if (look.isPatterned) {
            // The position in the body's own coordinates, up to 32 units away.
            out->u = uint16_t(Clamp01(from.position.x * scale.x / 64.0f + 0.5f) * 65535.0f);
            out->v = uint16_t(Clamp01(from.position.y * scale.y / 64.0f + 0.5f) * 65535.0f);
        }
        out->layer = look.spot.layer;
        out->gloss = from.gloss == 255 ? look.gloss : from.gloss;
        out->rim = look.rim;
        out->spare = 0;
        ++out;
    }
}

void Bodies::Reserve(size_t corners)
{
    vertices.reserve(corners);
    for (Triangles* triangles : {&plain, &outlined, &shadows, &hidden}) // half of all triangles face away
        triangles->reserve(corners * 3 / 2);
}

void Bodies::Add(const Shape& shape, const Pose& pose, const BodyLook& look, const Kinds& kinds,
                 const Views& views)
{
    size_t first = vertices.size(), count = shape.triangles.size();
    vertices.resize(first + shape.vertices.size());
    WriteShape(shape, pose, look, vertices.data() + first);

    Triangles& seen = kinds.pattern ? TrianglesOf(kinds) : plain;
    size_t seenBefore = seen.size();
    bool flips = pose.scale.x * pose.scale.y * pose.scale.z < 0.0f;
    for (size_t i = 0; i + 2 < count; i += 3) {
        uint32_t a = uint32_t(first) + shape.triangles[i], b = uint32_t(first) + shape.triangles[i + 1],
                 c = uint32_t(first) + shape.triangles[i + 2];
        if (flips)
            std::swap(b, c);
        Vec3 corner = vertices[a].position;
        Vec3 face = glm::cross(vertices[b].position - corner, vertices[c].position - corner);
        float size = glm::length(face), towards = glm::dot(face, views.eye);
        if (towards >= -views.slack * size)
            seen.insert(seen.end(), {a, b, c});
        // The outline is the back of a slightly wider body. Small parts have none.
        if (kinds.isOutlined && towards <= std::max(views.slack, 0.25f) * size &&
            (vertices[a].outline != 0 || vertices[b].outline != 0))
            outlined.insert(outlined.end(), {a, b, c});
        if (kinds.castsShadow && glm::dot(face, views.sun) >= 0.0f)
            shadows.insert(shadows.end(), {a, b, c});
    }

    if (kinds.hidden) {
        // Copies its vertices in the colour that shows through whatever covers the body.
        uint32_t copy = uint32_t(vertices.size() - first);
        vertices.resize(vertices.size() + copy);
        for (size_t i = first; i < first + copy; ++i) {
            Vertex& corner = vertices[i + copy] = vertices[i];
            corner.colour = kinds.hidden;
            corner.gloss = 0;
            corner.u = look.spot.left;
            corner.v = look.spot.top;
        }
        for (size_t i = seenBefore; i < seen.size(); ++i)
            hidden.push_back(seen[i] + copy);
    }
}

Bodies::Triangles& Bodies::TrianglesOf(const Kinds& kinds)
{
    for (size_t i = 0; i < patternedCount; ++i)
        if (patterned[i].pattern == kinds.pattern && patterned[i].place == kinds.patternPlace)
            return patterned[i].triangles;
    if (patternedCount == patterned.size())
        patterned.emplace_back();
    Patterned& added = patterned[patternedCount++];
    added.pattern = kinds.pattern;
    added.place = kinds.patternPlace;
    return added.triangles;
}

void Bodies::Upload(BodyMesh& into, bool changesOften)
{
    size_t count = plain.size() + outlined.size() + shadows.size() + hidden.size();
    for (size_t i = 0; i < patternedCount; ++i)
        count += patterned[i].triangles.size();
    into.corners = vertices.size();
    into.buffers.Fill(vertices, count, changesOften);
    vertices.clear();

    uint32_t first = 0;
    auto move = [&](Triangles& triangles) {
        const BodyMesh::Triangles moved{first, uint32_t(triangles.size())};
        into.buffers.FillIndices(first, triangles);
        first += moved.count;
        triangles.clear();
        return moved;
    };
    into.plain = move(plain);
    into.outlined = move(outlined);
    into.shadows = move(shadows);
    into.hidden = move(hidden);
    into.patterned.clear();
    for (size_t i = 0; i < patternedCount; ++i)
        into.patterned.push_back({patterned[i].pattern, patterned[i].place, move(patterned[i].triangles)});
    patternedCount = 0;
}

void BodyMesh::DrawShadows(Gpu& gpu)
{
    if (shadows.count == 0)
        return;
    buffers.Bind();
    gpu.Use(Program::Shadow);
    gpu.Draw(shadows.first, shadows.count);
}

void BodyMesh::Draw(Gpu& gpu)
{
    if (corners == 0)
        return;
    buffers.Bind();
    gpu.Use(Program::Solid);
    gpu.Draw(plain.first, plain.count);
    for (const Patterned& each : patterned) {
        gpu.Use(Program::SolidPattern, each.pattern, each.place);
        gpu.Draw(each.triangles.first, each.triangles.count);
    }
}

void BodyMesh::DrawOutlines(Gpu& gpu)
{
    if (outlined.count == 0)
        return;
    buffers.Bind();
    gpu.Use(Program::Outline);
    gpu.Draw(outlined.first, outlined.count);
}

void BodyMesh::DrawHidden(Gpu& gpu)
{
    if (hidden.count == 0)
        return;
    buffers.Bind();
    gpu.Use(Program::Flat);
    gpu.Draw(hidden.first, hidden.count);
}
