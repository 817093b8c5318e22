// A server within the test's process, and simple clients without a game. There are no sockets and no waiting:
// data and time only move when the test says so.
#pragma once

#include "engine/data/StoredFiles.h"
#include "protocol/ErrorCode.h"
#include "protocol/messages/AccountMessages.h"
#include "server/Server.h"
#include "tools/link/Built.h"

// A client that records all messages it receives.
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
    // Returns the last message of this type, or one with default values if there was none.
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
    int64_t id = 0;                                 // user id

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

    // Delivers messages in both directions until none is left.
    void Settle()
    {
        for (bool isMoving = true; isMoving;) {
            server->store.Finish();
            isMoving = false;
            for (size_t i = 0; i < wires.size(); ++i) { // a message may add another wire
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

    // Holds back all messages from and to this player for `seconds`, and then delivers them together.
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
    // Adds the processor time that its scope takes to a sum. Does nothing if that is null, since reading the
    // clock is slow.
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
