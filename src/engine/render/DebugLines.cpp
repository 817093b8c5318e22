#include "engine/render/DebugLines.h"

#include "engine/render/Renderer.h"

namespace {

class DebugLine : public Component {
public:
    void OnFrame() override
    {
        secondsLeft -= GameClock().realDelta;
        if (secondsLeft <= 0.0f)
            gameObject().Destroy();
    }

    float secondsLeft = 0.0f;
};

void Show(std::initializer_list<Vec2> points, Color colour, float seconds)
{
    constexpr float overTheFloor = -0.3f;
    GameObject& object = GameObject::Create("DebugLine");
    object.Add<DebugLine>().secondsLeft = seconds;
    auto& line = object.Add<LineRenderer>();
    for (Vec2 point : points)
        line.points.push_back(ToVec3(point, overTheFloor));
    line.isClosed = points.size() > 2;
    line.startColour = line.endColour = colour;
}

} // namespace

void DebugLines::Draw(Vec2 from, Vec2 to, Color colour, float seconds)
{
    Show({from, to}, colour, seconds);
}

void DebugLines::DrawBox(Vec2 centre, Vec2 size, Color colour, float seconds)
{
    Vec2 half = size * 0.5f, across(half.x, -half.y);
    Show({centre - half, centre - across, centre + half, centre + across}, colour, seconds);
}
