#include "server/Room.h"

#include "engine/data/Log.h"
#include "server/Server.h"

namespace {
constexpr int64_t FirstBotId = 1'000'000'000'000; // beyond all players
constexpr int BotNames = 2993;
constexpr double VoteOpens = 0.5;             // clients listen from then on
constexpr int PowerEvery = 3, LastPower = 12; // rounds

int Milliseconds(double seconds)
{
    return int(std::lround(seconds * 1000));
}
} // namespace

Room::Room(Server& of, int64_t number, int type, const std::vector<Client*>& players)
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
            // Clients name the bot by this number, and its remainder says which fighter he plays.
            const int name = server.random.Range(0, BotNames);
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
    // Rooms take turns, so that the server's work is spread evenly.
    nextTick = server.now + server.settings.stateInterval * double(id % 10) / 10;
    BeginChoice(Phase::Vote, ServerGameState::ModeVote, server.settings.modeVoteTime);
    SendNews();
    quietUntil = server.now + VoteOpens;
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

Room::Fighter& Room::Of(const Client& client)
{
    return *Find(client.userId);
}

// His menu votes as soon as it opens.
bool Room::IsKnownTo(const Client& client)
{
    const Fighter& fighter = Of(client);
    return fighter.vote >= 0 || fighter.round.isLoaded || roundNumber > 1;
}

bool Room::IsOnSide(const Client& client, int side) const
{
    const bool hasSides = mode == Mode::Team && roundNumber > 0;
    const auto fighter = std::find_if(fighters.begin(), fighters.end(),
                                      [&](const Fighter& one) { return one.client == &client; });
    return side == fighter->team + 1 || (side == 0 && !hasSides);
}

void Room::Enter(Phase next, double lasts)
{
    phase = next;
    phaseEnds = server.now + lasts;
}

void Room::TellPhase(ServerGameState state, double seconds, int64_t parameter)
{
    Tell(Actor_SyncGameState_Ntt{{}, int(state), Milliseconds(seconds), parameter});
}

void Room::SendNews()
{
    if (server.now < quietUntil)
        return;
    // Who still loads can't take in what happens in the round.
    for (const Fighter& fighter : fighters)
        if (fighter.client && (fighter.round.isLoaded || !IsRunning()))
            fighter.client->Write(news);
    news.clear();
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
            phase = Phase::Playing; // somebody was revived in time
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
        // The others may go, so there is time for the slowest phone.
        if (isPhaseOver && !MayStillLoad(phaseEnds)) {
            SendNews();
            DropWhoStillLoads();
            for (Fighter& fighter : fighters)
                LetGo(fighter);
            phase = Phase::Over;
        }
        break;
    case Phase::Over:
        break;
    }
    if (server.now >= nextTick) {
        nextTick = std::max(nextTick + server.settings.stateInterval, server.now);
        SendStates();
        SendNews();
    } else if (isUrgent) {
        SendNews();
    }
}

void Room::Leave(Client& client)
{
    Fighter& fighter = Of(client);
    if (phase == Phase::Farewell)
        return LetGo(fighter);
    fighter.client = nullptr;
    fighter.hasLeft = true;
    fighter.info.IsBot = 1;
    fighter.info.BotDiffculty = 0;
    client.room = nullptr;
    if (matchType == 1)
        Settle(client, fighter, false);
    server.social.TellState(client);
    if (std::none_of(fighters.begin(), fighters.end(), [](const Fighter& other) { return other.client; })) {
        phase = Phase::Over;
        return;
    }
    Tell(MP2C_Actor_LeaveGame_Ntt{{}, fighter.info.UserID});
    if (!std::exchange(fighter.round.isPresent, true)) // his phone was put away; the bot is there
        Tell(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, 1});
    if (hostId != fighter.info.UserID)
        return;
    if (phase == Phase::Loading)
        hostId = -1; // they hear of the next one when they have the map
    else
        TellHost();
}

// From one round to the next.

void Room::NextRound()
{
    ++roundNumber;
    for (Fighter& fighter : fighters) {
        if (fighter.client && fighter.wasMissing)
            fighter.client->Write(fighter.round.missed); // what others found in it stays theirs
        fighter.round = {};
        fighter.state.reset();
    }
    kills.clear();
    // Clients take it modulo their maps. It begins anywhere, and then goes fewer steps on than a mode has of
    // them: never to the same one again.
    const int steps = roundNumber == 1 ? 1000 : std::max(server.settings.maps, 2);
    map.MapId += server.random.Range(1, steps);
    map.RandomSeed = int(server.random.Next() >> 1);
    Enter(Phase::Loading, server.settings.loadLimit);
    Tell(MP2C_Actor_MapChange_Ntt{{}, map});
}

