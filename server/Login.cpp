#include "server/Login.h"

#include "protocol/Connection.h"
#include "protocol/ErrorCode.h"
#include "server/Server.h"

namespace {

constexpr float SameVersion = 0.005f; // versions have two decimals
constexpr int WrongVersion = -1, WrongPassword = -2;
constexpr int FreeGuesses = 5; // wrong passwords without a delay, since players make typing errors
constexpr double FirstWait = 0.5, LongestWait = 8, ForgottenAfter = 1800; // s

bool IsSameText(std::string_view a, std::string_view b)
{
    // Always compares every character, so that the time it takes reveals nothing about the password.
    unsigned difference = a.size() != b.size();
    for (size_t i = 0; i < a.size(); ++i)
        difference |= unsigned(a[i] ^ b[b.empty() ? 0 : i % b.size()]);
    return !difference;
}

} // namespace

class Login::Caller : public Connection {
public:
    explicit Caller(Login& of) : login(of) { longestPacket = Limits::GuestsPacket; }

    void Answer(int result, int64_t accountId = 0)
    {
        if (!IsOpen())
            return;
        R2C_Login reply;
        reply.RpcId = request.RpcId;
        reply.Result = result;
        if (result == WrongPassword)
            reply.Error = ErrorCode::ERR_AccountOrPasswordError;
        if (accountId) {
            reply.Address =
                login.server.AddressFor(*this, login.server.settings.publicGate, login.server.gatePort);
            reply.Key = login.server.MakeKey(accountId);
        }
        Send(reply);
        Flush();
    }

    C2R_Login request;
    bool isKnown = false; // the device has an account
    std::string name;     // key in Login::guesses

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (kind.opcode != C2R_Login::opcode || std::exchange(isAsked, true))
            return Close(ErrorCode::ERR_SocketError);
        request = *static_cast<const C2R_Login*>(message);
        const Server& server = login.server;
        // Negated, so that NaN is refused too.
        if (!(std::abs(request.DevVersion - server.settings.clientVersion) <= SameVersion))
            return Answer(WrongVersion);
        isKnown = server.accounts.Knows(request.Account);
        name = isKnown ? "device " + request.Account : HostOf(remoteAddress);
        if (server.settings.password.empty())
            return login.Check(*this);
        const std::optional<double> when = login.TakeTurn(name);
        if (!when)
            return Close(ErrorCode::ERR_SocketError);
        login.waiting.emplace(*when, std::static_pointer_cast<Caller>(shared_from_this()));
        login.AnswerDue();
    }
    void OnInvalidOpcode() override { Close(ErrorCode::ERR_SocketError); }

private:
    Login& login;
    bool isAsked = false;
};

std::shared_ptr<Line> Login::MakeLine()
{
    return std::make_shared<Caller>(*this);
}

// Returns when this attempt is checked, or nothing if too many are waiting already. Thousands of attempts may
// arrive before the first is checked, so each one counts as wrong until its password turns out right.
std::optional<double> Login::TakeTurn(const std::string& guesser)
{
    Guesses& from = guesses[guesser];
    const double when = std::max(from.nextAt, server.now);
    if (when > server.now + LongestWait)
        return std::nullopt;
    from.nextAt = when; // ForgetGuesses counts from this time, too
    if (++from.wrong > FreeGuesses)
        from.nextAt += std::min(std::ldexp(FirstWait, from.wrong - FreeGuesses - 1), LongestWait);
    return when;
}

bool Login::MayLogIn(const Caller& caller)
{
    Guesses& from = guesses[caller.name];
    from.nextAt = std::max(from.nextAt, server.now);
    if (caller.isKnown)
        return from.logins.Take(1, server.now);
    return !Server::IsFromInternet(caller) || from.newAccounts.Take(1, server.now);
}

void Login::Check(Caller& caller)
{
    const std::string& password = server.settings.password;
    if (!password.empty()) {
        if (!IsSameText(caller.request.Password, password))
            return caller.Answer(WrongPassword);
        guesses[caller.name].wrong /= 2; // else one guesser would block all new players at the same address
    }
    const std::string& device = caller.request.Account;
    if (device.empty() || device.size() > Limits::LongestDevice || !MayLogIn(caller))
        return caller.Close(ErrorCode::ERR_SocketError);
    server.accounts.Open(device, [self = std::weak_ptr(std::static_pointer_cast<Caller>(
                                      caller.shared_from_this()))](const Account& account) {
        if (const std::shared_ptr<Caller> alive = self.lock())
            alive->Answer(0, account.id);
    });
}

void Login::AnswerDue()
{
    while (!waiting.empty() && waiting.begin()->first <= server.now) {
        const std::shared_ptr<Caller> caller = waiting.begin()->second.lock();
        waiting.erase(waiting.begin());
        if (caller && caller->IsOpen())
            Check(*caller);
    }
}

void Login::ForgetGuesses()
{
    std::erase_if(guesses,
                  [this](const auto& entry) { return entry.second.nextAt + ForgottenAfter < server.now; });
}
