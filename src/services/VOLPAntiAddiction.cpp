#include "services/VOLPAntiAddiction.h"

#include "engine/data/Log.h"
#include "engine/device/Phone.h"

COMPONENT(VOLPAntiAddiction)

void VOLPAntiAddiction::OnCreated()
{
    gameObject().MoveToScene(World::Current().LastingScene());
    if (!SDKConfig::ins.mOpenVolp)
        return;
    gameid = SDKConfig::ins.mGameId_Volp;
    volpMainActivity = World::Current().Get<Phone>().FindClass("com.qorvane.myapplication.VOLPAntiAddiction");
    if (!volpMainActivity)
        return;
    try {
        volpMainActivity->CallStatic("init", {gameid, PhoneActivity()});
    } catch (const std::exception& problem) {
        Log::Error("-/-失败-:{0}", problem.what());
    }
}
