#include "services/adverts/GDTADMgr.h"

COMPONENT(GDTBannerADMgr)
COMPONENT(GDTInterADMgr)
COMPONENT(GDTFullScreenADMgr)
COMPONENT(GDTRewardADMgr)

template <class T>
void GDTManager<T>::OnCreated()
{
    CADManager<T>::OnCreated();
    Phone& phone = World::Current().Get<Phone>();
    phone.Receive(*this, "OnADShow", [this](auto&) { Tell(&ADMgr::OnADShow, ""); });
    phone.Receive(*this, "OnADClose", [this](auto&) { Tell(&ADMgr::OnADClose, "ADVIDEO_CLOSE"); });
    phone.Receive(*this, "OnADComplete", [this](auto&) {
        this->m_IsCompleted = true;
        Tell(&ADMgr::OnADComplete, "");
    });
    phone.Receive(*this, "OnADLoadFail", [this](auto& text) { Tell(&ADMgr::OnADLoadFail, text); });
    phone.Receive(*this, "OnADLoadOk", [this](auto&) { Tell(&ADMgr::OnADLoadOk, "ADVIDEO_LOAD_SUCCESS"); });
    phone.Receive(*this, "OnADClicked", [](auto&) {});
    if (T::calls.isToldUser)
        phone.Receive(*this, "OnADSkip", [this](auto&) { Tell(&ADMgr::OnADSkiped, ""); });
}

template <class T>
void GDTManager<T>::Tell(AdvertEvent ADMgr::* event, const std::string& message)
{
    if (ADMgr* registry = ADMgr::Instance())
        (registry->*event).Raise(this->SDKType(), message);
}

template <class T>
void GDTManager<T>::InitSDK()
{
    _plugin = World::Current().Get<Phone>().FindClass("com.brixel.gdtsdkbridge.GDTADBridge");
    if (!_plugin) {
        Log::Error("Can't find GDTADBridge");
        return;
    }
    try {
        _plugin->CallStatic("enableDebug", {false, false});
        _plugin->CallStatic("bind", {PhoneActivity(), AppKey, std::string("TEST")});
    } catch (const std::exception& problem) {
        Log::Error("{0} init error: {1}", this->gameObject().Name(), problem.what());
    }
}

template <class T>
void GDTManager<T>::ADLoad(const std::string& userId, bool useCount)
{
    CADManager<T>::ADLoad(userId, useCount);
    if (this->m_WhenLoadFailTimes <= 0 || !_plugin)
        return;
    std::vector<PhoneValue> arguments = {PosID};
    if (T::calls.isToldUser)
        arguments.emplace_back(userId);
    try {
        _plugin->CallStatic(T::calls.load, arguments);
    } catch (const std::exception& problem) {
        Log::Info("{0} ADLoad Error: {1}", this->gameObject().Name(), problem.what());
    }
}

template <class T>
bool GDTManager<T>::ADShow()
{
    CADManager<T>::ADShow();
    if (!_plugin)
        return false;
    try {
        _plugin->CallStatic(T::calls.show);
        return true;
    } catch (const std::exception& problem) {
        Log::Error("{0} ADShow Error:{1}", this->gameObject().Name(), problem.what());
        return false;
    }
}

template <class T>
void GDTManager<T>::ADClose()
{
    if (!_plugin || T::calls.close.empty())
        return;
    try {
        _plugin->CallStatic(T::calls.close);
    } catch (const std::exception& problem) {
        Log::Error("{0} ADClose Error:{1}", this->gameObject().Name(), problem.what());
    }
}

template <class T>
bool GDTManager<T>::HasCached() const
{
    if (!_plugin)
        return false;
    try {
        const PhoneValue answer = _plugin->CallStatic(T::calls.hasCached);
        const bool* isCached = std::get_if<bool>(&answer);
        return isCached && *isCached;
    } catch (const std::exception& problem) {
        Log::Error("{0}[HasCachedAll] error: {1}", this->gameObject().Name(), problem.what());
        return false;
    }
}
