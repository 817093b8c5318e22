// Plays whole online matches with real clients and the real server, and compares what the clients show. Each
// client is a process of its own. The tool controls the clock of all of them, frame by frame, so that a match
// runs as fast as the machine can, while messages still take as long as the options say.
//
//     ./dev online --clients 2 --matches 5 --mode golden --delay 100 --jitter 40 --seed 7
//
// Prints one line of JSON for each match. The exit status is 1 if clients showed different things or a match
// didn't end.
//
// With --ignore and a kind of message, the last client ignores such messages about other clients' fighters,
// and the match ends as soon as the comparison notices. "all" tries one kind after another; --ignore without
// a name lists them. The exit status is 1 if a kind wasn't noticed. Several processes can share the kinds:
// --part 2 --parts 3.
#include "app/MatchRunner.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Log.h"
#include "engine/data/Options.h"
#include "engine/data/StoredFiles.h"
#include "protocol/ServerEnums.h"
#include "server/Server.h"
#include "tools/online/Comparison.h"
#include "tools/online/Deafness.h"
#include "tools/online/Hits.h"

#include <filesystem>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr double Step = 1.0 / 60.0;

struct OnlineOptions {
    int clients = 2, matches = 1, seed = 1;
    int friends = 1; // players at each client; all but the first play only while it is the host
    MatchPlan::Mode mode = MatchPlan::Mode::death;
    float delay = 100.0f, jitter = 40.0f; // ms each way between a client and the server
    float held = 0.0f;                    // percentage of packets that are held up
    float heldSeconds = 0.5f;             // how long they are held up
    float maxSeconds = 3600.0f;           // after which a match is given up
    float leaveAfter = 0.0f;              // seconds until the first client is killed; 0: never
    bool trouble = false;    // a client is killed, leaves, hangs or sleeps for a while, depending on the seed
    std::string ignore;      // kind of message that the last client ignores
    int part = 1, parts = 1; // which of how many parts of the kinds to try

    FIELDS(OnlineOptions, clients, matches, seed, friends, mode, delay, jitter, held, heldSeconds, maxSeconds,
           leaveAfter, trouble, ignore, part, parts)
};

// A problem of one client, such as a crash or a pause. The seed selects the client, the problem and the phase
// of the match.
class Trouble {
public:
    explicit Trouble(const OnlineOptions& options)
    {
        if (options.leaveAfter > 0.0f) {
            kind = Kind::Killed;
            earliest = double(options.leaveAfter);
        } else if (options.trouble) {
            using enum ServerGameState;
            std::vector<ServerGameState> phases{ModeVote, Ready, InGame, InGame, InGame, Settle};
            if (options.mode == MatchPlan::Mode::team)
                phases.insert(phases.end(), {TeamSelect, Power});
            Random chance(options.seed * 31);
            client = size_t(chance.Range(0, options.clients));
            kind = Kind(chance.Range(int(Kind::Killed), int(Kind::Leaves) + 1));
            phase = phases[size_t(chance.Range(0, int(phases.size())))];
            if (phase != ModeVote && phase != TeamSelect)
                earliest = chance.Range(2.0f, 150.0f);
            delay = chance.Range(0.0f, phase == InGame ? 8.0f : 1.5f);
        }
    }
    // Starts the problem when its phase has come. `heard` is the latest phase that the client knows of.
    void Watch(double now, ServerGameState heard)
    {
        if (kind != Kind::None && !begin && now > earliest &&
            (phase == heard || phase == ServerGameState::None))
            begin = now + delay;
    }
    bool HasBegun(double now) const { return begin && now > *begin; }
    bool IsGone(double now) const
    {
        return HasBegun(now) && (kind == Kind::Killed || (kind == Kind::Leaves && now > *begin + Farewell));
    }
    bool IsLeaving(double now) const
    {
        return HasBegun(now) && (kind == Kind::Killed || kind == Kind::Leaves);
    }
    bool IsAway(double now) const
    {
        if (!HasBegun(now))
            return false;
        // A client that goes into the background is told so in one last frame.
        const bool isKept = kind == Kind::Hangs || (kind == Kind::Sleeps && now > *begin + Step);
        return isKept && now < *begin + Away;
    }
    // Whether the client is away, or may still show an old state after that.
    bool IsCatchingUp(double now) const
    {
        return HasBegun(now) && !IsLeaving(now) && now < *begin + Away + 5.0;
    }

