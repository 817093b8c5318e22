// A server of its own for each test, with players who have no game. No sockets and no waiting: bytes and time
// move when the test says so.
#pragma once

#include "engine/data/StoredFiles.h"
#include "protocol/ErrorCode.h"
#include "protocol/messages/AccountMessages.h"
#include "server/Server.h"
#include "tools/link/Built.h"

// Remembers everything it is told.
class Player : public Connection {
public:
    template <class Message>
    std::vector<Message> All() const
    {
        std::vector<Message> all;
        for (auto& [opcode, body] : heard)
            if (opcode == Message::opcode)
                Decode(body, all.emplace_back());
        return all;
    }
    // The last one; one with nothing but defaults when there was none.
    template <class Message>
    Message Last() const
    {
        auto all = All<Message>();
        return all.empty() ? Message() : all.back();
    }
    template <class Message>
    size_t Count() const
    {
        return size_t(std::count_if(heard.begin(), heard.end(),
                                    [](auto& message) { return message.first == Message::opcode; }));
    }
    void Forget() { heard.clear(); }

    std::vector<std::pair<int, std::string>> heard; // opcodes and bodies, in order
    int64_t id = 0;                                 // his user id

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        kind.encode(message, heard.emplace_back(kind.opcode, "").second);
    }
};

class TestServer {
public:
    explicit TestServer(const std::function<void(Settings&)>& change = {})
    {
        settings.data = folder.path;
        settings.clientConfig = Built::ClientConfig;
        settings.seed = 1;
        if (change)
            change(settings);
        Start();
    }
    void Start() { server = std::make_unique<Server>(settings); }

    template <class End = Player>
    std::shared_ptr<End> Join(std::shared_ptr<Line> serversEnd)
    {
        auto end = std::make_shared<End>();
        wires.push_back({end, std::move(serversEnd)});
        return end;
    }

    // Until nothing is under way any more.
    void Settle()
    {
        for (bool isMoving = true; isMoving;) {
            server->store.Finish();
            isMoving = false;
            for (size_t i = 0; i < wires.size(); ++i) { // a message may bring another wire
                const Wire wire = wires[i];
                if (now < wire.heldUntil)
                    continue;
                {
                    Watch watch(busy);
                    isMoving |= Move(*wire.player, *wire.server);
                }
                isMoving |= Move(*wire.server, *wire.player);
            }
            std::erase_if(wires,
                          [](const Wire& wire) { return !wire.player->IsOpen() && !wire.server->IsOpen(); });
        }
    }
    void Run(double seconds, double step = 0.05)
    {
        for (const double end = now + seconds; now < end - 1e-9;) {
            now = std::min(now + step, end);
            {
                Watch watch(busy);
                server->Update(now);
            }
            Settle();
        }
    }

    // Nothing comes through meanwhile, and then all of it.
    void HoldUp(const Line& player, double seconds)
    {
        for (Wire& wire : wires)
            if (wire.player.get() == &player)
                wire.heldUntil = now + seconds;
    }

    R2C_Login AskLogin(const std::string& device, float version = 2.23f, const std::string& password = "")
    {
        auto line = Join(server->OpenLogin());
        line->Call<R2C_Login>(C2R_Login{{}, version, device, password});
        Settle();
        line->Close();
        Settle();
        return line->Last<R2C_Login>();
    }
    template <class End = Player>
    std::shared_ptr<End> Login(const std::string& device)
    {
        auto player = Join<End>(server->OpenGate());
        Player& line = *player;
        line.Call<G2C_LoginGate>(C2G_LoginGate{{}, AskLogin(device).Key});
        Settle();
        line.id = line.Last<G2C_LoginGate>().UserId;
        return player;
    }

    const StoredFiles::TemporaryFolder folder;
    Settings settings;
    std::unique_ptr<Server> server;
    double now = 0;
    double* busy = nullptr; // adds up the processor time that the server takes, in seconds

private:
    // What the server does in here is counted where somebody wants it: asking for the time takes longer.
    struct Watch {
        explicit Watch(double* of) : sum(of), start(of ? Cpu() : 0.0) {}
        ~Watch()
        {
            if (sum)
                *sum += Cpu() - start;
        }
        static double Cpu()
        {
            timespec time{};
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
        }
        double* sum;
        double start;
    };

    struct Wire {
        std::shared_ptr<Line> player, server;
        double heldUntil = 0;
    };

    static bool Move(Line& from, Line& to)
    {
        const std::string bytes = std::exchange(from.outgoing, {});
        if (!bytes.empty() && to.IsOpen())
            to.Receive(bytes);
        if (!from.IsOpen() && to.IsOpen()) {
            to.Close(ErrorCode::ERR_PeerDisconnect);
            return true;
        }
        return !bytes.empty();
    }

    std::vector<Wire> wires;
};
