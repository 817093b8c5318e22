// Where the device is, for players nearby. It asks the phone's location service or its bridge, once for each
// request; where there is neither, no place is ever known and nobody notices.
#pragma once

#include "engine/data/Fields.h"
#include "engine/device/Phone.h"

// The phone's own location service. A platform that has one derives from this and sets it in LocationHelp.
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
    void BeginGetLocation(); // a request that still runs is given up
    void OpenActivity(std::string_view url);
    void ShowToast(std::string_view tag, std::string_view message);
    void EnableDebug();                                // the bridge tells more in the phone's own log
    void OnLocationComplete(const std::string& param); // "39.9042#116.4074"

    int useType = 0; // 0: the location service; else the bridge
    double Latitude = -1.0, Longitude = -1.0;
    bool isLocationOK = false;

    FIELDS(LocationHelp, useType)

private:
    Sequence GetLocation();
    void Call(std::string_view method, std::string_view failure,
              const std::vector<PhoneValue>& arguments = {});

    PhoneClass* bridge = nullptr;
};
