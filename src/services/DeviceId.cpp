#include "services/DeviceId.h"

#include "engine/data/Log.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Phone.h"

#include <random>

std::string DeviceId::getDeviceId()
{
    if (!chosen.empty())
        return chosen;
    constexpr std::string_view key = "DeviceId";
    std::string id = StoredSettings::GetText(key);
    if (id.empty()) {
        std::random_device chance;
        for (int i = 0; i < 4; ++i)
            id += fmt::format("{:08x}", chance());
        StoredSettings::SetText(key, id);
    }
    return id;
}

int DeviceId::getAndroidSDKInt()
{
    PhoneClass* bridge = World::Current().Get<Phone>().FindClass("com.qorvane.oaidsdk.OaidSDKBridge");
    if (!bridge)
        return 0;
    try {
        return std::get<int>(bridge->CallStatic("getAndroidSDKInt"));
    } catch (const std::exception& problem) {
        Log::Error("DeviceId[HasCachedAll] error: {0}", problem.what());
        return 0;
    }
}
