#include "server/Voice.h"

#include "server/Server.h"

#include <charconv>

namespace {

constexpr int Refused = -1;

template <class Number>
bool ReadNumber(std::string_view text, Number& into)
{
    const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), into);
    return problem == std::errc() && end == text.data() + text.size() && into >= 0;
}

} // namespace

Voice::Voice(Server& of) : server(of)
{
    Handlers& handlers = server.handlers;
    handlers.On(this, &Voice::Enter);
    handlers.On(this, &Voice::Pass, Handlers::Unlimited);
    handlers.On(this, &Voice::PutClip, Handlers::Unlimited);
    handlers.On(this, &Voice::GetClip, Handlers::Unlimited);
    handlers.On(this, &Voice::ShareClip);
}

std::optional<Voice::RoomName> Voice::RoomName::Read(std::string_view id)
{
    RoomName name;
    const size_t mark = id.find('_');
    const bool isRead = ReadNumber(id.substr(0, mark), name.number) &&
                        (mark == id.npos || ReadNumber(id.substr(mark + 1), name.side));
    return isRead ? std::optional(name) : std::nullopt;
}

bool Voice::RoomName::Admits(const Client& client) const
{
    if (side >= 0)
        return client.room ? client.room->id == number && client.room->IsOnSide(client, side)
                           : client.lastMatch == number && client.lastSide == side;
    return number == (client.party ? client.party->members.front()->accountId : client.accountId);
}

void Voice::Enter(Client& client, const C2G_EnterVoiceRoom_Req& request)
{
    Leave(client);
    G2C_EnterVoiceRoom_Ack reply;
    const std::optional<RoomName> name = RoomName::Read(request.RoomId);
    if (name && name->Admits(client)) {
        rooms[*name].push_back(&client);
        speakers.insert({&client, {*name}});
    } else if (!request.RoomId.empty()) {
        reply.Result = Refused;
    }
    client.Answer(request, reply);
}

void Voice::Leave(const Client& client)
{
    const auto speaker = speakers.extract(&client);
    if (speaker.empty())
        return;
    const auto room = rooms.find(speaker.mapped().room);
    std::erase(room->second, &client);
    if (room->second.empty())
        rooms.erase(room);
}

void Voice::Pass(Client& client, const C2G_Voice& said)
{
    if (said.Sound.size() > Limits::SoundPacket)
        return client.Refuse("sent a voice packet that is too large");
    const auto found = speakers.find(&client);
    if (found == speakers.end())
        return; // the client has just left the voice room
    Speaker& speaker = found->second;
    if (!speaker.packets.Take(1, server.now) || !speaker.room.Admits(client))
        return;

    const G2C_Voice relayed{client.accountId, said.Index, said.Sound};
    std::string packet;
    Pack(MessageKind::Of<G2C_Voice>(), &relayed, packet);
    for (Client* member : rooms[speaker.room])
        if (member != &client && speaker.room.Admits(*member) &&
            member->outgoing.size() < Limits::UnsentBeforeSound)
            member->Write(packet);
}

// Clips.

void Voice::PutClip(Client& client, const C2G_PutVoiceClip_Req& request)
{
    G2C_PutVoiceClip_Ack reply;
    reply.FileId = request.FileId.empty() ? std::to_string(MakeClip(client)) : request.FileId;
    Clip* clip = FindClip(reply.FileId);
    if (clip && clip->owner == client.accountId && !clip->isWhole &&
        request.Sound.size() <= Limits::ClipPiece &&
        clip->sound.size() + request.Sound.size() <= Limits::LargestClip) {
        clip->sound += request.Sound;
        clip->isWhole = request.IsLast;
    } else {
        reply.Result = Refused;
    }
    client.Answer(request, reply);
}

int64_t Voice::MakeClip(const Client& client)
{
    std::vector<int64_t> own;
    for (auto& [id, clip] : clips)
        if (clip.owner == client.accountId)
            own.push_back(id);
    if (own.size() >= Limits::Clips)
        clips.erase(own.front());
    else if (clips.size() >= Limits::ClipsOfAll)
        clips.erase(clips.begin());
    clips[++lastClip] = {client.accountId, server.now + Limits::ClipLifetime, {}, {}, {}};
    return lastClip;
}

Voice::Clip* Voice::FindClip(const std::string& id)
{
    int64_t number = 0;
    const auto found = ReadNumber(id, number) ? clips.find(number) : clips.end();
    return found == clips.end() ? nullptr : &found->second;
}

void Voice::ShareClip(Client& client, const C2G_VoiceMsg& message)
{
    const std::optional<RoomName> room = RoomName::Read(message.RoomId);
    Clip* clip = FindClip(message.FileId);
    if (!room || !room->Admits(client) || !clip || clip->owner != client.accountId || !clip->isWhole ||
        std::count(clip->rooms.begin(), clip->rooms.end(), *room))
        return;
    clip->rooms.push_back(*room);
    server.ForEach([&](Client& member) {
        if (&member != &client && room->Admits(member))
            member.Send(G2C_VoiceMsg{client.accountId, message.FileId});
    });
}

void Voice::GetClip(Client& client, const C2G_GetVoiceClip_Req& request)
{
    G2C_GetVoiceClip_Ack reply;
    const Clip* clip = FindClip(request.FileId);
    const bool mayHear = clip && std::any_of(clip->rooms.begin(), clip->rooms.end(),
                                             [&](const RoomName& room) { return room.Admits(client); });
    if (mayHear && client.clipPieces.Take(1, server.now) && request.From >= 0 &&
        size_t(request.From) <= clip->sound.size()) {
        reply.Sound = clip->sound.substr(size_t(request.From), Limits::ClipPiece);
        reply.IsLast = size_t(request.From) + reply.Sound.size() == clip->sound.size();
    } else {
        reply.Result = Refused;
    }
    client.Answer(request, reply);
}

void Voice::Update()
{
    while (!clips.empty() && clips.begin()->second.until < server.now)
        clips.erase(clips.begin());
}
