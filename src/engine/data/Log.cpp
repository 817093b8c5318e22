#include "engine/data/Log.h"

#include <cstdio>
#include <fmt/format.h>
#include <mutex>

namespace Log {

namespace {
Level least = Level::Info;
Capture* listener = nullptr;
std::mutex oneLineAtATime; // the replay encoder logs from its own thread
} // namespace

void SetMinimumLevel(Level level)
{
    least = level;
}
bool IsOn(Level level)
{
    return level >= least || listener;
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
