#include "tests/play/Phones.h"

#include "engine/data/Random.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/input/TextInput.h"
#include "engine/object/Template.h"
#include "online/ChatData.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/Init.h"
#include "online/LoginHelper.h"
#include "online/SceneGameLogin.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/Network.h"
#include "protocol/ServerEnums.h"
#include "server/Server.h"
#include "tests/Content.h"
#include "tools/link/Built.h"
#include "tools/link/FaultyLink.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIMenuToast.h"

#include <csignal>
#include <linux/sockios.h>
#include <semaphore.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

// Memory that a phone's process shares with the test's process.
struct SharedState {
    sem_t play, played; // posted to start a frame, and when it is finished
    double now;
    int httpPort;
    bool isInMatch;
    double frozenUntil;
    bool isDone; // its owner's function has ended
    bool isDead;
    bool isLast; // its process exits instead of playing the next frame
    bool isSynchronising;
    struct SharedText {
        char text[1000];

        void Add(std::string_view more)
        {
            const size_t end = std::strlen(text);
            text[end + more.copy(text + end, sizeof(text) - end - 1)] = '\0';
        }
    } newSignals; // published in this frame; each phone has its own buffer, as they run in parallel
    int64_t account;
    SharedText stateOnServer;
    struct Room {
        SharedText signals;
        int matches;
    }* room;
};

namespace {

constexpr double Step = 1.0 / 60.0, StepInMenus = 1.0 / 20.0;
constexpr int Patience = 60; // seconds of real time for one frame
constexpr double LongStep = 2.5, SynchronisedEvery = 1000.0;
constexpr int ExitToRestart = 99;

template <class T>
T* Share(size_t count = 1)
{
    void* shared =
        mmap(nullptr, count * sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED)
        throw std::runtime_error("Shared memory for a phone can't be allocated");
    return static_cast<T*>(shared);
}

// Waits until the phone has finished its frame. Returns false if its process has ended or hangs. One that
// hangs is aborted.
bool HasPlayed(SharedState& shared, pid_t process)
{
    for (int second = 0; second < Patience; ++second) {
        timespec latest{};
        clock_gettime(CLOCK_REALTIME, &latest);
        ++latest.tv_sec;
        if (sem_timedwait(&shared.played, &latest) == 0)
            return true;
        siginfo_t ended{};
        if (waitid(P_PID, id_t(process), &ended, WEXITED | WNOHANG | WNOWAIT) == 0 && ended.si_pid)
            return false;
    }
    kill(process, SIGABRT);
    return false;
}

// Waits until the system has delivered everything that this process has sent. TCP sends only a few packets
// before the first one is acknowledged, and for a phone that doesn't read that takes 40 ms or more of real
// time. Without this, a phone that wakes up would at first receive a random part of what it has missed.
void AwaitDelivery()
{
    int unacknowledged = 0;
    for (int socket = 3; socket < 256; ++socket)
        for (int wait = 0; wait < 1000 && ioctl(socket, SIOCOUTQ, &unacknowledged) == 0 && unacknowledged > 0;
             ++wait)
            usleep(1000);
}

std::string Describe(bool isSearching, bool isFighting, const std::vector<int64_t>& party)
{
    std::string text = isSearching ? "searching" : isFighting ? "fighting" : "idle";
    if (party.size() > 1) // on the server, a player who has only invited others is a party of one
        for (int64_t member : party)
            text += fmt::format(", {}", member);
    return text;
}

std::string Describe(const Server& server, int64_t account)
{
    const Client* client = server.Find(account);
    if (!client)
        return "";
    std::vector<int64_t> party;
    if (client->party)
        for (const Client* member : client->party->members)
            party.push_back(member->accountId);
    return Describe(server.matchmaking.IsWaiting(*client), client->IsFighting(), party);
}

// Returns the number of failures in this test so far. A phone's process inherits those from before its fork.
int CountFailures()
{
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    int failures = 0;
    for (int i = 0; i < result.total_part_count(); ++i)
        failures += result.GetTestPartResult(i).failed();
    return failures;
}

// Runs a phone's program in a process of its own, and again in a new one when it restarts, so that only its
// stored files remain. Returns the exit status.
int RunPrograms(const std::function<void(bool isRestarted)>& run)
{
    // So that the phone also ends if the test is killed.
    const auto endWithParent = [] { prctl(PR_SET_PDEATHSIG, SIGKILL); };
    endWithParent();
    const StoredFiles::TemporaryStorage stored;
    for (bool isRestarted = false;; isRestarted = true) {
        const pid_t program = fork();
        if (program == 0) {
            endWithParent();
            run(isRestarted);
        }
        int status = 0;
        waitpid(program, &status, 0);
        if (!WIFEXITED(status) || WEXITSTATUS(status) != ExitToRestart)
            return status != 0;
    }
}

} // namespace

