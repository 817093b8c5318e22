// Cuts a shape in two. Each hole is closed by a triangle fan round its middle.
#include "engine/render/Shape.h"

namespace {

ShapeVertex Between(const ShapeVertex& a, const ShapeVertex& b, float share)
{
    ShapeVertex made = a;
    made.position = Lerp(a.position, b.position, share);
    made.normal = Normalized(Lerp(Vec3(a.normal), Vec3(b.normal), share));
    made.uv = Lerp(a.uv, b.uv, share);
    return made;
}

struct Edge {
    Vec3 from, to;
    size_t hole; // index of the first edge of its hole
};

bool Meet(Vec3 a, Vec3 b)
{
    Vec3 apart = glm::abs(a - b);
    return std::max({apart.x, apart.y, apart.z}) < 1e-4f;
}

// Edges that touch belong to the same hole.
void FindHoles(std::vector<Edge>& edges)
{
    for (size_t i = 0; i < edges.size(); ++i)
        edges[i].hole = i;
    for (size_t i = 0; i < edges.size(); ++i) {
        for (size_t k = 0; k < i; ++k) {
            const Edge &a = edges[i], &b = edges[k];
            if (a.hole == b.hole ||
                (!Meet(a.from, b.to) && !Meet(a.to, b.from) && !Meet(a.from, b.from) && !Meet(a.to, b.to)))
                continue;
            size_t joined = std::min(a.hole, b.hole), other = std::max(a.hole, b.hole);
            for (Edge& edge : edges)
                if (edge.hole == other)
                    edge.hole = joined;
        }
    }
}

} // namespace

Shape Shape::Cut(float height, bool keepsUpper, Color filling) const
{
    Shape left;
    std::vector<Edge> edges;
    auto depth = [&](const ShapeVertex& vertex) { // above 0: stays
        float above = -vertex.position.z - height;
        return keepsUpper ? above : -above;
    };
    auto add = [&](const ShapeVertex& vertex) {
        left.vertices.push_back(vertex);
        return uint32_t(left.vertices.size() - 1);
    };
    std::vector<uint32_t> kept(vertices.size(), ~0u);
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        std::array<uint32_t, 4> corners; // of the part that stays
        std::array<Vec3, 2> ends;        // of the cut
        size_t count = 0, ended = 0;
        for (size_t k = 0; k < 3; ++k) {
            uint32_t a = triangles[i + k], b = triangles[i + (k + 1) % 3];
            float da = depth(vertices[a]), db = depth(vertices[b]);
            if (da >= 0.0f) {
                if (kept[a] == ~0u)
                    kept[a] = add(vertices[a]);
                corners[count++] = kept[a];
            }
            if ((da >= 0.0f) != (db >= 0.0f)) {
                corners[count++] = add(Between(vertices[a], vertices[b], da / (da - db)));
                ends[ended++] = left.vertices.back().position;
            }
        }
        for (size_t k = 2; k < count; ++k)
            left.triangles.insert(left.triangles.end(), {corners[0], corners[k - 1], corners[k]});
        if (ended == 2 && !Meet(ends[0], ends[1]))
            edges.push_back({ends[0], ends[1], 0});
    }

    FindHoles(edges);
    Vec3 out(0.0f, 0.0f, keepsUpper ? 1.0f : -1.0f);
    ShapeVertex corner;
    corner.normal = out;
    corner.colour = Packed(filling);
    corner.line = 0;
    corner.keepsColour = true;
    corner.glow = 60; // it is in the body's shade, but must be visible
    for (size_t hole = 0; hole < edges.size(); ++hole) {
        Vec3 sum(0.0f);
        float count = 0.0f;
        for (const Edge& edge : edges)
            if (edge.hole == hole) {
                sum += edge.from + edge.to;
                count += 2.0f;
            }
        if (count == 0.0f)
            continue;
        corner.position = sum / count;
        uint32_t middle = add(corner);
        for (const Edge& edge : edges) {
            if (edge.hole != hole)
                continue;
            bool turns = glm::dot(glm::cross(edge.from - sum / count, edge.to - sum / count), out) < 0.0f;
            corner.position = turns ? edge.to : edge.from;
            uint32_t first = add(corner);
            corner.position = turns ? edge.from : edge.to;
            left.triangles.insert(left.triangles.end(), {middle, first, add(corner)});
        }
    }
    left.Measure();
    return left;
}
