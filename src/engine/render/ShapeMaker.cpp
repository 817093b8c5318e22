// Each kind of part only defines points and triangles. Normals are computed from these: faces that meet at a
// small angle are shaded as one round surface.
#include "engine/data/ContentRecord.h"
#include "engine/data/Random.h"
#include "engine/render/Shape.h"

namespace {

struct Recipe {
    float shade = 0.2f;   // how much darker its lowest point is
    float crease = 50.0f; // faces that meet at more degrees show an edge
    std::vector<ShapePart> lathe, sphere, box, capsule, extrude, tube, ring, plate, part;

    FIELDS(Recipe, shade, crease, lathe, sphere, box, capsule, extrude, tube, ring, plate, part)
};
const ContentKind<Recipe> recipes("shape");

// The level of detail of a part.
struct DetailLevel {
    bool isFine = true;
    float detail = 1.0f; // from ShapePart
};

// Points and triangles, before normals are computed.
struct Body {
    std::vector<Vec3> points;
    std::vector<int> band; // for each point, the section of the body to which it belongs; empty: no sections
    std::vector<Vec2> uvs;
    std::vector<uint32_t> triangles;

    uint32_t Add(Vec3 point)
    {
        points.push_back(point);
        return uint32_t(points.size() - 1);
    }
    void Triangle(uint32_t a, uint32_t b, uint32_t c)
    {
        if (a != b && b != c && a != c)
            triangles.insert(triangles.end(), {a, b, c});
    }
    void Quad(uint32_t a, uint32_t b, uint32_t c, uint32_t d)
    {
        Triangle(a, b, c);
        Triangle(a, c, d);
    }
    // Connects rings of points, which all begin on the same side. A ring with a single point closes the body.
    void Join(const std::vector<std::vector<uint32_t>>& rings, bool closed = false)
    {
        size_t last = rings.size() - (closed ? 0 : 1);
        for (size_t r = 0; r < last; ++r) {
            const auto &lower = rings[r], &upper = rings[(r + 1) % rings.size()];
            size_t count = std::max(lower.size(), upper.size());
            auto at = [](const std::vector<uint32_t>& ring, size_t i) { return ring[i % ring.size()]; };
            for (size_t i = 0; i < count; ++i)
                Quad(at(lower, i), at(lower, i + 1), at(upper, i + 1), at(upper, i));
        }
    }
};

// Returns a point on a smooth line through all points. `t` is an index, with a fraction between two points.
template <class V>
V Spline(const std::vector<V>& points, float t, bool closed)
{
    int count = int(points.size());
    int i = std::clamp(int(t), 0, closed ? count - 1 : count - 2);
    float f = t - float(i);
    auto at = [&](int k) {
        return closed ? points[size_t((k % count + count) % count)]
                      : points[size_t(std::clamp(k, 0, count - 1))];
    };
    V a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
    return (b * 2.0f + (c - a) * f + (a * 2.0f - b * 5.0f + c * 4.0f - d) * (f * f) +
            (b * 3.0f - a - c * 3.0f + d) * (f * f * f)) *
           0.5f;
}

std::vector<Vec2> Pairs(const std::vector<float>& numbers)
{
    std::vector<Vec2> pairs;
    for (size_t i = 0; i + 1 < numbers.size(); i += 2)
        pairs.push_back({numbers[i], numbers[i + 1]});
    return pairs;
}

Vec3 Lengths(const std::vector<float>& numbers, Vec3 otherwise)
{
    if (numbers.empty())
        return otherwise;
    return {numbers[0], numbers.size() > 1 ? numbers[1] : numbers[0],
            numbers.size() > 2   ? numbers[2]
            : numbers.size() > 1 ? numbers[1]
                                 : numbers[0]};
}

// Returns how many sides a circle needs to look round: from near, or as small as it is in a match, where a
// unit has about 20 pixels.
int Sides(float radius, const DetailLevel& level)
{
    float near = 9.0f + 15.0f * std::sqrt(radius);
    float far = Pi / std::acos(1.0f - std::min(0.65f / (22.0f * radius + 0.5f), 0.95f));
    return std::clamp(int((level.isFine ? near : far) * level.detail + 0.5f), level.isFine ? 6 : 4, 48);
}

std::vector<uint32_t> Circle(Body& body, float radius, float height, int sides, float squash)
{
    if (radius < 1e-4f)
        return {body.Add({0.0f, 0.0f, -height})};
    std::vector<uint32_t> ring;
    for (int i = 0; i < sides; ++i) {
        // Counterclockwise as seen from above: since up is -z, the outside is then the front.
        float angle = -2.0f * Pi * float(i) / float(sides);
        ring.push_back(body.Add({std::cos(angle) * radius, std::sin(angle) * radius * squash, -height}));
    }
    return ring;
}

Body Lathe(const ShapePart& part, const DetailLevel& level)
{
    Body body;
    std::vector<Vec2> profile = Pairs(part.profile);
    if (profile.size() < 2)
        return body;
    float widest = 0.0f;
    for (Vec2 point : profile)
        widest = std::max(widest, point.x);
    int steps = part.rounds ? std::max(1, int((level.isFine ? 3.0f : 1.0f) * part.detail)) : 1;
    int sides = Sides(widest, level);
    std::vector<std::vector<uint32_t>> rings;
    for (size_t i = 0; i + 1 < profile.size(); ++i) {
        for (int s = 0; s < steps || (s == steps && i + 2 == profile.size()); ++s) {
            Vec2 at = part.rounds ? Spline(profile, float(i) + float(s) / float(steps), false)
                                  : profile[i + size_t(s)];
            rings.push_back(Circle(body, std::max(at.x, 0.0f), at.y, sides, part.squash));
            body.band.resize(body.points.size(), int(i));
        }
    }
    body.Join(rings);
    return body;
}

Body Sphere(const ShapePart& part, const DetailLevel& level)
{
    Body body;
    Vec3 half = Lengths(part.size, Vec3(1.0f)) * 0.5f;
    float radius = std::max({half.x, half.y, half.z});
    int sides = Sides(radius, level), rows = std::max(level.isFine ? 4 : 3, sides * 5 / 9);
    std::vector<std::vector<uint32_t>> rings;
    for (int r = 0; r <= rows; ++r) {
        float angle = Pi * (float(r) / float(rows) - 0.5f);
        bool isPole = r == 0 || r == rows;
        rings.push_back(Circle(body, isPole ? 0.0f : std::cos(angle), std::sin(angle), sides, 1.0f));
    }
    body.Join(rings);
    for (Vec3& point : body.points)
        point *= half;
    return body;
}

// Flat sides with slanted edges. These look round, since they are shaded as one surface.
Body Box(const ShapePart& part, const DetailLevel& level)
{
    Body body;
    Vec3 half = Lengths(part.size, Vec3(1.0f)) * 0.5f;
    float thinnest = std::min({half.x, half.y, half.z}), round = std::clamp(part.round, 0.0f, thinnest);
    if (!level.isFine && thinnest < 0.2f)
        round = 0.0f; // the edges of thin parts aren't visible
    Vec3 core = half - round * 0.6f;

    // For each axis, the corners of its two sides. The bits of the index are the signs of x, y and z.
    std::array<std::array<uint32_t, 8>, 3> corners;
    for (int axis = 0; axis < 3; ++axis) {
        for (int i = 0; i < 8; ++i) {
            Vec3 point;
            for (int k = 0; k < 3; ++k)
                point[k] = (i >> k & 1 ? 1.0f : -1.0f) * (k == axis ? half[k] : core[k]);
            corners[size_t(axis)][size_t(i)] = body.Add(point);
        }
    }
    auto at = [&](int axis, int i) { return corners[size_t(axis)][size_t(i)]; };
    for (int axis = 0; axis < 3; ++axis) {
        int u = 1 << (axis + 1) % 3, v = 1 << (axis + 2) % 3, own = 1 << axis;
        body.Quad(at(axis, own), at(axis, own | u), at(axis, own | u | v), at(axis, own | v));
        body.Quad(at(axis, 0), at(axis, v), at(axis, u | v), at(axis, u));
        if (round <= 0.0f)
            continue;
        // The edges along this axis, between the two other sides.
        int a = (axis + 1) % 3, b = (axis + 2) % 3;
        for (int i = 0; i < 4; ++i) {
            int from = (i & 1 ? u : 0) | (i & 2 ? v : 0), to = from | own;
            bool isOdd = (i & 1) != (i >> 1);
            isOdd ? body.Quad(at(a, from), at(a, to), at(b, to), at(b, from))
                  : body.Quad(at(a, from), at(b, from), at(b, to), at(a, to));
        }
    }
    for (int i = 0; i < 8 && round > 0.0f; ++i) {
        bool isOdd = ((i & 1) + (i >> 1 & 1) + (i >> 2 & 1)) % 2 != 0;
        isOdd ? body.Triangle(at(0, i), at(1, i), at(2, i)) : body.Triangle(at(0, i), at(2, i), at(1, i));
    }
    return body;
}

// A round body along a line, with round ends.
Body Sweep(const std::vector<Vec3>& line, float radius, float radius2, const DetailLevel& level)
{
    Body body;
    if (line.size() < 2)
        return body;
    if (radius2 < 0.0f)
        radius2 = radius;
    int sides = Sides(std::max(radius, radius2), level);
    int steps = line.size() == 2 ? 1 : std::max(2, int((level.isFine ? 4.0f : 2.0f) * level.detail));
    int total = steps * int(line.size() - 1);

    struct Cut {
        Vec3 centre;
        float radius;
        float along; // offset along the line, for the ends
        int band;
    };
    std::vector<Cut> cuts;
    // The round ends have rings at 0, 30 and 60 degrees; small ones have fewer.
    std::vector<float> ends{0.0f, 0.5f, 0.87f};
    if (!level.isFine)
        ends = std::max(radius, radius2) > 0.15f ? std::vector{0.0f, 0.7f} : std::vector{0.0f};
    for (float s : ends)
        cuts.push_back({line.front(), radius * s, -radius * std::sqrt(1.0f - s * s), 0});
    for (int i = 0; i <= total; ++i) {
        float t = float(i) / float(steps);
        Vec3 at = line.size() == 2 ? glm::mix(line[0], line[1], t) : Spline(line, t, false);
        cuts.push_back({at, LerpUnclamped(radius, radius2, float(i) / float(total)), 0.0f, i});
    }
    for (size_t i = ends.size(); i-- > 0;)
        cuts.push_back(
            {line.back(), radius2 * ends[i], radius2 * std::sqrt(1.0f - ends[i] * ends[i]), total});

    std::vector<std::vector<uint32_t>> rings;
    Vec3 side(0.0f);
    for (size_t i = 0; i < cuts.size(); ++i) {
        Vec3 way = Normalized(cuts[std::min(i + 1, cuts.size() - 1)].centre - cuts[i ? i - 1 : 0].centre);
        if (way == Vec3(0.0f))
            way = Normalized(i < cuts.size() / 2 ? line[1] - line[0] : line.back() - line[line.size() - 2]);
        // Each ring begins on the same side as the last one, so that the body isn't twisted.
        side = side == Vec3(0.0f) ? glm::cross(way, std::abs(way.z) < 0.9f ? Vec3(0, 0, 1) : Vec3(1, 0, 0))
                                  : side;
        side = Normalized(side - way * glm::dot(side, way));
        Vec3 other = glm::cross(way, side), centre = cuts[i].centre + way * cuts[i].along;
        std::vector<uint32_t> ring;
        for (int k = 0; k < (cuts[i].radius > 1e-5f ? sides : 1); ++k) {
            float angle = 2.0f * Pi * float(k) / float(sides);
            ring.push_back(
                body.Add(centre + (side * std::cos(angle) + other * std::sin(angle)) * cuts[i].radius));
        }
        body.band.resize(body.points.size(), cuts[i].band);
        rings.push_back(std::move(ring));
    }
    body.Join(rings);
    return body;
}

Body Ring(const ShapePart& part, const DetailLevel& level)
{
    Body body;
    float thick = part.radius2 < 0.0f ? part.radius * 0.2f : part.radius2;
    int round = Sides(part.radius + thick, level), sides = std::max(5, Sides(thick, level));
    std::vector<std::vector<uint32_t>> rings;
    for (int i = 0; i < round; ++i) {
        float around = 2.0f * Pi * float(i) / float(round);
        Vec3 out(std::cos(around), std::sin(around), 0.0f);
        std::vector<uint32_t> ring;
        for (int k = 0; k < sides; ++k) {
            float angle = 2.0f * Pi * float(k) / float(sides);
            ring.push_back(body.Add(out * (part.radius + std::cos(angle) * thick) -
                                    Vec3(0.0f, 0.0f, std::sin(angle) * thick)));
        }
        body.band.resize(body.points.size(), i);
        rings.push_back(std::move(ring));
    }
    body.Join(rings, true);
    return body;
}

// Triangulates the outline by ear clipping.
void Fill(Body& body, const std::vector<uint32_t>& corners, bool up)
{
    std::vector<uint32_t> left = corners;
    auto flat = [&](uint32_t i) { return Flat(body.points[i]); };
    for (int tries = int(left.size()) * 2; left.size() > 2 && tries > 0; --tries) {
        for (size_t i = 0; i < left.size(); ++i) {
            uint32_t a = left[(i + left.size() - 1) % left.size()], b = left[i],
                     c = left[(i + 1) % left.size()];
            if (Cross(flat(b) - flat(a), flat(c) - flat(b)) < 0.0f)
                continue;
            bool isEar = true;
            for (uint32_t other : left) {
                if (other == a || other == b || other == c)
                    continue;
                Vec2 p = flat(other);
                isEar = isEar && !(Cross(flat(b) - flat(a), p - flat(a)) >= 0.0f &&
                                   Cross(flat(c) - flat(b), p - flat(b)) >= 0.0f &&
                                   Cross(flat(a) - flat(c), p - flat(c)) >= 0.0f);
            }
            if (!isEar)
                continue;
            up ? body.Triangle(a, c, b) : body.Triangle(a, b, c);
            left.erase(left.begin() + std::ptrdiff_t(i));
            break;
        }
    }
}

Body Extrude(const ShapePart& part, const DetailLevel& level)
{
    Body body;
    std::vector<Vec2> corners = Pairs(part.outline);
    if (corners.size() < 3)
        return body;
    if (part.curved) {
        std::vector<Vec2> line;
        int steps = std::max(2, int((level.isFine ? 4.0f : 2.0f) * part.detail));
        for (int i = 0; i < int(corners.size()) * steps; ++i)
            line.push_back(Spline(corners, float(i) / float(steps), true));
        corners = std::move(line);
    }
    float area = 0.0f;
    for (size_t i = 0; i < corners.size(); ++i)
        area += Cross(corners[i], corners[(i + 1) % corners.size()]);
    if (area < 0.0f)
        std::reverse(corners.begin(), corners.end());

    float round = std::min(part.round, part.height);
    std::vector<std::vector<uint32_t>> rings;
    for (auto [inset, height] : {std::pair(0.0f, 0.0f),
                                 {0.0f, part.height - round},
                                 {round * 0.3f, part.height - round * 0.3f},
                                 {round, part.height}}) {
        if (round <= 0.0f && rings.size() == 2)
            break;
        std::vector<uint32_t> ring;
        for (size_t i = 0; i < corners.size(); ++i) {
            Vec2 before = corners[(i + corners.size() - 1) % corners.size()],
                 after = corners[(i + 1) % corners.size()];
            Vec2 in = Normalized(Perpendicular(Normalized(corners[i] - before)) +
                                 Perpendicular(Normalized(after - corners[i])));
            Vec2 at = corners[i] + in * inset;
            ring.push_back(body.Add(ToVec3(at, -height)));
        }
        rings.push_back(std::move(ring));
    }
    for (size_t r = 0; r + 1 < rings.size(); ++r)
        for (size_t i = 0, count = corners.size(); i < count; ++i)
            body.Quad(rings[r][(i + 1) % count], rings[r][i], rings[r + 1][i], rings[r + 1][(i + 1) % count]);
    Fill(body, rings.back(), true);
    Fill(body, rings.front(), false);
    return body;
}

// A plate that lies flat, with its picture visible from above. Recipes turn it up.
Body Plate(const ShapePart& part, const DetailLevel& level)
{
    Body body;
    Vec3 size = Lengths(part.size, Vec3(1.0f));
    int cells = part.bulge == 0.0f ? 1 : std::max(2, int((level.isFine ? 6.0f : 3.0f) * part.detail));
    for (int j = 0; j <= cells; ++j) {
        for (int i = 0; i <= cells; ++i) {
            Vec2 uv(float(i) / float(cells), float(j) / float(cells));
            Vec2 from = uv * 2.0f - 1.0f;
            float out = part.bulge * (1.0f - 0.5f * glm::dot(from, from));
            body.Add({from.x * size.x * 0.5f, from.y * size.y * 0.5f, -out});
            body.uvs.push_back({uv.x, 1.0f - uv.y}); // pictures start at the top
        }
    }
    for (int j = 0; j < cells; ++j) {
        for (int i = 0; i < cells; ++i) {
            uint32_t a = uint32_t(j * (cells + 1) + i), up = uint32_t(cells + 1);
            body.Quad(a, a + up, a + up + 1, a + 1);
        }
    }
    return body;
}

float Noise(Vec3 at)
{
    return std::sin(at.x * 3.1f + at.y * 1.7f) * std::cos(at.y * 2.3f - at.z * 2.9f + 1.0f) +
           0.5f * std::sin(at.z * 5.3f + at.x * 4.1f);
}

Shape Finish(Body body, const ShapePart& part, float crease)
{
    if (part.wobble > 0.0f)
        for (Vec3& point : body.points)
            point += Vec3(Noise(point), Noise(point + 7.0f), Noise(point + 13.0f)) * part.wobble;

    // Points in the same place count as one, whichever side they belong to.
    std::vector<uint32_t> same(body.points.size());
    std::unordered_map<uint64_t, uint32_t> places;
    for (uint32_t i = 0; i < body.points.size(); ++i) {
        auto key = [](float x) { return uint64_t(int64_t(std::lround(x * 8192.0f)) & 0x1fffff); };
        Vec3 p = body.points[i];
        same[i] = places.try_emplace(key(p.x) | key(p.y) << 21 | key(p.z) << 42, i).first->second;
    }

    size_t faces = body.triangles.size() / 3;
    std::vector<Vec3> across(faces); // normals; their length is twice the area of the face
    std::vector<std::vector<uint32_t>> around(body.points.size());
    for (size_t f = 0; f < faces; ++f) {
        uint32_t* corner = &body.triangles[f * 3];
        Vec3 a = body.points[corner[0]], b = body.points[corner[1]], c = body.points[corner[2]];
        across[f] = glm::cross(b - a, c - a);
        for (int k = 0; k < 3; ++k)
            around[same[corner[k]]].push_back(uint32_t(f));
    }

    std::vector<Vec3> away(body.points.size(), Vec3(0.0f));
    for (size_t i = 0; i < away.size(); ++i) {
        for (uint32_t face : around[i])
            away[i] += across[face];
        away[i] = Normalized(away[i]);
    }

    Shape shape;
    float sharp = std::cos(crease * DegreesToRadians);
    float low = -1e9f, high = 1e9f;
    for (Vec3 p : body.points) {
        low = std::max(low, p.z);
        high = std::min(high, p.z);
    }
    Vec3 least(1e9f), most(-1e9f);
    for (Vec3 p : body.points) {
        least = glm::min(least, p);
        most = glm::max(most, p);
    }
    Vec3 extent = (most - least) * Lengths(part.scale, Vec3(1.0f));
    float line =
        part.line >= 0.0f ? part.line : Clamp01(std::max({extent.x, extent.y, extent.z}) * 4.0f - 1.2f);
    std::vector<std::vector<uint32_t>> made(body.points.size());
    for (size_t f = 0; f < faces; ++f) {
        if (glm::length(across[f]) < 1e-9f)
            continue;
        Vec3 own = glm::normalize(across[f]);
        int band = 1 << 30;
        if (part.stripes > 0 && !body.band.empty())
            for (int k = 0; k < 3; ++k)
                band = std::min(band, body.band[body.triangles[f * 3 + size_t(k)]]);
        for (size_t k = 0; k < 3; ++k) {
            uint32_t corner = body.triangles[f * 3 + k];
            Vec3 normal(0.0f);
            for (uint32_t other : around[same[corner]])
                if (glm::dot(own, across[other]) >= sharp * glm::length(across[other]))
                    normal += across[other];
            normal = Normalized(normal);
            float up = low > high ? (low - body.points[corner].z) / (low - high) : 1.0f;
            Color colour = part.stripes > 0 && band / part.stripes % 2 == 1 ? part.stripe : part.colour;
            if (part.bottom)
                colour = Lerp(*part.bottom, colour, up);
            uint32_t packed = Packed(colour), index = ~0u;
            for (uint32_t known : made[corner])
                if (shape.vertices[known].colour == packed &&
                    glm::dot(Vec3(shape.vertices[known].normal), normal) > 0.999f)
                    index = known;
            if (index == ~0u) {
                index = uint32_t(shape.vertices.size());
                made[corner].push_back(index);
                shape.vertices.push_back(
                    {body.points[corner], normal, uint8_t(Clamp01(part.glow) * 255.0f),
                     part.gloss < 0.0f ? uint8_t(255) : uint8_t(Clamp01(part.gloss) * 254.0f), packed,
                     body.uvs.empty() ? Vec2(0.0f) : body.uvs[corner], away[same[corner]],
                     uint8_t(Clamp01(line) * 255.0f), part.own});
            }
            shape.triangles.push_back(index);
        }
    }
    return shape;
}

// Returns a rotation that turns the z axis to `way`, after a turn about that axis.
Quat TurnedTo(Vec3 way, float degrees)
{
    Vec3 side = Normalized(glm::cross(std::abs(way.x) < 0.9f ? Vec3(1, 0, 0) : Vec3(0, 1, 0), way));
    return glm::quat_cast(glm::mat3(side, glm::cross(way, side), way)) * TurnZ(degrees);
}

// Adds a finished part in all places that its line defines.
void Place(Shape& into, const Shape& piece, const ShapePart& part)
{
    Vec3 turn = part.turn.size() == 3 ? Vec3(part.turn[0], part.turn[1], part.turn[2])
                                      : Vec3(0.0f, 0.0f, part.turn.empty() ? 0.0f : part.turn[0]);
    Pose own{part.at, FromEuler(turn), Lengths(part.scale, Vec3(1.0f))};
    std::vector<Pose> places;
    Random random(part.seeds + 17);
    Vec3 ball = Lengths(part.strewn, Vec3(1.0f));
    for (int i = 0; i < part.seeds; ++i) {
        // Evenly distributed over the upper half, with small random offsets.
        float height = 1.0f - 0.75f * (float(i) + random.Unit()) / float(part.seeds);
        Vec2 side = Rotated({std::sqrt(1.0f - height * height), 0.0f},
                            float(i) * 137.5f + random.Range(-20.0f, 20.0f));
        Vec3 out(side.x, side.y, -height);
        Vec3 steep = Normalized(out / ball);
        // Its up direction is perpendicular to the surface.
        Quat upright = TurnedTo(-steep, random.Range(0.0f, 360.0f));
        places.push_back(Pose{part.at + out * ball, upright * own.rotation, own.scale});
    }
    if (part.seeds <= 0)
        for (int i = 0; i < std::max(part.copies, 1); ++i)
            places.push_back(
                Pose{Vec3(0.0f), TurnZ(360.0f * float(i) / float(std::max(part.copies, 1))), Vec3(1.0f)} *
                own);

    for (const Pose& place : places) {
        into.Add(piece, place);
        if (part.mirror) {
            Shape other;
            other.Add(piece, place);
            into.Add(other, {Vec3(0.0f), Quat(1.0f, 0.0f, 0.0f, 0.0f), {-1.0f, 1.0f, 1.0f}});
        }
    }
}

} // namespace

