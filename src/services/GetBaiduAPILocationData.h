// Asks a web service once for the location of the device's IP address, and logs the answer. The content entry
// `server AddressLocation` sets the service's address and key. If either is empty, no request is sent.
#pragma once

#include "engine/data/Value.h"
#include "engine/object/Component.h"

class GetBaiduAPILocationData : public Component {
public:
    void OnCreated() override;

    const Value& GetData() const { return req; } // the whole answer; empty until it has arrived

private:
    Sequence Ask(std::string url);

    Value req;
};