    Value Text() const
    {
        static constexpr const char* names[] = {"", "is killed", "hangs", "sleeps", "leaves"};
        return begin ? fmt::format("client {} {} at {:.1f} s", client, names[int(kind)], *begin) : Value();
    }

    // Returns what the client must be told of the problem now. Returns each event only once.
    Seat::Event Tell(double now)
    {
        if (!HasBegun(now) || (kind != Kind::Sleeps && kind != Kind::Leaves))
            return Seat::Event::None;
        if (!std::exchange(isTold, true))
            return kind == Kind::Sleeps ? Seat::Event::Sleeps : Seat::Event::Leaves;
        const bool wakes = kind == Kind::Sleeps && !IsAway(now) && !std::exchange(hasWoken, true);
        return wakes ? Seat::Event::Wakes : Seat::Event::None;
    }

    size_t client = 0;

private:
    enum class Kind { None, Killed, Hangs, Sleeps, Leaves };
    static constexpr double Away = 10.0, Farewell = 1.0; // seconds

    Kind kind = Kind::None;
    ServerGameState phase = ServerGameState::None; // None: any phase
    double earliest = 0.0, delay = 0.0;
    std::optional<double> begin;
    bool isTold = false, hasWoken = false;
};

// The data under way in one direction between a client and the server. It arrives in order, each piece after
// a random delay.
class Way {
public:
    void Put(std::string_view bytes, double now, const OnlineOptions& options, Random& chance)
    {
        if (bytes.empty())
            return;
        const bool isHeld = options.held > 0.0f && chance.Unit() * 100.0f < options.held;
        last = std::max(last, now + double(options.delay + chance.Unit() * options.jitter) / 1000.0 +
                                  (isHeld ? double(options.heldSeconds) : 0.0));
        pieces.emplace_back(last, bytes);
        total += bytes.size();
    }
    std::string Take(double now)
    {
        std::string arrived;
        for (; !pieces.empty() && pieces.front().first <= now; pieces.pop_front())
            arrived += pieces.front().second;
        return arrived;
    }
    size_t total = 0;

private:
    std::deque<std::pair<double, std::string>> pieces;
    double last = 0.0;
};

