// The location service of a device without one, such as a computer. The player turns it on when the game asks
// for it. Unless a place is chosen, all players are within a kilometre of each other, and each of them always
// at the same place.
#pragma once

#include "services/LocationHelp.h"

class SimulatedLocation : public LocationService {
public:
    explicit SimulatedLocation(World& world);

    static void Choose(const std::string& place); // like "39.9042,116.4074"; throws if there is no such place

    bool IsEnabledByUser() const override;
    void Start() override {}
    Status GetStatus() const override { return Status::Running; }
    Fix LastFix() const override;
    void Stop() override {}

private:
    static inline std::optional<Vec2> chosen; // latitude and longitude in degrees
};
