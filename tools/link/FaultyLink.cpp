#include "tools/link/FaultyLink.h"

#include "protocol/ErrorCode.h"

class FaultyLink::End : public Line {
public:
    explicit End(FaultyLink& of) : link(&of) {}

    void Receive(std::string_view bytes) override
    {
        if (link)
            link->Pass(*this, bytes);
    }

    FaultyLink* link;
    std::weak_ptr<End> other;
    std::shared_ptr<int64_t> passed; // bytes, both ways
    double lastLeaves = 0;           // when the latest piece leaves; later ones can't overtake it

protected:
    void OnClose(int) override
    {
        if (link)
            link->Pass(*this, {});
    }
};

FaultyLink::FaultyLink(Network& on, int wanted, std::string to, LinkFaults with)
    : faults(with), network(on), target(std::move(to)), random(with.seed)
{
    port = network.Listen(fmt::format("127.0.0.1:{}", wanted), [this] {
        auto near = std::make_shared<End>(*this), far = std::make_shared<End>(*this);
        near->other = far;
        far->other = near;
        near->passed = far->passed = std::make_shared<int64_t>(0);
        ends.push_back(near);
        ends.push_back(far);
        network.Connect(far, target);
        return near;
    });
}

FaultyLink::~FaultyLink()
{
    for (const std::weak_ptr<End>& weak : ends) {
        if (const std::shared_ptr<End> end = weak.lock()) {
            end->link = nullptr;
            end->Close();
        }
    }
}

// Empty `bytes` mean that the connection has ended. That is delayed like data.
void FaultyLink::Pass(End& from, std::string_view bytes)
{
    const std::shared_ptr<End> to = from.other.lock();
    if (!to)
        return;
    const int64_t before = *from.passed;
    *from.passed += int64_t(bytes.size());
    auto until = [&](int64_t limit) {
        return limit < 0 ? bytes.size()
                         : size_t(std::clamp<int64_t>(limit - before, 0, int64_t(bytes.size())));
    };
    const std::string_view passing =
        bytes.substr(0, std::min(until(faults.stallAfter), until(faults.cutAfter)));
    const bool isCut = faults.cutAfter >= 0 && *from.passed >= faults.cutAfter;

    const double leaves = std::max(now + faults.delay + random.Range(0.0f, faults.jitter), from.lastLeaves);
    from.lastLeaves = leaves;
    if (!passing.empty())
        pieces.push_back({leaves, to, std::string(passing)});
    if (bytes.empty() || isCut)
        pieces.push_back({leaves, to, {}});
    if (isCut)
        from.Close(ErrorCode::ERR_SocketError);
}

void FaultyLink::Update(double time)
{
    now = time;
    std::deque<Piece> waiting;
    for (Piece& piece : std::exchange(pieces, {})) {
        if (piece.until > now)
            waiting.push_back(std::move(piece));
        else if (piece.bytes.empty())
            piece.to->Close();
        else
            piece.to->Write(piece.bytes);
    }
    pieces.insert(pieces.begin(), std::make_move_iterator(waiting.begin()),
                  std::make_move_iterator(waiting.end()));
    std::erase_if(ends, [](const std::weak_ptr<End>& end) { return end.expired(); });
    network.Flush();
}
