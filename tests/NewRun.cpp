// Resets all state that outlives a World before each test, as if the program had just started.
#include "core/Utils.h"
#include "engine/data/Localization.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/Init.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/RunForever.h"
#include "online/ServerConfig.h"
#include "online/StateAge.h"
#include "services/PlatformObjectHider.h"
#include "services/VOLPAntiAddiction.h"
#include "settings/QualityManager.h"

#include <gtest/gtest.h>

namespace {

struct NewRun : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override
    {
        ConfigDyncmicClient::ins = {};
        ServerConfig::ins = {};
        StateAge::Reset();
        ClientStaticConfig::Instance = {};
        SDKConfig::ins = {};
        DevConfig::ownResourceServer.clear();
        DevConfig::ownServerHost.clear();
        DevConfig::LoginPassword.clear();
        Init::m_init = RunForever::VersionOut = RunForever::NetError = false;
        RunForever::ClearHasWatchAD();
        Utils::ServerTime = Utils::ServerTimeDelta = 0;
        PlatformObjectHider::current = Platform::Desktop;
        QualityLevelSettings::level = QualityLevelSettings::Level::Low;
        QualityLevelSettings::levelInt = QualityLevelSettings::LevelLowInt;
        Localization::SetLanguage("English");
        LoginHelper::gate = nullptr;
        LoginHelper::showToast = nullptr;
        PlayerManager& people = PlayerManager::Instance();
        std::destroy_at(&people);
        std::construct_at(&people);
    }
};

const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new NewRun);
    return true;
}();

} // namespace
