// Log lines for developers. Nothing in the game reads them back; a test can listen.
#pragma once

#include "engine/Common.h"

namespace Log {

enum class Level { Info, Warning, Error };

// Lines below this level are dropped before they are put together. The default is Info.
void SetLeast(Level least);
bool IsOn(Level level);

// One finished line.
void Line(Level level, std::string_view text);

// The text with "{0}", "{1}" ... replaced; a broken format comes back as it is, never as an exception.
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

// Keeps what is logged while it lives, in place of printing it.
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
