#include "tools/online/RemoteClient.h"

#include <stdexcept>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

void DelayedStream::Send(std::string_view bytes, double now, const OnlineOptions& options, Random& random)
{
    if (bytes.empty())
        return;
    const bool isHeld = options.held > 0.0f && random.Unit() * 100.0f < options.held;
    lastArrival =
        std::max(lastArrival, now + double(options.delay + random.Unit() * options.jitter) / 1000.0 +
                                  (isHeld ? double(options.heldSeconds) : 0.0));
    pieces.emplace_back(lastArrival, bytes);
    total += bytes.size();
}

std::string DelayedStream::Receive(double now)
{
    std::string arrived;
    for (; !pieces.empty() && pieces.front().first <= now; pieces.pop_front())
        arrived += pieces.front().second;
    return arrived;
}

RemoteClient::RemoteClient(const ClientPlan& plan)
{
    void* shared =
        mmap(nullptr, sizeof(SharedMemory), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED)
        throw std::runtime_error("Can't allocate the memory shared with a client");
    memory = static_cast<SharedMemory*>(shared);
    memory->tool = getpid();
    sem_init(&memory->play, 1, 0);
    sem_init(&memory->played, 1, 0);
    process = fork();
    if (process == 0) {
        PlayAsClient(*memory, plan);
        _exit(0);
    }
}

RemoteClient::~RemoteClient()
{
    memory->mustExit = true;
    sem_post(&memory->play);
    waitpid(process, nullptr, 0);
    munmap(memory, sizeof(SharedMemory));
}

void RemoteClient::Play(std::span<const double> times)
{
    memory->count = 0;
    for (double now : times) {
        SharedMemory::Frame& frame = memory->frames[memory->count++];
        frame.seconds = 0.0;
        const int number = int(now * framesPerSecond + 0.01); // the addition makes up for rounding errors
        if (std::exchange(lastNumber, number) == number && memory->event == SharedMemory::Event::None)
            continue; // no frame is due yet
        const std::string bytes = toClient.Receive(now);
        frame.seconds = now - std::exchange(lastFrame, now);
        frame.sizeIn = std::min(bytes.size(), SharedMemory::Capacity);
        bytes.copy(frame.bytesIn, frame.sizeIn);
    }
    sem_post(&memory->play);
}

void RemoteClient::Wait()
{
    timespec latest{};
    clock_gettime(CLOCK_REALTIME, &latest);
    latest.tv_sec += 120;
    if (sem_timedwait(&memory->played, &latest) != 0)
        throw std::runtime_error("A client has crashed, or hasn't answered for two minutes");
}
