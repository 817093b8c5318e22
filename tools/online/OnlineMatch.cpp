#include "tools/online/OnlineMatch.h"

#include "server/Server.h"
#include "tools/online/IgnoredMessage.h"

namespace {

constexpr double Step = 1.0 / 60.0;

// Returns how long differences between the clients may last, in seconds: until a message has passed from one
// client through the server to another, which shows it in its next frame.
double Patience(const OnlineOptions& options)
{
    const double slowFrame = 1.0 / double(options.slow) - Step; // how much longer than usual
    const double held = options.held > 0.0f ? double(options.heldSeconds) : 0.0;
    return 0.15 + slowFrame + 2.0 * (double(options.delay + options.jitter) / 1000.0 + held);
}

// Returns how long an attack takes to reach the victim's client, which decides about the hit.
double TimeToVictim(const OnlineOptions& options)
{
    return 2.0 * double(options.delay + options.jitter) / 1000.0;
}

// Returns how long after an attack the death of its victim may become visible on the other clients.
double TimeToDeath(const OnlineOptions& options)
{
    return std::max(1.0, 0.4 + 2.0 * TimeToVictim(options));
}

Settings ServerSettings(const OnlineOptions& options, const std::filesystem::path& folder)
{
    Settings settings;
    settings.data = folder;
    settings.seed = options.seed;
    settings.userIdOffset = 1000; // so that confusing user ids with account ids causes errors
    // Long enough for all clients to be there, even if their packets are held up.
    settings.matchWait = options.held > 0.0f ? 1.0f + 3.0f * options.heldSeconds : 1.0f;
    settings.loneWait = settings.matchWait;
    settings.modeVoteTime = settings.teamSelectTime = 2.0f;
    return settings;
}

// Returns the times of the next frames, which all clients play before they exchange messages: as many as fit
// into the shortest time that a message takes.
std::vector<double> NextFrames(const OnlineOptions& options, double& now)
{
    const int most = std::clamp(int(double(options.delay) / 1000.0 / Step), 1, SharedMemory::MostFrames);
    std::vector<double> times{now};
    while (int(times.size()) < most)
        times.push_back(now += Step);
    return times;
}

} // namespace

OnlineMatch::OnlineMatch(const OnlineOptions& chosen)
    : options(chosen), clients(StartClients(chosen)),
      comparison(clients.size(), Patience(chosen), chosen.held > 0.0f),
      swings(Snapshot::Act::Swing, &Snapshot::Fighter::cut, TimeToVictim(chosen), TimeToDeath(chosen)),
      throws(Snapshot::Act::Throw, &Snapshot::Fighter::pierced, TimeToVictim(chosen), TimeToDeath(chosen)),
      trouble(chosen), random(chosen.seed)
{}

OnlineMatch::Clients OnlineMatch::StartClients(const OnlineOptions& options)
{
    Clients clients;
    const PowerupType power =
        options.ignore.empty() ? PowerupType::None : IgnoredMessage::Find(options.ignore).power;
    for (int i = 0; i < options.clients; ++i)
        clients.push_back(std::make_unique<RemoteClient>(
            ClientPlan{options.mode, options.seed, i, options.friends,
                       i + 1 == options.clients ? options.ignore : "", power}));
    clients[size_t(options.slowClient)]->framesPerSecond = double(options.slow);
    return clients;
}

Value OnlineMatch::Play()
{
    {
        Server server(ServerSettings(options, folder.path));
        LogIn(server);
        while (!isOver && !IsIgnoringNoticed() && now < double(options.maxSeconds))
            PlayFrames(server);
    }
    if (isOver)
        comparison.Finish(snapshots);
    else if (options.ignore.empty())
        comparison.disagreements.push_back("the match doesn't end");
    return Result();
}

void OnlineMatch::LogIn(Server& server)
{
    for (size_t i = 0; i < clients.size(); ++i) {
        server.accounts.Open(fmt::format("device {}", i), [&](const Account& account) {
            clients[i]->memory->loginKey = server.MakeKey(account.id);
        });
        server.store.Finish();
        clients[i]->gate = server.OpenGate();
        compared.push_back(clients[i]->memory);
    }
}

