#include "server/Client.h"

#include "engine/data/Log.h"
#include "protocol/ErrorCode.h"
#include "server/Room.h"
#include "server/Server.h"

Client::Client(Server& of) : server(of)
{
    longestPacket = Limits::GuestsPacket;
}

void Client::LogIn(int64_t account, int64_t user)
{
    accountId = bundle.AccountID = account;
    userId = user;
    longestPacket = Limits::Packet;
}

bool Client::IsFighting() const
{
    return room && !room->HasEnded();
}

void Client::Refuse(std::string_view why)
{
    if (!IsOpen())
        return;
    if (accountId)
        Log::Warning("Disconnected player {0} ({1}): {2}", accountId, remoteAddress, why);
    else if (MayLogUnknownClient())
        Log::Warning("Disconnected {0}, which hasn't logged in: {1}", remoteAddress, why);
    Close(ErrorCode::ERR_SocketError);
}

void Client::OnMessage(const MessageKind& kind, const void* message)
{
    server.Handle(*this, kind, message);
}

void Client::OnClose(int error)
{
    Connection::OnClose(error);
    server.Leave(*this);
}
