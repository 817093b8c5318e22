#include "server/Room.h"

#include "server/Server.h"

namespace {
constexpr int64_t FirstBotId = 1'000'000'000'000; // above the user ids of all players
constexpr int BotNames = 2993;
constexpr double VoteOpens = 0.5;   // s; before that, clients aren't ready for messages about the vote
constexpr int MostPowerChoices = 4; // how often a match offers powerup cards

int Milliseconds(double seconds)
{
    return int(std::lround(seconds * 1000));
}
} // namespace

Room::Room(Server& of, int64_t number, MatchmakingType type, const std::vector<Client*>& players)
    : id(number), server(of), matchType(type), roundLimit(of.settings.roundLimit)
{
    static int64_t lastBot = FirstBotId;
    for (int place = 0; place < server.settings.roomSize; ++place) {
        Fighter& fighter = fighters.emplace_back();
        fighter.info.IDInRoom = place;
        if (size_t(place) < players.size()) {
            fighter.client = players[size_t(place)];
            fighter.info.UserID = fighter.client->userId;
            fighter.info.Bundle = fighter.client->bundle;
            if (fighter.client->party)
                fighter.party = fighter.client->party->id;
        } else {
            const int name = FreeBotName();
            const int difficulty = server.settings.botDifficulty;
            fighter.info.UserID = ++lastBot;
            fighter.info.Bundle = GamerBundle{0, "", name, 0};
            fighter.info.IsBot = 1;
            fighter.info.BotDiffculty = difficulty < 0 ? server.random.Range(0, 4) : difficulty;
        }
    }

    Actor_GamerEnterRoom_Ntt enter;
    for (const Fighter& fighter : fighters)
        enter.Gamers.push_back(fighter.info);
    enter.RoomId = id;
    for (const Fighter& fighter : fighters) {
        if (fighter.client) {
            enter.MyGamer = fighter.info;
            fighter.client->Send(enter);
        }
    }
    // The ticks of different rooms are staggered, to spread the server's load.
    nextTick = server.now + server.settings.stateInterval * double(id % 10) / 10;
    BeginChoice(Phase::Vote, ServerGameState::ModeVote, server.settings.modeVoteTime);
    SendQueued();
    quietUntil = server.now + VoteOpens;
}

// Returns a random number by which clients choose the new bot's name and fighter. Avoids fighters that are
// already in the room, because equal ones also have the same colour.
int Room::FreeBotName() const
{
    // Clients take the number modulo their number of fighters. AdConfig has one entry for each.
    const int kinds = std::max(int(server.documents.values.AdConfig.size()), 1);
    int name = server.random.Range(0, BotNames);
    const auto isEqual = [&](const Fighter& other) {
        return other.info.Bundle->CharacterId % kinds == name % kinds;
    };
    for (size_t i = 0; i < fighters.size() && std::any_of(fighters.begin(), fighters.end() - 1, isEqual); ++i)
        name = (name + 1) % BotNames;
    return name;
}

Room::~Room()
{
    for (Fighter& fighter : fighters)
        if (fighter.client)
            fighter.client->room = nullptr;
}

Room::Fighter* Room::Find(int64_t userId)
{
    for (Fighter& fighter : fighters)
        if (fighter.info.UserID == userId)
            return &fighter;
    return nullptr;
}

Room::Fighter& Room::FighterOf(const Client& client)
{
    return *Find(client.userId);
}

// The client's menu votes by itself when it opens, so a vote proves that the client has shown the match.
bool Room::IsKnownTo(const Client& client)
{
    const Fighter& fighter = FighterOf(client);
    return fighter.vote || fighter.round.isLoaded || roundNumber > 1;
}

bool Room::IsOnSide(const Client& client, int side) const
{
    const bool hasSides = mode == GameMode::team && roundNumber > 0;
    const auto fighter = std::find_if(fighters.begin(), fighters.end(),
                                      [&](const Fighter& one) { return one.client == &client; });
    return side == Teams::FromServer(fighter->team) || (side == Teams::None && !hasSides);
}

void Room::Enter(Phase next, double lasts)
{
    phase = next;
    phaseEnds = server.now + lasts;
}

void Room::SendPhase(ServerGameState state, double seconds, int64_t parameter)
{
    SendToAll(Actor_SyncGameState_Ntt{{}, int(state), Milliseconds(seconds), parameter});
}

void Room::SendQueued()
{
    if (server.now < quietUntil)
        return;
    // Clients that are still loading can't process messages about the running round.
    for (const Fighter& fighter : fighters)
        if (fighter.client && (fighter.round.isLoaded || !IsRunning()))
            fighter.client->Write(queued);
    queued.clear();
    isUrgent = false;
}

