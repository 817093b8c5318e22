// What players did earlier on a server must not affect later matches, rounds and logins, except for what the
// server stores. Random players use a server for a while. From then on, the same players do the same things
// on that server and on one without this past, and both must send the same messages at the same times.
//
// TRIES=1000 SEED=7 tries 1000 seeds, from 7 on.
#include "engine/data/Log.h"
#include "protocol/Actions.h"
#include "protocol/GameMode.h"
#include "protocol/messages/VoiceMessages.h"
#include "tests/play/Tries.h"
#include "tests/server/TestServer.h"

namespace {

constexpr double Step = 0.25; // s; exact in binary, so that sums of times don't depend on when they began
constexpr int People = 5;

// What the players of one server have in common.
struct Company {
    explicit Company(int seed = 1, double time = 0) : chance(seed), startedAt(time) {}

    // Whether to do something now. `usual` is its average chance in each step, but some companies never do
    // it, and others all the time.
    bool Does(int what, float usual)
    {
        const auto [factor, isNew] = factors.try_emplace(what);
        if (isNew && chance.Unit() < 0.75f)
            factor->second = std::pow(10.0f, chance.Range(-0.5f, 1.0f));
        return chance.Unit() < usual * factor->second;
    }

    Random chance;
    double startedAt;
    GameMode mode = GameMode(chance.Range(0, 3)); // that most vote for
    bool isCalm = false;                          // players only do what a match needs to go on
    bool isReliable = false; // players load in time, and the first one, who is the host, is always present
    bool usesLobby = true;   // players also do what is possible outside of matches, and log in again
    std::map<int, float> factors; // by opcode, or by BrocastType + 10,000
};

// Whether the number is a time within a day of now, in ms since 1970. Random keys can have as many digits.
bool IsTimeOfToday(const std::string& number)
{
    using namespace std::chrono;
    return number.size() == 13 &&
           abs(system_clock::now() - system_clock::time_point(milliseconds(std::stoll(number)))) < 24h;
}

// The messages that one player has received, as text that doesn't depend on the server.
struct Record {
    void Add(double time, const MessageKind& kind, const void* message)
    {
        std::string line = fmt::format("{} ", kind.name);
        const std::string text = kind.dump(message);
        for (size_t i = 0, end = 0; i < text.size(); i = end) {
            end = std::min(text.find_first_not_of("0123456789", i), text.size());
            if (end == i) {
                line += text[end++];
                continue;
            }
            const std::string number = text.substr(i, end - i);
            const std::string field = line.substr(line.find_last_of(" {", line.size() - 2) + 1);
            const bool isLong = number.size() >= 13 && line.back() != '.'; // a time, a key or the id of a bot
            if (ignored.contains(field) || (isLong && IsTimeOfToday(number)))
                line += "(ignored)";
            else if (isLong || counters.contains(field)) // use the order in which they first appear instead
                line += fmt::format(
                    "#{}", ids.try_emplace((isLong ? "" : field) + number, ids.size()).first->second);
            else
                line += number;
        }
        lines.emplace_back(time, std::move(line));
    }

