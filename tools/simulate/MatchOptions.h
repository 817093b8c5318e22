// Command-line options that select the matches to play. ./dev simulate and ./dev film share them.
#pragma once

#include "app/MatchRunner.h"

struct MatchOptions {
    MatchPlan plan;
    int matches = 1;
    double maxSeconds = 3600.0;
};

// An option that only one tool has: its name, its line in the help text, where to store its value, and the
// values that it can take; empty: any.
struct OwnOption {
    std::string_view name, help;
    std::string* word;
    std::vector<std::string_view> words = {};
};

// Reads the options. Throws if one is wrong, and exits with status 0 after --help.
MatchOptions ReadMatchOptions(std::string_view tool, std::span<char*> words,
                              std::span<const OwnOption> own = {});
