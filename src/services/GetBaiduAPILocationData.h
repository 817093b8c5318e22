// Asks a service on the internet, once, where the device's address is, and writes the answer into the log.
// The content entry `server AddressLocation` says whom to ask, and with which key; where either is empty,
// nobody is.
#pragma once

#include "engine/data/Value.h"
#include "engine/object/Component.h"

class GetBaiduAPILocationData : public Component {
public:
    void OnCreated() override;

    const Value& GetData() const { return req; } // the whole answer; none before it is here

private:
    Sequence Ask(std::string url);

    Value req;
};