    std::set<std::string> counters{"RoomId: ", "GateTeamActorID: "}, ignored; // names of fields
    std::map<std::string, size_t> ids;
    std::vector<std::pair<double, std::string>> lines; // with the time of each message
};

// Sends random messages that a real client could send at that time.
class RandomPlayer : public Player {
public:
    void Act()
    {
        Random& chance = company->chance;
        if (state.isAsleep && chance.Unit() > (company->isCalm ? 0.02f : 0.1f))
            return;
        state.isAsleep = MayBeAbsent() && company->Does(0, 0.01f);
        if (chance.Unit() < (MayBeAbsent() ? 0.2f : 0.8f))
            Send(C2R_HeartBeat());
        if (!state.fighters.empty())
            Play();
        if (company->usesLobby)
            UseLobby();
        if (company->usesLobby || (!company->isReliable && state.phase == ServerGameState::InGame))
            Leave();
    }
    void Do(BrocastType type, float usual, int64_t fighter, const FighterAction& action)
    {
        if (!IsOpen() || !company->Does(10'000 + int(type), usual))
            return;
        C2C_Actor_Brocast message{{}, fighter, 0, {}, {}};
        action.Write(message);
        Send(message);
    }

    Company* company = nullptr;
    Record* record = nullptr;
    const double* now = nullptr;

    struct State {
        bool isAsleep = false; // sends nothing
        int64_t party = 0, invitation = 0;
        // The match. Without fighters, the player is in the lobby.
        std::vector<GamerInfo> fighters;
        int64_t match = 0, host = -1;
        std::set<int64_t> bots;
        GameMode mode = GameMode::death;
        ServerGameState phase = ServerGameState::None;
        bool hasVoted = false, isLoaded = false, hasEntered = false, knowsBots = false;
        float pace = 0; // chance per step to load the map, and then to enter the round
        int map = 0, rounds = 0;
    } state;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        const auto* host = As<MP2C_Actor_SwitchHost>(kind, message);
        // Only the first round of a match announces a host who is already known.
        if (company->usesLobby || !host || host->HostID != state.host)
            record->Add(*now - company->startedAt, kind, message);
        if (const auto* login = As<G2C_LoginGate>(kind, message))
            id = login->UserId;
        if (const auto* invitation = As<G2C_GateTeamInvite>(kind, message))
            std::tie(state.party, state.invitation) = std::pair(invitation->GateTeamActorID, invitation->Key);
        if (const auto* invitation = As<D2C_GateTeamWorldInvite>(kind, message))
            std::tie(state.party, state.invitation) = std::pair(invitation->GateTeamActorID, invitation->Key);
        if (const auto* enter = As<Actor_GamerEnterRoom_Ntt>(kind, message)) {
            state = {};
            state.fighters = enter->Gamers;
            state.match = enter->RoomId;
            for (const GamerInfo& fighter : state.fighters)
                if (fighter.IsBot)
                    state.bots.insert(fighter.UserID);
        }
        if (const auto* vote = As<MP2C_Actor_ModeVoteResult_Ntt>(kind, message))
            state.mode = GameMode(vote->Mode);
        if (const auto* phase = As<Actor_SyncGameState_Ntt>(kind, message))
            state.phase = ServerGameState(phase->GameState);
        if (const auto* change = As<MP2C_Actor_MapChange_Ntt>(kind, message)) {
            state.map = change->MapInfo->MapId;
            state.isLoaded = state.hasEntered = state.knowsBots = false;
            state.pace = 0;
            state.phase = ServerGameState::None;
            ++state.rounds;
        }
        if (host) {
            state.host = host->HostID;
            state.knowsBots = false;
        }
        if (const auto* leave = As<MP2C_Actor_LeaveGame_Ntt>(kind, message))
            state.bots.insert(leave->UserID);
    }

private:
    template <class Message>
    void Maybe(float usual, const Message& message)
    {
        if (IsOpen() && company->Does(Message::opcode, usual))
            Send(message);
    }

    bool MayBeAbsent() const
    {
        return !company->isCalm &&
               !(company->isReliable && !state.fighters.empty() && state.fighters[0].UserID == id);
    }

    void Play()
    {
        Random& chance = company->chance;
        const bool isReliable = company->isCalm || company->isReliable;
        switch (state.phase) {
        case ServerGameState::ModeVote:
            if (!std::exchange(state.hasVoted, true))
                Send(C2MP_Actor_SelectMode_Ntt{{}, int(company->mode)});
            if (!company->isCalm)
                Maybe(0.1f,
                      C2MP_Actor_SelectMode_Ntt{{}, isReliable ? int(company->mode) : chance.Range(0, 3)});
            break;
        case ServerGameState::TeamSelect:
            if (!company->isCalm)
                Maybe(0.1f, C2MP_Actor_SelectTeam_Ntt{{}, chance.Range(0, 2)});
            break;
        case ServerGameState::GameOver:
            if (chance.Unit() < 0.1f) {
                state = {};
                Send(C2G_GateTeamBrocast{int(TeamBrocastType::MatchEnd), 0});
            }
            return;
        default:
            break;
        }
        if (!state.rounds)
            return;
        if (state.pace <= 0)
            state.pace = !MayBeAbsent() || chance.Unit() < 0.85f ? 0.8f : isReliable ? 0.1f : 0.03f;
        if (!state.isLoaded && chance.Unit() < state.pace) {
            state.isLoaded = true;
            Send(C2MP_Actor_LoadSceneOver_Ntt{{}, state.map});
        }
        if (state.phase != ServerGameState::InGame)
            return;
        if (!state.hasEntered && chance.Unit() < state.pace) {
            state.hasEntered = true;
            Send(C2C_Actor_SwitchFouces{{}, id, 1});
        }
        if (state.host == id && !std::exchange(state.knowsBots, true))
            for (const int64_t bot : state.bots)
                Send(C2C_Actor_SwitchFouces{{}, bot, 1});
        if (state.hasEntered)
            Fight();
    }

    void Fight()
    {
        Random& chance = company->chance;
        const int64_t any = state.fighters[size_t(chance.Range(0, int(state.fighters.size())))].UserID;
        const int64_t own = any == id || (state.host == id && state.bots.contains(any)) ? any : id;
        if (company->isCalm) { // the first fighter wins
            const int64_t winner = state.fighters[0].UserID;
            if (state.mode == GameMode::golden && own == winner)
                Send(C2C_Actor_SwitchGoldState{{}, own, 1});
            else if (any != winner && (any == own || id == winner) && chance.Unit() < 0.2f)
                Send(C2MP_Actor_Killed{{}, winner, any, int(ServerKillerType::Melee1), {}, {}});
            return;
        }
        const std::array killers{ServerKillerType::Melee1, ServerKillerType::Fall,
                                 ServerKillerType::Outofbounds, ServerKillerType::Fire};
        const int killer = int(killers[size_t(chance.Range(0, int(killers.size())))]);
        const bool isThere = chance.Unit() < 0.5f;
        Maybe(0.5f, C2MP_Actor_SyncPR_Ntt{{}, own, GamerData{chance.Unit(), 1, 1, 0, 0, 0}});
        Maybe(0.03f, C2MP_Actor_Killed{{}, isThere ? any : own, own, killer, {}, {}});
        Maybe(0.02f, C2MP_Actor_Killed{{}, own, any, killer, {}, {}}); // counts if the victim is absent
        Maybe(0.2f, C2C_Actor_SwitchGoldState{{}, own, isThere});
        Maybe(0.2f, C2C_PowerUpGet{{}, own, 1, isThere ? Powerups::ShrinkingBounds : Powerups::FireDisc});
        if (MayBeAbsent())
            Maybe(0.03f, C2C_Actor_SwitchFouces{{}, id, isThere});
        Do(BrocastType::SyncRivive, 0.05f, own, Action::Rivive());
        Do(BrocastType::SyncShrinkingBounds, 0.2f, own, Action::ShrinkingBounds());
        Do(BrocastType::SyncFall, 0.02f, own, Action::Fall());
        Do(BrocastType::SyncIsFrozen, 0.02f, own, Action::IsFrozen{isThere});
        Do(BrocastType::SyncShield, 0.02f, any, Action::Shield());
        Do(BrocastType::SyncSelectPower, 0.02f, own, Action::SelectPower{Powerups::Shield});
    }

    // All this is also possible during a match.
    void UseLobby()
    {
        Random& chance = company->chance;
        const int64_t other = chance.Range(0, People) + 1;
        const int type = chance.Range(0, 2);
        if (chance.Unit() < (state.fighters.empty() ? 0.05f : 0.005f))
            Send(C2G_StartMatch{{}, int(company->mode), type, GamerBundle{0, "", type, 0}});
        Maybe(0.005f, C2MH_CancleMatch());
        Maybe(0.01f, C2G_GateTeamInviteOther{other == id ? 0 : other, type});
        if (state.invitation && chance.Unit() < 0.2f)
            Send(C2G_JoinTeamReq{{}, state.party, std::exchange(state.invitation, 0)});
        Maybe(0.002f, C2G_PlayerLeaveGateTeam());
        Maybe(0.01f, C2G_ChangeCharacterID{chance.Range(0, 9), 0});
        Maybe(0.01f, C2G_TalkTo{chance.Range(0, 3), "hello", other, 0});
        Maybe(0.005f, C2G_MakeFriendReq{{}, other});
        Maybe(0.005f, C2G_RemoveFriendReq{{}, other});
        Maybe(0.005f, C2G_AddLike{other});
        Maybe(0.01f, C2G_EnterVoiceRoom_Req{{}, fmt::format("{}_{}", state.match, chance.Range(0, 3))});
        Maybe(0.01f, C2G_EnterVoiceRoom_Req{{}, std::to_string(other)});
        Maybe(0.05f, C2G_Voice{1, "hello"});
    }

    void Leave()
    {
        Maybe(0.002f, C2G_SwitchHeartBeatState{company->chance.Range(0, 2)});
        Maybe(state.fighters.empty() ? 0.01f : 0.0005f, C2G_LeaveGame_NttReq());
        if (IsOpen() && company->Does(1, 0.0005f))
            Close();
    }
};

// A server and its players.
class World {
public:
    // Starts a server with a copy of this data, or without any.
    explicit World(const std::filesystem::path& data = {}, const std::function<void(Settings&)>& change = {})
        : test([&](Settings& settings) {
              if (!data.empty())
                  std::filesystem::copy(data, settings.data, std::filesystem::copy_options::recursive);
              settings.matchWait = 2;
              settings.modeVoteTime = settings.teamSelectTime = 4;
              settings.killGoal = 4;
              settings.teamGoal = 2;
              settings.goldenGoal = 1;
              settings.loadLimit = 10;
              settings.playLimit = 6;
              settings.lateLimit = 3;
              settings.scoreTime = settings.powerTime = settings.matchEndTime = 1;
              settings.goldenTime = 4;
              settings.finalActionAfter = 15;
              settings.roundLimit = 70; // more than the shortest limit, to which it drops
              settings.powerupsFromRound = 1;
              settings.powerupInterval = 20;
              if (change)
                  change(settings);
          })
    {
        test.server->documents.values.ShowPowerUpCardTime = 1;
    }

