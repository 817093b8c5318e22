// The location service of a device that has none, such as a computer. The player turns it on when the game
// asks him to. Unless he says where he is, all stand within a kilometre of each other, and each keeps his
// place.
#pragma once

#include "services/LocationHelp.h"

class SimulatedLocation : public LocationService {
public:
    explicit SimulatedLocation(World& world);

    static void Choose(const std::string& place); // "39.9042,116.4074"; throws when that is nowhere on earth

    bool IsEnabledByUser() const override;
    void Start() override {}
    Status GetStatus() const override { return Status::Running; }
    Fix LastFix() const override;
    void Stop() override {}

private:
    static inline std::optional<Vec2> chosen; // degrees north and east
};
