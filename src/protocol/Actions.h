// The actions of fighters and their discs that clients send to each other, one struct for each BrocastType.
// Other clients repeat them on their copy of the fighter. Also a fighter's death, as its client reports it
// and the server confirms it.
//
// In a message, an action is a list of ints and a list of floats. The fields of the struct fill them in
// order: ints, flags and enums go into the first list, floats and vectors into the second. So never move a
// field, and add new ones at the end. A field that is a list itself (Few) begins with its length.
//
// Read returns nothing for invalid input: an unknown type, lists that are too short, a flag that is neither 0
// nor 1, a position outside every arena. It ignores values after the last field, which may be left over from
// an earlier message.
#pragma once

#include "engine/data/Fields.h"
#include "protocol/PlayEnums.h"
#include "protocol/PlayerMetadata.h"
#include "protocol/PowerupType.h"
#include "protocol/ServerEnums.h"

#include <variant>

struct C2C_Actor_Brocast;
struct C2MP_Actor_Killed;
struct MP2C_Actor_Kill;

namespace Action {

#define ACTION(Type, ...)                                                                                    \
    static constexpr BrocastType kind = BrocastType::Sync##Type;                                             \
    FIELDS(Type, __VA_ARGS__)

// A list with room for 8 discs, since play must not allocate memory. Further entries are dropped.
template <class T>
class Few {
public:
    static constexpr size_t Most = 8;

    Few() = default;
    Few(std::initializer_list<T> all)
    {
        for (const T& entry : all)
            push_back(entry);
    }
    void push_back(const T& entry)
    {
        if (count < Most)
            entries[count++] = entry;
    }
    size_t size() const { return count; }
    const T& operator[](size_t index) const { return entries[index]; }
    const T* begin() const { return entries.data(); }
    const T* end() const { return begin() + count; }

private:
    std::array<T, Most> entries{};
    size_t count = 0;
};

// Where the fighter was and which way it faced when the action began, and the direction of the action.
struct Operation {
    Vec2 position{0.0f}, facing{0.0f}, direction{0.0f};
};

struct Dash : Operation {
    ACTION(Dash, position, facing, direction)
};
struct Attack : Operation {
    ACTION(Attack, position, facing, direction)
};
struct Throw : Operation {
    Vec2 discPosition{0.0f};
    float aimPower = 0.0f;
    int discId = 0;
    // The disc's curve, and its set of powerups when it was thrown: the fighter may have collected others
    // since. Not every client sends them.
    std::optional<float> spinAngle{};
    std::optional<int> discPowerup{};
    ACTION(Throw, position, facing, direction, discPosition, aimPower, discId, spinAngle, discPowerup)
};
struct ThrowHeldStart { // sent while aiming, at most once per physics step
    float aimTimer = 0.0f;
    ACTION(ThrowHeldStart, aimTimer)
};
struct ThrowHeldEnd : Operation {
    ACTION(ThrowHeldEnd, position, facing, direction)
};
struct Fall : Operation {
    ACTION(Fall, position, facing, direction)
};
struct FallEnd { // the fighter didn't fall after all
    bool isSaved = true;
    ACTION(FallEnd, isSaved)
};
struct Teleportal {
    int portalId = 0;
    ACTION(Teleportal, portalId)
};
struct Switch {
    int switchId = 0;
    // In ms since the round's start: what the switch moves depends on it. Not every client sends it.
    std::optional<int> roundTime{};
    ACTION(Switch, switchId, roundTime)
};
struct DestructableObstacle { // hit by a disc or a melee attack
    int obstacleId = 0;
    bool isMelee = false;
    Vec2 force{0.0f};
    ACTION(DestructableObstacle, obstacleId, isMelee, force)
};
struct IsFrozen {
    bool isFrozen = false;
    ACTION(IsFrozen, isFrozen)
};
struct IsFire {
    bool isOnFire = false, isSteaming = false;
    ACTION(IsFire, isOnFire, isSteaming)
};
struct Rivive {
    Vec3 position{0.0f};
    ACTION(Rivive, position)
};
struct Emoji {
    int index = 0;
    ACTION(Emoji, index)
};
struct Metadata { // statistics of the match so far, sent at the end of each round
    PlayerMetadata all;
    ACTION(Metadata, all)
};
// One of this client's fighters has hit a fighter of another client. That client decides whether it counts.
struct Strike {
    int victim = 0; // GamerInfo::IDInRoom
    int discId = 0; // 0: not hit by a disc
    ACTION(Strike, victim, discId)
};

struct Stun { // begins now
    float duration = 0.0f;
    Vec2 facing{0.0f};
    ACTION(Stun, duration, facing)
};
struct Gesture {
    GestureType type = GestureType::Wave;
    Vec2 facing{0.0f}; // only for waves and poses
    ACTION(Gesture, type, facing)
};

// Actions of discs, sent in the name of their owner.
struct ThrowState {
    int discId = 0;
    DiscMovement movement = DiscMovement::Throwing;
    bool isMiniDisc = false;
    Vec3 position{0.0f};
    std::optional<int> isGoldenDisc{}; // 1 if it is; not every client sends it
    std::optional<float> recall{};     // how strongly its owner calls it back, if they do
    ACTION(ThrowState, discId, movement, isMiniDisc, position, isGoldenDisc, recall)
};
struct ThrowPickedUp { // sent in the name of the player who takes the disc, if there is one
    PickType type = PickType::PickedUp;
    int discId = 0;
    DiscMovement movement = DiscMovement::Throwing;
    bool isMiniDisc = false;
    int discsInHand = 0;
    Vec3 position{0.0f};
    ACTION(ThrowPickedUp, type, discId, movement, isMiniDisc, discsInHand, position)
};
struct ThrowTeleportal {
    int discId = 0, portalId = 0;
    ACTION(ThrowTeleportal, discId, portalId)
};
struct ThrowStateChange { // a free disc comes to rest
    int discId = 0;
    int change = 0; // always 0
    ACTION(ThrowStateChange, discId, change)
};
struct MiniThrow {       // a disc bursts into pieces
    int discPowerup = 0; // set of PowerupType
    int discId = 0;
    Few<int> pieces;
    Vec2 direction{0.0f};
    Vec3 position{0.0f};
    ACTION(MiniThrow, discPowerup, discId, pieces, direction, position)
};
struct DroppedDisc {
    int discId = 0;
    bool isGoldenDisc = false;
    Vec3 direction{0.0f}, position{0.0f};
    FIELDS(DroppedDisc, discId, isGoldenDisc, direction, position)
};
struct DropDisc {
    DropType type = DropType::Bumped;
    Vec3 disarmDirection{0.0f};
    Few<DroppedDisc> discs;
    ACTION(DropDisc, type, disarmDirection, discs)
};

// The golden disc.
struct GoldsThrowState {
    int discId = 0;
    GoldenDiscState state = GoldenDiscState::No;
    bool isMiniDisc = false;
    Vec3 position{0.0f};
    ACTION(GoldsThrowState, discId, state, isMiniDisc, position)
};
struct SpawnGoldenDisc {
    int discId = 0;
    Vec3 position{0.0f};
    ACTION(SpawnGoldenDisc, discId, position)
};

// Powerups.
struct SelectPower {
    PowerupType power = PowerupType::None;
    ACTION(SelectPower, power)
};
struct PowerupDisguise {
    bool isDisguised = false;
    int prop = 0;
    ACTION(PowerupDisguise, isDisguised, prop)
};
struct PowerupTeleport {
    int discId = 0;
    ACTION(PowerupTeleport, discId)
};
struct ShrinkingBounds {
    Vec3 position{0.0f};
    std::optional<float> roundTime{}; // seconds since the round's start; not every client sends it
    ACTION(ShrinkingBounds, position, roundTime)
};
struct Shield {
    ShieldHit hit = ShieldHit::FireCell;
    Vec2 direction{0.0f}, spark{0.0f}; // only for ShieldHit::Disc

