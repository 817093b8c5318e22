// What players choose before the first round: the mode, and in a team match their teams.
#include "server/Room.h"
#include "server/Server.h"

#include <map>

void Room::BeginChoice(Phase choice, ServerGameState state, double lasts)
{
    Enter(choice, lasts);
    SendPhase(state, lasts);
    chosenAt = server.now;
    for (Fighter& fighter : fighters)
        fighter.hasChosen = false;
}

// Whether the phase can end early: all players have chosen, or a team is full so that there is no choice
// left. A short pause lets the last player see the result, or choose again.
bool Room::HaveAllChosen() const
{
    const bool isSideFull =
        phase == Phase::Teams && !(HasRoom(ServerTeams::One, 1) && HasRoom(ServerTeams::Two, 1));
    return server.now >= chosenAt + server.settings.pauseAfterChoice &&
           std::all_of(fighters.begin(), fighters.end(), [isSideFull](const Fighter& fighter) {
               return !fighter.client || fighter.hasChosen || isSideFull;
           });
}

void Room::Handle(Client& client, const C2MP_Actor_SelectMode_Ntt& choice)
{
    if (choice.Mode < 0 || choice.Mode > int(GameMode::golden))
        return client.Refuse("voted for a mode that doesn't exist");
    if (phase != Phase::Vote)
        return; // too late
    Fighter& fighter = FighterOf(client);
    // The client's menu votes by itself when it opens. Only later votes are the player's own choice.
    fighter.hasChosen = fighter.vote.has_value();
    fighter.vote = GameMode(choice.Mode);
    chosenAt = server.now;
    SendToAll(MP2C_Actor_SyncModeVote_Ntt{{}, Votes()});
}

std::vector<int> Room::Votes() const
{
    std::vector<int> votes(3);
    for (const Fighter& fighter : fighters)
        if (fighter.vote)
            ++votes[size_t(*fighter.vote)];
    return votes;
}

void Room::EndVote()
{
    const std::vector<int> votes = Votes();
    mode = GameMode(std::max_element(votes.begin(), votes.end()) - votes.begin()); // the first mode on a tie
    SendToAll(MP2C_Actor_ModeVoteResult_Ntt{{}, int(mode), Goal()});
    if (mode != GameMode::team)
        return NextRound();
    BeginChoice(Phase::Teams, ServerGameState::TeamSelect, server.settings.teamSelectTime);
    AssignParties();
}

int Room::Goal() const
{
    const Settings& settings = server.settings;
    return mode == GameMode::death  ? settings.killGoal
           : mode == GameMode::team ? settings.teamGoal
                                    : settings.goldenGoal;
}

size_t Room::TeamSize(int team) const
{
    return size_t(std::count_if(fighters.begin(), fighters.end(),
                                [team](const Fighter& fighter) { return fighter.team == team; }));
}

int Room::SmallerTeam() const
{
    return TeamSize(ServerTeams::Two) < TeamSize(ServerTeams::One) ? ServerTeams::Two : ServerTeams::One;
}

bool Room::HasRoom(int team, size_t newcomers) const
{
    return TeamSize(team) + newcomers <= (fighters.size() + 1) / 2;
}

void Room::Handle(Client& client, const C2MP_Actor_SelectTeam_Ntt& choice)
{
    if (choice.Team != ServerTeams::One && choice.Team != ServerTeams::Two)
        return client.Refuse("chose a team that doesn't exist");
    if (phase != Phase::Teams)
        return; // too late
    Fighter& fighter = FighterOf(client);
    const std::vector<Fighter*> friends = FriendsOf(fighter);
    for (Fighter* one : friends)
        one->hasChosen = true; // one member chooses for the whole party
    chosenAt = server.now;
    if (fighter.team == choice.Team)
        return;
    if (!JoinTeam(friends, choice.Team) && fighter.team == ServerTeams::None && HasRoom(choice.Team, 1))
        fighter.team = choice.Team; // the party doesn't fit into the team, so the player joins it alone
    SendTeams();
}

// Returns the fighter and the other members of its party.
std::vector<Room::Fighter*> Room::FriendsOf(const Fighter& fighter)
{
    std::vector<Fighter*> friends;
    for (Fighter& other : fighters)
        if (&other == &fighter || (other.client && fighter.party && other.party == fighter.party))
            friends.push_back(&other);
    return friends;
}

bool Room::JoinTeam(const std::vector<Fighter*>& friends, int team)
{
    const auto areThere = std::count_if(friends.begin(), friends.end(),
                                        [team](const Fighter* one) { return one->team == team; });
    if (!HasRoom(team, friends.size() - size_t(areThere)))
        return false;
    for (Fighter* one : friends)
        one->team = team;
    return true;
}

// Puts the members of each party into one team before anybody chooses, so that single players can't separate
// them. The largest party comes first, since it is the hardest to fit in.
void Room::AssignParties()
{
    std::map<int64_t, std::vector<Fighter*>> parties;
    for (Fighter& fighter : fighters)
        if (fighter.client && fighter.party)
            parties[fighter.party].push_back(&fighter);
    std::vector<std::vector<Fighter*>> bySize;
    for (auto& [party, members] : parties)
        if (members.size() > 1)
            bySize.push_back(std::move(members));
    if (bySize.empty())
        return;
    std::sort(bySize.begin(), bySize.end(), [](const auto& a, const auto& b) {
        return std::pair(b.size(), a[0]->info.IDInRoom) < std::pair(a.size(), b[0]->info.IDInRoom);
    });
    for (const auto& members : bySize)
        JoinTeam(members, SmallerTeam());
    SendTeams();
}

void Room::SendTeams()
{
    MP2C_Actor_SyncTeam_Ntt teams;
    for (const Fighter& fighter : fighters)
        if (fighter.team != ServerTeams::None)
            (fighter.team == ServerTeams::One ? teams.Team0 : teams.Team1).push_back(fighter.info.UserID);
    SendToAll(teams);
}

void Room::EndTeams()
{
    for (Fighter& fighter : fighters)
        if (fighter.team == ServerTeams::None)
            fighter.team = SmallerTeam();
    SendTeams();
    NextRound();
}