class RemoteClient {
public:
    explicit RemoteClient(const ClientPlan& plan)
    {
        void* shared = mmap(nullptr, sizeof(Seat), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (shared == MAP_FAILED)
            throw std::runtime_error("There is no memory for a client");
        seat = static_cast<Seat*>(shared);
        seat->tool = getpid();
        sem_init(&seat->play, 1, 0);
        sem_init(&seat->played, 1, 0);
        process = fork();
        if (process == 0) {
            PlayAsClient(*seat, plan);
            _exit(0);
        }
    }
    ~RemoteClient()
    {
        seat->isLast = true;
        sem_post(&seat->play);
        waitpid(process, nullptr, 0);
        munmap(seat, sizeof(Seat));
    }
    RemoteClient(const RemoteClient&) = delete;
    RemoteClient& operator=(const RemoteClient&) = delete;

    void Play(std::span<const double> times)
    {
        seat->count = 0;
        for (double now : times) {
            Seat::Frame& frame = seat->frames[seat->count++];
            const std::string bytes = down.Take(now);
            frame.passed = now - std::exchange(lastFrame, now);
            frame.sizeIn = std::min(bytes.size(), Seat::Room);
            bytes.copy(frame.bytesIn, frame.sizeIn);
        }
        sem_post(&seat->play);
    }
    void Wait()
    {
        timespec latest{};
        clock_gettime(CLOCK_REALTIME, &latest);
        latest.tv_sec += 120;
        if (sem_timedwait(&seat->played, &latest) != 0)
            throw std::runtime_error("A client hangs or has crashed");
    }

    Seat* seat = nullptr;
    pid_t process = 0;
    std::shared_ptr<Line> gate; // the server's end of the connection
    Way up, down;
    double lastFrame = 0.0;
};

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

bool Has(const std::vector<std::string>& texts, std::string_view word)
{
    return std::any_of(texts.begin(), texts.end(),
                       [word](const std::string& text) { return text.find(word) != std::string::npos; });
}

Value PlayMatch(const OnlineOptions& options)
{
    std::vector<std::unique_ptr<RemoteClient>> clients;
    const PowerupType power =
        options.ignore.empty() ? PowerupType::None : Deafness::Find(options.ignore).power;
    for (int i = 0; i < options.clients; ++i)
        clients.push_back(std::make_unique<RemoteClient>(
            ClientPlan{int(options.mode), options.seed, i, options.friends,
                       i + 1 == options.clients ? options.ignore : "", power}));

    const StoredFiles::TemporaryFolder folder;
    Comparison comparison(clients.size(),
                          0.15 + 2.0 * (double(options.delay + options.jitter) / 1000.0 +
                                        (options.held > 0.0f ? double(options.heldSeconds) : 0.0)),
                          options.held > 0.0f);
    // `told` is how long an attack takes to reach the victim's client, which decides about the hit, and
    // `judged` also includes the way of the death back to the other clients.
    const double told = 2.0 * double(options.delay + options.jitter) / 1000.0;
    const double judged = std::max(1.0, 0.4 + 2.0 * told);
    Hits swings(Glimpse::Act::Swing, &Glimpse::Fighter::cut, told, judged);
    Hits throws(Glimpse::Act::Throw, &Glimpse::Fighter::pierced, told, judged);
    std::vector<const Seat*> watched;
    std::vector<const Glimpse*> glimpses;
    // How many frames the clients can play before a message from one of them can reach another.
    const int ahead = std::clamp(int(double(options.delay) / 1000.0 / Step), 1, Seat::Most);
    double now = 0.0;
    Trouble trouble(options);
    bool isOver = false, hasLeft = false, isGone = false;
    {
        Server server(ServerSettings(options, folder.path));
        for (size_t i = 0; i < clients.size(); ++i) {
            server.accounts.Open(fmt::format("device {}", i), [&](const Account& account) {
                clients[i]->seat->key = server.MakeKey(account.id);
            });
            server.store.Finish();
            clients[i]->gate = server.OpenGate();
            watched.push_back(clients[i]->seat);
        }
        Random chance(options.seed);
        const auto isNoticed = [&] {
            return !options.ignore.empty() &&
                   Has(comparison.disagreements, Deafness::Find(options.ignore).sign);
        };
        while (!isOver && !isNoticed() && now < double(options.maxSeconds)) {
            now += Step;
            if (!isGone) {
                Seat& seat = *clients[trouble.client]->seat;
                trouble.Watch(now, ServerGameState(seat.Latest().phase));
                seat.event = trouble.Tell(now);
            }
            if (trouble.IsLeaving(now) && !std::exchange(hasLeft, true)) {
                watched.erase(watched.begin() + long(trouble.client));
                comparison.Forget(trouble.client);
            }
            if (trouble.IsGone(now) && !std::exchange(isGone, true)) {
                clients[trouble.client]->gate->Close();
                clients.erase(clients.begin() + long(trouble.client));
            }
            const Seat* away = trouble.IsAway(now) ? clients[trouble.client]->seat : nullptr;
            std::vector<RemoteClient*> awake;
            for (auto& client : clients)
                if (client->seat != away)
                    awake.push_back(client.get());
            std::vector<double> times{now};
            while (int(times.size()) < ahead)
                times.push_back(now += Step);
            for (RemoteClient* client : awake)
                client->Play(times);
            for (RemoteClient* client : awake)
                client->Wait();

            for (size_t i = 0; i < times.size(); ++i) {
                for (RemoteClient* client : awake)
                    client->up.Put(client->seat->frames[i].Said(), times[i], options, chance);
                for (auto& client : clients)
                    if (const std::string bytes = client->up.Take(times[i]); !bytes.empty())
                        client->gate->Receive(bytes);
                server.Update(times[i]);
                server.store.Finish();
                for (auto& client : clients)
                    client->down.Put(std::exchange(client->gate->outgoing, {}), times[i], options, chance);
                glimpses.clear();
                for (const Seat* seat : watched)
                    glimpses.push_back(seat == away ? &seat->Latest() : &seat->frames[i].glimpse);
                if (trouble.IsCatchingUp(times[i]))
                    comparison.Excuse();
                else
                    comparison.Look(times[i], glimpses);
                for (Hits* hits : {&swings, &throws})
                    hits->Look(times[i], glimpses);
            }
            isOver = std::all_of(glimpses.begin(), glimpses.end(), [](auto* one) { return one->isOver; });
        }
    }
    if (isOver)
        comparison.Finish(glimpses);
    else if (options.ignore.empty())
        comparison.disagreements.push_back("the match doesn't end");

    Value line = Value::Record();
    line.Set("seed", options.seed);
    line.Set("mode", NamesOf(options.mode)[size_t(options.mode)].first);
    line.Set("rounds", glimpses[0]->round);
    line.Set("winner", isOver ? Value(glimpses[0]->winner) : Value());
    if (!options.ignore.empty()) {
        line.Set("ignored", options.ignore);
        line.Set("isNoticed", Has(comparison.disagreements, Deafness::Find(options.ignore).sign));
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
        rates.Add(int(double(client->up.total + client->down.total) / now));
    line.Set("seconds", now);
    return line;
}

bool PlayMatches(OnlineOptions options)
{
    bool isSound = options.ignore.empty();
    for (int i = 0; i < options.matches; ++i, ++options.seed) {
        const Value line = PlayMatch(options);
        fmt::print("{}\n", line.ToJson());
        std::fflush(stdout);
        if (!options.ignore.empty() && line["isNoticed"].AsBool())
            return true;
        isSound = isSound && line["disagreements"].Size() == 0;
    }
    return isSound;
}

bool PlayDeaf(OnlineOptions options)
{
    bool areNoticed = true;
    const std::string wanted = options.ignore;
    const int seed = options.seed;
    int turn = 0;
    for (const Deafness& deafness : Deafness::All())
        if (wanted == deafness.name || (wanted == "all" && turn++ % options.parts + 1 == options.part)) {
            options.ignore = deafness.name;
            options.mode = deafness.mode;
            options.seed = seed + deafness.later;
            areNoticed = PlayMatches(options) && areNoticed;
        }
    return areNoticed;
}

} // namespace

int main(int count, char** words)
{
    try {
        OnlineOptions options;
        std::span<const char* const> rest(words + 1, size_t(count - 1));
        if (!rest.empty() && std::string_view(rest.back()) == "--ignore")
            Deafness::Find(""); // throws, with a list of the names
        ReadOptions(options, rest);
        if (options.clients < 1 || options.clients > Places)
            throw std::runtime_error("A room has 1 to 6 clients");
        if (options.part < 1 || options.part > options.parts)
            throw std::runtime_error("There is no such part");
        if (!options.ignore.empty() && options.ignore != "all")
            Deafness::Find(options.ignore);
        if (!LoadContentSources())
            return 1;
        return (options.ignore.empty() ? PlayMatches(options) : PlayDeaf(options)) ? 0 : 1;
    } catch (const std::exception& problem) {
        Log::Error("{0}", problem.what());
        return 1;
    }
}
