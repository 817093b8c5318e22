// Watches the game's simulated adverts. Closes each one when it is over, or after `patience` seconds.
#pragma once

#include "engine/input/InputMapping.h"
#include "engine/ui/Touches.h"
#include "online/ConfigDyncmicClient.h"
#include "services/AdMgrHelper.h"
#include "services/adverts/ADMgr.h"
#include "services/adverts/Advert.h"
#include "services/adverts/SimulatedAdverts.h"

#include <gtest/gtest.h>

class Viewer {
public:
    // `next` waits for the next frame and returns its length in seconds.
    explicit Viewer(World& game, std::function<double()> next = [] { return 1.0 / 60.0; })
    {
        game.Get<SimulatedAdverts>().play = [this, next = std::move(next)](Advert& advert) {
            ++seen;
            for (double watched = 0.0; !advert.isClosed && watched < 100.0;) {
                if (watched >= patience || advert.IsOver())
                    Close(*advert.cross);
                const double passed = next();
                World::Current().Frame(passed);
                watched += passed;
            }
            EXPECT_TRUE(advert.isClosed);
        };
    }

    // Sets up the advert networks, for tests without a server. With a server, its configuration does that.
    static void OpenNetworks()
    {
        ADMgr& registry = GameObject::Create("Adverts").Add<ADMgr>();
        World::Current().Run(0.1);
        auto& config = ConfigDyncmicClient::ins;
        config.OrderADFullScreen = config.OrderADReward = config.OrderADInterstitial = {"CSJ"};
        registry.InitSDK(R"({"CSJFullscreenADMgr":{},"CSJRewardADMgr":{},"CSJInterstitialADMgr":{}})");
        AwaitAdverts();
    }
    static void AwaitAdverts()
    {
        ADMgr& registry = *ADMgr::Instance();
        const auto isReady = [&](int type) { return registry.HasCachedByType(type); };
        for (int tries = 0; tries < 100 && !std::ranges::all_of(registry.mAllADType, isReady); ++tries) {
            AdMgrHelper::Preload(registry);
            World::Current().Run(2.1);
        }
        ASSERT_TRUE(std::ranges::all_of(registry.mAllADType, isReady));
    }

    double patience = 60.0; // seconds
    int pad = 0;            // the pad that closes adverts; 0: a finger does
    int seen = 0;

private:
    void Close(const Touchable& cross) const
    {
        if (pad)
            return World::Current().Get<InputMapping>().PadButtonChanged(pad, PadButton::South, true);
        const UIRect& rect = *cross.Get<UIRect>();
        rect.UpdatePosition();
        const Vec2 at = rect.LocalToScreen(rect.LocalArea().Middle());
        Touches& touches = World::Current().Get<Touches>();
        touches.Down(0, at);
        touches.Up(0, at);
    }
};
