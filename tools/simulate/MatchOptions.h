// The options that say which matches a tool plays: ./dev simulate and ./dev film share them.
#pragma once

#include "app/MatchRunner.h"

struct MatchOptions {
    MatchPlan plan;
    int matches = 1;
    double maxSeconds = 3600.0;
};

// An option that only one tool has: its name, what follows it, and where its word goes.
struct OwnOption {
    std::string_view name, help;
    std::string* word;
};

// Leaves the program with one clear line and status 2 when something is wrong, with status 0 after --help.
MatchOptions ReadMatchOptions(std::string_view tool, std::span<char*> words,
                              std::span<const OwnOption> own = {});