void Room::Update()
{
    const bool isPhaseOver = server.now >= phaseEnds;
    switch (phase) {
    case Phase::Vote:
        if (isPhaseOver || HaveAllChosen())
            EndVote();
        break;
    case Phase::Teams:
        if (isPhaseOver || HaveAllChosen())
            EndTeams();
        break;
    case Phase::Loading:
        if (isPhaseOver || HaveAllLoaded())
            Enter(Phase::Ready, server.settings.pauseAfterLoading);
        break;
    case Phase::Ready:
        if (isPhaseOver)
            StartRound();
        break;
    case Phase::Playing:
        UpdatePlay();
        break;
    case Phase::Deciding:
        if (isPhaseOver && !IsDecided())
            phase = Phase::Playing; // a fighter was revived in time
        else if (isPhaseOver && !MayStillLoad(startedAt))
            EndRound();
        break;
    case Phase::Scores:
        if (isPhaseOver)
            EndScores();
        break;
    case Phase::Powers:
        if (isPhaseOver)
            NextRound();
        break;
    case Phase::Farewell:
        // Clients are free to leave by now, so the room can wait for those that are still loading.
        if (isPhaseOver && !MayStillLoad(phaseEnds)) {
            SendQueued();
            DisconnectLoading();
            for (Fighter& fighter : fighters)
                Release(fighter);
            phase = Phase::Over;
        }
        break;
    case Phase::Over:
        break;
    }
    if (server.now >= nextTick) {
        nextTick = std::max(nextTick + server.settings.stateInterval, server.now);
        SendStates();
        SendQueued();
    } else if (isUrgent) {
        SendQueued();
    }
}

void Room::Leave(Client& client)
{
    Fighter& fighter = FighterOf(client);
    if (phase == Phase::Farewell)
        return Release(fighter);
    fighter.client = nullptr;
    fighter.hasLeft = true;
    fighter.info.IsBot = 1;
    fighter.info.BotDiffculty = 0;
    client.room = nullptr;
    if (matchType == MatchmakingType::Ranked)
        Settle(client, fighter, false);
    server.social.SendStateToFriends(client);
    if (std::none_of(fighters.begin(), fighters.end(), [](const Fighter& other) { return other.client; })) {
        phase = Phase::Over;
        return;
    }
    SendToAll(MP2C_Actor_LeaveGame_Ntt{{}, fighter.info.UserID});
    if (!std::exchange(fighter.round.isPresent, true)) // the app was in the background; the bot is present
        SendToAll(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, 1});
    if (hostId != fighter.info.UserID)
        return;
    if (phase == Phase::Loading)
        hostId = -1; // StartRound announces the next host, once the clients have loaded
    else
        ChooseHost();
}

// Between rounds.

void Room::NextRound()
{
    ++roundNumber;
    for (Fighter& fighter : fighters) {
        if (fighter.client && fighter.wasMissing)
            fighter.client->Write(fighter.round.missed); // e.g. powerups that others have collected and keep
        fighter.round = {};
        fighter.state.reset();
    }
    kills.clear();
    // Clients use MapId modulo their number of maps. The first one is random; each next one is fewer than
    // `maps` steps further, so that no map comes twice in a row.
    const int steps = roundNumber == 1 ? 1000 : std::max(server.settings.maps, 2);
    map.MapId += server.random.Range(1, steps);
    map.RandomSeed = int(server.random.Next() >> 1);
    Enter(Phase::Loading, server.settings.loadLimit);
    SendToAll(MP2C_Actor_MapChange_Ntt{{}, map});
}

void Room::Handle(Client& client, const C2MP_Actor_LoadSceneOver_Ntt& report)
{
    if (report.MapId != map.MapId)
        return; // about an earlier round or match
    Fighter& fighter = FighterOf(client);
    // Clients that finish loading after the match are let in too, so that they can show the final screen.
    const bool isOpen = IsRunning() || (phase == Phase::Farewell && !fighter.round.isLoaded);
    if (isOpen && !fighter.round.isLoaded) {
        SendQueued(); // first, since this client gets what it has missed from SendMissed
        SendMissed(client);
    }
    fighter.round.isLoaded = true;
    if (isOpen) // also answers clients that ask how long the round has been running
        client.Send(Actor_SyncGameState_Ntt{{},
                                            int(ServerGameState::InGame),
                                            Milliseconds(server.settings.goldenTime),
                                            Milliseconds(server.now - startedAt)});
    if (phase == Phase::Loading && roundNumber > 1) // the first map may take long on slow phones
        ShortenWait(&Fighter::Round::isLoaded, phaseEnds);
}

