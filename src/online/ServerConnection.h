// A connection to the game server. Received messages are sent to the listeners of MsgListener.
#pragma once

#include "protocol/Connection.h"

class ServerConnection : public Connection {
public:
    using Connection::Connection;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override;
};