Shape Shape::Make(const Value& from, bool isFine)
{
    Recipe recipe;
    ReadFields(from, recipe);
    Shape whole;
    // A coarse body has larger angles between faces, but must look as round as the fine one.
    float crease = isFine ? recipe.crease : std::min(recipe.crease * 1.6f, 80.0f);
    auto add = [&](const std::vector<ShapePart>& parts, auto&& make) {
        for (const ShapePart& part : parts)
            Place(whole, Finish(make(part, DetailLevel{isFine, part.detail}), part, crease), part);
    };
    add(recipe.lathe, Lathe);
    add(recipe.sphere, Sphere);
    add(recipe.box, Box);
    add(recipe.capsule, [](const ShapePart& p, const DetailLevel& level) {
        return Sweep({p.from, p.to}, p.radius, p.radius2, level);
    });
    add(recipe.extrude, Extrude);
    add(recipe.tube, [](const ShapePart& p, const DetailLevel& level) {
        return Sweep(p.points, p.radius, p.radius2, level);
    });
    add(recipe.ring, Ring);
    add(recipe.plate, Plate);
    for (const ShapePart& part : recipe.part) {
        Shape tinted;
        const Shape& other = *Named(part.name);
        tinted.Add(isFine || !other.coarse ? other : *other.coarse, Pose(), part.colour);
        if (part.below)
            tinted = tinted.Cut(*part.below, false, part.filling);
        if (part.above)
            tinted = tinted.Cut(*part.above, true, part.filling);
        Place(whole, tinted, part);
    }
    whole.Measure();

    // Darker towards the floor: bodies look heavier, and stand out from each other.
    float tall = whole.high.z - whole.low.z;
    if (recipe.shade > 0.0f && tall > 0.0f) {
        for (ShapeVertex& vertex : whole.vertices) {
            float down = (vertex.position.z - whole.low.z) / tall;
            float light = 1.0f - recipe.shade * down * down;
            vertex.colour =
                Mixed(vertex.colour,
                      Packed({light, light * 0.98f + 0.005f, light * 0.94f + 0.06f * (1.0f - light), 1.0f}));
        }
    }
    whole.vertices.shrink_to_fit(); // it is kept, so free the spare memory
    whole.triangles.shrink_to_fit();
    return whole;
}
