#include "services/adverts/SimulatedAdverts.h"

#include "engine/data/Random.h"
#include "engine/device/Display.h"
#include "engine/device/Phone.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/object/Template.h"
#include "engine/ui/Touches.h"
#include "services/adverts/Advert.h"
#include "services/adverts/AdvertSpec.h"

namespace {

constexpr float QuickestLoad = 0.5f, SlowestLoad = 2.0f;
constexpr int LoadsPerFailure = 6;

// Returns the key under which an advert is cached. Formats for which a network has the same query share one
// key, and so one advert.
std::string CacheKey(const AdvertSpec& advert)
{
    return fmt::format("{}.{}", advert.network.bridge, advert.hasCached.method);
}

EADStyle StyleOf(const AdvertSpec& advert)
{
    return FindAdvertKind(advert.manager)->style;
}

// Sends the network's own message for this event. Does nothing if the network has none.
void SendToManager(const AdvertSpec& advert, AdvertEvent ADMgr::* event, std::string_view text = "")
{
    const auto message = std::ranges::find(advert.messages, event, &AdvertMessage::event);
    if (message != advert.messages.end())
        World::Current().Get<Phone>().Send(advert.manager, message->method, text);
}

std::vector<std::string> AdvertTemplates()
{
    std::vector<std::string> names = Template::AllNames();
    std::erase_if(names, [](const std::string& name) { return !name.starts_with("AdvertOf"); });
    return names;
}

// Gives the advert's world the same screen, keys and pads as the game.
void CopyDeviceState(World& from, World& into)
{
    const Screen& screen = from.Get<Screen>();
    const Vec4 free = screen.SafeArea();
    into.Get<Screen>().Resize(screen.Size());
    into.Get<Screen>().SetInsets({free.x, free.y, screen.Size().x - free.z, screen.Size().y - free.w});
    into.Get<Display>().quality = from.Get<Display>().quality;
    InputMapping &before = from.Get<InputMapping>(), &input = into.Get<InputMapping>();
    input.SystemPlayer().keyboardMaps = before.SystemPlayer().keyboardMaps;
    for (const Pad& pad : before.Pads())
        input.PadConnected(pad.id, pad.guid, pad.name, pad.canRumble);
}

} // namespace

SimulatedAdverts::SimulatedAdverts(World& home) : world(home)
{
    using Arguments = std::vector<PhoneValue>;
    for (const AdvertSpec& advert : AllAdvertSpecs()) {
        auto& methods = world.Get<Phone>().Register(advert.network.bridge).methods;
        const auto add = [&](std::string_view name, auto call) {
            methods[std::string(name)] = [call](const Arguments&) { return PhoneValue(call()); };
        };
        const auto accept = [] { return true; };
        add("enableDebug", accept);
        add("bind", accept);
        add(advert.hasCached.method, [this] { return HasCached(*AdvertSpec::caller); });
        add(advert.show.method, [this] { return Show(*AdvertSpec::caller); });
        if (!advert.load.method.empty())
            add(advert.load.method, [this] {
                world.Start(Load(*AdvertSpec::caller));
                return true;
            });
        if (!advert.close.method.empty())
            add(advert.close.method, [this] {
                CloseBanner();
                return true;
            });
    }
    // Shows an advert between frames, when the frame in which it was requested has been drawn and its
    // messages have been sent.
    world.At(Stage::Messages, [this] {
        if (next)
            Play(*std::exchange(next, nullptr));
    });
}

bool SimulatedAdverts::HasCached(const AdvertSpec& advert) const
{
    const bool loadsByItself = advert.load.method.empty();
    return play && (loadsByItself || cached.contains(CacheKey(advert))) && !AdvertTemplates().empty();
}

Sequence SimulatedAdverts::Load(const AdvertSpec& advert)
{
    co_await WaitReal(Random::Effects().Range(QuickestLoad, SlowestLoad));
    if (Random::Effects().Range(0, LoadsPerFailure) == 0) {
        SendToManager(advert, &ADMgr::OnADLoadFail, "the network has no advert at the moment");
        co_return;
    }
    cached.insert(CacheKey(advert));
    SendToManager(advert, &ADMgr::OnADLoadOk);
}

bool SimulatedAdverts::Show(const AdvertSpec& advert)
{
    if (next || !HasCached(advert))
        return false;
    cached.erase(CacheKey(advert));
    if (StyleOf(advert) == EADStyle::Banner)
        ShowBanner(advert);
    else
        next = &advert;
    return true;
}

void SimulatedAdverts::ShowBanner(const AdvertSpec& advert)
{
    CloseBanner();
    banner = &Template::Find("AdvertBanner")->Make();
    banner->MoveToScene(world.LastingScene());
    banner->GetInChildren<Touchable>()->onClick.push_back([this, &advert] {
        CloseBanner();
        SendToManager(advert, &ADMgr::OnADClose);
    });
    SendToManager(advert, &ADMgr::OnADShow);
}

void SimulatedAdverts::CloseBanner()
{
    if (banner)
        banner->Destroy();
    banner = nullptr;
}

void SimulatedAdverts::Play(const AdvertSpec& advert)
{
    Screen& screen = world.Get<Screen>();
    world.Get<InputMapping>().LoseFocus();
    world.Get<Touches>().CancelAll();
    screen.TellBackground(true);
    bool isWatched = false;
    {
        World advertWorld;
        CopyDeviceState(world, advertWorld);
        const std::vector<std::string> names = AdvertTemplates();
        Advert& picture = *Template::Find(names[size_t(shown++) % names.size()])->Make().Get<Advert>();
        picture.hasPrize = StyleOf(advert) == EADStyle::RewardVideo;
        advertWorld.Get<Touches>().IgnorePresses();
        play(picture);
        isWatched = picture.IsOver();
    }
    screen.TellBackground(false);
    SendToManager(advert, &ADMgr::OnADShow);
    SendToManager(advert, isWatched ? &ADMgr::OnADComplete : &ADMgr::OnADSkiped);
    SendToManager(advert, &ADMgr::OnADClose);
}
