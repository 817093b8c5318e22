#include "online/RoundStart.h"

#include "engine/object/World.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"

#include <deque>

namespace {

constexpr double Infinity = std::numeric_limits<double>::infinity();

std::deque<double> requestTimes; // when the unanswered questions were sent
double earliest = -Infinity, latest = Infinity;

} // namespace

void RoundStart::Reset()
{
    earliest = -Infinity;
    latest = ServerConfig::ins.mServerGameLoadOK ? GameClock().real : Infinity;
    requestTimes.clear();
    RequestRunningTime();
}

// If the server is still waiting for other clients, it replies when the round starts.
void RoundStart::RequestRunningTime()
{
    requestTimes.push_back(GameClock().real);
    LoginHelper::sendLoadSceneOver(ServerConfig::ins.mMapId);
}

bool RoundStart::HasReply()
{
    return requestTimes.empty();
}

void RoundStart::OnRunningTime(int64_t runningTime)
{
    constexpr int64_t longest = 600'000; // in milliseconds; limits what the server says
    const double seconds = double(std::clamp<int64_t>(runningTime, 0, longest)) / 1000.0;
    latest = std::min(latest, GameClock().real - seconds);
    if (runningTime <= 0)
        return requestTimes.clear();
    if (requestTimes.empty())
        return;
    earliest = std::max(earliest, requestTimes.front() - seconds);
    requestTimes.pop_front();
}

double RoundStart::EstimatedTime()
{
    return earliest == -Infinity ? latest : (earliest + latest) / 2.0;
}
