// The state of the whole game. Most gameplay code acts only while it is Playing.
#pragma once

enum class GameState {
    Menu, // no round is running: menus, scores, match results
    Playing,
    Paused,        // in local matches only
    TransitionOut, // somebody has won the round or match, and celebrates
    TransitionIn,  // the fighters appear one by one, and can't be controlled yet
    Loading,
};
