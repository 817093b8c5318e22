// All sockets share one buffer: each waits until it has data before it reads, so an idle connection needs
// little memory. Sending is tried at once, and only the rest waits until the socket accepts more.
#include "protocol/Network.h"

#include "engine/data/Log.h"
#include "engine/data/PacketSize.h"
#include "protocol/ErrorCode.h"

#include <asio.hpp>

using asio::ip::tcp;

namespace {
constexpr size_t ReadAtOnce = 64 * 1024;
constexpr auto PauseAfterFailedAccept = std::chrono::milliseconds(100);

std::optional<tcp::endpoint> ParseAddress(const std::string& address)
{
    const size_t colon = address.rfind(':');
    if (colon == std::string::npos)
        return std::nullopt;
    asio::error_code wrong;
    const auto host = asio::ip::make_address_v4(address.substr(0, colon), wrong);
    const std::string port = address.substr(colon + 1);
    if (wrong || port.empty() || port.size() > 5 ||
        port.find_first_not_of("0123456789") != std::string::npos || std::stoi(port) > 65535)
        return std::nullopt;
    return tcp::endpoint(host, uint16_t(std::stoi(port)));
}

std::string ToText(const tcp::endpoint& end)
{
    return fmt::format("{}:{}", end.address().to_string(), end.port());
}
} // namespace

struct Network::Sockets {
    struct Socket;

    Limits limits;
    asio::io_context io{1};
    asio::executor_work_guard<asio::io_context::executor_type> workGuard{io.get_executor()};
    std::vector<char> buffer = std::vector<char>(ReadAtOnce);
    std::unordered_map<const Socket*, std::shared_ptr<Socket>> open;
    std::vector<std::shared_ptr<Socket>> toFlush;
    std::vector<std::shared_ptr<Socket>> flushed; // empty; keeps its memory for the next Flush
    std::vector<std::unique_ptr<tcp::acceptor>> acceptors;
    bool isFull = false; // the last attempt to accept a connection failed

    std::shared_ptr<Socket> Join(const std::shared_ptr<Line>& line, tcp::socket socket);
    void Accept(tcp::acceptor& at, const std::function<std::shared_ptr<Line>()>& makeLine);
};

struct Network::Sockets::Socket : Line::Carrier, std::enable_shared_from_this<Socket> {
    Socket(Sockets& sockets, tcp::socket made, std::shared_ptr<Line> of)
        : all(sockets), socket(std::move(made)), line(std::move(of))
    {}

    void OnWrite() override
    {
        if (!std::exchange(isToFlush, true))
            all.toFlush.push_back(shared_from_this());
    }

    void Flush() override
    {
        isToFlush = false;
        if (!isUp)
            return;
        std::string& bytes = line->outgoing;
        while (!isFull && !bytes.empty()) {
            asio::error_code problem;
            const size_t sent = socket.write_some(asio::buffer(bytes), problem);
            bytes.erase(0, sent);
            if (problem == asio::error::would_block)
                break;
            if (problem)
                return line->Close(problem.value());
        }
        if (bytes.size() > all.limits.mostUnsent) {
            Log::Warning("Disconnected {0}: it receives too slowly, and {1} bytes are waiting",
                         line->remoteAddress, bytes.size());
            return line->Close(ErrorCode::ERR_SocketError);
        }
        if (!bytes.empty()) {
            if (std::exchange(isFull, true))
                return;
            socket.async_wait(tcp::socket::wait_write, [self = shared_from_this()](asio::error_code) {
                self->isFull = false;
                if (self->line->IsOpen())
                    self->Flush();
            });
        } else if (line->isClosing) {
            line->Close();
        }
    }

    void Close() override
    {
        asio::error_code ignored;
        socket.close(ignored);
        all.open.erase(this);
    }

    void Start()
    {
        asio::error_code problem;
        socket.non_blocking(true, problem);
        socket.set_option(tcp::no_delay(true), problem);
        if (all.limits.systemBuffer)
            socket.set_option(asio::socket_base::send_buffer_size(all.limits.systemBuffer), problem);
        isUp = true;
        Flush();
        if (line->IsOpen())
            WaitToRead();
    }

    void WaitToRead()
    {
        socket.async_wait(tcp::socket::wait_read, [self = shared_from_this()](asio::error_code) {
            if (self->line->IsOpen())
                self->Read();
        });
    }

    void Read()
    {
        asio::error_code problem;
        const size_t length = socket.read_some(asio::buffer(all.buffer), problem);
        if (problem && problem != asio::error::would_block)
            return line->Close(problem == asio::error::eof ? int(ErrorCode::ERR_PeerDisconnect)
                                                           : problem.value());
        if (!line->isClosing)
            line->Receive({all.buffer.data(), length});
        if (line->IsOpen())
            WaitToRead();
    }