    // Returns a new server with the same accounts, players online and parties, but without any other past. If
    // `doesSearch` is set, the players then begin a search for a match, and cancel it.
    std::unique_ptr<World> StartAnew(bool doesSearch)
    {
        GoToLobby(doesSearch);
        auto anew = std::make_unique<World>(test.settings.data);
        anew->test.now = test.now;
        anew->test.server->Update(test.now);
        for (size_t person = 0; person < players.size(); ++person)
            if (IsOnline(person))
                anew->LogIn(person);
        for (size_t person = 0; person < players.size(); ++person)
            if (IsOnline(person) && ClientOf(person).party && Parties::IsMaster(ClientOf(person)))
                anew->MakeParty(*ClientOf(person).party, !doesSearch);
        GoToLobby(doesSearch);
        anew->GoToLobby(doesSearch);
        return anew;
    }

    void LogIn(size_t person)
    {
        auto& player = players[person] = test.Join<RandomPlayer>(test.server->OpenGate());
        player->company = &company;
        player->record = &records[person];
        player->now = &test.now;
        player->Send(C2G_LoginGate{{}, test.AskLogin(fmt::format("phone {}", person)).Key});
        test.Settle();
    }

    bool IsOnline(size_t person) const { return players[person] && players[person]->IsOpen(); }

