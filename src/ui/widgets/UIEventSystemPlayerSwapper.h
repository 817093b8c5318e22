// Decides which input player controls the menus. This player is called the master. Another player becomes
// master by pressing something after the current one has been idle for a moment. Only the master has
// isPlaying set.
#pragma once

#include "engine/object/World.h"

class InputPlayer;

class UIEventSystemPlayerSwapper : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Managers;

    void AssignAllPlayersToEventSystem(); // all players may become master; the first one does at once
    void AssignSpecificPlayerToEventSystem(InputPlayer* player);
    void RemoveSpecificPlayerFromEventSystem(InputPlayer* player);
    void ClearAllPlayersFromEventSystem();
    void SwapFirstPlayerToEventSystem();
    void SwapFirstPlayerPressingAnyButtonToEventSystem();
    void SwapEventSystemMasterPlayer(InputPlayer* player); // null: nobody controls the menus
    InputPlayer* GetCurrentMasterPlayer();                 // null only if there are no input players
    InputPlayer* GetFirstPlayerPressingAnyButton() const;
    bool GetAnyUIButtonOrAxisInput(const InputPlayer& player); // ignores input that was used before

    void OnStart() override { AssignAllPlayersToEventSystem(); }
    void OnFrame() override;

    double timeOfLastSystemPlayerInput = 0.0; // real time
    static constexpr float minTimeBetweenControllerSwaps = 0.2f;
    std::vector<int> potentialMasterPlayers; // ids of the players who may become master
    int masterPlayerID = 0;                  // id of the last known master; -1: no input players

private:
    // By player id: the direction of the stick that was used last, or zero once the stick was released.
    std::array<Vec2, 6> usedPushes{};
};
