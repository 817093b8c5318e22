// Decides which input player drives the menus: whoever uses them once the one before has rested for a moment.
// The master is marked as playing, all others are not.
#pragma once

#include "engine/object/World.h"

class InputPlayer;

class UIEventSystemPlayerSwapper : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Managers;

    void AssignAllPlayersToEventSystem(); // everybody may take over; the first one is master
    void AssignSpecificPlayerToEventSystem(InputPlayer* player);
    void RemoveSpecificPlayerFromEventSystem(InputPlayer* player);
    void ClearAllPlayersFromEventSystem();
    void SwapFirstPlayerToEventSystem();
    void SwapFirstPlayerPressingAnyButtonToEventSystem();
    void SwapEventSystemMasterPlayer(InputPlayer* player); // none: nobody drives them
    InputPlayer* GetCurrentMasterPlayer();                 // none only without any input player
    InputPlayer* GetFirstPlayerPressingAnyButton() const;
    bool GetAnyUIButtonOrAxisInput(const InputPlayer& player); // new in this frame, or not heard yet

    void OnStart() override { AssignAllPlayersToEventSystem(); }
    void OnFrame() override;

    double timeOfLastSystemPlayerInput = 0.0; // real time
    static constexpr float minTimeBetweenControllerSwaps = 0.2f;
    std::vector<int> potentialMasterPlayers; // by id, in the order in which they came
    int masterPlayerID = 0;                  // of the master found last; -1: there are no players

private:
    std::array<Vec2, 6> pushesHeard{}; // by player's id, while his stick stays there
};
