#include "input/FingerEmulator.h"

#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Touches.h"
#include "input/InputJoyStick.h"
#include "input/TouchButtons.h"

namespace {
constexpr int FirstFinger = 1000; // real fingers have lower numbers
enum Finger { Walk, Dash, Swing, Throw };
} // namespace

FingerEmulator::FingerEmulator(World& world) : mapping(world.Get<InputMapping>())
{
    // Registered before Touches exists, so that it runs first: a key then acts in the frame in which it is
    // pressed.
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
    Vec2 place = rect ? rect->LocalToScreen(rect->LocalArea().Middle()) : Vec2(0.0f);
    if (wanted && rect) {
        if (!down && touches->FindIntended(place) != widget)
            return; // a menu covers the control, or did until just now
        if (!down)
            touches->Down(FirstFinger + finger, place);
        touches->Move(FirstFinger + finger, place + offset);
    } else if (down && selection->HasMenu()) {
        touches->Cancel(FirstFinger + finger, place); // a menu has opened: nothing is thrown
    } else if (down) {
        touches->Up(FirstFinger + finger, place);
    }
    down = wanted && rect;
}

void FingerEmulator::Advance()
{
    // A notice may cover the match. Keys and controllers are then used for the notice.
    const bool areKeysForPlay = !selection->HasMenu();
    const InputPlayer& player = *mapping.Find(0);
    InputJoyStick* stick = InputJoyStick::ins();
    Vec2 walk(player.GetAxis("MoveHorizontal"), player.GetAxis("MoveVertical"));
    float reach = stick ? stick->mRadius : 0.0f;
    if (float length = glm::length(walk); length > 1.0f)
        walk /= length;
    Press(Walk, areKeysForPlay && walk != Vec2(0.0f), stick, walk * reach);
    Press(Dash, areKeysForPlay && player.GetButtonInPlay("Dash"), InputDash::ins);
    Press(Swing, areKeysForPlay && player.GetButtonInPlay("Swipe"), InputAttack::ins);
    // Ends the last press first: the button may have been released and pressed again since the last frame.
    if (player.GetButtonDown("Throw"))
        Press(Throw, false, InputThrow::ins);
    Press(Throw, areKeysForPlay && player.GetButtonInPlay("Throw"), InputThrow::ins);
}
