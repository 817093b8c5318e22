#include "input/FingerEmulator.h"

#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Touches.h"
#include "input/InputJoyStick.h"
#include "input/TouchButtons.h"

namespace {
constexpr int FirstFinger = 1000; // far from any real one
enum Finger { Walk, Dash, Swing, Throw };
} // namespace

FingerEmulator::FingerEmulator(World& world) : mapping(world.Get<InputMapping>())
{
    // Where it comes before the touches, a key acts in the very frame in which it is pressed.
    world.At(Stage::Input, [this] { Advance(); });
    touches = &world.Get<Touches>();
    selection = &world.Get<Selection>();
}

void FingerEmulator::Press(int finger, bool wanted, const Component* widget, Vec2 offset)
{
    bool& down = isDown[size_t(finger)];
    UIRect* rect = widget && widget->IsActiveAndEnabled() ? widget->Get<UIRect>() : nullptr;
    if (!rect && !down)
        return;
    Vec2 place = rect ? rect->LocalToScreen(rect->Inside().Middle()) : Vec2(0.0f);
    if (wanted && rect) {
        if (!down && touches->FindMeant(place) != widget)
            return; // a menu lies over it, or has just gone
        if (!down)
            touches->Down(FirstFinger + finger, place);
        touches->Move(FirstFinger + finger, place + offset);
    } else if (down && selection->HasMenu()) {
        touches->Cancel(FirstFinger + finger, place); // he has let go of nothing, and throws nothing
    } else if (down) {
        touches->Up(FirstFinger + finger, place);
    }
    down = wanted && rect;
}

void FingerEmulator::Advance()
{
    // Over a match may lie a notice, which keys and pads then drive.
    const bool fights = !selection->HasMenu();
    const InputPlayer& player = *mapping.Find(0);
    InputJoyStick* stick = InputJoyStick::ins();
    Vec2 walk(player.GetAxis("MoveHorizontal"), player.GetAxis("MoveVertical"));
    float reach = stick ? stick->mRadius : 0.0f;
    if (float length = glm::length(walk); length > 1.0f)
        walk /= length;
    Press(Walk, fights && walk != Vec2(0.0f), stick, walk * reach);
    Press(Dash, fights && player.GetButtonInPlay("Dash"), InputDash::ins);
    Press(Swing, fights && player.GetButtonInPlay("Swipe"), InputAttack::ins);
    if (player.GetButtonDown("Throw")) // he may have let go since the last frame
        Press(Throw, false, InputThrow::ins);
    Press(Throw, fights && player.GetButtonInPlay("Throw"), InputThrow::ins);
}
