// One player who is, or wants to be, logged in: his line to the server, and what he is doing.
#pragma once

#include "protocol/Connection.h"
#include "protocol/messages/MatchMessages.h"
#include "server/Allowance.h"

struct Party;
class Room;
class Server;

class Client : public Connection {
public:
    explicit Client(Server& of);

    // All that somebody needs to say who he is.
    static constexpr size_t ShortPacket = 512, LongPacket = 8192;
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

    // Ends the line of who sends what no client of ours does.
    void Refuse(std::string_view why);

    int64_t accountId = 0; // 0: not logged in yet, and only short packets are taken
    int64_t userId = 0;    // his number in matches
    GamerBundle bundle;    // who he plays as

    double heardAt = 0;
    int heartBeats = 0;
    bool isShowingAdvert = false;
    Allowance answers{32'000, 1'000'000};     // bytes
    Allowance messages;                       // of all kinds
    std::unordered_map<int, Allowance> kinds; // by opcode, of what has a limit of its own

    Allowance worldLines{1, 5};      // all players hear them
    Allowance cards{1.0 / 60, 5};    // that strangers lay on his screen, over a friend's invitation
    bool hasUnseenFans = false;      // who got none: his whole list comes in place of the next
    Allowance strangersLines{2, 20}; // that he is sent
    Allowance clips{64, 256};        // pieces of them that he fetches
    Room* room = nullptr;            // his match; it lasts a little longer than the fight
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
