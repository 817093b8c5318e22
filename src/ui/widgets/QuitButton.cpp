#include "ui/widgets/QuitButton.h"

#include "engine/device/Screen.h"

COMPONENT(QuitButton)

void QuitButton::QuitProgram()
{
    World::Current().Get<Screen>().wantsToQuit = true;
}
