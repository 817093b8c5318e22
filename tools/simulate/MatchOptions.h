// Command-line options that select the matches to play. ./dev simulate and ./dev film share them.
#pragma once

#include "app/MatchRunner.h"

struct MatchOptions {
    MatchPlan plan;
    int matches = 1;
    double maxSeconds = 3600.0;
};

// An option that only one tool has: its name, its line in the help text, and where to store its value.
struct OwnOption {
    std::string_view name, help;
    std::string* word;
};

// Reads the options. Exits with an error message and status 2 if one is wrong, and with status 0 after
// --help.
MatchOptions ReadMatchOptions(std::string_view tool, std::span<char*> words,
                              std::span<const OwnOption> own = {});
