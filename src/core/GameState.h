// What the game is doing as a whole. Most of play acts only while Playing.
#pragma once

enum class GameState {
    Menu, // no round in play: menus, scores, the match's end
    Playing,
    Paused,        // in local matches only
    TransitionOut, // the match is decided and celebrated
    TransitionIn,  // the fighters appear one by one; they can walk already
    Loading,
};
