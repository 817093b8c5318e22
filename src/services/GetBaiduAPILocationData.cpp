#include "services/GetBaiduAPILocationData.h"

#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/net/Download.h"
#include "engine/object/Template.h"

COMPONENT(GetBaiduAPILocationData)

void GetBaiduAPILocationData::OnCreated()
{
    const Value* service = Library::Find("server", "AddressLocation");
    if (!service || (*service)["address"].AsText().empty() || (*service)["key"].AsText().empty())
        return;
    Start(Ask(fmt::format("{}/location/ip?ak={}&coor=bd09ll", (*service)["address"].AsText(),
                          (*service)["key"].AsText())));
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
