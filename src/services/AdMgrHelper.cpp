// There is no advertising network yet. A reward advert counts as watched in the next frame, so that what
// players earn by adverts stays within reach; the other kinds have none to show.
#include "services/AdMgrHelper.h"

#include "engine/object/World.h"
#include "online/ConfigDyncmicClient.h"

#include <chrono>

namespace {
using Time = std::chrono::steady_clock;

Time::time_point lastDieAD = Time::now();

Sequence Watch(std::function<void()> successCall)
{
    co_await NextFrame();
    successCall();
}
} // namespace

bool AdMgrHelper::ShowAD(int type, std::function<void()> successCall, std::function<void()>)
{
    if (type != 3 || !ConfigDyncmicClient::ins.EnableADReward)
        return false;
    if (successCall)
        World::Current().Start(Watch(std::move(successCall)));
    return true;
}

bool AdMgrHelper::checkDieADCanShow()
{
    return Time::now() - lastDieAD >= std::chrono::seconds(ConfigDyncmicClient::ins.EnableADDieIntervalTime);
}

void AdMgrHelper::setDieADShowTime()
{
    lastDieAD = Time::now();
}
