#include "tools/online/Deafness.h"

#include "core/GameManager.h"
#include "fighters/Player.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"

#include <stdexcept>

namespace {

constexpr auto Death = MatchPlan::Mode::death, Team = MatchPlan::Mode::team, Golden = MatchPlan::Mode::golden;

constexpr Deafness An(std::string_view name, BrocastType type, std::string_view sign,
                      MatchPlan::Mode mode = Team, int later = 0, PowerupType power = PowerupType::None)
{
    return {name, sign, mode, C2C_Actor_Brocast::opcode, int(type), later, power};
}

// The other kinds aren't listed: the next message makes up for a lost one, or only an effect is missing.
constexpr Deafness kinds[] = {
    {"position", "never been", Death, MP2C_Actor_SyncPR_Ntt::opcode},
    {"death", "dead", Death, MP2C_Actor_Kill::opcode},
    {"powerup", "powerups", Team, C2C_PowerUpGet::opcode, 0, 1},
    {"golden holder", "golden disc", Golden, C2C_Actor_SwitchGoldState::opcode},
    An("dash", BrocastType::SyncDash, "Dash"),
    An("swing", BrocastType::SyncAttack, "Swing"),
    An("aim", BrocastType::SyncThrowHeldStart, "Aim", Golden, 17),
    An("throw", BrocastType::SyncThrow, "Throw"),
    An("flight", BrocastType::SyncThrowState, "Disc"),
    An("pick-up", BrocastType::SyncThrowPickedUp, "discs"),
    An("drop", BrocastType::SyncDropDisc, "Disc"),
    An("burst", BrocastType::SyncMiniThrow, "Disc", Team, 0, PowerupType::MultiDisc),
    An("portal", BrocastType::SyncTeleportal, "Jump", Golden, 9),
    An("fall", BrocastType::SyncFall, "Fall", Golden, 3),
    An("fall's end", BrocastType::SyncFallEnd, "falling", Golden),
    An("switch", BrocastType::SyncSwitch, "Block", Team, 7),
    An("scenery", BrocastType::SyncDestructableObstacle, "Scenery", Team, 3),
    An("boundary", BrocastType::SyncShrinkingBounds, "Boundary", Team, 6),
    An("disguise", BrocastType::SyncPowerupDisguise, "disguised", Team, 2, PowerupType::Disguise),
    An("ice", BrocastType::SyncIsFrozen, "frozen", Team, 6),
    An("fire", BrocastType::SyncIsFire, "burning", Team, 6),
    An("shield", BrocastType::SyncShield, "shielded", Team, 3),
    An("card", BrocastType::SyncSelectPower, "powerups"),
    An("deeds", BrocastType::SyncDeeds, "praised", Team, 2),
};

bool IsOwn(int64_t user)
{
    const Player* player = GameManager::Instance().getPlayer(user);
    return player && player->Decides();
}

template <class Message>
const Message* As(const MessageKind& kind, const void* message)
{
    return kind.opcode == Message::opcode ? static_cast<const Message*>(message) : nullptr;
}

} // namespace

std::span<const Deafness> Deafness::All()
{
    return kinds;
}

const Deafness& Deafness::Find(std::string_view name)
{
    std::string names;
    for (const Deafness& one : kinds) {
        if (one.name == name)
            return one;
        names += fmt::format("\n  {}", one.name);
    }
    throw std::runtime_error(fmt::format("A client can ignore:{}", names));
}

bool Deafness::IsTo(const MessageKind& kind, const void* message) const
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
