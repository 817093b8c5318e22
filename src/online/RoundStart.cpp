#include "online/RoundStart.h"

#include "engine/object/World.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"

#include <deque>

namespace {

constexpr double Ever = std::numeric_limits<double>::infinity();

std::deque<double> asked; // when the unanswered questions were sent
double earliest = -Ever, latest = Ever;

} // namespace

void RoundStart::Expect()
{
    earliest = -Ever;
    latest = ServerConfig::ins.mServerGameLoadOK ? GameClock().real : Ever;
    asked.clear();
    Ask();
}

// If the server is still waiting for other clients, it replies when the round starts.
void RoundStart::Ask()
{
    asked.push_back(GameClock().real);
    LoginHelper::sendLoadSceneOver(ServerConfig::ins.mMapId);
}

bool RoundStart::IsAnswered()
{
    return asked.empty();
}

void RoundStart::Heard(int64_t ranFor)
{
    constexpr int64_t longest = 600'000; // in milliseconds; limits what the server says
    const double ago = double(std::clamp<int64_t>(ranFor, 0, longest)) / 1000.0;
    latest = std::min(latest, GameClock().real - ago);
    if (ranFor <= 0)
        return asked.clear();
    if (asked.empty())
        return;
    earliest = std::max(earliest, asked.front() - ago);
    asked.pop_front();
}

double RoundStart::At()
{
    return earliest == -Ever ? latest : (earliest + latest) / 2.0;
}