void OnlineMatch::PlayFrames(Server& server)
{
    now += Step;
    UpdateTrouble();
    const SharedMemory* away = trouble.IsAway(now) ? clients[trouble.client]->memory : nullptr;
    std::vector<RemoteClient*> running;
    for (auto& client : clients)
        if (client->memory != away)
            running.push_back(client.get());

    const std::vector<double> times = NextFrames(options, now);
    RunClients(times, running);
    for (size_t frame = 0; frame < times.size(); ++frame) {
        PassMessages(server, frame, times[frame], running);
        CompareClients(frame, times[frame], away);
    }
    isOver = std::all_of(snapshots.begin(), snapshots.end(), [](auto* one) { return one->isOver; });
}

// Tells the client that has trouble what happens to it, and removes it when it leaves or is killed.
void OnlineMatch::UpdateTrouble()
{
    if (!isGone) {
        SharedMemory& memory = *clients[trouble.client]->memory;
        trouble.Update(now, ServerGameState(memory.Latest().phase));
        memory.event = trouble.NextEvent(now);
    }
    if (trouble.IsLeaving(now) && !std::exchange(hasLeft, true)) {
        compared.erase(compared.begin() + long(trouble.client));
        comparison.RemoveClient(trouble.client);
    }
    if (trouble.IsGone(now) && !std::exchange(isGone, true)) {
        clients[trouble.client]->gate->Close();
        clients.erase(clients.begin() + long(trouble.client));
    }
}

// Lets all running clients play the frames, in parallel.
void OnlineMatch::RunClients(std::span<const double> times, const std::vector<RemoteClient*>& running)
{
    for (RemoteClient* client : running)
        client->Play(times);
    for (RemoteClient* client : running)
        client->Wait();
}

// Passes on what the clients have sent in this frame, lets the server handle what has arrived, and passes on
// its messages.
void OnlineMatch::PassMessages(Server& server, size_t frame, double time,
                               const std::vector<RemoteClient*>& running)
{
    for (RemoteClient* client : running)
        client->toServer.Send(client->memory->frames[frame].Sent(), time, options, random);
    for (auto& client : clients)
        if (const std::string bytes = client->toServer.Receive(time); !bytes.empty())
            client->gate->Receive(bytes);
    server.Update(time);
    server.store.Finish();
    for (auto& client : clients)
        client->toClient.Send(std::exchange(client->gate->outgoing, {}), time, options, random);
}

// Compares what the clients show in this frame. The client that is away, if any, still shows its last frame.
void OnlineMatch::CompareClients(size_t frame, double time, const SharedMemory* away)
{
    snapshots.clear();
    for (const SharedMemory* memory : compared)
        snapshots.push_back(memory == away ? &memory->Latest() : &memory->frames[frame].snapshot);
    if (trouble.IsCatchingUp(time))
        comparison.SkipFrame();
    else
        comparison.Update(time, snapshots);
    for (Hits* hits : {&swings, &throws})
        hits->Update(time, snapshots);
}

bool OnlineMatch::IsIgnoringNoticed() const
{
    if (options.ignore.empty())
        return false;
    const std::string_view symptom = IgnoredMessage::Find(options.ignore).symptom;
    return std::any_of(comparison.disagreements.begin(), comparison.disagreements.end(),
                       [&](const std::string& text) { return text.find(symptom) != std::string::npos; });
}

Value OnlineMatch::Result() const
{
    Value line = Value::Record();
    line.Set("seed", options.seed);
    line.Set("mode", NamesOf(options.mode)[size_t(options.mode)].first);
    line.Set("rounds", snapshots[0]->round);
    line.Set("winner", isOver ? Value(snapshots[0]->winner) : Value());
    if (!options.ignore.empty()) {
        line.Set("ignored", options.ignore);
        line.Set("isNoticed", IsIgnoringNoticed());
    }
    if (options.trouble)
        line.Set("trouble", trouble.Text());
    Value& texts = line.Set("disagreements", Value::List());
    for (const std::string& text : comparison.disagreements)
        texts.Add(text);
    line.Set("apartAtRest", comparison.apartAtRest);
    line.Set("offTrail", comparison.offTrail);
    line.Set("longestRound", comparison.longestRound);
    line.Set("hitsSeen", swings.seen);
    line.Set("hitsSurvived", swings.survived);
    line.Set("hitsDodged", swings.dodged);
    line.Set("throwsSeen", throws.seen);
    line.Set("throwsSurvived", throws.survived);
    line.Set("throwsDodged", throws.dodged);
    Value& rates = line.Set("bytesPerSecond", Value::List());
    for (auto& client : clients)
        rates.Add(int(double(client->toServer.total + client->toClient.total) / now));
    line.Set("seconds", now);
    return line;
}
