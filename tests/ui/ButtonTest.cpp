// Visual feedback of the game's buttons.
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "tests/core/MatchFixture.h"

namespace {

using Buttons = MatchTest;

TEST_F(Buttons, FlashWhenPressedWithOrWithoutText)
{
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    for (const char* kind : {"Button", "IconButton"}) {
        GameObject& button = Template::Find(kind)->Make(&canvas);
        world.Run(0.1);
        const Color& face = button.Find("Face")->Get<Image>()->color;
        const Color rest = face;
        button.Get<Button>()->OnSubmit(By::Touch);
        EXPECT_NE(face, rest) << kind;
        world.Run(0.5);
        EXPECT_EQ(face, rest) << kind;
    }
}

} // namespace
