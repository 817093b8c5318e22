// The server's end of a client's connection to the gate, and the state of its player.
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

    void LogIn(int64_t account, int64_t user);

    // Sends the reply to a request, with the request's id.
    template <class Reply, class Request>
    void Answer(const Request& request, Reply reply = {})
    {
        reply.RpcId = request.RpcId;
        std::string packet;
        Pack(MessageKind::Of<Reply>(), &reply, packet);
        // Requests for long lists could use up the server's bandwidth, so the bytes of replies are limited.
        if (IsOpen() && answers.Take(double(packet.size()), lastMessageAt))
            Write(packet);
    }

    bool IsFighting() const;

    // Disconnects a client that has sent something invalid, and logs why.
    void Refuse(std::string_view why);

    int64_t accountId = 0; // 0: not logged in yet
    int64_t userId = 0;    // identifies the player in matches
    GamerBundle bundle;    // name, fighter and hat

    double lastMessageAt = 0;
    int heartBeats = 0;
    bool isShowingAdvert = false;
    double advertSwitchedAt = 0; // when the last advert began or ended
    Allowance answers = Limits::Answers;
    Allowance messages = Limits::Messages;
    std::unordered_map<int, Allowance> kinds; // by opcode, for messages with a limit of their own

    Allowance worldLines = Limits::WorldLines, messagesFromStrangers = Limits::MessagesFromStrangers;
    Allowance noticesFromStrangers = Limits::NoticesFromStrangers, clipPieces = Limits::ClipPieces;
    bool hasUnseenFans = false; // a notification was held back: the whole list is sent later
    Room* room = nullptr;       // null outside of matches; still set for a moment after the end
    // Until this time, a request to leave may refer to the match that the client has left to join a party.
    double lastMatchShowsUntil = 0;
    // The last finished match, and the side in it. Its voice chat stays open until the next match.
    int64_t lastMatch = 0;
    int lastSide = -1;
    std::shared_ptr<Party> party;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override;
    void OnInvalidOpcode() override { Refuse("sent a packet with an invalid opcode"); }
    void OnClose(int error) override;

private:
    Server& server;
};
