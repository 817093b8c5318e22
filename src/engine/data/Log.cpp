#include "engine/data/Log.h"

#include <cstdio>
#include <fcntl.h>
#include <fmt/format.h>
#include <mutex>
#include <poll.h>
#include <unistd.h>

namespace Log {

namespace {
Level least = Level::Info;
Capture* listener = nullptr;
std::mutex oneLineAtATime; // the replay encoder logs from its own thread
bool mayDrop = false;
int dropped = 0; // lines since the last one that was printed

// Whether standard error takes a line without blocking. The first line that it doesn't take waits for a slow
// reader, for up to 0.1 s.
bool CanPrint()
{
    pollfd reader{STDERR_FILENO, POLLOUT, 0};
    return ::poll(&reader, 1, dropped ? 0 : 100) > 0;
}
} // namespace

void SetMinimumLevel(Level level)
{
    least = level;
}
bool IsOn(Level level)
{
    return level >= least || listener;
}

void NeverWait()
{
    mayDrop = true;
    // A terminal may take only a part of a line, and writing the rest would block.
    const int terminal =
        isatty(STDERR_FILENO) ? ::open("/proc/self/fd/2", O_WRONLY | O_NOCTTY | O_NONBLOCK) : -1;
    if (terminal >= 0) {
        ::dup2(terminal, STDERR_FILENO);
        ::close(terminal);
    }
}

void Line(Level level, std::string_view text)
{
    if (!IsOn(level))
        return;
    std::lock_guard lock(oneLineAtATime);
    if (listener) {
        listener->lines.emplace_back(level, text);
        return;
    }
    if (mayDrop && !CanPrint()) {
        ++dropped;
        return;
    }
    if (dropped)
        std::fprintf(stderr, "warning: %d lines are missing here, because nothing read them\n",
                     std::exchange(dropped, 0));
    const char* mark = level == Level::Error ? "error: " : level == Level::Warning ? "warning: " : "";
    std::fprintf(stderr, "%s%.*s\n", mark, int(text.size()), text.data());
}

std::string Filled(std::string_view text, fmt::format_args values)
{
    try {
        return fmt::vformat(text, values);
    } catch (const fmt::format_error&) {
        return std::string(text);
    }
}

Capture::Capture() : outer(listener)
{
    listener = this;
}
Capture::~Capture()
{
    listener = outer;
}

bool Capture::Contains(std::string_view part) const
{
    return std::any_of(lines.begin(), lines.end(),
                       [&](auto& line) { return line.second.find(part) != std::string::npos; });
}

int Capture::Count(Level level) const
{
    return int(std::count_if(lines.begin(), lines.end(), [&](auto& line) { return line.first == level; }));
}

} // namespace Log