    Sockets& all;
    tcp::socket socket;
    std::shared_ptr<Line> line;
    bool isUp = false, isFull = false, isToFlush = false;
};

std::shared_ptr<Network::Sockets::Socket> Network::Sockets::Join(const std::shared_ptr<Line>& line,
                                                                 tcp::socket socket)
{
    auto joined = std::make_shared<Socket>(*this, std::move(socket), line);
    open[joined.get()] = joined;
    line->carrier = joined;
    return joined;
}

void Network::Sockets::Accept(tcp::acceptor& at, const std::function<std::shared_ptr<Line>()>& makeLine)
{
    at.async_accept([this, &at, makeLine](asio::error_code problem, tcp::socket socket) {
        if (problem == asio::error::operation_aborted)
            return;
        if (problem) {
            // Probably too many files are open. Trying again at once would use up the processor.
            if (!std::exchange(isFull, true))
                Log::Error("Can't accept new connections until others are closed: {0}", problem.message());
            auto pause = std::make_shared<asio::steady_timer>(io, PauseAfterFailedAccept);
            pause->async_wait([this, &at, makeLine, pause](asio::error_code) { Accept(at, makeLine); });
            return;
        }
        isFull = false;
        asio::error_code hasGone;
        const tcp::endpoint caller = socket.remote_endpoint(hasGone), own = socket.local_endpoint(hasGone);
        if (!hasGone) {
            if (const std::shared_ptr<Line> line = makeLine()) {
                line->remoteAddress = ToText(caller);
                line->ownHost = own.address().to_string();
                Join(line, std::move(socket))->Start();
            }
        }
        Accept(at, makeLine);
    });
}

Network::Network(Limits limits) : sockets(std::make_unique<Sockets>())
{
    sockets->limits = limits;
}

Network::~Network()
{
    while (!sockets->open.empty())
        std::shared_ptr(sockets->open.begin()->second->line)->Close();
}

bool Network::IsAddress(const std::string& address)
{
    return ParseAddress(address).has_value();
}

bool Network::IsPrivate(const std::string& address)
{
    asio::error_code isName; // then all bytes are 0
    const auto [a, b, c, d] = asio::ip::make_address_v4(HostOf(address), isName).to_bytes();
    return a == 127 || a == 10 || (a == 192 && b == 168) || (a == 172 && b >= 16 && b < 32) ||
           (a == 169 && b == 254) || (a == 100 && b >= 64 && b < 128); // the last are used by VPNs
}

void Network::Connect(const std::shared_ptr<Line>& line, const std::string& address)
{
    line->remoteAddress = address;
    const auto socket = sockets->Join(line, tcp::socket(sockets->io));
    const std::optional<tcp::endpoint> end = ParseAddress(address);
    auto start = [socket](asio::error_code problem) {
        if (!socket->line->IsOpen())
            return;
        if (problem) {
            Log::Error("Can't connect to {0}: {1}", socket->line->remoteAddress, problem.message());
            socket->line->Close(problem.value());
        } else {
            socket->Start();
        }
    };
    if (end) {
        asio::error_code ignored; // connecting tries to open it again
        socket->socket.open(end->protocol(), ignored);
        LimitPackets(socket->socket.native_handle());
        socket->socket.async_connect(*end, start);
    } else {
        asio::post(sockets->io, [start] { start(asio::error::invalid_argument); });
    }
}

int Network::Listen(const std::string& address, std::function<std::shared_ptr<Line>()> makeLine)
{
    const std::optional<tcp::endpoint> end = ParseAddress(address);
    try {
        if (!end)
            throw std::runtime_error("it must have the form 127.0.0.1:7000");
        // Opens, binds and listens. A restarted server can use the same port again at once.
        tcp::acceptor& acceptor =
            *sockets->acceptors.emplace_back(std::make_unique<tcp::acceptor>(sockets->io, *end));
        LimitPackets(acceptor.native_handle());
        sockets->Accept(acceptor, makeLine);
        return acceptor.local_endpoint().port();
    } catch (const std::exception& problem) {
        Log::Error("Can't listen on {0}: {1}", address, problem.what());
        return 0;
    }
}

void Network::Poll()
{
    sockets->io.poll();
}

void Network::PollUntil(std::chrono::steady_clock::time_point moment)
{
    // First handles about one event per socket, even if `moment` has passed. A client that sends without end
    // can't delay the caller any longer.
    for (size_t left = sockets->open.size() + sockets->acceptors.size(); left && sockets->io.poll_one();)
        --left;
    sockets->io.run_until(moment);
}

void Network::Flush()
{
    auto due = std::exchange(sockets->toFlush, std::move(sockets->flushed));
    for (const auto& socket : due)
        if (socket->line->IsOpen())
            socket->Flush();
    due.clear();
    sockets->flushed = std::move(due);
}
