#pragma once

// Why a call failed or a connection ended. A reply above ERR_Exception carries a refusal of the game itself,
// which is the caller's to read.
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
