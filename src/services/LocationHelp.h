// Finds out where the device is, for the list of players nearby. Each request asks the phone's location
// service once, or the bridge (a class of the app on the phone) if `useType` isn't 0. On a device without
// either, the location stays unknown, without an error.
#pragma once

#include "engine/data/Fields.h"
#include "engine/device/Phone.h"

// The interface of the phone's location service. A platform that has one implements it, and sets
// LocationHelp::service.
class LocationService {
public:
    enum class Status { Initialising, Running, Failed };
    struct Fix {
        float latitude = 0.0f, longitude = 0.0f, altitude = 0.0f, accuracy = 0.0f;
        double time = 0.0;
    };

    virtual ~LocationService() = default;
    virtual bool IsEnabledByUser() const = 0;
    virtual void Start() = 0;
    virtual Status GetStatus() const = 0;
    virtual Fix LastFix() const = 0;
    virtual void Stop() = 0;
};

class LocationHelp : public Component {
public:
    static inline Ref<LocationHelp> instance;
    static inline std::unique_ptr<LocationService> service;
    static bool IsOn() { return service && service->IsEnabledByUser(); }
    static constexpr std::string_view ACTION_LOCATION_SOURCE_SETTINGS =
        "android.settings.LOCATION_SOURCE_SETTINGS";

    void OnCreated() override;
    void OnStart() override;

    void InitLocation();
    void BeginGetLocation(); // cancels a request that is still running
    void OpenActivity(std::string_view url);
    void ShowToast(std::string_view tag, std::string_view message);
    void EnableDebug();                                // makes the bridge write more into the phone's log
    void OnLocationComplete(const std::string& param); // latitude and longitude, like "39.9042#116.4074"

    int useType = 0; // 0 for the location service, otherwise the bridge
    double Latitude = -1.0, Longitude = -1.0;
    bool isLocationOK = false;

    FIELDS(LocationHelp, useType)

private:
    Sequence GetLocation();
    void Call(std::string_view method, std::string_view failure,
              const std::vector<PhoneValue>& arguments = {});

    PhoneClass* bridge = nullptr;
};
