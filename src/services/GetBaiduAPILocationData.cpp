#include "services/GetBaiduAPILocationData.h"

#include "engine/data/Log.h"
#include "engine/net/Download.h"
#include "engine/object/Template.h"
#include "online/DevConfig.h"

COMPONENT(GetBaiduAPILocationData)

void GetBaiduAPILocationData::OnCreated()
{
    const DevConfig::ServerEntry service = DevConfig::ServerNamed("AddressLocation");
    if (!service.address.empty() && !service.key.empty())
        Start(Ask(fmt::format("{}/location/ip?ak={}&coor=bd09ll", service.address, service.key)));
}

Sequence GetBaiduAPILocationData::Ask(std::string url)
{
    Download download(url);
    while (download.IsRunning())
        co_await NextFrame();
    if (!download.Error().empty())
        co_return;
    req = Value::FromJson(download.Bytes()).value_or(Value());
    const Value& place = req["content"];
    const Value& point = place["point"];
    if (place["address_detail"].Is(Value::Kind::Record) && point.Is(Value::Kind::Record))
        Log::Info("{0} X: {1} Y: {2}", place["address_detail"]["city"].AsText(), point["x"].AsText(),
                  point["y"].AsText());
}
