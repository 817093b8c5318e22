#include "protocol/Connection.h"

#include "engine/data/Log.h"
#include "protocol/ErrorCode.h"
#include "protocol/Limits.h"

#include <chrono>

namespace {
constexpr size_t LengthSize = 2;
constexpr size_t OpcodeSize = 2;
constexpr size_t LongestPacket = 65535;
constexpr size_t MostKept = 4096; // bytes that an idle connection may keep in `incoming`

size_t ReadNumber(std::string_view bytes)
{
    return uint8_t(bytes[0]) | size_t(uint8_t(bytes[1])) << 8;
}

void WriteNumber(char* to, size_t number)
{
    to[0] = char(number & 0xff);
    to[1] = char(number >> 8);
}

bool IsFailure(int error)
{
    return error != ErrorCode::ERR_Success && error <= ErrorCode::ERR_Exception;
}
} // namespace

bool Pack(const MessageKind& kind, const void* message, std::string& onto)
{
    const size_t start = onto.size();
    onto.resize(start + LengthSize + OpcodeSize);
    kind.encode(message, onto);

    const size_t length = onto.size() - start - LengthSize;
    if (length > LongestPacket) {
        onto.resize(start);
        Log::Error("send packet too large: {0}", length);
        return false;
    }
    WriteNumber(&onto[start], length);
    WriteNumber(&onto[start + LengthSize], size_t(kind.opcode));
    return true;
}

bool Connection::MayLogUnknownClient()
{
    static Allowance allowance = Limits::UnknownClientLogLines;
    const std::chrono::duration<double> now = std::chrono::steady_clock::now().time_since_epoch();
    return allowance.Take(1, now.count());
}

bool Connection::Put(const MessageKind& kind, const void* message)
{
    if (!IsOpen()) {
        Log::Error("{0} can't be sent: the connection to {1} is closed", kind.name, remoteAddress);
        return false;
    }
    if (!Pack(kind, message, outgoing))
        return false;
    NotifyCarrier();
    return true;
}

void Connection::PutRequest(const void* request, Waiting call)
{
    if (Put(*call.request, request))
        waiting.push_back(std::move(call));
    else
        End(call, nullptr);
}

void Connection::Receive(std::string_view bytes)
{
    incoming.append(bytes);
    if (isHandling)
        return; // called by a handler: the loop below is still running and takes these bytes too

    // Keeps this object alive: a handler may close the connection and release it.
    const std::shared_ptr<Line> alive = weak_from_this().lock();
    isHandling = true;
    size_t taken = 0;
    while (IsOpen() && incoming.size() - taken >= LengthSize) {
        std::string_view rest = std::string_view(incoming).substr(taken);
        const size_t length = ReadNumber(rest);
        if (length < OpcodeSize || length > longestPacket) {
            if (MayLogUnknownClient())
                Log::Error("ip: {0} recv packet size error:, 可能是外网探测端口: {1}", remoteAddress, length);
            Close(ErrorCode::ERR_SocketError);
            break;
        }
        if (rest.size() < LengthSize + length)
            break;
        taken += LengthSize + length;
        std::string_view packet = rest.substr(LengthSize, length);
        Handle(int(ReadNumber(packet)), packet.substr(OpcodeSize));
    }
    incoming.erase(0, taken);
    if (incoming.capacity() > MostKept && incoming.size() < MostKept / 2)
        incoming.shrink_to_fit(); // else thousands of connections keep the memory of one large packet
    isHandling = false;
}

void Connection::Handle(int opcode, std::string_view body)
{
    if (opcode > MessageKind::LastOpcode) {
        if (MayLogUnknownClient())
            Log::Error("Received a packet with the invalid opcode {0}, ip: {1}", opcode, remoteAddress);
        return OnInvalidOpcode();
    }
    const MessageKind* kind = MessageKind::Find(opcode);
    std::string problem = "unknown opcode";
    if (!kind || !kind->decode(body, kind->received, &problem)) {
        if (MayLogUnknownClient())
            Log::Error("opcode: {0} {1} {2}, ip: {3}", opcode, openConnections, problem, remoteAddress);
        Close(ErrorCode::ERR_PacketParserError);
        return;
    }
    OnMessage(*kind, kind->received);
    if (kind->receivedReply && IsOpen())
        Complete(*kind);
}

void Connection::Complete(const MessageKind& kind)
{
    const Reply& reply = *kind.receivedReply;
    const auto asked = std::ranges::find(waiting, reply.RpcId, &Waiting::rpcId);
    if (asked == waiting.end()) {
        Log::Error("not found rpc, response message: {0} {1}", kind.name, kind.dump(kind.received));
        return;
    }
    const Waiting call = std::move(*asked);
    waiting.erase(asked);

    const bool isFailed = IsFailure(reply.Error) || kind.opcode != call.replyOpcode;
    if (isFailed)
        Log::Error("Rpc Error: {0} {1}", call.request->name, reply.Error);
    End(call, isFailed ? nullptr : kind.received);
}

void Connection::End(const Waiting& call, const void* reply)
{
    try {
        call.onEnd(reply);
    } catch (const std::exception& problem) {
        Log::Error("The callback of the request {0} failed: {1}", call.request->name, problem.what());
    }
}

void Connection::OnClose(int error)
{
    --openConnections;
    for (const Waiting& call : std::exchange(waiting, {})) {
        if (IsFailure(error))
            Log::Error("Rpc Error: {0} {1}", call.request->name, error);
        End(call, nullptr);
    }
}
