// What a fighter does, as the other clients hear of it: one record for each BrocastType, which they repeat on
// their copy of the fighter. And how a fighter died, as its client reports it and the server confirms it.
//
// On the wire an action is a list of whole numbers and one of fractions. A record's fields fill them in their
// order: numbers, flags and enums the first, floats and vectors the second; a list says its length before its
// entries. So a field's place never changes, and a new one comes last.
//
// Read answers none for what no fighter does: a kind that doesn't exist, lists that are too short, a flag
// that is neither 0 nor 1, a place outside every arena. What stands behind the last field is left over from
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

// Discs that fly or fall apart at once: never more, so that no fight asks for memory for them.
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

// Where the fighter was and looked when it began, and where that leads.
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
    // How much it curves, and a set: what he takes up meanwhile is none of its powers. Not every client says
    // it.
    std::optional<float> spinAngle{};
    std::optional<int> discPowerup{};
    ACTION(Throw, position, facing, direction, discPosition, aimPower, discId, spinAngle, discPowerup)
};
struct ThrowHeldStart { // in every frame of an aim
    float aimTimer = 0.0f;
    ACTION(ThrowHeldStart, aimTimer)
};
struct ThrowHeldEnd : Operation {
    ACTION(ThrowHeldEnd, position, facing, direction)
};
struct Fall : Operation {
    ACTION(Fall, position, facing, direction)
};
struct FallEnd { // saved
    bool isSaved = true;
    ACTION(FallEnd, isSaved)
};
struct Teleportal {
    int portalId = 0;
    ACTION(Teleportal, portalId)
};
struct Switch {
    int switchId = 0;
    std::optional<int> roundTime{}; // when, in ms: what it moves depends on it; not every client says it
    ACTION(Switch, switchId, roundTime)
};
struct DestructableObstacle { // knocked, by a disc or a swing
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
struct Deeds { // all that he did in the match until now, at a round's end
    PlayerMetadata all;
    ACTION(Deeds, all)
};
struct Strike {     // he sees another client's fighter struck: that one's client decides
    int victim = 0; // his place in the room
    int discId = 0; // 0: by himself
    ACTION(Strike, victim, discId)
};

// Discs, in the name of their player.
struct ThrowState {
    int discId = 0;
    DiscMovement movement = DiscMovement::Throwing;
    bool isMiniDisc = false;
    Vec3 position{0.0f};
    std::optional<int> isGoldenDisc{}; // 1 if it is; not every client says so
    ACTION(ThrowState, discId, movement, isMiniDisc, position, isGoldenDisc)
};
struct ThrowPickedUp {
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
    int change = 0; // there is no other
    ACTION(ThrowStateChange, discId, change)
};
struct MiniThrow {       // a disc bursts into pieces
    int discPowerup = 0; // a set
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
    std::optional<float> roundTime{}; // when, in seconds; not every client says it
    ACTION(ShrinkingBounds, position, roundTime)
};
struct Shield {
    ShieldHit hit = ShieldHit::FireCell;
    Vec2 direction{0.0f}, spark{0.0f}; // a disc's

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

using Any =
    std::variant<Dash, Attack, Throw, ThrowHeldStart, ThrowHeldEnd, Fall, FallEnd, Teleportal, Switch,
                 DestructableObstacle, IsFrozen, IsFire, Rivive, Emoji, Strike, ThrowState, ThrowPickedUp,
                 ThrowTeleportal, ThrowStateChange, MiniThrow, DropDisc, GoldsThrowState, SpawnGoldenDisc,
                 SelectPower, PowerupDisguise, PowerupTeleport, ShrinkingBounds, Shield, Deeds>;

} // namespace Action

// Any of the actions: std::visit tells which.
struct FighterAction : Action::Any {
    using Action::Any::Any;

    static std::optional<FighterAction> Read(const C2C_Actor_Brocast& from);
    void Write(C2C_Actor_Brocast& to) const; // its type and lists
};

struct Death {
    ServerKillerType type = ServerKillerType::None;
    bool isGoldenDisc = false;                          // Disc1, Telefrag
    DiscMovement discMovement = DiscMovement::Throwing; // Disc1
    Vec3 from{0.0f};                                    // Disc1, Explosion: where that was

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
