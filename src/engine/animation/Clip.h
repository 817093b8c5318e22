// How things move by themselves is data. A clip bends parts of an object away from their rest pose; a
// controller says which clips an animator plays, moved by its parameters. All clips that play add up, so a
// body walks, aims and blinks at once without a table of transitions.
//
//     clip Walk seconds=0.5 loop=true
//         part Hip move=0,0,0.1 wave=2              # swings twice in a round
//         part Hip/Arm turn=30,0,0 keys=0,0,0.5,1,1,0 # or follows keys: time, strength, ...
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
    float wave = 0.0f; // swings in a round; 0: see keys
    float phase = 0.0f;
    Curve keys; // strength over the round, 0 to 1; neither wave nor keys: full strength throughout

    FIELDS(ClipPart, name, move, turn, grow, wave, phase, keys)
};

struct ClipEvent {
    std::string name;
    float at = 0.0f; // share of the round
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
    std::string speed;                    // a parameter for its pace
    std::string phase;                    // a parameter added to its place in the round
    std::vector<EntryName<"clip">> mutes; // clips that rest while it plays
    float fade = 0.08f;                   // seconds to come and go

    FIELDS(ControllerPlay, name, on, until, whilst, unless, weight, speed, phase, mutes, fade)
};

struct Controller {
    std::vector<ControllerPlay> play;

    FIELDS(Controller, play)
};
