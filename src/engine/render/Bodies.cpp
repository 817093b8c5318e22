#include "engine/render/Bodies.h"

namespace {

// Four floats at once, on every processor that the compiler knows.
typedef float Four __attribute__((vector_size(16)));
typedef int32_t FourWhole __attribute__((vector_size(16)));

Four Column(Vec3 v, float w = 0.0f)
{
    return Four{v.x, v.y, v.z, w};
}

} // namespace

void WriteShape(const Shape& shape, const Pose& pose, const BodyLook& look, Vertex* out)
{
    glm::mat3 turn = glm::mat3_cast(pose.rotation);
    Vec3 scale = pose.scale;
    Four x = Column(turn[0] * scale.x), y = Column(turn[1] * scale.y), z = Column(turn[2] * scale.z);
    Four place = Column(pose.position);
    // Normals lean the other way than the surface is stretched; an even scale leaves them.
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

    for (const ShapeVertex& from : shape.vertices) {
        Four at = x * from.position.x + y * from.position.y + z * from.position.z + place;
        Four normal = nx * from.normal.x + ny * from.normal.y + nz * from.normal.z;
        if (!isEven) {
            float length = normal[0] * normal[0] + normal[1] * normal[1] + normal[2] * normal[2];
            normal *= 127.0f / std::sqrt(std::max(length, 1e-12f));
        }
        FourWhole rounded = __builtin_convertvector(normal, FourWhole);
        out->position = {at[0], at[1], at[2]};
        out->normal[0] = int8_t(rounded[0]);
        out->normal[1] = int8_t(rounded[1]);
        out->normal[2] = int8_t(rounded[2]);
        out->outline = from.line == 255 ? look.outline : uint8_t(look.outline * from.line / 255);
        out->colour = isPlain || (from.isOwn && !look.covers) ? from.colour : Mixed(from.colour, look.colour);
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
            // Where the corner is in the body's own frame, up to 32 units away.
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

void Bodies::Clear()
{
    vertices.clear();
    plain.clear();
    outlined.clear();
    shadows.clear();
    hidden.clear();
    // Those that scroll never come back.
    std::erase_if(patterns, [](const Pattern& pattern) { return pattern.triangles.empty(); });
    for (Pattern& pattern : patterns)
        pattern.triangles.clear();
}

void Bodies::Add(const Shape& shape, const Pose& pose, const BodyLook& look, const Kinds& kinds,
                 const Views* views)
{
    size_t first = vertices.size(), count = shape.triangles.size();
    vertices.resize(first + shape.vertices.size());
    WriteShape(shape, pose, look, vertices.data() + first);

    bool flips = pose.scale.x * pose.scale.y * pose.scale.z < 0.0f;
    auto add = [&](std::vector<uint32_t>& to, const Vec3* from = nullptr, float least = 0.0f) {
        size_t at = to.size();
        to.resize(at + count);
        uint32_t* out = to.data() + at;
        const uint32_t* in = shape.triangles.data();
        for (size_t i = 0; i < count; ++i)
            out[i] = in[i] + uint32_t(first);
        for (size_t i = 0; flips && i + 2 < count; i += 3)
            std::swap(out[i + 1], out[i + 2]);
        if (!from)
            return;
        size_t kept = 0;
        for (size_t i = 0; i + 2 < count; i += 3) {
            Vec3 a = vertices[out[i]].position, b = vertices[out[i + 1]].position,
                 c = vertices[out[i + 2]].position;
            Vec3 face = glm::cross(b - a, c - a);
            if (glm::dot(face, *from) < least * glm::length(face))
                continue;
            std::copy_n(out + i, 3, out + kept);
            kept += 3;
        }
        to.resize(at + kept);
    };
    const Vec3* eye = views ? &views->eye : nullptr;
    if (kinds.pattern) {
        auto known = std::find_if(patterns.begin(), patterns.end(), [&](const Pattern& p) {
            return p.texture == kinds.pattern && p.place == kinds.patternPlace;
        });
        if (known == patterns.end())
            known = patterns.insert(patterns.end(), Pattern{kinds.pattern, kinds.patternPlace, {}, 0});
        add(known->triangles, eye, -0.3f);
    } else {
        add(plain, eye, -0.3f);
    }
    if (kinds.castsShadow)
        add(shadows, views ? &views->sun : nullptr);
    if (kinds.isOutlined) {
        // Small parts have no line round them.
        size_t before = outlined.size(), kept = before;
        add(outlined);
        for (size_t i = before; i < outlined.size(); i += 3) {
            if (vertices[outlined[i]].outline == 0 && vertices[outlined[i + 1]].outline == 0)
                continue;
            std::copy_n(&outlined[i], 3, &outlined[kept]);
            kept += 3;
        }
        outlined.resize(kept);
    }
    if (kinds.hidden) {
        // Its own corners again, in the other colour.
        size_t copy = vertices.size();
        vertices.resize(copy + shape.vertices.size());
        for (size_t i = 0; i < shape.vertices.size(); ++i) {
            vertices[copy + i] = vertices[first + i];
            vertices[copy + i].colour = kinds.hidden;
        }
        first = copy;
        add(hidden);
    }
}

void Bodies::Upload(bool isOften)
{
    all.clear();
    auto add = [&](const std::vector<uint32_t>& triangles) {
        Range range{uint32_t(all.size()), uint32_t(triangles.size())};
        all.insert(all.end(), triangles.begin(), triangles.end());
        return range;
    };
    plainRange = add(plain);
    outlinedRange = add(outlined);
    shadowRange = add(shadows);
    hiddenRange = add(hidden);
    for (Pattern& pattern : patterns)
        pattern.first = add(pattern.triangles).first;
    buffers.Fill(vertices, all, isOften);
}

void Bodies::DrawShadows(Gpu& gpu)
{
    if (shadowRange.count == 0)
        return;
    buffers.Bind();
    gpu.Use(Program::Shadow);
    gpu.Draw(shadowRange.first, shadowRange.count);
}

void Bodies::Draw(Gpu& gpu)
{
    if (vertices.empty())
        return;
    buffers.Bind();
    gpu.Use(Program::Solid);
    gpu.Draw(plainRange.first, plainRange.count);
    for (const Pattern& pattern : patterns) {
        if (pattern.triangles.empty())
            continue;
        gpu.Use(Program::SolidPattern, pattern.texture, pattern.place);
        gpu.Draw(pattern.first, uint32_t(pattern.triangles.size()));
    }
}

void Bodies::DrawOutlines(Gpu& gpu)
{
    if (outlinedRange.count == 0)
        return;
    buffers.Bind();
    gpu.Use(Program::Outline);
    gpu.Draw(outlinedRange.first, outlinedRange.count);
}

void Bodies::DrawHidden(Gpu& gpu)
{
    if (hiddenRange.count == 0)
        return;
    buffers.Bind();
    gpu.Use(Program::Occluded);
    gpu.Draw(hiddenRange.first, hiddenRange.count);
}
