#pragma once

// Why a request failed or a connection closed. A reply with an error above ERR_Exception still reaches the
// caller: the request arrived, but the game's rules refused it.
namespace ErrorCode {
enum : int {
    ERR_Success = 0,
    ERR_PacketParserError = 100005,
    ERR_PeerDisconnect = 102008,
    ERR_SocketError = 102010,
    ERR_Exception = 200000,
    ERR_AccountOrPasswordError = 200102,
};
}
