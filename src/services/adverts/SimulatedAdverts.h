// Simulates the advert networks on a device without them, such as a computer. Their classes answer the
// managers as on a phone: adverts take a moment to load, some loads fail, and the game is in the background
// while an advert fills the screen. The adverts themselves are our own.
#pragma once

#include "engine/object/World.h"

#include <set>

class Advert;
struct AdvertSpec;

class SimulatedAdverts : public Service {
public:
    explicit SimulatedAdverts(World& world);

    // Shows an advert over the game until it is closed. The advert is in a world of its own, which is the
    // current one during this call. If this isn't set, there is no screen, and no network has an advert.
    std::function<void(Advert&)> play;

private:
    bool HasCached(const AdvertSpec& advert) const;
    Sequence Load(const AdvertSpec& advert);
    bool Show(const AdvertSpec& advert);
    void ShowBanner(const AdvertSpec& advert);
    void CloseBanner();
    void Play(const AdvertSpec& advert);

    World& world;
    std::set<std::string> cached; // the CacheKey of each advert that is ready
    const AdvertSpec* next = nullptr;
    Ref<GameObject> banner;
    int shown = 0;
};
