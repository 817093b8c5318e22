// A login has two steps. The login server checks the client, and returns the address of the gate server with
// a key. The gate server then accepts the client that sends this key. The login fails if a step takes too
// long.
#include "engine/data/Log.h"
#include "engine/object/World.h"
#include "online/DevConfig.h"
#include "online/HeartBeatComponent.h"
#include "online/Init.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "protocol/ErrorCode.h"
#include "protocol/messages/AccountMessages.h"
#include "services/DeviceId.h"

namespace {

constexpr float StepTimeout = 10.0f; // seconds

class Login : public std::enable_shared_from_this<Login> {
public:
    Login(LoginType loginType, LoginCallBack onEnd) : type(loginType), callBack(std::move(onEnd)) {}

    void Begin()
    {
        ServerConfig& config = ServerConfig::ins;
        config.mConnecting = true;
        LoginHelper::Dispose();
        std::string& address = ClientStaticConfig::Instance.GameServerAdress;
        if (!config.mLoginIP.empty())
            address = config.mLoginIP;
        server = Connect(address);
        StartStep(*server);
        server->Call<R2C_Login>(
            C2R_Login{{}, DevConfig::Version, DeviceId::getDeviceId(), DevConfig::LoginPassword},
            [self = shared_from_this()](const R2C_Login* answer) { self->OnLogin(answer); });
    }

private:
    // Players in the server's own network start the game with its private address. They stay with that host
    // if the server names one in another network. Many routers don't let the players behind them connect to
    // the public address, and a server in a container or at the end of a tunnel may only know an address that
    // is valid there.
    static std::shared_ptr<ServerConnection> Connect(const std::string& address)
    {
        const std::string& near = DevConfig::ownServerHost;
        const std::string network = near.substr(0, near.rfind('.') + 1); // "192.168.1."
        const bool isFar = Network::IsPrivate(near) && !address.starts_with(network);
        auto connection = std::make_shared<ServerConnection>();
        Init::Instance().network.Connect(connection,
                                         isFar ? near + address.substr(HostOf(address).size()) : address);
        return connection;
    }

    void OnLogin(const R2C_Login* answer)
    {
        if (isOver)
            return;
        if (!answer)
            return Fail("the login server can't be reached or refused the login");
        if (answer->Result == -1)
            return End(LoginResult::ERROR, -1);
        if (answer->Error == ErrorCode::ERR_AccountOrPasswordError && answer->Address.empty())
            return Fail("the server's password is missing or wrong. Put it into the environment variable "
                        "QUILLATROVE_PASSWORD before you start the game");
        LoginHelper::gate = Connect(answer->Address);
        StartStep(*LoginHelper::gate);
        LoginHelper::gate->Call<G2C_LoginGate>(
            C2G_LoginGate{{}, answer->Key},
            [self = shared_from_this()](const G2C_LoginGate* entry) { self->OnGate(entry); });
        std::exchange(server, nullptr)->Close();
    }

    void OnGate(const G2C_LoginGate* entry)
    {
        if (isOver)
            return;
        if (!entry)
            return Fail("the gate server can't be reached or refused the login");
        Log::Info(type == LoginType::Login ? "登陆gate成功!" : "重登陆gate成功!");
        Init::Instance().gameObject().Add<HeartBeatComponent>();
        ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
        End(LoginResult::OK, 0);
    }

    void Fail(std::string_view problem)
    {
        Log::Error("The login has failed: {0}", problem);
        End(LoginResult::ERROR, 0);
    }

    void End(LoginResult result, int code)
    {
        isOver = true;
        if (server)
            std::exchange(server, nullptr)->Close();
        ServerConfig::ins.mConnecting = false;
        callBack(result, type, code);
    }

    void StartStep(const ServerConnection& to)
    {
        World::Current().Start(FailAfterTimeout(shared_from_this(), ++step, to.remoteAddress));
    }
    static Sequence FailAfterTimeout(std::shared_ptr<Login> login, int startedStep, std::string address)
    {
        co_await WaitReal(StepTimeout);
        if (!login->isOver && login->step == startedStep)
            login->Fail(fmt::format("the {} server {} didn't reply within {} seconds",
                                    login->server ? "login" : "gate", address, StepTimeout));
    }

    const LoginType type;
    const LoginCallBack callBack;
    std::shared_ptr<ServerConnection> server; // the login server
    int step = 0;
    bool isOver = false;
};

} // namespace

void LoginHelper::OnLoginAsync(LoginCallBack callBack)
{
    std::make_shared<Login>(LoginType::Login, std::move(callBack))->Begin();
}

void LoginHelper::OnReconnectLoginAsync(LoginCallBack callBack)
{
    std::make_shared<Login>(LoginType::ReconnectLogin, std::move(callBack))->Begin();
}

void LoginHelper::Dispose()
{
    if (auto* heartBeat = World::Exists() ? World::Current().FindFirst<HeartBeatComponent>() : nullptr)
        heartBeat->DestroyNow();
    if (std::shared_ptr<ServerConnection> closing = std::exchange(gate, nullptr))
        closing->Close();
}