PersonsPhone::PersonsPhone(SharedState& given, bool isSecondRun)
    : isRestarted(isSecondRun), shared(given), failuresBefore(CountFailures()), lastFrame(given.now)
{
    DevConfig::ownResourceServer = fmt::format("http://127.0.0.1:{}/", shared.httpPort);
    ServerConfig::ins = {};
    Template::Find("Online")->Make();
    LogIn();
}

void PersonsPhone::LogIn()
{
    bool isInLobby = false;
    ASSERT_TRUE(Until([] { return SceneGameLogin::ins != nullptr; }));
    SceneGameLogin::ins->startLogin([&] { store.Init([&] { isInLobby = true; }); });
    ASSERT_TRUE(Until([&] { return isInLobby && !ConfigDyncmicClient::ins.RankConfig.empty(); }));
    ConfigDyncmicClient::ins.OpenPackageProbability = 0.0f; // no offers of hat packages
    ui.PopAllMenus();
    ui.RemoveAllOverlayMenu(false);
    ui.PushMenu(Lobby(), true);
}

bool PersonsPhone::HasNoFailures() const
{
    return CountFailures() == failuresBefore;
}

double PersonsPhone::Now() const
{
    return shared.now;
}

void PersonsPhone::AwaitFrame()
{
    shared.isInMatch = match.gameState != GameState::Menu;
    shared.account = store.roleData.AccountID;
    sem_post(&shared.played);
    sem_wait(&shared.play);
    if (shared.isLast)
        End();
}

void PersonsPhone::Frame()
{
    AwaitFrame();
    const double passed = shared.now - std::exchange(lastFrame, shared.now);
    world.Frame(passed);
}

void PersonsPhone::Write(std::string_view text)
{
    world.Get<TextInput>().Type(text);
    Wait(0.1);
}

void PersonsPhone::OpenRoom()
{
    ASSERT_TRUE(Press("Together"));
    ui.RemoveOverlayMenu(ui.FindMenu(MenuType::Toast), true); // it explains online matches
}

void PersonsPhone::AnswerOk()
{
    auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
    ASSERT_TRUE(Until([&] { return ui.IsOverlayMenu(&toast); }));
    toast.onClickOK();
    ASSERT_TRUE(Until([&] { return !ui.IsOverlayMenu(&toast); }));
}

void PersonsPhone::JoinPartyFromChat()
{
    const WorldInviteData* invitation = nullptr;
    ASSERT_TRUE(Until([&] {
        const ChatLines lines = store.GetChatDatas(0);
        return !lines.empty() && (invitation = store.GetWorldInviteData(lines.back()->param));
    }));
    LoginHelper::JoinTeam(invitation->GateTeamActorID, invitation->Key);
    ASSERT_TRUE(Until([&] { return Lobby().WhatIsShown().party; }));
}

void PersonsPhone::Freeze(double seconds)
{
    shared.frozenUntil = shared.now + seconds;
    Frame();
}

