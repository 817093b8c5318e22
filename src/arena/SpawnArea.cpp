#include "arena/SpawnArea.h"

#include "core/GameManager.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"

#include <charconv>

SpawnArea SpawnArea::OfFirstPlayer()
{
    SpawnArea area;
    const auto& players = GameManager::Instance().players;
    const GameObject* point = players.empty() ? nullptr : players[0]->playerSpawnPoint.Get();
    const GameObject* around = point ? point->Parent() : nullptr;
    if (!around)
        return area;
    std::string_view number = around->Name();
    number.remove_prefix(std::min<size_t>(number.size(), 3));
    std::from_chars(number.data(), number.data() + number.size(), area.number);
    area.center = around->Find("Center");
    return area;
}
