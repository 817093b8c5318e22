// The game's end of a connection to its server: each message is told on MsgListener.
#pragma once

#include "protocol/Connection.h"

class ServerConnection : public Connection {
public:
    using Connection::Connection;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override;
};