void PersonsPhone::PutAway(double seconds)
{
    Screen& screen = world.Get<Screen>();
    screen.TellBackground(true);
    Freeze(seconds);
    screen.TellBackground(false);
}

void PersonsPhone::LoseConnection(double seconds)
{
    std::string& server = ClientStaticConfig::Instance.GameServerAdress;
    const std::string known = std::exchange(server, "127.0.0.1:1");
    if (LoginHelper::gate)
        LoginHelper::gate->Close();
    Wait(seconds);
    server = known;
}

void PersonsPhone::LogInAgain()
{
    PutAway(40.0);
    ASSERT_TRUE(Until([&] { return Shows(MenuType::Tips); })) << "the lost connection must be reported";
    ui.GetCurrentMenu()->UIResponse_Close();
    ASSERT_TRUE(Until([] { return ServerConfig::ins.mLogin; }));
}

void PersonsPhone::Die()
{
    shared.isDone = true;
    End();
}

// Ends the process at once, as when a battery is empty: the game isn't shut down.
void PersonsPhone::End()
{
    const bool hasPassed = shared.isDone && HasNoFailures();
    for (size_t i = log.lines.size() - std::min<size_t>(log.lines.size(), 20);
         !hasPassed && i < log.lines.size(); ++i)
        fmt::print("    {}\n", log.lines[i].second);
    std::fflush(stdout);
    StoredFiles::Finish();
    shared.isDead = true;
    sem_post(&shared.played);
    _exit(!hasPassed);
}

void PersonsPhone::Restart()
{
    StoredFiles::Finish();
    _exit(ExitToRestart);
}

void PersonsPhone::Synchronise()
{
    shared.isSynchronising = true;
    while (shared.isSynchronising)
        Frame();
    Frame(); // the server has the new time, too
    Clock& clock = world.clock;
    const float scale = clock.Scale();
    clock.SetScale(1.0f);
    // Continues in the middle of a physics step, where rounding doesn't change which frame a step belongs to.
    world.Frame(double((1.5f - clock.BetweenSteps()) * Clock::Step));
    clock.SetScale(scale);
    clock.real = clock.game = 10.0 * SynchronisedEvery;
    clock.frame = 1'000'000;
    for (Random* random : {&Random::Synced(), &Random::Effects(), &Random::Local()})
        random->Seed(1);
}

void PersonsPhone::Signal(std::string_view word)
{
    shared.newSignals.Add(word);
}

bool PersonsPhone::HasSignal(std::string_view word) const
{
    return std::string_view(shared.room->signals.text).find(word) != std::string_view::npos;
}

int PersonsPhone::Matches() const
{
    return shared.room->matches;
}

std::string PersonsPhone::StateOnPhone()
{
    const bool isInMatch = !store.players.empty();
    const bool isOver = ServerConfig::ins.mServerGameState == int(ServerGameState::GameOver);
    std::vector<int64_t> party;
    for (const C_MatchGamer& member : store.teamList)
        party.push_back(member.Data->AccountID);
    return Describe(!isInMatch && Lobby().view == UIMenuLobby::View::Waiting, isInMatch && !isOver, party);
}

std::string PersonsPhone::StateOnServer() const
{
    return shared.stateOnServer.text;
}

Phones::Phones(const std::function<void(Settings&)>& change)
{
    settings.seed = 1;
    settings.clientConfig = Built::ClientConfig;
    settings.httpPort = settings.loginPort = settings.gatePort = 0;
    settings.userIdOffset = 1000; // so that a mix-up of user ids and account ids is noticed
    settings.matchWait = 0.5f;
    settings.modeVoteTime = settings.teamSelectTime = 2.0f;
    if (change)
        change(settings);
}

