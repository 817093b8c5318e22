#include "engine/render/Bodies.h"

namespace {

// SIMD vectors of four numbers, which the compiler supports on every processor.
typedef float Four __attribute__((vector_size(16)));
typedef int32_t FourWhole __attribute__((vector_size(16)));

Four Column(Vec3 v, float w = 0.0f)
{
    return Four{v.x, v.y, v.z, w};
}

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
    Four x = Column(turn[0] * scale.x), y = Column(turn[1] * scale.y), z = Column(turn[2] * scale.z);
    Four place = Column(pose.position);
    // With an uneven scale, normals must be scaled inversely. An even one doesn't change their direction.
    bool isEven = std::abs(scale.x - scale.y) + std::abs(scale.x - scale.z) < 1e-4f * std::abs(scale.x);
    Vec3 lean = isEven ? Vec3(scale.x < 0.0f ? -1.0f : 1.0f)
                       : Vec3(scale.y * scale.z, scale.x * scale.z, scale.x * scale.y);
    if (!isEven && scale.x * scale.y * scale.z < 0.0f)
        lean = -lean;
    Four nx = Column(turn[0] * lean.x * 127.0f), ny = Column(turn[1] * lean.y * 127.0f),
         nz = Column(turn[2] * lean.z * 127.0f);
    bool isPlain = look.colour == ~0u;
    float left = float(look.spot.left), width = float(look.spot.right) - left;
    float top = float(look.spot.top), height = float(look.spot.bottom) - top;

    auto setWay = [&](int8_t* to, Vec3 from) {
        Four way = nx * from.x + ny * from.y + nz * from.z;
        if (!isEven) {
            float length = way[0] * way[0] + way[1] * way[1] + way[2] * way[2];
            way *= 127.0f / std::sqrt(std::max(length, 1e-12f));
        }
        FourWhole rounded = __builtin_convertvector(way, FourWhole);
        to[0] = int8_t(rounded[0]);
        to[1] = int8_t(rounded[1]);
        to[2] = int8_t(rounded[2]);
    };

    for (const ShapeVertex& from : shape.vertices) {
        Four at = x * from.position.x + y * from.position.y + z * from.position.z + place;
        out->position = {at[0], at[1], at[2]};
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

    // Makes room for all triangles. The unused rest is removed at the end.
    auto grow = [count](Triangles& list) {
        list.resize(list.size() + count);
        return list.data() + list.size() - count;
    };
    auto put = [](uint32_t*& to, uint32_t a, uint32_t b, uint32_t c) {
        to[0] = a;
        to[1] = b;
        to[2] = c;
        to += 3;
    };
    Triangles& seen = kinds.pattern ? TrianglesOf(kinds) : plain;
    size_t seenBefore = seen.size();
    uint32_t* toSeen = grow(seen);
    uint32_t* toLine = kinds.isOutlined ? grow(outlined) : nullptr;
    uint32_t* toShadow = kinds.castsShadow ? grow(shadows) : nullptr;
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
            put(toSeen, a, b, c);
        // The outline is the back of a slightly wider body. Small parts have none.
        if (toLine && towards <= std::max(views.slack, 0.25f) * size &&
            (vertices[a].outline != 0 || vertices[b].outline != 0))
            put(toLine, a, b, c);
        if (toShadow && glm::dot(face, views.sun) >= 0.0f)
            put(toShadow, a, b, c);
    }
    seen.resize(size_t(toSeen - seen.data()));
    if (toLine)
        outlined.resize(size_t(toLine - outlined.data()));
    if (toShadow)
        shadows.resize(size_t(toShadow - shadows.data()));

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
