#include "services/AnalyticsSdkHost.h"

#include "engine/object/Template.h"
#include "online/DevConfig.h"

COMPONENT(AnalyticsSdkHost)

void AnalyticsSdkHost::OnCreated()
{
    ins = this;
    if (hasRun || !sdk)
        return;
    hasRun = true;
    sdk->Start(DevConfig::ServerNamed("Analytics").key, "App_Android");
    sdk->SetLogging(false);
}

void AnalyticsSdkHost::OnStart()
{
    ins = this;
    Event("UI_Open", "Loading");
}

void AnalyticsSdkHost::Event(const std::string& id)
{
    if (hasRun)
        sdk->Event(id);
}

void AnalyticsSdkHost::Event(const std::string& id, const std::string& label)
{
    if (label.empty())
        Event(id);
    else if (hasRun)
        sdk->Event(id, label);
}

void AnalyticsSdkHost::Event(const std::string& id, const AnalyticsSdk::Attributes& attributes)
{
    if (hasRun)
        sdk->Event(id, attributes);
}

void AnalyticsSdkHost::SetUserLevel(int lv)
{
    if (!hasRun)
        return;
    sdk->SetUserLevel(lv);
    sdk->UseItem("测试道具", 1, 1.0);
}

void AnalyticsSdkHost::RecordCdKeyFirst()
{
    if (hasRun)
        sdk->SetUserLevel(100);
}

void AnalyticsSdkHost::RecordCdKeyMulti()
{
    if (hasRun)
        sdk->SetUserLevel(101);
}

void AnalyticsSdkHost::StartLevel(const std::string& levelName)
{
    if (hasRun && !levelName.empty())
        sdk->StartLevel(levelName);
}

void AnalyticsSdkHost::FinishLevel(const std::string& levelName)
{
    if (hasRun && !levelName.empty())
        sdk->FinishLevel(levelName);
}

void AnalyticsSdkHost::FailLevel(const std::string& levelName)
{
    if (hasRun && !levelName.empty())
        sdk->FailLevel(levelName);
}

void AnalyticsSdkHost::UseItem(const std::string& itemId, int itemCount, double price)
{
    if (hasRun)
        sdk->UseItem(itemId, itemCount, price);
}
