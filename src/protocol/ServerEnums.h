// Enums that are sent in messages, as numbers.
#pragma once

// How the players of an online match find each other. Ranked matches count for the rank ladder.
enum class MatchmakingType : int { Normal, Ranked };

// The phase of an online room.
enum class ServerGameState : int {
    None,
    Idle,
    ModeVote,
    TeamSelect,
    Wait,
    Ready,
    InGame,
    Settle,
    Power,
    GameOver
};

// What killed a fighter.
enum class ServerKillerType : int {
    None,
    Melee1, // a swing
    Melee2, // a teammate's swing, which only kills a frozen fighter
    Melee3, // a wall or an obstacle: a frozen fighter slid into it
    Fall,
    Disc1, // a disc
    Disc2, // a disc of a teammate or without an owner, which only kills a frozen fighter
    Squished,
    Outofbounds,
    Explosion,
    Telefrag,
    Fire
};

enum class TeamBrocastType : int { None, MatchEnd };

// An action of a fighter, which other clients repeat on their copy of it.
enum class BrocastType : int {
    None,
    SyncDash,
    SyncAttack,
    SyncThrow,
    SyncThrowHeldStart,
    SyncThrowHeldEnd,
    SyncFall,
    SyncThrowState,
    SyncThrowPickedUp,
    SyncThrowTeleportal,
    SyncSwitch,
    SyncTeleportal,
    SyncGoldsThrowState,
    SyncPowerupDisguise,
    SyncPowerupTeleport,
    SyncMiniThrow,
    SyncIsFrozen,
    SyncShield,
    SyncIsFire,
    SyncDestructableObstacle,
    SyncThrowStateChange,
    SyncDropDisc,
    SyncRivive,
    SyncShrinkingBounds,
    SyncSpawnGoldenDisc,
    SyncFallEnd,
    SyncSelectPower,
    SyncEmoji,
    SyncMetadata,
    SyncStrike,
    SyncStun,
    SyncGesture
};
