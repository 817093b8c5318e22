#include "tools/online/IgnoredMessage.h"

#include "core/GameManager.h"
#include "fighters/Player.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"

#include <stdexcept>

namespace {

constexpr auto Death = GameMode::death, Team = GameMode::team, Golden = GameMode::golden;

constexpr IgnoredMessage Action(std::string_view name, BrocastType type, std::string_view symptom,
                                GameMode mode = Team, int seedOffset = 0,
                                PowerupType power = PowerupType::None)
{
    return {name, symptom, mode, C2C_Actor_Brocast::opcode, int(type), seedOffset, power};
}

// The other kinds aren't listed: the next message makes up for a lost one, or only an effect is missing.
constexpr IgnoredMessage kinds[] = {
    {"position", "never been", Death, MP2C_Actor_SyncPR_Ntt::opcode},
    {"death", "dead", Death, MP2C_Actor_Kill::opcode},
    {"powerup", "powerups", Team, C2C_PowerUpGet::opcode, 0, 1},
    {"golden holder", "golden disc", Golden, C2C_Actor_SwitchGoldState::opcode},
    Action("dash", BrocastType::SyncDash, "Dash"),
    Action("swing", BrocastType::SyncAttack, "Swing"),
    Action("aim", BrocastType::SyncThrowHeldStart, "Aim", Golden, 17),
    Action("throw", BrocastType::SyncThrow, "Throw"),
    Action("flight", BrocastType::SyncThrowState, "Disc"),
    Action("pick-up", BrocastType::SyncThrowPickedUp, "discs"),
    Action("drop", BrocastType::SyncDropDisc, "Disc"),
    Action("burst", BrocastType::SyncMiniThrow, "Disc", Team, 0, PowerupType::MultiDisc),
    Action("portal", BrocastType::SyncTeleportal, "Jump", Golden, 9),
    Action("fall", BrocastType::SyncFall, "Fall", Golden, 3),
    Action("fall's end", BrocastType::SyncFallEnd, "falling", Golden),
    Action("switch", BrocastType::SyncSwitch, "Block", Team, 7),
    Action("scenery", BrocastType::SyncDestructableObstacle, "Scenery", Team, 3),
    Action("boundary", BrocastType::SyncShrinkingBounds, "Boundary", Team, 6),
    Action("disguise", BrocastType::SyncPowerupDisguise, "disguised", Team, 2, PowerupType::Disguise),
    Action("ice", BrocastType::SyncIsFrozen, "frozen", Team, 6, PowerupType::SlimeDisc),
    Action("fire", BrocastType::SyncIsFire, "burning", Team, 6),
    Action("shield", BrocastType::SyncShield, "shielded", Team, 3),
    Action("card", BrocastType::SyncSelectPower, "powerups"),
    Action("metadata", BrocastType::SyncMetadata, "awards", Team, 2),
};

bool IsOwn(int64_t user)
{
    const Player* player = GameManager::Instance().getPlayer(user);
    return player && player->IsControlledHere();
}

} // namespace

std::span<const IgnoredMessage> IgnoredMessage::All()
{
    return kinds;
}

const IgnoredMessage& IgnoredMessage::Find(std::string_view name)
{
    std::string names;
    for (const IgnoredMessage& one : kinds) {
        if (one.name == name)
            return one;
        names += fmt::format("\n  {}", one.name);
    }
    throw std::runtime_error(fmt::format("--ignore must be all or one of these:{}", names));
}

bool IgnoredMessage::Matches(const MessageKind& kind, const void* message) const
{
    if (kind.opcode != opcode)
        return false;
    if (const auto* action = As<C2C_Actor_Brocast>(kind, message))
        return action->Type == type && !IsOwn(action->UserID);
    if (const auto* death = As<MP2C_Actor_Kill>(kind, message))
        return !IsOwn(death->Killed);
    if (const auto* taken = As<C2C_PowerUpGet>(kind, message))
        return !IsOwn(taken->UserId);
    if (const auto* golden = As<C2C_Actor_SwitchGoldState>(kind, message))
        return !IsOwn(golden->UserID);
    return true; // positions are applied to copies only
}
