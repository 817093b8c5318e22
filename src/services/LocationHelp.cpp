#include "services/LocationHelp.h"

#include "engine/data/Log.h"

#include <charconv>
#include <cmath>

COMPONENT(LocationHelp)

namespace {

// Reads a number with a decimal point, which phones use here in all languages. Returns false if it is invalid
// or beyond `limit`.
bool ReadDegrees(std::string_view text, double limit, double& into)
{
    double degrees = 0.0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), degrees);
    if (error != std::errc() || end != text.data() + text.size() || !(std::abs(degrees) <= limit))
        return false;
    into = degrees;
    return true;
}

} // namespace

void LocationHelp::OnCreated()
{
    instance = this;
    gameObject().MoveToScene(World::Current().LastingScene());
}

void LocationHelp::OnStart()
{
    isLocationOK = false;
    Phone& phone = World::Current().Get<Phone>();
    phone.Receive(*this, "OnLocationComplete", [this](const std::string& text) { OnLocationComplete(text); });
    bridge = phone.FindClass("com.qorvane.oaidsdk.OaidSDKBridge");
    if (!bridge)
        return;
    try {
        bridge->CallStatic("bind", {PhoneActivity(), std::string(gameObject().Name())});
    } catch (const std::exception& problem) {
        Log::Warning("[OaidSDKBridge] init sdk fail: {0}", problem.what());
    }
}

void LocationHelp::Call(std::string_view method, std::string_view failure,
                        const std::vector<PhoneValue>& arguments)
{
    if (!bridge)
        return;
    try {
        bridge->CallStatic(method, arguments);
    } catch (const std::exception& problem) {
        Log::Error("{0}[{1}] error: {2}", gameObject().Name(), failure, problem.what());
    }
}

void LocationHelp::InitLocation()
{
    Call("InitLocation", "beginGetLocation");
}

void LocationHelp::OpenActivity(std::string_view url)
{
    Call("openActivity", "beginGetLocation", {std::string(url)});
}

void LocationHelp::ShowToast(std::string_view tag, std::string_view message)
{
    Call("showToast", "showToast", {std::string(tag), std::string(message)});
}

void LocationHelp::EnableDebug()
{
    Call("enableDebug", "beginGetLocation", {true, true});
}

void LocationHelp::BeginGetLocation()
{
    StopAllSequences();
    Start(GetLocation());
}

Sequence LocationHelp::GetLocation()
{
    constexpr int maxWaits = 20;
    co_await WaitReal(1.0f);
    if (useType != 0) {
        Call("beginGetLocation", "beginGetLocation");
        co_return;
    }
    if (!IsOn()) {
        Log::Info("没有打开定位");
        co_return;
    }
    service->Start();
    Finally stop([] { service->Stop(); }); // it uses the battery
    int waits = 0;
    while (service->GetStatus() == LocationService::Status::Initialising && waits < maxWaits) {
        co_await WaitReal(1.0f);
        ++waits;
    }
    if (waits == maxWaits) {
        Log::Info("时间到");
        co_return;
    }
    if (service->GetStatus() == LocationService::Status::Failed) {
        Log::Info("无法使用定位");
        co_return;
    }
    const LocationService::Fix fix = service->LastFix();
    Log::Info("经纬度: {0:.1f} {1:.1f} {2} {3} {4}", fix.latitude, fix.longitude, fix.altitude, fix.accuracy,
              fix.time); // rounded, because logs are passed on
    ShowToast("LocationHelp", fmt::format("经纬度: {} {} ", fix.latitude, fix.longitude));
    OnLocationComplete(fmt::format("{}#{}", fix.latitude, fix.longitude));
}

void LocationHelp::OnLocationComplete(const std::string& param)
{
    const size_t separator = std::min(param.find('#'), param.size());
    const std::string_view text = param;
    double latitude = 0.0, longitude = 0.0;
    if (separator == text.size() || !ReadDegrees(text.substr(0, separator), 90.0, latitude) ||
        !ReadDegrees(text.substr(separator + 1), 180.0, longitude)) {
        Log::Error("Ignored an invalid location from the phone: it must be latitude#longitude in degrees");
        return;
    }
    Latitude = latitude;
    Longitude = longitude;
    isLocationOK = true;
}
