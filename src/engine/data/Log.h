// Log lines for developers. Tests can read them with a Capture.
#pragma once

#include "engine/Common.h"

namespace Log {

enum class Level { Info, Warning, Error };

// Lines below this level are dropped without being formatted, unless a Capture exists. The default is Info.
void SetMinimumLevel(Level least);
bool IsOn(Level level);

// From now on, drops lines while nothing reads them, for example after Ctrl-S in the terminal. Otherwise the
// program would wait, and a server would stop for all players.
void NeverWait();

// Logs one formatted line.
void Line(Level level, std::string_view text);

// Returns the text with "{0}", "{1}" ... replaced. An invalid format is returned unchanged, and never throws.
std::string Filled(std::string_view text, fmt::format_args values);

template <class... Values>
void Info(std::string_view text, const Values&... values)
{
    if (IsOn(Level::Info))
        Line(Level::Info, Filled(text, fmt::make_format_args(values...)));
}

template <class... Values>
void Warning(std::string_view text, const Values&... values)
{
    if (IsOn(Level::Warning))
        Line(Level::Warning, Filled(text, fmt::make_format_args(values...)));
}

template <class... Values>
void Error(std::string_view text, const Values&... values)
{
    if (IsOn(Level::Error))
        Line(Level::Error, Filled(text, fmt::make_format_args(values...)));
}

// While it exists, collects log lines instead of printing them.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    Capture& operator=(const Capture&) = delete;

    bool Contains(std::string_view part) const;
    int Count(Level level) const;

    std::vector<std::pair<Level, std::string>> lines;

private:
    Capture* outer;
};

} // namespace Log
