#include "online/PlayerManager.h"

#include "core/GameManager.h"
#include "core/Roster.h"
#include "online/RandomNames.h"
#include "protocol/messages/MatchMessages.h"

namespace {
constexpr int HatCount = 32;

// The server counts characters on and on; whatever it says, somebody of the roster plays.
int InRoster(int characterId)
{
    const int size = int(Roster::characterLoadTypes().size());
    return size ? (characterId % size + size) % size : characterId;
}

UserInfo FromServer(const GamerInfo& gamer)
{
    UserInfo info;
    info.UserID = gamer.UserID;
    info.UserName = gamer.Bundle->Name;
    info.CharacterId = InRoster(gamer.Bundle->CharacterId);
    info.HeadId = gamer.Bundle->HeadId >= 0 && gamer.Bundle->HeadId <= HatCount ? gamer.Bundle->HeadId : 0;
    info.RoomIndex = gamer.IDInRoom;
    info.isBot = gamer.IsBot == 1;
    info.botDifficulty = gamer.BotDiffculty;
    info.AccountID = gamer.Bundle->AccountID;
    return info;
}
} // namespace

PlayerManager& PlayerManager::Instance()
{
    static PlayerManager store;
    return store;
}

void PlayerManager::setMyPlayer(const GamerInfo& gamer)
{
    roleData.info = FromServer(gamer);
    AddPlayer(gamer);
}

void PlayerManager::AddPlayer(const GamerInfo& gamer)
{
    if (ContainsKey(gamer.UserID))
        return;
    auto info = std::make_shared<UserInfo>(FromServer(gamer));
    if (info->isBot || info->UserName.empty())
        info->UserName = RandomNames::GetRandomName(gamer.Bundle->CharacterId);
    players.push_back(std::move(info));
}

void PlayerManager::RemovePlayer(int64_t userId)
{
    if (int index = getPlayerIndex(userId); index >= 0)
        players.erase(players.begin() + index);
}

void PlayerManager::ClearPlayer()
{
    players.clear();
    settleRank = nullptr;
}

std::shared_ptr<UserInfo> PlayerManager::getPlayer(int64_t userId) const
{
    int index = getPlayerIndex(userId);
    return index >= 0 ? players[size_t(index)] : nullptr;
}

int PlayerManager::getPlayerIndex(int64_t userId) const
{
    auto found =
        std::find_if(players.begin(), players.end(), [&](auto& info) { return info->UserID == userId; });
    return found == players.end() ? -1 : int(found - players.begin());
}

bool PlayerManager::checkmyPlayerRoomIdIsMax() const
{
    int lowest = std::numeric_limits<int>::max();
    for (auto& info : players)
        if (!info->isBot)
            lowest = std::min(lowest, info->RoomIndex);
    return lowest == roleData.info.RoomIndex;
}