    static constexpr BrocastType kind = BrocastType::SyncShield;
    template <class Self, class Visit>
    static void VisitFields(Self& self, Visit&& visit)
    {
        visit("hit", self.hit);
        if (self.hit == ShieldHit::Disc) {
            visit("direction", self.direction);
            visit("spark", self.spark);
        }
    }
};

#undef ACTION

using Any = std::variant<Dash, Attack, Throw, ThrowHeldStart, ThrowHeldEnd, Fall, FallEnd, Teleportal, Switch,
                         DestructableObstacle, IsFrozen, IsFire, Rivive, Emoji, Strike, Stun, Gesture,
                         ThrowState, ThrowPickedUp, ThrowTeleportal, ThrowStateChange, MiniThrow, DropDisc,
                         GoldsThrowState, SpawnGoldenDisc, SelectPower, PowerupDisguise, PowerupTeleport,
                         ShrinkingBounds, Shield, Metadata>;

} // namespace Action

// One action of any type, to be read with std::visit.
struct FighterAction : Action::Any {
    using Action::Any::Any;

    static bool IsKnown(int type); // false for a BrocastType that only newer versions of the game have
    static std::optional<FighterAction> Read(const C2C_Actor_Brocast& from);
    void Write(C2C_Actor_Brocast& to) const; // sets the type and the lists, not the user id
};

struct Death {
    ServerKillerType type = ServerKillerType::None;
    bool isGoldenDisc = false;                          // only for Disc1 and Telefrag
    DiscMovement discMovement = DiscMovement::Throwing; // only for Disc1
    Vec3 from{0.0f};                                    // only for Disc1 and Explosion: its position

    static std::optional<Death> Read(const C2MP_Actor_Killed& from);
    static std::optional<Death> Read(const MP2C_Actor_Kill& from);
    void Write(C2MP_Actor_Killed& to) const;

    template <class Self, class Visit>
    static void VisitFields(Self& self, Visit&& visit)
    {
        bool isDisc = self.type == ServerKillerType::Disc1;
        if (isDisc || self.type == ServerKillerType::Telefrag)
            visit("isGoldenDisc", self.isGoldenDisc);
        if (isDisc)
            visit("discMovement", self.discMovement);
        if (isDisc || self.type == ServerKillerType::Explosion)
            visit("from", self.from);
    }
};
