#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/device/Phone.h"
#include "services/DeviceId.h"
#include "services/GetBaiduAPILocationData.h"
#include "services/LocationHelp.h"
#include "services/SimulatedLocation.h"
#include "tests/services/FileServer.h"

#include <gtest/gtest.h>

namespace {

// A location service that knows its position only after its status was requested `asksUntilFound` times.
class FakeLocationService : public LocationService {
public:
    explicit FakeLocationService(int asksUntilFound) : left(asksUntilFound) {}
    bool IsEnabledByUser() const override { return true; }
    void Start() override { isOn = true; }
    Status GetStatus() const override { return left-- > 0 ? Status::Initialising : Status::Running; }
    Fix LastFix() const override { return {39.9042f, 116.4074f, 0.0f, 0.0f, 0.0}; }
    void Stop() override { isOn = false; }

    mutable int left;
    static inline bool isOn = false;
};

} // namespace

TEST(Location, IsParsedWithADecimalPointAndARangeCheck)
{
    World world;
    Log::Capture log;
    auto& location = GameObject::Create("Device").Add<LocationHelp>();
    for (const char* text : {"", "#", "39.9", "39,9#116,4", "nan#1", "91#0", "0#181", "1#2 "}) {
        location.OnLocationComplete(text);
        EXPECT_FALSE(location.isLocationOK) << text;
    }
    location.OnLocationComplete("39.9042#116.4074");
    EXPECT_TRUE(location.isLocationOK);
    EXPECT_DOUBLE_EQ(location.Latitude, 39.9042);
    EXPECT_DOUBLE_EQ(location.Longitude, 116.4074);
}

TEST(Location, IsRequestedForAtMostTwentySeconds)
{
    for (auto [asks, isFound] : {std::pair(5, true), {100, false}}) {
        World world;
        Log::Capture log;
        auto& location = GameObject::Create("Device").Add<LocationHelp>();
        LocationHelp::service = std::make_unique<FakeLocationService>(asks);
        location.BeginGetLocation();
        world.Run(0.5);
        location.BeginGetLocation(); // replaces the first request
        world.Run(30.0);
        EXPECT_EQ(location.isLocationOK, isFound);
        EXPECT_FALSE(FakeLocationService::isOn);
        EXPECT_FALSE(log.Contains("39.90")) << "the exact position must not be logged";
    }
    LocationHelp::service.reset();
}

TEST(Location, SimulatedOnesAreNearEachOtherAndStayTheSame)
{
    World world;
    Log::Capture log;
    LocationHelp::service = std::make_unique<SimulatedLocation>(world);
    auto& location = GameObject::Create("Device").Add<LocationHelp>();
    world.Run(0.1);
    EXPECT_FALSE(LocationHelp::IsOn());
    location.OpenActivity(LocationHelp::ACTION_LOCATION_SOURCE_SETTINGS);
    std::vector<std::pair<double, double>> places;
    for (const char* device : {"one", "another", "one"}) {
        DeviceId::chosen = device;
        location.BeginGetLocation();
        world.Run(1.5);
        places.emplace_back(location.Latitude, location.Longitude);
    }
    DeviceId::chosen.clear();
    constexpr double Kilometre = 0.009; // in degrees
    EXPECT_EQ(places[0], places[2]);
    EXPECT_NE(places[0], places[1]);
    EXPECT_LT(std::hypot(places[0].first - places[1].first, places[0].second - places[1].second), Kilometre);
    for (const char* nowhere : {"here", "39,9,116,4", "39.9#116.4", "91,0", "0,181"})
        EXPECT_THROW(SimulatedLocation::Choose(nowhere), std::runtime_error) << nowhere;
    LocationHelp::service.reset();
}

TEST(Location, IsReceivedFromThePhonesBridge)
{
    World world;
    Log::Capture log;
    Phone& phone = world.Get<Phone>();
    std::string boundTo;
    PhoneClass& bridge = phone.Register("com.qorvane.oaidsdk.OaidSDKBridge");
    bridge.methods["bind"] = [&](auto& arguments) {
        boundTo = std::get<std::string>(arguments[1]);
        return PhoneValue();
    };
    bridge.methods["beginGetLocation"] = [&](auto&) {
        phone.Send(boundTo, "OnLocationComplete", "1.5#-2.5");
        return PhoneValue();
    };
    bool isDebugOn = false;
    bridge.methods["enableDebug"] = [&](auto& arguments) {
        isDebugOn = std::get<bool>(arguments[0]) && std::get<bool>(arguments[1]);
        return PhoneValue();
    };
    bridge.methods["getAndroidSDKInt"] = [](auto&) { return PhoneValue(33); };
    EXPECT_EQ(DeviceId::getAndroidSDKInt(), 33);
    auto& location = GameObject::Create("Device").Add<LocationHelp>();
    location.useType = 1;
    world.Run(0.1);
    location.BeginGetLocation();
    location.EnableDebug();
    EXPECT_TRUE(isDebugOn);
    location.ShowToast("LocationHelp", "hello"); // the bridge has no such method
    EXPECT_TRUE(log.Contains("Device[showToast] error: "));
    world.Run(1.2);
    EXPECT_DOUBLE_EQ(location.Longitude, -2.5);
}

TEST(Location, ByInternetAddressIsRequestedOnlyIfAServiceIsConfigured)
{
    FileServer server;
    server.files["location/ip?ak=abc&coor=bd09ll"] = R"({"status":0,"content":{
        "address_detail":{"city":"Beijing"},"point":{"x":"116.4","y":"39.9"}}})";
    server.files["location/ip?ak=empty&coor=bd09ll"] = R"({"status":2})";
    struct Case {
        const char *key, *line;
        int requests, status;
    };
    for (const Case& c : {Case{"abc", "Beijing X: 116.4 Y: 39.9", 1, 0},
                          {"empty", nullptr, 1, 2},
                          {"wrong", nullptr, 1, -1},
                          {"", nullptr, 0, -1}}) {
        SCOPED_TRACE(c.key);
        Library::Add(
            "server", "AddressLocation",
            Value::Record({{"address", server.base.substr(0, server.base.size() - 1)}, {"key", c.key}}));
        server.requests = 0;
        World world;
        Log::Capture log;
        auto& location = GameObject::Create("Device").Add<GetBaiduAPILocationData>();
        for (int i = 0; i < 200; ++i) {
            world.Frame(1.0 / 60.0);
            usleep(500);
        }
        EXPECT_EQ(server.requests, c.requests);
        EXPECT_EQ(location.GetData()["status"].AsInt(-1), c.status);
        EXPECT_EQ(log.Contains(" X: "), c.line != nullptr);
        EXPECT_TRUE(!c.line || log.Contains(c.line));
    }
    Library::Remove("server", "AddressLocation");
}
