// Animations are content. A clip moves parts of an object away from their rest pose. A controller defines
// which clips an animator plays, depending on its parameters. The effects of all playing clips are added up,
// so a character can walk, aim and blink at the same time, and no transitions are needed.
//
//     clip Walk seconds=0.5 loop=true
//         part Hip move=0,0,0.1 wave=2              # two waves in each cycle
//         part Hip/Arm turn=30,0,0 keys=0,0,0.5,1,1,0 # or by keys: time, strength, ...
//         event Footstep at=0.25
//         event PlaySound at=0 text="event:/combat/hop"
//
//     controller Character
//         play Walk weight=MoveSpeed speed=MoveSpeed phase=WalkOffset
//         play ThrowLeft on=ThrowLeft mutes=Idle,Aim   # once, when the trigger is set
//         play Stunned while=IsStunned unless=IsFrozen fade=0.1
//         play Float on=Appear until=StopAppear
#pragma once

#include "engine/animation/Easing.h"
#include "engine/data/Fields.h"

struct ClipPart {
    std::string name;  // path from the animator's object, or the name of any part below it
    Vec3 move{0.0f};   // from the rest pose, at full strength
    Vec3 turn{0.0f};   // degrees
    Vec3 grow{0.0f};   // added to a scale of 1
    float wave = 0.0f; // number of waves in a cycle; 0: uses keys
    float phase = 0.0f;
    Curve keys; // strength over the cycle; times are 0 to 1. Without wave and keys: always full

    FIELDS(ClipPart, name, move, turn, grow, wave, phase, keys)
};

struct ClipEvent {
    std::string name;
    float at = 0.0f; // place in the cycle, 0 to 1
    std::string text;

    FIELDS(ClipEvent, name, at, text)
};

struct AnimationClip {
    float seconds = 1.0f;
    bool loop = false;
    std::vector<ClipPart> part;
    std::vector<ClipEvent> event;

    FIELDS(AnimationClip, seconds, loop, part, event)
};

struct ControllerPlay {
    EntryName<"clip"> name;               // the clip
    std::string on;                       // a trigger that starts it
    std::string until;                    // a trigger that ends it
    std::vector<std::string> whilst;      // parameters that must not be 0; written `while`
    std::vector<std::string> unless;      // parameters that must be 0
    std::string weight;                   // a parameter for its strength, 0 to 1
    std::string speed;                    // a parameter for its speed, 1: normal
    std::string phase;                    // a parameter added to its place in the cycle
    std::vector<EntryName<"clip">> mutes; // clips that have no effect while it plays
    float fade = 0.08f;                   // seconds to fade in or out

    FIELDS(ControllerPlay, name, on, until, whilst, unless, weight, speed, phase, mutes, fade)
};

struct Controller {
    std::vector<ControllerPlay> play;

    FIELDS(Controller, play)
};
