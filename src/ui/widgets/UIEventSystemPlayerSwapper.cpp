#include "ui/widgets/UIEventSystemPlayerSwapper.h"

#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIEventSystemPlayerSwapper)

namespace {

InputMapping& Input()
{
    return World::Current().Get<InputMapping>();
}

Vec2 PushOf(const InputPlayer& player)
{
    return glm::round(Vec2(player.GetAxis("UIHorizontal"), player.GetAxis("UIVertical")));
}

} // namespace

void UIEventSystemPlayerSwapper::AssignAllPlayersToEventSystem()
{
    potentialMasterPlayers.clear();
    for (const InputPlayer& player : Input().Players())
        potentialMasterPlayers.push_back(player.id);
    SwapFirstPlayerToEventSystem();
}

void UIEventSystemPlayerSwapper::AssignSpecificPlayerToEventSystem(InputPlayer* player)
{
    if (player && std::find(potentialMasterPlayers.begin(), potentialMasterPlayers.end(), player->id) ==
                      potentialMasterPlayers.end())
        potentialMasterPlayers.push_back(player->id);
}

void UIEventSystemPlayerSwapper::RemoveSpecificPlayerFromEventSystem(InputPlayer* player)
{
    if (player)
        std::erase(potentialMasterPlayers, player->id);
}

void UIEventSystemPlayerSwapper::ClearAllPlayersFromEventSystem()
{
    SwapEventSystemMasterPlayer(nullptr);
    potentialMasterPlayers.clear();
}

void UIEventSystemPlayerSwapper::SwapFirstPlayerToEventSystem()
{
    if (!Input().Players().empty())
        SwapEventSystemMasterPlayer(&Input().Players().front());
}

void UIEventSystemPlayerSwapper::SwapFirstPlayerPressingAnyButtonToEventSystem()
{
    if (InputPlayer* player = GetFirstPlayerPressingAnyButton())
        SwapEventSystemMasterPlayer(player);
}

void UIEventSystemPlayerSwapper::SwapEventSystemMasterPlayer(InputPlayer* player)
{
    const InputPlayer* before = GetCurrentMasterPlayer();
    for (InputPlayer& each : Input().Players())
        each.isPlaying = &each == player;
    if (player && player == before)
        return;
    if (UIMenuBase* menu = UIManager::Exists() ? UIManager::Instance().GetCurrentMenu() : nullptr)
        menu->UpdateMasterButtonPrompts();
}

InputPlayer* UIEventSystemPlayerSwapper::GetCurrentMasterPlayer()
{
    for (int id : potentialMasterPlayers) {
        InputPlayer* player = Input().Find(id);
        if (player && player->isPlaying) {
            masterPlayerID = id;
            return player;
        }
    }
    masterPlayerID = Input().Players().empty() ? -1 : 0;
    return Input().Find(masterPlayerID);
}

InputPlayer* UIEventSystemPlayerSwapper::GetFirstPlayerPressingAnyButton() const
{
    for (int id : potentialMasterPlayers)
        if (InputPlayer* player = Input().Find(id); player && player->GetAnyButtonDown())
            return player;
    return nullptr;
}

// A stick that stays in one direction counts only once. Otherwise a worn stick that never returns to the
// centre would keep all other players from the menus.
bool UIEventSystemPlayerSwapper::GetAnyUIButtonOrAxisInput(const InputPlayer& player)
{
    const Vec2 push = PushOf(player);
    if (push == Vec2(0.0f))
        usedPushes[size_t(player.id)] = push;
    return player.GetButtonDown("UISubmit") || player.GetButtonDown("UICancel") ||
           push != usedPushes[size_t(player.id)];
}

void UIEventSystemPlayerSwapper::OnFrame()
{
    if (potentialMasterPlayers.empty() && World::Current().Get<Selection>().AcceptsKeys())
        SwapFirstPlayerToEventSystem();
    const InputPlayer* pressing = GetFirstPlayerPressingAnyButton();
    // Records the screen at each press, since all players see the same one. Selection does so for the master.
    if (pressing && !pressing->isPlaying)
        World::Current().Get<Touches>().RecordScreen();
    const double now = GameClock().real;
    for (int id : potentialMasterPlayers) {
        InputPlayer* player = Input().Find(id);
        if (!player || !GetAnyUIButtonOrAxisInput(*player))
            continue;
        if (!player->isPlaying && now - timeOfLastSystemPlayerInput <= minTimeBetweenControllerSwaps)
            continue;
        timeOfLastSystemPlayerInput = now;
        usedPushes[size_t(id)] = PushOf(*player);
        if (!player->isPlaying) {
            SwapEventSystemMasterPlayer(player);
            World::Current().Get<Selection>().Advance();
        }
        return;
    }
}