    // From now on, everything depends on the seed alone.
    void Begin(int seed)
    {
        company = Company(seed, test.now);
        test.server->random.Seed(seed);
        records = {};
    }
    void Live(double seconds)
    {
        for (const double end = test.now + seconds; test.now < end;) {
            for (size_t person = 0; person < players.size(); ++person) {
                if (company.usesLobby && company.chance.Unit() < (IsOnline(person) ? 0.0005f : 0.02f))
                    LogIn(person);
                else if (IsOnline(person))
                    players[person]->Act();
                test.Settle(); // before the next player acts, so that the order is the same on all servers
            }
            test.Run(Step, Step);
        }
    }

    TestServer test;
    Company company;
    std::array<Record, People> records;
    std::array<std::shared_ptr<RandomPlayer>, People> players;

private:
    Client& ClientOf(size_t person) const { return *test.server->FindUser(players[person]->id); }

    void MakeParty(const Party& like, bool hasPlayed)
    {
        for (const Client* member : like.members) {
            RandomPlayer& player = *players[size_t(member->accountId - 1)];
            if (member == like.members.front())
                player.Send(C2G_GateTeamInviteOther{0, int(like.matchType)});
            else
                player.Send(C2G_JoinTeamReq{{}, player.state.party, player.state.invitation});
            test.Settle();
        }
        if (!hasPlayed)
            return;
        // Members who are back from the last match count until all of them are.
        std::set<int64_t>& back = ClientOf(size_t(like.members[0]->accountId - 1)).party->haveFinished;
        back.clear();
        for (const Client* member : like.members)
            if (like.haveFinished.contains(member->accountId))
                back.insert(member->accountId);
        if (back.size() == like.members.size())
            back.clear();
    }

