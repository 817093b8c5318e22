#include "services/Reporter.h"
#include "engine/data/Library.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/object/World.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "services/ABTester.h"
#include "services/AdMgrHelper.h"
#include "services/adverts/ADMgr.h"
#include "services/AnalyticsSdkHost.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::string> reports;

class FakeSdk : public AnalyticsSdk {
public:
    void Start(const std::string& appKey, const std::string& channel) override
    {
        AddReport("start", appKey, channel);
    }
    void SetLogging(bool on) override { AddReport("logging", on ? "on" : "off"); }
    void Event(const std::string& id) override { AddReport(id); }
    void Event(const std::string& id, const std::string& label) override { AddReport(id, label); }
    void Event(const std::string& id, const Attributes& attributes) override
    {
        std::string all;
        for (auto& [key, value] : attributes)
            all += key + "=" + value + ";";
        AddReport(id, all);
    }
    void SetUserLevel(int level) override { AddReport("level", std::to_string(level)); }
    void UseItem(const std::string& item, int, double) override { AddReport("item", item); }
    void StartLevel(const std::string& name) override { AddReport("begin", name); }
    void FinishLevel(const std::string& name) override { AddReport("finish", name); }
    void FailLevel(const std::string& name) override { AddReport("fail", name); }

private:
    static void AddReport(const std::string& what, const std::string& a = {}, const std::string& b = {})
    {
        reports.push_back(what + (a.empty() ? "" : " " + a) + (b.empty() ? "" : " " + b));
    }
};

std::vector<std::string> TakeReports()
{
    return std::exchange(reports, {});
}
using Lines = std::vector<std::string>;

} // namespace

TEST(Reporter, SendsEventsOnlyWhileTheHostExists)
{
    World world;
    Reporter::Event("Points_Enter", "Rank", "2");
    EXPECT_EQ(Reporter::attributes.at("Rank"), "2");
    EXPECT_TRUE(TakeReports().empty());

    Library::Add("server", "Analytics", Value::Record({{"key", "0123456789abcdef01234567"}}));
    AnalyticsSdkHost::sdk = std::make_unique<FakeSdk>();
    GameObject::Create("Analytics").Add<AnalyticsSdkHost>();
    EXPECT_EQ(TakeReports(), (Lines{"start 0123456789abcdef01234567 App_Android", "logging off"}));
    world.Frame(0.02);
    EXPECT_EQ(TakeReports(), Lines{"UI_Open Loading"});

    Reporter::Event("TI_Start");
    Reporter::Event("ModeSelect", "RankMode");
    Reporter::Event("ModeSelect", "");
    Reporter::Event("TI_Finish", "Waiting_Time", "12");
    Reporter::EventAttributes("Again");
    EXPECT_EQ(TakeReports(), (Lines{"TI_Start", "ModeSelect RankMode", "ModeSelect",
                                    "TI_Finish Waiting_Time=12;", "Again Waiting_Time=12;"}));

    AnalyticsSdkHost& host = *AnalyticsSdkHost::ins;
    host.RecordCdKeyFirst();
    host.RecordCdKeyMulti();
    host.SetUserLevel(7);
    host.UseItem("fork", 1, 2.0);
    EXPECT_EQ(TakeReports(), (Lines{"level 100", "level 101", "level 7", "item 测试道具", "item fork"}));
    for (const char* level : {"", "Sushi"}) {
        host.StartLevel(level);
        host.FailLevel(level);
        host.FinishLevel(level);
    }
    EXPECT_EQ(TakeReports(), (Lines{"begin Sushi", "fail Sushi", "finish Sushi"}));

    Log::Capture log;
    Reporter::setAttributes("Frequency", "1");
    Reporter::addAttributes("Grade", "2");
    Reporter::addAttributes("Grade", "3");
    EXPECT_EQ(log.Count(Log::Level::Error), 1);
    Reporter::EventAttributes("Guide_Select_Start");
    EXPECT_EQ(TakeReports(), Lines{"Guide_Select_Start Frequency=1;Grade=2;"});
    AnalyticsSdkHost::sdk = nullptr;
}

TEST(ABTester, ShowsOneOfTwoGroupsAtRandom)
{
    World world;
    int shown = 0;
    for (int i = 0; i < 40; ++i) {
        GameObject &a = GameObject::Create("A"), &b = GameObject::Create("B");
        ABTester& tester = GameObject::Create("Tester").Add<ABTester>();
        tester.AObjects = {&a};
        tester.BObjects = {&b, nullptr};
        world.RunStarts();
        EXPECT_NE(a.IsActive(), b.IsActive());
        shown += a.IsActive();
    }
    EXPECT_GT(shown, 5);
    EXPECT_LT(shown, 35);
}

TEST(Adverts, AreNeitherShownNorRewardedWithoutNetworks)
{
    UseGameContent();
    World world;
    std::vector<std::string> toasts; // one for each advert that the player has asked for
    LoginHelper::showToast = [&](auto& text) { toasts.push_back(text); };
    const auto fail = [] { ADD_FAILURE() << "no advert was shown, so no callback may run"; };
    for (int kind : {0, 1, 2, 3, 4, 5})
        EXPECT_FALSE(AdMgrHelper::ShowAD(kind, fail, fail));
    ServerConfig::ins.mLogin = true;
    ADMgr& registry = GameObject::Create("Adverts").Add<ADMgr>();
    registry.InitSDK(R"({"CSJRewardADMgr":{}})");
    ConfigDyncmicClient::ins.OrderADReward = {"CSJ"};
    EXPECT_FALSE(AdMgrHelper::ShowAD(3, fail, fail));
    world.Run(0.1);
    EXPECT_EQ(toasts, (std::vector{Localization::Text("lobby_offline"), Localization::Text("advert_none")}));
    LoginHelper::showToast = nullptr;
    ServerConfig::ins.mLogin = false;

    ConfigDyncmicClient::ins.EnableADDieIntervalTime = 60;
    AdMgrHelper::setDieADShowTime();
    world.Run(59.0);
    EXPECT_FALSE(AdMgrHelper::checkDieADCanShow());
    world.Run(1.1);
    EXPECT_TRUE(AdMgrHelper::checkDieADCanShow());
    ConfigDyncmicClient::ins = {};
}
