#include "online/RunForever.h"

#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/data/StoredSettings.h"
#include "engine/data/Value.h"
#include "engine/net/Download.h"
#include "engine/object/World.h"
#include "online/ClientMsgListener.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/Init.h"
#include "online/LoginHelper.h"
#include "services/AdMgrHelper.h"
#include "services/adverts/ADMgr.h"
#include "services/voice/VoiceChatMgr.h"
#include "services/voice/VoiceSdkHost.h"
#include "settings/SettingsManager.h"

COMPONENT(RunForever)

namespace {

// The client configuration contains keys and passwords of services, which must not be stored on the device.
void RemoveSecrets(Value& value)
{
    if (value.Size() == 0)
        return;
    std::erase_if(value.Members(), [](const Value::Member& member) {
        std::string name = member.first;
        std::transform(name.begin(), name.end(), name.begin(),
                       [](unsigned char c) { return std::tolower(c); });
        return name.find("key") != std::string::npos || name.find("password") != std::string::npos;
    });
    for (auto& [name, inner] : value.Members())
        RemoveSecrets(inner);
    for (Value& item : value.Items())
        RemoveSecrets(item);
}

void ConfigureVoice(VoiceBackEnd* backEnd, const std::string& step, const std::string& document)
{
    if (!backEnd)
        return;
    Log::Info(step);
    try {
        backEnd->InitSDK(document);
    } catch (const std::exception& problem) {
        Log::Error(step + "Err:{0}", problem.what());
    }
}

} // namespace

void RunForever::OnCreated()
{
    if (ins) {
        gameObject().Destroy();
        return;
    }
    ins = this;
    gameObject().MoveToScene(World::Current().LastingScene());
}

void RunForever::CheckConfig()
{
    if (ins)
        ins->Start(ins->FetchConfig());
}

Sequence RunForever::FetchConfig()
{
    bool isToastShown = false;
    for (int failures = 1;; ++failures) {
        Download download(GlobalDefine::GetClientDynamicConfigUrl());
        while (download.IsRunning())
            co_await NextFrame();
        if (download.Error().empty() && ApplyConfig(download.Bytes()))
            break;
        if (download.HasTimedOut())
            failures = std::max(failures, 3); // a server that is still starting would refuse the connection
        NetError = failures >= 3;
        const std::string problem = download.Error().empty() ? "the document is invalid" : download.Error();
        Log::Line(failures == 3 ? Log::Level::Error : Log::Level::Info,
                  "The client configuration can't be fetched, so this is tried again: " + problem);
        if (NetError && !isToastShown && LoginHelper::showToast) {
            LoginHelper::showToast(Localization::Text("网络连接异常，请检查网络！"));
            isToastShown = true;
        }
        co_await Init::WaitBeforeRetry(failures);
    }
    NetError = false;
}

bool RunForever::ApplyConfig(const std::string& document)
{
    if (!ConfigDyncmicClient::Read(document))
        return false;
    Value stored = *Value::FromJson(document);
    RemoveSecrets(stored);
    StoredSettings::SetText("ConfigDyncmicClient", stored.ToJson());
    VersionOut |= DevConfig::VersionCode < ConfigDyncmicClient::ins.version;
    if (SettingsManager* settings = SettingsManager::Find())
        settings->ResetUnLockedCharactersTime();
    if (ADMgr* adverts = ADMgr::Instance()) {
        Log::Info("AD init ");
        try {
            adverts->InitSDK(document);
        } catch (const std::exception& problem) {
            Log::Error("AD init Err:{0}", problem.what());
        }
        AdMgrHelper::Preload(*adverts); // even after an error: some networks may be ready
    }
    // Both can set ChatType and ChatSdk. VoiceChatMgr comes last, because its values take precedence.
    ConfigureVoice(VoiceSdkHost::ins, "chat init ", document);
    ConfigureVoice(VoiceChatMgr::ins, "voice chat init ", document);
    Log::Info("SyncWeaponConfig");
    ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    return true;
}

void RunForever::ClearHasWatchAD()
{
    hasWatchAD.clear();
}

void RunForever::SetHasWatchAD(const std::string& name)
{
    hasWatchAD.insert(name);
    const std::string counter = "wp_ad_" + name;
    StoredSettings::SetInt(counter, StoredSettings::GetInt(counter) + 1);
}

bool RunForever::GetHasWatchAD(const std::string& name)
{
    return hasWatchAD.contains(name);
}