void Phones::Play(const std::vector<std::function<void(PersonsPhone&)>>& owners, double longest)
{
    UseGameContent(); // before the forks, so that all phones share it
    std::fflush(stdout);
    auto* room = Share<SharedState::Room>();
    SharedState* states = Share<SharedState>(owners.size());
    std::vector<pid_t> processes;
    for (size_t i = 0; i < owners.size(); ++i) {
        SharedState& shared = states[i];
        shared.room = room;
        sem_init(&shared.play, 1, 0);
        sem_init(&shared.played, 1, 0);
        processes.push_back(fork());
        if (processes.back() != 0)
            continue;
        testing::ScopedTrace trace(__FILE__, __LINE__, fmt::format("On phone {}", i + 1));
        sem_wait(&shared.play);
        _exit(RunPrograms([&](bool isRestarted) {
            PersonsPhone phone(shared, isRestarted);
            if (phone.HasNoFailures())
                owners[i](phone);
            shared.isDone = true;
            while (phone.HasNoFailures())
                phone.Frame(); // the other phones may still need this one
            phone.End();
        }));
    }

    const StoredFiles::TemporaryFolder folder;
    settings.data = folder.path;
    {
        Log::Capture log;
        Server server(settings);
        Network network;
        server.Listen(network);
        FaultyLink line(network, 0, fmt::format("127.0.0.1:{}", server.gatePort), {.delay = delay});
        if (delay > 0.0f)
            server.gatePort = line.port; // the port to which the phones connect
        double now = 0.0;
        const auto all = [&](auto condition) {
            return std::all_of(states, states + owners.size(), condition);
        };
        while (!all([](const SharedState& shared) { return shared.isDone || shared.isDead; }) &&
               now < longest) {
            const bool isInMatch =
                !all([](const SharedState& shared) { return shared.isDead || !shared.isInMatch; });
            if (all([](const SharedState& shared) { return shared.isDead || shared.isSynchronising; })) {
                // Ends with a long step, so that what the server does once a second begins anew, too.
                const double before = std::exchange(now, (std::floor(now / LongStep) + 1.0) * LongStep);
                if (now - before == LongStep && std::fmod(now, SynchronisedEvery) == 0.0) {
                    server.random.Seed(settings.seed);
                    std::for_each(states, states + owners.size(),
                                  [](SharedState& shared) { shared.isSynchronising = false; });
                }
            } else {
                now += isInMatch ? Step : StepInMenus;
            }
            std::vector<SharedState*> awake;
            for (size_t i = 0; i < owners.size(); ++i)
                if (!states[i].isDead && now >= states[i].frozenUntil) {
                    if (std::exchange(states[i].frozenUntil, 0.0) > 0.0)
                        AwaitDelivery();
                    awake.push_back(&states[i]);
                }
            const auto wait = [&](SharedState& shared) {
                if (HasPlayed(shared, processes[size_t(&shared - states)]))
                    return;
                ADD_FAILURE() << "Phone " << &shared - states + 1 << " hangs or has crashed";
                shared.isDead = true;
            };
            for (SharedState* shared : awake) {
                shared->httpPort = server.httpPort;
                shared->now = now;
                sem_post(&shared->play);
                if (areInTurn)
                    wait(*shared);
            }
            for (SharedState* shared : awake)
                if (!areInTurn)
                    wait(*shared);
            for (SharedState* shared : awake) {
                room->signals.Add(shared->newSignals.text);
                shared->newSignals = {};
            }
            line.Update(now);
            network.Poll();
            server.Update(now);
            server.store.Finish();
            network.Flush();
            room->matches = int(server.matchmaking.Rooms());
            for (SharedState* shared : awake) {
                shared->stateOnServer = {};
                shared->stateOnServer.Add(Describe(server, shared->account));
            }
        }
        EXPECT_LT(now, longest) << "a phone hasn't finished within the limit";
    }
    for (size_t i = 0; i < owners.size(); ++i) {
        states[i].isLast = true;
        sem_post(&states[i].play);
        int status = 0;
        waitpid(processes[i], &status, 0);
        EXPECT_EQ(status, 0) << "phone " << i + 1 << " has failed";
    }
    munmap(states, owners.size() * sizeof(SharedState));
    munmap(room, sizeof(SharedState::Room));
}
