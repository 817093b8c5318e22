// The advert networks of a device that has none, such as a computer. Their classes answer the managers as on
// a phone: adverts take a moment to load, some loads fail, and one that fills the screen puts the game to
// sleep behind it. What they show is our own.
#pragma once

#include "engine/object/World.h"

#include <set>

class Advert;
struct AdvertSpec;

class SimulatedAdverts : public Service {
public:
    explicit SimulatedAdverts(World& world);

    // Shows one over the game until it is closed. It lives in a world of its own, which is the current one
    // meanwhile. Without this there is no screen, and no network has anything to show.
    std::function<void(Advert&)> play;

private:
    bool HasCached(const AdvertSpec& advert) const;
    Sequence Load(const AdvertSpec& advert);
    bool Show(const AdvertSpec& advert);
    void ShowBanner(const AdvertSpec& advert);
    void CloseBanner();
    void Play(const AdvertSpec& advert);

    World& world;
    std::set<std::string> cached; // by what the networks are asked for them
    const AdvertSpec* next = nullptr;
    Ref<GameObject> banner;
    int shown = 0;
};