void Room::Hear(Client& client, const C2MP_Actor_LoadSceneOver_Ntt& report)
{
    if (report.MapId != map.MapId)
        return; // that was about an earlier round, or his last match
    Fighter& fighter = Of(client);
    // Who loads while the match ends comes in, too: his client then goes on to the last screen.
    const bool isOpen = IsRunning() || (phase == Phase::Farewell && !fighter.round.isLoaded);
    if (isOpen && !fighter.round.isLoaded) {
        SendNews(); // before he hears any
        WelcomeLate(client);
    }
    fighter.round.isLoaded = true;
    if (isOpen) // who slept as it began asks too, since when
        client.Send(Actor_SyncGameState_Ntt{{},
                                            int(ServerGameState::InGame),
                                            Milliseconds(server.settings.goldenTime),
                                            Milliseconds(server.now - startedAt)});
    if (phase == Phase::Loading && roundNumber > 1) // the first one takes a phone its time
        HurryTheRest(&Fighter::Round::isLoaded, phaseEnds);
}

// Nobody makes the others wait for long, round after round: who is late joins them.
void Room::HurryTheRest(bool Fighter::Round::*isReady, double& end) const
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

// A client hears of hosts, leavers and the beginning only once it has loaded its first map. From round to
// round it forgets who is there, and only a new host speaks for its bots.
void Room::StartRound()
{
    SendNews();
    phase = Phase::Playing;
    for (Fighter& fighter : fighters) {
        if (fighter.client)
            continue;
        if (fighter.hasLeft && roundNumber == 1)
            Tell(MP2C_Actor_LeaveGame_Ntt{{}, fighter.info.UserID});
        Tell(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, 1});
        fighter.round.isPresent = true;
    }
    TellPhase(ServerGameState::InGame, server.settings.goldenTime);

    startedAt = server.now;
    playersDue = startedAt + server.settings.playLimit;
    isSuddenDeath = false;
    boundaryOwner = 0;
    powerups = 0;
    isPowerupLying = false;
    nextPowerup = server.now + PowerupInterval();
    TellHost(); // anew in each round: who was away plays the bots again, some may be his friends'

    SendNews();
    for (const Fighter& fighter : fighters) // somebody may have left, or become host, without his knowing
        if (fighter.wasMissing && fighter.client && fighter.round.isLoaded)
            WelcomeLate(*fighter.client);
}

void Room::WelcomeLate(Client& client)
{
    for (const Fighter& fighter : fighters)
        if (fighter.hasLeft)
            client.Send(MP2C_Actor_LeaveGame_Ntt{{}, fighter.info.UserID});
    client.Send(MP2C_Actor_SwitchHost{{}, hostId});
    for (const Fighter& fighter : fighters)
        if (fighter.round.isPresent)
            client.Send(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, 1});
    client.Write(Of(client).round.missed);
}

// A line that is held up may bring somebody the map when a quick round is over; who comes back from an advert
// loads it then.
bool Room::MayStillLoad(double since) const
{
    return std::any_of(fighters.begin(), fighters.end(), [&](const Fighter& fighter) {
        return fighter.client && !fighter.round.isLoaded && !fighter.client->isShowingAdvert &&
               server.now < std::clamp(fighter.client->advertSwitchedAt, since, phaseEnds) +
                                server.settings.silenceLimit;
    });
}

// Scores in the midst of loading would stop a client for good. Behind an advert it hasn't begun to load.
void Room::DropWhoStillLoads()
{
    for (Fighter& fighter : fighters)
        if (fighter.client && !fighter.round.isLoaded && !fighter.round.sawAdvert)
            fighter.client->Refuse("hasn't loaded the map in a whole round");
}

// His phone is on, and shows the match.
bool Room::IsHere(const Fighter& fighter) const
{
    return fighter.client && fighter.round.isPresent &&
           server.now < fighter.client->heardAt + server.settings.hostPatience;
}

// The first human in the room's order plays for the bots: of those who are here, else of those who have the
// map, if there is any, and rather one whose bots have fallen so far.
void Room::TellHost()
{
    const auto fitness = [this](const Fighter& fighter) {
        return 2 * IsHere(fighter) + fighter.round.isLoaded - fighter.isPoorHost;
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
    Tell(MP2C_Actor_SwitchHost{{}, hostId});
}

void Room::EndScores()
{
    if (!server.documents.isOpenPowerSelect || mode != Mode::Team || matchType != 0 ||
        roundNumber % PowerEvery || roundNumber > LastPower)
        return NextRound();
    Enter(Phase::Powers, server.settings.powerTime);
    TellPhase(ServerGameState::Power, server.settings.powerTime, roundNumber / PowerEvery - 1);
}