    // Ends all that players do, and forgets what they know, except for their parties.
    void GoToLobby(bool doesSearch)
    {
        for (size_t person = 0; person < players.size(); ++person) {
            if (!IsOnline(person))
                continue;
            RandomPlayer& player = *players[person];
            Client& client = ClientOf(person);
            test.server->matchmaking.Leave(client);
            player.Send(C2G_EnterVoiceRoom_Req());
            if (client.isShowingAdvert)
                player.Send(C2G_SwitchHeartBeatState());
            player.Send(C2G_Rename{fmt::format("Player {}", person)});
            test.Settle();
            player.Send(C2G_ChangeCharacterID{int(person), 0});
            if (doesSearch && Parties::IsMaster(client)) {
                player.Send(C2G_StartMatch());
                player.Send(C2MH_CancleMatch());
            } else {
                player.Send(C2G_LeaveGame_NttReq());
            }
            client.noticesFromStrangers = Limits::NoticesFromStrangers;
            player.Send(C2R_HeartBeat()); // two confirm that the player has received all private messages
            player.Send(C2R_HeartBeat());
            test.Settle();
        }
        test.Run(2, Step); // the server sends the changed profiles
        for (size_t person = 0; person < players.size(); ++person) {
            if (IsOnline(person)) {
                players[person]->state = {};
                ClientOf(person).noticesFromStrangers = Limits::NoticesFromStrangers;
                ClientOf(person).worldLines = Limits::WorldLines;
            }
        }
    }
};

// Returns the first message that differs between a server with a past and one without.
std::string Difference(const World& used, const World& anew)
{
    std::pair first{std::numeric_limits<double>::infinity(), std::string()};
    for (size_t person = 0; person < People; ++person) {
        const auto& actual = used.records[person].lines;
        const auto& expected = anew.records[person].lines;
        const auto [one, other] =
            std::mismatch(actual.begin(), actual.end(), expected.begin(), expected.end());
        const auto describe = [&](auto line, const auto& lines) {
            return line == lines.end() ? "nothing" : fmt::format("{:.3f} s: {}", line->first, line->second);
        };
        const double time = std::min(one == actual.end() ? first.first : one->first,
                                     other == expected.end() ? first.first : other->first);
        if (time < first.first)
            first = {time, fmt::format("player {} received\n    {}\nbut without the past\n    {}", person,
                                       describe(one, actual), describe(other, expected))};
    }
    return first.second;
}

// Plays a match, and records it from a certain round on. Without a past this is the first round, or the
// choice of teams after a vote without events.
void PlayRounds(World& world, int seed, bool hasPast)
{
    world.test.server->documents.values.ShowPowerUpCardTime = 0; // not after every round
    world.Begin(seed);
    const int rounds = seed % 4; // in the past; 0: only a vote
    Company& company = world.company;
    company.mode = rounds ? GameMode(seed % 3) : GameMode::team;
    company.isReliable = true;
    company.usesLobby = false;
    for (size_t person = 0; person < People; ++person) {
        if (!world.IsOnline(person))
            world.LogIn(person);
        world.players[person]->state = {};
        world.players[person]->Send(C2G_LeaveGame_NttReq());     // the last match
        world.players[person]->Send(C2G_SwitchHeartBeatState()); // no advert is shown
        world.players[person]->Send(C2G_StartMatch());
        world.test.Settle();
    }

    const RandomPlayer::State& state = world.players[0]->state;
    double began = 0; // time at which the current round began
    while (rounds ? state.rounds <= (hasPast ? rounds : 0) : state.phase != ServerGameState::TeamSelect) {
        const bool isInRound = state.phase == ServerGameState::InGame;
        if (!isInRound)
            began = world.test.now;
        company.isCalm = rounds ? !isInRound || world.test.now > began + 15 : !hasPast;
        world.Live(Step);
    }

    world.Begin(-seed);
    company.usesLobby = false;
    for (Record& record : world.records)
        record.ignored = {"Score: ", "Team0Score: ", "Team1Score: ", "MapId: "};
    for (const auto& player : world.players) {
        player->state.isAsleep = false;
        player->state.host = world.players[0]->id;
        player->Send(C2R_HeartBeat());
    }
    world.Live(40);
}

struct Leftover : testing::Test {
    Log::Capture log;
};

} // namespace

TEST_F(Leftover, DoesNotAffectMatchesAndLogins)
{
    PlayTries(20, [](int seed) {
        World used;
        for (size_t person = 0; person < People; ++person)
            used.LogIn(person);
        for (int time = 0; time < 3; ++time) {
            used.Begin(1000 * seed + time);
            used.Live(80);
            if (time < 2) { // at last, all matches go to their end
                used.company.isCalm = true;
                used.company.usesLobby = false;
                used.Live(20);
            }
            const std::unique_ptr<World> anew = used.StartAnew(time % 2);
            for (World* world : {&used, anew.get()}) {
                world->Begin(-1000 * seed - time);
                world->Live(100);
            }
            if (const std::string difference = Difference(used, *anew); !difference.empty())
                return difference;
        }
        return std::string();
    });
}

// A later round must go like the first one, and the choice of teams must not depend on the vote before it.
TEST_F(Leftover, DoesNotAffectTheNextRound)
{
    const auto change = [](Settings& settings) {
        settings.killGoal = settings.teamGoal = settings.goldenGoal = 1000; // the match goes on
        settings.roundLimit = 1000; // a host whose round reaches the limit is replaced for good
        settings.loadLimit = 2;
        settings.silenceLimit = 1000; // rounds wait for all players to load before they end
        settings.lateLimit = 1000;    // it doesn't apply to the first map
    };
    PlayTries(30, [&](int seed) {
        World used({}, change), anew({}, change);
        for (int match = 3 * seed; match < 3 * seed + 3; ++match) { // several, since new servers take time
            for (World* world : {&used, &anew})
                PlayRounds(*world, match, world == &used);
            if (const std::string difference = Difference(used, anew); !difference.empty())
                return difference;
        }
        return std::string();
    });
}
