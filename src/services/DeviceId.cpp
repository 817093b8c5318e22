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
