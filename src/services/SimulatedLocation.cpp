#include "services/SimulatedLocation.h"

#include "engine/data/StoredSettings.h"
#include "services/DeviceId.h"

namespace {
constexpr std::string_view IsOn = "IsLocationOn";
} // namespace

SimulatedLocation::SimulatedLocation(World& world)
{
    auto& methods = world.Get<Phone>().Register("com.qorvane.oaidsdk.OaidSDKBridge").methods;
    for (const char* name : {"bind", "InitLocation", "showToast"})
        methods[name] = [](auto&) { return PhoneValue(); };
    methods["openActivity"] = [](auto&) { // stands for the phone's settings
        StoredSettings::SetInt(IsOn, 1);
        return PhoneValue();
    };
}

void SimulatedLocation::Choose(const std::string& place)
{
    const std::optional<Value> degrees = Value::FromJson("[" + place + "]");
    Vec2 where;
    if (!degrees || !ReadValue(*degrees, where) || std::abs(where.x) > 90.0f || std::abs(where.y) > 180.0f)
        throw std::runtime_error(fmt::format(
            "'{}' isn't a location. Use latitude and longitude, such as 39.9042,116.4074", place));
    chosen = where;
}

bool SimulatedLocation::IsEnabledByUser() const
{
    return chosen || StoredSettings::GetInt(IsOn) == 1;
}

LocationService::Fix SimulatedLocation::LastFix() const
{
    constexpr size_t Steps = 1000;
    constexpr float Step = 0.006f / Steps; // degrees, about 0.7 m
    const size_t own = std::hash<std::string>()(DeviceId::getDeviceId());
    const Vec2 where = chosen.value_or(Step * Vec2(float(own % Steps), float(own / Steps % Steps)));
    return {where.x, where.y, 0.0f, 0.0f, 0.0};
}