// Once half of the players are ready, the rest get `lateLimit` seconds. Those who take longer join late.
void Room::ShortenWait(bool Fighter::Round::* isReady, double& end) const
{
    int people = 0, ready = 0;
    for (const Fighter& fighter : fighters) {
        people += fighter.client != nullptr;
        ready += fighter.client && fighter.round.*isReady;
    }
    if (2 * ready >= people)
        end = std::min(end, server.now + server.settings.lateLimit);
}

bool Room::HaveAllLoaded() const
{
    return std::all_of(fighters.begin(), fighters.end(),
                       [](const Fighter& fighter) { return !fighter.client || fighter.round.isLoaded; });
}

// Clients may miss messages about hosts, players who left and the start of the round until they have loaded
// their first map. In each new round they forget who is present, and only a new host reports its bots as
// present. So the room repeats all this.
void Room::StartRound()
{
    SendQueued();
    phase = Phase::Playing;
    for (Fighter& fighter : fighters) {
        if (fighter.client)
            continue;
        if (fighter.hasLeft && roundNumber == 1)
            SendToAll(MP2C_Actor_LeaveGame_Ntt{{}, fighter.info.UserID});
        SendToAll(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, 1});
        fighter.round.isPresent = true;
    }
    SendPhase(ServerGameState::InGame, server.settings.goldenTime);

    startedAt = server.now;
    entryDeadline = startedAt + server.settings.playLimit;
    isSuddenDeath = false;
    boundaryOwner = 0;
    powerups = 0;
    isPowerupLying = false;
    nextPowerup = server.now + PowerupInterval();
    // Chooses the host again in each round, so that a player who was absent gets the bots back: other people
    // on the same device may control some of them.
    ChooseHost();

    SendQueued();
    // These clients may have missed who left and who is host.
    for (const Fighter& fighter : fighters)
        if (fighter.wasMissing && fighter.client && fighter.round.isLoaded)
            SendMissed(*fighter.client);
}

void Room::SendMissed(Client& client)
{
    for (const Fighter& fighter : fighters)
        if (fighter.hasLeft)
            client.Send(MP2C_Actor_LeaveGame_Ntt{{}, fighter.info.UserID});
    client.Send(MP2C_Actor_SwitchHost{{}, hostId});
    for (const Fighter& fighter : fighters)
        if (fighter.round.isPresent)
            client.Send(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, 1});
    client.Write(FighterOf(client).round.missed);
}

// Whether to wait for a client that is still loading: it has `silenceLimit` seconds from `since`, or from the
// end of its last advert if that is later.
bool Room::MayStillLoad(double since) const
{
    return std::any_of(fighters.begin(), fighters.end(), [&](const Fighter& fighter) {
        return fighter.client && !fighter.round.isLoaded && !fighter.client->isShowingAdvert &&
               server.now < std::clamp(fighter.client->advertSwitchedAt, since, phaseEnds) +
                                server.settings.silenceLimit;
    });
}

// Disconnects clients that are still loading when the scores are due: they would ignore the scores, and then
// be stuck in a round that is over. Clients behind an advert haven't begun to load, and may stay.
void Room::DisconnectLoading()
{
    for (Fighter& fighter : fighters)
        if (fighter.client && !fighter.round.isLoaded && !fighter.round.sawAdvert)
            fighter.client->Refuse("didn't load the map before the round ended");
}

// Whether the client is connected, in the foreground and still sending.
bool Room::IsPresent(const Fighter& fighter) const
{
    return fighter.client && fighter.round.isPresent &&
           server.now < fighter.client->lastMessageAt + server.settings.hostPatience;
}

// Chooses the host, the client that simulates the bots. Prefers clients that are present, then those that
// have loaded the map and don't have isPoorHost set, then the first in the room's order.
void Room::ChooseHost()
{
    const auto fitness = [this](const Fighter& fighter) {
        return 2 * IsPresent(fighter) + fighter.round.isLoaded - fighter.isPoorHost;
    };
    const Fighter* host = nullptr;
    for (const Fighter& fighter : fighters)
        if (fighter.client && (!host || fitness(fighter) > fitness(*host)))
            host = &fighter;
    if (host->info.UserID == hostId)
        return;
    if (Fighter* before = Find(hostId))
        before->wasHost = true;
    hostId = host->info.UserID;
    SendToAll(MP2C_Actor_SwitchHost{{}, hostId});
}

void Room::EndScores()
{
    const int every = server.documents.values.ShowPowerUpCardTime;
    const int choice = every ? std::abs(roundNumber / every) : 0;
    if (!server.documents.values.isOpenPowerSelect || mode != GameMode::team ||
        matchType != MatchmakingType::Normal || !choice || roundNumber % every || choice > MostPowerChoices)
        return NextRound();
    Enter(Phase::Powers, server.settings.powerTime);
    SendPhase(ServerGameState::Power, server.settings.powerTime, choice - 1);
}
