#include "ui/screens/InputCancasRoot.h"

#include "core/GameManager.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Touches.h"
#include "engine/ui/UIRect.h"
#include "fighters/Emoji.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "online/ServerConfig.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/MicrophoneAndVoice.h"

COMPONENT(InputCancasRoot)

namespace {

// The pause button in the corner of the screen.
class PauseButton : public Touchable {
public:
    void OnTouchClick(const Touch&) override
    {
        if (InputCancasRoot* root = InputCancasRoot::Instance())
            root->onClickPause();
    }
};
COMPONENT(PauseButton)

void Show(const Ref<GameObject>& object, bool shown)
{
    if (object)
        object->SetActive(shown);
}

} // namespace

void InputCancasRoot::OnCreated()
{
    instance = this;
    CanvasRect = gameObject().Parent() ? gameObject().Parent()->Get<UIRect>() : nullptr;
}

void InputCancasRoot::OnEnabled()
{
    if (SendEmoji* wheel = emoji ? emoji->Get<SendEmoji>() : nullptr)
        wheel->Init();
    const ServerConfig& server = ServerConfig::ins;
    if (voice)
        voice->SetState(server.mVoiceChat && server.mRemoteMode);
}

// Hides the stick and the buttons while the first player uses keys or a pad, since they cover a part of the
// arena. Nobody else on this screen can use them. They stay active, because keys and pads press them, too.
void InputCancasRoot::OnFrame()
{
    const GameManager* game = GameManager::Find();
    const bool isAlone = game && std::count_if(game->players.begin(), game->players.end(),
                                               [](const Player* each) { return each->IsPlayedHere(); }) == 1;
    InputMapping& input = World::Current().Get<InputMapping>();
    const InputPlayer& first = *input.Find(0);
    const bool isPointing = input.lastUsed < InputKind::Keys;
    if (isPointing || first.GetAxis("MoveHorizontal") != 0.0f || first.GetAxis("MoveVertical") != 0.0f)
        hasPointed = isPointing;
    bool areNeeded = isPointing || (hasPointed && !isAlone); // another player may have used the last device
    for (const GameObject* pointer : {Finger.Get(), Jump.Get(), teachAttack.Get()})
        areNeeded |= pointer && pointer->IsActive();
    for (const GameObject* control : {Joystick.Get(), Dash.Get(), Attack.Get(), Throw.Get()})
        if (auto* group = control ? control->Get<CanvasGroup>() : nullptr)
            group->alpha = areNeeded ? 1.0f : 0.0f;
}

// Shows all controls: the tutorial may have hidden some of them in the last match.
void InputCancasRoot::Init()
{
    UIMenuBase::Init();
    EndTeach();
    OnFrame(); // otherwise the first frame would show or hide them as in the last match
}

void InputCancasRoot::Resume()
{
    UIMenuBase::Resume();
    Init();
}

void InputCancasRoot::EndTeach()
{
    ShowOnly({&InputCancasRoot::Joystick, &InputCancasRoot::Dash, &InputCancasRoot::Attack,
              &InputCancasRoot::Throw, &InputCancasRoot::btnPause, &InputCancasRoot::emoji});
}

void InputCancasRoot::ShowOnly(std::initializer_list<Ref<GameObject> InputCancasRoot::*> shown)
{
    for (auto part : {&InputCancasRoot::Joystick, &InputCancasRoot::Dash, &InputCancasRoot::Attack,
                      &InputCancasRoot::Throw, &InputCancasRoot::btnPause, &InputCancasRoot::emoji,
                      &InputCancasRoot::Finger, &InputCancasRoot::Jump, &InputCancasRoot::teachAttack})
        Show(this->*part, std::find(shown.begin(), shown.end(), part) != shown.end());
}

void InputCancasRoot::onClickPause()
{
    UIManager& ui = UIManager::Instance();
    ui.Pause(nullptr);
    if (!ui.IsCurrent(MenuType::Pause)) // the pause menu hasn't opened
        return;
    Show(teachAttack, false);
}
