// One player who is, or wants to be, logged in: his line to the server, and what he is doing.
#pragma once

#include "protocol/Connection.h"
#include "protocol/Limits.h"
#include "protocol/messages/MatchMessages.h"

struct Party;
class Room;
class Server;

class Client : public Connection {
public:
    explicit Client(Server& of);

    void LetIn(int64_t account, int64_t user);

    // Answers a request: the reply carries its id.
    template <class Reply, class Request>
    void Answer(const Request& request, Reply reply = {})
    {
        reply.RpcId = request.RpcId;
        std::string packet;
        Pack(MessageKind::Of<Reply>(), &reply, packet);
        // Who asks for long lists without end would take the others' share of the server's line.
        if (IsOpen() && answers.Take(double(packet.size()), heardAt))
            Write(packet);
    }

    bool IsFighting() const;

    // Ends the line of somebody who sends what no client of ours does.
    void Refuse(std::string_view why);

    int64_t accountId = 0; // 0: not logged in yet
    int64_t userId = 0;    // his number in matches
    GamerBundle bundle;    // who he plays as

    double heardAt = 0;
    int heartBeats = 0;
    bool isShowingAdvert = false;
    double advertSwitchedAt = 0; // began or was over
    Allowance answers = Limits::Answers;
    Allowance messages = Limits::Messages;
    std::unordered_map<int, Allowance> kinds; // by opcode, of what has a limit of its own

    Allowance worldLines = Limits::WorldLines, strangersLines = Limits::StrangersLines;
    Allowance strangersCards = Limits::StrangersCards, clipPieces = Limits::ClipPieces;
    bool hasUnseenFans = false; // they came too fast for a card each: soon his whole list comes
    Room* room = nullptr;       // his match; it lasts a little longer than the fight
    // Until then his phone may still show his last match, from which a friend has called him away.
    double lastMatchShowsUntil = 0;
    // Of the match that he has played to its end: its people talk on until they leave it.
    int64_t lastMatch = 0;
    int lastSide = -1;
    std::shared_ptr<Party> party;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override;
    void OnStrangePacket() override { Refuse("sends what is no message"); }
    void OnClose(int error) override;

private:
    Server& server;
};
