#include "engine/animation/Easing.h"

#include "engine/data/Fields.h"
#include "engine/data/Log.h"
#include "engine/Maths.h"

namespace {

constexpr float Overshoot = 1.70158f; // goes beyond the end by a tenth

float Bounced(float t)
{
    constexpr float Steep = 7.5625f, Width = 2.75f;
    if (t < 1.0f / Width)
        return Steep * t * t;
    for (auto [middle, height] : {std::pair(1.5f, 0.75f), {2.25f, 0.9375f}}) {
        if (t < (middle + 0.5f) / Width) {
            t -= middle / Width;
            return Steep * t * t + height;
        }
    }
    t -= 2.625f / Width;
    return Steep * t * t + 0.984375f;
}

// The "in" curves. The others are mirrored from them.
float EasedIn(Ease ease, float t)
{
    switch (ease) {
    case Ease::InSine:
        return 1.0f - std::cos(t * Pi / 2.0f);
    case Ease::InQuad:
        return t * t;
    case Ease::InCubic:
        return t * t * t;
    case Ease::InQuart:
        return t * t * t * t;
    case Ease::InExpo:
        return t <= 0.0f ? 0.0f : std::exp2(10.0f * (t - 1.0f));
    case Ease::InBack:
        return t * t * ((Overshoot + 1.0f) * t - Overshoot);
    case Ease::InElastic:
        if (t <= 0.0f || t >= 1.0f)
            return Clamp01(t);
        return -std::exp2(10.0f * (t - 1.0f)) * std::sin((t - 1.075f) * 2.0f * Pi / 0.3f);
    case Ease::InBounce:
        return 1.0f - Bounced(1.0f - t);
    default:
        return t;
    }
}

// Names of the eases, for content that gives a curve by name.
constexpr std::pair<std::string_view, Ease> Named[] = {
    {"linear", Ease::Linear},         {"inSine", Ease::InSine},       {"outSine", Ease::OutSine},
    {"inOutSine", Ease::InOutSine},   {"inQuad", Ease::InQuad},       {"outQuad", Ease::OutQuad},
    {"inOutQuad", Ease::InOutQuad},   {"inCubic", Ease::InCubic},     {"outCubic", Ease::OutCubic},
    {"inOutCubic", Ease::InOutCubic}, {"inQuart", Ease::InQuart},     {"outQuart", Ease::OutQuart},
    {"inExpo", Ease::InExpo},         {"outExpo", Ease::OutExpo},     {"inBack", Ease::InBack},
    {"outBack", Ease::OutBack},       {"inElastic", Ease::InElastic}, {"outElastic", Ease::OutElastic},
    {"inBounce", Ease::InBounce},     {"outBounce", Ease::OutBounce},
};

} // namespace

float Eased(Ease ease, float t)
{
    if (ease == Ease::Linear)
        return t;
    int place = int(ease) - int(Ease::InSine);
    Ease in = Ease(int(Ease::InSine) + place / 3 * 3);
    switch (place % 3) {
    case 0:
        return EasedIn(in, t);
    case 1:
        return 1.0f - EasedIn(in, 1.0f - t);
    default:
        return t < 0.5f ? EasedIn(in, t * 2.0f) * 0.5f : 1.0f - EasedIn(in, 2.0f - t * 2.0f) * 0.5f;
    }
}

float Curve::At(float time) const
{
    if (points.empty())
        return time;
    if (time <= points.front().x)
        return points.front().y;
    if (time >= points.back().x)
        return points.back().y;
    size_t next = 1;
    while (points[next].x < time)
        ++next;

    // The slope at a point depends on the segments beside it, and is 0 at peaks, so that the curve never
    // leaves the range of its points.
    auto slope = [this](size_t at) {
        if (at == 0 || at + 1 == points.size())
            return 0.0f;
        Vec2 before = points[at] - points[at - 1], after = points[at + 1] - points[at];
        float in = before.x > 0.0f ? before.y / before.x : 0.0f,
              out = after.x > 0.0f ? after.y / after.x : 0.0f;
        return in * out <= 0.0f ? 0.0f : 2.0f * in * out / (in + out);
    };
    Vec2 a = points[next - 1], b = points[next];
    float span = b.x - a.x;
    if (span <= 0.0f)
        return b.y;
    float t = (time - a.x) / span, t2 = t * t, t3 = t2 * t;
    if (points.size() == 2)
        return LerpUnclamped(a.y, b.y, t);
    return (2 * t3 - 3 * t2 + 1) * a.y + (t3 - 2 * t2 + t) * span * slope(next - 1) +
           (3 * t2 - 2 * t3) * b.y + (t3 - t2) * span * slope(next);
}

bool ReadValue(const Value& from, Curve& into)
{
    if (from.Is(Value::Kind::Text)) {
        for (auto& [name, ease] : Named) {
            if (name != from.AsText())
                continue;
            into.points.clear();
            for (int i = 0; i <= 32; ++i)
                into.points.emplace_back(float(i) / 32.0f, Eased(ease, float(i) / 32.0f));
            return true;
        }
        Log::Error("There is no easing curve named {0}", from.AsText());
        return false;
    }
    if (!from.Is(Value::Kind::List))
        return false;
    std::vector<Vec2> points;
    if (!from.Items().empty() && from.Items()[0].Is(Value::Kind::Number)) {
        // time, value, time, value: how a content line writes it
        if (from.Items().size() % 2 != 0)
            return false;
        for (size_t i = 0; i < from.Items().size(); i += 2)
            points.emplace_back(float(from.Items()[i].AsNumber()), float(from.Items()[i + 1].AsNumber()));
    } else if (!ReadValue(from, points)) {
        return false;
    }
    if (!std::is_sorted(points.begin(), points.end(), [](Vec2 a, Vec2 b) { return a.x < b.x; }))
        return false;
    into.points = std::move(points);
    return true;
}

Value WriteValue(const Curve& curve)
{
    return WriteValue(curve.points);
}
